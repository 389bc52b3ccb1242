#pragma once
#include <memory>
#include <string>

#include "framework/services/App.h"

namespace Ostrels {

class UINodeHandler;

/// Shows the framework's errors and questions: as screens of the game, or on the loading screen while there are none.
class GameAppController : public App::IAppController {
public:
    /// A question that still stands is not asked again: two quick taps must not burn, leave or buy twice.
    void ShowErrorPopup(const App::ErrorPopup& popup) override;
    /// Stops the game's requests and the back key; the only way on is a restart.
    void ShowErrorOnInitializationPopup(const std::string& message) override;
    /// During start-up no text can be entered.
    void ShowInputPopup(const App::InputPopup& popup) override;

private:
    bool IsAsked(const App::ErrorPopup& question) const;

    /// Of the last question, and the screen that asks it.
    std::string _title, _message;
    std::weak_ptr<UINodeHandler> _questionScreen;
};

}  // namespace Ostrels

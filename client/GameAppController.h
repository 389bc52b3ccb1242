#pragma once
#include "framework/services/App.h"

namespace Ostrels {

/// Shows the framework's errors and questions: as screens of the game, or on the loading screen while there are none.
class GameAppController : public App::IAppController {
public:
    void ShowErrorPopup(const App::ErrorPopup& popup) override;
    /// Stops the game's requests and the back key; the only way on is a restart.
    void ShowErrorOnInitializationPopup(const std::string& message) override;
    /// During start-up no text can be entered.
    void ShowInputPopup(const App::InputPopup& popup) override;
};

}  // namespace Ostrels

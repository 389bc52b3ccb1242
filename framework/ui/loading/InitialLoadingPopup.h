#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/world/Component.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {

/// The pop-up of the loading screen. It works from the first frame on, without any module.
class InitialLoadingPopup : public Engine::Component {
    ENGINE_CLASS(InitialLoadingPopup, Component) {
        FIELD(_title, Engine::Required);
        FIELD(_message, Engine::Required);
        FIELD(_yesButton, Engine::Required);
        FIELD(_yesButtonText, Engine::Required);
        FIELD(_noButton, Engine::Required);
        FIELD(_noButtonText, Engine::Required);
    }

public:
    void Initialize(const LoadingScreenManager::Popup& popup);
    void Close();

private:
    Engine::Ref<Engine::Text> _title, _message;
    Engine::Ref<Engine::Button> _yesButton;
    Engine::Ref<Engine::Text> _yesButtonText;
    Engine::Ref<Engine::Button> _noButton;
    Engine::Ref<Engine::Text> _noButtonText;
};

}  // namespace Ostrels

#pragma once
#include "engine/ui/Button.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// The bar with the buttons for pausing and going back.
class UINavigationView : public MonoObject {
    ENGINE_CLASS(UINavigationView, MonoObject) {
        FIELD(_pauseButton, Engine::Required);
        FIELD(_goBackButton, Engine::Required);
    }

public:
    void SetButtonVisibility(bool pause, bool goBack);
    void MonoAwake() override;

private:
    Engine::Ref<Engine::Button> _pauseButton, _goBackButton;
};

}  // namespace Ostrels

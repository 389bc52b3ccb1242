#pragma once
#include "engine/ui/Button.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Holds the screens on the way to a match.
class MatchmakingContainerUI : public UIContainer {
    ENGINE_CLASS(MatchmakingContainerUI, UIContainer) { FIELD(_backButton, Engine::Required); }

public:
    void SetBackButtonVisibility(bool visible) { _backButton->Owner().SetActive(visible); }
    /// Of the container around a screen, if there is one.
    static void SetBackButtonVisibility(const Engine::SceneObject& screen, bool visible) {
        if (auto* container = screen.GetInParents<MatchmakingContainerUI>())
            container->SetBackButtonVisibility(visible);
    }

private:
    Engine::Ref<Engine::Button> _backButton;
};

}  // namespace Ostrels

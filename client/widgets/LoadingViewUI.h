#pragma once
#include <functional>

#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Covers a screen while it waits for the backend.
class LoadingViewUI : public MonoObject {
    ENGINE_CLASS(LoadingViewUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_showAnimDuration);
        FIELD(_blockCollider);
        FIELD(_blockRaycast);
    }

public:
    /// Transparent from the start.
    void Initialize();
    /// Whether touches reach what lies behind.
    void SetBlockRaycast(bool blockRaycast);
    void SetAnimDuration(float duration) { _showAnimDuration = duration; }

    // False, and the action is not called, when there is nothing to do.
    /// The action comes when it is fully there.
    bool Show(std::function<void()> action = {});
    /// The action comes when it is gone.
    bool Hide(std::function<void()> action = {});

    void InitialSetup() override { SetBlockRaycast(_blockRaycast); }

private:
    void FadeTo(float alpha, std::function<void()> onEnd);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _showAnimDuration = 0.25f;
    Engine::Ref<Engine::SceneObject> _blockCollider;
    bool _blockRaycast = true;
    Engine::TweenRef _sequence;
    bool _shown = false;
};

}  // namespace Ostrels

#pragma once
#include <functional>

#include "engine/tween/Tween.h"
#include "engine/ui/CanvasElement.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Slides a part of a screen between where it stands and a hidden place. There it takes no touches: beside a notch that
/// place may lie inside the picture. Inside a UIContent, whose function has the same name, write Ostrels::HideSequence.
class HideSequence : public MonoObject {
    ENGINE_CLASS(HideSequence, MonoObject) {
        FIELD(_hidePosition);
        FIELD(_canvasGroup);
        FIELD(_duration);
    }

public:
    static constexpr float OwnDuration = -1;

    /// Does nothing, and never calls back, when it is so already. A hidden part only becomes transparent when somebody
    /// waits for the end.
    void Set(bool hidden, float duration = OwnDuration, std::function<void()> onComplete = {});
    /// At once.
    void SetOnHidePosition();
    /// Takes the present place as the shown one.
    void SetInitialPosition();
    float Duration() const { return _duration; }

    void InitialSetup() override;
    void MonoDestroy() override;

private:
    void SetHidden(bool hidden);

    glm::vec2 _hidePosition{0};  // from the shown place
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    float _duration = 0.25f;

    bool _hidden = false;
    bool _blocksRaycasts = true;  // while it is shown
    Engine::TweenRef _positionTween;
    glm::vec2 _initialPosition{0};
    bool _setInitialPosition = false;
};

}  // namespace Ostrels

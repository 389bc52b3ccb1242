/*
 * Scales a widget and its optional hit area in answer to a press, release or click. Play picks the
 * target scales for the kind, Start replaces the running tweens with new ones, and _current keeps
 * the last kind so that Play can drop repeats. Release puts a pressed widget back to rest without
 * a tween.
 */
#include "framework/ui/widgets/PressAnimation.h"

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

using Engine::SceneObject;
using Engine::Tween;
using Engine::TweenRef;

void PressAnimation::Play(Kind kind, const Shape& shape, SceneObject& pivot, SceneObject* hitArea,
                          IContextObject& owner) {
    // _current stays Click after the jump has ended, so only a jump that still plays turns a press
    // or release away.
    if (_tween && _tween->IsPlaying() && _current == Kind::Click && kind != Kind::Click) return;
    if (kind == _current && kind != Kind::Click) return;
    // Zero means not taken yet. Taking it once keeps a call in mid-movement from making a shrunken
    // scale the new rest.
    if (glm::dot(_initialScale, _initialScale) < 1e-10f) _initialScale = pivot.LocalScale();
    _pivot = &pivot;
    _hitArea = hitArea;
    const glm::vec3 rest = _initialScale, small = rest * shape.MinScale, large = rest * shape.MaxScale;
    // With MinScale 0.8 and a rest of 1 the pivot shrinks to 0.8 and the hit area grows to 1.25,
    // whose product is 1.
    const glm::vec3 hitPressed = rest / shape.MinScale, hitReleased = rest / shape.MaxScale;
    const auto both = [&](glm::vec3 visual, glm::vec3 hit, float duration) {
        Start(owner, Tween::Scale(&pivot, visual, duration), hitArea ? Tween::Scale(hitArea, hit, duration) : nullptr);
    };
    switch (kind) {
        case Kind::None:
            return;
        case Kind::PointerExit:
            both(rest, hitReleased, shape.PointerExitDuration);
            break;
        case Kind::PointerEnter:
            both(small, hitPressed, shape.PointerEnterDuration);
            break;
        case Kind::Click: {
            const bool isLarge = pivot.LocalScale().x > rest.x;
            const auto jump = [&](SceneObject* target, glm::vec3 low, glm::vec3 high, glm::vec3 end) -> TweenRef {
                if (!target) return nullptr;
                const auto sequence = Engine::Sequence::Make();
                // A click during an earlier jump can find the pivot above rest; this dip then adds
                // 0.1 seconds to ClickDuration.
                if (isLarge) sequence->Append(Tween::Scale(target, low, 0.1f));
                sequence->Append(Tween::Scale(target, high, shape.ClickDuration * 0.5f));
                sequence->Append(Tween::Scale(target, end, shape.ClickDuration * 0.5f));
                return sequence;
            };
            Start(owner, jump(&pivot, small, large, rest), jump(hitArea, hitPressed, hitReleased, hitPressed));
            break;
        }
    }
    _current = kind;
}

void PressAnimation::Start(IContextObject& owner, TweenRef visual, TweenRef hitArea) {
    Kill();
    _tween = TweenExt::Run(std::move(visual), &owner, UpdateMode::Any);
    if (hitArea) _colliderTween = TweenExt::Run(std::move(hitArea), &owner, UpdateMode::Any);
}

void PressAnimation::Release() {
    if (_current != Kind::PointerEnter) return;
    Kill();
    if (_pivot) _pivot->SetLocalScale(_initialScale);
    if (_hitArea) _hitArea->SetLocalScale(_initialScale);
    // Otherwise the next press would equal _current and Play would drop it.
    _current = Kind::PointerExit;
}

void PressAnimation::Kill() {
    if (_tween) _tween->Kill();
    if (_colliderTween) _colliderTween->Kill();
}

}  // namespace Ostrels

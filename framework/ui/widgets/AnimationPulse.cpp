/*
 * Waits the set delay, plays a grow-and-shrink sequence on the owner's scale and, when looping,
 * starts the next wait as the pulse begins, so the delay counts from start to start.
 */
#include "framework/ui/widgets/AnimationPulse.h"

#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void AnimationPulse::MonoOnEnable() {
    if (_animateOnEnable && Owner().IsActive()) WaitForPulse();
}

void AnimationPulse::WaitForPulse() {
    _routine.Kill();
    _routine = ContextObjectUtils::AddRoutine(
        this, _delayBetweenRepeat,
        [this] {
            Pulse();
            if (_loop) WaitForPulse();
        },
        UpdateMode::Update);
}

void AnimationPulse::Pulse() {
    // Each pulse starts from scale 1; by default a loop takes 0.1 s up to 1.1 and 0.1 s back.
    Owner().SetLocalScale(glm::vec3(1));
    const auto pulse = Engine::Sequence::Make();
    pulse->Append(Engine::Tween::Scale(&Owner(), glm::vec3(_scaleMultiplier), _pulseDuration * 0.5f));
    pulse->Append(Engine::Tween::Scale(&Owner(), glm::vec3(1), _pulseDuration * 0.5f));
    pulse->SetLoops(_pulseLoops);
    TweenExt::Run(pulse, this, UpdateMode::Any);
}

}  // namespace Ostrels

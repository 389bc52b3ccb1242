#include "client/menu/shared/Drift.h"

#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void Drift::MonoAwake() {
    const auto sway = Engine::Tween::AnchoredPosition(&Owner(), Owner().AnchoredPosition() + _by, _duration);
    sway->SetEase(Engine::Ease::InOutSine)->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
    TweenExt::Run(sway, this, UpdateMode::Any);
}

}  // namespace Ostrels

/*
 * Gives icons around a creature their common way to appear and vanish, and their controllers the
 * common look-ups. An icon starts transparent and at zero scale, and ChangeTo takes it from its
 * present look to the next. The controller helpers cope with a missing view or effects module:
 * IsWaiting is then false and ShowText does nothing.
 */
#include "client/battle/creatures/MonsterIcons.h"

#include "client/GameCore.h"
#include "client/battle/vfx/BattleVFXController.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void MonsterIcon::InitialSetup() {
    _canvasGroup->SetAlpha(0);
    Owner().SetLocalScale(glm::vec3(0));
}

void MonsterIcon::MonoDestroy() {
    if (_sequence) _sequence->Kill();
}

// Alpha and scale run together, then the scale settles if a rest is given. With the default
// duration that is 0.25 + 0.15 = 0.4 seconds, and `onComplete` comes after the whole of it.
void MonsterIcon::ChangeTo(const Look& look, std::function<void()> onComplete) {
    constexpr float restDuration = 0.15f;
    if (_sequence) _sequence->Kill();
    const auto sequence = Engine::Sequence::Make();
    sequence->Append(Engine::Tween::To(_canvasGroup.Get(), &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha,
                                       look.Alpha, _animDuration));
    sequence->Join(Engine::Tween::Scale(&Owner(), look.Scale, _animDuration));
    if (look.Rest) sequence->Append(Engine::Tween::Scale(&Owner(), *look.Rest, restDuration));
    if (onComplete) sequence->OnComplete(std::move(onComplete));
    _sequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

std::string MonsterIconsController::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

BattleMonsterState* MonsterIconsController::FindState() const {
    return BattleViewController::FindMonster(_entityRef);
}

bool MonsterIconsController::IsWaiting() {
    BattleViewController* view = GameCore::BattleViewController();
    return view && view->State().CurrentState.Phase == BattlePhase::Waiting;
}

void MonsterIconsController::ShowText(const std::string& text, std::string_view place) const {
    if (auto* effects = Core::GetModule<BattleVFXController>()) effects->SpawnTextParticle(text, _entityRef, place);
}

}  // namespace Ostrels

/*
 * Gives the battle's screens a common way to reach the running battle: its frame, its view, the
 * state of its line and its times. The lookups start anew from GameCore on each call and keep
 * nothing, so callers have to test the result each time.
 */
#include "client/battle/ui/BattleViewObject.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "engine/world/World.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

std::string BattleViewObject::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

bool BattleUIUtils::TryGetFrame(SimFrame*& frame) {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    SimKit::Runner* runner = nullptr;
    // The order matters: the runner is only used once TryGetRunner has filled it in.
    const bool hasFrame = battle && battle->TryGetRunner(runner) && runner->Game->FindFrame(false);
    frame = hasFrame ? static_cast<SimFrame*>(&runner->Game->ScratchFrame(false)) : nullptr;
    return hasFrame;
}

BattleViewController* BattleUIUtils::View() {
    BattleViewController* view = GameCore::BattleViewController();
    return view && view->State().Initialized ? view : nullptr;
}

bool BattleUIUtils::IsLineLost() {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    return battle && battle->IsLineLost();
}

bool BattleUIUtils::IsChoosing(BattlePhase phase) {
    return phase == BattlePhase::Waiting || phase == BattlePhase::BeforeExecuting;
}

float BattleUIUtils::ToSeconds(SimKit::FP time) {
    // The raw value counts in 65536ths, so 98304 becomes 1.5 seconds.
    return static_cast<float>(time.RawValue) / 65536;
}

float BattleUIUtils::FollowTimer(float shown, float seconds, float deltaTime) {
    // From 10 towards 8 with a step of 0.01 seconds, half the way is covered and 9 is shown. From
    // 0.02 seconds on the bar jumps to the target, and the clamp keeps it from going past.
    return shown + (seconds - shown) * std::clamp(deltaTime * 50, 0.0f, 1.0f);
}

}  // namespace Ostrels

#include "client/battle/view/BattleViewController.h"

#include "client/GameCore.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

namespace {

SimKit::Runner* FindBattle() {
    SimKit::Runner* runner = nullptr;
    if (const BattleSimulation* battle = GameCore::BattleSimulation()) battle->TryGetRunner(runner);
    return runner;
}

}  // namespace

void BattleViewController::OnModuleCreate() {
    ReflectionHelpers::InstantiateClassOfType<IBattleActionController>(
        [this](std::unique_ptr<IBattleActionController> made) { _actionController = std::move(made); });
    _input = std::make_unique<BattleInput>();
    _slots = std::make_unique<Client::BattleSlots>(GetWorld());
    if (_uiController) _uiController->OnBattleCreate();
    _state = std::make_unique<Client::BattleState>();
    _input->OnSendInput.Add([this](InputType type) { OnSendInput.Raise(type); });
}

void BattleViewController::Dispose() {
    if (_actionController) _actionController->Dispose();
    _input->Dispose();
    if (_uiController) _uiController->OnBattleDispose();
    _input->OnSendInput.RemoveAll();
}

std::string BattleViewController::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

void BattleViewController::OnSimulationUpdateView(SimFrame& frame, float deltaTime) {
    if (!frame.GetSingleton<InitializationComplete>()) return;
    _state->Update(frame);
    _monsterSelector.UpdateView(frame);
    if (_actionController) _actionController->UpdateView(frame, deltaTime);
    if (_uiController) _uiController->Update();
}

void BattleViewController::MonoLateUpdate(float /*deltaTime*/) {
    _monsterSelector.UpdateTargetSelection();
}

BattleMonsterState* BattleViewController::FindMonster(SimKit::EntityRef monster) {
    BattleViewController* const view = GameCore::BattleViewController();
    BattleMonsterState* state = nullptr;
    return view && view->State().TryGetMonster(monster, state) ? state : nullptr;
}

bool BattleViewController::IsSpectating() const {
    const SimKit::Runner* runner = FindBattle();
    return runner && runner->Game->LocalPlayers().empty();
}

void BattleViewController::EndSpectate() {
    if (IsSpectating()) GameCore::BattleSimulation()->StopSpectating();
}

void BattleViewController::Surrender() {
    if (BattleSimulation* battle = GameCore::BattleSimulation()) battle->Surrender();
}

void BattleViewController::OpenSurrenderUI() {
    if (_uiController) _uiController->OpenSurrenderUI();
}

void BattleViewController::OpenStopSpectatingUI() {
    if (_uiController) _uiController->OpenStopSpectatingUI();
}

}  // namespace Ostrels

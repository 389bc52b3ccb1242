/*
 * Holds the pending choice of the local player until the simulation polls for it. Calls that name
 * a creature first check who owns it, then write into the shared _input. OnPoll takes the choice
 * out and announces it, so nothing is sent at the moment of the call itself.
 */
#include "client/battle/view/BattleInput.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/view/BattleState.h"
#include "client/match/session/BattleSimulation.h"
#include "simulation/rules/turns/Inputs.h"

namespace Ostrels {

namespace {

// Compares the player, not the team, so a teammate's creature fails as well. A reference without a
// BattleMonster gives false.
bool IsOwn(SimFrame& frame, SimKit::EntityRef monster) {
    const BattleMonster* record = frame.Get<BattleMonster>(monster);
    return record && record->BattlePlayerRef == BattleStateUtils::GetLocalBattlePlayerEntityRef(frame);
}

}  // namespace

BattleInput::BattleInput() {
    // The callback keeps this object's address, so the object must stay in place while the
    // subscription lasts.
    if (const SimulationModule* simulation = GameCore::Simulation())
        _poll = simulation->Callbacks().InputPolled.Subscribe([this](SimKit::InputPoll& poll) { OnPoll(poll); });
}

void BattleInput::OnPoll(SimKit::InputPoll& poll) {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    // In a local battle a poll for another player must not take the choice that is meant for
    // player 0.
    if (!battle || (battle->Mode() == BattleSimulation::BattleMode::Local && poll.Player != 0)) return;
    // The exchange empties _input, so a choice goes out once and the next poll gets an empty one
    // unless something new was chosen.
    poll.Choice = std::exchange(_input, {});
    if (const auto type = static_cast<InputType>(poll.Choice.Type); type != InputType::None) OnSendInput.Raise(type);
}

void BattleInput::SelectSkill(SimFrame& frame, EntityRef monster, uint8_t skillSlot) {
    if (IsOwn(frame, monster)) Inputs::SelectSkill(_input, frame, monster, skillSlot);
}

void BattleInput::SelectMonster(SimFrame& frame, EntityRef monster) {
    if (IsOwn(frame, monster)) Inputs::SelectMonster(_input, frame, monster);
}

bool BattleInput::SelectSkillTargets(SimFrame& frame, EntityRef monster, uint8_t skillSlot,
                                     std::span<const uint8_t> targetSlots) {
    if (!IsOwn(frame, monster)) return false;
    Inputs::SelectSkillTargets(_input, frame, monster, skillSlot, targetSlots);
    return true;
}

void BattleInput::SelectSwitchBenchMonster(SimFrame& frame, EntityRef benchMonster, EntityRef monsterOnBattle) {
    // Inputs takes the creature on the field first, the reverse of this method's order.
    if (IsOwn(frame, benchMonster) && IsOwn(frame, monsterOnBattle))
        Inputs::SelectSwitchBenchMonster(_input, frame, monsterOnBattle, benchMonster);
}

void BattleInput::CancelAction(SimFrame& frame, EntityRef monster) {
    if (IsOwn(frame, monster)) Inputs::CancelAction(_input, frame, monster);
}

void BattleInput::SelectSwitch(SimFrame& frame, EntityRef monster, uint8_t skillSlot) {
    if (IsOwn(frame, monster)) Inputs::SelectSwitch(_input, frame, monster, skillSlot);
}

void BattleInput::CancelSwitch(SimFrame& frame, EntityRef monster) {
    if (IsOwn(frame, monster)) Inputs::CancelSwitch(_input);
}

void BattleInput::ForceSwitch(SimFrame& frame, std::span<const EntityRef> monsters) {
    // One foreign creature rejects the whole list; an empty list passes this check.
    if (std::ranges::all_of(monsters, [&frame](EntityRef monster) { return IsOwn(frame, monster); }))
        Inputs::ForceSwitch(_input, frame, monsters);
}

void BattleInput::Switch(SimFrame& frame, EntityRef benchMonster, uint8_t slotId, uint8_t skillSlot) {
    if (IsOwn(frame, benchMonster)) Inputs::Switch(_input, frame, benchMonster, slotId, skillSlot);
}

void BattleInput::EndOfTurn() {
    Inputs::EndOfTurn(_input);
}

void BattleInput::SelectNextMonster() {
    Inputs::SelectNextMonster(_input);
}

void BattleInput::SelectPreviousMonster() {
    Inputs::SelectPreviousMonster(_input);
}

}  // namespace Ostrels

/*
 * Packs a player's choice into the few fields of an Input and reads parts of it back. A choice has
 * a type, up to two parameters, and in Targets a set of small numbers with one bit apiece.
 * Creatures travel as their index, not as an entity ref: overloads that take a SimFrame look the
 * index up and pass it to the plain function of the same name, and TryGetMonster finds the
 * creature again from index and owner.
 */
#include "simulation/rules/turns/Inputs.h"

namespace Ostrels::Inputs {

namespace {
void SetType(Input& input, InputType type) {
    input.Type = static_cast<uint8_t>(type);
}

void Set(Input& input, InputType type, uint8_t param1, uint8_t param2) {
    SetType(input, type);
    input.Param1 = param1;
    input.Param2 = param2;
}

template <class Matches>
bool FindMonster(SimFrame& f, uint8_t monsterIndex, EntityRef& found, Matches&& matches) {
    // Cleared first, so a failed search leaves an empty ref.
    found = {};
    for (auto [monsterRef, monster] : f.Each<BattleMonster>())
        if (monster->Index == monsterIndex && matches(*monster)) return found = monsterRef, true;
    return false;
}
}  // namespace

void EncodeValue(uint16_t& value, uint8_t item) {
    // Bits are added to those already set, so {1, 3} gives 2 + 8 = 10, and the same number twice
    // changes nothing.
    value |= static_cast<uint16_t>(1u << (item % 32));
}

void EncodeValue(uint16_t& value, std::span<const uint8_t> items) {
    for (const uint8_t item : items) EncodeValue(value, item);
}

SlotIds GetTargets(const Input& input) {
    SlotIds targets;
    // Slots come out in ascending order whatever order they went in: 10 gives 1 and 3.
    for (uint8_t i = 0; i < 16; ++i)
        if (input.Targets >> i & 1) targets.Add(i);
    return targets;
}

void SelectSkill(Input& input, uint8_t monsterIndex, uint8_t skillSlot) {
    Set(input, InputType::SelectSkill, monsterIndex, skillSlot);
}
void SelectMonster(Input& input, uint8_t monsterIndex) {
    SetType(input, InputType::SelectMonster);
    input.Param1 = monsterIndex;
}
void SelectSkillTargets(Input& input, uint8_t monsterIndex, uint8_t skillSlot, std::span<const uint8_t> slots) {
    Set(input, InputType::SelectSkillTargets, monsterIndex, skillSlot);
    // Adds to Targets without clearing it, so Targets must be 0 beforehand for the result to hold
    // these slots alone.
    EncodeValue(input.Targets, slots);
}
void SelectSwitchBenchMonster(Input& input, uint8_t benchMonsterIndex, uint8_t slotId) {
    Set(input, InputType::SelectSwitchBenchMonster, benchMonsterIndex, slotId);
}
void SelectSwitch(Input& input, uint8_t monsterIndex, uint8_t skillSlot) {
    Set(input, InputType::SelectSwitch, monsterIndex, skillSlot);
}
void Switch(Input& input, uint8_t benchMonsterIndex, uint8_t targetSlotId, uint8_t skillSlot) {
    Set(input, InputType::Switch, skillSlot, targetSlotId);  // the slot stands second, as in SelectSwitchBenchMonster
    // Both parameters are taken, so the creature goes into Targets as a bit: index 2 is stored as
    // 4.
    EncodeValue(input.Targets, benchMonsterIndex);
}
void CancelSwitch(Input& input) {
    SetType(input, InputType::CancelSwitch);
}
void EndOfTurn(Input& input) {
    SetType(input, InputType::EndOfTurn);
}
void SelectNextMonster(Input& input) {
    SetType(input, InputType::SelectNextMonster);
}
void SelectPreviousMonster(Input& input) {
    SetType(input, InputType::SelectPreviousMonster);
}

void SelectSkill(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot) {
    uint8_t index;
    // A ref without a BattleMonster leaves the input as it was, type included; the same goes for
    // the overloads below, up to Switch.
    if (TryGetMonsterIndex(f, monsterRef, index)) SelectSkill(input, index, skillSlot);
}
void SelectMonster(Input& input, SimFrame& f, EntityRef monsterRef) {
    uint8_t index;
    if (TryGetMonsterIndex(f, monsterRef, index)) SelectMonster(input, index);
}
void SelectSkillTargets(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot,
                        std::span<const uint8_t> slots) {
    uint8_t index;
    if (TryGetMonsterIndex(f, monsterRef, index)) SelectSkillTargets(input, index, skillSlot, slots);
}
void SelectSwitchBenchMonster(Input& input, SimFrame& f, EntityRef selectedMonsterRef, EntityRef benchMonsterRef) {
    uint8_t index;
    const OnBattle* onBattle = f.Get<OnBattle>(selectedMonsterRef);
    // The selected creature gives only its slot; it must stand in battle, or nothing is written.
    if (onBattle && TryGetMonsterIndex(f, benchMonsterRef, index))
        SelectSwitchBenchMonster(input, index, onBattle->SlotId);
}
void SelectSwitch(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot) {
    uint8_t index;
    if (TryGetMonsterIndex(f, monsterRef, index)) SelectSwitch(input, index, skillSlot);
}
void Switch(Input& input, SimFrame& f, EntityRef benchMonsterRef, uint8_t targetSlotId, uint8_t skillSlot) {
    uint8_t index;
    if (TryGetMonsterIndex(f, benchMonsterRef, index)) Switch(input, index, targetSlotId, skillSlot);
}

void ForceSwitch(Input& input, SimFrame& f, std::span<const EntityRef> benchMonsterRefs) {
    // The type is set even if no ref turns out to be a creature; refs that are not are passed
    // over.
    SetType(input, InputType::ForceSwitch);
    uint8_t index;
    for (const EntityRef monsterRef : benchMonsterRefs)
        if (TryGetMonsterIndex(f, monsterRef, index)) EncodeValue(input.Targets, index);
}
void CancelAction(Input& input, SimFrame& f, EntityRef monsterRef) {
    SetType(input, InputType::CancelAction);
    uint8_t index;
    // With no creature found the type stands, but Param1 keeps its former value.
    if (TryGetMonsterIndex(f, monsterRef, index)) input.Param1 = index;
}

bool TryGetMonsterIndex(SimFrame& f, EntityRef monsterRef, uint8_t& index) {
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    // 255 goes with a false result, so index is written on both paths.
    index = monster ? monster->Index : 255;
    return monster != nullptr;
}

// The owner is part of the match, so another player's creature with the same index is not
// returned.
bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, EntityRef battlePlayerRef, EntityRef& monsterRef) {
    return FindMonster(f, monsterIndex, monsterRef,
                       [&](const BattleMonster& monster) { return monster.BattlePlayerRef == battlePlayerRef; });
}

bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, PlayerRef playerRef, EntityRef& monsterRef) {
    return FindMonster(f, monsterIndex, monsterRef,
                       [&](const BattleMonster& monster) { return monster.GetSimPlayer(f) == playerRef; });
}

}  // namespace Ostrels::Inputs

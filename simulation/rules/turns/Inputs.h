#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

// Writing and reading a player's input. Builders never clear: start each tick's record from zeros. Those that take an
// entity leave the record as it is when that is no creature.
namespace Ostrels::Inputs {

// --- Sets of small numbers (slots or creature indexes, 0 to 15) in the record's 16 bits ---
void EncodeValue(uint16_t& value, uint8_t item);
void EncodeValue(uint16_t& value, std::span<const uint8_t> items);
SlotIds GetTargets(const Input& input);  // in ascending order

// --- Builders that name creatures by their index ---
void SelectSkill(Input& input, uint8_t monsterIndex, uint8_t skillSlot);
void SelectMonster(Input& input, uint8_t monsterIndex);
void SelectSkillTargets(Input& input, uint8_t monsterIndex, uint8_t skillSlot, std::span<const uint8_t> slots);
void SelectSwitchBenchMonster(Input& input, uint8_t benchMonsterIndex, uint8_t slotId);
void SelectSwitch(Input& input, uint8_t monsterIndex, uint8_t skillSlot);
void Switch(Input& input, uint8_t benchMonsterIndex, uint8_t targetSlotId, uint8_t skillSlot);
void CancelSwitch(Input& input);
void EndOfTurn(Input& input);
void SelectNextMonster(Input& input);
void SelectPreviousMonster(Input& input);

// --- Builders that look the creatures up ---
void SelectSkill(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot);
void SelectMonster(Input& input, SimFrame& f, EntityRef monsterRef);
void SelectSkillTargets(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot,
                        std::span<const uint8_t> slots);
// The creature in battle that is selected, and the one to replace it.
void SelectSwitchBenchMonster(Input& input, SimFrame& f, EntityRef selectedMonsterRef, EntityRef benchMonsterRef);
void SelectSwitch(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot);
void Switch(Input& input, SimFrame& f, EntityRef benchMonsterRef, uint8_t targetSlotId, uint8_t skillSlot);
// These two set the type in any case and leave out who is no creature.
void ForceSwitch(Input& input, SimFrame& f, std::span<const EntityRef> benchMonsterRefs);
void CancelAction(Input& input, SimFrame& f, EntityRef monsterRef);

// --- Readers, for an input of the kind they name. The sets are read with GetTargets. ---
struct MonsterAndSkill {
    uint8_t MonsterIndex, SkillSlot;
};
struct MonsterAndSlot {
    uint8_t MonsterIndex, SlotId;
};
struct SkillAndSlot {
    uint8_t SkillSlot, SlotId;
};
constexpr MonsterAndSkill GetInputSelectSkill(const Input& input) {
    return {input.Param1, input.Param2};
}
constexpr MonsterAndSkill GetInputSelectSkillTargets(const Input& input) {
    return {input.Param1, input.Param2};
}
constexpr MonsterAndSkill GetInputSelectSwitch(const Input& input) {
    return {input.Param1, input.Param2};
}
constexpr MonsterAndSlot GetInputSelectSwitchBenchMonster(const Input& input) {
    return {input.Param1, input.Param2};
}
constexpr SkillAndSlot GetInputSwitch(const Input& input) {
    return {input.Param1, input.Param2};
}
constexpr uint8_t GetInputSelectMonster(const Input& input) {
    return input.Param1;
}
constexpr uint8_t GetInputCancelAction(const Input& input) {
    return input.Param1;
}

// --- Creatures by the index that inputs name them by ---
bool TryGetMonsterIndex(SimFrame& f, EntityRef monsterRef, uint8_t& index);  // 255 when there is no creature
bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, EntityRef battlePlayerRef, EntityRef& monsterRef);
bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, PlayerRef playerRef, EntityRef& monsterRef);

}  // namespace Ostrels::Inputs

#pragma once
#include "simulation/battle/SimFrame.h"

// Writing and reading a player's input. Builders never clear: start each tick's record from zeros. A creature that has
// no index leaves the record as it is. The fields used by each kind stand in Inputs.cpp.
namespace Ostrels::Inputs {

// --- Sets of small numbers (slots or creature indexes, 0 to 15) in the record's 16 bits ---
void EncodeValue(uint16_t& value, uint8_t item);
void EncodeValue(uint16_t& value, std::span<const uint8_t> items);
void DecodeList(SimFrame& f, uint16_t value, ListPtr<uint8_t> items);  // appends in ascending order
std::vector<uint8_t> GetTargets(const Input& input);

// --- Builders ---
void SelectSkill(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot);
void SelectMonster(Input& input, SimFrame& f, EntityRef monsterRef);
void SelectSkillTargets(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot,
                        std::span<const uint8_t> slots);
// The creature in battle that is selected, and the one to replace it.
void SelectSwitchBenchMonster(Input& input, SimFrame& f, EntityRef selectedMonsterRef, EntityRef benchMonsterRef);
void SelectSwitch(Input& input, SimFrame& f, EntityRef monsterRef, uint8_t skillSlot);
void Switch(Input& input, SimFrame& f, EntityRef benchMonsterRef, uint8_t targetSlotId, uint8_t skillSlot);
void ForceSwitch(Input& input, SimFrame& f, std::span<const EntityRef> benchMonsterRefs);
void CancelAction(Input& input, SimFrame& f, EntityRef monsterRef);
void CancelSwitch(Input& input);
void EndOfTurn(Input& input);
void SelectNextMonster(Input& input);
void SelectPreviousMonster(Input& input);

// --- Creatures by the index that inputs name them by ---
bool TryGetMonsterIndex(SimFrame& f, EntityRef monsterRef, uint8_t& index);  // 255 when there is no creature
bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, EntityRef battlePlayerRef, EntityRef& monsterRef);
bool TryGetMonster(SimFrame& f, uint8_t monsterIndex, PlayerRef playerRef, EntityRef& monsterRef);

}  // namespace Ostrels::Inputs

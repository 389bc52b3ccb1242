#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

// The places of the battlefield. A creature is in battle exactly while it stands in a slot.
namespace Ostrels::BattleSlotsUtils {

// Null when there is no such slot; with a team, when the team has no such slot.
BattleSlot* FindSlot(SimFrame& f, uint8_t slotId, EntityRef battleTeamRef = {});
bool TryGetSlot(SimFrame& f, uint8_t slotId, BattleSlot*& slot);
bool TryGetSlot(SimFrame& f, uint8_t slotId, EntityRef battleTeamRef, BattleSlot*& slot);

// The creature that stands in the slot. An unknown slot is an error in the log.
bool TryGetMonsterRef(SimFrame& f, uint8_t slotId, EntityRef& monsterRef);

// Puts a creature into a free slot of its own team. False, with an error in the log, when it can't stand there.
bool UseSlot(SimFrame& f, uint8_t slotId, EntityRef monsterRef);
// Takes the creature out of battle; the slot remembers it.
void FreeSlot(SimFrame& f, uint8_t slotId);

// The first creature in battle of the team that owns the slot.
bool TryGetAnyUsedSlotOfSameTeam(SimFrame& f, uint8_t slotId, EntityRef& monsterRef);
bool TryGetAnyEmptySlot(SimFrame& f, EntityRef teamRef, BattleSlot& slot);
int GetNumberOfEmptySlots(SimFrame& f, EntityRef teamRef);

}  // namespace Ostrels::BattleSlotsUtils

#pragma once
#include "simulation/battle/SimFrame.h"

// The actions that players choose for their creatures: which are allowed, and queuing them for the turn. Whatever is
// refused changes nothing and is told in the log.
namespace Ostrels::ActionsUtils {

// --- Attacks (Attacks.cpp) ---

// The slots that a creature may aim a skill at. The kind of target is None when the creature can't aim at all.
void GetValidTargetSlots(SimFrame& f, EntityRef monsterRef, int skillSlot, ListPtr<uint8_t> slots,
                         SkillTarget& skillTargetType, bool logErrors);
// Appends the slots that a skill really affects when it is aimed at the given ones.
void ProcessSkillTargets(SimFrame& f, EntityRef monsterRef, ListPtr<uint8_t> finalTargets,
                         ListPtr<uint8_t> skillTargets, SkillTarget skillTargetType);
// Replaces the creature's earlier action.
bool QueueAttack(SimFrame& f, EntityRef monsterRef, uint8_t skillSlot, ListPtr<uint8_t> targetSlots);
// True with the entity of the creature's action; also true, with none, for a creature that can't do anything.
bool AnyActionQueuedForMonster(SimFrame& f, EntityRef monsterRef, EntityRef& actionRef);
bool PlayerActionsReady(SimFrame& f, EntityRef playerRef);

// --- Switches (Switching.cpp) ---

// Replaces earlier actions of the creature in the slot, and earlier switches of this creature or into this slot.
bool QueueSwitch(SimFrame& f, EntityRef benchMonsterRef, uint8_t slotId, uint8_t skillSlotId);
bool HasPendingSwitch(SimFrame& f, EntityRef playerRef);
// These append to the caller's list.
void GetValidSlotsForSwitch(SimFrame& f, EntityRef battlePlayerRef, ListPtr<uint8_t> slots, bool canReplaceMonster);
void GetValidBenchMonsters(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters);   // of the whole team
void GetValidBenchIndexes(SimFrame& f, EntityRef battlePlayerRef, ListPtr<uint8_t> benchIndexes);  // of the same ones
// At most that many creatures of the player's own, in set-up order. Tells how many there are.
int GetMonstersOnPlayerBenchToSwitchIn(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters, int number);
// The creatures that answer the player's pending request when nobody chooses: the first ones able to.
void GetRandomMonstersForSwitchRequest(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters);
bool TryGetValidSlotForSwitch(SimFrame& f, EntityRef battlePlayerRef, uint8_t& slotId, bool canReplaceMonster);
bool TryGetRandomValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, EntityRef& monsterRef);

}  // namespace Ostrels::ActionsUtils

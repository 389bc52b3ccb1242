#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

// The actions that players choose for their creatures: which are allowed, and queuing them for the turn. Whatever is
// refused changes nothing and is told in the log.
//
// Questions about slots, targets and the bench only read, so they may be put to any frame. Those that ask abilities
// (whether a creature can act) may draw random numbers: from outside, put them to Session::ScratchFrame.
namespace Ostrels::ActionsUtils {

// --- Attacks (Attacks.cpp) ---

// The slots that a creature may aim a skill at. The kind of target is None when the creature can't aim at all.
SlotIds GetValidTargetSlots(SimFrame& f, EntityRef monsterRef, int skillSlot, SkillTarget& skillTargetType,
                            bool logErrors);
// The slots that a skill really affects when it is aimed at the given ones.
SlotIds ProcessSkillTargets(SimFrame& f, EntityRef monsterRef, std::span<const uint8_t> skillTargets,
                            SkillTarget skillTargetType);
// Replaces the creature's earlier action.
bool QueueAttack(SimFrame& f, EntityRef monsterRef, uint8_t skillSlot, std::span<const uint8_t> targetSlots);
// True with the entity of the creature's action; also true, with none, for a creature that can't do anything. Asks
// abilities.
bool AnyActionQueuedForMonster(SimFrame& f, EntityRef monsterRef, EntityRef& actionRef);
// Asks abilities.
bool PlayerActionsReady(SimFrame& f, EntityRef playerRef);

// --- Switches (Switching.cpp) ---

// Replaces earlier actions of the creature in the slot, and earlier switches of this creature or into this slot.
bool QueueSwitch(SimFrame& f, EntityRef benchMonsterRef, uint8_t slotId, uint8_t skillSlotId);
bool HasPendingSwitch(SimFrame& f, EntityRef playerRef);
// The slots that the player may send a creature into: free ones that no teammate has chosen, and those of the player's
// own creatures when these may be replaced.
SlotIds GetValidSlotsForSwitch(SimFrame& f, EntityRef battlePlayerRef, bool canReplaceMonster);
bool TryGetValidSlotForSwitch(SimFrame& f, EntityRef battlePlayerRef, uint8_t& slotId, bool canReplaceMonster);

// Neither in battle nor fainted.
bool CanSwitchIn(SimFrame& f, EntityRef monsterRef);
// Calls visit(monster) for each creature of the player's whole team that can come in.
template <class Visit>
void ForEachValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, Visit&& visit) {
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    if (!player) return;
    for (auto [monsterRef, monster] : f.Each<BattleMonster>())
        if (monster->BattleTeamRef == player->TeamRef && CanSwitchIn(f, monsterRef)) visit(*monster);
}
// At most that many creatures of the player's own, in set-up order.
MonsterRefs GetMonstersOnPlayerBenchToSwitchIn(SimFrame& f, EntityRef battlePlayerRef, int number);
// The creatures that answer the player's pending request when nobody chooses: the first ones able to.
MonsterRefs GetRandomMonstersForSwitchRequest(SimFrame& f, EntityRef battlePlayerRef);
// Draws one of the team's, other than the given one. Nothing is drawn when there is none.
bool TryGetRandomValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, EntityRef& monsterRef,
                                   EntityRef except = {});

}  // namespace Ostrels::ActionsUtils

/*
 * Decides who may come into battle and where, and records the switches that players choose.
 * QueueSwitch checks a choice against the battle phase, the open slots and the creature's state
 * before it writes a SwitchQueued entity. The searches for bench creatures share the rule that a
 * newcomer is neither fainted nor in battle already. SwitchInMonster carries a choice on to the
 * step that carries it out, as a bench index and a slot, and looks up the creature only when
 * asked.
 */
#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {

namespace ActionsUtils {

namespace {

template <class... Args>
bool Refuse(std::string_view reason, const Args&... args) {
    Log::Error(reason, args...);
    return false;
}

// Whether a teammate has chosen a creature for the slot.
bool IsTakenByOther(SimFrame& f, EntityRef battlePlayerRef, uint8_t slotId) {
    // The player's own queued switches don't count, so a player can still change their mind about
    // a slot.
    for (auto [queuedRef, queued] : f.Each<SwitchQueued>()) {
        const BattleMonster* monster = f.Get<BattleMonster>(queued->MonsterRef);
        if (queued->TargetSlotId == slotId && monster && monster->BattlePlayerRef != battlePlayerRef) return true;
    }
    return false;
}

}  // namespace

bool CanSwitchIn(SimFrame& f, EntityRef monsterRef) {
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    return monster && !monster->Faint() && !f.Has<OnBattle>(monsterRef);
}

// The checks all come before the first change, so a refused switch leaves the queue as it was.
// Outside the two waiting phases the refusal is silent; the others are logged.
bool QueueSwitch(SimFrame& f, EntityRef benchMonsterRef, uint8_t slotId, uint8_t skillSlotId) {
    const BattleState* state = f.GetSingleton<BattleState>();
    if (!state || (state->Phase != BattlePhase::Waiting && state->Phase != BattlePhase::WaitingForPlayerSwitch))
        return false;
    const BattleMonster* monster = f.Get<BattleMonster>(benchMonsterRef);
    if (!monster) return Refuse("The target is not a Battle Monster");

    EntityRef occupantRef;
    const bool occupied = BattleSlotsUtils::TryGetMonsterRef(f, slotId, occupantRef);
    const BattleMonster* occupant = f.Get<BattleMonster>(occupantRef);
    if (occupant && !occupant->CanSwitch(f, true))
        return Refuse("The monster in the slot {0} can't be switched", slotId);

    // While the battle is in Waiting, players may also replace their own creatures on the field.
    // In WaitingForPlayerSwitch only free slots are open.
    const SlotIds slots = GetValidSlotsForSwitch(f, monster->BattlePlayerRef, state->Phase == BattlePhase::Waiting);
    if (slots.Empty()) return Refuse("There is no valid slots for the switch");
    if (!slots.Contains(slotId)) return Refuse("The slot {0} is not valid", slotId);
    BattleSlot* slot;
    if (!BattleSlotsUtils::TryGetSlot(f, slotId, monster->BattleTeamRef, slot))
        return Refuse("Can't switch monster, selected slot {0} is invalid", slotId);
    if (!CanSwitchIn(f, benchMonsterRef))
        return Refuse("Can't switch monster, selected monster is in battle or is faint");

    EntityRef actionRef;
    // The switch takes the place of whatever the occupant was going to do.
    if (occupied && AnyActionQueuedForMonster(f, occupantRef, actionRef)) f.Destroy(actionRef);
    // A creature can come in at one place only. If it was queued for slot 1 and is now wanted in
    // slot 2, the entry for slot 1 goes.
    for (auto [queuedRef, queued] : f.Each<SwitchQueued>()) {
        if (queued->MonsterRef != benchMonsterRef || queued->TargetSlotId == slotId) continue;
        f.Destroy(queuedRef);
        break;
    }

    const SwitchQueued wanted{skillSlotId, slotId, benchMonsterRef};
    bool rewritten = false;
    // An entry for the same creature or the same slot is overwritten, so choosing another creature
    // for a free slot doesn't leave two switches competing for it.
    for (auto [queuedRef, queued] : f.Each<SwitchQueued>()) {
        if (queued->MonsterRef != benchMonsterRef && queued->TargetSlotId != slotId) continue;
        *queued = wanted;
        rewritten = true;
    }
    if (!rewritten) {
        const EntityRef queuedRef = f.Create();
        f.Add<SwitchQueued>(queuedRef, wanted);
        // The switch counts as the action of the creature that makes room. A free slot has nobody
        // to act, so there the entry stands alone.
        if (occupied) f.Add<ActionQueued>(queuedRef, {occupantRef});
    }
    return true;
}

bool HasPendingSwitch(SimFrame& f, EntityRef playerRef) {
    const PlayersSwitchRequests* requests = f.GetSingleton<PlayersSwitchRequests>();
    return requests && f.Resolve(requests->Requests).Contains(playerRef);
}

// Take a team with the player's creature in slot 0, a teammate's in slot 1 and nobody in slot 2.
// The result is 0 and 2 if creatures can be replaced, otherwise just 2, and slot 2 drops out once
// a teammate has queued a switch to it. An unknown player or team gives an empty set.
SlotIds GetValidSlotsForSwitch(SimFrame& f, EntityRef battlePlayerRef, bool canReplaceMonster) {
    SlotIds valid;
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    const BattleTeam* team = player ? f.Get<BattleTeam>(player->TeamRef) : nullptr;
    if (!team) return valid;
    for (const BattleSlot& slot : f.Resolve(team->Slots)) {
        const BattleMonster* occupant = f.Get<BattleMonster>(slot.MonsterRef);
        const bool open = occupant ? canReplaceMonster && occupant->BattlePlayerRef == battlePlayerRef
                                   : !IsTakenByOther(f, battlePlayerRef, slot.Id);
        if (open) valid.Add(slot.Id);
    }
    return valid;
}

bool TryGetValidSlotForSwitch(SimFrame& f, EntityRef battlePlayerRef, uint8_t& slotId, bool canReplaceMonster) {
    const SlotIds slots = GetValidSlotsForSwitch(f, battlePlayerRef, canReplaceMonster);
    // On failure this is 0, which can also be a real slot, so callers have to look at the result.
    slotId = slots.Empty() ? 0 : slots[0];
    return !slots.Empty();
}

// Counts the candidates, draws a number and walks through them again to the one it falls on. With
// three candidates and a draw of 1, the first lowers left to 0 and the second is taken. Both walks
// must use the same condition, or the draw could miss. With no candidate nothing is drawn from the
// generator.
bool TryGetRandomValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, EntityRef& monsterRef, EntityRef except) {
    int count = 0;
    ForEachValidBenchMonster(f, battlePlayerRef,
                             [&](const BattleMonster& monster) { count += monster.EntityRef != except; });
    monsterRef = {};
    if (count == 0) return false;
    int left = f.RNG().Next(0, count);
    ForEachValidBenchMonster(f, battlePlayerRef, [&](const BattleMonster& monster) {
        if (monster.EntityRef != except && left-- == 0) monsterRef = monster.EntityRef;
    });
    return true;
}

// Goes by the order of the player's Monsters and stops adding at number, so fewer come back when
// fewer are able.
MonsterRefs GetMonstersOnPlayerBenchToSwitchIn(SimFrame& f, EntityRef battlePlayerRef, int number) {
    MonsterRefs found;
    if (const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef))
        for (const EntityRef monsterRef : f.Resolve(player->Monsters))
            if (found.Count() < number && CanSwitchIn(f, monsterRef)) found.Add(monsterRef);
    return found;
}

MonsterRefs GetRandomMonstersForSwitchRequest(SimFrame& f, EntityRef battlePlayerRef) {
    const PlayersSwitchRequests* requests = f.GetSingleton<PlayersSwitchRequests>();
    const uint8_t* requested = requests ? f.Resolve(requests->Requests).TryGet(battlePlayerRef) : nullptr;
    if (!requested || *requested == 0) return {};
    // Nothing is drawn here: these are the first able creatures in the player's order. Too few are
    // logged but still returned.
    const MonsterRefs found = GetMonstersOnPlayerBenchToSwitchIn(f, battlePlayerRef, *requested);
    if (found.Count() < *requested)
        Log::Error("Not found enough monsters to switch, requested monsters {0} - available monsters {1}", *requested,
                   found.Count());
    return found;
}

}  // namespace ActionsUtils

// If the entity is no creature, only the slot is set.
SwitchInMonster::SwitchInMonster(SimFrame& f, EntityRef monsterRef, uint8_t slotId) : SlotId(slotId) {
    if (const BattleMonster* monster = f.Get<BattleMonster>(monsterRef)) {
        BenchIndex = monster->BenchIndex;
        BattlePlayerRef = monster->BattlePlayerRef;
    }
}

// The index is looked up at the time of the call, so after a change in the bench order the same
// entry can name another creature.
bool SwitchInMonster::TryGetBenchMonster(SimFrame& f, EntityRef& monsterRef) const {
    monsterRef = {};
    const BattlePlayer* player = f.Get<BattlePlayer>(BattlePlayerRef);
    return player && player->TryGetMonsterInBenchIndex(f, BenchIndex, monsterRef);
}

bool SwitchInMonster::TryGetMonsterInBattle(SimFrame& f, EntityRef& monsterRef) const {
    return BattleSlotsUtils::TryGetMonsterRef(f, SlotId, monsterRef);
}

bool SwitchInMonster::IsMonsterRef(SimFrame& f, EntityRef monsterRef) const {
    EntityRef found;
    return TryGetBenchMonster(f, found) && found == monsterRef;
}

}  // namespace Ostrels

#include "simulation/actions/slots/ActionsUtils.h"
#include "simulation/actions/slots/BattleSlotsUtils.h"
#include "simulation/kit/Log.h"

namespace Ostrels {

namespace ActionsUtils {

namespace {

template <class... Args>
bool Refuse(std::string_view reason, const Args&... args) {
    Log::Error(reason, args...);
    return false;
}

bool CanSwitchIn(SimFrame& f, const BattleMonster& monster) {
    return !monster.Faint() && !f.Has<OnBattle>(monster.EntityRef);
}

template <class Visit>
void ForEachValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, Visit&& visit) {
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    if (!player) return;
    for (auto [monsterRef, monster] : f.Each<BattleMonster>())
        if (monster->BattleTeamRef == player->TeamRef && CanSwitchIn(f, *monster)) visit(*monster);
}

}  // namespace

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

    const ListPtr<uint8_t> slots = f.AllocateList<uint8_t>();
    GetValidSlotsForSwitch(f, monster->BattlePlayerRef, slots, state->Phase == BattlePhase::Waiting);
    const bool anySlot = !f.Resolve(slots).Empty();
    const bool slotIsValid = f.Resolve(slots).Contains(slotId);
    f.Free(slots);
    if (!anySlot) return Refuse("There is no valid slots for the switch");
    if (!slotIsValid) return Refuse("The slot {0} is not valid", slotId);
    BattleSlot* slot;
    if (!BattleSlotsUtils::TryGetSlot(f, slotId, monster->BattleTeamRef, slot))
        return Refuse("Can't switch monster, selected slot {0} is invalid", slotId);
    if (!CanSwitchIn(f, *monster)) return Refuse("Can't switch monster, selected monster is in battle or is faint");

    EntityRef actionRef;
    if (occupied && AnyActionQueuedForMonster(f, occupantRef, actionRef)) f.Destroy(actionRef);
    for (auto [queuedRef, queued] : f.Each<SwitchQueued>()) {
        if (queued->MonsterRef != benchMonsterRef || queued->TargetSlotId == slotId) continue;
        f.Destroy(queuedRef);
        break;
    }

    const SwitchQueued wanted{skillSlotId, slotId, benchMonsterRef};
    bool rewritten = false;
    for (auto [queuedRef, queued] : f.Each<SwitchQueued>()) {
        if (queued->MonsterRef != benchMonsterRef && queued->TargetSlotId != slotId) continue;
        *queued = wanted;
        rewritten = true;
    }
    if (!rewritten) {
        const EntityRef queuedRef = f.Create();
        f.Add<SwitchQueued>(queuedRef, wanted);
        if (occupied) f.Add<ActionQueued>(queuedRef, {occupantRef});
    }
    return true;
}

bool HasPendingSwitch(SimFrame& f, EntityRef playerRef) {
    const PlayersSwitchRequests* requests = f.GetSingleton<PlayersSwitchRequests>();
    return requests && f.Resolve(requests->Requests).Contains(playerRef);
}

void GetValidSlotsForSwitch(SimFrame& f, EntityRef battlePlayerRef, ListPtr<uint8_t> slots, bool canReplaceMonster) {
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    const BattleTeam* team = player ? f.Get<BattleTeam>(player->TeamRef) : nullptr;
    if (!team) return;
    for (const BattleSlot& slot : f.Resolve(team->Slots))
        if (canReplaceMonster || !slot.MonsterRef) f.Resolve(slots).Add(slot.Id);
}

bool TryGetValidSlotForSwitch(SimFrame& f, EntityRef battlePlayerRef, uint8_t& slotId, bool canReplaceMonster) {
    const ListPtr<uint8_t> slots = f.AllocateList<uint8_t>();
    GetValidSlotsForSwitch(f, battlePlayerRef, slots, canReplaceMonster);
    const bool found = !f.Resolve(slots).Empty();
    slotId = found ? f.Resolve(slots)[0] : 0;
    f.Free(slots);
    return found;
}

void GetValidBenchMonsters(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters) {
    ForEachValidBenchMonster(f, battlePlayerRef,
                             [&](const BattleMonster& monster) { f.Resolve(monsters).Add(monster.EntityRef); });
}

void GetValidBenchIndexes(SimFrame& f, EntityRef battlePlayerRef, ListPtr<uint8_t> benchIndexes) {
    ForEachValidBenchMonster(f, battlePlayerRef,
                             [&](const BattleMonster& monster) { f.Resolve(benchIndexes).Add(monster.BenchIndex); });
}

bool TryGetRandomValidBenchMonster(SimFrame& f, EntityRef battlePlayerRef, EntityRef& monsterRef) {
    const ListPtr<EntityRef> monsters = f.AllocateList<EntityRef>();
    GetValidBenchMonsters(f, battlePlayerRef, monsters);
    const int count = f.Resolve(monsters).Count();
    monsterRef = count > 0 ? f.Resolve(monsters)[f.RNG().Next(0, count)] : EntityRef{};
    f.Free(monsters);
    return count > 0;
}

int GetMonstersOnPlayerBenchToSwitchIn(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters,
                                       int number) {
    int found = 0;
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    if (!player) return found;
    for (const EntityRef monsterRef : f.Resolve(player->Monsters)) {
        if (found >= number) break;
        const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
        if (!monster || !CanSwitchIn(f, *monster)) continue;
        f.Resolve(monsters).Add(monsterRef);
        ++found;
    }
    return found;
}

void GetRandomMonstersForSwitchRequest(SimFrame& f, EntityRef battlePlayerRef, ListPtr<EntityRef> monsters) {
    const PlayersSwitchRequests* requests = f.GetSingleton<PlayersSwitchRequests>();
    const uint8_t* requested = requests ? f.Resolve(requests->Requests).TryGet(battlePlayerRef) : nullptr;
    if (!requested || *requested == 0) return;
    const int found = GetMonstersOnPlayerBenchToSwitchIn(f, battlePlayerRef, monsters, *requested);
    if (found < *requested)
        Log::Error("Not found enough monsters to switch, requested monsters {0} - available monsters {1}", *requested,
                   found);
}

}  // namespace ActionsUtils

SwitchInMonster::SwitchInMonster(SimFrame& f, EntityRef monsterRef, uint8_t slotId) : SlotId(slotId) {
    if (const BattleMonster* monster = f.Get<BattleMonster>(monsterRef)) {
        BenchIndex = monster->BenchIndex;
        BattlePlayerRef = monster->BattlePlayerRef;
    }
}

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

#include "simulation/rules/battlefield/BattleSlotsUtils.h"

#include "simulation/kit/Log.h"

namespace Ostrels::BattleSlotsUtils {

namespace {
BattleSlot* FindKnownSlot(SimFrame& f, uint8_t slotId) {
    BattleSlot* slot = FindSlot(f, slotId);
    if (!slot) Log::Error("Slot with id {0} not found", slotId);
    return slot;
}
}  // namespace

BattleSlot* FindSlot(SimFrame& f, uint8_t slotId, EntityRef battleTeamRef) {
    for (auto [teamRef, team] : f.Each<BattleTeam>()) {
        if (battleTeamRef && teamRef != battleTeamRef) continue;
        for (BattleSlot& slot : f.Resolve(team->Slots))
            if (slot.Id == slotId) return &slot;
    }
    return nullptr;
}

bool TryGetSlot(SimFrame& f, uint8_t slotId, BattleSlot*& slot) {
    return (slot = FindSlot(f, slotId)) != nullptr;
}

bool TryGetSlot(SimFrame& f, uint8_t slotId, EntityRef battleTeamRef, BattleSlot*& slot) {
    slot = battleTeamRef ? FindSlot(f, slotId, battleTeamRef) : nullptr;
    return slot != nullptr;
}

bool TryGetMonsterRef(SimFrame& f, uint8_t slotId, EntityRef& monsterRef) {
    const BattleSlot* slot = FindKnownSlot(f, slotId);
    monsterRef = slot ? slot->MonsterRef : EntityRef{};
    return bool(monsterRef);
}

bool UseSlot(SimFrame& f, uint8_t slotId, EntityRef monsterRef) {
    BattleSlot* slot = FindKnownSlot(f, slotId);
    if (!slot) return false;
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    if (!monster || monster->BattleTeamRef != slot->TeamRef) {
        Log::Error("Slot with id {0} is not in the same team", slotId);
        return false;
    }
    if (slot->MonsterRef) {
        Log::Error("Slot with id {0} is already used", slotId);
        return false;
    }
    slot->MonsterRef = monsterRef;
    f.Add<OnBattle>(monsterRef, {slotId});
    return true;
}

void FreeSlot(SimFrame& f, uint8_t slotId) {
    BattleSlot* slot = FindKnownSlot(f, slotId);
    if (!slot) return;
    f.Remove<OnBattle>(slot->MonsterRef);
    slot->LastMonsterRef = slot->MonsterRef;
    slot->MonsterRef = {};
}

bool TryGetAnyUsedSlotOfSameTeam(SimFrame& f, uint8_t slotId, EntityRef& monsterRef) {
    monsterRef = {};
    const BattleSlot* known = FindKnownSlot(f, slotId);
    const BattleTeam* team = known ? f.Get<BattleTeam>(known->TeamRef) : nullptr;
    if (!team) return false;
    for (const BattleSlot& slot : f.Resolve(team->Slots))
        if (slot.MonsterRef) return monsterRef = slot.MonsterRef, true;
    return false;
}

bool TryGetAnyEmptySlot(SimFrame& f, EntityRef teamRef, BattleSlot& found) {
    found = {};
    if (const BattleTeam* team = f.Get<BattleTeam>(teamRef))
        for (const BattleSlot& slot : f.Resolve(team->Slots))
            if (!slot.MonsterRef) return found = slot, true;
    return false;
}

int GetNumberOfEmptySlots(SimFrame& f, EntityRef teamRef) {
    int count = 0;
    if (const BattleTeam* team = f.Get<BattleTeam>(teamRef))
        for (const BattleSlot& slot : f.Resolve(team->Slots)) count += !slot.MonsterRef;
    return count;
}

}  // namespace Ostrels::BattleSlotsUtils

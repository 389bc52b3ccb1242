/*
 * Keeps track of which of a player's creatures is selected, as a position in a list sorted by
 * speed, along with flags for what that creature can do. Reset fills the list in which the
 * selecting methods look creatures up. Those methods all end in SelectSkillSlot, which drops
 * earlier bench and switch choices and then sets the flags again from the frame. A choice that has
 * to outlast that call is therefore written after it.
 */
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"

// A player's cursor. It moves only through inputs; every change computes anew what the selected creature can do.
namespace Ostrels {

// A creature that isn't in the turn order gives 255, past the end of the list, so
// GetSelectedMonster returns nobody and the flags turn false. The index has to be set first, since
// the Set methods ask GetSelectedMonster. SetSelectedSlot needs the slot stored already, because
// it may replace it.
void MonsterSelectionInfo::SelectSkillSlot(SimFrame& f, EntityRef monsterRef, uint8_t skillSlot) {
    const int index = f.Resolve(MonstersTurnOrder).IndexOf(monsterRef);
    MonsterTurnIndex = index < 0 ? 255 : static_cast<uint8_t>(index);
    SelectedSkillSlot = skillSlot;
    SelectedBenchMonster = {};
    SwitchMonster = {};
    SetCanSwitch(f);
    SetCanAttack(f);
    SetPendingSwitch(f);
    SetHasAction(f);
    SetSelectedSlot(f);
}

void MonsterSelectionInfo::SelectMonster(SimFrame& f, EntityRef monsterRef) {
    SelectSkillSlot(f, monsterRef, 255);
}

void MonsterSelectionInfo::SelectSwitch(SimFrame& f, EntityRef monsterRef, uint8_t skillSlotIndex) {
    SelectSkillSlot(f, monsterRef, skillSlotIndex);
    // Both are written after the call, which has cleared SwitchMonster and may have put the slot
    // of a queued action in place of the one asked for.
    SwitchMonster = monsterRef;
    SelectedSkillSlot = skillSlotIndex;
}

// Selecting the same creature again drops the bench creature and SwitchMonster, and asks for slot
// 255 instead of a skill.
void MonsterSelectionInfo::CancelSwitch(SimFrame& f) {
    SelectMonster(f, GetSelectedMonster(f));
}

void MonsterSelectionInfo::ConfirmSwitch(SimFrame& f, EntityRef, uint8_t, uint8_t skillSlotIndex) {
    SelectSkillSlot(f, GetSelectedMonster(f), skillSlotIndex);
}

void MonsterSelectionInfo::ConfirmTarget(SimFrame& f, EntityRef monsterRef, uint8_t slotId, ListPtr<uint8_t>) {
    SelectSkillSlot(f, monsterRef, slotId);
}

void MonsterSelectionInfo::SelectBenchMonsterIndex(SimFrame& f, EntityRef benchMonsterRef) {
    // This clears SelectedBenchMonster, so it has to come before the assignment.
    SelectMonster(f, GetSelectedMonster(f));
    SelectedBenchMonster = benchMonsterRef;
}

void MonsterSelectionInfo::Reset(SimFrame& f) {
    SelectedSkillAsset = {};
    SelectedBenchMonster = {};
    SwitchMonster = {};
    CurrentAttackerMonsterRef = {};
    SelectedSkillSlot = 255;
    f.Resolve(MonstersTurnOrder).Clear();
    // The list being built is also the list to ignore, so each round finds the fastest creature
    // not yet in it: speeds of 30, 50 and 40 give the order 50, 40, 30. The loop ends once the
    // player's creatures in battle are all listed.
    EntityRef next;
    while (TryGetFasterMonsterInTeam(f, MonstersTurnOrder, true, next)) f.Resolve(MonstersTurnOrder).Add(next);
    // Stays at 255 when the player has nobody in battle.
    MonsterTurnIndex = 255;
    if (!f.Resolve(MonstersTurnOrder).Empty()) SelectMonster(f, f.Resolve(MonstersTurnOrder)[0]);
}

EntityRef MonsterSelectionInfo::GetSelectedMonster(SimFrame& f) const {
    const List<EntityRef> order = f.Resolve(MonstersTurnOrder);
    return MonsterTurnIndex < order.Count() ? order[MonsterTurnIndex] : EntityRef{};
}

bool MonsterSelectionInfo::CanGoToNextMonster(SimFrame& f) const {
    return MonsterTurnIndex < f.Resolve(MonstersTurnOrder).Count() - 1;
}

bool MonsterSelectionInfo::CanGoToPreviousMonster(SimFrame&) const {
    return MonsterTurnIndex != 0;
}

void MonsterSelectionInfo::SelectNextMonster(SimFrame& f) {
    if (!CanGoToNextMonster(f)) return;
    // The index moves first, so that GetSelectedMonster already gives the next creature.
    // SelectMonster then finds the same index again and refreshes the rest.
    ++MonsterTurnIndex;
    SelectMonster(f, GetSelectedMonster(f));
}

void MonsterSelectionInfo::SelectPreviousMonster(SimFrame& f) {
    if (!CanGoToPreviousMonster(f)) return;
    --MonsterTurnIndex;
    SelectMonster(f, GetSelectedMonster(f));
}

// Looking at what a creature can do uses none of its abilities up, however often the cursor moves.
void MonsterSelectionInfo::SetCanSwitch(SimFrame& f) {
    const BattleMonster* monster = f.Get<BattleMonster>(GetSelectedMonster(f));
    CanSwitch = monster && monster->CanSwitch(f, true);
}

void MonsterSelectionInfo::SetCanAttack(SimFrame& f) {
    const BattleMonster* monster = f.Get<BattleMonster>(GetSelectedMonster(f));
    CanAttack = monster && monster->CanUseAnySkill(f, true);
}

void MonsterSelectionInfo::SetPendingSwitch(SimFrame& f) {
    HasPendingSwitch = IsMonsterOnPendingSwitch(f, GetSelectedMonster(f));
}

void MonsterSelectionInfo::SetHasAction(SimFrame& f) {
    const BattleMonster* monster = f.Get<BattleMonster>(GetSelectedMonster(f));
    HasSelectedAction = monster && monster->AnyActionQueued(f);
}

// A creature with an action shows the slot of that action, whatever slot was asked for.
void MonsterSelectionInfo::SetSelectedSlot(SimFrame& f) {
    const EntityRef monsterRef = GetSelectedMonster(f);
    EntityRef actionRef;
    ActionsUtils::AnyActionQueuedForMonster(f, monsterRef, actionRef);
    if (const AttackQueued* attack = f.Get<AttackQueued>(actionRef)) {
        SelectedSkillSlot = attack->SkillSlot;
    } else if (const SwitchQueued* queued = f.Get<SwitchQueued>(actionRef)) {
        SelectedSkillSlot = queued->SkillSlot;
    } else {
        SkillInstance skill;
        const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
        // Cleared before the lookup, so that a missing creature or skill doesn't leave the asset
        // of an earlier selection behind.
        SelectedSkillAsset = {};
        if (monster && monster->TryGetSkillInstance(f, SelectedSkillSlot, skill)) SelectedSkillAsset = skill.Asset;
    }
}

bool MonsterSelectionInfo::IsMonsterOnPendingSwitch(SimFrame& f, EntityRef monsterRef) const {
    // The match goes by the slot a queued switch is meant for, not by who comes in. A creature
    // outside battle has no slot and so no pending switch.
    const OnBattle* onBattle = f.Get<OnBattle>(monsterRef);
    if (!onBattle) return false;
    for (auto [entityRef, queued] : f.Each<SwitchQueued>())
        if (queued->TargetSlotId == onBattle->SlotId) return true;
    return false;
}

EntityRef MonsterSelectionInfo::GetQueuedSwitchMonster(SimFrame& f) const {
    const OnBattle* onBattle = f.Get<OnBattle>(GetSelectedMonster(f));
    if (!onBattle) return {};
    // The result is the creature that will come in, not the selected one that makes room.
    for (auto [entityRef, queued] : f.Each<SwitchQueued>())
        if (queued->TargetSlotId == onBattle->SlotId) return queued->MonsterRef;
    return {};
}

bool MonsterSelectionInfo::TryGetFasterMonsterInTeam(SimFrame& f, ListPtr<EntityRef> ignore, bool readOnly,
                                                     EntityRef& fastestRef) const {
    fastestRef = {};
    int fastest = 0;
    for (auto [monsterRef, onBattle, monster] : f.Each<OnBattle, BattleMonster>()) {
        if (monster->BattlePlayerRef != BattlePlayerRef || f.Resolve(ignore).Contains(monsterRef)) continue;
        const int speed = AbilityUtils::OnSkillOrderCalculateBaseSpeed(f, monster->GetSpeed(f), monsterRef, readOnly,
                                                                       AbilityFilter::All);
        // The first candidate is taken at any speed, even 0. On a tie the one found earlier stays,
        // so a second creature with 40 doesn't replace the first.
        if (fastestRef && speed <= fastest) continue;
        fastestRef = monsterRef;
        fastest = speed;
    }
    return bool(fastestRef);
}

bool MonsterSelectionInfo::AllMonstersWithActions(SimFrame& f, bool readOnly) const {
    // A creature that can't use any skill holds nothing up, and with none of the player's in
    // battle the answer is true.
    for (auto [monsterRef, onBattle, monster] : f.Each<OnBattle, BattleMonster>())
        if (monster->BattlePlayerRef == BattlePlayerRef && monster->CanUseAnySkill(f, readOnly) &&
            !monster->AnyActionQueued(f))
            return false;
    return true;
}

}  // namespace Ostrels

/*
 * Moves creatures on and off the field in steps that run over several updates; step.Phase tells
 * what comes next, and returning true ends a step. Coming in places the creatures hidden, shows
 * them and then fires their triggers, while going out fires the triggers first and takes the
 * creatures off afterwards. Fainting adds a going-out step of its own. Switches caused by
 * abilities handle one creature after another, with a going-out and then a coming-in step for
 * each. Temporary target lists are freed by hand, while those put into a new step's state stay
 * with that step.
 */
#include "simulation/kit/View.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/abilities/StepHeader.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/battlefield/ViewAssets.h"
#include "simulation/rules/turns/ActionsUtils.h"
#include "simulation/rules/turns/FlowSteps.h"

namespace Ostrels {

namespace {

// A trigger about one creature, which is its target as long as it is in battle.
void TriggerForMonster(SimFrame& f, EntityRef stepRef, EntityRef monsterRef, const BattleStepSourceData& context,
                       AbilityTrigger trigger) {
    const ListPtr<EntityRef> targets = TargetMonsterUtils::GetMonsterTargetList(f, monsterRef, {});
    AbilityUtils::OnTrigger(f, stepRef, DataUtils::MonsterSource(monsterRef), context, targets, trigger, false);
    f.Free(targets);
}

// Gives whoever stands in the slots now, which need not be the creature an entry was made for.
// Slots without a creature are left out. The caller has to free the list.
ListPtr<EntityRef> MonstersInSlots(SimFrame& f, ListPtr<SwitchInMonster> entries) {
    const ListPtr<EntityRef> monsters = f.AllocateList<EntityRef>();
    EntityRef monsterRef;
    for (const SwitchInMonster& entry : f.Resolve(entries))
        if (entry.TryGetMonsterInBattle(f, monsterRef)) f.Resolve(monsters).Add(monsterRef);
    return monsters;
}

// The creature that was chosen, or another of the player's when it can't come in any more: it may have fainted or been
// brought in since. Rather the one that has just left than nobody.
EntityRef FindNewcomer(SimFrame& f, EntityRef chosenRef, EntityRef playerRef, EntityRef leaverRef) {
    if (ActionsUtils::CanSwitchIn(f, chosenRef)) return chosenRef;
    // Two are enough, since at most one of them is the leaver. If the leaver is first and another
    // follows, the other is taken; if the leaver is alone, it comes back itself.
    const MonsterRefs able = ActionsUtils::GetMonstersOnPlayerBenchToSwitchIn(f, playerRef, 2);
    if (able.Empty()) return {};
    return able[0] == leaverRef && able.Count() > 1 ? able[1] : able[0];
}

void AddMonsterToBattle(SimFrame& f, const SwitchInMonster& entry, bool startOfBattle) {
    EntityRef monsterRef;
    if (!entry.TryGetBenchMonster(f, monsterRef))
        return Log::Error("Monster not found in bench index {0} for player {1}", entry.BenchIndex,
                          entry.BattlePlayerRef.Index);
    BattleSlot* slot;
    // A slot that has been filled in the meantime keeps its creature, and the entry is dropped.
    if (!BattleSlotsUtils::TryGetSlot(f, entry.SlotId, slot) || slot->MonsterRef) return;
    const EntityRef lastRef = slot->LastMonsterRef;
    // At the start of battle the entry is taken as it stands. Later the choice may be out of date,
    // so it is checked again here, at the last moment before the slot is filled.
    if (!startOfBattle) monsterRef = FindNewcomer(f, monsterRef, entry.BattlePlayerRef, lastRef);
    if (!monsterRef || !BattleSlotsUtils::UseSlot(f, entry.SlotId, monsterRef)) return;

    // The newcomer takes the leaver's place in the bench order. Each player has one of their own.
    BattleMonster& monster = *f.Get<BattleMonster>(monsterRef);
    BattleMonster* last = f.Get<BattleMonster>(lastRef);
    // With the leaver at bench index 0 and the newcomer at 3, they end up at 3 and 0. From then on
    // the entry's own bench index names the leaver, so later phases find the newcomer by its slot.
    // If the leaver itself comes back, the swap changes nothing.
    if (last && last->BattlePlayerRef == monster.BattlePlayerRef) std::swap(last->BenchIndex, monster.BenchIndex);
    // Hidden until StepSwitchIn::OnApply shows it.
    monster.Visible = false;
    f.Add<View>(monsterRef, {MonsterViewAsset});
    SkeletonAnimator& animator = *f.Add<SkeletonAnimator>(monsterRef);
    animator.EntityRef = monsterRef;
    animator.SetAnimation(f, "idle", true, AnimationMode::Set, f.RNG().Next(FP(0), FP(2)));
    f.Add<IdleAnimation>(monsterRef);
}

// Effects that are still to come were meant for a creature on the field.
template <class... States>
void ForgetTarget(SimFrame& f, EntityRef monsterRef) {
    // The pointer only carries the type and is never read. Each check is made at compile time, so
    // a state type needs just those of the three collections that it really has.
    const auto forget = [&]<class State>(State*) {
        for (auto [stepRef, state] : f.Each<State>()) {
            if constexpr (requires { state->Targets; }) f.Resolve(state->Targets).Remove(monsterRef);
            if constexpr (requires { state->BoostsTargets; }) f.Resolve(state->BoostsTargets).Remove(monsterRef);
            if constexpr (requires { state->StatusByEntity; }) f.Resolve(state->StatusByEntity).Remove(monsterRef);
        }
    };
    (forget(static_cast<States*>(nullptr)), ...);
}

void RemoveMonsterFromBattle(SimFrame& f, EntityRef monsterRef) {
    BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    const OnBattle* onBattle = f.Get<OnBattle>(monsterRef);
    if (!monster || !onBattle) return;
    f.Remove<SkeletonAnimator>(monsterRef);
    f.Remove<View>(monsterRef);
    f.Remove<IdleAnimation>(monsterRef);
    // A creature that leaves alive gets its mana back, a fainted one doesn't.
    if (!monster->Faint()) monster->RecoverFullMana(f);
    monster->Visible = false;
    f.Get<VolatileStatuses>(monsterRef)->RemoveAllStatus(f);
    f.Get<Boost>(monsterRef)->Reset(f);
    BattleSlotsUtils::FreeSlot(f, onBattle->SlotId);
    // The states of switching out and fainting are not in this list, and must not be.
    // StepSwitchOut::OnApply is going through such a list while this runs, StepSwitchMonsters
    // still reads the leaver from its own to find the slot, and MonsterFaint needs its targets for
    // the triggers of its last phase.
    ForgetTarget<BattleStepAddBoost, BattleStepAddStatus, BattleStepDealDamageState, BattleStepDefeatMonsterState,
                 BattleStepDisableAccessories, BattleStepHealState, BattleStepModifySkillCooldown, BattleStepRecoverSp,
                 BattleStepRemoveBoosts, BattleStepRemoveSpState, BattleStepStatusRemove>(f, monsterRef);
}

// The free slot that the creature was the last to stand in.
const BattleSlot* FindSlotLeftBy(SimFrame& f, EntityRef monsterRef) {
    // A slot that somebody else has entered since doesn't count, so the result is null when the
    // place is already taken.
    for (auto [teamRef, team] : f.Each<BattleTeam>())
        for (const BattleSlot& slot : f.Resolve(team->Slots))
            if (!slot.MonsterRef && slot.LastMonsterRef == monsterRef) return &slot;
    return nullptr;
}

// A creature on its way out can't be sent out once more by what that causes.
bool IsLeaving(SimFrame& f, EntityRef monsterRef) {
    // StepSwitchMonsters uses the same state type and holds the creatures it has yet to switch.
    // Without the check of the path it would find its own targets here and drop them all.
    for (auto [stepRef, state, step] : f.Each<BattleStepSwitchOutState, BattleStep>())
        if (f.Resolve(state->Targets).Contains(monsterRef) && f.FindAsset(step->Asset)->Path == "StepSwitchOut")
            return true;
    return false;
}

// Looks at the whole team's bench, not just the player's. The creature must have a BattleMonster,
// as the pointer is used unchecked; StepSwitchMonsters therefore asks IsValidMonster first.
bool HasValidMonsterInBench(SimFrame& f, EntityRef monsterRef) {
    int count;
    return BattleTeam::HasValidMonsterInBench(f, f.Get<BattleMonster>(monsterRef)->BattleTeamRef, count);
}

}  // namespace

// --- Coming in ---

BattleStepData StepSwitchIn::GetTargetData(SimFrame& f, BattleStepSwitchInState& state) {
    const ListPtr<EntityRef> monsters = MonstersInSlots(f, state.Targets);
    const BattleStepData data = ShowTargets(f, monsters);
    f.Free(monsters);
    return data;
}

// Phase 0 fills the slots, phase 1 shows the creatures and phase 2 fires the triggers and ends the
// step. With the triggers in a phase of their own, an ability that reacts to one newcomer finds
// the others on the field too.
bool StepSwitchIn::OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepSwitchInState& state) {
    if (f.Resolve(state.Targets).Empty() || step.Phase > 2) return true;
    if (step.Phase == 0) {
        for (const SwitchInMonster& entry : f.Resolve(state.Targets)) AddMonsterToBattle(f, entry, state.StartOfBattle);
        return false;
    }
    // Taken from the slots and not from the bench, because FindNewcomer may have put in another
    // creature than the entry named.
    const ListPtr<EntityRef> monsters = MonstersInSlots(f, state.Targets);
    if (step.Phase == 1) {
        TimelineUtils::InitParams params;
        params.MonsterTargets = monsters;
        // When no timeline could be created, the creatures are shown at once, or they would stay
        // hidden.
        if (!CreateTimeline(f, state, "effect_switch_in", params)) OnApply(f, stepRef, state);
    } else {
        const AbilityTrigger trigger =
            state.StartOfBattle ? AbilityTrigger::OnMonsterStartsOnBattle : AbilityTrigger::OnMonsterEnterBattle;
        for (const EntityRef monsterRef : f.Resolve(monsters))
            TriggerForMonster(f, stepRef, monsterRef, state.TimelineStepState.SourceData, trigger);
    }
    f.Free(monsters);
    return step.Phase == 2;
}

void StepSwitchIn::OnApply(SimFrame& f, EntityRef, BattleStepSwitchInState& state) {
    EntityRef monsterRef;
    for (const SwitchInMonster& entry : f.Resolve(state.Targets))
        if (entry.TryGetMonsterInBattle(f, monsterRef)) f.Get<BattleMonster>(monsterRef)->Visible = true;
}

// --- Going out ---

BattleStepData StepSwitchOut::GetTargetData(SimFrame& f, BattleStepSwitchOutState& state) {
    return ShowTargets(f, state.Targets);
}

bool StepSwitchOut::OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepSwitchOutState& state) {
    const List<EntityRef> targets = f.Resolve(state.Targets);
    if (targets.Empty() || step.Phase > 1) return true;
    if (step.Phase == 0) {
        // From the back, so that removing an entry doesn't move one that is still to be checked.
        for (int i = targets.Count() - 1; i >= 0; --i)
            if (!f.Has<OnBattle>(targets[i])) targets.RemoveAt(i);
        if (targets.Empty()) return true;
        // Fired one phase before the creatures are taken off, while they are still on the field
        // and can be targets of their own trigger.
        for (const EntityRef monsterRef : targets)
            TriggerForMonster(f, stepRef, monsterRef, state.TimelineStepState.SourceData,
                              AbilityTrigger::OnMonsterLeavesBattle);
    } else {
        TimelineUtils::InitParams params;
        params.MonsterTargets = state.Targets;
        if (!CreateTimeline(f, state, "effect_switch_out", params)) OnApply(f, stepRef, state);
    }
    return false;
}

void StepSwitchOut::OnApply(SimFrame& f, EntityRef, BattleStepSwitchOutState& state) {
    for (const EntityRef monsterRef : f.Resolve(state.Targets)) RemoveMonsterFromBattle(f, monsterRef);
}

// --- Fainting ---

TimelineStepState& MonsterFaint::GetTimelineState(SimFrame&, BattleStepMonsterFaintState& state) {
    state.TimelineStepState.Immediate = false;
    return state.TimelineStepState;
}

bool MonsterFaint::OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepMonsterFaintState& state) {
    const List<EntityRef> targets = f.Resolve(state.Targets);
    const BattleStepSourceData source = state.TimelineStepState.SourceData;
    if (targets.Empty() || step.Phase > 2) return true;
    if (step.Phase == 0) {
        TimelineUtils::InitParams params;
        params.MonsterTargets = state.Targets;
        // Unlike the other steps, this one applies nothing when there is no timeline: the next
        // phase takes the creatures off the field in any case.
        if (!state.WithoutTimeline) CreateTimeline(f, state, "effect_faint", params);
        for (const EntityRef monsterRef : targets) {
            f.Events.OnMonsterFaint(monsterRef);
            f.Events.AnalyticsOnMonsterFaint(monsterRef, source);
        }
    } else if (step.Phase == 1) {
        // The new step gets a list of its own, so what it removes from it doesn't touch the
        // targets needed in phase 2. Going through StepSwitchOut also means that a fainted
        // creature fires OnMonsterLeavesBattle.
        BattleStepSwitchOutState leaving;
        leaving.Targets = TargetMonsterUtils::GetMonsterTargetList(f, state.Targets, {});
        BattleStepUtils::AddBattleStep<StepSwitchOut>(f, stepRef, leaving);
    } else {
        for (const EntityRef monsterRef : targets) {
            // The list is built by hand, since TriggerForMonster targets only creatures in battle
            // and this one has been sent off the field. Each creature gets its own list, so that a
            // trigger is about one faint even when several fall together.
            const ListPtr<EntityRef> fainted = f.AllocateList<EntityRef>();
            f.Resolve(fainted).Add(monsterRef);
            const BattleStepSourceData invoker = DataUtils::MonsterSource(monsterRef);
            AbilityUtils::OnTrigger(f, stepRef, invoker, source, fainted, AbilityTrigger::OnMonsterFaint, false);
            if (source.Field() == BattleStepSourceData::SKILL)
                AbilityUtils::OnTrigger(f, stepRef, invoker, source, fainted, AbilityTrigger::OnMonsterFaintBySkill,
                                        false);
            f.Free(fainted);
        }
    }
    return false;
}

// --- Switches that abilities cause ---

void SwitchTargets(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> targets, const BattleStepSourceData& source) {
    BattleStepSwitchOutState state;
    // This makes a new list with the living targets, so the caller keeps its own and can free it
    // right after the call.
    state.Targets = TargetMonsterUtils::GetMonsterTargetList(f, targets, TargetMonsterUtils::AliveFilter);
    state.TimelineStepState.SourceData = source;
    BattleStepUtils::AddBattleStep<StepSwitchMonsters>(f, stepRef, state);
}

// Two updates are spent on each target, one to send it out and one to bring somebody in. If A and
// B are on the field and only C is on their player's bench, A makes way for C first; then B can
// make way for A, if A is still able to come in.
bool StepSwitchMonsters::OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step,
                                       BattleStepSwitchOutState& state) {
    const List<EntityRef> targets = f.Resolve(state.Targets);
    const BattleStepSourceData source = state.TimelineStepState.SourceData;
    if (step.Phase == Leave) {
        // Checked when a creature's turn comes, not when the step is made, as earlier switches may
        // have changed the field and the bench. The leaver stays at the front of the list for the
        // next update.
        while (!targets.Empty() && (!f.Has<OnBattle>(targets[0]) || !EntityUtils::IsValidMonster(f, targets[0]) ||
                                    !HasValidMonsterInBench(f, targets[0]) || IsLeaving(f, targets[0])))
            targets.RemoveAt(0);
        if (targets.Empty()) return true;
        BattleStepSwitchOutState leaving;
        leaving.Targets = TargetMonsterUtils::GetMonsterTargetList(f, targets[0], {});
        leaving.TimelineStepState = StepHeader(f, source, "switch_out");
        BattleStepUtils::AddBattleStep<StepSwitchOut>(f, stepRef, leaving);
        return false;
    }
    const EntityRef leaverRef = targets[0];
    targets.RemoveAt(0);
    step.Phase = 255;  // counted up after this update: the next one's turn
    const BattleSlot* slot = FindSlotLeftBy(f, leaverRef);
    EntityRef newcomerRef;
    const EntityRef playerRef = f.Get<BattleMonster>(leaverRef)->BattlePlayerRef;
    // The first draw leaves out the leaver and the second allows it, so it returns only when its
    // player has nobody else. If the slot is taken or nobody can come in, the step goes on to the
    // next target.
    if (!slot || (!ActionsUtils::TryGetRandomValidBenchMonster(f, playerRef, newcomerRef, leaverRef) &&
                  !ActionsUtils::TryGetRandomValidBenchMonster(f, playerRef, newcomerRef)))
        return false;
    BattleStepSwitchInState entering;
    entering.Targets = f.AllocateList<SwitchInMonster>();
    // The slot is named explicitly, so the newcomer stands where the leaver stood.
    f.Resolve(entering.Targets).Add(SwitchInMonster(f, newcomerRef, slot->Id));
    entering.TimelineStepState = StepHeader(f, source, "switch_in");
    BattleStepUtils::AddBattleStep<StepSwitchIn>(f, stepRef, entering);
    return false;
}

bool StepSwitchFromEachTeam::OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step,
                                           BattleStepSwitchFromEachTeamState& state) {
    if (step.Phase != 0) return true;
    const ListPtr<EntityRef> monsters = TargetMonsterUtils::GetMonsterTargetList(f, TargetMonsterUtils::AliveFilter);
    const DictPtr<EntityRef, uint8_t> countByTeam = f.AllocateDict<EntityRef, uint8_t>();
    TargetMonsterUtils::Shuffle(f, monsters);
    const List<EntityRef> chosen = f.Resolve(monsters);
    // The order is random by now, so keeping the first ones met from the back is a fair draw. With
    // one switch per team and the order A1, B1, A2, the loop keeps A2 and B1 and drops A1. A team
    // with fewer creatures than the number switches all of them.
    for (int i = chosen.Count() - 1; i >= 0; --i) {
        uint8_t& count = f.Resolve(countByTeam).GetOrAdd(f.Get<BattleMonster>(chosen[i])->BattleTeamRef);
        if (count < state.NumberForSwitchPerTeam)
            ++count;
        else
            chosen.RemoveAt(i);
    }
    SwitchTargets(f, stepRef, monsters, state.SourceData);
    f.Free(countByTeam);
    f.Free(monsters);
    return false;
}

}  // namespace Ostrels

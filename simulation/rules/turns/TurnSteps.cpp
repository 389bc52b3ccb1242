#include "simulation/data/RulesData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityIndex.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"
#include "simulation/rules/turns/BattleSystem.h"
#include "simulation/rules/turns/FlowSteps.h"

namespace Ostrels {

class StepRecoverSp;
class StepUseSkill;

namespace {

void PendingSwitches(SimFrame& f, EntityRef stepRef) {
    if (f.ComponentCount<SwitchQueued>() == 0) return;
    BattleStepSwitchInState switchIn;
    BattleStepSwitchOutState switchOut;
    switchIn.Targets = f.AllocateList<SwitchInMonster>();
    switchOut.Targets = f.AllocateList<EntityRef>();
    for (auto [entityRef, queued] : f.Each<SwitchQueued>()) {
        EntityRef leavingRef;
        if (BattleSlotsUtils::TryGetMonsterRef(f, queued->TargetSlotId, leavingRef)) {
            f.Resolve(switchIn.Targets).Add(SwitchInMonster(f, queued->MonsterRef, queued->TargetSlotId));
            f.Resolve(switchOut.Targets).Add(leavingRef);
        }
        f.Destroy(entityRef);
    }
    if (f.Resolve(switchIn.Targets).Empty()) {
        f.Free(switchIn.Targets);
        f.Free(switchOut.Targets);
        return;
    }
    BattleStepTimelineState banner;
    banner.TimelineStepState.TimelineName = "turn_timeline";
    BattleStepUtils::AddBattleStep<StepSwitchOut>(f, stepRef, switchOut);
    BattleStepUtils::AddBattleStep<StepSwitchIn>(f, stepRef, switchIn);
    BattleStepUtils::AddBattleStep<TimelineStep>(f, stepRef, banner);
}

void FinishTurn(SimFrame& f, EntityRef stepRef) {
    const auto battle = BattleStepSourceData::Of<BattleStepSourceData::BATTLE>(f.GetSingletonEntity<BattleState>());
    AbilityUtils::OnTrigger(f, stepRef, battle, battle, {}, AbilityTrigger::OnEndOfTurn, false);
    f.SignalOnEndOfTurn(stepRef);
    f.Events.OnTurnEnd(f.GetSingleton<BattleState>()->Turn);
}

// Grows with each turn. Nothing happens while all are full.
void PassiveSPRecovery(SimFrame& f, EntityRef stepRef) {
    BattleStepRecoverSp state;
    state.Targets = TargetMonsterUtils::GetMonsterTargetList(f, TargetMonsterUtils::AliveFilter);
    state.Amount =
        static_cast<uint16_t>(f.BattleConfiguration()->TurnSpRecovery * (f.GetSingleton<BattleState>()->Turn + 1));
    for (const EntityRef monsterRef : f.Resolve(state.Targets)) {
        const BattleMonster& monster = *f.Get<BattleMonster>(monsterRef);
        if (monster.GetSP(f) == monster.GetMaxSP(f)) continue;
        BattleStepUtils::AddBattleStep<StepRecoverSp>(f, stepRef, state);
        return;
    }
    f.Free(state.Targets);
}

struct OrderValues {
    int Priority = 0;
    int Speed = 0;
};

// An attack whose skill doesn't exist any more runs with priority 0.
OrderValues CalculateOrder(SimFrame& f, const AttackQueued& attack, bool readOnly) {
    OrderValues order;
    const EntityRef monsterRef = attack.MonsterRef;
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    if (!monster) return order;
    SkillInstance skill;
    if (monster->TryGetSkillInstance(f, attack.SkillSlot, skill))
        if (SkillAsset* definition = skill.GetSkillDefinition(f))
            order.Priority = AbilityUtils::OnSkillOrderCalculateBasePriority(
                f, definition->GetPriority(f, skill, readOnly, AbilityFilter::All), skill, monsterRef, readOnly,
                AbilityFilter::All);
    order.Speed =
        AbilityUtils::OnSkillOrderCalculateBaseSpeed(f, monster->GetSpeed(f), monsterRef, readOnly, AbilityFilter::All);
    return order;
}

// What decides the order. The answers follow from the question alone; only their conditions look at the battle.
constexpr AbilityPassiveTrigger OrderHooks[] = {
    AbilityPassiveTrigger::AtSkillCalculateSkillPriorityBase, AbilityPassiveTrigger::AtSkillCalculateSkillPriority,
    AbilityPassiveTrigger::AtSkillOrderCalculatePriorityBase, AbilityPassiveTrigger::AtSkillOrderCalculateSpeedBase};

// Whether a skill's own abilities let its place in the order follow from more than stats.
bool IsUnsteady(SimFrame& f, const AttackQueued& attack) {
    SkillAsset* skill = nullptr;
    const BattleMonster* monster = f.Get<BattleMonster>(attack.MonsterRef);
    if (!monster || !monster->TryGetSkill(f, attack.SkillSlot, skill) || !skill) return false;
    for (const AbilityPassiveTrigger hook : OrderHooks)
        for (const Ability* ability : skill->GetAbilities(f, hook))
            if (ability->ConditionsRead() >= ConditionalReads::Anything) return true;
    return false;
}

// The highest priority, then the highest speed, then the one queued last.
TurnAction SelectNextAttack(List<TurnAction> queuedAttacks, int& selectedIndex) {
    selectedIndex = 0;
    TurnAction best = queuedAttacks[0];
    best.SelectionReason = TurnActionSelectionReason::Default;
    for (int i = 1; i < queuedAttacks.Count(); ++i) {
        const TurnAction& candidate = queuedAttacks[i];
        TurnActionSelectionReason reason;
        if (candidate.AttackPriority > best.AttackPriority)
            reason = TurnActionSelectionReason::Priority;
        else if (candidate.AttackPriority < best.AttackPriority || candidate.MonsterSpeed < best.MonsterSpeed)
            continue;
        else
            reason = candidate.MonsterSpeed > best.MonsterSpeed ? TurnActionSelectionReason::Speed
                                                                : TurnActionSelectionReason::Random;
        best = candidate;
        best.SelectionReason = reason;
        selectedIndex = i;
    }
    return best;
}

void ExecuteNextSkill(SimFrame& f, EntityRef stepRef, const BattleStepTurnOrder& state) {
    if (f.Resolve(state.TurnActions).Empty()) return;
    const TurnAction action = f.Resolve(state.TurnActions)[0];
    const AttackQueued* attack = f.Get<AttackQueued>(action.AttackEntityRef);
    if (!attack) return;

    f.GetSingleton<BattleState>()->TriggersAreCut = false;
    const SkillAsset* skill = f.FindAsset(attack->Skill);
    BattleStepUseSkill use;
    use.Skill = attack->Skill;
    use.SkillSlot = attack->SkillSlot;
    use.SkillSource = attack->MonsterRef;
    use.TargetSlots = f.AllocateList<uint8_t>();
    for (const uint8_t slotId : ActionsUtils::ProcessSkillTargets(f, attack->MonsterRef, f.Resolve(attack->TargetSlots),
                                                                  skill ? skill->Target() : SkillTarget::None))
        f.Resolve(use.TargetSlots).Add(slotId);
    BattleStepUtils::AddBattleStep<StepUseSkill>(f, stepRef, use);
    BattleStepUtils::AddBattleStep<UseSkillFinish>(f, stepRef);

    f.Resolve(f.GetOrAddSingleton<BattleTurnOrder>()->ExecutedActions).Add(action);
    CalculateOrder(f, *attack, false);  // now the passive abilities that decided the order count as used
    f.Destroy(action.AttackEntityRef);
}

bool HasQueuedAction(SimFrame& f) {
    for ([[maybe_unused]] auto entry : f.Each<AttackQueued, ActionQueued>()) return true;
    return false;
}

void ClearTurnOrder(SimFrame& f) {
    const BattleTurnOrder& order = *f.GetOrAddSingleton<BattleTurnOrder>();
    f.Resolve(order.ExecutedActions).Clear();
    f.Resolve(order.TurnActions).Clear();
}

}  // namespace

bool StepTurn::OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) {
    switch (step.Phase) {
        case Init:
            BattleStepUtils::DelayStep(f, stepRef, 0);
            return false;
        case Switch:
            PendingSwitches(f, stepRef);
            return false;
        case ExecuteSkills:
            BattleStepUtils::AddBattleStep<StepCalculateAndProcessSkillOrder>(f, stepRef, BattleStepTurnOrder{});
            return false;
        case EndOfTurn:
            for (auto [playerRef, cursor] : f.Each<MonsterSelectionInfo>()) cursor->CurrentAttackerMonsterRef = {};
            FinishTurn(f, stepRef);
            return false;
        case RecoverSP:
            PassiveSPRecovery(f, stepRef);
            return false;
        case Reset:
            ClearTurnOrder(f);
            return false;
        default:
            return true;
    }
}

bool StepCalculateAndProcessSkillOrder::OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step,
                                                      BattleStepTurnOrder& state) {
    switch (step.Phase) {
        case Init:
            ClearTurnOrder(f);
            return false;
        case Reorder:
            ReOrderList(f, state.TurnActions);
            return false;
        case UseSkill:
            ExecuteNextSkill(f, stepRef, state);
            return false;
        case CheckEndOfMatch:
            return BattleSystem::CheckEndOfMatch(f);
        case CheckPending:
            for (auto [monsterRef, history] : f.Each<BattleMonsterHistory>()) *history = {};
            if (!HasQueuedAction(f)) return true;
            step.Phase = Init;  // the next update is Reorder again
            return false;
        default:
            return true;
    }
}

bool StepCalculateAndProcessSkillOrder::IsOrderSteady(SimFrame& f) {
    const auto* turnOrder = f.GetSingleton<BattleTurnOrder>();
    if (!turnOrder) return false;
    const std::span<const TurnAction> shown = f.Resolve(turnOrder->TurnActions);
    const std::span<const TurnAction> executed = f.Resolve(turnOrder->ExecutedActions);
    if (shown.size() != executed.size() + f.ComponentCount<AttackQueued>()) return false;
    if (!std::ranges::equal(shown.first(executed.size()), executed)) return false;
    if (shown.size() == executed.size()) return true;  // nobody is asked
    for (const TurnAction& action : shown.subspan(executed.size())) {
        const auto* attack = f.Get<AttackQueued>(action.AttackEntityRef);
        if (!attack || !f.Has<ActionQueued>(action.AttackEntityRef) || IsUnsteady(f, *attack)) return false;
    }
    return std::ranges::none_of(OrderHooks, [&](AbilityPassiveTrigger hook) {
        return AbilityIndex::AnyReads(f, hook, ConditionalReads::Anything);
    });
}

void StepCalculateAndProcessSkillOrder::ReOrderList(SimFrame& f, ListPtr<TurnAction> reorderedList) {
    const BattleTurnOrder& turnOrder = *f.GetOrAddSingleton<BattleTurnOrder>();
    const List<TurnAction> shown = f.Resolve(turnOrder.TurnActions);
    shown.Clear();
    for (const TurnAction& executed : f.Resolve(turnOrder.ExecutedActions)) shown.Add(executed);
    const List<TurnAction> reordered = f.Resolve(reorderedList);
    reordered.Clear();
    if (f.ComponentCount<AttackQueued>() == 0) return;

    const ListPtr<TurnAction> reference = f.AllocateList<TurnAction>();
    const List<TurnAction> queued = f.Resolve(reference);
    for (auto [attackRef, attack, action] : f.Each<AttackQueued, ActionQueued>()) {
        const OrderValues order = CalculateOrder(f, *attack, true);
        queued.Add({order.Priority, order.Speed, TurnActionSelectionReason::Priority, attackRef, attack->MonsterRef});
    }
    while (!queued.Empty()) {
        int index;
        const TurnAction next = SelectNextAttack(queued, index);
        queued.RemoveAt(index);
        reordered.Add(next);
        shown.Add(next);
    }
    f.Free(reference);
}

bool UseSkillFinish::OnUpdate(SimFrame& f, EntityRef, BattleStep&) {
    f.Events.OnFinishUseSkill();
    return true;
}

}  // namespace Ostrels

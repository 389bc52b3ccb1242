#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/effects/StatusUtils.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

namespace Ostrels {
namespace {

using TargetMonsterUtils::AliveFilter;
using TargetMonsterUtils::GetMonsterTargetList;

constexpr int MAX_NUMBER_OF_VOLATILE_STATUS = 2;

// A creature that got one volatile status too many loses the oldest one.
void RemoveExtraStatus(SimFrame& f, EntityRef stepRef, EntityRef target, const BattleStepSourceData& source) {
    int count = 0;
    const StatusInstance* oldest = nullptr;
    StatusUtils::Iterate(f, target, [&](const StatusInstance& status, const IStatusDefinition& definition) {
        if (definition.GetCategory() != StatusCategory::Volatile) return;
        if (count++ == 0) oldest = &status;
    });
    if (count <= MAX_NUMBER_OF_VOLATILE_STATUS) return;
    TimelineStepState timeline;
    timeline.SourceData = source;
    BattleStepUtils::StatusRemoveStep(f, stepRef, GetMonsterTargetList(f, target, AliveFilter),
                                      StatusUtils::GetStatusByEntity(f, target, *oldest), timeline);
}

void RaiseStatusEvent(SimFrame& f, EntityRef target, const BattleStepSourceData& source, const StatusInstance& status,
                      StatusEventType type) {
    f.Events.OnStatusEvent(target, source, status, type);
    f.Events.AnalyticsOnStatusEvent(target, source, status, type);
}

}  // namespace

bool Effects::AddStatus(SimFrame& f, EntityRef stepRef, EntityRef target, BaseDataAssetRef statusType,
                        uint8_t turnDuration, const BattleStepSourceData& source) {
    IStatusDefinition* definition = nullptr;
    const auto* monster = f.Get<BattleMonster>(target);
    if (!monster || !StatusUtils::TryGetStatusDefinition(f, statusType, definition)) return false;

    StatusInstance probe;
    probe.TurnDuration = turnDuration;
    probe.Category = definition->GetCategory();
    probe.StatusAsset = statusType;
    probe.OwnerRef = target;
    if (monster->IsImmuneToStatus(f, probe, false, AbilityFilter::All)) {
        RaiseStatusEvent(f, target, source, probe, StatusEventType::Immune);
        return false;
    }

    const StatusInstance* added = definition->AddStatus(f, target, source, turnDuration);
    if (!added) return false;
    const BattleStepSourceData status = added->GetSourceData();
    RaiseStatusEvent(f, target, source, *status.Try<BattleStepSourceData::STATUS>(), StatusEventType::Start);
    if (probe.Category == StatusCategory::Volatile) RemoveExtraStatus(f, stepRef, target, source);

    const ListPtr<EntityRef> targets = GetMonsterTargetList(f, target, {});
    const BattleStepSourceData taker = DataUtils::MonsterSource(target);
    const bool isVolatile = probe.Category == StatusCategory::Volatile;
    const auto trigger = [&](const BattleStepSourceData& invoker, AbilityTrigger any, AbilityTrigger ofVolatile,
                             AbilityTrigger ofCondition) {
        AbilityUtils::OnTrigger(f, stepRef, invoker, status, targets, any);
        AbilityUtils::OnTrigger(f, stepRef, invoker, status, targets, isVolatile ? ofVolatile : ofCondition);
    };
    trigger(taker, AbilityTrigger::OnMonsterStatusTaken, AbilityTrigger::OnMonsterVolatileTaken,
            AbilityTrigger::OnMonsterConditionTaken);
    trigger(source, AbilityTrigger::OnMonsterStatusCaused, AbilityTrigger::OnMonsterVolatileCaused,
            AbilityTrigger::OnMonsterConditionCaused);
    f.Free(targets);
    return true;
}

void Effects::RemoveStatus(SimFrame& f, EntityRef target, BaseDataAssetRef statusType, uint8_t statusId,
                           const BattleStepSourceData& source) {
    IStatusDefinition* definition = nullptr;
    if (!StatusUtils::TryGetStatusDefinition(f, statusType, definition)) return;
    const StatusInstance removed = definition->RemoveStatus(f, target, statusId);
    if (removed.StatusAsset) RaiseStatusEvent(f, target, source, removed, StatusEventType::End);
}

// --- Steps ---

class StepStatusAdd final : public BaseTimelineStep<BattleStepAddStatus> {
    using State = BattleStepAddStatus;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        IStatusDefinition* definition = nullptr;
        const bool possible =
            StatusUtils::TryGetStatusDefinition(f, state.StatusType, definition) && !f.Resolve(state.Targets).Empty();
        if (step.Phase == 0 && possible) {
            CreateTimeline(f, state, "status_add", {.MonsterTargets = state.Targets});
            return false;
        }
        step.BlockChildSteps = false;
        return true;
    }
    void OnApply(SimFrame& f, EntityRef stepRef, State& state) override {
        f.Get<BattleStep>(stepRef)->BlockChildSteps = true;  // what follows waits for the end of the timeline
        for (const EntityRef target : f.Resolve(state.Targets))
            Effects::AddStatus(f, stepRef, target, state.StatusType, state.TurnDuration,
                               state.TimelineStepState.SourceData);
    }
    BattleStepData GetTargetData(SimFrame& f, State& state) override {
        BattleStepData data = ShowTargets(f, state.Targets);
        auto& shown = data.CustomData.Select<BattleStepCustomData::STATUSADDEVENTDATA>();
        IStatusDefinition* definition = nullptr;
        if (StatusUtils::TryGetStatusDefinition(f, state.StatusType, definition))
            shown.Category = definition->GetCategory();
        shown.StatusType = state.StatusType;
        return data;
    }
};

class StepStatusRemove : public BaseTimelineStep<BattleStepStatusRemove> {
    using State = BattleStepStatusRemove;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        const List<EntityRef> targets = f.Resolve(state.Targets);
        for (int i = targets.Count() - 1; i >= 0; --i)
            if (!f.Resolve(state.StatusByEntity).Contains(targets[i])) targets.RemoveAt(i);
        if (step.Phase != 0 || targets.Empty()) return true;
        CreateTimeline(f, state, "effect_remove_status", {.MonsterTargets = state.Targets});
        return false;
    }
    void OnApply(SimFrame& f, EntityRef, State& state) override {
        for (const auto& [entity, statuses] : f.Resolve(state.StatusByEntity))
            for (const StatusInstance& status : statuses)
                if (status.StatusAsset)
                    Effects::RemoveStatus(f, entity, status.StatusAsset, status.Id, state.TimelineStepState.SourceData);
    }
    BattleStepData GetTargetData(SimFrame& f, State& state) override {
        BattleStepData data = ShowTargets(f, state.Targets);
        auto& shown = data.CustomData.Select<BattleStepCustomData::STATUSREMOVEEVENTDATA>();
        for (const auto& [entity, statuses] : f.Resolve(state.StatusByEntity)) {
            shown.Category = statuses[0].Category;
            shown.StatusType = statuses[0].StatusAsset;
            break;
        }
        return data;
    }
};
class StepConditionCounter final : public StepStatusRemove {};

std::span<const StepClass> StatusSteps() {
    static const StepClass steps[] = {StepClass::Of<StepConditionCounter>(), StepClass::Of<StepStatusAdd>(),
                                      StepClass::Of<StepStatusRemove>()};
    return steps;
}

}  // namespace Ostrels

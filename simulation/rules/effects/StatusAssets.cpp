#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/StatusUtils.h"
#include "simulation/rules/steps/BattleStepAsset.h"

namespace Ostrels {

class StepConditionCounter;

using BattleStepUtils::AddBattleStep;
using BattleStepUtils::StatusRemoveStep;
using TargetMonsterUtils::AliveFilter;
using TargetMonsterUtils::GetMonsterTargetList;

// --- What every status does ---

std::span<const AbilityTrigger> IStatusDefinition::OwnTriggers() const {
    static constexpr AbilityTrigger triggers[] = {AbilityTrigger::OnEndOfTurn, AbilityTrigger::OnMonsterTakeSkill};
    return triggers;
}

void IStatusDefinition::ApplyAbility(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                                     const TriggerEvent& event) const {
    const auto* status = container.Try<BattleStepSourceData::STATUS>();
    if (!status) return;
    if (event.TriggerType == AbilityTrigger::OnEndOfTurn) OnEndOfTurn(f, stepRef, *status);
    if (event.TriggerType == AbilityTrigger::OnMonsterTakeSkill) Counter(f, stepRef, *status, event);
}

void IStatusDefinition::OnEndOfTurn(SimFrame& f, EntityRef stepRef, const StatusInstance& status) const {
    StatusInstance* live = nullptr;
    if (!StatusUtils::TryGetStatus(f, GetAsset(), status.OwnerRef, live, status.Id)) return;
    TimelineStepState timeline;
    timeline.SourceData = live->GetSourceData();
    ++live->TurnsActive;
    if (!HasDuration() || --live->TurnDuration != 0) return;
    StatusRemoveStep(f, stepRef, GetMonsterTargetList(f, status.OwnerRef, AliveFilter),
                     StatusUtils::GetStatusByEntity(f, status.OwnerRef, *live), timeline);
}

// A skill of the counter element takes the status off the creature that it hits.
void IStatusDefinition::Counter(SimFrame& f, EntityRef stepRef, const StatusInstance& status,
                                const TriggerEvent& event) const {
    const std::string& element = GetStatusData().CounterElement;
    SkillAsset* skill = nullptr;
    if (element.empty() || event.Invoker.GetOwnerEntityRef() != status.OwnerRef ||
        !event.Context.TryGetSkillDefinition(f, skill) || skill->Element() != element)
        return;
    BattleStepStatusRemove state;
    state.StatusByEntity = StatusUtils::GetStatusByEntity(f, status.OwnerRef, status);
    state.Targets = GetMonsterTargetList(f, status.OwnerRef, AliveFilter);
    state.TimelineStepState.SourceData = event.Context;
    state.TimelineStepState.TimelineName = "status_counter";
    AddBattleStep<StepConditionCounter>(f, stepRef, state);
}

// Some statuses are used up by one of their abilities.
void IStatusDefinition::OnAbilityUsed(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                                      int abilityIndex) const {
    const auto* status = container.Try<BattleStepSourceData::STATUS>();
    if (!status || GetStatusData().ConsumeOnUseAbility != abilityIndex + 1) return;
    TimelineStepState timeline;
    timeline.SourceData = container;
    timeline.PreventSendSource = true;
    StatusRemoveStep(f, stepRef, GetMonsterTargetList(f, status->OwnerRef, AliveFilter),
                     StatusUtils::GetStatusByEntity(f, status->OwnerRef, *status), timeline);
}

// --- Conditions ---

StatusInstance* ConditionAsset::AddStatus(SimFrame& f, EntityRef entity, const BattleStepSourceData& source,
                                          uint8_t turnDuration) const {
    auto* condition = f.Get<ConditionStatus>(entity);
    if (!condition) return nullptr;
    // A condition that takes the place of another goes on counting its turns and uses.
    StatusInstance& status = condition->Status;
    status.InitialTurnDuration = status.TurnDuration = turnDuration;
    status.Category = StatusCategory::Condition;
    status.StatusAsset = this;
    status.CausedByRef = source.GetOwnerEntityRef();
    status.OwnerRef = entity;
    return &status;
}

StatusInstance ConditionAsset::RemoveStatus(SimFrame& f, EntityRef entity, uint8_t) const {
    auto* condition = f.Get<ConditionStatus>(entity);
    if (!condition || condition->Status.StatusAsset != BaseDataAssetRef(this)) return {};
    condition->Status.Free(f);
    return std::exchange(condition->Status, {});
}

// --- Volatile statuses ---

StatusInstance* VolatileAsset::AddStatus(SimFrame& f, EntityRef entity, const BattleStepSourceData& source,
                                         uint8_t turnDuration) const {
    const auto* component = f.Get<VolatileStatuses>(entity);
    if (!component) return nullptr;
    const List<StatusInstance> statuses = f.Resolve(component->Statuses);
    for (StatusInstance& status : statuses) {
        if (status.StatusAsset != BaseDataAssetRef(this)) continue;
        status.TurnDuration = turnDuration;
        status.CausedByRef = source.GetOwnerEntityRef();
        return &status;
    }
    StatusInstance status;
    status.Id = IdUtils::GetUniqueId(f, statuses);
    if (status.Id == 0) return nullptr;
    status.InitialTurnDuration = status.TurnDuration = turnDuration;
    status.Category = StatusCategory::Volatile;
    status.StatusAsset = this;
    status.CausedByRef = source.GetOwnerEntityRef();
    status.OwnerRef = entity;
    return &statuses.Add(status);
}

StatusInstance VolatileAsset::RemoveStatus(SimFrame& f, EntityRef entity, uint8_t id) const {
    const auto* component = f.Get<VolatileStatuses>(entity);
    if (!component) return {};
    const List<StatusInstance> statuses = f.Resolve(component->Statuses);
    for (int i = 0; i < statuses.Count(); ++i) {
        if (statuses[i].StatusAsset != BaseDataAssetRef(this) || (id != 0 && statuses[i].Id != id)) continue;
        statuses[i].Free(f);
        const StatusInstance removed = statuses[i];
        statuses.RemoveAt(i);
        return removed;
    }
    return {};
}

}  // namespace Ostrels

#include "simulation/rules/effects/StatusUtils.h"

#include "simulation/rules/abilities/DataUtils.h"

namespace Ostrels {
namespace {

IStatusDefinition* ToDefinition(Asset* asset) {
    if (!asset) return nullptr;
    if (typeid(*asset) == typeid(ConditionAsset)) return static_cast<ConditionAsset*>(asset);
    if (typeid(*asset) == typeid(VolatileAsset)) return static_cast<VolatileAsset*>(asset);
    return nullptr;
}

// A copy for somebody else: the uses stay with the creature's own record.
StatusInstance WithoutUses(StatusInstance status) {
    status.Ability.Abilities = {};
    return status;
}

}  // namespace

// --- Queries ---

bool StatusUtils::TryGetStatusDefinition(SimFrame& f, BaseDataAssetRef asset, IStatusDefinition*& definition) {
    return (definition = ToDefinition(f.FindAsset(asset.Id))) != nullptr;
}

BaseDataAssetRef StatusUtils::ToAsset(const StatusDataReference& reference) {
    return reference.IsValid() ? BaseDataAssetRef::FromGuid(GuidOfPath(reference.AssetId)) : BaseDataAssetRef();
}

bool StatusUtils::TryGetStatus(SimFrame& f, BaseDataAssetRef asset, EntityRef entity, StatusInstance*& status,
                               uint8_t id) {
    status = nullptr;
    if (!asset) return false;
    if (auto* condition = f.Get<ConditionStatus>(entity); condition && condition->Status.StatusAsset == asset) {
        status = &condition->Status;
        return true;
    }
    if (auto* statuses = f.Get<VolatileStatuses>(entity)) {
        for (StatusInstance& candidate : f.Resolve(statuses->Statuses)) {
            if (candidate.StatusAsset != asset || (id != 0 && candidate.Id != id)) continue;
            status = &candidate;
            return true;
        }
    }
    return false;
}

bool StatusUtils::HasStatus(SimFrame& f, EntityRef entity, BaseDataAssetRef asset) {
    StatusInstance* status = nullptr;
    return TryGetStatus(f, asset, entity, status);
}

bool StatusUtils::HasStatusCategory(SimFrame& f, EntityRef entity, StatusCategory category) {
    const auto* condition = f.Get<ConditionStatus>(entity);
    if (condition && condition->Status.StatusAsset && DataUtils::ContainsFlag(category, StatusCategory::Condition))
        return true;
    const auto* statuses = f.Get<VolatileStatuses>(entity);
    return statuses && !f.Resolve(statuses->Statuses).Empty() &&
           DataUtils::ContainsFlag(category, StatusCategory::Volatile);
}

DictPtr<EntityRef, StatusList> StatusUtils::GetStatusByEntity(SimFrame& f, EntityRef target,
                                                              const StatusInstance& status) {
    const auto statuses = f.AllocateDict<EntityRef, StatusList>();
    f.Resolve(statuses).GetOrAdd(target)[0] = WithoutUses(status);
    return statuses;
}

DictPtr<EntityRef, StatusList> StatusUtils::GetStatusByEntity(SimFrame& f, ListPtr<EntityRef> targets,
                                                              BaseDataAssetRef asset) {
    const auto statuses = f.AllocateDict<EntityRef, StatusList>();
    StatusInstance* status = nullptr;
    for (const EntityRef target : f.Resolve(targets))
        if (TryGetStatus(f, asset, target, status)) f.Resolve(statuses).GetOrAdd(target)[0] = WithoutUses(*status);
    return statuses;
}

DictPtr<EntityRef, StatusList> StatusUtils::GetStatusByEntity(SimFrame& f, ListPtr<EntityRef> targets,
                                                              StatusCategory category) {
    const auto statuses = f.AllocateDict<EntityRef, StatusList>();
    for (const EntityRef target : f.Resolve(targets))
        Iterate(f, target, [&](const StatusInstance& status, const IStatusDefinition& definition) {
            if (DataUtils::ContainsFlag(category, definition.GetCategory()))
                f.Resolve(statuses).GetOrAdd(target)[0] = WithoutUses(status);
        });
    return statuses;
}

// --- Records ---

bool StatusInstance::TryGetDefinition(SimFrame& f, IStatusDefinition*& definition) const {
    return StatusUtils::TryGetStatusDefinition(f, StatusAsset, definition);
}

BattleStepSourceData StatusInstance::GetSourceData() const {
    return BattleStepSourceData::Of<BattleStepSourceData::STATUS>(WithoutUses(*this));
}

void StatusInstance::Free(SimFrame& f) {
    Ability.Free(f);
}

void ConditionStatus::Free(SimFrame& f) {
    Status.Free(f);
}

void VolatileStatuses::RemoveAllStatus(SimFrame& f) {
    for (StatusInstance& status : f.Resolve(Statuses)) status.Free(f);
    f.Resolve(Statuses).Clear();
}

}  // namespace Ostrels

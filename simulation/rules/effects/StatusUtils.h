#pragma once
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

// What creatures suffer from. A creature has at most one condition and two volatile statuses; a third drives out
// the oldest.
namespace Ostrels::StatusUtils {

bool TryGetStatusDefinition(SimFrame& f, BaseDataAssetRef asset, IStatusDefinition*& definition);
// The asset that game data names, whether or not it exists.
BaseDataAssetRef ToAsset(const StatusDataReference& reference);

// The live record: the creature's condition, whatever its id, or else the first volatile status with the id; 0 is any.
bool TryGetStatus(SimFrame& f, BaseDataAssetRef asset, EntityRef entity, StatusInstance*& status, uint8_t id = 0);

bool HasStatus(SimFrame& f, EntityRef entity, BaseDataAssetRef asset);
bool HasStatusCategory(SimFrame& f, EntityRef entity, StatusCategory category);

// Statuses to be removed, by creature; a step that removes them takes the dictionary over. Creatures without a match
// have no entry.
DictPtr<EntityRef, StatusList> GetStatusByEntity(SimFrame& f, EntityRef target, const StatusInstance& status);
DictPtr<EntityRef, StatusList> GetStatusByEntity(SimFrame& f, ListPtr<EntityRef> targets, BaseDataAssetRef asset);
// The last matching one of each creature.
DictPtr<EntityRef, StatusList> GetStatusByEntity(SimFrame& f, ListPtr<EntityRef> targets, StatusCategory category);

// visit(status, definition) for the condition and then the volatile statuses.
template <class Visit>
void Iterate(SimFrame& f, EntityRef entity, Visit visit) {
    IStatusDefinition* definition = nullptr;
    const auto visitOne = [&](StatusInstance& status) {
        if (TryGetStatusDefinition(f, status.StatusAsset, definition)) visit(status, *definition);
    };
    if (auto* condition = f.Get<ConditionStatus>(entity)) visitOne(condition->Status);
    if (auto* statuses = f.Get<VolatileStatuses>(entity))
        for (StatusInstance& status : f.Resolve(statuses->Statuses)) visitOne(status);
}

}  // namespace Ostrels::StatusUtils

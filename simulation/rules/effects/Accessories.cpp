#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"

namespace Ostrels {

bool Accessories::TryGetAccessoryInstance(SimFrame& f, uint8_t id, AccessoryInstance*& accessory) const {
    accessory = nullptr;
    for (AccessoryInstance& candidate : f.Resolve(List)) {
        if (candidate.Id != id) continue;
        accessory = &candidate;
        return true;
    }
    return false;
}

void Accessories::AddAccessory(SimFrame& f, AccessoryInstance instance) {
    instance.Id = IdUtils::GetUniqueId(f, f.Resolve(List));
    if (instance.Id != 0) f.Resolve(List).Add(instance);
}

bool Accessories::RemoveAccessory(SimFrame& f, uint8_t id) {
    const auto accessories = f.Resolve(List);
    for (int i = accessories.Count() - 1; i >= 0; --i) {
        if (accessories[i].Id != id) continue;
        accessories[i].Abilities.Free(f);
        accessories.RemoveAt(i);
        return true;
    }
    return false;
}

bool Accessories::HasAccessory(SimFrame& f) const {
    return !f.Resolve(List).Empty();
}

bool Accessories::HasAnyEnabledAccessory(SimFrame& f) const {
    for (const AccessoryInstance& accessory : f.Resolve(List))
        if (accessory.Enabled) return true;
    return false;
}

bool Accessories::DisableAccessory(SimFrame& f, uint8_t id, AccessoryInstance*& accessory) {
    if (!TryGetAccessoryInstance(f, id, accessory)) return false;
    accessory->Enabled = false;
    return true;
}

void Accessories::Free(SimFrame& f) {
    for (AccessoryInstance& accessory : f.Resolve(List)) accessory.Abilities.Free(f);
}

AccessoryAsset* AccessoryInstance::GetDefinition(SimFrame& f) const {
    return f.FindAsset(Asset);
}
BattleStepSourceData AccessoryInstance::GetSourceData() const {
    return SourceOf<BattleStepSourceData::ACCESSORY>(*this);
}

std::span<const AbilityPassiveTrigger> AccessoryAsset::OwnPassiveTriggers() const {
    static constexpr AbilityPassiveTrigger hooks[] = {AbilityPassiveTrigger::AtMonsterCalculateStatModifier};
    return hooks;
}

int AccessoryAsset::Answer(SimFrame&, const PassiveQuestion& question) const {
    return question.Container->GetOwnerEntityRef() == question.Affected ? GetValue().GetStat(question.Stat) : 0;
}

}  // namespace Ostrels

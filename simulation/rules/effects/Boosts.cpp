#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"

// Temporary raises and drops of a creature's stats, counted in levels.
namespace Ostrels {

// --- The list of a creature ---

int Boost::GetTotalBoost(SimFrame& f, StatType statType) const {
    int total = 0;
    for (const BoostInstance& boost : f.Resolve(List))
        if (boost.StatType == statType) total += boost.Amount;
    return total;
}

bool Boost::AddBoost(SimFrame& f, const BattleStepSourceData& source, StatType statType, int amount, int& appliedAmount,
                     BoostInstance& newInstance) {
    newInstance = {};
    const BoostConfigurationData* configuration = f.BoostConfiguration();
    const int total = GetTotalBoost(f, statType);
    appliedAmount = configuration ? configuration->BoostRange.Clamp(total + amount) - total : 0;
    const uint8_t id = appliedAmount != 0 ? IdUtils::GetUniqueId(f, f.Resolve(List)) : 0;
    if (id == 0) {
        appliedAmount = 0;
        return false;
    }
    newInstance.Id = id;
    newInstance.Amount = static_cast<int16_t>(appliedAmount);
    newInstance.StatType = statType;
    newInstance.Asset = BaseDataAssetRef::FromGuid(GuidOfPath(BoostAsset::DefaultPath));
    newInstance.CausedByRef = source.GetOwnerEntityRef();
    newInstance.OwnerRef = OwnerRef;
    f.Resolve(List).Add(newInstance);
    f.Resolve(ListSourceData).Add(source);
    return true;
}

bool Boost::RemoveBoost(SimFrame& f, uint8_t id) {
    for (int i = f.Resolve(List).Count() - 1; i >= 0; --i) {
        if (f.Resolve(List)[i].Id != id) continue;
        f.Resolve(List).RemoveAt(i);
        f.Resolve(ListSourceData).RemoveAt(i);
        return true;
    }
    return false;
}

void Boost::RemoveAllBoosts(SimFrame& f) {
    Reset(f);
}

void Boost::Reset(SimFrame& f) {
    f.Resolve(List).Clear();
    f.Resolve(ListSourceData).Clear();
}

bool Boost::HasAnyBoost(SimFrame& f) const {
    for (const BoostInstance& boost : f.Resolve(List))
        if (GetTotalBoost(f, boost.StatType) != 0) return true;
    return false;
}

// --- One boost ---

BoostAsset* BoostInstance::GetDefinition(SimFrame& f) const {
    return f.FindAsset<BoostAsset>(Asset.Id);
}

BattleStepSourceData BoostInstance::GetSourceData() const {
    return BattleStepSourceData::Of<BattleStepSourceData::BOOST>(*this);
}

int BoostInstance::GetStatModifier(SimFrame& f) const {
    const BoostConfigurationData* configuration = f.BoostConfiguration();
    return configuration ? configuration->GetLevel(Amount) : 0;
}

std::span<const AbilityPassiveTrigger> BoostAsset::OwnPassiveTriggers() const {
    static constexpr AbilityPassiveTrigger hooks[] = {AbilityPassiveTrigger::AtMonsterCalculateStatModifier};
    return hooks;
}

int BoostAsset::Answer(SimFrame& f, const PassiveQuestion& question) const {
    const auto* boost = question.Container->Try<BattleStepSourceData::BOOST>();
    if (!boost || boost->OwnerRef != question.Affected || boost->StatType != question.Stat) return 0;
    return PercentageOf(boost->GetStatModifier(f), question.Value);
}

}  // namespace Ostrels

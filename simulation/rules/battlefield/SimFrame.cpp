/*
 * Passes the battle's signals on to its systems and finds the battle's configuration. A signal
 * method hands its arguments to the matching signal in the context, which calls the enabled
 * systems. The getters share one helper that goes from the BattleConfig singleton over an asset
 * reference to the data inside the asset. A gap on that way gives null, except for the battle
 * rules, which fall back to a default object.
 */
#include "simulation/rules/battlefield/SimFrame.h"

#include "simulation/data/DataAssets.h"

namespace Ostrels {

// The lambda takes its system as auto&, so it needs no common type beyond the method it calls. It
// captures by reference, which relies on the systems running before this call returns.
void SimFrame::SignalOnEndOfTurn(EntityRef stepRef) {
    Context().EndOfTurnSignal.ForEachEnabled(*this, [&](auto& system) { system.OnEndOfTurn(*this, stepRef); });
}

void SimFrame::SignalOnTimelineEvent(EntityRef timelineRef, const FixedString64& eventName) {
    Context().TimelineEventSignal.ForEachEnabled(
        *this, [&](auto& system) { system.OnTimelineEvent(*this, timelineRef, eventName); });
}

void SimFrame::SignalOnTimelineAnimationEvent(EntityRef timelineRef, EntityRef targetRef,
                                              const SkeletonAnimationInfo& animation, const FixedString64& fallbackName,
                                              const SkeletonAnimationEndInfo& animationOnEnd) {
    Context().TimelineAnimationEventSignal.ForEachEnabled(*this, [&](auto& system) {
        system.OnTimelineAnimationEvent(*this, timelineRef, targetRef, animation, fallbackName, animationOnEnd);
    });
}

void SimFrame::SignalOnSkeletonAnimationEvent(EntityRef entityRef, const FixedString64& eventName) {
    Context().SkeletonAnimationEventSignal.ForEachEnabled(
        *this, [&](auto& system) { system.OnSkeletonAnimationEvent(*this, entityRef, eventName); });
}

namespace {
// The pointer to member chooses the reference to follow, and Asset and Seed are deduced from it. A
// new getter therefore has to name just its field of BattleConfig.
template <class Asset, uint32_t Seed>
auto Value(const SimFrame& f, AssetRef<Asset, Seed> BattleConfig::*reference) {
    const BattleConfig* config = f.GetSingleton<BattleConfig>();
    // The singleton is checked first because the member pointer can't be applied to null.
    const Asset* asset = config ? f.FindAsset(config->*reference) : nullptr;
    // The address leads into the asset, so the data belongs to the asset and callers must not free
    // it.
    return asset ? &asset->GetValue() : nullptr;
}
}  // namespace

const AbilitiesData* SimFrame::Abilities() const {
    return Value(*this, &BattleConfig::AbilitiesAsset);
}
const AbilityTargetsData* SimFrame::AbilityTargets() const {
    return Value(*this, &BattleConfig::AbilityTargetsAsset);
}
const BattleConfigurationData* SimFrame::BattleConfiguration() const {
    // Only a peer with other game data than the authority's can lack the rules of a running battle.
    static const BattleConfigurationData none;
    // Being static, the fallback outlives the call and is shared by all callers. They can read the
    // rules without a null check, but can't tell from the pointer that they are missing.
    const BattleConfigurationData* rules = Value(*this, &BattleConfig::BattleConfigAsset);
    return rules ? rules : &none;
}
const BoostConfigurationData* SimFrame::BoostConfiguration() const {
    return Value(*this, &BattleConfig::BoostConfigAsset);
}
const ConditionalsData* SimFrame::Conditionals() const {
    return Value(*this, &BattleConfig::ConditionalsAsset);
}
const DamageConfigurationData* SimFrame::DamageConfiguration() const {
    return Value(*this, &BattleConfig::DamageConfigAsset);
}
const ElementalAffinitiesData* SimFrame::ElementalAffinities() const {
    return Value(*this, &BattleConfig::ElementalAffinitiesAsset);
}
const SkillTargetsData* SimFrame::SkillTargets() const {
    return Value(*this, &BattleConfig::SkillTargetsAsset);
}

}  // namespace Ostrels

#pragma once
#include "simulation/kit/Fields.h"

namespace Ostrels {
using namespace SimKit;

// Names an asset of one class by its guid. 0 names none.
template <class AssetClass, uint32_t Seed>
struct AssetRef {
    int64_t Id = 0;

    constexpr AssetRef() = default;
    AssetRef(const AssetClass* asset) : Id(asset ? asset->Guid : 0) {}
    static constexpr AssetRef FromGuid(int64_t guid) {
        AssetRef reference;
        reference.Id = guid;
        return reference;
    }

    explicit constexpr operator bool() const { return Id != 0; }
    friend constexpr bool operator==(AssetRef, AssetRef) = default;

    static constexpr uint32_t HashSeed = Seed;
    static constexpr auto Fields = std::tuple{Field{"Id", &AssetRef::Id}};
};

class AbilitiesAsset;
class AbilityTargetsAsset;
class AccessoryAsset;
class AnimationsAsset;
class BaseDataAsset;
class BaseDataCollectionAsset;
class BattleConfigurationAsset;
class BattleStepAsset;
class BattleStepInitializationAsset;
class BoostAsset;
class BoostConfigurationAsset;
class BotAsset;
class ConditionalsAsset;
class DamageConfigurationAsset;
class ElementalAffinitiesAsset;
class ElementAsset;
class SkillAsset;
class SkillTargetsAsset;
class StageAsset;
class StatusAsset;
class TamerAsset;
class TamerSkillAsset;
class TimelinesAsset;
class TraitAsset;

using AbilitiesAssetRef = AssetRef<AbilitiesAsset, 71>;
using AbilityTargetsAssetRef = AssetRef<AbilityTargetsAsset, 73>;
using AccessoryAssetRef = AssetRef<AccessoryAsset, 79>;
using AnimationsAssetRef = AssetRef<AnimationsAsset, 83>;
using BaseDataAssetRef = AssetRef<BaseDataAsset, 89>;
using BaseDataCollectionAssetRef = AssetRef<BaseDataCollectionAsset, 97>;
using BattleConfigurationAssetRef = AssetRef<BattleConfigurationAsset, 101>;
using BattleStepAssetRef = AssetRef<BattleStepAsset, 103>;
using BattleStepInitializationAssetRef = AssetRef<BattleStepInitializationAsset, 107>;
using BoostConfigurationAssetRef = AssetRef<BoostConfigurationAsset, 109>;
using BotAssetRef = AssetRef<BotAsset, 113>;
using ConditionalsAssetRef = AssetRef<ConditionalsAsset, 127>;
using DamageConfigurationAssetRef = AssetRef<DamageConfigurationAsset, 131>;
using ElementalAffinitiesAssetRef = AssetRef<ElementalAffinitiesAsset, 137>;
using SkillAssetRef = AssetRef<SkillAsset, 139>;
using SkillTargetsAssetRef = AssetRef<SkillTargetsAsset, 149>;
using StageAssetRef = AssetRef<StageAsset, 151>;
using StatusAssetRef = AssetRef<StatusAsset, 157>;
using TamerAssetRef = AssetRef<TamerAsset, 163>;
using TamerSkillAssetRef = AssetRef<TamerSkillAsset, 167>;
using TimelinesAssetRef = AssetRef<TimelinesAsset, 173>;
using TraitAssetRef = AssetRef<TraitAsset, 179>;

}  // namespace Ostrels

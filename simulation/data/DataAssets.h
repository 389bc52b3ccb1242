#pragma once
#include "simulation/data/ContentData.h"
#include "simulation/data/RulesData.h"
#include "simulation/kit/Asset.h"

// The game data as the simulation finds it: an asset for each item, at a prefix and the item's id, and one for each
// catalogue that is searched by id. Each holds data of its own, read once; all frames and matches may share it.
namespace Ostrels {

class AbilitiesContainer;

class BaseDataAsset : public SimKit::Asset {
public:
    // Empty without data.
    virtual const std::string& Id() const = 0;
    virtual std::string_view GetAssetPrefix() const = 0;
    // What the asset brings into the battle; null for most kinds.
    virtual const AbilitiesContainer* Abilities() const { return nullptr; }
};

template <class TItem>
class DataAsset : public BaseDataAsset {
public:
    using Item = TItem;

    const std::string& Id() const override { return _value.Id(); }
    // All empty until a container is set.
    const TItem& GetValue() const { return _value; }

    // Reads the data out of an item's JSON and takes the path that its id gives.
    void SetContainer(const TItem& item) {
        if (!item.Data()) return;
        SetMetadata(item.Data());
        Path = std::string(GetAssetPrefix()) + item.Id();
    }
    void SetMetadata(SharedJson data) {
        try {
            _value.Deserialize(std::move(data));
            CustomSetMetadata(_value);
        } catch (const std::exception& error) {
            SimKit::Log::Exception(error.what());
        }
    }

protected:
    // The data is there: build what follows from it.
    virtual void CustomSetMetadata(const TItem&) {}

private:
    TItem _value;
};

class BattleConfigurationAsset final : public DataAsset<BattleConfigurationData> {
public:
    std::string_view GetAssetPrefix() const override { return "battleConfiguration_"; }
};

class DamageConfigurationAsset final : public DataAsset<DamageConfigurationData> {
public:
    std::string_view GetAssetPrefix() const override { return "damageConfiguration_"; }
};

class BoostConfigurationAsset final : public DataAsset<BoostConfigurationData> {
public:
    std::string_view GetAssetPrefix() const override { return "boostConfiguration_"; }
};

class ElementAsset final : public DataAsset<ElementData> {
public:
    std::string_view GetAssetPrefix() const override { return "element_"; }
    bool IsImmuneToStatus(std::string_view statusId) const { return GetValue().IsImmuneToStatus(statusId); }
};

class TamerAsset final : public DataAsset<TamerData> {
public:
    std::string_view GetAssetPrefix() const override { return "tamer_"; }
};

class BaseDataCollectionAsset : public SimKit::Asset {};

template <class TFragment>
class DataCollectionAsset : public BaseDataCollectionAsset {
public:
    using Fragment = TFragment;

    const TFragment& GetValue() const { return _value; }
    const typename TFragment::Item* Find(std::string_view id) const { return _value.Find(id); }
    void SetData(const SharedJson& data) { _value.Deserialize(data); }

private:
    TFragment _value;
};

class AbilitiesAsset final : public DataCollectionAsset<AbilitiesData> {
public:
    static constexpr std::string_view AssetPath = "abilities_asset";
};

class AbilityTargetsAsset final : public DataCollectionAsset<AbilityTargetsData> {
public:
    static constexpr std::string_view AssetPath = "AbilityTargets";
};

class ConditionalsAsset final : public DataCollectionAsset<ConditionalsData> {
public:
    static constexpr std::string_view AssetPath = "conditionals_asset";
};

class SkillTargetsAsset final : public DataCollectionAsset<SkillTargetsData> {
public:
    static constexpr std::string_view AssetPath = "skillTargets_asset";
};

class ElementalAffinitiesAsset final : public DataCollectionAsset<ElementalAffinitiesData> {
public:
    static constexpr std::string_view AssetPath = "elementalAffinities_asset";
    // Normal for an element without an entry.
    AttackEffectiveness GetAffinity(std::string_view sourceElement, std::string_view targetElement) const {
        const ElementalAffinityData* affinity = Find(sourceElement);
        return affinity ? affinity->GetAffinity(targetElement) : AttackEffectiveness::Normal;
    }
};

}  // namespace Ostrels

#include "simulation/rules/setup/BattleAssets.h"

#include "simulation/data/DataAssets.h"
#include "simulation/data/GameData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {
namespace {

using SimKit::AssetDatabase;

template <class... Assets>
void AddCollections(AssetDatabase& db, const GameData& gameData) {
    const auto add = [&]<class T>(std::shared_ptr<T> asset) {
        const auto* fragment = gameData.GetDataFragment<typename T::Fragment>();
        if (!fragment || !fragment->FragmentData()->IsArray()) return;
        asset->Path = T::AssetPath;
        asset->SetData(fragment->FragmentData());
        db.Add(std::move(asset));
    };
    (add(std::make_shared<Assets>()), ...);
}

template <class TAsset>
void AddItem(AssetDatabase& db, const typename TAsset::Item& item) {
    auto asset = std::make_shared<TAsset>();
    asset->SetContainer(item);
    db.Add(std::move(asset));
}

template <class TAsset, class TFragment>
void AddItems(AssetDatabase& db, const GameData& gameData) {
    if (const auto* fragment = gameData.GetDataFragment<TFragment>())
        for (const auto& item : fragment->Items()) AddItem<TAsset>(db, *item);
}

// What a battle falls back to when an item is missing.
template <class TAsset>
void AddDefault(AssetDatabase& db, Common::JsonNode data = {}) {
    data.Set("id", "default");
    typename TAsset::Item item;
    item.Deserialize(std::make_shared<const Common::JsonNode>(std::move(data)));
    AddItem<TAsset>(db, item);
}

}  // namespace

void BattleAssets::CreateDynamicAssets(AssetDatabase& db, const GameData& gameData) {
    Common::JsonNode common;
    common.Add("rarity", "B");

    AddCollections<AbilitiesAsset, AbilityTargetsAsset, ConditionalsAsset, SkillTargetsAsset, ElementalAffinitiesAsset>(
        db, gameData);
    AddItems<SkillAsset, SkillsData>(db, gameData);
    AddItems<AccessoryAsset, AccessoriesData>(db, gameData);
    AddDefault<AccessoryAsset>(db, common);
    AddItems<TraitAsset, TraitsData>(db, gameData);
    AddDefault<TraitAsset>(db);
    AddItems<StageAsset, StagesData>(db, gameData);
    AddDefault<StageAsset>(db);
    AddItems<BattleConfigurationAsset, BattleConfigurationsData>(db, gameData);
    AddItems<DamageConfigurationAsset, DamageConfigurationsData>(db, gameData);
    AddItems<BoostConfigurationAsset, BoostConfigurationsData>(db, gameData);
    AddItems<ElementAsset, ElementsData>(db, gameData);
    AddDefault<ElementAsset>(db);
    AddItems<TamerSkillAsset, TamerSkillsData>(db, gameData);
    AddDefault<TamerSkillAsset>(db);
    AddItems<TamerAsset, TamersData>(db, gameData);
    AddDefault<TamerAsset>(db, common);
    if (const auto* statuses = gameData.GetDataFragment<StatusesData>()) {
        for (const auto& status : statuses->Items()) {
            if (const auto* condition = dynamic_cast<const Condition*>(status.get()))
                AddItem<ConditionAsset>(db, *condition);
            else if (const auto* lasting = dynamic_cast<const Volatile*>(status.get()))
                AddItem<VolatileAsset>(db, *lasting);
        }
    }
    auto boosts = std::make_shared<BoostAsset>();
    boosts->Path = BoostAsset::DefaultPath;
    db.Add(std::move(boosts));
}

std::string BattleAssets::FingerprintOf(const AssetDatabase& authoredAssets) {
    std::string fingerprint;
    for (const std::string_view path : {TimelinesAsset::AssetPath, AnimationsAsset::AssetPath}) {
        const auto* asset = SimKit::AssetCast<AuthoredAsset>(authoredAssets.FindByPath(path));
        fingerprint += SimKit::GuidToText(asset ? static_cast<int64_t>(asset->Checksum()) : 0);
    }
    return fingerprint;
}

}  // namespace Ostrels

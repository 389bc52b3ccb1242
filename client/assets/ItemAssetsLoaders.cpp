/*
 * Lists the templates for item lists, icons, previews and reward frames, loads them at start and
 * makes instances of the visual ones on request. Both modules begin their load in
 * OnDependenciesReady and count as loading until its callback clears the flag that OnCreate set.
 * In VisualAssetsLoader the references and the lookups meet only through text ids built from a
 * prefix and a name, so a change on one side must be made on the other.
 */
#include "client/assets/ItemAssetsLoaders.h"

#include "client/assets/AssetFamilies.h"
#include "client/assets/AssetRecords.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {

// --- Small items

std::vector<ModuleType> ItemsTemplatesLoader::GetDependencies() {
    return {typeid(AssetBundlesManager)};
}

AssetsLoader::References ItemsTemplatesLoader::GetReferences() {
    AssetReferenceList references;
    references.AddLabel("items_small", "", CustomAssetReferenceType::None);
    return references.Take();
}

void ItemsTemplatesLoader::OnDependenciesReady() {
    _smallAssetsLoader.Load(
        GetReferences(), [this] { _isLoading = false; }, "Items loader");
}

// --- Icons, previews and rewards

std::vector<ModuleType> VisualAssetsLoader::GetDependencies() {
    // GameDataModule has to be ready first, because OnDependenciesReady reads its data directly.
    return {typeid(AssetBundlesManager), typeid(GameDataModule)};
}

AssetsLoader::References VisualAssetsLoader::GetReferences(const GameData& data) {
    AssetsLoader::References references;
    const auto add = [&](const std::string& address, const std::string& id, const char* prefix) {
        references.push_back(
            std::make_shared<GUIDReference>(address + ".prefab", id, prefix, CustomAssetReferenceType::None));
    };
    if (const auto* assets = data.GetDataFragment<AssetsData>()) {
        for (const auto& item : assets->Items()) {
            // An empty path adds no reference. An item "sword" with both paths is later asked for
            // as "icon/sword" and "preview/preview_sword".
            if (!item->IconPath.empty()) add(item->IconPath, item->Id(), "icon");
            if (!item->PreviewPath.empty()) add(item->PreviewPath, "preview_" + item->Id(), "preview");
        }
    }
    // These names are fixed and need no game data. "rank_s" gives "ItemReward_rank_s", which the
    // lookup rebuilds from the rarity "s".
    for (const char* kind : {"rank_b", "rank_a", "rank_s", "rank_sr", "currency"}) {
        const std::string name = std::string("ItemReward_") + kind;
        add("Rewards/" + name, name, "Rewards");
    }
    return references;
}

void VisualAssetsLoader::OnDependenciesReady() {
    const GameDataModule* module = Core::GetModule<GameDataModule>();
    _assetLoader.Load(
        GetReferences(*module->Data()), [this] { _isLoading = false; }, "Global Asset Icon loader");
}

bool VisualAssetsLoader::TryInstantiate(const std::string& assetId, const std::string& id,
                                        Engine::SceneObject*& instance) const {
    std::shared_ptr<const Engine::Template> source;
    // Sets instance on both paths, so a caller's old pointer does not survive a miss. A template
    // that is found but yields no object also counts as a failure.
    instance = _assetLoader.TryGetAsset(assetId, source) ? AssetUtils::InstantiateAsset(id, source) : nullptr;
    return instance != nullptr;
}
bool VisualAssetsLoader::TryInstantiateIconAsset(const std::string& key, Engine::SceneObject*& instance) const {
    return TryInstantiate("icon/" + key, key, instance);
}
bool VisualAssetsLoader::TryInstantiatePreviewAsset(const std::string& key, Engine::SceneObject*& instance) const {
    return TryInstantiate("preview/preview_" + key, key, instance);
}
bool VisualAssetsLoader::TryInstantiateRewardContainerAsset(const std::string& rarity,
                                                            Engine::SceneObject*& instance) const {
    return TryInstantiate("Rewards/ItemReward_rank_" + rarity, rarity, instance);
}
bool VisualAssetsLoader::TryInstantiateRewardCurrencyContainerAsset(Engine::SceneObject*& instance) const {
    return TryInstantiate("Rewards/ItemReward_currency", "currency", instance);
}

}  // namespace Ostrels

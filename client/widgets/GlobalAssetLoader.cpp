/*
 * Loads the shared card and status templates once at start and hands them out by key. The module
 * reports itself as loading from OnCreate until the load callback clears the flag, and loading
 * begins only when the dependencies are ready. Skill portraits and atlas sprites bypass this
 * loader and are looked up in the world's asset catalogue on each call.
 */
#include "client/widgets/GlobalAssetLoader.h"

#include "client/assets/AssetFamilies.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {
namespace {

// The sprite is overwritten in any case: null when there is no world or the atlas lacks the name.
bool TryGetAtlasSprite(const std::string& name, Engine::SpriteRef& sprite) {
    sprite = Core::World() ? Core::World()->Assets().Find<Engine::Sprite>("GeneralAtlas[" + name + "]") : nullptr;
    return sprite != nullptr;
}

}  // namespace

void GlobalAssetLoader::OnCreate() {
    // Set here rather than when loading begins, so the module doesn't pass for finished while it
    // waits for its dependencies.
    _isLoading = true;
}

std::vector<ModuleType> GlobalAssetLoader::GetDependencies() {
    return {typeid(AssetBundlesManager)};
}

void GlobalAssetLoader::OnDependenciesReady() {
    const auto label = [](const char* name, const char* prefix) {
        return std::make_shared<LabelStringReference>(name, prefix, CustomAssetReferenceType::None);
    };
    _assetLoader.Load(
        {label("status_portraits", "status_portraits"), label("cards", "")}, [this] { _isLoading = false; },
        "Global Asset loader");
}

bool GlobalAssetLoader::TryGetCardTemplate(const std::string& key, TemplatePtr& asset) const {
    return _assetLoader.TryGetAsset(key, asset);
}
bool GlobalAssetLoader::TryGetStatusPortrait(const std::string& statusKey, TemplatePtr& asset) const {
    // The path starts with the prefix given to the status label in OnDependenciesReady; the two
    // must change together.
    return _assetLoader.TryGetAsset("status_portraits/" + statusKey, asset);
}
GlobalAssetLoader::TemplatePtr GlobalAssetLoader::FindSkillPortrait(const std::string& skillId) {
    // Needs an existing world, unlike the atlas lookups, which test for one.
    return Core::World()->Assets().Find<Engine::Template>(AssetFamilies::SkillPortraits.AddressOf(skillId));
}
bool GlobalAssetLoader::TryGetStatPortraitSprite(const std::string& statKey, Engine::SpriteRef& sprite) const {
    return TryGetAtlasSprite("general_stats_" + statKey + "_icon", sprite);
}
bool GlobalAssetLoader::TryGetItemRaritySprite(const std::string& rarity, Engine::SpriteRef& sprite) const {
    return TryGetAtlasSprite("general_rank_" + rarity + "_icon", sprite);
}

}  // namespace Ostrels

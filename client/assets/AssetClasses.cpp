/*
 * Makes the asset code known to the engine and the framework: components go into the class table,
 * loaders for the whole run into the module registry.
 */
#include "client/assets/AssetClasses.h"

#include "client/assets/AssetRecords.h"
#include "client/assets/BundleAssetLoader.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/LoadingTemplatesLoader.h"
#include "client/assets/MenuAssetsLoader.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {

// UIModelAssetLoaderComponent is not in the table because it is abstract; its monster and tamer
// variants are.
void AddAssetComponents(Engine::ClassTable& classes) {
    classes.Add<MonsterSpriteAssetLoaderComponent>();
    classes.Add<TamerSpriteAssetLoaderComponent>();
    classes.Add<BattleRewardSpriteAssetLoaderComponent>();
    classes.Add<MonsterUIModelAssetLoaderComponent>();
    classes.Add<TamerUIModelAssetLoaderComponent>();
    classes.Add<BundleAssetLoader>();
    classes.Add<Client::AccessoryAsset>();
    classes.Add<Client::TamerSkillAsset>();
    classes.Add<AvatarAsset>();
    classes.Add<CardAsset>();
    classes.Add<LearnSkillAsset>();
    classes.Add<LootboxAsset>();
    classes.Add<MonsterPortraitAsset>();
    classes.Add<MonsterSkeletonModelAsset>();
    classes.Add<TamerPortraitAsset>();
    classes.Add<TamerSkeletonModelAsset>();
    classes.Add<MenuAssetsLoader>();
    classes.Add<LoadingTemplatesLoader>();
}

// Both are registered under IModule, whereas MenuAssetsLoader and LoadingTemplatesLoader enter the
// class table as components.
void RegisterAssetModules() {
    ReflectionHelpers::Register<ItemsTemplatesLoader, IModule>();
    ReflectionHelpers::Register<VisualAssetsLoader, IModule>();
}

}  // namespace Ostrels

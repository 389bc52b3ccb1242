#include "client/assets/AssetClasses.h"

#include "client/assets/AssetRecords.h"
#include "client/assets/BundleAssetLoader.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/LoadingTemplatesLoader.h"
#include "client/assets/MenuAssetsLoader.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {

namespace {

template <class... Classes>
void AddAll(Engine::ClassTable& classes) {
    (classes.Add<Classes>(), ...);
}

}  // namespace

void AddAssetComponents(Engine::ClassTable& classes) {
    AddAll<MonsterSpriteAssetLoaderComponent, TamerSpriteAssetLoaderComponent, BattleRewardSpriteAssetLoaderComponent,
           MonsterUIModelAssetLoaderComponent, TamerUIModelAssetLoaderComponent, BundleAssetLoader>(classes);
    AddAll<Client::AccessoryAsset, Client::TamerSkillAsset, AvatarAsset, CardAsset, LearnSkillAsset, LootboxAsset,
           MonsterPortraitAsset, MonsterSkeletonModelAsset, TamerPortraitAsset, TamerSkeletonModelAsset>(classes);
    AddAll<MenuAssetsLoader, LoadingTemplatesLoader>(classes);
}

void RegisterAssetModules() {
    ReflectionHelpers::Register<ItemsTemplatesLoader, IModule>();
    ReflectionHelpers::Register<VisualAssetsLoader, IModule>();
}

}  // namespace Ostrels

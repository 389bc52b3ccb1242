#include "client/match/MatchClasses.h"

#include "client/assets/AssetRecords.h"
#include "client/assets/BundleAssetLoader.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/LoadingTemplatesLoader.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/device/AudioEventManager.h"
#include "client/device/DebugConsoleModule.h"
#include "client/device/DeepLinks.h"
#include "client/device/DiscordModule.h"
#include "client/device/WebViewModule.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {

namespace {

template <class... Classes>
void AddAll(Engine::ClassTable& classes) {
    (classes.Add<Classes>(), ...);
}

template <class... Classes>
void RegisterAll() {
    (ReflectionHelpers::Register<Classes, IModule>(), ...);
}

}  // namespace

void AddMatchComponents(Engine::ClassTable& classes) {
    AddAll<MonsterSpriteAssetLoaderComponent, TamerSpriteAssetLoaderComponent, BattleRewardSpriteAssetLoaderComponent,
           MonsterUIModelAssetLoaderComponent, TamerUIModelAssetLoaderComponent, BundleAssetLoader>(classes);
    AddAll<Client::AccessoryAsset, Client::TamerSkillAsset, AvatarAsset, CardAsset, LearnSkillAsset, LootboxAsset,
           MonsterPortraitAsset, MonsterSkeletonModelAsset, TamerPortraitAsset, TamerSkeletonModelAsset>(classes);
    AddAll<MenuAssetsLoader, LoadingTemplatesLoader, SceneMusic, DebugConsolePanel>(classes);
}

void RegisterMatchModules() {
    RegisterAll<ItemsTemplatesLoader, VisualAssetsLoader>();
    RegisterAll<AudioEventManager, DeeplinkModule, WebViewModule, DiscordModule, DebugConsoleModule>();
}

}  // namespace Ostrels

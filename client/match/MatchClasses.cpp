#include "client/match/MatchClasses.h"

#include "client/match/adapters/AudioEventManager.h"
#include "client/match/adapters/DebugConsoleModule.h"
#include "client/match/adapters/DeepLinks.h"
#include "client/match/adapters/DiscordModule.h"
#include "client/match/adapters/WebViewModule.h"
#include "client/match/assets/AssetRecords.h"
#include "client/match/assets/BundleAssetLoader.h"
#include "client/match/assets/ItemAssetsLoaders.h"
#include "client/match/assets/LoadingTemplatesLoader.h"
#include "client/match/assets/MenuAssetsLoader.h"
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

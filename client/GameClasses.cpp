/*
 * Lists the game's classes for the framework and the engine in three steps. RegisterGameClasses
 * names the modules and the game's implementations of interfaces, RegisterGameComponents adds the
 * component classes to a world's class table, and RegisterGameConfigurations registers the
 * configuration types in such a table. Each step does the framework's own part first and then adds
 * the game's. A new class has to be added to the step for its kind, directly or through the helper
 * of its area.
 */
#include "client/GameClasses.h"

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "client/GameTables.h"
#include "client/GameUINodes.h"
#include "client/Links.h"
#include "client/TextColors.h"
#include "client/api/APIRequests.h"
#include "client/api/sources/SocketModule.h"
#include "client/assets/AssetClasses.h"
#include "client/battle/assets/BattleRooms.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/timeline/TimelineClasses.h"
#include "client/battle/ui/BattleActionController.h"
#include "client/battle/ui/BattleUIClasses.h"
#include "client/battle/view/BattleSimulationController.h"
#include "client/battle/view/ViewClasses.h"
#include "client/device/DeviceClasses.h"
#include "client/device/LocalizationTermSource.h"
#include "client/match/realtime/RealtimeModule.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/room/MatchmakingUIListener.h"
#include "client/match/session/BattleSimulation.h"
#include "client/match/session/LocalBattleController.h"
#include "client/menu/MenuClasses.h"
#include "client/menu/login/LoginScreenController.h"
#include "client/menu/matchmaking/UserProgression.h"
#include "client/menu/shared/LoadingViewSequences.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/InitialState.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "client/widgets/GrayScaleEffect.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/world/ClassTable.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {
namespace {

// The fold over the comma calls RegisterType once for each type, from left to right, so the tables
// are registered in the order they are listed.
template <class... Tables>
void RegisterTables(Engine::ClassTable& classes) {
    (ConfigurationsManager::RegisterType<Tables>(classes), ...);
}

// Registers each class as an IModule, in the order listed. A class that stands for another
// interface needs its own call of Register.
template <class... Classes>
void RegisterModules() {
    (ReflectionHelpers::Register<Classes, IModule>(), ...);
}

}  // namespace

// With opensFirstScreen false, InitialState is left out and all else stays the same.
void RegisterGameClasses(bool opensFirstScreen) {
    RegisterFrameworkClasses();
    // Registered under the interface, so the framework can use the game's controller without
    // knowing its class. The same holds for the other classes here that are registered under an
    // interface of their own.
    ReflectionHelpers::Register<GameAppController, App::IAppController>();
    ReflectionHelpers::Register<LocalizationTermSource, ILocalizeSource>();
    // GameAppController asks Core for this module by its class to block the back key, and skips
    // that step if it is absent.
    ReflectionHelpers::Register<AppClose, IModule>();
    RegisterModules<GameDataModule, APIRequests, SocketModule, OnlineSession, User>();
    if (opensFirstScreen) RegisterModules<InitialState>();
    ReflectionHelpers::Register<BattleSimulationController, IBattleSimulationController>();
    RegisterModules<RealtimeModule, SimulationModule, BattleSimulation, LocalBattleController>();
    RegisterModules<BattleRoom, MatchmakingUIListener>();
    RegisterModules<BattleSceneAssetsLoader>();
    RegisterModules<GlobalAssetLoader>();
    RegisterAssetModules();
    RegisterDeviceModules();
    RegisterMenuModules();
    ReflectionHelpers::Register<BattleActionController, IBattleActionController>();
}

// Works on the given world, so each world that is to hold these components needs its own call.
void RegisterGameComponents(Engine::World& world) {
    RegisterFrameworkComponents(world);
    world.Classes().Add<LinkButton>();
    world.Classes().Add<DeleteAccountButton>();
    world.Classes().Add<GameTextLinkHandler>();
    world.Classes().Add<LoadingViewUI>();
    world.Classes().Add<LoadingViewShowSequence>();
    world.Classes().Add<LoadingViewHideSequence>();
    world.Classes().Add<LoginScreenController>();
    world.Classes().Add<MoveRelative2Mouse>();
    AddBattleViewComponents(world.Classes());
    // Unlike its neighbours, this helper takes the whole world rather than only its class table.
    AddBattleTimelineComponents(world);
    AddBattleUIComponents(world.Classes());
    AddAssetComponents(world.Classes());
    AddDeviceComponents(world.Classes());
    AddMenuComponents(world.Classes());
}

// Takes the class table itself, so it can be called without a world at hand.
void RegisterGameConfigurations(Engine::ClassTable& classes) {
    RegisterFrameworkConfigurations(classes);
    ConfigurationsManager::RegisterType<GameUINodes>(classes);
    RegisterTables<EventTypeTable, SkeletonAnimationTypeTable, TransformReferenceTable, WaitEventTable>(classes);
    RegisterTables<ElementTypes, ItemKeys, ItemTypes>(classes);
    RegisterTables<SkillTargets, SkillTypes, Tiers, TrainingTypes>(classes);
    ConfigurationsManager::RegisterType<TextColors>(classes);
    ConfigurationsManager::RegisterType<GrayScaleEffectSetup>(classes);
    ConfigurationsManager::RegisterType<SimulationSessionConfig>(classes);
    RegisterTables<BattleMonstersScriptable, BattleRoomScriptable, BattleDebugScriptable, DemoUnlockTeam>(classes);
}

}  // namespace Ostrels

/*
 * Follows the states of a battle session and turns them into a loading screen, a scene, creature
 * views and the way back to the menu. StartSimulation raises the loading screen and
 * LoadingBattleAssets asks for the scene; the scene event then moves _state from GameRequested to
 * StartGame, which is what CanStart reports. OnBattle makes the view and lets the loading screen
 * go some frames later. The node ids are read in OnDependenciesReady and must be there before a
 * battle is requested.
 */
#include "client/battle/view/BattleSimulationController.h"

#include "client/GameCore.h"
#include "client/GameUINodes.h"
#include "client/battle/view/CustomEntityViewUpdater.h"
#include "client/state/user/User.h"
#include "engine/world/World.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/scenes/SceneManager.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {
namespace {

constexpr const char* Screens = Context::DefaultContextId;
constexpr const char* LoadingScreen = "match_found";
constexpr const char* DefaultScene = "default";
/// Until the creatures stand on the field.
constexpr int32_t FramesBehindLoadingScreen = 3;

}  // namespace

void BattleSimulationController::OnCreate(BattleSimulation& simulation) {
    _simulation = &simulation;
    if (SceneManager* scenes = Core::SceneManager())
        _sceneListener = scenes->OnSceneFinishedLoading.Subscribe(
            [this](const SceneInfo&, const SceneInfo&) { OnSceneFinishedLoading(); });
}

void BattleSimulationController::OnDispose() {
    // The handler captures this, so it must not outlive the controller's use.
    _sceneListener.Disconnect();
}

std::vector<ModuleType> BattleSimulationController::GetDependencies() {
    return {typeid(ConfigurationsManager)};
}

void BattleSimulationController::OnDependenciesReady() {
    if (!Core::Configurations()->TryGetConfiguration(_uiNodes))
        Logger::LogError("The configurations do not name the game's screens, so no battle can be shown");
}

std::shared_ptr<const SimulationSessionConfig> BattleSimulationController::GetSessionConfig() {
    std::shared_ptr<const SimulationSessionConfig> config;
    if (!Core::Configurations()->TryGetConfiguration(config))
        Logger::LogError("There is no configuration SimulationSessionConfig");
    return config;
}

void BattleSimulationController::OnStateChange(BattleSimulation::State state) {
    switch (state) {
        case BattleSimulation::State::StartSimulation:
            Core::LoadingScreen()->SetCurrentLoadingScreen(LoadingScreen, true);
            // Registered here and taken off again by OnBattle or StopLoading; a new path out of a
            // battle has to do one of the two.
            return Core::LoadingScreen()->AddLoadingObject(this);
        case BattleSimulation::State::LoadingBattleAssets:
            return OnBattleRequested();
        case BattleSimulation::State::OnBattle:
            Core::LoadingScreen()->RemoveLoadingObjectWithFrameDelay(this, FramesBehindLoadingScreen);
            return CreateView();
        case BattleSimulation::State::End:
            // It may have ended while the line was gone: then nothing else takes the loading screen from its end.
            if (CanStart()) StopLoading();
            return;
        case BattleSimulation::State::OnChecksumError:
            return Leave();
        case BattleSimulation::State::Exit:
            // What the player has may have changed with the match.
            if (User* user = GameCore::User()) Core::Modules()->ReAddModule(*user);
            return Leave();
        default:
            return;
    }
}

void BattleSimulationController::OnBattleRequested() {
    // Set before the scene is asked for, because OnSceneFinishedLoading treats an event in another
    // state as the end of loading.
    _state = State::GameRequested;
    UINavigation* const navigation = UINavigation::Instance();
    std::shared_ptr<UINodeHandler> scene;
    // If the battle node is already current and no scene is loading, there is no load event to
    // wait for, so the handler is called directly. A forced reload skips this shortcut.
    if (!_forceReloadScene && navigation->TryGetCurrentSceneHandler(Screens, scene) &&
        scene->Node().Id == _uiNodes->BattleSceneNode && !Core::SceneManager()->IsLoadingScene()) {
        return OnSceneFinishedLoading();
    }
    SimFrame* frame = nullptr;
    if (!_simulation->TryGetFrame(frame, false)) return _simulation->FailStartGame("Failed to get frame");
    const std::string& key = frame->Config().BattleSetup->Scene;
    navigation->GoNextNode(Screens, _uiNodes->BattleSceneNode, AssetIdLoader{key.empty() ? DefaultScene : key});
}

// The event does not tell which scene it was: the first one after a request counts as the battle
// scene, and one in None or StartGame resets to None.
void BattleSimulationController::OnSceneFinishedLoading() {
    if (_state == State::GameRequested) {
        _state = State::StartGame;
    } else {
        StopLoading();
    }
}

void BattleSimulationController::StopLoading() {
    _state = State::None;
    Core::LoadingScreen()->RemoveLoadingObject(this, 0);
}

void BattleSimulationController::CreateView() {
    // A view that still exists is kept and only initialized again.
    if (!_view) {
        Engine::SceneObject& object = Core::World()->Create("EntityViewUpdater");
        _view = &object.Add<CustomEntityViewUpdater>();
        _view->ViewParentTransform = &object;
    }
    _view->Initialize(BattleSimulation::RUNNER_ID);
}

// Works without a view too, as when a checksum error comes before OnBattle. StopLoading resets
// _state before the menu is asked for, so the menu's load event is not taken for the battle
// scene's.
void BattleSimulationController::Leave() {
    if (_view) _view->Owner().Destroy();
    _view = nullptr;
    StopLoading();
    UINavigation::Instance()->CleanHistory(Screens);
    UINavigation::Instance()->GoNextNode(Screens, _uiNodes->MainMenuNodeId);
}

}  // namespace Ostrels

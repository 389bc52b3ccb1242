#pragma once
#include "client/match/session/IBattleSimulationController.h"
#include "engine/world/Object.h"

namespace Ostrels {

class CustomEntityViewUpdater;
class GameUINodes;
struct SceneInfo;

/// Brings a battle to the screen: its scene behind a loading screen, the views of its creatures, and in the end the way
/// back to the menu.
class BattleSimulationController : public IBattleSimulationController {
public:
    enum class State {
        None = 0,
        GameRequested = 1,  // waiting for the battle scene
        StartGame = 2       // it is there
    };

    void OnCreate(BattleSimulation& simulation) override;
    void OnDispose() override;
    void SetForceReloadSceneOnStart(bool reloadScene) override { _forceReloadScene = reloadScene; }
    void OnBattleRequested() override;
    bool CanStart() override { return _state == State::StartGame; }
    void Update(float /*deltaTime*/) override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    void OnStateChange(BattleSimulation::State state) override;
    std::shared_ptr<const SimulationSessionConfig> GetSessionConfig() override;

private:
    void OnSceneFinishedLoading();
    void StopLoading();
    void CreateView();
    void Leave();

    BattleSimulation* _simulation = nullptr;
    std::shared_ptr<const GameUINodes> _uiNodes;
    State _state = State::None;
    Engine::Ref<CustomEntityViewUpdater> _view;
    bool _forceReloadScene = false;
    Engine::Subscription _sceneListener;
};

}  // namespace Ostrels

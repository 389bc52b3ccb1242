#pragma once
#include <memory>
#include <vector>

#include "client/match/session/BattleSimulation.h"

namespace Ostrels {

/// What the battle's states mean on the screen. The program registers one implementation.
class IBattleSimulationController {
public:
    virtual ~IBattleSimulationController() = default;
    virtual void OnCreate(BattleSimulation& simulation) = 0;
    virtual void OnDispose() = 0;
    /// Whether the next start loads the battle scene even when it is shown already.
    virtual void SetForceReloadSceneOnStart(bool reloadScene) = 0;
    /// Make the battle scene ready.
    virtual void OnBattleRequested() = 0;
    virtual bool CanStart() = 0;
    virtual void Update(float deltaTime) = 0;
    virtual std::vector<ModuleType> GetDependencies() = 0;
    virtual void OnDependenciesReady() = 0;
    virtual void OnStateChange(BattleSimulation::State state) = 0;
    /// Null when there is none.
    virtual std::shared_ptr<const SimulationSessionConfig> GetSessionConfig() = 0;
};

}  // namespace Ostrels

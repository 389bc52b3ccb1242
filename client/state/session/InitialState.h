#pragma once
#include <functional>
#include <memory>

#include "client/state/DataInitializer.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class BattleSetup;
class GameUINodes;

/// Opens the first screen: the login for a stranger, the match that is still running for a player who was in one, and
/// the main menu for everybody else.
class InitialState : public DataInitializer, public IModule {
public:
    /// Takes the player back into a running match; false when it cannot. Set by whoever plays matches. Without it the
    /// main menu opens.
    std::function<bool(const BattleSetup& match)> StartRejoin;

    // False, with a pop-up that restarts the game, when there is no such screen.
    /// As the first screen.
    bool LoadMainMenu();
    /// From another one.
    bool GoToMainMenu();

    void OnCreate() override { _isLoading = true; }
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    Engine::Task<bool> TryRejoin(Engine::CancellationToken token);
    void LoadLogin();

    std::shared_ptr<const GameUINodes> _uiNodes;
    bool _isLoading = false;
};

}  // namespace Ostrels

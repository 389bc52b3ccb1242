#pragma once
#include <string>
#include <vector>

#include "client/state/DataInitializer.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Base of modules that load something for each player who signs in, after the player's own state. The game's start
/// waits for the first load, however it ends.
class PlayerDataModule : public DataInitializer, public IModule {
public:
    void OnCreate() override { _isLoading = true; }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

protected:
    /// As DataInitializer's InternalInitialize.
    virtual Engine::Task<> LoadForPlayer(Engine::CancellationToken token) = 0;

    /// Whether the player's deeds change it; then it loads again when User tells that it may be outdated.
    virtual bool FollowsDeeds() const { return false; }

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) final;

    std::string _playerId;  // whose data it is
    bool _isLoading = false;
    Engine::Subscription _userListener, _outdatedListener, _tokenListener;
};

}  // namespace Ostrels

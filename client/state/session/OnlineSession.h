#pragma once
#include <string>

#include "client/state/DataInitializer.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Knows whether a player is signed in. It keeps the player's tokens on the device and changes them for fresh ones at
/// every start and after every sign-in; then the player's state loads.
class OnlineSession : public DataInitializer, public IModule {
public:
    /// Once the player is signed in.
    Engine::Event<OnlineSession&> OnInitialized;

    bool IsUserLogged() const { return _userLogged; }
    /// Signs in with the tokens that the login page gave.
    void Auth(const std::string& accessToken, const std::string& refreshToken);
    void SetTokens(const std::string& accessToken, const std::string& refreshToken);
    bool HasValidTokens() const;
    /// Forgets the player and opens the login screen.
    void Logout();

    void OnCreate() override;
    void Dispose() override { DataInitializer::Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { InitializeAsync(); }
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    bool _userLogged = false;
    bool _isLoading = false;
};

}  // namespace Ostrels

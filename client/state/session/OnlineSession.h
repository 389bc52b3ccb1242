#pragma once
#include <chrono>
#include <functional>
#include <string>
#include <vector>

#include "client/state/DataInitializer.h"
#include "client/state/session/LoginTokens.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Knows whether a player is signed in. It keeps the player's tokens on the device and changes them for fresh ones at
/// every start and after every sign-in; then the player's state loads. While the player plays, it renews them before
/// they end, and at once when the services refuse them.
class OnlineSession : public DataInitializer, public IModule {
public:
    /// Once the player is signed in.
    Engine::Event<OnlineSession&> OnInitialized;

    bool IsUserLogged() const { return _userLogged; }
    /// Signs in with the tokens that the login page gave.
    void Auth(const std::string& accessToken, const std::string& refreshToken);
    void SetTokens(const std::string& accessToken, const std::string& refreshToken);
    /// Tells whose tokens they are.
    void SetPlayer(const std::string& id);
    bool HasValidTokens() const;
    /// Gets a fresh token in place of the refused one, unless that has happened meanwhile. `onDone` may be called at
    /// once; with false there is none, and the player is forgotten if the services refused to give one.
    void Renew(const std::string& refusedAccessToken, std::function<void(bool isRenewed)> onDone);
    /// Forgets the player and opens the login screen.
    void Logout();

    void OnCreate() override;
    void Dispose() override { DataInitializer::Dispose(); }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { InitializeAsync(); }
    bool IsModuleLoading() override { return _isLoading; }
    void ModuleUpdate(float deltaTime) override;

private:
    // Also while the device sleeps.
    using Clock = std::chrono::system_clock;

    void Adopt(const LoginTokens& tokens, float lifeInSeconds);
    void EndRenewal(bool isRenewed);

    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    bool _userLogged = false;
    bool _isLoading = false;
    LoginTokens _tokens;  // of this game; those on the device may be another one's
    std::vector<std::function<void(bool)>> _renewals;
    Clock::time_point _renewAt = Clock::time_point::max();
};

}  // namespace Ostrels

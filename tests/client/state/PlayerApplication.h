// The game's player without a window, on the real stand-in of the online services.
#pragma once
#include <atomic>
#include <ctime>

#include "client/GameCore.h"
#include "client/api/APIRequests.h"
#include "client/api/sources/SocketModule.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "tests/framework/services/ServicesApplication.h"

namespace Ostrels {

class PlayerTest : public ServicesTest {
protected:
    /// The login page's player on the first server.
    static constexpr const char* FirstPlayer = "Ada";

    /// How far the services' clock is ahead of this device's, in seconds.
    static inline std::atomic<int64_t> ServicesAhead = 0;

    PlayerTest() : ServicesTest(PlayerOptions()) {
        ServicesAhead = 0;
        std::string name = (std::filesystem::temp_directory_path() / "player-XXXXXX").string();
        _dataFolder = mkdtemp(name.data());
        Engine::WorldOptions options;
        options.DataFolder = _dataFolder;
        World = std::make_unique<Engine::World>(options);
        AcceptTerms();
    }
    ~PlayerTest() override {
        World.reset();
        std::filesystem::remove_all(_dataFolder);
    }
    /// What the device remembers.
    const std::filesystem::path& DataFolder() const { return _dataFolder; }

    void RegisterMore() override {
        const auto add = []<class... Modules>() { (ReflectionHelpers::Register<Modules, IModule>(), ...); };
        add.operator()<GameDataModule, APIRequests, SocketModule, OnlineSession, User>();
    }
    bool RunUntilStarted() {
        return RunUntil([] { return Core::Initialized() || !TestPopups::Shown.empty(); }) && Core::Initialized();
    }

    /// Gets a player's tokens as the login page would give them, in an account of that name.
    LoginTokens SignUp(const std::string& name) {
        const Online::Tokens tokens = Server.Game()->SignIn(name);
        return {tokens.Access, tokens.Refresh};
    }
    bool SignIn(const std::string& name) {
        const LoginTokens tokens = SignUp(name);
        GameCore::OnlineSession()->Auth(tokens.AccessToken, tokens.RefreshToken);
        return RunUntilLoaded();
    }
    bool RunUntilLoaded() {
        return RunUntil([] {
            return !TestPopups::Shown.empty() ||
                   (GameCore::OnlineSession()->IsUserLogged() && !GameCore::User()->IsModuleLoading());
        });
    }
    /// Runs until the request's events have run. False when it failed.
    template <class Handle>
    bool Finish(const Handle& request) {
        bool isDone = false;
        request->OnComplete.Add([&isDone](auto&) { isDone = true; });
        return RunUntil([&] { return isDone; }) && !request->HasError();
    }
    static int64_t Owned(const std::string& key) { return GameCore::User()->Items().GetTotalItemQuantity(key); }

private:
    static Online::DevServerOptions PlayerOptions() {
        Online::DevServerOptions options = ServerOptions();
        options.SignInAs = FirstPlayer;
        options.Now = [] { return std::time(nullptr) + ServicesAhead; };
        return options;
    }

    std::filesystem::path _dataFolder;
};

}  // namespace Ostrels

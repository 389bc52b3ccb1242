// The game as a player starts it, without a window: real content, real services, taps by path.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "client/NodeIds.h"
#include "client/boot/StartGame.h"
#include "client/state/session/LoginTokens.h"
#include "engine/ui/Text.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/Files.h"
#include "engine/world/Inspector.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"
#include "framework/ui/scenes/SceneManager.h"
#include "services/DevServer.h"
#include "tests/Waiting.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {

class GameStartTest : public testing::Test {
protected:
    GameStartTest() : Server(ServerOptions()) {
        std::string name = (std::filesystem::temp_directory_path() / "game-XXXXXX").string();
        Folder = mkdtemp(name.data());
        World->Preferences.SetInt("TermsAccepted", 1);
        World->Preferences.SetInt("introduction_tutorial", 1);
    }
    ~GameStartTest() override {
        World.reset();
        std::filesystem::remove_all(Folder);
    }
    static Online::DevServerOptions ServerOptions() {
        Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        options.SignInAs = "Ada";
        return options;
    }

    /// Puts a file in place of one of the game's.
    void Replace(const std::string& file, const std::string& text) { Engine::TryWriteFile(Folder / file, text); }

    void Start() {
        World->Screen.Resize({1280, 720});
        Engine::InstallUserInterface(*World);
        ReflectionHelpers::Clear();
        StartGame(*World, {.Content = CONTENT_DIR, .Own = Folder, .Server = Server.Url()});
    }

    template <class Condition>
    bool RunUntil(Condition&& condition) {
        return WaitUntil(condition, [this] {
            World->RunFrame(0.05f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
    }
    bool OpensNode(const char* scene) {
        return RunUntil([&] {
            const UINavigation* navigation = UINavigation::Instance();
            return navigation && World->Scenes().Active()->Name == scene && !Core::LoadingScreen()->IsActive() &&
                   navigation->LastHistorySceneObject("default");
        });
    }
    /// As a player who has been here before.
    bool StartsInMenu() {
        const Online::Tokens tokens = Server.Game()->SignIn("Ada");
        World->ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, tokens.Access);
        World->ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, tokens.Refresh);
        Start();
        return OpensNode("scenes/Menu");
    }
    const LoadingScreenManager::Popup* StartPopup() const {
        const LoadingScreenManager* screens = Core::LoadingScreen();
        return screens ? screens->OpenPopup() : nullptr;
    }

    LogRecorder Log;
    Online::DevServer Server;
    std::unique_ptr<Engine::World> World = std::make_unique<Engine::World>();
    std::filesystem::path Folder;
};

}  // namespace Ostrels

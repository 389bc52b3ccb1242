/*
 * Brings a game to its menu with a signed-in player and times its frames, without drawing any of
 * them. The constructor signs in at a local server, stores the tokens and runs frames until the
 * menu is there. Open, SlowestFrame and Scroll then drive that same World, each frame advancing
 * game time by a sixtieth of a second however long it really takes.
 */
#pragma once
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

#include "client/GameCore.h"
#include "client/boot/StartGame.h"
#include "client/state/session/LoginTokens.h"
#include "common/RandomId.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/VirtualGrid.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "services/DevServer.h"

namespace Ostrels {

/// The game in its menu with a new player, without drawing. Measures its frames.
class SignedInMenu {
public:
    SignedInMenu() {
        World.Preferences.SetInt("TermsAccepted", 1);
        // Signs in at the server directly and stores the tokens before StartGame, so that the game
        // starts with a session at hand.
        const Online::Tokens tokens = _server.Game()->SignIn("Ada");
        World.ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, tokens.Access);
        World.ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, tokens.Refresh);
        World.Screen.Resize({1920, 1080});
        Engine::InstallUserInterface(World);
        ReflectionHelpers::Clear();
        StartGame(World, {.Content = CONTENT_DIR, .Own = _folder, .Server = _server.Url()});
        const auto isReady = [this] {
            return World.Scenes().Active()->Name == "scenes/Menu" && !Core::LoadingScreen()->IsActive();
        };
        // Ends after 6,000 frames, 100 seconds of game time, even if the menu has not come up.
        for (int i = 0; i < 6000 && !isReady(); i++) {
            World.RunFrame(1 / 60.f);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    ~SignedInMenu() { std::filesystem::remove_all(_folder); }

    /// Milliseconds until the grid at that path has cells.
    double Open(const char* node, const std::string& grid, const std::any& data = {}) {
        Common::JsonNode id;
        // The node's name is turned into its number before the clock starts, so only the opening
        // itself is measured. Without cells the wait ends after 600 frames, and the time up to
        // then is returned.
        World.Assets().ReadSymbol(node, id);
        const auto start = std::chrono::steady_clock::now();
        UINavigation::Instance()->GoNextNode("default", static_cast<int32_t>(id.Long()), data);
        const auto hasCells = [&] {
            const Engine::SceneObject* const content = World.Find(grid + "/viewport/content");
            return content && !content->Children().empty();
        };
        for (int i = 0; i < 600 && !hasCells(); i++) World.RunFrame(1 / 60.f);
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    /// Milliseconds of the slowest frame.
    template <class BeforeFrame>
    double SlowestFrame(int frames, BeforeFrame&& before) {
        double slowest = 0;
        for (int i = 0; i < frames; ++i) {
            // Runs outside the measured time; only what it causes within the frame counts.
            before();
            const auto start = std::chrono::steady_clock::now();
            World.RunFrame(1 / 60.f);
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            slowest = std::max(slowest, time.count());
        }
        return slowest;
    }
    double Scroll(const std::string& grid) {
        SlowestFrame(30, [] {});
        auto* const view = World.Find(grid)->Get<Engine::VirtualGrid>();
        // 600 steps of 60 make up to 36,000 units of scrolling, after 30 frames in which the
        // screen can settle.
        return SlowestFrame(600, [view] { view->SetScrollPosition(view->ScrollPosition() + 60); });
    }

private:
    static Online::DevServerOptions ServerOptions() {
        // Done here because this runs while the members are being built, before the server starts.
        Engine::Log::SetEcho(false);
        Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        options.GameData = std::filesystem::path(CONTENT_DIR) / "gamedata.json";
        return options;
    }

    std::filesystem::path _folder = std::filesystem::temp_directory_path() / ("menu-" + Common::RandomId());
    Online::DevServer _server{ServerOptions()};

public:
    // Declared last so that it is destroyed first, while the server and the folder path still
    // exist.
    Engine::World World;
};

}  // namespace Ostrels

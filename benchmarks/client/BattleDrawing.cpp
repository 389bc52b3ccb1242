/*
 * Measures the frames of one battle between bots, drawn into an offscreen window. It starts a
 * local server and a game, taps through the login screen and asks for a test battle, running
 * frames until the simulation reports that the fight is on. From then on each frame is timed from
 * the game's step to the finished picture, and its milliseconds go into one list. After the battle
 * the list is sorted and gives the counters.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>
#include <vector>

#include "client/GameCore.h"
#include "client/boot/StartGame.h"
#include "client/match/room/BattleRoom.h"
#include "client/match/session/BattleSimulation.h"
#include "common/RandomId.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Window.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/WorldPainter.h"
#include "engine/world/Inspector.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "services/DevServer.h"

namespace Ostrels {
namespace {

/// Every frame of a whole battle of two bots, as a player sees it at 1280x720: what the game computes, and its picture.
void WatchedBattle(benchmark::State& state) {
    Engine::Log::SetEcho(false);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("battle-" + Common::RandomId());
    std::string error;
    const auto window = Engine::Window::TryOpen({.Width = 1280, .Height = 720, .IsOffscreen = true}, error);
    // Both steps share the error text, and without a window no renderer is tried, so one check
    // covers either failure.
    const auto renderer = window ? Engine::Renderer::TryCreate(error) : nullptr;
    if (!renderer) return state.SkipWithError(error.c_str());
    renderer->PreferSpeed();

    std::vector<double> frames;
    for (auto _ : state) {
        Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        options.GameData = std::filesystem::path(CONTENT_DIR) / "gamedata.json";
        options.SignInAs = "Ada";
        const Online::DevServer server(options);
        Engine::World world;
        world.Preferences.SetInt("TermsAccepted", 1);
        world.Screen.Resize({1280, 720});
        Engine::InstallUserInterface(world);
        Engine::WorldPainter painter(world, *renderer);
        ReflectionHelpers::Clear();
        StartGame(world, {.Content = CONTENT_DIR, .Own = folder, .Server = server.Url()});
        Engine::Inspector inspector(world);

        const auto isFighting = [] {
            const BattleSimulation* battle = GameCore::BattleSimulation();
            return battle && battle->CurrentState() == BattleSimulation::State::OnBattle;
        };
        const auto tapWhenThere = [&](const char* path) { return world.Find(path) && inspector.Tap(path); };
        // At most 12,000 frames, which is 200 seconds of game time and, with the sleeps, at least
        // 36 seconds of real time. The requests below are repeated every 120 frames, since the hub
        // or the login button may not be there yet.
        for (int i = 0; i < 12000 && !isFighting(); i++) {
            if (i % 120 == 0 && world.Find("hub")) GameCore::BattleRoom()->StartTestSpectator();
            if (i % 120 == 0) tapWhenThere("login_screen/login");
            world.RunFrame(1 / 60.f);
            painter
                .Paint();  // as the game does: the battle's pictures go to the graphics card behind the loading screen
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
        }
        // Leaves the loop instead of the function, so that the folder is still removed below.
        if (!isFighting()) {
            state.SkipWithError("no battle began");
            break;
        }
        while (isFighting()) {
            const auto start = std::chrono::steady_clock::now();
            world.RunFrame(1 / 60.f);
            painter.Paint();
            // Waits until the graphics card has done its work; otherwise the time would cover
            // little more than handing over the commands.
            glFinish();
            frames.push_back(
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        }
    }
    std::filesystem::remove_all(folder);
    if (frames.empty()) return;
    std::ranges::sort(frames);
    state.counters["frames"] = double(frames.size());
    state.counters["median_ms"] = frames[frames.size() / 2];
    // Stays inside the list for any length above zero: 200 frames give index 198, and 5 frames
    // give index 4, the worst one.
    state.counters["p99_ms"] = frames[frames.size() * 99 / 100];
    state.counters["worst_ms"] = frames.back();
}
BENCHMARK(WatchedBattle)->Unit(benchmark::kSecond)->UseRealTime()->Iterations(1);

}  // namespace
}  // namespace Ostrels

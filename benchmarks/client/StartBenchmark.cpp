#include <benchmark/benchmark.h>

#include <filesystem>
#include <thread>

#include "client/boot/StartGame.h"
#include "common/RandomId.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "services/DevServer.h"

namespace Ostrels {
namespace {

/// From nothing to the first screen that can be touched, services included and drawing left out. Game time passes ten
/// times faster than real time, so that the second for which a loading screen stays at least hardly counts.
void StartToFirstScreen(benchmark::State& state) {
    Engine::Log::SetEcho(false);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("start-" + Common::RandomId());
    for (auto _ : state) {
        Online::DevServerOptions options;
        options.Content = CONTENT_DIR;
        const Online::DevServer server(options);
        Engine::World world;
        world.Preferences.SetInt("TermsAccepted", 1);
        world.Screen.Resize({1280, 720});
        Engine::InstallUserInterface(world);
        ReflectionHelpers::Clear();
        StartGame(world, {.Content = CONTENT_DIR, .Own = folder, .Server = server.Url()});
        const auto isOpen = [] {
            const UINavigation* navigation = UINavigation::Instance();
            return Core::Initialized() && !Core::LoadingScreen()->IsActive() &&
                   navigation->LastHistorySceneObject("default");
        };
        while (!isOpen()) {
            world.RunFrame(0.05f);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(StartToFirstScreen)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Ostrels

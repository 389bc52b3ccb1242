#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <thread>

#include "client/GameCore.h"
#include "client/boot/StartGame.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "common/RandomId.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/VirtualGrid.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Inspector.h"
#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "services/DevServer.h"

namespace Ostrels {
namespace {

constexpr size_t ItemCount = 5000;

void Fill(UserItems& inventory) {
    std::vector<UserItemPtr> items;
    const auto& definitions = GameCore::GameData()->Items()->Items();
    for (size_t i = 0; items.size() < ItemCount; ++i) {
        const ItemData& definition = *definitions[i % definitions.size()];
        if (definition.Category == "Currencies" || definition.Category == "Monsters") continue;
        const auto item = std::make_shared<UserItem>(definition, 1);
        item->Id = std::to_string(i);
        item->IsUnique = false;
        items.push_back(item);
    }
    inventory.SetItems(items);
}

/// The bag of somebody who owns a lot: opened, scrolled to its end and searched, without drawing.
void LargeInventory(benchmark::State& state) {
    Engine::Log::SetEcho(false);
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("bag-" + Common::RandomId());
    Online::DevServerOptions options;
    options.Content = CONTENT_DIR;
    options.GameData = std::filesystem::path(CONTENT_DIR) / "gamedata.json";
    Online::DevServer server(options);
    Engine::World world;
    world.Preferences.SetInt("TermsAccepted", 1);
    const Online::Tokens tokens = server.Game()->SignIn("Ada");
    world.ProtectedStore.SetString(LoginTokens::KEY_ACCESS_TOKEN, tokens.Access);
    world.ProtectedStore.SetString(LoginTokens::KEY_REFRESH_TOKEN, tokens.Refresh);
    world.Screen.Resize({1920, 1080});
    Engine::InstallUserInterface(world);
    ReflectionHelpers::Clear();
    StartGame(world, {.Content = CONTENT_DIR, .Own = folder, .Server = server.Url()});

    double slowest = 0;
    const auto runFrame = [&] {
        const auto start = std::chrono::steady_clock::now();
        world.RunFrame(1 / 60.f);
        const auto time = std::chrono::steady_clock::now() - start;
        slowest = std::max(slowest, std::chrono::duration<double, std::milli>(time).count());
    };
    const auto runUntil = [&](const auto& condition) {
        for (int i = 0; i < 6000 && !condition(); i++) {
            runFrame();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    };
    runUntil([&] { return world.Scenes().Active()->Name == "scenes/Menu" && !Core::LoadingScreen()->IsActive(); });
    Fill(GameCore::User()->Items());
    Common::JsonNode node;
    world.Assets().ReadSymbol("node:inventory", node);

    constexpr const char* grid = "inventory/safe/inside/items";
    Engine::Inspector player(world);
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        UINavigation::Instance()->GoNextNode("default", static_cast<int32_t>(node.Long()));
        const auto hasCells = [&] {
            const Engine::SceneObject* const content = world.Find("inventory/safe/inside/items/viewport/content");
            return content && !content->Children().empty();
        };
        for (int i = 0; i < 600 && !hasCells(); i++) world.RunFrame(1 / 60.f);
        const std::chrono::duration<double, std::milli> opened = std::chrono::steady_clock::now() - start;
        state.counters["opened_ms"] = opened.count();

        for (int i = 0; i < 30; ++i) runFrame();
        slowest = 0;
        auto* const view = world.Find(grid)->Get<Engine::VirtualGrid>();
        for (int i = 0; i < 600; ++i) {
            view->SetScrollPosition(view->ScrollPosition() + 60);
            runFrame();
        }
        state.counters["scroll_worst_ms"] = slowest;

        slowest = 0;
        player.Tap("inventory/safe/inside/search");
        for (const char* letter : {"r", "i", "b"}) {
            player.Type(letter);
            for (int i = 0; i < 30; ++i) runFrame();
        }
        state.counters["search_worst_ms"] = slowest;
        UINavigation::Instance()->GoBack("default");
        for (int i = 0; i < 60; ++i) world.RunFrame(1 / 60.f);
    }
    std::filesystem::remove_all(folder);
}
// The second time counts: the first also reads the screen's files, and the welcome of a new player comes in between.
BENCHMARK(LargeInventory)->Iterations(2)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Ostrels

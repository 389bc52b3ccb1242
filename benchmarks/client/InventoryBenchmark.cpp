/*
 * Measures screens that show very long lists: an inventory of 5,000 items, and a preset editor
 * with 1,000 accessories and 300 presets. Each benchmark signs in through SignedInMenu, swaps the
 * player's data in memory for the large set, and then opens, scrolls and leaves the screen as a
 * player would. The counters are written anew in every iteration, so the values of the last one
 * remain.
 */
#include <benchmark/benchmark.h>

#include "benchmarks/client/SignedInMenu.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "engine/ui/Toggle.h"
#include "engine/world/Inspector.h"
#include "framework/ui/widgets/GridView.h"

namespace Ostrels {
namespace {

constexpr size_t ItemCount = 5000;

// Goes round the item definitions until enough items exist, skipping two categories. Ids come from
// the running index, so they are unique but have gaps: with three definitions of which the second
// is a currency, they run 0, 2, 3, 5. At least one definition must be of another category, or the
// loop would not end.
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
    SignedInMenu menu;
    Fill(GameCore::User()->Items());
    const std::string grid = "inventory/safe/inside/items";
    Engine::Inspector player(menu.World);
    for (auto _ : state) {
        state.counters["opened_ms"] = menu.Open("node:inventory", grid);
        state.counters["scroll_worst_ms"] = menu.Scroll(grid);
        double slowest = 0;
        player.Tap("inventory/safe/inside/search");
        // Each letter narrows the search further and gets 30 frames of its own, so the counter
        // holds the worst of 90 frames.
        for (const char* letter : {"r", "i", "b"}) {
            player.Type(letter);
            slowest = std::max(slowest, menu.SlowestFrame(30, [] {}));
        }
        state.counters["search_worst_ms"] = slowest;
        // Back to where the iteration began, with 60 untimed frames for the screen to close before
        // it is opened again.
        UINavigation::Instance()->GoBack("default");
        menu.SlowestFrame(60, [] {});
    }
}
// The second time counts: the first also reads the screen's files, and the welcome of a new player comes in between.
BENCHMARK(LargeInventory)->Iterations(2)->Unit(benchmark::kMillisecond);

/// The preset editor of somebody with 1,000 accessories and 300 presets.
void ManyAccessoriesAndPresets(benchmark::State& state) {
    SignedInMenu menu;
    // A copy of the player's present items, because SetItems below is given the whole list and
    // these should stay in it.
    std::vector<UserItemPtr> items = GameCore::User()->Items().List();
    const auto& definitions = GameCore::GameData()->Accessories()->Items();
    for (size_t i = 0; i < 1000; ++i) {
        const auto item = std::make_shared<UserItem>();
        item->ItemId = definitions[i % definitions.size()]->Id();
        item->Id = "accessory" + std::to_string(i);
        items.push_back(item);
    }
    GameCore::User()->Items().SetItems(items);
    UserMonsterPresets& presets = GameCore::TrainingCenter()->Presets();
    // The player needs at least one preset for this key already, as its skills are copied into all
    // the new ones. Serialize writes them under "skillsIds", while the list read below has them
    // under "skills_ids".
    const JsonNode build = presets.GetPresetsByMonster("kilnox").front()->Serialize();
    JsonNode many(JsonNode::Kind::Array);
    // Preset 7 wears "accessory7", and so on up to 299; the other 700 accessories belong to none
    // of these presets.
    for (int i = 0; i < 300; ++i) {
        many.Append(MakeObject({{"id", "preset" + std::to_string(i)},
                                {"ostrel_key", "kilnox"},
                                {"skills_ids", *build.Find("skillsIds")},
                                {"accessories_ids", MakeArray({"accessory" + std::to_string(i)})}}));
    }
    presets.Deserialize(many);
    const UserMonsterPresetPtr edited = presets.List().front();
    GameCore::TrainingCenter()->SetSelectedPreset(edited);
    for (auto _ : state) {
        const std::string page = "preset_editor/safe/inside/right/inside/";
        state.counters["opened_ms"] = menu.Open("node:preset_editor", page + "page/page_skills/view", edited);
        menu.SlowestFrame(30, [] {});
        menu.World.Find(page + "tabs/accessories")->Get<Engine::Toggle>()->SetIsOn(true);
        state.counters["tab_worst_ms"] = menu.SlowestFrame(30, [] {});
        const std::string grid = page + "page/page_accessories/view";
        state.counters["offered"] = static_cast<double>(menu.World.Find(grid)->Get<GridView>()->CurrentItems().size());
        state.counters["scroll_worst_ms"] = menu.Scroll(grid);
        UINavigation::Instance()->GoBack("default");
        menu.SlowestFrame(60, [] {});
    }
}
BENCHMARK(ManyAccessoriesAndPresets)->Iterations(2)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Ostrels

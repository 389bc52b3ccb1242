/*
 * Measures the interface on its own: a full frame of 2,000 elements, the same frame while a row
 * appears and disappears, and a new layout after one text has changed. The screens are written as
 * template text and instantiated in a World, and one frame runs before the loop so that the first
 * layout is not measured. The frame benchmarks then draw into a list that they clear and refill
 * each time.
 */
#include <benchmark/benchmark.h>

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

/// Rows of a panel and a short text each, in columns of 50.
std::unique_ptr<World> MakeScreen(int rows) {
    static const auto fonts = std::make_shared<Fonts>();
    auto world = std::make_unique<World>();
    InstallUserInterface(*world, fonts);
    std::string columns;
    for (int row = 0; row < rows; ++row) {
        // Every 50th row opens a column and, except for the first, closes the one before. There
        // must be at least one row, as the end of the template closes a column in any case. With
        // 1,000 rows there are 20 columns, 1,900 units wide, and each needs 50 * 20 + 49 = 1,049
        // of its 1,080 units of height.
        if (row % 50 == 0) {
            columns += std::string(row ? "]}," : "") +
                       R"({"size": [95, 1080], "column": {"_spacing": 1, "_stretch": true}, "kids": [)";
        } else {
            columns += ",";
        }
        columns += R"({"size": [95, 20], "fill": "color:Raised", "kids": [{"rect": "stretch", "text": "Level )" +
                   std::to_string(row) + R"(", "Text": {"_fontSize": 18}}]})";
    }
    const auto screen = world->Assets().ParseTemplate(
        "screen", R"({"Canvas": {}, "CanvasScaler": {}, "row": {}, "kids": [)" + columns + "]}]}");
    if (!world->Instantiate(screen)) std::abort();
    world->RunFrame();
    return world;
}

/// A whole frame with 2,000 visible elements, drawn into a list; aim: below 2 ms.
void BM_FrameOf2000UiElements(benchmark::State& state) {
    const auto world = MakeScreen(1000);
    DrawList list;
    for (auto _ : state) {
        world->RunFrame();
        list.Clear();
        world->Ui->DrawScreen(list);
        list.Finish();
        benchmark::DoNotOptimize(list.Indices().data());
    }
    state.counters["triangles"] = static_cast<double>(list.Indices().size() / 3);
}
BENCHMARK(BM_FrameOf2000UiElements)->Unit(benchmark::kMillisecond);

/// The same, while something comes and goes.
void BM_FrameWithAChangingTree(benchmark::State& state) {
    const auto world = MakeScreen(1000);
    // The last row of the last column, whose panel and text come and go together.
    SceneObject& last = *world->Roots()[0]->Children().back()->Children().back();
    DrawList list;
    for (auto _ : state) {
        // Switches over in every frame, so no two frames in a row have the same tree.
        last.SetActive(!last.IsActiveSelf());
        world->RunFrame();
        list.Clear();
        world->Ui->DrawScreen(list);
        list.Finish();
    }
}
BENCHMARK(BM_FrameWithAChangingTree)->Unit(benchmark::kMillisecond);

/// A text that its column must make room for, among 200 others.
void BM_LayoutAfterTextChange(benchmark::State& state) {
    static const auto fonts = std::make_shared<Fonts>();
    World world;
    InstallUserInterface(world, fonts);
    std::string kids;
    for (int i = 0; i < 200; ++i) kids += std::string(i ? "," : "") + R"({"text": "A line of the list"})";
    SceneObject* const column = world.Instantiate(world.Assets().ParseTemplate(
        "list", R"({"Canvas": {}, "kids": [{"rect": "stretch", "column": {}, "kids": [)" + kids + "]}]}"));
    // The 101st of the 200 texts, with others before and after it in the column.
    Text& text = *column->Children()[0]->Children()[100]->Get<Text>();
    world.RunFrame();
    int number = 0;
    for (auto _ : state) {
        text.SetText("Damage dealt: " + std::to_string(++number));
        // Only the layout runs here, not a whole frame.
        world.Ui->LayOut();
    }
}
BENCHMARK(BM_LayoutAfterTextChange)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine

/*
 * Measures the filling of a draw list with panels and texts, and the laying out of a single
 * changed text, both without a World or a graphics device.
 */
#include <benchmark/benchmark.h>

#include "engine/drawing/DrawList.h"
#include "engine/text/TextLayout.h"

namespace Engine {
namespace {

// Built on first use and kept until the program ends, so no benchmark pays for it twice and every
// layout can rely on it.
const Fonts& GameFonts() {
    static const Fonts fonts;
    return fonts;
}

// A busy screen, rebuilt every frame: 2,000 visible elements, of which 1,000 are sliced panels and 1,000 short texts.
// Aim: under 2 ms.
void FrameOf2000Elements(benchmark::State& state) {
    Sprite panel = *Sprite::FromTexture("panel", std::make_shared<Texture>(Bitmap(64, 64)));
    // Leaves a middle of 24 by 24 in the 64 by 64 texture.
    panel.Edges = {20, 20, 20, 20};
    std::vector<TextLayout> labels;
    for (int i = 0; i < 1000; i++) {
        labels.emplace_back(GameFonts());
        labels.back().Set("Level " + std::to_string(i), {}, {200, 40});
    }
    DrawList list;
    for (auto _ : state) {
        list.Clear();
        list.PushClip({}, {0, 0, 1920, 1080});
        for (int i = 0; i < 1000; i++) {
            // Ten columns, with a whole-number division for the row: element 57 lies at 1330, 50.
            // Rows are 10 apart but panels 50 high, so they overlap.
            const Placement place({float(i % 10) * 190, float(i / 10) * 10});
            list.Image(place, {0, 0, 180, 50}, panel, Palette::Raised, {.Kind = ImageKind::Sliced});
            labels[size_t(i)].Draw(list, place, {0, 0});
        }
        list.Finish();
        benchmark::DoNotOptimize(list.Indices().data());
    }
    state.counters["batches"] = double(list.Batches().size());
}
BENCHMARK(FrameOf2000Elements)->Unit(benchmark::kMillisecond);

void LayoutAfterTextChange(benchmark::State& state) {
    TextLayout layout(GameFonts());
    int number = 0;
    // The number grows each time, so no text equals the one before.
    for (auto _ : state) layout.Set("Damage dealt: <b>" + std::to_string(number++) + "</b> points", {}, {400, 100});
}
BENCHMARK(LayoutAfterTextChange)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine

/*
 * Measures how long a parsed template of 201 objects takes to become a screen, and how long the
 * frame takes that removes it. Both benchmarks register two small component classes and parse the
 * same generated text once, before the loop. Each then stops the clock for the half it does not
 * measure.
 */
#include <benchmark/benchmark.h>

#include <string>

#include "engine/drawing/Color.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

// Three fields to be set from the template; the counter gives the callbacks a little work to do.
class Picture : public Component {
    ENGINE_CLASS(Picture, Component) {
        FIELD(_text);
        FIELD(_color);
        FIELD(_weight);
    }

public:
    void OnEnable() override { ++_shown; }
    void OnUpdate(float) override { ++_shown; }

private:
    std::string _text;
    Color _color;
    float _weight = 1;
    int _shown = 0;
};

// Its fields refer to other objects, so building a row includes finding them by id.
class Row : public Component {
    ENGINE_CLASS(Row, Component) {
        FIELD(_icon, Required);
        FIELD(_labels);
    }

private:
    Ref<Picture> _icon;
    std::vector<Ref<Picture>> _labels;
};

/// 50 rows with an icon and two labels: 201 objects, each field bound.
std::string ScreenText() {
    std::string kids;
    for (int i = 0; i < 50; ++i) {
        if (i) kids += ",";
        // Ids carry the row's number to stay unique in the template: row 3 refers to "#icon3",
        // "#a3" and "#b3", which the loop below gives to its kids.
        kids += R"({"name": "row", "class": "Row", "set": {"_icon": "#icon)" + std::to_string(i) +
                R"(", "_labels": ["#a)" + std::to_string(i) + R"(", "#b)" + std::to_string(i) + R"("]}, "kids": [)";
        for (const char* id : {"icon", "a", "b"}) {
            kids +=
                std::string(id == std::string("icon") ? "" : ",") + R"({"id": ")" + id + std::to_string(i) +
                R"(", "class": "Picture", "set": {"_text": "A label of usual length", "_color": "#ff8800", "_weight": 2}})";
        }
        kids += "]}";
    }
    return R"({"rect": "stretch", "kids": [)" + kids + "]}";
}

/// Opening a screen of 200 objects; aim: below 1 ms.
void BM_InstantiateScreen(benchmark::State& state) {
    World world;
    world.Classes().Add<Picture>();
    world.Classes().Add<Row>();
    const auto screen = world.Assets().ParseTemplate("screen", ScreenText());
    for (auto _ : state) {
        SceneObject* object = world.Instantiate(screen);
        // One root and 50 rows of four objects each. The count also shows that the previous screen
        // is gone.
        if (!object || world.ObjectCount() != 201) state.SkipWithError("the screen was not built");
        state.PauseTiming();
        object->Destroy();
        // Destroyed objects leave with the next frame, so it has to run before the count is
        // checked again.
        world.RunFrame();
        state.ResumeTiming();
    }
}
BENCHMARK(BM_InstantiateScreen)->Unit(benchmark::kMicrosecond);

/// Closing it again, with the frame in which that happens.
void BM_DestroyScreen(benchmark::State& state) {
    World world;
    world.Classes().Add<Picture>();
    world.Classes().Add<Row>();
    const auto screen = world.Assets().ParseTemplate("screen", ScreenText());
    for (auto _ : state) {
        state.PauseTiming();
        world.Instantiate(screen)->Destroy();
        // Building and the call to Destroy stay outside the time; only the frame that follows is
        // measured.
        state.ResumeTiming();
        world.RunFrame();
    }
}
BENCHMARK(BM_DestroyScreen)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine

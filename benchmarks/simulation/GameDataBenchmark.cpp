/*
 * Measures how long GameData takes to load a large JSON text. The text is built and the log
 * silenced once, before the timed loop.
 */
#include <benchmark/benchmark.h>

#include "simulation/data/GameData.h"

namespace Ostrels {
namespace {

// Loading a document of 5,000 items. It should stay below 50 ms.
void BM_LoadGameData(benchmark::State& state) {
    std::string text = R"({"Skills":[)";
    for (int i = 0; i < 5000; ++i) {
        // JSON allows no comma after the last item, so each item but the first brings its own.
        if (i > 0) text += ',';
        text += R"({"id":"skill_)" + std::to_string(i) +
                R"(","element":"fire","category":"damage","rarity":"a","numberOfHits":1,"target":"monster_team_other",)"
                R"("basePower":52,"critical":6,"spCost":3,"cooldown":0,"priority":0,)"
                R"("ab":[{"id":"give_burn","targets":"hit_targets","context":"is_enemy"}]})";
    }
    text += "]}";
    DataTypeClasses classes;
    classes.Initialize();
    SimKit::Log::SetSink([](SimKit::LogLevel, std::string_view) {});
    for (auto _ : state) {
        // A new object each time, so no run finds data of the one before.
        GameData data;
        benchmark::DoNotOptimize(data.Initialize(text));
    }
    SimKit::Log::SetSink(nullptr);
}
BENCHMARK(BM_LoadGameData)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Ostrels

/*
 * Measures the basic costs of the simulation kit with a toy match: one tick, one copy of a frame
 * and one checksum.
 */
#include <benchmark/benchmark.h>

#include "tests/simulation/kit/ToyMatch.h"

using namespace Toy;

static void ToyTick(benchmark::State& state) {
    Session session(MakeContext(1), {});
    for (auto _ : state) session.AdvanceTicks(1);
    state.counters["walkers"] = session.VerifiedFrame().ComponentCount<Walker>();
}
BENCHMARK(ToyTick);

// The frame of a match of two against two takes about this much.
static void CopyFrame(benchmark::State& state) {
    // Walkers are added until the frame uses at least 100,000 bytes, before any copy is timed.
    auto context = MakeContext(1);
    Frame frame(*context), copy(*context);
    while (frame.UsedBytes() < 100000) frame.Add<Walker>(frame.Create());
    for (auto _ : state) copy.CopyFrom(frame);
    state.counters["bytes"] = frame.UsedBytes();
}
BENCHMARK(CopyFrame)->Unit(benchmark::kMicrosecond);

static void Checksum(benchmark::State& state) {
    Session session(MakeContext(1), {});
    // The match runs for a while first, so that the checksum covers a frame in play.
    session.AdvanceTicks(1000);
    for (auto _ : state) benchmark::DoNotOptimize(session.VerifiedFrame().CalculateChecksum());
    state.counters["bytes"] = static_cast<double>(session.TakeSnapshot().size());
}
BENCHMARK(Checksum)->Unit(benchmark::kMicrosecond);

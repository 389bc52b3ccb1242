#include <benchmark/benchmark.h>

#include <chrono>

#include "tests/simulation/rules/SampleMatch.h"

namespace Ostrels {
namespace {

// Whole matches of two against two, from the first tick to the end. A tick should cost 1 us on average and 8 us at the
// 99th percentile, and a frame be copied in 2 us.
void BM_Match(benchmark::State& state) {
    std::vector<double> ticks;  // microseconds
    uint32_t frameBytes = 0;
    double copies = 0;
    int seed = 0;
    for (auto _ : state) {
        Session session(MakeContext(++seed), {});
        while (!IsOver(session)) {
            const auto start = std::chrono::steady_clock::now();
            session.AdvanceTicks(1);
            ticks.push_back(
                std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
        }
        frameBytes = std::max(frameBytes, session.VerifiedFrame().UsedBytes());

        const auto copy = session.Context().CreateFrame();
        copy->CopyFrom(session.VerifiedFrame());  // touches the memory
        const auto start = std::chrono::steady_clock::now();
        copy->CopyFrom(session.VerifiedFrame());
        copies += std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count();
    }
    double sum = 0;
    for (const double tick : ticks) sum += tick;
    std::sort(ticks.begin(), ticks.end());
    state.counters["tick_us"] = sum / static_cast<double>(ticks.size());
    state.counters["tick_p99_us"] = ticks[ticks.size() * 99 / 100];
    state.counters["copy_us"] = copies / static_cast<double>(state.iterations());
    state.counters["frame_bytes"] = frameBytes;
    state.counters["matches"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(BM_Match)->Unit(benchmark::kMillisecond)->Iterations(50);

}  // namespace
}  // namespace Ostrels

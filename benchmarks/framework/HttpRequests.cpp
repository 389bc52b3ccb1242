// What 1,000 calls of the game cost its main thread: the processor time of that thread in the calls and the frames that
// run meanwhile, without the waits between the frames. Milliseconds for all are microseconds for each.
#include "framework/services/http/HttpRequests.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "engine/world/Log.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "services/DevServer.h"

namespace {

using namespace Ostrels;

double ThreadSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

/// Does not wait between requests, so that the measurement ends soon.
class EagerRequests : public HttpRequests {
public:
    EagerRequests() { _startSpacing = {}; }
};

void ThousandRequests(benchmark::State& state) {
    constexpr int64_t count = 1000, together = 20;
    Engine::Log::SetEcho(false);
    Online::DevServer server(Online::DevServerOptions{});
    Engine::World world;
    ReflectionHelpers::Clear();
    RegisterCoreClasses();
    ReflectionHelpers::Register<EagerRequests, IModule>();
    Core::StaticInitialize(world);
    auto& requests = *Core::GetModule<EagerRequests>();
    Common::JsonNode body;
    body.Add("device_id", "benchmark");

    int64_t answered = 0, failed = 0;
    for (auto _ : state) {
        answered = 0;
        double spent = 0;
        for (int64_t sent = 0; answered < count;) {
            const double start = ThreadSeconds();
            for (; sent < count && sent - answered < together; ++sent) {
                const auto handle = requests.PostAsync<bool>(server.Url() + "/analytics/session", body, {}, false, 1);
                handle->ProcessResponse = [](const ResponseHandle& r) { return r.JsonMessage().Count() > 0; };
                handle->OnComplete.Add([&](auto& done) {
                    ++answered;
                    failed += done.HasError() || !done.Result;
                });
            }
            world.RunFrame();
            spent += ThreadSeconds() - start;
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
        state.SetIterationTime(spent);
    }
    if (failed > 0) state.SkipWithError("Requests failed");
}
BENCHMARK(ThousandRequests)->Unit(benchmark::kMillisecond)->UseManualTime();

}  // namespace

#include "client/state/DataInitializer.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/routines/Routines.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

constexpr double RetryPause = 5;  // seconds

}  // namespace

Engine::Task<bool> DataInitializer::Initialize(const Engine::CancellationToken* token) {
    _initialized = false;
    _tokenSource.Cancel();
    _tokenSource = {};
    Engine::TaskSource<bool> finished;
    const Engine::Task<bool> task = finished.GetTask();
    if (_disposed) {
        finished.SetResult(true);
        return task;
    }
    _initError = false;
    std::erase_if(_runs, [](const Engine::Task<>& run) { return run.IsDone(); });
    _runs.push_back(Run(token ? *token : _tokenSource.Token(), std::move(finished), ++_lastLoad));
    return task;
}

Engine::Task<> DataInitializer::Run(Engine::CancellationToken token, Engine::TaskSource<bool> finished, uint32_t load) {
    bool succeeded = false;
    try {
        const Engine::Task<> load = InternalInitialize(token);
        co_await load;
        token.ThrowIfCancelled();
        succeeded = true;
    } catch (const Engine::TaskCancelled&) {
    } catch (const std::exception& exception) {
        Logger::LogException(exception);
    }
    // One that was given up says nothing about the load in its place.
    if (load == _lastLoad) (succeeded ? _initialized : _initError) = true;
    finished.SetResult(succeeded);
}

Engine::Task<> DataInitializer::LoadUntilItWorks() {
    do {
        const Engine::Task<bool> load = Initialize();
        co_await load;
        if (!_initError || _disposed) co_return;
        const Engine::Task<> pause = Core::World()->Tasks().Delay(RetryPause);
        co_await pause;
    } while (_initError && !_disposed);
}

void DataInitializer::Dispose() {
    _disposed = true;
    _tokenSource.Cancel();
}

void DataInitializer::InvokeActionOnMainThread(std::function<void()> action) {
    if (CoreRoutine* routines = Core::Routines()) {
        routines->LateUpdate().Add(std::move(action), 0, "unscaled", {}, false);
    }
}

}  // namespace Ostrels

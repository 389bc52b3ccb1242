#include "client/state/DataInitializer.h"

#include "framework/core/modules/Core.h"
#include "framework/core/routines/Routines.h"
#include "framework/services/Logger.h"

namespace Ostrels {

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
    _runs.push_back(Run(token ? *token : _tokenSource.Token(), std::move(finished)));
    return task;
}

Engine::Task<> DataInitializer::Run(Engine::CancellationToken token, Engine::TaskSource<bool> finished) {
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
    (succeeded ? _initialized : _initError) = true;
    finished.SetResult(succeeded);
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

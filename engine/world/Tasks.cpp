#include "engine/world/Tasks.h"

#include <string>

#include "engine/world/Log.h"

namespace Engine {

Tasks::~Tasks() {
    CancelAll();
    for (Worker& worker : _workers) worker.Thread.join();
}

void Tasks::Start(Task<> task) {
    const std::coroutine_handle<> handle = task._handle;
    _running.push_back(std::move(task));
    handle.resume();
}

void Tasks::Resume() {
    for (const Waiting& waiting : std::exchange(_waiting, {})) {
        if (waiting.IsReady && !*waiting.IsReady) {
            _waiting.push_back(waiting);
        } else {
            waiting.Handle.resume();
        }
    }
    DropEnded();
}

void Tasks::DropEnded() {
    std::vector<Task<>> ended;
    for (size_t i = 0; i < _running.size();) {
        if (!_running[i]._handle.done()) {
            ++i;
            continue;
        }
        ended.push_back(std::move(_running[i]));
        _running.erase(_running.begin() + static_cast<std::ptrdiff_t>(i));
    }
    for (Task<>& task : ended) Guarded([&task] { task.await_resume(); }, [] { return std::string("task"); });
    std::erase_if(_workers, [](Worker& worker) {
        if (!*worker.IsDone) return false;
        worker.Thread.join();
        return true;
    });
}

void Tasks::CancelAll() {
    _waiting.clear();
    _running.clear();
}

std::shared_ptr<std::atomic<bool>> Tasks::RunOnThread(std::function<void()> work) {
    auto isDone = std::make_shared<std::atomic<bool>>(false);
    _workers.push_back({std::thread([work = std::move(work), isDone]() mutable {
                            work();
                            work = nullptr;
                            *isDone = true;
                        }),
                        isDone});
    return isDone;
}

}  // namespace Engine

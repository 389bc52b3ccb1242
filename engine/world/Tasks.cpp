/*
 * Resumes suspended coroutines by moving their waiters between linked lists. Finishing a task runs
 * none of its waiters; it moves them to the ready list, which Tasks::Resume empties once the
 * waiters for the frame have joined it. Background threads touch no list: they set a flag that the
 * main thread polls.
 */
#include "engine/world/Tasks.h"

#include <string>

#include "engine/world/FrameClock.h"
#include "engine/world/Log.h"

namespace Engine {

namespace TaskParts {

namespace {

/// Those whose wait is over. One list serves all worlds, since a source may be finished from anywhere.
WaiterList& Ready() {
    // Never deleted, so a task that ends during static destruction still finds it.
    static auto* ready = new WaiterList;
    return *ready;
}

}  // namespace

void Waiter::Unlink() {
    _previous->_next = _next;
    _next->_previous = _previous;
    // Pointing at itself makes a second Unlink harmless, as when the destructor follows TakeFirst.
    _previous = _next = this;
}

void WaiterList::Append(Waiter& waiter) {
    waiter._previous = _end._previous;
    waiter._next = &_end;
    _end._previous->_next = &waiter;
    _end._previous = &waiter;
}

void WaiterList::AppendAll(WaiterList& others) {
    while (Waiter* waiter = others.TakeFirst()) Append(*waiter);
}

Waiter* WaiterList::TakeFirst() {
    Waiter* const first = _end._next;
    if (first == &_end) return nullptr;
    first->Unlink();
    return first;
}

State::~State() {
    // Frame is emptied before the destroy, so ~PromiseBase sees no handle and does not call Finish
    // on a dying state.
    if (const auto frame = std::exchange(Frame, {})) frame.destroy();
    if (Error && !WasErrorSeen) {
        Guarded(
            [this] {
                try {
                    std::rethrow_exception(Error);
                } catch (const TaskCancelled&) {
                }
            },
            [] { return std::string("task"); });
    }
}

void State::Finish(std::exception_ptr error) {
    // A promise calls this while its frame is already going; without the handle, ~State cannot
    // destroy that frame again.
    Frame = {};
    Error = std::move(error);
    IsDone = true;
    Ready().AppendAll(Waiters);
}

void State::Resume() {
    // The work may drop the last task that keeps it; its frame must last until it waits again.
    const auto keep = shared_from_this();
    Frame.resume();
}

}  // namespace TaskParts

Tasks::~Tasks() {
    CancelAll();
    for (Worker& worker : _workers) worker.Thread.join();
}

void Tasks::Resume() {
    TaskParts::WaiterList& ready = TaskParts::Ready();
    // Moved over before the loop: a coroutine that awaits NextFrame again lands in the emptied
    // list and waits for the next call, while waiters of a task finished in the loop still run in
    // this one.
    ready.AppendAll(_nextFrame);
    while (TaskParts::Waiter* waiter = ready.TakeFirst()) waiter->Owner->Resume();

    std::erase_if(_started, [](const Task<>& task) { return task.IsDone(); });
    std::erase_if(_workers, [](Worker& worker) {
        if (!*worker.IsDone) return false;
        worker.Thread.join();
        return true;
    });
}

std::shared_ptr<std::atomic<bool>> Tasks::RunOnThread(std::function<void()> work) {
    auto isDone = std::make_shared<std::atomic<bool>>(false);
    _workers.push_back({std::thread([work = std::move(work), isDone]() mutable {
                            work();
                            // Lets go of the captures on this thread before anybody can see the
                            // flag.
                            work = nullptr;
                            *isDone = true;
                        }),
                        isDone});
    return isDone;
}

Task<> Tasks::Delay(double seconds, CancellationToken token) {
    const double end = _clock.RealTime() + seconds;
    do {
        co_await NextFrame();
        token.ThrowIfCancelled();
    } while (_clock.RealTime() < end);
}

Task<> Tasks::WhenAll(std::vector<AnyTask> tasks) {
    for (const AnyTask& task : tasks) {
        while (!task.IsDone()) co_await NextFrame();
    }
    // Only one error can come out. If tasks 1 and 3 failed, 1 is thrown, and this mark keeps
    // ~State from reporting 3.
    for (const AnyTask& task : tasks) task._state->WasErrorSeen = true;
    for (const AnyTask& task : tasks) {
        if (task._state->Error) std::rethrow_exception(task._state->Error);
    }
}

Task<size_t> Tasks::WhenAny(std::vector<AnyTask> tasks) {
    // Looks before it waits, so a finished task is found without losing a frame; of several, the
    // lowest index wins.
    for (;; co_await NextFrame()) {
        for (size_t i = 0; i < tasks.size(); ++i) {
            if (tasks[i].IsDone()) co_return i;
        }
    }
}

}  // namespace Engine

// Work of the main thread that waits for something without holding up the frame, written as coroutines:
//
//     Engine::Task<std::string> Intro::Load(Engine::Tasks& tasks) {
//         co_await tasks.NextFrame();
//         co_return co_await tasks.InBackground([] { return ReadBigFile(); });
//     }
//     _loading = Load(world.Tasks());     // lasts as long as this object
//     world.Tasks().Start(Play());        // lasts until it ends
//
// Awaited work resumes between the updates and the late updates of a frame, and nowhere else.
#pragma once
#include <atomic>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <thread>
#include <type_traits>
#include <utility>
#include <vector>

namespace Engine {

class FrameClock;

/// Ends a task that was told to stop; nobody logs it.
class TaskCancelled : public std::exception {
public:
    const char* what() const noexcept override { return "The task was cancelled"; }
};

/// Asked by the work that may be told to stop. A default one is never cancelled.
class CancellationToken {
public:
    bool IsCancelled() const { return _cancelled && *_cancelled; }
    void ThrowIfCancelled() const {
        if (IsCancelled()) throw TaskCancelled();
    }

private:
    friend class CancellationSource;
    std::shared_ptr<const bool> _cancelled;
};

class CancellationSource {
public:
    void Cancel() { *_cancelled = true; }
    CancellationToken Token() const {
        CancellationToken token;
        token._cancelled = _cancelled;
        return token;
    }

private:
    std::shared_ptr<bool> _cancelled = std::make_shared<bool>(false);
};

namespace TaskParts {

class State;

/// A suspended coroutine in the one list that will resume it. Lives in the coroutine's frame and leaves with it.
class Waiter {
public:
    Waiter() = default;
    ~Waiter() { Unlink(); }
    Waiter(const Waiter&) = delete;
    Waiter& operator=(const Waiter&) = delete;

    void Unlink();

private:
    friend class WaiterList;
    Waiter* _previous = this;
    Waiter* _next = this;

public:
    State* Owner = nullptr;
};

class WaiterList {
public:
    WaiterList() = default;
    /// Whoever still waits here is never resumed.
    ~WaiterList() {
        while (TakeFirst()) {
        }
    }
    void Append(Waiter& waiter);
    void AppendAll(WaiterList& others);
    Waiter* TakeFirst();

private:
    Waiter _end;
};

/// What a task and everybody who waits for it share.
class State : public std::enable_shared_from_this<State> {
public:
    virtual ~State();
    void Finish(std::exception_ptr error = {});
    void Resume();

    std::coroutine_handle<> Frame;  // none for a TaskSource and after the end
    WaiterList Waiters;
    std::exception_ptr Error;
    bool IsDone = false;
    bool WasErrorSeen = false;
};

template <class T>
class ValueState : public State {
public:
    std::optional<T> Value;
};
template <>
class ValueState<void> : public State {};

template <class T>
class Promise;

}  // namespace TaskParts

/// The end of some work, whatever it yields.
class AnyTask {
public:
    AnyTask() = default;
    bool IsValid() const { return _state != nullptr; }
    bool IsDone() const { return _state && _state->IsDone; }
    bool HasFailed() const { return IsDone() && _state->Error; }

protected:
    friend class Tasks;
    explicit AnyTask(std::shared_ptr<TaskParts::State> state) : _state(std::move(state)) {}
    std::shared_ptr<TaskParts::State> _state;
};

/// Work that runs until it first waits when it is called, and goes on between the update and the late update of a later
/// frame. It lasts as long as somebody keeps a Task for it: keep it in the object that it uses, and both go together.
/// An exception comes out where the task is awaited; one that nobody awaited is logged. Main thread only.
template <class T = void>
class [[nodiscard]] Task : public AnyTask {
public:
    using promise_type = TaskParts::Promise<T>;

    Task() = default;

    /// What the finished work yielded; throws what it threw.
    T Result() const {
        _state->WasErrorSeen = true;
        if (_state->Error) std::rethrow_exception(_state->Error);
        if constexpr (!std::is_void_v<T>) return *static_cast<TaskParts::ValueState<T>&>(*_state).Value;
    }

    struct Awaiter {
        Task Awaited;
        TaskParts::Waiter Waiting;

        bool await_ready() const { return Awaited.IsDone(); }
        template <class P>
        void await_suspend(std::coroutine_handle<P> waiting) {
            Waiting.Owner = waiting.promise().Shared;
            Awaited._state->Waiters.Append(Waiting);
        }
        T await_resume() const { return Awaited.Result(); }
    };
    Awaiter operator co_await() const { return {*this, {}}; }

private:
    friend class TaskParts::Promise<T>;
    template <class>
    friend class TaskSource;
    explicit Task(std::shared_ptr<TaskParts::ValueState<T>> state) : AnyTask(std::move(state)) {}
};

/// A task that somebody else finishes, once. Dropped unfinished, it ends as cancelled.
template <class T = void>
class TaskSource {
public:
    TaskSource() : _state(std::make_shared<TaskParts::ValueState<T>>()) {}
    TaskSource(TaskSource&&) = default;
    TaskSource& operator=(TaskSource&&) = default;
    ~TaskSource() {
        if (!_state || _state->IsDone) return;
        _state->WasErrorSeen = true;
        _state->Finish(std::make_exception_ptr(TaskCancelled()));
    }

    Task<T> GetTask() const { return Task<T>(_state); }
    void SetResult() requires std::is_void_v<T> { _state->Finish(); }
    template <class Value>
    requires(!std::is_void_v<T>) void SetResult(Value&& value) {
        _state->Value.emplace(std::forward<Value>(value));
        _state->Finish();
    }

    void SetException(std::exception_ptr error) { _state->Finish(std::move(error)); }

private:
    std::shared_ptr<TaskParts::ValueState<T>> _state;
};

/// The waiting work of a world.
class Tasks {
public:
    explicit Tasks(const FrameClock& clock) : _clock(clock) {}
    ~Tasks();

    /// Keeps a task until it ends.
    void Start(Task<> task) { _started.push_back(std::move(task)); }

    /// Resumes in the next frame.
    auto NextFrame() { return FrameAwaiter{*this, {}}; }
    /// Resumes after so many seconds of real time; throws TaskCancelled as soon as the token is cancelled.
    Task<> Delay(double seconds, CancellationToken token = {});
    /// Ends when all have; throws the first failure in the order given.
    Task<> WhenAll(std::vector<AnyTask> tasks);
    /// Ends when one has, also by failure, and yields its index.
    Task<size_t> WhenAny(std::vector<AnyTask> tasks);
    /// Runs a function on another thread and yields its result. The function must own all that it touches: the task may
    /// be gone before it ends.
    template <class Function>
    Task<std::invoke_result_t<Function>> InBackground(Function function);

    /// Resumes what waited for this frame and what has become ready. The world calls it.
    void Resume();
    /// Drops the started tasks where they wait. The world calls it before its objects go.
    void CancelAll() { _started.clear(); }

private:
    struct FrameAwaiter {
        Tasks& Owner;
        TaskParts::Waiter Waiting;

        bool await_ready() const { return false; }
        template <class P>
        void await_suspend(std::coroutine_handle<P> waiting) {
            Waiting.Owner = waiting.promise().Shared;
            Owner._nextFrame.Append(Waiting);
        }
        void await_resume() const {}
    };
    struct Worker {
        std::thread Thread;
        std::shared_ptr<std::atomic<bool>> IsDone;
    };

    std::shared_ptr<std::atomic<bool>> RunOnThread(std::function<void()> work);

    const FrameClock& _clock;
    TaskParts::WaiterList _nextFrame;
    std::vector<Task<>> _started;
    std::vector<Worker> _workers;
};

namespace TaskParts {

class PromiseBase {
public:
    State* Shared = nullptr;

    std::suspend_never initial_suspend() const { return {}; }
    std::suspend_never final_suspend() const noexcept { return {}; }
    void unhandled_exception() { _error = std::current_exception(); }

protected:
    ~PromiseBase() {
        // Also runs when the frame is thrown away half-way; then nobody is left to be told.
        if (Shared->Frame) Shared->Finish(_error);
    }
    std::exception_ptr _error;
};

template <class T>
class Promise : public PromiseBase {
public:
    Task<T> get_return_object() {
        auto state = std::make_shared<ValueState<T>>();
        Shared = state.get();
        Shared->Frame = std::coroutine_handle<Promise>::from_promise(*this);
        return Task<T>(std::move(state));
    }
    template <class Value>
    void return_value(Value&& value) {
        static_cast<ValueState<T>*>(Shared)->Value.emplace(std::forward<Value>(value));
    }
};

template <>
class Promise<void> : public PromiseBase {
public:
    Task<void> get_return_object() {
        auto state = std::make_shared<ValueState<void>>();
        Shared = state.get();
        Shared->Frame = std::coroutine_handle<Promise>::from_promise(*this);
        return Task<void>(std::move(state));
    }
    void return_void() {}
};

}  // namespace TaskParts

template <class Function>
Task<std::invoke_result_t<Function>> Tasks::InBackground(Function function) {
    using Result = std::invoke_result_t<Function>;
    struct Shared {
        Function Work;
        std::conditional_t<std::is_void_v<Result>, bool, std::optional<Result>> Value{};
        std::exception_ptr Error;
    };
    const auto shared = std::make_shared<Shared>(Shared{std::move(function), {}, nullptr});
    const auto isDone = RunOnThread([shared] {
        try {
            if constexpr (std::is_void_v<Result>) {
                shared->Work();
            } else {
                shared->Value = shared->Work();
            }
        } catch (...) {
            shared->Error = std::current_exception();
        }
    });
    while (!*isDone) co_await NextFrame();
    if (shared->Error) std::rethrow_exception(shared->Error);
    if constexpr (!std::is_void_v<Result>) co_return std::move(*shared->Value);
}

}  // namespace Engine

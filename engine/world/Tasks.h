// Asynchronous functions of the main thread, written as coroutines:
//
//     Engine::Task<> Intro::Play(Engine::Tasks& tasks) {
//         co_await tasks.NextFrame();
//         std::string text = co_await tasks.InBackground([] { return ReadBigFile(); });
//         ...
//     }
//     world.Tasks().Start(Play(world.Tasks()));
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

namespace Detail {

template <class T>
struct TaskResult {
    std::optional<T> Value;
    void return_value(T value) { Value = std::move(value); }
    T Take() { return std::move(*Value); }
};
template <>
struct TaskResult<void> {
    void return_void() {}
    void Take() {}
};

}  // namespace Detail

/// Begins when it is awaited or given to Tasks::Start. An exception goes on to whoever awaits it.
template <class T = void>
class [[nodiscard]] Task {
public:
    struct promise_type : Detail::TaskResult<T> {
        std::coroutine_handle<> Waiting;
        std::exception_ptr Error;

        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        auto final_suspend() noexcept {
            struct Continue {
                bool await_ready() noexcept { return false; }
                std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> ended) noexcept {
                    const std::coroutine_handle<> waiting = ended.promise().Waiting;
                    return waiting ? waiting : std::noop_coroutine();
                }
                void await_resume() noexcept {}
            };
            return Continue{};
        }
        void unhandled_exception() { Error = std::current_exception(); }
    };

    Task(Task&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    ~Task() {
        if (_handle) _handle.destroy();
    }

    bool await_ready() const { return _handle.done(); }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> waiting) {
        _handle.promise().Waiting = waiting;
        return _handle;
    }
    T await_resume() {
        if (_handle.promise().Error) std::rethrow_exception(_handle.promise().Error);
        return _handle.promise().Take();
    }

private:
    friend class Tasks;
    explicit Task(std::coroutine_handle<promise_type> handle) : _handle(handle) {}
    std::coroutine_handle<promise_type> _handle;
};

class Tasks {
public:
    ~Tasks();

    /// Runs a task up to its first wait, and the rest in later frames. What escapes from it is logged.
    void Start(Task<> task);

    /// Resumes in the next frame.
    auto NextFrame() {
        struct Wait {
            Tasks& Owner;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<> waiting) { Owner._waiting.push_back({waiting, nullptr}); }
            void await_resume() {}
        };
        return Wait{*this};
    }
    /// Runs a function on another thread and resumes with its result in a frame of the main thread. The function must
    /// own all that it touches: the task that waits may be gone before it ends.
    template <class Function>
    auto InBackground(Function function) -> Task<std::invoke_result_t<Function>> {
        using Result = std::invoke_result_t<Function>;
        struct Shared {
            Function Work;
            std::conditional_t<std::is_void_v<Result>, bool, std::optional<Result>> Value{};
            std::exception_ptr Error;
        };
        const auto shared = std::make_shared<Shared>(Shared{std::move(function), {}, nullptr});
        const std::shared_ptr<std::atomic<bool>> isReady = RunOnThread([shared] {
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
        struct Wait {
            Tasks& Owner;
            std::shared_ptr<std::atomic<bool>> IsReady;
            bool await_ready() { return false; }
            void await_suspend(std::coroutine_handle<> waiting) { Owner._waiting.push_back({waiting, IsReady}); }
            void await_resume() {}
        };
        co_await Wait{*this, isReady};
        if (shared->Error) std::rethrow_exception(shared->Error);
        if constexpr (!std::is_void_v<Result>) co_return std::move(*shared->Value);
    }

    /// Resumes what waited for this frame and what has become ready. The world calls it.
    void Resume();
    /// Drops every task where it waits. The world calls it before its objects go.
    void CancelAll();

private:
    struct Waiting {
        std::coroutine_handle<> Handle;
        std::shared_ptr<std::atomic<bool>> IsReady;  // null: waits for the frame alone
    };
    struct Worker {
        std::thread Thread;
        std::shared_ptr<std::atomic<bool>> IsDone;
    };
    std::shared_ptr<std::atomic<bool>> RunOnThread(std::function<void()> work);
    void DropEnded();

    std::vector<Waiting> _waiting;
    std::vector<Task<>> _running;
    std::vector<Worker> _workers;
};

}  // namespace Engine

// Work that spreads over several frames, written as a coroutine:
//
//     Enumerator FadeOut() {
//         while (_alpha > 0) {
//             _alpha -= Core::Time()->DeltaTime();
//             co_yield NextStep;                       // go on in the next frame
//         }
//         co_yield RoutinesUtils::Wait(1);             // run another one to its end first
//     }
//
// Hand it to ContextObjectUtils::AddRoutine, which ends it together with its owner. Take parameters by value: the
// caller's variables are gone by the second step.
#pragma once
#include <algorithm>
#include <coroutine>
#include <exception>
#include <memory>
#include <utility>
#include <vector>

namespace Ostrels {

struct NextStepTag {};
inline constexpr NextStepTag NextStep;

class ParallelCoroutines;

/// A shared handle: copies step the same coroutine. The empty one has ended.
class Enumerator {
public:
    struct promise_type;

    Enumerator() = default;

    /// Runs to the next yield; false when the end was reached. Passes on what the coroutine throws.
    bool MoveNext();
    /// What the last yield asked to run, side by side, before the next step.
    const std::vector<Enumerator>& Current() const;

    friend bool operator==(const Enumerator&, const Enumerator&) = default;
    explicit operator bool() const { return _frame != nullptr; }

private:
    using Handle = std::coroutine_handle<promise_type>;
    explicit Enumerator(Handle handle);

    std::shared_ptr<void> _frame;
};

struct Enumerator::promise_type {
    std::vector<Enumerator> Nested;
    std::exception_ptr Failure;

    Enumerator get_return_object() { return Enumerator(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { Failure = std::current_exception(); }

    std::suspend_always yield_value(NextStepTag) { return {}; }
    std::suspend_always yield_value(Enumerator nested) {
        Nested = {std::move(nested)};
        return {};
    }
    std::suspend_always yield_value(const ParallelCoroutines& group);
};

/// Yield it to run several enumerators side by side; the yielding one goes on when all have ended.
class ParallelCoroutines {
public:
    void AddCoroutine(Enumerator enumerator) {
        if (std::find(_enumerators.begin(), _enumerators.end(), enumerator) == _enumerators.end()) {
            _enumerators.push_back(std::move(enumerator));
        }
    }
    void RemoveCoroutine(const Enumerator& enumerator) { std::erase(_enumerators, enumerator); }
    void Clear() { _enumerators.clear(); }
    size_t Count() const { return _enumerators.size(); }
    const std::vector<Enumerator>& Enumerators() const { return _enumerators; }

private:
    std::vector<Enumerator> _enumerators;
};

inline std::suspend_always Enumerator::promise_type::yield_value(const ParallelCoroutines& group) {
    Nested = group.Enumerators();
    return {};
}

inline Enumerator::Enumerator(Handle handle)
    : _frame(handle.address(), [](void* frame) { Handle::from_address(frame).destroy(); }) {}

inline bool Enumerator::MoveNext() {
    if (!_frame) return false;
    const Enumerator keepAlive = *this;  // the step may drop the last other handle
    const Handle handle = Handle::from_address(_frame.get());
    if (handle.done()) return false;
    handle.promise().Nested.clear();
    handle.resume();
    if (handle.promise().Failure) std::rethrow_exception(std::exchange(handle.promise().Failure, nullptr));
    return !handle.done();
}

inline const std::vector<Enumerator>& Enumerator::Current() const {
    return Handle::from_address(_frame.get()).promise().Nested;
}

}  // namespace Ostrels

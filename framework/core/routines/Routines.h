// Code that runs later or over several frames. Most callers schedule it through ContextObjectUtils::AddRoutine.
#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/world/Event.h"
#include "engine/world/Object.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/UpdatableGroup.h"
#include "framework/core/objects/UpdateMode.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/core/values/OrderedStructDict.h"

namespace Ostrels {

class Routines;
class Routine;

/// Names a routine. It may outlive the routine and its list; the empty one names nothing.
class RoutineRef {
public:
    uint64_t Id = 0;
    Engine::Ref<Ostrels::Routines> Routines;
    /// Raised when the routine is killed through this very value.
    Engine::Event<const Routine&> OnKill;

    /// The routine takes no further step.
    void Kill();
    bool IsRunning() const;
    void Update(int32_t frame) const;
    void AddToGroup(const WorkGroup& group) const;

    bool operator==(const RoutineRef& other) const { return Id == other.Id && Routines == other.Routines; }
    struct Hash {
        size_t operator()(const RoutineRef& reference) const { return std::hash<uint64_t>()(reference.Id) + 391; }
    };
};

/// What a routine does: a callback, an enumerator, or a callback that gives one (which may then use what it captured).
class RoutineWork {
public:
    RoutineWork(Enumerator enumerator) : Steps(std::move(enumerator)) {}
    template <std::invocable Callback>
    RoutineWork(Callback callback) {
        if constexpr (std::is_same_v<std::invoke_result_t<Callback&>, Enumerator>) {
            const auto kept = std::make_shared<Callback>(std::move(callback));
            Steps = (*kept)();
            Captures = kept;
        } else {
            Action = std::move(callback);
        }
    }

    std::function<void()> Action;
    Enumerator Steps;
    std::shared_ptr<void> Captures;
};

class Routine {
public:
    enum class Type { Action = 0, Enum = 1 };

    /// Seconds still to wait before the work starts.
    float Delay = 0;
    uint64_t Id = 0;

    /// One step, at most once for each value of the list's counter. False when the routine has ended.
    bool Update(UpdateMode mode, int32_t frame);
    /// Ends this routine and those that it waits for.
    void Kill() const;
    bool WasKilled() const { return !_shared || _shared->WasKilled; }
    Type ActionType() const { return _shared && _shared->Work.Action ? Type::Action : Type::Enum; }
    const std::string& Context() const { return _shared->Context; }
    const WorkGroup& Group() const { return _shared->Group; }

private:
    friend class Routines;

    // Shared by all copies of the record, so that a kill during the routine's own step is not lost and a step copies
    // nothing big.
    struct Shared {
        RoutineWork Work;
        std::string Context;
        WorkGroup Group;
        Routines* List;
        bool WasKilled = false;
        std::vector<RoutineRef> Nested;
    };

    float GetDeltaTime(UpdateMode mode) const;
    bool StepEnumerator(int32_t frame);

    std::shared_ptr<Shared> _shared;
    int32_t _lastFrameCount = 0;
};

/// The routines of one phase, stepped in the order in which they were added.
class Routines : public SharedIdUpdatable, public Engine::Object {
public:
    /// The first step comes inside the call when `executeImmediately` is set or this list's phase is running. The
    /// routine ends together with a context object that is its group.
    RoutineRef Add(RoutineWork work, float delay, std::string context, WorkGroup group, bool executeImmediately);

    /// One pass over all routines.
    void Update();
    /// One step of a single routine.
    void Update(uint64_t id, int32_t frame);
    bool IsRunning(uint64_t id) const;
    void Clear() override { _routines.Clear(); }
    size_t Count() const { return _routines.Count(); }

private:
    friend class RoutineRef;

    OrderedStructDict<uint64_t, Routine> _routines;
    int32_t _frame = 0;
};

/// The module that steps the four lists. It runs during start-up too.
class CoreRoutine : public IModule, public UpdatableGroup<Routines, RoutineRef, RoutineRef::Hash> {
public:
    CoreRoutine();
    void OnCreate() override {}
    void Dispose() override { Clear(); }
    bool CanUpdateWhileCoreInitialize() override { return true; }
    void ModuleUpdate(float) override { Update().Update(); }
    void ModuleFixedUpdate(float) override { FixedUpdate().Update(); }
    void ModuleLateUpdate(float) override { LateUpdate().Update(); }
    void ModuleEndOfFrameUpdate(float) override { EndOfFrameUpdate().Update(); }

private:
    Engine::Subscription _endListener;
};

}  // namespace Ostrels

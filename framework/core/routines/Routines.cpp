/*
 * Steps scheduled work once in a pass of its phase and clears away what has ended. AddRoutine
 * picks the list, Routines::Add stores the routine there unless its first step already ended it,
 * and a pass calls Routine::Update, which uses up the delay before it runs the callback or resumes
 * the coroutine. Copies of a routine share one state: a kill only marks that state, and the record
 * leaves the list at the end of a pass.
 */
#include "framework/core/routines/Routines.h"

#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"

namespace Ostrels {

void RoutineRef::Kill() {
    if (!IsRunning()) return;
    const Routine routine = Routines->_routines.GetValue(Id);
    // Listeners run before the mark is set, so the routine still counts as running for them.
    OnKill.Raise(routine);
    routine.Kill();
}

bool RoutineRef::IsRunning() const {
    return Routines && Routines->IsRunning(Id);
}

void RoutineRef::Update(int32_t frame) const {
    if (Routines) Routines->Update(Id, frame);
}

void RoutineRef::AddToGroup(const WorkGroup& group) const {
    if (CoreRoutine* routines = Core::Routines()) routines->AddReferenceToGroup(group, *this);
}

float Routine::GetDeltaTime(UpdateMode mode) const {
    const MonoObjects* objects = Core::MonoObjects();
    const Ostrels::Context* context = objects ? objects->TryGetContext(_shared->Context) : nullptr;
    if (!context) return Core::Time()->DeltaTime();
    return mode == UpdateMode::FixedUpdate ? context->GetFixedDeltaTime() : context->GetDeltaTime();
}

bool Routine::Update(UpdateMode mode, int32_t frame) {
    if (WasKilled()) return false;
    // A nested routine can be reached twice in a pass, through the one that waits for it and
    // through the list. The second call takes no step but reports that it goes on.
    if (frame == _lastFrameCount) return true;
    _lastFrameCount = frame;
    // The step that uses up the delay does not start the work: 0.05 seconds at 0.02 a step wait
    // for three steps, and the fourth works.
    if (Delay > 0) {
        Delay -= GetDeltaTime(mode);
        return true;
    }
    // Stays false after a callback, which thus runs once, and after an exception, which thus ends
    // the routine.
    bool goesOn = false;
    Guarded([&] {
        if (_shared->Work.Action) {
            _shared->Work.Action();
        } else {
            goesOn = StepEnumerator(frame);
        }
    });
    return goesOn && !WasKilled();
}

bool Routine::StepEnumerator(int32_t frame) {
    std::vector<RoutineRef>& nested = _shared->Nested;
    // Walks a copy, because a nested step may kill this routine and so empty the list. When the
    // last nested one ends, this routine goes on in the same call.
    for (const RoutineRef& routine : std::vector(nested)) routine.Update(frame);
    if (WasKilled()) return false;
    std::erase_if(nested, [](const RoutineRef& routine) { return !routine.IsRunning(); });
    if (!nested.empty()) return true;

    if (!_shared->Work.Steps.MoveNext()) return false;
    for (const Enumerator& enumerator : std::vector(_shared->Work.Steps.Current())) {
        if (WasKilled()) return false;
        // Nested routines inherit context and group, so they keep the same time and end with the
        // same owner. Their first step may run inside Add and kill this routine, hence the check
        // before each.
        nested.push_back(_shared->List->Add(enumerator, 0, _shared->Context, _shared->Group, true));
    }
    return true;
}

void Routine::Kill() const {
    if (!_shared) return;
    _shared->WasKilled = true;
    // The list is emptied before the nested ones are killed, so a kill that comes back here finds
    // nothing left to do.
    std::vector<RoutineRef> nested = std::exchange(_shared->Nested, {});
    for (size_t i = nested.size(); i-- > 0;) nested[i].Kill();
}

RoutineRef Routines::Add(RoutineWork work, float delay, std::string context, WorkGroup group, bool executeImmediately) {
    Routine routine;
    routine.Delay = delay;
    routine.Id = GetId();
    routine._shared = std::make_shared<Routine::Shared>(
        Routine::Shared{std::move(work), std::move(context), std::move(group), this, false, {}});
    RoutineRef reference{routine.Id, Engine::Ref<Routines>(this), {}};

    if ((executeImmediately || Core::CurrentUpdateMode() == UpdateMode) && !routine.Update(UpdateMode, _frame)) {
        routine.Kill();
        return reference;
    }
    _routines.Add(routine.Id, routine);
    CoreRoutine* routines = Core::Routines();
    // Other groups are not recorded here, as their end is not announced; AddToGroup can still do
    // it.
    if (routine.Group().IsContextObject() && routines) routines->AddReferenceToGroup(routine.Group(), reference);
    return reference;
}

void Routines::Update() {
    _routines.Iterate([this](Routine& routine) {
        if (!routine.Update(UpdateMode, _frame)) routine.Kill();
    });
    std::vector<uint64_t> ended;
    // Removal waits until the walk is over, and also catches routines killed from outside since
    // the last pass.
    _routines.RemoveElements([&](const Routine& routine) {
        if (routine.WasKilled()) ended.push_back(routine.Id);
        return routine.WasKilled();
    });
    if (CoreRoutine* routines = Core::Routines()) {
        for (const uint64_t id : ended) routines->RemoveReferenceFromGroup({id, Engine::Ref<Routines>(this), {}});
    }
    // Raised last, so that a routine which took its first step inside Add during this pass is not
    // stepped again by it.
    _frame++;
}

void Routines::Update(uint64_t id, int32_t frame) {
    _routines.Update(id, [&](Routine& routine) {
        if (!routine.Update(UpdateMode, frame)) routine.Kill();
    });
}

bool Routines::IsRunning(uint64_t id) const {
    return _routines.Contains(id) && !_routines.GetValue(id).WasKilled();
}

CoreRoutine::CoreRoutine() {
    // Creates the four lists, which must exist before anything asks for one.
    Init();
    _endListener =
        IContextObject::OnEnd().Subscribe([this](const IContextObject& ended) { KillReferencesFromGroup(&ended); });
}

std::string ContextObjectUtils::GetContextId(const IContextObject* object) {
    const MonoObjects* objects = Core::MonoObjects();
    return objects ? objects->GetContextId(object) : Context::DefaultContextId;
}

float ContextObjectUtils::GetDeltaTime(const IContextObject* object) {
    const MonoObjects* objects = Core::MonoObjects();
    const Context* context = objects ? objects->TryGetContext(GetContextId(object)) : nullptr;
    return context ? context->GetDeltaTime() : Core::Time()->DeltaTime();
}

RoutineRef ContextObjectUtils::AddRoutine(const std::string& context, float delay, RoutineWork work, UpdateMode mode,
                                          WorkGroup group) {
    CoreRoutine* routines = Core::Routines();
    if (!routines) return {};
    // Moves the work and the group out, so it may be called only once.
    const auto add = [&](Routines& list, bool executeImmediately) {
        return list.Add(std::move(work), delay, context.empty() ? Context::DefaultContextId : context, std::move(group),
                        executeImmediately);
    };
    switch (mode) {
        case UpdateMode::Any:
            // Any has no list of its own: it shares that of Update but asks for the first step at
            // once.
            return add(routines->Update(), true);
        case UpdateMode::Update:
            return add(routines->Update(), false);
        case UpdateMode::FixedUpdate:
            return add(routines->FixedUpdate(), false);
        case UpdateMode::LateUpdate:
            return add(routines->LateUpdate(), false);
        case UpdateMode::EndOfFrameUpdate:
            return add(routines->EndOfFrameUpdate(), false);
    }
    return {};
}

// Time is taken off before each yield: 1 second at 0.4 a frame yields three times and ends on the
// fourth step. Zero or less ends without yielding.
Enumerator RoutinesUtils::Wait(float seconds) {
    while (seconds > 0) {
        seconds -= Core::Time()->DeltaTime();
        co_yield NextStep;
    }
}

// The object's context is looked up at each step, so the wait follows that context's time.
Enumerator RoutinesUtils::Wait(const IContextObject* object, float seconds) {
    while (seconds > 0) {
        seconds -= ContextObjectUtils::GetDeltaTime(object);
        co_yield NextStep;
    }
}

}  // namespace Ostrels

#pragma once
#include <string>

#include "framework/core/objects/ContextObjects.h"
#include "framework/core/objects/UpdateMode.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// Scheduling for objects that live in a context.
namespace ContextObjectUtils {

std::string GetContextId(const IContextObject* object);
/// Seconds of this frame in the object's context.
float GetDeltaTime(const IContextObject* object);

/// Runs work after `delay` seconds of the context's time. With UpdateMode::Any its first step comes inside this call,
/// else in the given phase. An empty context means "default". Without a framework nothing is scheduled and the result
/// is empty.
RoutineRef AddRoutine(const std::string& context, float delay, RoutineWork work, UpdateMode mode, WorkGroup group);
inline RoutineRef AddRoutine(const std::string& context, float delay, RoutineWork work, UpdateMode mode) {
    return AddRoutine(context, delay, std::move(work), mode, context);
}

/// In the context of the provider, when it has one, and as part of its work: a component that is destroyed ends it.
template <class T>
requires std::is_polymorphic_v<T> RoutineRef AddRoutine(T* provider, float delay, RoutineWork work, UpdateMode mode) {
    const auto* object = dynamic_cast<const IContextObject*>(provider);
    return AddRoutine(object ? GetContextId(object) : "default", delay, std::move(work), mode, WorkGroup(provider));
}

}  // namespace ContextObjectUtils

namespace RoutinesUtils {

/// Yield it to wait that many seconds of game time, or of the object's context.
Enumerator Wait(float seconds);
Enumerator Wait(const IContextObject* object, float seconds);

}  // namespace RoutinesUtils

}  // namespace Ostrels

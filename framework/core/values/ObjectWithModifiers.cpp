/*
 * Adds up a list of modifiers over a base value on request, and moves the gradual ones step by
 * step until they arrive or vanish. A change over time marks its modifier as pending and registers
 * the object for updates; MonoUpdate does the stepping and takes the object out again once an
 * update starts with nothing pending. Changes to the list or to a modifier's value end in Notify,
 * whose listeners may call back and alter the list, so no pointer into _modifiers may be used
 * after it.
 */
#include "framework/core/values/ObjectWithModifiers.h"

#include <cmath>

#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/core/values/IntUtils.h"

namespace Ostrels {
namespace {

/// Towards zero, and never beyond it.
float StepDown(float value, float fullAmount, float part) {
    // Works on sizes and puts the sign back: -3 with a full amount of -4 and a part of 0.25
    // becomes -2.
    return std::copysign(std::max(std::abs(value) - std::abs(fullAmount * part), 0.0f), value);
}

/// Towards the target, on its side of zero.
float StepUp(float value, float target, float part) {
    // The step is a share of the target, not of the distance left: from 1 to 4 over 2 seconds
    // moves 2 a second and arrives after 1.5.
    return std::copysign(std::min(std::abs(value) + std::abs(target * part), std::abs(target)), target);
}

glm::vec2 StepDown(glm::vec2 value, glm::vec2 fullAmount, float part) {
    return {StepDown(value.x, fullAmount.x, part), StepDown(value.y, fullAmount.y, part)};
}

glm::vec2 StepUp(glm::vec2 value, glm::vec2 target, float part) {
    return {StepUp(value.x, target.x, part), StepUp(value.y, target.y, part)};
}

}  // namespace

void ModifierReference::Remove() const {
    if (ObjectModifiers) ObjectModifiers->RemoveModifier(*this);
}

void ModifierReference::RemoveOverTime(float time) const {
    if (ObjectModifiers) ObjectModifiers->RemoveModifierOverTime(*this, time);
}

template <class T>
T ObjectWithModifiers<T>::CurrentValue() const {
    // Only the total is clamped, the modifiers keep their full amounts. Base 10 with an additive 5
    // and multipliers 0.5 and 0.2 gives 22; under a maximum of 20 that shows 20, and taking the 5
    // away gives 17.
    T value = _baseValue;
    for (const Modifier& modifier : _modifiers) {
        if (modifier.Type == ModifierType::Additive) value += modifier.Value;
        if (modifier.Type == ModifierType::Multiplier) value += _baseValue * modifier.Value;
    }
    return ClampValue(value);
}

template <class T>
ModifierReference ObjectWithModifiers<T>::AddModifier(T amount, ModifierType type) {
    return Store(amount, amount, type, Change::None, 0);
}

template <class T>
ModifierReference ObjectWithModifiers<T>::AddModifierOverTime(T initialAmount, T targetAmount, ModifierType type,
                                                              float time) {
    const ModifierReference reference = Store(initialAmount, targetAmount, type, Change::Adding, time);
    Register();
    return reference;
}

template <class T>
ModifierReference ObjectWithModifiers<T>::Store(T value, T fullAmount, ModifierType type, Change change, float time) {
    const int32_t frame = Core::Time() ? Core::Time()->Frame() : 0;
    // The id is drawn without exclusions. References compare by id, frame and object together, so
    // an id drawn again in another frame still names a different modifier.
    const ModifierReference reference{IntUtils::GetRandomId(), frame, this};
    _modifiers.push_back({reference, type, value, fullAmount, change, time});
    Notify();
    return reference;
}

template <class T>
void ObjectWithModifiers<T>::RemoveModifier(const ModifierReference& reference) {
    std::erase_if(_modifiers, [&](const Modifier& modifier) { return modifier.Reference == reference; });
    Notify();
}

template <class T>
void ObjectWithModifiers<T>::RemoveModifierOverTime(const ModifierReference& reference, float time) {
    Modifier* modifier = Find(reference);
    // A modifier that is still growing may be turned round here; it shrinks from the value reached
    // so far. At 1 of a full 4, a removal over 2 seconds is done after 0.5.
    if (!modifier || modifier->Pending == Change::Removing) return;
    modifier->Pending = Change::Removing;
    modifier->Time = time;
    Register();
}

template <class T>
void ObjectWithModifiers<T>::RemoveAllModifiers() {
    _modifiers.clear();
    Notify();
}

template <class T>
void ObjectWithModifiers<T>::RemoveAllModifiersOverTime(float time) {
    // The loop can run over the list itself because the call only marks entries and neither adds
    // nor erases any.
    for (const Modifier& modifier : _modifiers) RemoveModifierOverTime(modifier.Reference, time);
}

template <class T>
void ObjectWithModifiers<T>::MonoUpdate(float deltaTime) {
    // Taken before the steps, so the object leaves the updates one update after its last change.
    // An idle update notifies nobody, so no listener can have started a change that Clean would
    // then cut off.
    const bool wasIdle = !HasPending();
    // Holds copies of the references, removals first, because a listener told by Notify or
    // RemoveModifier may add or erase modifiers and so move the elements.
    std::vector<ModifierReference> pending;
    for (const Change change : {Change::Removing, Change::Adding}) {
        for (const Modifier& modifier : _modifiers) {
            if (modifier.Pending == change) pending.push_back(modifier.Reference);
        }
    }
    for (const ModifierReference& reference : pending) {
        // Looked up anew each time: an earlier listener may have removed this modifier.
        Modifier* modifier = Find(reference);
        if (!modifier || modifier->Pending == Change::None) continue;
        const float part = modifier->Time > 0 ? deltaTime / modifier->Time : 1;
        if (modifier->Pending == Change::Removing) {
            // With no time left the value is set to zero outright, since an initial amount larger
            // than the target would leave a remainder after one full step.
            modifier->Value = modifier->Time > 0 ? StepDown(modifier->Value, modifier->FullAmount, part) : T(0);
            // For a vec2 both components must have reached zero before the modifier goes.
            if (modifier->Value == T(0)) {
                RemoveModifier(reference);
                continue;
            }
        } else {
            modifier->Value = StepUp(modifier->Value, modifier->FullAmount, part);
            // StepUp caps at the target exactly, so this comparison of floats is sure to be met in
            // the end when time advances.
            if (modifier->Value == modifier->FullAmount) modifier->Pending = Change::None;
        }
        Notify();
    }
    if (wasIdle) Clean();
}

template <class T>
void ObjectWithModifiers<T>::Clean() {
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

template <class T>
typename ObjectWithModifiers<T>::Modifier* ObjectWithModifiers<T>::Find(const ModifierReference& reference) {
    const auto found = std::find_if(_modifiers.begin(), _modifiers.end(),
                                    [&](const Modifier& modifier) { return modifier.Reference == reference; });
    return found == _modifiers.end() ? nullptr : &*found;
}

template <class T>
bool ObjectWithModifiers<T>::HasPending() const {
    return std::any_of(_modifiers.begin(), _modifiers.end(),
                       [](const Modifier& modifier) { return modifier.Pending != Change::None; });
}

template <class T>
void ObjectWithModifiers<T>::Notify() {
    const T value = CurrentValue();
    OnObjectModified.Raise(value);
    OnObjectModifiedWithContext.Raise(value, ContextObject.Get());
}

template <class T>
void ObjectWithModifiers<T>::Register() {
    if (MonoObjects* objects = Core::MonoObjects()) objects->AddObject(*this);
}

// The member bodies are visible only here, so another T needs its own instantiation beside these
// and an extern declaration in the header.
template class ObjectWithModifiers<float>;
template class ObjectWithModifiers<glm::vec2>;

}  // namespace Ostrels

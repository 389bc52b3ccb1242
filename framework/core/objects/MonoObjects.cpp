/*
 * Takes objects from registration through creation and updates to removal. AddObject only queues;
 * each update phase first creates and starts what is queued, then calls the updatables of that
 * phase with the delta of their context. Objects are known by address, so whatever is remembered
 * of one must go when it leaves, or a later object at the same address would inherit it. Hooks and
 * listeners may remove objects, which is why membership is checked again after calling them.
 */
#include "framework/core/objects/MonoObjects.h"

#include <stdexcept>

#include "engine/world/SceneObject.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

MonoObjects::MonoObjects() {
    // GetContext falls back to this one through at(), which would throw std::out_of_range if it
    // were removed.
    AddContext<DefaultContext>(Context::DefaultContextId);
    AddContext<UnscaleContext>(Context::UnscaledContextId);
    AddContext<VFXContext>(Context::VfxContextId);
    AddContext<AnimationContext>(Context::AnimationContextId);
    _endListener = IContextObject::OnEnd().Subscribe([this](const IContextObject& ended) { Forget(ended); });
}

bool MonoObjects::AddObject(IContextObject& object) {
    if (ObjectIsValid(object) || !_delayedObjects.Add(&object)) return false;
    // A component that outlived a soft restart still carries the flag; without the reset its next
    // MonoDestroy would be skipped.
    if (auto* mono = dynamic_cast<IMonoObject*>(&object)) mono->_destroyed = false;
    SetInitialContext(object);
    return true;
}

void MonoObjects::SetInitialContext(IContextObject& object) {
    if (_objectsContext.contains(&object)) return;
    std::string contextId = object.GetInitialContextId();
    _objectsContext.emplace(&object, contextId.empty() ? Context::DefaultContextId : std::move(contextId));
}

bool MonoObjects::RemoveObject(IContextObject& object) {
    const auto created = _objects.find(&object);
    const bool wasCreated = created != _objects.end();
    if (wasCreated) {
        // Taken before the event, since a listener may erase the entry and so invalidate the
        // iterator.
        IMonoObject* const mono = created->second.Mono;
        Guarded([&] { OnRemoveObject.Raise(object); });
        Destroy(mono);
    }
    // Last, so that listeners and MonoDestroy can still ask for the object's context.
    Forget(object);
    return wasCreated;
}

// Also runs from the destructor of IContextObject, when the derived parts are gone and
// dynamic_cast no longer finds them. Hence it uses only the address and the interface pointers
// that Create stored.
void MonoObjects::Forget(const IContextObject& object) {
    if (const auto created = _objects.find(&object); created != _objects.end()) {
        _monoUpdatables.Remove(created->second.Update);
        _monoLateUpdatables.Remove(created->second.LateUpdate);
        _monoFixedUpdatables.Remove(created->second.FixedUpdate);
        _monoEndOfFrameUpdatables.Remove(created->second.EndOfFrameUpdate);
        _objects.erase(created);
    }
    _objectsContext.erase(&object);
    _delayedObjects.Remove(const_cast<IContextObject*>(&object));
    _disabledObjects.erase(&object);
}

void MonoObjects::Destroy(IMonoObject* object) {
    // The flag is set before the call, so a MonoDestroy that leads back here does not run twice.
    if (object && !std::exchange(object->_destroyed, true)) {
        Guarded([&] { object->MonoDestroy(); });
    }
}

void MonoObjects::ProcessCreatedObjects() {
    if (!Core::Initialized()) return;
    // Two passes keep the promised order: with A and B queued, both get MonoAwake and MonoOnEnable
    // before A gets MonoStart. Created objects stay queued until the second pass.
    _delayedObjects.ForEach([this](IContextObject* object) {
        if (_delayedObjects.Contains(object)) Create(object);
    });
    _delayedObjects.ForEach([this](IContextObject* object) {
        const auto created = _objects.find(object);
        // Either removed meanwhile or queued too late for the first pass; the latter waits for the
        // next phase.
        if (created == _objects.end()) return;
        // Before MonoStart, which may remove the object and must not be called a second time.
        _delayedObjects.Remove(object);
        if (created->second.Mono) created->second.Mono->MonoStart();
    });
}

void MonoObjects::Create(IContextObject* object) {
    // A local copy, which stays valid when a hook erases the entry. The running number lets
    // Dispose restore the order of creation, which the unordered map does not keep.
    const Created created{object,
                          _createdCount++,
                          dynamic_cast<IMonoObject*>(object),
                          dynamic_cast<IUpdate*>(object),
                          dynamic_cast<ILateUpdate*>(object),
                          dynamic_cast<IFixedUpdate*>(object),
                          dynamic_cast<IEndOfFrameUpdate*>(object)};
    // Entered everywhere before the hooks run, so that a hook that removes the object finds
    // everything to undo.
    _objects.emplace(object, created);
    if (created.Update) _monoUpdatables.Add(created.Update);
    if (created.LateUpdate) _monoLateUpdatables.Add(created.LateUpdate);
    if (created.FixedUpdate) _monoFixedUpdatables.Add(created.FixedUpdate);
    if (created.EndOfFrameUpdate) _monoEndOfFrameUpdatables.Add(created.EndOfFrameUpdate);
    // Each of these may remove the object.
    if (created.Mono) {
        Guarded([&] {
            created.Mono->MonoAwake();
            if (!_objects.contains(object)) return;
            // One that is switched off waits for its OnEnable.
            const auto* component = dynamic_cast<const Engine::Component*>(created.Mono);
            if (component && !component->IsActiveAndEnabled()) {
                DisableObject(*object);
            } else {
                created.Mono->MonoOnEnable();
            }
        });
    }
    // Listeners hear of the object after its MonoAwake but before its MonoStart.
    if (_objects.contains(object)) OnAddObject.Raise(*object);
}

// The delta comes from each object's context, so the module functions ignore the one they are
// given.
template <class Interface>
void MonoObjects::Run(UpdatableHash<Interface*>& updatables, void (Interface::*update)(float), bool fixedStep) {
    ProcessCreatedObjects();
    updatables.ForEach([&](Interface* updatable) {
        // An earlier callback of this pass may have removed it; then it must not be touched any more.
        if (!updatables.Contains(updatable) || IsDisabled(*updatable)) return;
        // Looked up for every call, so a change of context counts from the object's next update.
        const Context& context = GetContext(*updatable);
        (updatable->*update)(fixedStep ? context.GetFixedDeltaTime() : context.GetDeltaTime());
    });
}

void MonoObjects::ModuleUpdate(float) {
    Run(_monoUpdatables, &IUpdate::MonoUpdate, false);
}
void MonoObjects::ModuleFixedUpdate(float) {
    Run(_monoFixedUpdatables, &IFixedUpdate::MonoFixedUpdate, true);
}
void MonoObjects::ModuleLateUpdate(float) {
    Run(_monoLateUpdatables, &ILateUpdate::MonoLateUpdate, false);
}
void MonoObjects::ModuleEndOfFrameUpdate(float) {
    Run(_monoEndOfFrameUpdatables, &IEndOfFrameUpdate::MonoEndOfFrameUpdate, false);
}

void MonoObjects::AddContext(const std::string& contextId, std::unique_ptr<Context> context) {
    if (!_contexts.emplace(contextId, std::move(context)).second) {
        throw std::invalid_argument("A context with the id \"" + contextId + "\" exists already");
    }
}

void MonoObjects::SetContext(IContextObject& object, const std::string& contextId) {
    const auto known = _objectsContext.find(&object);
    const std::string last = known == _objectsContext.end() ? Context::DefaultContextId : known->second;
    // The object is told before the entry changes, so GetContextId still gives the old id inside
    // this hook. The new id is not checked; with an unknown one GetContext uses "default".
    object.OnChangeContext(last, contextId);
    _objectsContext[&object] = contextId;
}

void MonoObjects::SetContext(Engine::SceneObject& root, const std::string& contextId) {
    for (IContextObject* object : root.GetAllInChildren<IContextObject>()) SetContext(*object, contextId);
}

Context& MonoObjects::GetContext(const IContextObject& object) const {
    // Throws std::out_of_range for an unknown object; FindContext asks first.
    Context* context = TryGetContext(_objectsContext.at(&object));
    return context ? *context : *_contexts.at(Context::DefaultContextId);
}

Context* MonoObjects::TryGetContext(const std::string& contextId) const {
    const auto found = _contexts.find(contextId);
    return found == _contexts.end() ? nullptr : found->second.get();
}

Context* MonoObjects::TryGetContext(const IContextObject* object) const {
    // Unlike GetContext, gives null when the object's context has been removed.
    return object ? TryGetContext(GetContextId(object)) : nullptr;
}

Context* MonoObjects::FindContext(const IContextObject& object) const {
    return _objectsContext.contains(&object) ? &GetContext(object) : nullptr;
}

std::string MonoObjects::GetContextId(const IContextObject* object) const {
    if (!object || Core::IsDisposing()) return Context::DefaultContextId;
    const auto known = _objectsContext.find(object);
    if (known != _objectsContext.end()) return known->second;
    const auto* mono = dynamic_cast<const MonoObject*>(object);
    // Only an active MonoObject is reported; others get "default" silently.
    if (mono && mono->Owner().IsActiveSelf()) {
        Logger::LogError("No context found for object " + mono->Describe(), mono);
    }
    return Context::DefaultContextId;
}

void MonoObjects::Dispose() {
    // Works on a copy, since listeners and MonoDestroy may erase entries during the loop. The
    // oldest object goes first, and the check by address skips those removed by then.
    std::vector<Created> all;
    for (const auto& [object, created] : _objects) all.push_back(created);
    std::sort(all.begin(), all.end(), [](const Created& a, const Created& b) { return a.Order < b.Order; });
    for (const Created& created : all) {
        if (!_objects.contains(created.Object)) continue;
        Guarded([&] { OnRemoveObject.Raise(*created.Object); });
        Destroy(created.Mono);
    }
    // Queued objects are dropped here without MonoDestroy; a component among them gets it from
    // InternalDestroy.
    _objects.clear();
    _objectsContext.clear();
    _delayedObjects.Clear();
    _monoUpdatables.Clear();
    _monoLateUpdatables.Clear();
    _monoFixedUpdatables.Clear();
    _monoEndOfFrameUpdatables.Clear();
    _disabledObjects.clear();
}

}  // namespace Ostrels

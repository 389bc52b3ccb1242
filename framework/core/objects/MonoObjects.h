#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/objects/UpdatableCollections.h"

namespace Engine {
class SceneObject;
}

namespace Ostrels {

/// Creates the registered objects once start-up has finished and calls their updates with the delta of their context.
/// Objects that are not components register and leave by themselves. Main thread only.
class MonoObjects : public IModule {
public:
    MonoObjects();

    /// Raised when an object has been created, and when a created one is about to leave.
    Engine::Event<IContextObject&> OnAddObject;
    Engine::Event<IContextObject&> OnRemoveObject;

    /// Queues the object for creation; false when it is known already.
    bool AddObject(IContextObject& object);
    /// Returns whether the object was created, not merely queued.
    bool RemoveObject(IContextObject& object);
    /// Calls MonoDestroy unless that has happened.
    static void Destroy(IMonoObject* object);
    /// Whether the object has been created.
    bool ObjectIsValid(const IContextObject& object) const { return _objects.contains(&object); }
    void SetInitialContext(IContextObject& object);

    /// A disabled object keeps its place and gets no updates.
    void DisableObject(const IContextObject& object) { _disabledObjects.insert(&object); }
    void EnableObject(const IContextObject& object) { _disabledObjects.erase(&object); }
    bool IsDisabled(const IContextObject& object) const { return _disabledObjects.contains(&object); }

    /// Throws std::invalid_argument when the id is taken.
    template <class T>
    void AddContext(const std::string& contextId) {
        AddContext(contextId, std::make_unique<T>());
    }
    /// Objects in a removed context follow "default".
    void RemoveContext(const std::string& contextId) { _contexts.erase(contextId); }
    /// May be called before the object is added and then decides the context that it starts in.
    void SetContext(IContextObject& object, const std::string& contextId);
    /// For every component of the object and its active descendants.
    void SetContext(Engine::SceneObject& root, const std::string& contextId);
    /// The context of a known object.
    Context& GetContext(const IContextObject& object) const;
    /// Null when there is none with that id.
    Context* TryGetContext(const std::string& contextId) const;
    Context* TryGetContext(const IContextObject* object) const;
    /// Null for an unknown object, which may be gone already.
    Context* FindContext(const IContextObject& object) const;
    /// "default" for null and for an unknown object.
    std::string GetContextId(const IContextObject* object) const;

    void OnCreate() override {}
    void Dispose() override;
    bool DisposeFirst() override { return true; }
    void ModuleUpdate(float deltaTime) override;
    void ModuleFixedUpdate(float deltaTime) override;
    void ModuleLateUpdate(float deltaTime) override;
    void ModuleEndOfFrameUpdate(float deltaTime) override;

private:
    void AddContext(const std::string& contextId, std::unique_ptr<Context> context);
    void ProcessCreatedObjects();
    template <class Interface>
    void Run(UpdatableHash<Interface*>& updatables, void (Interface::*update)(float), bool fixedStep);

    /// A created object as what it implements; null where it does not.
    struct Created {
        IContextObject* Object;
        uint64_t Order;
        IMonoObject* Mono;
        IUpdate* Update;
        ILateUpdate* LateUpdate;
        IFixedUpdate* FixedUpdate;
        IEndOfFrameUpdate* EndOfFrameUpdate;
    };

    void Create(IContextObject* object);
    /// Drops all that is known of it without calling it.
    void Forget(const IContextObject& object);

    std::unordered_map<const IContextObject*, Created> _objects;
    uint64_t _createdCount = 0;
    UpdatableHash<IContextObject*> _delayedObjects;
    UpdatableHash<IUpdate*> _monoUpdatables;
    UpdatableHash<ILateUpdate*> _monoLateUpdatables;
    UpdatableHash<IFixedUpdate*> _monoFixedUpdatables;
    UpdatableHash<IEndOfFrameUpdate*> _monoEndOfFrameUpdatables;
    std::unordered_map<std::string, std::unique_ptr<Context>> _contexts;
    std::unordered_map<const IContextObject*, std::string> _objectsContext;
    std::unordered_set<const IContextObject*> _disabledObjects;
    Engine::Subscription _endListener;  // last, so that it ends first
};

}  // namespace Ostrels

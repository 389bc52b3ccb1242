#pragma once
#include <cstdint>
#include <typeindex>
#include <vector>

namespace Ostrels {

/// Names a class; write ModuleType(typeid(T)).
using ModuleType = std::type_index;

/// A service of the application: one object of its class, made at start-up, driven by the main loop and found by others
/// through that exact class. An exception that leaves one of these functions is logged and the other modules go on.
class IModule {
public:
    virtual ~IModule() = default;

    /// Once, after all modules of the start have been constructed, highest priority first.
    virtual void OnCreate() = 0;
    virtual void Dispose() = 0;
    /// Once, when no module is loading any more.
    virtual void OnCoreReady() {}
    /// While true, the module gets OnModuleLoading in place of the updates, and start-up waits for it.
    virtual bool IsModuleLoading() { return false; }
    virtual void ModuleUpdate(float /*deltaTime*/) {}
    virtual void ModuleFixedUpdate(float /*deltaTime*/) {}
    virtual void ModuleLateUpdate(float /*deltaTime*/) {}
    virtual void ModuleEndOfFrameUpdate(float /*deltaTime*/) {}
    /// Twice a frame during start-up and once later, with the same delta.
    virtual void OnModuleLoading(float /*deltaTime*/) {}
    /// Place in the order of modules; higher comes first.
    virtual int32_t GetPriority() { return 0; }
    /// Once, when every module of GetDependencies exists and has finished loading. After an exception it comes again.
    virtual void OnDependenciesReady() {}
    /// Asked once, when the module is registered.
    virtual std::vector<ModuleType> GetDependencies() { return {}; }
    /// Whether it gets updates already during start-up.
    virtual bool CanUpdateWhileCoreInitialize() { return false; }
    virtual bool DisposeFirst() { return false; }
    virtual bool DisposeLast() { return false; }
    /// Whether a loaded scene must wait for this module to finish loading before it is shown.
    virtual bool BlockSceneActivationOnLoading() { return false; }
    /// The module is about to load and to wait for its dependencies once more.
    virtual void OnReAdd() {}
};

/// Marks a module that its own code registers; start-up does not make one.
class IManualModule {
public:
    virtual ~IManualModule() = default;
};

}  // namespace Ostrels

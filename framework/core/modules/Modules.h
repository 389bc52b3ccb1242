#pragma once
#include <functional>
#include <memory>
#include <typeinfo>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// The registry of modules. Main thread only; modules may add and remove modules, themselves included, at any time.
class Modules {
public:
    Modules() = default;
    ~Modules();
    Modules(const Modules&) = delete;
    Modules& operator=(const Modules&) = delete;

    /// Constructs and registers every class registered with ReflectionHelpers as an IModule, except manual ones.
    void CreateInitialModules();
    /// Gives every module its OnCreate, in the order of priority.
    void InitializeInitialModules();

    /// Registers a module; its OnCreate follows at once unless it is delayed. A second module of the same class is
    /// refused. The first form keeps the module alive, the second leaves that to the caller, who removes it in time.
    void AddModule(std::unique_ptr<IModule> module, bool delayCreation);
    void AddModule(IModule& module, bool delayCreation);
    /// Lets a registered module load and wait for its dependencies once more.
    void ReAddModule(IModule& module);
    /// Disposes a module and takes it out; an unknown one is left alone.
    void RemoveModule(IModule& module);
    void RemoveModule(ModuleType type);

    /// The module of exactly the class T, or null.
    template <class T>
    T* GetModule() const {
        const auto found = _byType.find(typeid(T));
        return found == _byType.end() ? nullptr : static_cast<T*>(found->second.MostDerived);
    }
    template <class T>
    bool TryGetModule(T*& module) const {
        module = GetModule<T>();
        return module != nullptr;
    }

    /// Asks the loading modules whether they are done; true when none is left.
    bool Initialize(float deltaTime);
    void Update(float deltaTime);
    void FixedUpdate(float deltaTime);
    void LateUpdate(float deltaTime);
    void EndOfFrameUpdate(float deltaTime);
    void OnCoreReady();
    void Dispose();

    /// By descending priority; equal ones in the order in which they were added.
    const std::vector<IModule*>& ModulesList() const { return _list; }
    const std::vector<IModule*>& LoadingModules() const { return _loading; }

private:
    struct Entry {
        IModule* Module;
        void* MostDerived;
        std::unique_ptr<IModule> Owned;  // empty for a module that lives elsewhere
    };
    struct Waiting {
        IModule* Module;
        std::vector<ModuleType> Dependencies;
        bool WasMissed = false;  // the log has named what it waits for in vain
    };

    bool Register(IModule& module, std::unique_ptr<IModule> owned);
    IModule* Find(ModuleType type) const;
    bool IsRegistered(const IModule* module) const;
    void Sort();
    void CheckLoadingModules(float deltaTime);
    void CheckDependencies();
    /// Calls the action for all that are registered now and still are when their turn comes.
    void ForEach(const std::function<void(IModule&)>& action);
    void ForEachUpdated(void (IModule::*update)(float), float deltaTime);
    /// Frees it once no walk can meet it any more.
    void Forget(IModule& module);

    std::vector<IModule*> _list;
    std::unordered_map<ModuleType, Entry> _byType;
    std::vector<IModule*> _loading;
    std::vector<Waiting> _waiting;
    std::vector<std::unique_ptr<IModule>> _removed;
    int _walks = 0;
    bool _isDisposed = false;
};

}  // namespace Ostrels

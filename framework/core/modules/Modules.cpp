/*
 * Registers modules by their exact class and drives them through loading, dependencies, updates
 * and disposal. Register puts a module into the sorted list, the type map, the loading list and
 * the waiting list; CheckLoadingModules and CheckDependencies take it off the last two as it
 * becomes ready. Callbacks may change these lists, so walks run over copies and check that a
 * module is still registered before they call it. CreateInitialModules has to come before
 * InitializeInitialModules, which calls the delayed OnCreate functions.
 */
#include "framework/core/modules/Modules.h"

#include "engine/world/Field.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/services/Logger.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {
namespace {

std::string NameOf(const IModule& module) {
    return Engine::ReadableTypeName(typeid(module));
}

}  // namespace

Modules::~Modules() {
    Dispose();
}

void Modules::CreateInitialModules() {
    const ReflectionHelpers::ClassPair ignored[] = {{"interface", typeid(IManualModule)}};
    ReflectionHelpers::FindClassOfType(
        typeid(IModule),
        [this](const ReflectionHelpers::Class& found) {
            // Skips a class that is already present, which would otherwise be constructed just to
            // be refused with an error.
            if (Find(found.Type)) return;
            Guarded([&] { AddModule(ReflectionHelpers::Instantiate<IModule>(found), true); });
        },
        ignored);
}

void Modules::InitializeInitialModules() {
    std::string names;
    ForEach([&](IModule& module) {
        module.OnCreate();
        names += NameOf(module) + "\n";
        // Looked up anew for each module, since an OnCreate can add or remove modules. If OnCreate
        // throws, this line is skipped and the module is not put on the loading screen.
        if (auto* loadingScreen = GetModule<LoadingScreenManager>()) loadingScreen->AddLoadingObject(&module);
    });
    Logger::Log("Initialized modules \n: " + names);
}

void Modules::AddModule(std::unique_ptr<IModule> module, bool delayCreation) {
    // Taken before the move empties the pointer. If Register refuses, the new object is freed, and
    // the && keeps this reference from being used.
    IModule& added = *module;
    if (Register(added, std::move(module)) && !delayCreation) added.OnCreate();
}

void Modules::AddModule(IModule& module, bool delayCreation) {
    if (Register(module, nullptr) && !delayCreation) module.OnCreate();
}

bool Modules::Register(IModule& module, std::unique_ptr<IModule> owned) {
    if (_isDisposed) return false;
    const ModuleType type = typeid(module);
    if (Find(type)) {
        Logger::LogError("Can't add module, a module with the same type: " + NameOf(module) + " already exists");
        return false;
    }
    std::vector<ModuleType> dependencies = module.GetDependencies();
    // The IModule part need not lie at the start of the object, for instance when it comes from a
    // second base. GetModule casts from void*, so it needs the address of the whole object, and
    // the exact type as key makes that cast valid.
    _byType.emplace(type, Entry{&module, dynamic_cast<void*>(&module), std::move(owned)});
    _list.push_back(&module);
    Sort();
    _loading.push_back(&module);
    _waiting.push_back({&module, std::move(dependencies)});
    return true;
}

void Modules::ReAddModule(IModule& module) {
    if (!Find(typeid(module))) {
        Logger::LogError("Can't re add module, the module is not present on modules");
        return;
    }
    module.OnReAdd();
    if (std::find(_loading.begin(), _loading.end(), &module) == _loading.end()) _loading.push_back(&module);
    // Both checks keep a module from being listed twice. One that still waits keeps its old
    // dependency list; otherwise GetDependencies is asked again.
    if (std::none_of(_waiting.begin(), _waiting.end(), [&](const Waiting& entry) { return entry.Module == &module; })) {
        _waiting.push_back({&module, module.GetDependencies()});
    }
}

void Modules::RemoveModule(IModule& module) {
    if (_isDisposed || !IsRegistered(&module)) return;
    if (auto* loadingScreen = GetModule<LoadingScreenManager>()) loadingScreen->RemoveLoadingObject(&module, 0);
    // Guarded, so that a module whose Dispose throws is still taken out by the next line.
    Guarded([&] { module.Dispose(); });
    Forget(module);
}

void Modules::RemoveModule(ModuleType type) {
    if (IModule* module = Find(type)) RemoveModule(*module);
}

void Modules::Forget(IModule& module) {
    std::erase(_list, &module);
    std::erase(_loading, &module);
    std::erase_if(_waiting, [&](const Waiting& entry) { return entry.Module == &module; });
    // The module must be registered, because the entry found here is used unchecked.
    const auto entry = _byType.find(typeid(module));
    // Its own function may be running, so it is freed later.
    if (entry->second.Owned) _removed.push_back(std::move(entry->second.Owned));
    _byType.erase(entry);
}

IModule* Modules::Find(ModuleType type) const {
    const auto found = _byType.find(type);
    return found == _byType.end() ? nullptr : found->second.Module;
}

bool Modules::IsRegistered(const IModule* module) const {
    return std::find(_list.begin(), _list.end(), module) != _list.end();
}

void Modules::Sort() {
    // A stable sort keeps equal priorities in the order they were added: with 5, 0 in the list, a
    // new 0 goes last and a new 5 goes between them.
    std::stable_sort(_list.begin(), _list.end(),
                     [](IModule* a, IModule* b) { return a->GetPriority() > b->GetPriority(); });
}

bool Modules::Initialize(float deltaTime) {
    CheckLoadingModules(deltaTime);
    return _loading.empty();
}

void Modules::CheckLoadingModules(float deltaTime) {
    // A reversed copy, so the module added last is asked first and the callbacks are free to
    // change _loading.
    const std::vector<IModule*> loading(_loading.rbegin(), _loading.rend());
    for (IModule* module : loading) {
        if (!IsRegistered(module)) continue;
        Guarded([&] {
            if (module->IsModuleLoading()) {
                module->OnModuleLoading(deltaTime);
                return;
            }
            // Reached once the module reports that it is done. An exception before this line
            // leaves it on the list, to be asked again in the next pass.
            std::erase(_loading, module);
            if (auto* loadingScreen = GetModule<LoadingScreenManager>()) loadingScreen->RemoveLoadingObject(module, 0);
        });
    }
    CheckDependencies();
}

void Modules::CheckDependencies() {
    const auto isReady = [this](ModuleType type) {
        IModule* module = Find(type);
        // Stays false for a missing dependency and for one that throws when asked.
        bool isReady = false;
        Guarded([&] { isReady = module && !module->IsModuleLoading(); });
        return isReady;
    };
    // Collected first, because OnDependenciesReady may change _waiting while it would be walked.
    // The waiting module's own loading state is not looked at: PreloadShaders, for one, loads
    // until this very call starts its work.
    std::vector<IModule*> ready;
    for (Waiting& entry : _waiting) {
        for (const ModuleType type : entry.Dependencies) {
            // Warns once for each waiting entry: if two dependencies are missing, the first is
            // named, the flag is set and the second is passed over, as are later passes.
            if (Find(type) || std::exchange(entry.WasMissed, true)) continue;
            Logger::LogWarning(NameOf(*entry.Module) + " waits for " + Engine::ReadableTypeName(type) +
                               ", which is not registered");
        }
        if (std::all_of(entry.Dependencies.begin(), entry.Dependencies.end(), isReady)) ready.push_back(entry.Module);
    }

    std::string names;
    for (IModule* module : ready) {
        if (!IsRegistered(module)) continue;
        // Read before the call, since the module may remove itself there and one owned elsewhere
        // may then be gone.
        const std::string name = NameOf(*module);
        // On an exception the entry stays in _waiting, so the call is repeated in the next pass.
        if (!Guarded([&] { module->OnDependenciesReady(); })) continue;
        names += name + "\n";
        std::erase_if(_waiting, [&](const Waiting& entry) { return entry.Module == module; });
    }
    if (!names.empty()) Logger::Log("Modules dependencies ready \n: " + names);
}

void Modules::ForEach(const std::function<void(IModule&)>& action) {
    // Modules removed earlier are freed only when no outer walk is under way, since that walk may
    // be inside one of their functions.
    if (_walks == 0) _removed.clear();
    _walks++;
    // Modules added during the walk are not in this copy and have their first turn in the next
    // one.
    const std::vector<IModule*> all = _list;
    for (IModule* module : all) {
        if (IsRegistered(module)) Guarded([&] { action(*module); });
    }
    _walks--;
}

void Modules::ForEachUpdated(void (IModule::*update)(float), float deltaTime) {
    ForEach([&](IModule& module) {
        if ((Core::Initialized() || module.CanUpdateWhileCoreInitialize()) && !module.IsModuleLoading()) {
            (module.*update)(deltaTime);
        }
    });
}

void Modules::Update(float deltaTime) {
    // Runs before the updates, so a module that finishes loading here can be updated in the same
    // frame.
    CheckLoadingModules(deltaTime);
    ForEachUpdated(&IModule::ModuleUpdate, deltaTime);
}

void Modules::FixedUpdate(float deltaTime) {
    ForEachUpdated(&IModule::ModuleFixedUpdate, deltaTime);
}
void Modules::LateUpdate(float deltaTime) {
    ForEachUpdated(&IModule::ModuleLateUpdate, deltaTime);
}
void Modules::EndOfFrameUpdate(float deltaTime) {
    ForEachUpdated(&IModule::ModuleEndOfFrameUpdate, deltaTime);
}

void Modules::OnCoreReady() {
    ForEach([](IModule& module) { module.OnCoreReady(); });
}

void Modules::Dispose() {
    if (_isDisposed) return;
    // Set before anything is disposed: from here on Register refuses new modules, and RemoveModule
    // and a nested Dispose return at once.
    _isDisposed = true;
    // A module that fails is offered again by the later passes.
    const auto disposeAll = [this](auto&& isDue) {
        // Backwards through the list, so the lowest priority is disposed first.
        const std::vector<IModule*> all(_list.rbegin(), _list.rend());
        for (IModule* module : all) {
            Guarded([&] {
                if (!isDue(*module)) return;
                module->Dispose();
                std::erase(_list, module);
            });
        }
    };
    // Three passes: those that ask to be first, then all but those that ask to be last, then
    // whatever remains. A module that asks for both goes in the first pass.
    disposeAll([](IModule& module) { return module.DisposeFirst(); });
    disposeAll([](IModule& module) { return !module.DisposeLast(); });
    disposeAll([](IModule&) { return true; });
    _list.clear();
    _loading.clear();
    _waiting.clear();
    // Destructors may still ask for modules; by then all of them read as missing.
    const auto byType = std::exchange(_byType, {});
    // Frees the modules removed earlier; the owned ones in byType follow when the function
    // returns.
    _removed.clear();
}

}  // namespace Ostrels

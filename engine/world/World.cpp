#include "engine/world/World.h"

#include <algorithm>

#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"

namespace Engine {

SceneObject* FindByPath(std::span<SceneObject* const> siblings, std::string_view path);

World::World(const WorldOptions& options)
    : Preferences(options.DataFolder.empty() ? std::filesystem::path() : options.DataFolder / "preferences.json"),
      _classes(std::make_unique<ClassTable>()) {
    Application.Device = DeviceInfo::Read(options.DataFolder);
}

World::~World() {
    Application.OnQuit.Raise();
    while (!_roots.empty()) {
        for (SceneObject* root : _roots) root->Destroy();
        DestroyPending();
    }
}

// --- Objects

SceneObject& World::NewObject(std::string name) {
    SceneObject& object = *_objects.emplace_back(new SceneObject(*this));
    object._worldIndex = static_cast<uint32_t>(_objects.size() - 1);
    object._name = std::move(name);
    return object;
}

void World::AddToTree(SceneObject& object, SceneObject* parent) {
    object._parent = parent;
    object.Siblings().push_back(&object);
    if (parent) parent->TellChildrenChanged();
    object.RefreshActive();
}

SceneObject& World::Create(std::string name, SceneObject* parent) {
    SceneObject& object = NewObject(std::move(name));
    AddToTree(object, parent);
    return object;
}

SceneObject& World::CreateRect(std::string name, SceneObject* parent) {
    SceneObject& object = NewObject(std::move(name));
    object.MakeRect();
    AddToTree(object, parent);
    return object;
}

SceneObject* World::Find(std::string_view path) const { return FindByPath(_roots, path); }

std::vector<SceneObject*> World::FindAllByTag(std::string_view tag) const {
    std::vector<SceneObject*> found;
    const auto visit = [&found, tag](std::span<SceneObject* const> siblings, const auto& self) -> void {
        for (SceneObject* object : siblings) {
            if (!object->IsActive()) continue;
            if (object->_tag == tag) found.push_back(object);
            self(object->Children(), self);
        }
    };
    visit(_roots, visit);
    return found;
}

void World::Destroy(Component& component) {
    if (component._destroying) return;
    Sleep(component);
    component._destroying = true;
    _componentsToDestroy.emplace_back(&component);
}

// --- Life of a component

void World::Wake(Component& component) {
    if (!component._owner->_activeInHierarchy || component._destroying) return;
    const auto describe = [&component] { return component.Describe(); };
    if (!component._created) {
        component._created = true;
        Guarded([&component] { component.OnCreate(); }, describe);
    }
    if (component._running || !component.IsActiveAndEnabled()) return;
    component._running = true;
    for (int hook = 0; hook < Component::ListedHooks; ++hook) {
        const uint16_t bit = static_cast<uint16_t>(1 << hook);
        if (!(component._hooks & bit) || (component._listed & bit)) continue;
        component._listed |= bit;
        _listed[static_cast<size_t>(hook)].push_back(&component);
    }
    if (!component._started) _toStart.push_back(&component);
    Guarded([&component] { component.OnEnable(); }, describe);
}

void World::Sleep(Component& component) {
    if (!component._running) return;
    component._running = false;
    Guarded([&component] { component.OnDisable(); }, [&component] { return component.Describe(); });
}

void World::RunStarts() {
    // A start may wake others; they start in the same pass, before they get an update.
    for (size_t i = 0; i < _toStart.size(); ++i) {
        Component& component = *_toStart[i];
        if (component._started || !component._running) continue;
        component._started = true;
        if (component._hooks & (1 << Component::StartHook)) {
            Guarded([&component] { component.OnStart(); }, [&component] { return component.Describe(); });
        }
    }
    _toStart.clear();
}

template <class Call>
void World::CallListed(Component::Hook hook, Call&& call) {
    std::vector<Component*>& list = _listed[hook];
    const uint16_t bit = static_cast<uint16_t>(1 << hook);
    // Components that woke during the pass wait for the next one; those that sleep leave the list here.
    const size_t count = list.size();
    size_t kept = 0;
    for (size_t i = 0; i < count; ++i) {
        Component& component = *list[i];
        if (!component._running) {
            component._listed &= static_cast<uint16_t>(~bit);
            continue;
        }
        list[kept++] = &component;
        Guarded([&call, &component] { call(component); }, [&component] { return component.Describe(); });
    }
    list.erase(list.begin() + static_cast<std::ptrdiff_t>(kept), list.begin() + static_cast<std::ptrdiff_t>(count));
}

// --- Frames

void World::AddSystem(Phase phase, std::function<void()> work) {
    _systems[static_cast<size_t>(phase)].push_back(std::move(work));
}

void World::RunSystems(Phase phase) {
    _phase = phase;
    const auto& systems = _systems[static_cast<size_t>(phase)];
    for (size_t i = 0; i < systems.size(); ++i) {
        const std::function<void()> work = systems[i];
        Guarded(work, [] { return std::string("system"); });
    }
}

void World::RunFrame(float seconds) {
    Clock.Advance(seconds);
    Input.BeginFrame(seconds);
    RunSystems(Phase::Input);

    while (Clock.TakeFixedStep()) {
        RunStarts();
        RunSystems(Phase::FixedUpdate);
        CallListed(Component::FixedUpdateHook, [this](Component& c) { c.OnFixedUpdate(Clock.FixedDeltaTime()); });
    }
    RunStarts();
    RunSystems(Phase::Update);
    CallListed(Component::UpdateHook, [this](Component& c) { c.OnUpdate(Clock.DeltaTime()); });
    RunSystems(Phase::Resume);
    RunStarts();
    RunSystems(Phase::LateUpdate);
    CallListed(Component::LateUpdateHook, [this](Component& c) { c.OnLateUpdate(Clock.DeltaTime()); });
    RunSystems(Phase::Layout);
    RunSystems(Phase::Draw);
    RunSystems(Phase::EndOfFrame);
    CallListed(Component::EndOfFrameHook, [this](Component& c) { c.OnEndOfFrame(Clock.DeltaTime()); });
    DestroyPending();
}

void World::RunFrames(int count, float seconds) {
    for (int i = 0; i < count; ++i) RunFrame(seconds);
}

void World::SetPaused(bool paused) {
    CallListed(Component::PauseHook, [paused](Component& c) { c.OnApplicationPause(paused); });
}

void World::SetFocused(bool focused) {
    CallListed(Component::FocusHook, [focused](Component& c) { c.OnApplicationFocus(focused); });
}

// --- Destruction

void World::EndComponent(Component& component) {
    Sleep(component);
    if (!component._created) return;
    component._created = false;
    Guarded([&component] { component.OnDestroy(); }, [&component] { return component.Describe(); });
}

void World::EndObject(SceneObject& object) {
    std::vector<SceneObject*> family;
    const auto collect = [&family](SceneObject& member, const auto& self) -> void {
        family.push_back(&member);
        for (SceneObject* child : member._children) self(*child, self);
    };
    // A hook may still add children to what is going away; they go the same way.
    size_t ended = 0;
    do {
        ended = family.size();
        family.clear();
        collect(object, collect);
        for (SceneObject* member : family) {
            member->_destroying = true;
            member->_activeSelf = member->_activeInHierarchy = false;
            for (size_t i = 0; i < member->_components.size(); ++i) Sleep(*member->_components[i]);
        }
        for (auto member = family.rbegin(); member != family.rend(); ++member) {
            for (size_t i = (*member)->_components.size(); i-- > 0;) EndComponent(*(*member)->_components[i]);
        }
    } while (family.size() != ended);

    std::erase(object.Siblings(), &object);
    SceneObject* const parent = object._parent;
    for (std::vector<Component*>& list : _listed) {
        std::erase_if(list, [](Component* component) { return component->_owner->_destroying && !component->_running; });
    }
    std::erase_if(_toStart, [](Component* component) { return component->_owner->_destroying; });
    for (auto member = family.rbegin(); member != family.rend(); ++member) Remove(**member);
    if (parent) parent->TellChildrenChanged();
}

void World::Remove(SceneObject& object) {
    const uint32_t index = object._worldIndex;
    std::swap(_objects[index], _objects.back());
    _objects[index]->_worldIndex = index;
    _objects.pop_back();
}

void World::DestroyPending() {
    // Hooks may destroy more; it all goes in the same frame.
    while (!_toDestroy.empty() || !_componentsToDestroy.empty()) {
        for (const Ref<Component>& pending : std::exchange(_componentsToDestroy, {})) {
            Component* const component = pending.Get();
            if (!component) continue;
            EndComponent(*component);
            for (std::vector<Component*>& list : _listed) std::erase(list, component);
            std::erase(_toStart, component);
            std::erase_if(component->_owner->_components,
                          [component](const std::unique_ptr<Component>& owned) { return owned.get() == component; });
        }
        for (const Ref<SceneObject>& pending : std::exchange(_toDestroy, {})) {
            if (SceneObject* const object = pending.Get()) EndObject(*object);
        }
    }
}

}  // namespace Engine

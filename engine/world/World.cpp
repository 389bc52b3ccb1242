/*
 * Owns the objects of a world and runs their lives. New objects are made outside the tree, filled,
 * and then hung into it by AddToTree. Wake puts a component into one list for each hook it has and
 * into the queue of starts; RunFrame works through these between the systems, phase by phase.
 * Hooks may wake, put to sleep, create or destroy while a list is being walked, so sleeping only
 * clears a flag and destruction is queued until DestroyPending at the end of the frame.
 */
#include "engine/world/World.h"

#include <algorithm>

#include "engine/audio/AudioMixer.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"
#include "engine/world/Scenes.h"
#include "engine/world/Tasks.h"
#include "engine/world/Template.h"

namespace Engine {

/// Makes a live copy of a node of a template and what is below it.
class Instantiator {
public:
    // Objects has a place for each node of the whole template, also when only a part is copied, so
    // a node's index finds its object directly. MakeObjects overwrites the places of the nodes it
    // copies.
    Instantiator(World& world, const PrototypeSource& source)
        : _world(world), _nodes(source.Source->Nodes()), _first(source.Node) {
        _instance = std::make_shared<TemplateInstance>();
        _instance->Source = source.Source;
        // What lies outside of the copied part keeps its meaning.
        if (const auto within = source.Within.lock()) _instance->Objects = within->Objects;
        _instance->Objects.resize(_nodes.size());
    }

    // For copies of a single node: the root becomes active even if its template says otherwise.
    void SetActive() { _isForcedActive = true; }

    // The order counts. All objects exist before the first field is bound, so a field may refer to
    // an object further down. `prepare` sees bound fields, but runs before the copy is in the
    // tree.
    SceneObject* Build(SceneObject* parent, const std::function<void(SceneObject&)>& prepare = {}) {
        MakeObjects();
        BindFields();
        _made.front().Object->_activeSelf |= _isForcedActive;
        SceneObject& root = *_made.front().Object;
        if (prepare) prepare(root);
        _world.AddToTree(root, parent);
        return &root;
    }

private:
    // Needed because prototypes are left out: a position in _made is not the index of the node.
    struct Made {
        uint32_t Node;
        SceneObject* Object;
    };

    // Nodes lie in one row, each parent before what is below it, and End is one past the last node
    // below. For a copy of node 2 with End 6 there are 4 places, and node 4 uses objects[2].
    void MakeObjects() {
        const uint32_t end = _nodes[_first].End;
        _made.reserve(end - _first);
        std::vector<SceneObject*> objects(end - _first);
        for (uint32_t i = _first; i < end; ++i) {
            const Template::Node& node = _nodes[i];
            if (node.IsPrototype && i != _first) {
                // Leaves out the prototype with all that is below it. For one at 3 with End 5, i
                // becomes 4 and the loop goes on at 5. The first node is exempt, as it is the very
                // thing to be copied.
                i = node.End - 1;
                continue;
            }
            SceneObject& object = _world.NewObject(node.Name);
            objects[i - _first] = &object;
            _made.push_back({i, &object});
            _instance->Objects[i] = &object;
            object._origin = _instance;
            object._originNode = i;
            Place(node, object);
            for (const Template::Part& part : node.Parts) {
                std::unique_ptr<Component> component = part.Class->Make();
                component->_class = part.Class;
                component->_hooks = part.Class->Hooks;
                component->_enabled = part.IsEnabled;
                object.Attach(std::move(component), typeid(void));
            }
            // The parent of the first node lies outside the copy; AddToTree sets the real one.
            if (i == _first) continue;
            object._parent = objects[node.Parent - _first];
            object._parent->_children.push_back(&object);
        }
    }

    // Writes the members directly, as the object is not in the tree yet and nobody has to be told.
    // A node has one position, which goes to both the plain and the anchored one.
    static void Place(const Template::Node& node, SceneObject& object) {
        object._tag = node.Tag;
        object._activeSelf = node.IsActive;
        object._isRect = node.IsRect;
        object._position = node.Position;
        object._anchoredPosition = node.Position;
        object._rotation = node.Rotation;
        object._scale = node.Scale;
        object._anchorMin = node.AnchorMin;
        object._anchorMax = node.AnchorMax;
        object._pivot = node.Pivot;
        object._sizeDelta = node.SizeDelta;
    }

    // Counts on component i having been made from part i, so MakeObjects must attach them in the
    // order of the parts.
    void BindFields() {
        for (const Made& made : _made) {
            const std::vector<Template::Part>& parts = _nodes[made.Node].Parts;
            for (size_t i = 0; i < parts.size(); ++i) {
                Object* const component = made.Object->_components[i].get();
                for (const BoundField& field : parts[i].Fields) field.Bind(field.Field->Member(component), *_instance);
            }
        }
    }

    World& _world;
    const std::vector<Template::Node>& _nodes;
    uint32_t _first;
    std::shared_ptr<TemplateInstance> _instance;
    std::vector<Made> _made;
    bool _isForcedActive = false;
};

SceneObject* FindByPath(std::span<SceneObject* const> siblings, std::string_view path);

// Without a data folder the path stays empty, instead of becoming a bare file name in the working
// directory.
static std::filesystem::path InDataFolder(const WorldOptions& options, const char* file) {
    return options.DataFolder.empty() ? std::filesystem::path() : options.DataFolder / file;
}

World::World(const WorldOptions& options)
    : Preferences(InDataFolder(options, "preferences.json")),
      ProtectedStore(InDataFolder(options, "protected.json"), true),
      _classes(std::make_unique<ClassTable>()) {
    Application.Device = DeviceInfo::Read(options.DataFolder);
    _assets = std::make_unique<AssetCatalogue>(*_classes);
    for (const std::filesystem::path& folder : options.ContentFolders) _assets->AddFolder(folder);
    _assets->KeepDrawnSpritesIn(InDataFolder(options, "sprites"));
    Application.OnLowMemory.Add([this] { _assets->ReleaseUnusedSprites(); });
    _scenes = std::make_unique<Engine::Scenes>(*this);
    _tasks = std::make_unique<Engine::Tasks>(Clock);
    // Comes between the updates and the late updates of a frame: assets first, then scenes, then
    // tasks.
    AddSystem(Phase::Resume, [this] {
        _assets->Advance();
        _scenes->Advance();
        _tasks->Resume();
    });
}

// Quit handlers run while everything still exists, and tasks are cancelled before the objects go.
// A hook may create a new root on the way, so this repeats until none is left.
World::~World() {
    Application.OnQuit.Raise();
    _tasks->CancelAll();
    while (!_roots.empty()) {
        for (SceneObject* root : _roots) root->Destroy();
        DestroyPending();
    }
}

// --- Objects

SceneObject& World::NewObject(std::string name) {
    SceneObject& object = *_objects.emplace_back(new SceneObject(*this));
    // Remove finds the object by this index without a search, so it must match the place in
    // _objects.
    object._worldIndex = static_cast<uint32_t>(_objects.size() - 1);
    object._name = std::move(name);
    return object;
}

// The parent is set first because the siblings depend on it. Only a root is given the active scene
// here. The new _treeVersion makes caches such as the camera list of CameraBrain search again.
// Activity is refreshed last, when the object has its place.
void World::AddToTree(SceneObject& object, SceneObject* parent) {
    object._parent = parent;
    if (!parent) object._scene = _scenes->Active();
    object.Siblings().push_back(&object);
    ++_treeVersion;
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
    // Done before the object joins the tree, so a parent that is told of the new child already
    // finds a rectangle.
    object.MakeRect();
    AddToTree(object, parent);
    return object;
}

SceneObject* World::Instantiate(const std::shared_ptr<const Template>& source, SceneObject* parent,
                                const std::function<void(SceneObject&)>& prepare) {
    // Node 0 is the root of the template. Its own active flag holds here, unlike in
    // InstantiateNode.
    return source ? Instantiator(*this, {source, 0, {}}).Build(parent, prepare) : nullptr;
}

SceneObject* World::Instantiate(std::string_view address, SceneObject* parent) {
    const auto source = _assets->Find<Template>(address);
    if (!source) Log::Error("There is no such template, or it is broken", std::string(address));
    return Instantiate(source, parent);
}

// Copies the template node that the object came from, not its present state: changes made since
// then are not in the copy. References to objects outside the copied part lead to those of the
// source's instance.
SceneObject* World::Instantiate(const SceneObject& source, SceneObject* parent) {
    if (!source.Origin()) {
        Log::Error("Only objects that came from a template can be copied", source.Path());
        return nullptr;
    }
    return InstantiateNode({source.Origin()->Source, source.OriginNode(), source.Origin()}, parent);
}

SceneObject* World::InstantiateNode(const PrototypeSource& source, SceneObject* parent) {
    if (!source) return nullptr;
    Instantiator builder(*this, source);
    builder.SetActive();
    return builder.Build(parent);
}

SceneObject* World::Find(std::string_view path) const {
    return FindByPath(_roots, path);
}

std::vector<SceneObject*> World::FindAllByTag(std::string_view tag) const {
    std::vector<SceneObject*> found;
    const auto visit = [&found, tag](std::span<SceneObject* const> siblings, const auto& self) -> void {
        for (SceneObject* object : siblings) {
            // Leaves out everything below an inactive object, too.
            if (!object->IsActive()) continue;
            if (object->_tag == tag) found.push_back(object);
            self(object->Children(), self);
        }
    };
    visit(_roots, visit);
    return found;
}

// OnDisable runs at once, but OnDestroy and the removal wait for DestroyPending, so pointers to
// the component hold until then.
void World::Destroy(Component& component) {
    if (component._destroying) return;
    Sleep(component);
    component._destroying = true;
    ++_treeVersion;
    _componentsToDestroy.emplace_back(&component);
}

// --- Life of a component

void World::Wake(Component& component) {
    // On an inactive object nothing happens yet, not even OnCreate. A disabled component of an
    // active object does get OnCreate, but no OnEnable.
    if (!component._owner->_activeInHierarchy || component._destroying) return;
    const auto describe = [&component] { return component.Describe(); };
    if (!component._created) {
        // Set before the call, so that a hook that leads back here does not create twice.
        component._created = true;
        Guarded([&component] { component.OnCreate(); }, describe);
    }
    // Asked only now, as OnCreate may have switched the component off or woken it already.
    if (component._running || !component.IsActiveAndEnabled()) return;
    component._running = true;
    for (int hook = 0; hook < Component::ListedHooks; ++hook) {
        const uint16_t bit = static_cast<uint16_t>(1 << hook);
        // Hook 2 has bit 4. _listed tells of the entry in the list, not of being awake: a
        // component that slept and woke between two passes is still listed and must not be called
        // twice.
        if (!(component._hooks & bit) || (component._listed & bit)) continue;
        component._listed |= bit;
        _listed[static_cast<size_t>(hook)].push_back(&component);
    }
    if (!component._started) _toStart.push_back(&component);
    Guarded([&component] { component.OnEnable(); }, describe);
}

void World::Sleep(Component& component) {
    if (!component._running) return;
    // Its entries in the lists stay until the next pass, so sleeping in the middle of a pass moves
    // nothing.
    component._running = false;
    Guarded([&component] { component.OnDisable(); }, [&component] { return component.Describe(); });
}

void World::RunStarts() {
    // A start may wake others; they start in the same pass, before they get an update.
    for (size_t i = 0; i < _toStart.size(); ++i) {
        Component& component = *_toStart[i];
        // Skips what was queued twice and what went to sleep before its start; Wake queues the
        // latter again, as _started is still false.
        if (component._started || !component._running) continue;
        component._started = true;
        if (component._hooks & (1 << Component::StartHook)) {
            Guarded([&component] { component.OnStart(); }, [&component] { return component.Describe(); });
        }
    }
    _toStart.clear();
}

// Calls the awake components and closes the gaps in the same walk. With A, b, C, D and b asleep, C
// and D move up, kept ends at 3 and one place is erased. Components added meanwhile lie behind
// count and move up with the rest. It goes by index because additions may move the list in memory.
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
    const auto& systems = _systems[static_cast<size_t>(phase)];
    for (size_t i = 0; i < systems.size(); ++i) {
        // A copy, because the work may add a system to the same phase and so move the stored
        // functions. The one added still runs in this pass.
        const std::function<void()> work = systems[i];
        Guarded(work, [] { return std::string("system"); });
    }
}

// A frame may hold no fixed step or several. Starts run before each group of updates, so no listed
// component gets an update before its OnStart. Layout follows the late updates and drawing follows
// layout. Destroyed objects go last, after the hooks for the end of the frame.
void World::RunFrame(float seconds) {
    Application.Device.RefreshWhenOld();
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
    // While input waits for further frames the picture would be replaced at once, so only the last
    // of them is drawn.
    if (!Input.IsBehind()) RunSystems(Phase::Draw);
    RunSystems(Phase::EndOfFrame);
    CallListed(Component::EndOfFrameHook, [this](Component& c) { c.OnEndOfFrame(Clock.DeltaTime()); });
    DestroyPending();
}

void World::RunFrames(int count, float seconds) {
    for (int i = 0; i < count; ++i) RunFrame(seconds);
}

void World::SetPaused(bool paused) {
    if (Audio) Audio->SetPaused(paused);
    if (!paused) Application.Device.Refresh();
    CallListed(Component::PauseHook, [paused](Component& c) { c.OnApplicationPause(paused); });
}

void World::SetFocused(bool focused) {
    CallListed(Component::FocusHook, [focused](Component& c) { c.OnApplicationFocus(focused); });
}

// --- Destruction

void World::EndComponent(Component& component) {
    // OnDisable comes before OnDestroy. A component that was never created gets neither, and
    // clearing _created makes a second call harmless.
    Sleep(component);
    if (!component._created) return;
    component._created = false;
    Guarded([&component] { component.OnDestroy(); }, [&component] { return component.Describe(); });
}

// The whole family goes to sleep first, from the top down; then OnDestroy runs from the bottom up,
// with the last component of each object first. Only after all hooks are the objects freed.
void World::EndObject(SceneObject& object) {
    std::vector<SceneObject*> family;
    const auto collect = [&family](SceneObject& member, const auto& self) -> void {
        family.push_back(&member);
        for (SceneObject* child : member._children) self(*child, self);
    };
    // A hook may still add children to what is going away; they go the same way.
    size_t ended = 0;
    // Ends when a round finds as many objects as the one before. Three objects take two rounds; if
    // a hook adds a fourth, the second finds 4 and a third confirms it. Those already ended are
    // passed over by their flags.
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
    // Read now, because the object no longer exists after the removals below.
    SceneObject* const parent = object._parent;
    for (std::vector<Component*>& list : _listed) {
        std::erase_if(list,
                      [](Component* component) { return component->_owner->_destroying && !component->_running; });
    }
    // The queue holds plain pointers, so they must be gone before the components are freed.
    std::erase_if(_toStart, [](Component* component) { return component->_owner->_destroying; });
    for (auto member = family.rbegin(); member != family.rend(); ++member) Remove(**member);
    if (parent) parent->TellChildrenChanged();
}

void World::Remove(SceneObject& object) {
    const uint32_t index = object._worldIndex;
    // The last object takes the free place, which saves moving all others. With five objects and
    // index 1, the one at 4 goes to 1 and gets that index. The order in _objects therefore means
    // nothing.
    std::swap(_objects[index], _objects.back());
    _objects[index]->_worldIndex = index;
    _objects.pop_back();
}

void World::DestroyPending() {
    // Hooks may destroy more; it all goes in the same frame.
    while (!_toDestroy.empty() || !_componentsToDestroy.empty()) {
        ++_treeVersion;
        // Takes the queue out first, so that hooks can add to an empty one without disturbing this
        // loop; the outer loop picks those up.
        for (const Ref<Component>& pending : std::exchange(_componentsToDestroy, {})) {
            Component* const component = pending.Get();
            if (!component) continue;
            EndComponent(*component);
            // The lists hold plain pointers and must let go before the owner frees the component
            // below.
            for (std::vector<Component*>& list : _listed) std::erase(list, component);
            std::erase(_toStart, component);
            std::erase_if(component->_owner->_components,
                          [component](const std::unique_ptr<Component>& owned) { return owned.get() == component; });
        }
        for (const Ref<SceneObject>& pending : std::exchange(_toDestroy, {})) {
            // Null when the object already went with a parent that was destroyed before it.
            if (SceneObject* const object = pending.Get()) EndObject(*object);
        }
    }
}

}  // namespace Engine

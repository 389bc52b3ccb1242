// Everything that lives: the tree of objects and the services under it. A world runs the same with and without a
// window.
#pragma once
#include <array>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/world/Application.h"
#include "engine/world/Component.h"
#include "engine/world/FrameClock.h"
#include "engine/world/Input.h"
#include "engine/world/Preferences.h"
#include "engine/world/Prototype.h"
#include "engine/world/SceneObject.h"
#include "engine/world/Screen.h"

namespace Engine {

class AssetCatalogue;
class AudioMixer;
class ClassTable;
class Scenes;
class Stage;
class Tasks;
class Template;
class UserInterface;

/// What happens in a frame, in order. Objects destroyed in it disappear after the last.
enum class Phase { Input, FixedUpdate, Update, Resume, LateUpdate, Layout, Draw, EndOfFrame, Count };

/// How the user interface finds what lies under a finger. Set by the toolkit; pixels from the lower-left corner.
struct Picking {
    /// Where a point of an object shows on the screen; false when no canvas or camera shows the object.
    std::function<bool(const SceneObject& object, glm::vec3 point, glm::vec2& pixel)> ToScreen;
    /// The foremost object that would take a touch; null when there is none.
    std::function<SceneObject*(glm::vec2 pixel)> ObjectAt;
};

struct WorldOptions {
    /// Keeps preferences and the device's id; empty keeps them in memory.
    std::filesystem::path DataFolder;
    /// Where assets lie; more can be added to the catalogue later.
    std::vector<std::filesystem::path> ContentFolders;
};

class World {
public:
    explicit World(const WorldOptions& options = {});
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    FrameClock Clock;
    Engine::Input Input;
    Engine::Screen Screen;
    Engine::Application Application;
    Engine::Preferences Preferences;
    /// For what must stay on this device and with this user, such as login tokens.
    Engine::Preferences ProtectedStore;
    Engine::Picking Picking;
    /// The toolkit, once InstallUserInterface has been called.
    std::shared_ptr<UserInterface> Ui;
    /// What plays sounds; null in a world without sound.
    std::shared_ptr<AudioMixer> Audio;
    /// What stands in the world, once InstallStage has been called.
    std::shared_ptr<Engine::Stage> Stage;

    ClassTable& Classes() { return *_classes; }
    AssetCatalogue& Assets() { return *_assets; }
    Engine::Scenes& Scenes() { return *_scenes; }
    Engine::Tasks& Tasks() { return *_tasks; }

    // --- Objects

    /// A plain object: a root, or the last child of a parent.
    SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    /// An object with a rectangle.
    SceneObject& CreateRect(std::string name, SceneObject* parent = nullptr);
    /// Copies a template into the tree. Every field of the copy is bound before any of its code runs, and its OnCreate
    /// hooks have run when this returns, provided that it is active. Null only for a missing template.
    /// `prepare` may complete the copy before that.
    SceneObject* Instantiate(const std::shared_ptr<const Template>& source, SceneObject* parent = nullptr,
                             const std::function<void(SceneObject&)>& prepare = {});
    /// The same by address.
    SceneObject* Instantiate(std::string_view address, SceneObject* parent = nullptr);
    /// Copies an object that came from a template, as it was authored and not as it is now; the copy is active. Null
    /// for an object that was made in code.
    SceneObject* Instantiate(const SceneObject& source, SceneObject* parent = nullptr);
    /// Makes what the authored field stands for; active. Null when the field is empty.
    template <class T>
    T* Instantiate(const Prototype<T>& source, SceneObject* parent = nullptr) {
        SceneObject* const object = InstantiateNode(source, parent);
        return object ? object->Get<T>() : nullptr;
    }
    void Destroy(SceneObject& object) { object.Destroy(); }
    void Destroy(Component& component);

    std::vector<SceneObject*> Roots() const { return _roots; }
    /// By path from a root, "Shop/Offer/Buy", also inactive ones.
    SceneObject* Find(std::string_view path) const;
    /// Active objects with that tag, in the order of the tree.
    std::vector<SceneObject*> FindAllByTag(std::string_view tag) const;
    size_t ObjectCount() const { return _objects.size(); }
    /// Goes up with every change of the tree: objects and components that come, go, move or change their active flag.
    uint32_t TreeVersion() const { return _treeVersion; }

    // --- Frames

    /// Runs one whole frame that took this many seconds. It is drawn once the input that was fed has caught up.
    void RunFrame(float seconds = 1.0f / 60);
    void RunFrames(int count, float seconds = 1.0f / 60);
    /// Adds work of a whole system to a phase, before the components of that phase and after what was added earlier.
    /// It lasts as long as the world.
    void AddSystem(Phase phase, std::function<void()> work);

    /// The system suspends or resumes the program, or its window loses or gains the focus.
    void SetPaused(bool paused);
    void SetFocused(bool focused);

private:
    friend class Component;
    friend class SceneObject;
    friend class Instantiator;

    SceneObject* InstantiateNode(const PrototypeSource& source, SceneObject* parent);
    SceneObject& NewObject(std::string name);
    void AddToTree(SceneObject& object, SceneObject* parent);
    void Remove(SceneObject& object);
    /// Calls what should run now that the component's object or flag has changed.
    void Wake(Component& component);
    void Sleep(Component& component);
    void RunSystems(Phase phase);
    void RunStarts();
    template <class Call>
    void CallListed(Component::Hook hook, Call&& call);
    void DestroyPending();
    void EndObject(SceneObject& object);
    void EndComponent(Component& component);

    std::unique_ptr<ClassTable> _classes;
    std::unique_ptr<AssetCatalogue> _assets;
    std::unique_ptr<Engine::Scenes> _scenes;
    std::unique_ptr<Engine::Tasks> _tasks;

    std::vector<std::unique_ptr<SceneObject>> _objects;
    std::vector<SceneObject*> _roots;
    uint32_t _treeVersion = 0;
    std::array<std::vector<Component*>, Component::ListedHooks> _listed;
    std::vector<Component*> _toStart;
    std::vector<Ref<SceneObject>> _toDestroy;
    std::vector<Ref<Component>> _componentsToDestroy;
    std::array<std::vector<std::function<void()>>, static_cast<size_t>(Phase::Count)> _systems;
};

}  // namespace Engine

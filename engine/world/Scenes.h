// Scenes: templates that fill the world and take turns. A scene's file lies with the templates and gives its one root.
#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Event.h"

namespace Engine {

class SceneObject;
class World;

struct Scene {
    std::string Name;  // its address
    /// Its place in the catalogue's list of scenes, or -1.
    int32_t BuildIndex = -1;
};

class SceneLoad;

class Scenes {
public:
    explicit Scenes(World& world) : _world(world) {}

    /// Replaces everything but the objects that survive scene loads. The old objects go at the end of a frame and the
    /// new ones come in the next, so that the two never meet. Without `activate` the load waits, nearly done, for
    /// Activate. A load that fails changes nothing, and is done like any other.
    SceneLoad Load(const std::string& address, bool activate = true);
    SceneLoad Load(int32_t buildIndex, bool activate = true);

    /// Never null; before the first load it is a scene without a name.
    const std::shared_ptr<const Scene>& Active() const { return _active; }
    /// Raised after the objects of a scene have been created.
    Event<const Scene&> OnLoaded;

private:
    friend class World;
    friend class SceneLoad;
    struct Work {
        std::string Address;
        AssetHandle Source;
        bool IsActivated = false, IsClearing = false, IsDone = false, Succeeded = false;
    };
    void Advance();
    /// Whether the load has come to its end.
    bool AdvanceOne(Work& work);

    World& _world;
    std::shared_ptr<const Scene> _active = std::make_shared<Scene>();
    std::vector<std::shared_ptr<Work>> _loads;  // one after the other
};

/// A scene on its way in.
class SceneLoad {
public:
    SceneLoad() = default;
    bool IsValid() const { return _work != nullptr; }
    bool IsDone() const { return _work && _work->IsDone; }
    bool Succeeded() const { return _work && _work->Succeeded; }
    /// 0 to 1.
    float Completion() const;
    void Activate() {
        if (_work) _work->IsActivated = true;
    }
    void Release() { _work.reset(); }

private:
    friend class Scenes;
    std::shared_ptr<Scenes::Work> _work;
};

}  // namespace Engine

/*
 * Works off scene loads one at a time, in the order they were asked for. Load starts fetching the
 * template at once and queues a Work shared with the caller's SceneLoad; Advance moves only the
 * front one on. A load that waits for Activate therefore holds up those behind it.
 */
#include "engine/world/Scenes.h"

#include <algorithm>

#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"

namespace Engine {

SceneLoad Scenes::Load(const std::string& address, bool activate) {
    SceneLoad load;
    load._work = std::make_shared<Work>();
    load._work->Address = address;
    load._work->Source = _world.Assets().Load(address, typeid(Template));
    load._work->IsActivated = activate;
    _loads.push_back(load._work);
    return load;
}

SceneLoad Scenes::Load(int32_t buildIndex, bool activate) {
    const std::vector<std::string>& scenes = _world.Assets().SceneList();
    const bool isKnown = buildIndex >= 0 && buildIndex < static_cast<int32_t>(scenes.size());
    // With 3 scenes listed, index 7 becomes the address "scene 7" and goes through the same queue
    // as the others.
    return Load(isKnown ? scenes[static_cast<size_t>(buildIndex)] : "scene " + std::to_string(buildIndex), activate);
}

void Scenes::Advance() {
    if (_loads.empty()) return;
    // Copies the pointer, since an OnLoaded listener may call Load and make the vector move its
    // elements.
    const std::shared_ptr<Work> work = _loads.front();
    if (AdvanceOne(*work)) std::erase(_loads, work);
}

bool Scenes::AdvanceOne(Work& work) {
    if (!work.Source.IsDone()) return false;
    if (!work.Source.Succeeded()) {
        Log::Error("The scene cannot be loaded", work.Address);
        work.IsDone = true;
        return true;
    }
    if (!work.IsActivated) return false;
    if (!work.IsClearing) {
        work.IsClearing = true;
        for (SceneObject* root : _world.Roots()) {
            if (root->GetScene()) root->Destroy();
        }
        return false;
    }
    const std::vector<std::string>& scenes = _world.Assets().SceneList();
    const auto listed = std::find(scenes.begin(), scenes.end(), work.Address);
    // Set before Instantiate, so that whatever asks for Active during the creation gets the new
    // scene.
    _active = std::make_shared<Scene>(
        Scene{work.Address, listed == scenes.end() ? -1 : static_cast<int32_t>(listed - scenes.begin())});
    _world.Instantiate(work.Source.Result<Template>());
    work.IsDone = work.Succeeded = true;
    OnLoaded.Raise(*_active);
    return true;
}

float SceneLoad::Completion() const {
    if (!_work) return 0;
    // A half-fetched template gives 0.45; the last tenth comes only with IsDone, also after a
    // failure.
    return _work->IsDone ? 1 : 0.9f * _work->Source.Completion();
}

}  // namespace Engine

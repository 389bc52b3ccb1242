#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

struct SceneInfo {
    std::string Name;
    std::vector<int32_t> Tags;
    int64_t LoadTime = 0;  // milliseconds; 0 until the scene has loaded
};

/// Changes the game's scene.
class SceneManager : public IModule {
public:
    // The scene and the one before it.
    Engine::Event<const SceneInfo&, const SceneInfo&> OnSceneStartLoading;
    Engine::Event<const SceneInfo&, const SceneInfo&> OnSceneFinishedLoading;

    const SceneInfo& CurrentScene() const { return _currentScene; }
    bool IsLoadingScene() const { return false; }

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return 1; }

private:
    SceneInfo _currentScene;
};

}  // namespace Ostrels

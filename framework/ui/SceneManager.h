#pragma once
#include "framework/core/IModule.h"

namespace Ostrels {

/// Changes the game's scene.
class SceneManager : public IModule {
public:
    bool IsLoadingScene() const { return false; }

    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetPriority() override { return 1; }
};

}  // namespace Ostrels

#pragma once
#include <vector>

#include "client/widgets/LoadingViewUI.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// Covers the whole menu while a team is saved or a creature learns a skill. There is one at a time.
class GlobalLoadingManager : public MonoModule {
    ENGINE_CLASS(GlobalLoadingManager, MonoModule) {
        FIELD(_loadingScreen);
        FIELD(_collider);
    }

public:
    void Show();
    void Hide();
    // The object that a team update switches off comes back with its answer.
    void ShowWithColliderDisabled();
    void HideWithColliderEnabled();

    void MonoAwake() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    void Dispose() override { _listeners.clear(); }

private:
    Engine::Ref<LoadingViewUI> _loadingScreen;
    Engine::Ref<Engine::SceneObject> _collider;
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels

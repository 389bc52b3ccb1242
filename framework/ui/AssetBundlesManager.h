#pragma once
#include "engine/world/AssetCatalogue.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// Makes the asset catalogue ready; whoever loads content that may be far away waits for it.
class AssetBundlesManager : public IModule {
public:
    void OnCreate() override { _isLoading = true; }
    void Dispose() override {}
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }
    void OnModuleLoading(float deltaTime) override;

private:
    bool _isLoading = false;
    Engine::AssetHandle _initialisation;
};

}  // namespace Ostrels

#pragma once
#include "engine/world/Tasks.h"
#include "framework/core/modules/IModule.h"
#include "framework/ui/loading/LoadingScreenProgress.h"

namespace Ostrels {

/// Brings the content up to date at start-up. Whoever loads content waits for it.
class AssetBundlesManager : public IModule, public ILoadingScreenProgress {
public:
    int32_t GetLoadingWeight() override { return 30; }
    /// Only the last fifth of the download moves the bar.
    int32_t GetLoadingProgress() override;

    void OnCreate() override { _isLoading = true; }
    void Dispose() override { _preparation = {}; }
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { _preparation = Prepare(); }
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> Prepare();
    Engine::Task<> CheckAndDownloadBundles();
    Engine::Task<> Download();
    /// Start-up stops here; the player can start anew.
    void Fail(const std::string& reason) const;

    bool _isLoading = false;
    float _downloadProgress = 0;
    Engine::Task<> _preparation;  // ends with the module
};

}  // namespace Ostrels

#pragma once
#include <vector>

#include "engine/world/Tasks.h"
#include "framework/core/modules/IModule.h"
#include "framework/ui/loaders/AssetsLoader.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

/// Base of the modules that load what one kind of scene needs. Whenever a scene with one of their tags starts loading,
/// it waits until their assets are there; they go with the scene.
class SceneAssetLoader : public IModule {
public:
    const Ostrels::AssetsLoader& AssetsLoader() const { return *_loader; }

    void OnCreate() override;
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override { _dependenciesReady = true; }
    bool IsModuleLoading() override { return _isLoading; }

protected:
    virtual std::vector<ModuleType> InternalGetDependencies() { return {}; }
    virtual void InternalCreate() = 0;
    virtual void InternalDispose() = 0;
    virtual std::vector<int32_t> GetSceneTags() = 0;
    /// What the scene that is loading needs. Ask the token after each wait.
    virtual Engine::Task<Ostrels::AssetsLoader::References> GetSceneAssets(Engine::CancellationToken token) = 0;

private:
    void OnSceneStartLoading(const SceneInfo& scene);
    void OnSceneUnloading();
    Engine::Task<> LoadAssets(Engine::CancellationToken token);
    void StopWaiting();

    std::unique_ptr<Ostrels::AssetsLoader> _loader;
    bool _isLoading = false;
    bool _dependenciesReady = false;
    Engine::CancellationSource _cancellationTokenSource;
    Engine::Task<> _loading;
    Engine::Subscription _startListener, _unloadListener, _cancelListener;
};

}  // namespace Ostrels

/*
 * Ties the loading of a set of assets to the SceneManager's events. When a scene with a matching
 * tag starts loading, the module registers as a blocker, waits for its dependencies, asks the
 * subclass for the assets and hands them to the loader; StopWaiting then lets the scene go on.
 * Unloading or cancelling a scene cancels that work and releases the assets. The token source
 * links both sides: each new load gets its own token, and a cancelled one must not touch the state
 * of its successor.
 */
#include "framework/ui/scenes/SceneAssetLoader.h"

#include "engine/world/Field.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/Tags.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundlesManager.h"

namespace Ostrels {

void SceneAssetLoader::OnCreate() {
    _loader = std::make_unique<Ostrels::AssetsLoader>();
    SceneManager& scenes = *Core::SceneManager();
    _startListener = scenes.OnSceneStartLoading.Subscribe(
        [this](const SceneInfo& scene, const SceneInfo&) { OnSceneStartLoading(scene); });
    _unloadListener = scenes.OnSceneUnloaded.Subscribe([this](const SceneInfo&) { OnSceneUnloading(); });
    _cancelListener = scenes.OnSceneCancelLoading.Subscribe([this](const SceneInfo&) { OnSceneUnloading(); });
    InternalCreate();
}

void SceneAssetLoader::Dispose() {
    if (_loader) _loader->Dispose();
    _cancellationTokenSource.Cancel();
    _loading = {};
    if (SceneManager* scenes = Core::SceneManager()) scenes->RemoveSceneActivatorBlocker(*this);
    _startListener.Disconnect();
    _unloadListener.Disconnect();
    _cancelListener.Disconnect();
    InternalDispose();
}

std::vector<ModuleType> SceneAssetLoader::GetDependencies() {
    std::vector<ModuleType> dependencies{typeid(AssetBundlesManager)};
    for (const ModuleType type : InternalGetDependencies()) dependencies.push_back(type);
    return dependencies;
}

void SceneAssetLoader::OnSceneStartLoading(const SceneInfo& scene) {
    // Other scenes end here with _isLoading still false, so this module does not hold them back.
    if (!TagExt::HasTag(scene.Tags, GetSceneTags())) return;
    _cancellationTokenSource.Cancel();
    _isLoading = true;
    // Cleared before the module is added again, so that an OnDependenciesReady arriving within
    // that call is not lost.
    _dependenciesReady = false;
    Core::Modules()->ReAddModule(*this);
    Core::SceneManager()->AddSceneActivatorBlocker(*this);
    _cancellationTokenSource = {};
    _loading = LoadAssets(_cancellationTokenSource.Token());
}

// A cancelled task ends without StopWaiting, because whoever cancelled it has already taken care
// of the blocker. Calling it here could remove the blocker that a newer load has just set.
Engine::Task<> SceneAssetLoader::LoadAssets(Engine::CancellationToken token) {
    try {
        while (!_dependenciesReady) {
            co_await Core::World()->Tasks().NextFrame();
            token.ThrowIfCancelled();
        }
        Ostrels::AssetsLoader::References assets = co_await GetSceneAssets(token);
        token.ThrowIfCancelled();
        if (assets.empty()) {
            StopWaiting();
            co_return;
        }
        ContextObjectUtils::AddRoutine(
            Context::DefaultContextId, 0,
            [this, token, assets = std::move(assets)] {
                // The routine runs later than it was queued, and the scene may have been dropped
                // in between.
                if (token.IsCancelled()) return;
                _loader->Load(
                    assets, [this] { StopWaiting(); }, Engine::ReadableTypeName(typeid(*this)));
            },
            UpdateMode::EndOfFrameUpdate);
    } catch (const Engine::TaskCancelled&) {
    } catch (const std::exception& exception) {
        // The scene is better than none, also without these assets.
        Logger::LogException(exception);
        StopWaiting();
    }
}

void SceneAssetLoader::StopWaiting() {
    if (SceneManager* scenes = Core::SceneManager()) scenes->RemoveSceneActivatorBlocker(*this);
    _isLoading = false;
}

// Runs for scenes of any tag, and several times per change since OnSceneUnloaded is repeated, so
// each step must be harmless when there is nothing left to do. The loader object stays, as the
// next load uses it again.
void SceneAssetLoader::OnSceneUnloading() {
    _cancellationTokenSource.Cancel();
    StopWaiting();
    if (_loader) _loader->Dispose();
}

}  // namespace Ostrels

#pragma once
#include <chrono>
#include <cstdint>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/world/Event.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "framework/core/modules/IModule.h"
#include "framework/ui/loading/LoadingScreenProgress.h"

namespace Ostrels {

struct SceneInfo {
    std::string Name;
    std::vector<int32_t> Tags;
    int64_t LoadTime = 0;  // milliseconds; 0 until the scene has loaded
};

/// Follows the scene that it asked for. Only engine objects (components and the like) can listen, since the manager
/// does not keep them alive.
class ISceneLoadListener {
public:
    virtual ~ISceneLoadListener() = default;
    virtual void OnSceneLoadComplete() = 0;
    /// Another request took its place, or it could not be loaded.
    virtual void OnSceneLoadCancelled() = 0;
    virtual void OnSceneUnloaded() = 0;
};

/// Holds the next scene back until it answers true. Any other blocker does so until it is removed.
class IScenePreloadBlocker {
public:
    virtual ~IScenePreloadBlocker() = default;
    virtual bool CanPreloadScene() = 0;
};

/// Changes the game's scene, always by way of a small empty one, so that the old scene is gone before anything of the
/// new one is loaded.
class SceneManager : public IModule, public ILoadingScreenProgress {
public:
    // The scene and the one before it.
    Engine::Event<const SceneInfo&, const SceneInfo&> OnSceneStartLoading;
    Engine::Event<const SceneInfo&, const SceneInfo&> OnSceneFinishedLoading;
    Engine::Event<const SceneInfo&> OnSceneCancelLoading;
    /// Comes in three frames running; what it does must bear that.
    Engine::Event<const SceneInfo&> OnSceneUnloaded;

    SceneManager();

    /// Asks for a scene by its address. A cancellable load gives way to the next request; another one starts anew with
    /// it. Without a loading screen's key the change is not covered.
    void LoadBundleScene(const std::string& address, const std::vector<int32_t>& tags, const std::string& loadingScreen,
                         ISceneLoadListener* listener, bool canCancel);
    /// Tells everybody that the scene has changed, and changes nothing.
    void MockLoadScene(const std::string& address, const std::vector<int32_t>& tags, ISceneLoadListener* listener);

    bool IsLoadingScene() const { return _state != State::Idle; }
    const SceneInfo& CurrentScene() const { return _currentScene; }
    /// The one that was open when the application started.
    const SceneInfo& InitialScene() const { return _initialScene; }

    /// Told apart by address; remove a blocker before it goes.
    template <class T>
    void AddSceneActivatorBlocker(T& blocker) {
        IScenePreloadBlocker* preload = nullptr;
        if constexpr (std::is_polymorphic_v<T>) preload = dynamic_cast<IScenePreloadBlocker*>(&blocker);
        _sceneActivatorBlockers.insert_or_assign(AddressOf(blocker), preload);
    }
    template <class T>
    void RemoveSceneActivatorBlocker(T& blocker) {
        _sceneActivatorBlockers.erase(AddressOf(blocker));
    }

    int32_t GetLoadingWeight() override { return 30; }
    int32_t GetLoadingProgress() override { return static_cast<int32_t>(_sceneProgress * 30); }

    void OnCreate() override { _currentScene = _initialScene; }
    void Dispose() override { _sceneHandler.Release(); }
    void ModuleUpdate(float deltaTime) override;
    int32_t GetPriority() override { return 1; }

private:
    enum class State {
        Idle,
        UnloadPreviousScene,
        WaitingUnloadPreviousScene,
        UnloadScene,
        Preload,
        LoadingScene,
        ActivateScene,
        CancelLoad
    };
    static constexpr float MinLoadingTime = 1;  // seconds

    template <class T>
    static const void* AddressOf(const T& object) {
        if constexpr (std::is_polymorphic_v<T>) {
            return dynamic_cast<const void*>(&object);
        } else {
            return &object;
        }
    }

    void CancelLoad(SceneInfo next, const std::string& loadingScreen, ISceneLoadListener* listener);
    void WaitForLoadingScene();
    void UnloadScene();
    void Preload();
    void ActivateScene();
    void SettleCancelledLoads();
    /// The scene is broken or missing: the player is told and can start anew.
    void Fail(const std::string& scene);
    void StopWatch();
    bool IsSceneActivatorBlocked() const;

    Engine::SceneLoad _sceneHandler;
    State _state = State::Idle;
    SceneInfo _currentScene;
    double _startLoadingTime = 0;
    float _sceneProgress = 0;
    Engine::Ref<ISceneLoadListener> _currentListener;
    SceneInfo _previousScene, _initialScene, _nextScene;
    bool _hasNextScene = false;
    std::string _nextSceneLoadingScreen;
    std::vector<Engine::SceneLoad> _cancelledHandlers;
    bool _canCancel = false;
    std::unordered_map<const void*, IScenePreloadBlocker*> _sceneActivatorBlockers;
    Engine::SceneLoad _loadingSceneHandler;
    int32_t _frameDelay = 0;
    std::chrono::steady_clock::time_point _stopwatch;
};

}  // namespace Ostrels

/*
 * Changes scenes with a state machine of which ModuleUpdate handles one state per call: wait for
 * the loading screen, load the small scene, announce the unloading, wait for blockers, load the
 * wanted scene, activate it. LoadBundleScene records the request and sets the first state; the
 * loading happens in later updates. A request during a cancellable load is parked in _nextScene
 * until the loads already begun are done, and then passes through LoadBundleScene again. Other
 * modules take part through the events and by adding blockers.
 */
#include "framework/ui/scenes/SceneManager.h"

#include <algorithm>

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/objects/Tags.h"
#include "framework/services/App.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundlesManager.h"
#include "framework/ui/loading/LoadingScreenManager.h"

namespace Ostrels {

// Needs a world with an active scene. The stopwatch starts with OnSceneStartLoading and not with
// the request, so LoadTime leaves out the wait for the loading screen and the unloading.
SceneManager::SceneManager() {
    _initialScene.Name = Core::World()->Scenes().Active()->Name;
    OnSceneStartLoading.Add([this](const SceneInfo& scene, const SceneInfo&) {
        _stopwatch = std::chrono::steady_clock::now();
        Logger::Log("Start loading scene " + scene.Name + " tags " + TagExt::Print(scene.Tags));
    });
    OnSceneFinishedLoading.Add([](const SceneInfo& scene, const SceneInfo&) {
        Logger::Log("Finish loading scene " + scene.Name + " tags " + TagExt::Print(scene.Tags) +
                    " Load time: " + std::to_string(scene.LoadTime) + "ms");
    });
}

void SceneManager::LoadBundleScene(const std::string& address, const std::vector<int32_t>& tags,
                                   const std::string& loadingScreen, ISceneLoadListener* listener, bool canCancel) {
    AssetBundlesManager* const bundles = Core::AssetBundlesManager();
    if (bundles && bundles->IsModuleLoading()) {
        Logger::LogError("Can't load scene " + address + " while the content is being prepared");
        return;
    }
    if (!Core::Settings() || Core::Settings()->LoadingScene().empty()) {
        Logger::LogError("Can't load scene, LoadingScene not found");
        return;
    }
    // _canCancel still describes the load under way here; the value of the new request replaces it
    // further down.
    if (_canCancel && IsLoadingScene()) {
        CancelLoad({address, tags}, loadingScreen, listener);
        return;
    }
    _hasNextScene = false;
    _canCancel = canCancel;
    // The listener of the former scene hears of its end now, before the unloading begins. One that
    // also follows the new scene is not told.
    if (_currentListener && listener != _currentListener.Get()) _currentListener->OnSceneUnloaded();
    if (LoadingScreenManager* screens = Core::LoadingScreen()) {
        if (!loadingScreen.empty()) screens->SetCurrentLoadingScreen(loadingScreen, true);
        screens->AddLoadingObject(this);
    }
    _previousScene = std::move(_currentScene);
    _currentScene = {address, tags};
    _currentListener = listener;
    _startLoadingTime = Core::World()->Clock.RealTime();
    _sceneProgress = 0;
    _state = State::UnloadPreviousScene;
    Logger::Log("Scene load requested " + address);
}

// May run again while an earlier cancellation is settling; the scene given up is then the parked
// one. If A is loading and B and then C are asked for, the first call reports A as cancelled, the
// second B, and C gets loaded.
void SceneManager::CancelLoad(SceneInfo next, const std::string& loadingScreen, ISceneLoadListener* listener) {
    _previousScene = _hasNextScene ? _nextScene : _currentScene;
    Logger::Log("Cancel scene load " + _previousScene.Name);
    if (_currentListener) _currentListener->OnSceneLoadCancelled();
    _nextScene = std::move(next);
    _hasNextScene = true;
    _nextSceneLoadingScreen = loadingScreen;
    _currentListener = listener;
    _state = State::CancelLoad;
    // The handle is kept until SettleCancelledLoads finds the load done, so that the next scene
    // does not start beside it.
    if (_sceneHandler.IsValid()) _cancelledHandlers.push_back(std::exchange(_sceneHandler, {}));
    // Raised last and with a copy: a handler may ask for yet another scene, which changes
    // _previousScene.
    OnSceneCancelLoading.Raise(SceneInfo(_previousScene));
}

// Leaves the state machine alone and raises both events within the call, so LoadTime covers little
// more than the handlers of OnSceneStartLoading.
void SceneManager::MockLoadScene(const std::string& address, const std::vector<int32_t>& tags,
                                 ISceneLoadListener* listener) {
    _previousScene = std::move(_currentScene);
    _currentScene = {address, tags};
    OnSceneStartLoading.Raise(_currentScene, _previousScene);
    StopWatch();
    OnSceneFinishedLoading.Raise(_currentScene, _previousScene);
    _currentListener = listener;
    if (listener) listener->OnSceneLoadComplete();
}

void SceneManager::ModuleUpdate(float) {
    Engine::Scenes& scenes = Core::World()->Scenes();
    switch (_state) {
        case State::Idle:
            return;
        case State::UnloadPreviousScene: {
            LoadingScreenManager* const screens = Core::LoadingScreen();
            // An active loading screen must cover everything before the old scene goes; without
            // one the change starts at once.
            if (screens && screens->IsActive() && !screens->IsActiveAndFullyDisplayed()) return;
            _loadingSceneHandler = scenes.Load(Core::Settings()->LoadingScene());
            _frameDelay = 1;
            _state = State::WaitingUnloadPreviousScene;
            return;
        }
        case State::WaitingUnloadPreviousScene:
            return WaitForLoadingScene();
        case State::UnloadScene:
            return UnloadScene();
        case State::Preload:
            return Preload();
        case State::LoadingScene:
            // A completion of 0.75 gives 0.65, which GetLoadingProgress reports as 19 of 30. The
            // full value is set in ActivateScene.
            _sceneProgress = std::clamp(_sceneHandler.Completion() - 0.1f, 0.0f, 1.0f);
            if (_sceneHandler.IsDone()) _state = State::ActivateScene;
            return;
        case State::ActivateScene:
            return ActivateScene();
        case State::CancelLoad:
            return SettleCancelledLoads();
    }
}

// The small scene accounts for the first tenth of the progress. Once it is loaded, one more update
// passes while _frameDelay goes from 1 to 0; then it is set to 2 for UnloadScene.
void SceneManager::WaitForLoadingScene() {
    _sceneProgress = 0.1f * _loadingSceneHandler.Completion();
    if (!_loadingSceneHandler.IsDone()) return;
    if (!_loadingSceneHandler.Succeeded()) return Fail(Core::Settings()->LoadingScene());
    if (_frameDelay > 0) {
        _frameDelay = 0;
        return;
    }
    _frameDelay = 2;
    _state = State::UnloadScene;
}

void SceneManager::UnloadScene() {
    // _frameDelay arrives as 2, so the event is raised at 2, 1 and 0, and the third call moves on.
    OnSceneUnloaded.Raise(SceneInfo(_previousScene));
    if (_state != State::UnloadScene) return;  // somebody has asked for another scene
    if (_frameDelay > 0) {
        _frameDelay--;
        return;
    }
    _frameDelay = 1;
    // Set before the event, so that a handler asking for another scene is not overruled. Blockers
    // added by handlers count in time, as Preload first looks at them in the next update.
    _state = State::Preload;
    OnSceneStartLoading.Raise(SceneInfo(_currentScene), SceneInfo(_previousScene));
}

void SceneManager::Preload() {
    // Asked again after the spare frame below, so a blocker that turns up during that frame still
    // holds the load back.
    if (IsSceneActivatorBlocked() || !Core::Initialized()) return;
    if (_frameDelay >= 1) {
        _frameDelay = 0;
        return;
    }
    _sceneHandler = Core::World()->Scenes().Load(_currentScene.Name);
    _state = State::LoadingScene;
}

void SceneManager::ActivateScene() {
    if (!_sceneHandler.Succeeded()) return Fail(_currentScene.Name);
    // Counted from the request: a scene that is ready after 0.4 seconds stays in this state until
    // more than one second has passed.
    if (Core::World()->Clock.RealTime() - _startLoadingTime <= static_cast<double>(MinLoadingTime)) return;
    _sceneProgress = 1;
    if (LoadingScreenManager* screens = Core::LoadingScreen()) screens->RemoveLoadingObject(this, 0);
    _state = State::Idle;
    StopWatch();
    // Copied after StopWatch, so they carry the load time, and before the callbacks, which may ask
    // for the next scene and thereby replace both members.
    const SceneInfo current = _currentScene, previous = _previousScene;
    if (_currentListener) _currentListener->OnSceneLoadComplete();
    OnSceneFinishedLoading.Raise(current, previous);
}

void SceneManager::SettleCancelledLoads() {
    if (_loadingSceneHandler.IsValid() && !_loadingSceneHandler.IsDone()) return;
    std::erase_if(_cancelledHandlers, [](Engine::SceneLoad& load) { return !load.IsValid() || load.IsDone(); });
    if (!_cancelledHandlers.empty()) return;
    // Must be Idle before the call below, or LoadBundleScene would take the parked request for one
    // more cancellation. The listener is passed on unchanged, so it gets no OnSceneUnloaded.
    _state = State::Idle;
    const SceneInfo next = _nextScene;
    LoadBundleScene(next.Name, next.Tags, _nextSceneLoadingScreen, _currentListener.Get(), true);
}

void SceneManager::Fail(const std::string& scene) {
    Logger::LogError("The scene " + scene + " could not be loaded");
    _state = State::Idle;
    _sceneHandler.Release();
    if (LoadingScreenManager* screens = Core::LoadingScreen()) screens->RemoveLoadingObject(this, 0);
    // Let go before it is told, so that a request made from the callback can set a listener of its
    // own.
    const Engine::Ref<ISceneLoadListener> listener = std::exchange(_currentListener, {});
    if (listener) listener->OnSceneLoadCancelled();
    OnSceneCancelLoading.Raise(SceneInfo(_currentScene));
    if (App* app = Core::App()) {
        app->ShowErrorOnInitializationPopup("This part of the game could not be opened. Please try again.");
    }
}

void SceneManager::StopWatch() {
    const auto elapsed = std::chrono::steady_clock::now() - _stopwatch;
    _currentScene.LoadTime = std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count();
}

// A null entry stands for a blocker without CanPreloadScene, which blocks by being present.
// Modules that are still loading block too, if they say so themselves.
bool SceneManager::IsSceneActivatorBlocked() const {
    const auto isBlocking = [](const auto& blocker) { return !blocker.second || !blocker.second->CanPreloadScene(); };
    return std::ranges::any_of(_sceneActivatorBlockers, isBlocking) ||
           std::ranges::any_of(Core::Modules()->LoadingModules(),
                               [](IModule* module) { return module->BlockSceneActivationOnLoading(); });
}

}  // namespace Ostrels

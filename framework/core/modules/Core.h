#pragma once
#include <chrono>
#include <cstdint>
#include <memory>

#include "engine/world/Event.h"
#include "engine/world/Object.h"
#include "engine/world/Scenes.h"
#include "framework/core/modules/Modules.h"
#include "framework/core/objects/UpdateMode.h"
#include "framework/core/time/CoreTime.h"

namespace Engine {
class SceneObject;
class World;
}  // namespace Engine

namespace Ostrels {

class App;
class AssetBundlesManager;
class AudioController;
class BaseBuildPipelineSettings;
class CameraManager;
class ConfigurationsManager;
class CoreRoutine;
class CoreSettings;
class HttpRequests;
class InputModule;
class LoadingScreenManager;
class Localization;
class Logger;
class MonoObjects;
class MyIpModule;
class PauseManager;
class RemoteConfig;
class SceneManager;

/// The root of the application: its clock, its modules and the four phases that drive them. One is current at a time
/// and reached through the static functions, which answer null, false or the default while there is none.
class Core {
public:
    /// Starts the application in that world. Call it before the first scene is loaded: components that wake earlier are
    /// never taken into the framework's care.
    static void StaticInitialize(Engine::World& world);
    /// Asks for a soft restart: loads the boot scene, then disposes every module and starts anew.
    static void Reset();

    static bool IsNull() { return _core == nullptr; }
    static bool IsValid() { return _core && !_core->_disposed; }
    /// Start-up has finished: no module is loading.
    static bool Initialized() { return _core && _core->_initialized; }
    static bool IsDisposing() { return _core && _core->_disposeBegin; }
    static bool IsReInitializing() { return _core && _core->_bootScene.IsDone(); }
    /// The phase being run, or the last one between two phases.
    static UpdateMode CurrentUpdateMode() { return _core ? _core->_currentUpdateMode : UpdateMode::Update; }
    static Ostrels::Modules* Modules() { return _core ? _core->_modules.get() : nullptr; }
    static CoreTime* Time() { return _core ? &_core->_time : nullptr; }
    /// Null when the configurations hold none.
    static const CoreSettings* Settings() { return _core ? _core->_settings.get() : nullptr; }
    /// What the build process says about this build; null when it says nothing.
    static std::shared_ptr<const BaseBuildPipelineSettings> BuildSettings() { return _core ? _core->_build : nullptr; }
    static Engine::World* World() { return _core ? &_core->_world : nullptr; }

    /// The module of exactly that class, or null.
    template <class T>
    static T* GetModule() {
        return Modules() ? Modules()->GetModule<T>() : nullptr;
    }
    // The same for the framework's own. Include the module's header where you call one; leave the template argument
    // out.
    template <class T = Ostrels::App>
    static T* App() {
        return GetModule<T>();
    }
    template <class T = Ostrels::AssetBundlesManager>
    static T* AssetBundlesManager() {
        return GetModule<T>();
    }
    template <class T = Ostrels::AudioController>
    static T* AudioController() {
        return GetModule<T>();
    }
    template <class T = Ostrels::CameraManager>
    static T* CameraManager() {
        return GetModule<T>();
    }
    template <class T = ConfigurationsManager>
    static T* Configurations() {
        return GetModule<T>();
    }
    template <class T = Ostrels::HttpRequests>
    static T* HttpRequests() {
        return GetModule<T>();
    }
    template <class T = InputModule>
    static T* Input() {
        return GetModule<T>();
    }
    template <class T = LoadingScreenManager>
    static T* LoadingScreen() {
        return GetModule<T>();
    }
    template <class T = Ostrels::Localization>
    static T* Localization() {
        return GetModule<T>();
    }
    template <class T = Ostrels::MonoObjects>
    static T* MonoObjects() {
        return GetModule<T>();
    }
    template <class T = MyIpModule>
    static T* MyIpInfo() {
        return GetModule<T>();
    }
    template <class T = Ostrels::PauseManager>
    static T* PauseManager() {
        return GetModule<T>();
    }
    template <class T = Ostrels::RemoteConfig>
    static T* RemoteConfig() {
        return GetModule<T>();
    }
    template <class T = CoreRoutine>
    static T* Routines() {
        return GetModule<T>();
    }
    template <class T = Ostrels::SceneManager>
    static T* SceneManager() {
        return GetModule<T>();
    }

    explicit Core(Engine::World& world);
    ~Core();
    Core(const Core&) = delete;
    Core& operator=(const Core&) = delete;

    // The phases; CoreMono calls them. After Dispose they do nothing.
    void Update();
    void FixedUpdate();
    void LateUpdate();
    void EndOfFrameUpdate();

    /// Disposes every module.
    void Dispose();
    /// The scene object of this Core has gone: the application ends, unless a soft restart has already taken over.
    void Destroy();

private:
    void Create(std::unique_ptr<Logger> logger);
    /// Tells the modules once that all of them have loaded; false while some still do.
    bool Initialize(float deltaTime);
    void ApplySettings();

    static Core* _core;

    Engine::World& _world;
    std::unique_ptr<Ostrels::Modules> _modules;
    CoreTime _time;
    bool _initialized = false;
    Engine::Ref<Engine::SceneObject> _mono;
    bool _disposed = false;
    bool _disposeBegin = false;
    Engine::SceneLoad _bootScene;  // valid once a soft restart was asked for, which begins when it is done
    std::shared_ptr<const CoreSettings> _settings;
    std::shared_ptr<const BaseBuildPipelineSettings> _build;
    UpdateMode _currentUpdateMode = UpdateMode::Update;
    std::chrono::steady_clock::time_point _startTime;
};

}  // namespace Ostrels

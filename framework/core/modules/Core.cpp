/*
 * Starts, drives, restarts and ends the application's modules. StaticInitialize makes a Core
 * current, hands it to a CoreMono on a scene object that survives scene loads, and then creates
 * the modules. From then on the four phases pass each frame on to the modules, and Update also
 * polls Initialize until all have loaded. Reset only requests the boot scene; a later Update sees
 * that it is done, disposes this Core and starts a new one.
 */
#include "framework/core/modules/Core.h"

#include "engine/world/AssetCatalogue.h"
#include "engine/world/World.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/CoreMono.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/analytics/AnalyticsModule.h"

namespace Ostrels {

Core* Core::_core = nullptr;

Core::Core(Engine::World& world) : _world(world), _time(world.Clock), _startTime(std::chrono::steady_clock::now()) {}

Core::~Core() {
    if (!_disposed) Dispose();
    // After a soft restart the pointer may already belong to the successor, which must stay
    // current.
    if (_core == this) _core = nullptr;
}

void Core::StaticInitialize(Engine::World& world) {
    // The log comes first, so that it hears everything that follows.
    auto logger = std::make_unique<Logger>();
    auto created = std::make_unique<Core>(world);
    Core& core = *created;
    // Create looks modules up through the static functions, which answer null until this is set.
    _core = &core;

    Engine::SceneObject& object = world.Create("Core");
    object.SurviveSceneLoads();
    object.Add<CoreMono>().SetCore(std::move(created));
    core._mono = &object;
    // The reference is needed here because the pointer was moved to CoreMono above.
    core.Create(std::move(logger));
}

void Core::Create(std::unique_ptr<Logger> logger) {
    // Found before any module exists, so that modules can ask for BuildSettings from their
    // creation on.
    _build = _world.Assets().Find<BuildPipelineSettings>(BaseBuildPipelineSettings::ResourcesPath);
    _modules = std::make_unique<Ostrels::Modules>();
    _modules->AddModule(std::move(logger), false);
    Logger::Log("Start Core");
    _modules->CreateInitialModules();
    _modules->InitializeInitialModules();
    if (auto* analytics = AnalyticsModule::Instance()) analytics->AppAnalytics().SendAppOpen();

    if (!Configurations() || !Configurations()->TryGetConfiguration(_settings)) {
        const char* const message = "CoreSettings not found, can't initialize Core";
        Logger::LogError(message);
        if (App()) App()->ShowErrorOnInitializationPopup(message);
        // The modules stay in place, but Settings() remains null and the world's frame options are
        // left untouched.
        return;
    }
    ApplySettings();
}

void Core::ApplySettings() {
    // The options are looked up by the platform's lower-case name, such as "android". Without a
    // build or an entry for it the world keeps its own values.
    const auto* options = _build ? _settings->TryGetOptions(SupportedPlatforms::GetName(_build->Platform())) : nullptr;
    if (!options) return;
    _world.Application.TargetFrameRate = options->FrameRate();
    _world.Application.VSyncCount = options->VSyncCount();
    _world.Application.RunInBackground = options->RunInBackground();
    _world.Screen.NeverSleep = options->NeverSleep();
}

void Core::Update() {
    if (_disposed) return;
    _currentUpdateMode = UpdateMode::Update;
    // Also without its scene: a restart that was asked for must not hang.
    if (_bootScene.IsDone()) {
        // Dispose comes before the object goes: it sets _disposeBegin, so a Destroy that follows
        // returns early and does not touch _core. The return below is needed because _modules is
        // null by then.
        Dispose();
        if (_mono) _mono->Destroy();
        StaticInitialize(_world);
        return;
    }
    _time.Update();
    // The result is ignored on purpose: modules get their updates while others are still loading.
    Initialize(_time.DeltaTime());
    _modules->Update(_time.DeltaTime());
}

void Core::FixedUpdate() {
    if (_disposed) return;
    _currentUpdateMode = UpdateMode::FixedUpdate;
    _time.SetFrame();
    _time.SetUnscaledFixedTime();
    _modules->FixedUpdate(_time.FixedDeltaTime());
}

void Core::LateUpdate() {
    if (_disposed) return;
    _currentUpdateMode = UpdateMode::LateUpdate;
    _modules->LateUpdate(_time.DeltaTime());
}

void Core::EndOfFrameUpdate() {
    if (_disposed) return;
    _currentUpdateMode = UpdateMode::EndOfFrameUpdate;
    _modules->EndOfFrameUpdate(_time.DeltaTime());
}

bool Core::Initialize(float deltaTime) {
    if (_initialized) return true;
    if (!_modules->Initialize(deltaTime)) return false;
    const auto elapsed = std::chrono::steady_clock::now() - _startTime;
    const int64_t milliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(elapsed).count();
    Logger::Log("Core initialized in " + std::to_string(milliseconds) + "ms");
    // Set before OnCoreReady, so that modules asking Initialized() there get true. It also keeps
    // the log entry, the analytics event and OnCoreReady to once per Core.
    _initialized = true;
    if (auto* analytics = AnalyticsModule::Instance()) analytics->AppAnalytics().SendAppInitialized(milliseconds);
    _modules->OnCoreReady();
    return true;
}

void Core::Reset() {
    // A valid load means that a restart is already under way, so further requests are dropped.
    if (!_core || _core->_bootScene.IsValid()) return;
    Engine::Scenes& scenes = _core->_world.Scenes();
    // Without settings the scene with index 0 serves as the boot scene.
    _core->_bootScene = Settings() ? scenes.Load(Settings()->BootSceneName()) : scenes.Load(0);
}

void Core::Dispose() {
    // Raised first, so that modules can see IsDisposing() while they are being disposed. The log
    // entry is written while the logger, itself a module, still exists.
    _disposeBegin = true;
    Logger::Log("Dispose Core");
    if (!_disposed) {
        // Modules are disposed before the container is released, so they can still reach each
        // other through GetModule.
        _modules->Dispose();
        _modules.reset();
        _disposed = true;
    }
    _initialized = false;
}

void Core::Destroy() {
    // Already true when Update has begun a restart; _core is then left for StaticInitialize to
    // replace.
    if (_disposeBegin) return;
    Dispose();
    if (_core == this) _core = nullptr;
}

}  // namespace Ostrels

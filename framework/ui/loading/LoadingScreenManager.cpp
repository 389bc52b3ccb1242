/*
 * Keeps a list of unfinished work, holds a loading screen up until that list is empty and derives
 * the bar from it. Add files each piece of work under the current section, Remove moves its units
 * to the ready side, and ModuleUpdate lets the screen go once Core is initialised and nothing is
 * left. SetCurrentLoadingScreen chooses the section and the weights, so it should come before the
 * work it is to cover. Progress weighs the sections against each other. The pop-up is kept apart
 * from all this, with one open at a time.
 */
#include "framework/ui/loading/LoadingScreenManager.h"

#include <algorithm>

#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/TermsAndConditionsModule.h"
#include "framework/ui/loaders/AssetBundleUtils.h"
#include "framework/ui/loaders/AssetBundlesManager.h"
#include "framework/ui/loading/InitialLoadingPopup.h"
#include "framework/ui/loading/LoadingScreenConfig.h"
#include "framework/ui/scenes/SceneManager.h"

namespace Ostrels {

namespace {

constexpr const char* InitialScreen = "initial";
/// Stands for the screens that a new scene still has to open.
constexpr const char* PostSceneMarker = "waitPostScene";

}  // namespace

void LoadingScreenManager::OnCreate() {
    Engine::AssetCatalogue& assets = Core::World()->Assets();
    if (Core::Configurations() && Core::Configurations()->TryGetConfiguration(_config)) {
        _popup = assets.Find<Engine::Template>(_config->InitialLoadingPopupResourcePath);
        if (const auto view = assets.Find<Engine::Template>(_config->InitialLoadingScreenResourcePath)) {
            _templates[InitialScreen] = view;
            SetCurrentLoadingScreen(InitialScreen, false);
        } else {
            Logger::LogError("Failed load initial loading screen");
        }
        // Set here although the loads start in OnDependenciesReady, so that the module counts as
        // loading in the meantime. OnTemplateLoaded takes one off for each template, loaded or
        // failed.
        _loadingCount = static_cast<int32_t>(_config->LoadingTemplates.size());
    }
    if (SceneManager* scenes = Core::SceneManager()) {
        _sceneListener = scenes->OnSceneFinishedLoading.Subscribe(
            [this](const SceneInfo&, const SceneInfo&) { RemoveLoadingObject(PostSceneMarker, 0); });
    }
}

std::vector<ModuleType> LoadingScreenManager::GetDependencies() {
    return {typeid(AssetBundlesManager), typeid(TermsAndConditionsModule), typeid(MaintenanceModule)};
}

void LoadingScreenManager::OnDependenciesReady() {
    if (!_config) return;
    for (const LoadingScreenConfig::LoadingTemplate& screen : _config->LoadingTemplates) {
        const Engine::AssetHandle handle = Core::World()->Assets().Load(screen.Template, typeid(Engine::Template));
        _loadingHandles.push_back(handle);
        // The key is copied into the callback, which can run long after this loop.
        handle.OnComplete(
            [this, key = screen.Key](const Engine::AssetHandle& loaded) { OnTemplateLoaded(key, loaded); });
    }
}

void LoadingScreenManager::OnTemplateLoaded(const std::string& key, const Engine::AssetHandle& handle) {
    if (!handle.IsValid()) return;  // disposed meanwhile
    _loadingCount--;
    if (const auto loaded = handle.Result<Engine::Template>()) {
        // Keeps an entry that is already there, so a configured template with the key "initial"
        // doesn't replace the one from OnCreate.
        _templates.emplace(key, loaded);
    } else {
        Logger::LogError("Error on load loading screen " + key);
    }
}

void LoadingScreenManager::Dispose() {
    // Tells removals that are still waiting in WaitAndRemove to leave the list alone.
    _disposed = true;
    _sceneListener.Disconnect();
    _templates.clear();
    AssetBundleUtils::Dispose(std::exchange(_loadingHandles, {}));
    // The current screen joins the fading ones so that one loop destroys them all. It may be null,
    // hence the test in the loop.
    _fading.push_back(_currentLoadingScreen);
    for (const auto& screen : std::exchange(_fading, {})) {
        if (screen) screen->GetSceneObject()->Destroy();
    }
    _currentLoadingScreen = nullptr;
    HidePopup();
    _loadingObjects.clear();
}

void LoadingScreenManager::ModuleUpdate(float) {
    // Work that follows on must be added before this runs with an empty list, or the screen goes
    // in between.
    if (!Core::Initialized() || !_loadingObjects.empty() || !_currentLoadingScreen) return;
    std::erase_if(_fading, [](const auto& screen) { return !screen; });
    _fading.push_back(_currentLoadingScreen);  // only who lives on can end the fade
    _currentLoadingScreen->Disable();
    // From here on IsActive is false, so a new screen can open while the old one still fades.
    _currentLoadingScreen = nullptr;
}

void LoadingScreenManager::SetCurrentLoadingScreen(const std::string& id, bool isScene) {
    // Returns before the sections are touched: a screen that is already up keeps its weights and
    // counts.
    if (IsActive()) return;
    if (!Core::Initialized()) {
        _currentLoadingSection = CoreSection;
    } else if (isScene) {
        // Wipes the weights together with the counts, so SetWeights has to follow.
        for (LoadingSection& section : _loadingSections) section = {};
        _currentLoadingSection = SceneSection;
        SetWeights(0, 90, 10);
    } else {
        _currentLoadingSection = PostSceneSection;
        SetWeights(0, 0, 100);
    }
    // The section and weights hold even if no template has this key; work is then counted without
    // a screen.
    const auto screen = _templates.find(id);
    if (screen == _templates.end()) return;
    Engine::SceneObject* const object = Instantiate(screen->second);
    _currentLoadingScreen = object ? object->GetInChildren<ILoadingScreenView>() : nullptr;
}

void LoadingScreenManager::SetWeights(int32_t core, int32_t scene, int32_t postScene) {
    _loadingSections[CoreSection].Weight = core;
    _loadingSections[SceneSection].Weight = scene;
    _loadingSections[PostSceneSection].Weight = postScene;
}

Engine::SceneObject* LoadingScreenManager::Instantiate(const std::shared_ptr<const Engine::Template>& source) const {
    Engine::SceneObject* const object = Core::World()->Instantiate(source);
    if (object) object->SurviveSceneLoads();
    return object;
}

void LoadingScreenManager::Add(const WorkGroup& object, ILoadingScreenProgress* progress) {
    if (std::ranges::find(_loadingObjects, object, &LoadingObject::Id) != _loadingObjects.end()) return;
    SceneManager* const scenes = Core::SceneManager();
    const bool isSceneManager = scenes && object == WorkGroup(scenes);
    // The scene manager itself belongs to the scene section whatever the current one is. Work
    // added after it falls into the section behind.
    if (isSceneManager) _currentLoadingSection = SceneSection;
    const LoadingObject& added = _loadingObjects.emplace_back(LoadingObject{object, progress, _currentLoadingSection});
    // Must come before the marker is added below, since that can move the vector's elements and
    // leave this reference dangling. A progress weight of 30 makes 31 units: 30 that can fill
    // gradually and one that comes with the removal.
    _loadingSections[added.Section].LoadingCount += added.Units();
    if (!isSceneManager) return;
    _currentLoadingSection = PostSceneSection;
    // Keeps the screen up between the end of the scene manager's work and the event that the scene
    // has finished loading, which takes the marker away.
    if (Core::World()->Scenes().Active()->Name != scenes->InitialScene().Name) AddLoadingObject(PostSceneMarker);
}

void LoadingScreenManager::Remove(const WorkGroup& object) {
    const auto found = std::ranges::find(_loadingObjects, object, &LoadingObject::Id);
    if (found == _loadingObjects.end()) return;
    // Read before the erase, which ends the life of the entry. Units also asks the object for its
    // weight, so the object must still exist.
    _loadingSections[found->Section].ReadyCount += found->Units();
    _loadingObjects.erase(found);
}

void LoadingScreenManager::RemoveLoadingObject(const WorkGroup& object, float time) {
    const Engine::FrameClock& clock = Core::World()->Clock;
    const double start = clock.RealTime();
    RemoveLater(object, [&clock, start, time] {
        return clock.RealTime() - start >= static_cast<double>(time * clock.TimeScale());
    });
}

void LoadingScreenManager::RemoveLoadingObjectWithFrameDelay(const WorkGroup& object, int32_t delayFrames) {
    const Engine::FrameClock& clock = Core::World()->Clock;
    const int32_t last = clock.Frame() + delayFrames;
    // With a delay of 2 in frame 100 it is due from frame 102 on. A delay of 0 is due at the first
    // check and needs no routine.
    RemoveLater(object, [&clock, last] { return clock.Frame() >= last; });
}

void LoadingScreenManager::RemoveLater(const WorkGroup& object, std::function<bool()> isDue) {
    if (isDue()) {
        Remove(object);
    } else {
        ContextObjectUtils::AddRoutine(Context::UnscaledContextId, 0, WaitAndRemove(object, std::move(isDue)),
                                       UpdateMode::Update);
    }
}

// Takes copies of both arguments, because it outlives the call that started it.
Enumerator LoadingScreenManager::WaitAndRemove(WorkGroup object, std::function<bool()> isDue) {
    while (!isDue()) co_yield NextStep;
    if (!_disposed) Remove(object);
}

float LoadingScreenManager::Progress() {
    float sum = 0;
    int32_t weights = 0;
    for (int i = 0; i < SectionCount; i++) {
        const int32_t weight = _loadingSections[i].Weight;
        sum += static_cast<float>(weight) * ProgressOf(static_cast<LoadingSectionType>(i));
        weights += weight;
    }
    // The weights add up to 100 in every setting used here, so the divisor isn't zero. With
    // weights 70, 20 and 10 and only the core section half done, the result is 35 / 100 = 0.35.
    return sum / static_cast<float>(weights);
}

float LoadingScreenManager::ProgressOf(LoadingSectionType type) {
    LoadingSection& section = _loadingSections[type];
    // A section without work counts as 0, which also avoids dividing by zero.
    if (section.LoadingCount == 0) return 0;
    int32_t ready = section.ReadyCount;
    for (const LoadingObject& object : _loadingObjects) {
        // Work still listed adds what it reports so far. With 32 units in the section, none ready
        // and 22 reported, that is 22 / 32, about 0.69.
        if (object.Section == type && object.Progress) ready += object.Progress->GetLoadingProgress();
    }
    // New work raises the total and would pull the bar back: 1 of 2 units is 0.5, but 1 of 3 only
    // 0.33. The highest value so far is kept instead.
    section.PreviousProgress =
        std::max(section.PreviousProgress, static_cast<float>(ready) / static_cast<float>(section.LoadingCount));
    return section.PreviousProgress;
}

void LoadingScreenManager::ShowPopup(Popup popup) {
    Logger::Log("Show Loading Popup: " + popup.Message);
    // Must come before the assignment, because it resets _openPopup.
    HidePopup();
    _openPopup = std::move(popup);
    Engine::SceneObject* const object = _popup ? Instantiate(_popup) : nullptr;
    // Stays null without a template; OpenPopup still reports the request then.
    _popupInstance = object;
    if (auto* view = object ? object->GetInChildren<InitialLoadingPopup>() : nullptr) view->Initialize(*_openPopup);
}

void LoadingScreenManager::HidePopup() {
    if (_popupInstance) _popupInstance->Destroy();
    _popupInstance = nullptr;
    _openPopup.reset();
}

}  // namespace Ostrels

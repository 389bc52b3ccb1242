#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Object.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/UpdatableGroup.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/ui/loading/LoadingScreenProgress.h"

namespace Engine {
class SceneObject;
class Template;
}  // namespace Engine

namespace Ostrels {

class LoadingScreenConfig;

/// The component that is a loading screen.
class ILoadingScreenView {
public:
    virtual ~ILoadingScreenView() = default;
    virtual Engine::SceneObject* GetSceneObject() = 0;
    /// Hides, and destroys the object when nothing of it is seen any more.
    virtual void Disable() = 0;
    /// Covers everything behind it.
    virtual bool FullyDisplayed() const = 0;
};

/// Keeps a loading screen up while anybody has work to finish, and knows how much of it is done.
class LoadingScreenManager : public IModule {
public:
    struct Popup {
        std::string Message;
        std::string Title;
        std::function<void()> ConfirmAction;
        std::function<void()> CancelAction;
        bool HideCancel = false;
        std::optional<std::string> ConfirmText;
        std::optional<std::string> CancelText;
    };

    /// An object with virtual functions, or a text as a marker. It counts once and must be removed before it goes.
    template <class T>
    requires std::is_polymorphic_v<T>
    void AddLoadingObject(T* object) { Add(object, dynamic_cast<ILoadingScreenProgress*>(object)); }
    void AddLoadingObject(const std::string& marker) { Add(marker, nullptr); }
    /// After so many seconds; at once for 0.
    void RemoveLoadingObject(const WorkGroup& object, float time);
    void RemoveLoadingObjectWithFrameDelay(const WorkGroup& object, int32_t delayFrames);
    size_t LoadingObjectCount() const { return _loadingObjects.size(); }

    /// Shows the screen with that key, unless one is up already. A scene load starts the bar anew.
    void SetCurrentLoadingScreen(const std::string& id, bool isScene);
    bool IsActive() const { return static_cast<bool>(_currentLoadingScreen); }
    bool IsActiveAndFullyDisplayed() const { return IsActive() && _currentLoadingScreen->FullyDisplayed(); }
    /// 0 to 1; never falls while one thing loads.
    float Progress();

    /// What the screen says before the percentage.
    void SetMessage(std::string message) { _message = std::move(message); }
    const std::string& Message() const { return _message; }

    /// Shows a question or an error while the screens of the game cannot; it takes the place of an earlier one.
    void ShowPopup(Popup popup);
    void HidePopup();
    /// The pop-up that is open, or null.
    const Popup* OpenPopup() const { return _openPopup ? &*_openPopup : nullptr; }

    void OnCreate() override;
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _loadingCount > 0; }
    void ModuleUpdate(float deltaTime) override;

private:
    enum LoadingSectionType { CoreSection, SceneSection, PostSceneSection, SectionCount };

    struct LoadingObject {
        WorkGroup Id;
        ILoadingScreenProgress* Progress;
        LoadingSectionType Section;

        int32_t Units() const { return Progress ? 1 + Progress->GetLoadingWeight() : 1; }
    };
    /// One stretch of the bar.
    struct LoadingSection {
        int32_t Weight = 0;
        int32_t LoadingCount = 0;
        int32_t ReadyCount = 0;
        float PreviousProgress = 0;
    };

    void Add(const WorkGroup& object, ILoadingScreenProgress* progress);
    void Remove(const WorkGroup& object);
    void RemoveLater(const WorkGroup& object, std::function<bool()> isDue);
    Enumerator WaitAndRemove(WorkGroup object, std::function<bool()> isDue);
    float ProgressOf(LoadingSectionType section);
    void SetWeights(int32_t core, int32_t scene, int32_t postScene);
    /// A copy that outlives scene changes.
    Engine::SceneObject* Instantiate(const std::shared_ptr<const Engine::Template>& source) const;
    void OnTemplateLoaded(const std::string& key, const Engine::AssetHandle& handle);

    Engine::Ref<ILoadingScreenView> _currentLoadingScreen;
    std::vector<Engine::Ref<ILoadingScreenView>> _fading;
    std::vector<LoadingObject> _loadingObjects;
    bool _disposed = false;
    std::shared_ptr<const LoadingScreenConfig> _config;
    std::map<std::string, std::shared_ptr<const Engine::Template>> _templates;
    std::vector<Engine::AssetHandle> _loadingHandles;
    std::shared_ptr<const Engine::Template> _popup;
    Engine::Ref<Engine::SceneObject> _popupInstance;
    std::optional<Popup> _openPopup;
    int32_t _loadingCount = 0;
    std::string _message;
    LoadingSectionType _currentLoadingSection = CoreSection;
    LoadingSection _loadingSections[SectionCount]{{.Weight = 70}, {.Weight = 20}, {.Weight = 10}};
    Engine::Subscription _sceneListener;
};

}  // namespace Ostrels

#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/Event.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/Context.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/loaders/AssetsLoader.h"
#include "framework/ui/navigation/UIStateMachine.h"
#include "framework/ui/widgets/IButtonGroup.h"

namespace Ostrels {

class UINavigationSettings;
class UINavigationView;

/// Opens and closes all screens, by context and by the ids and tags of the navigation graph. The game's own screens
/// live in "default", which "unscaled" is another name for; screens with machines of their own add further contexts.
/// For an unknown context every question is answered with false or nothing.
///
/// Custom data is whatever the screen expects, such as BasePopUpCustomData; it must hold exactly that type.
class UINavigation : public IModule, public IUpdate, public IScenePreloadBlocker {
public:
    struct GoBackEvent {
        std::string Context;
        std::shared_ptr<UINodeHandler> Handler;  // current now
    };

    static constexpr const char* ContextId = Context::UnscaledContextId;
    static UINavigation* Instance() { return Core::GetModule<UINavigation>(); }

    // --- Forwards
    bool GoNextNode(const std::string& context, int32_t nodeId, const std::any& customData = {});
    /// Follows the link with that tag from the current node.
    bool GoNext(const std::string& context, int32_t tag, const std::any& customData = {});
    /// By the id of a scene node.
    bool SetFirstNode(const std::string& context, int32_t nodeId, const std::any& customData = {});
    /// A screen that the graph does not have, in the layer that the node names; the node must outlive the navigation.
    bool Show(const std::string& context, const UINodeData& node, const std::any& customData = {});

    // --- Back
    bool GoBack(const std::string& context, const std::any& customData = {});
    bool GoBackToTag(const std::string& context, int32_t tag);
    bool GoBackToNode(const std::string& context, int32_t nodeId);
    /// To the screen before that node.
    bool GoBackBeforeNode(const std::string& context, int32_t nodeId);
    bool GoBackBeforeTag(const std::string& context, int32_t tag);
    bool CanGoBack(const std::string& context) const;
    /// Closes one screen and nothing else, wherever it stands in the history. False when it has left already.
    bool Close(const std::string& context, const UINodeHandler& handler);
    /// The newest with that node.
    bool Close(const std::string& context, int32_t nodeId);
    // Nobody goes back while there is a blocker: an object or a text.
    bool IsGoBackBlocked(const std::string& context) const;
    void BlockGoBack(const std::string& context, const WorkGroup& blocker);
    void UnBlockGoBack(const std::string& context, const WorkGroup& blocker);
    /// Raised when a way back has succeeded.
    Engine::Event<const GoBackEvent&> OnGoBack;

    // --- What is open. Handlers stay good until the history changes.
    bool TryGetCurrentHandler(const std::string& context, std::shared_ptr<UINodeHandler>& handler) const;
    bool TryGetCurrentSceneHandler(const std::string& context, std::shared_ptr<UINodeHandler>& handler) const;
    bool IsCurrentNode(const std::string& context, int32_t nodeId) const;
    /// Anywhere in the history.
    bool IsOpen(const std::string& context, int32_t nodeId) const { return FindHandler(context, nodeId) != nullptr; }
    /// Null for an unknown context.
    const std::vector<std::shared_ptr<UINodeHandler>>* GetHistory(const std::string& context) const;
    /// The current screen, or null.
    Engine::SceneObject* LastHistorySceneObject(const std::string& context) const;
    /// The node around the current one, 0 in the root layer.
    bool TryGetActiveLayer(const std::string& context, int32_t& layerId) const;
    /// Forgets where the player came from; the screens stay.
    void CleanHistory(const std::string& context);
    void CleanHistory(const std::string& context, int32_t layerId);
    void ReloadCurrentNodeScene();

    /// The machine belongs to the caller. Throws std::invalid_argument when the context has one.
    void AddUIStateMachine(const std::string& context, UIStateMachine& machine);
    void RemoveUIStateMachine(const std::string& context) { _stateMachinesPerContext.erase(context); }

    /// Every screen opened from now on carries the tag; one for each owner.
    void AddTagToNextNodes(const WorkGroup& owner, int32_t tag) { _tagsToAddToNextNodes.emplace(owner, tag); }
    void RemoveTagFromNextNodes(const WorkGroup& owner) { _tagsToAddToNextNodes.erase(owner); }
    using OwnedTags = std::unordered_map<WorkGroup, int32_t, WorkGroup::Hash>;
    const OwnedTags& TagsToAddToNextNodes() const { return _tagsToAddToNextNodes; }

    // The button that holds a group; it must let go before it is destroyed.
    void AddActiveButtonInGroup(const IButtonGroup& button);
    void RemoveActiveButtonFromGroup(const IButtonGroup& button);
    bool IsActiveButtonInGroup(int32_t group) const { return _activeButtonPerGroups.contains(group); }

    /// Pauses the game or lets it go on.
    void Pause();
    struct Possible {
        bool GoBack = false;
        bool Pause = false;
    };
    /// What the player may do now; the navigation bar shows it.
    Possible CheckCanGoBackAndCanPause();

    /// Null while there is no such configuration.
    const UINavigationSettings* Settings() const { return _settings.get(); }
    const UIGraphData& GraphData() const { return _graphData; }
    /// Whether screens can be opened.
    bool Initialized() const { return Find(Context::DefaultContextId) != nullptr; }

    /// The graph's own first node was considered, since the application started in its boot scene.
    bool FirstSceneStartLoading = false;
    UIStateMachine::BootNodeHook OverrideGetBootFirstNode;
    /// While it answers false, no screen is opened.
    std::function<bool()> CanInitialize;

    void OnCreate() override;
    void Dispose() override;
    bool IsModuleLoading() override;
    void OnDependenciesReady() override;
    std::vector<ModuleType> GetDependencies() override;
    std::string GetInitialContextId() override { return ContextId; }
    void MonoUpdate(float deltaTime) override;
    bool CanPreloadScene() override { return !IsModuleLoading(); }

private:
    UIStateMachine* Find(const std::string& context) const;
    std::shared_ptr<UINodeHandler> FindHandler(const std::string& context, int32_t nodeId) const;
    bool EndMove(bool hasMoved);
    /// What a screen is going to hide takes no touches while it is on its way: they would open another one over it.
    void CoverWhileLoading();
    template <class Move>
    bool GoBackWith(const std::string& context, Move&& move);
    void InvokeOnGoBack(const std::string& context, const UIStateMachine& machine);
    void CreateNavigationView();
    Enumerator Initialize(std::string currentScene, std::string data);
    void PreloadForTheWholeRun();
    void OnSceneStartLoading(const std::string& scene);
    void OnGamePaused();
    void OnGameStartResume();
    /// Start-up cannot go on; the player is told why.
    void Fail(const std::string& reason);

    UIGraphData _graphData;
    std::shared_ptr<const UINavigationSettings> _settings;
    AssetsLoader _assetLoader, _sceneAssetLoader;
    int32_t _isModuleLoading = 0;
    Engine::AssetHandle _viewHandle;
    Engine::Ref<UINavigationView> _view;
    Engine::Ref<Engine::SceneObject> _cover;
    OwnedTags _tagsToAddToNextNodes;
    std::unique_ptr<UIStateMachine> _mainMachine;
    std::map<std::string, Engine::Ref<UIStateMachine>> _stateMachinesPerContext;
    std::map<int32_t, const IButtonGroup*> _activeButtonPerGroups;
    bool _initialized = false;
    RoutineRef _initialisation;
    std::vector<Engine::Subscription> _listeners;
};

/// The same calls in the context of the object that makes them.
namespace UINavigationContextObjectUtils {

bool GoBackToNavigationElement(const IContextObject* object);
bool GoBackToNavigationElementWithTag(const IContextObject* object, int32_t tag);
bool GoToNextNavigationElement(const IContextObject* object, int32_t tag, const std::any& customData = {});
bool GoToNextNodeNavigationElement(const IContextObject* object, int32_t nodeId, const std::any& customData = {});
/// Null when there is none.
Engine::SceneObject* LastNavigationElementSceneObject(const IContextObject* object);
void BlockGoBackNavigation(const IContextObject* object);
void UnBlockGoBackNavigation(const IContextObject* object);

}  // namespace UINavigationContextObjectUtils

}  // namespace Ostrels

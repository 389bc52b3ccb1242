#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/world/Object.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/objects/UpdatableGroup.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/ui/loaders/AssetsLoader.h"
#include "framework/ui/navigation/UIGraphData.h"
#include "framework/ui/navigation/UINodeHandler.h"

namespace Ostrels {

/// The navigation history of one context, and the rules for opening a node and for going back.
class UIStateMachine final : public Engine::Object, public IContextObject {
public:
    using HandlerPointer = UINodeHandler::Pointer;
    /// Gives the object that stands for a node of type Reference.
    using ReferenceResolver = std::function<Engine::SceneObject*(const std::string& assetId)>;
    /// May veto the graph's first node by answering null.
    using BootNodeHook = std::function<const UINodeData*(const UIGraphData& graph)>;

    ReferenceResolver GetReferenceInstance;

    /// The graph must outlive the machine.
    UIStateMachine(const UIGraphData& graph, std::string contextId, int32_t playerIndex, ReferenceResolver resolver);
    ~UIStateMachine() override;

    // --- Where to start. True also when there is nothing to open.
    bool SetFirstNode(const std::string& sceneName, const BootNodeHook& bootFirstNode, const std::any& customData);
    /// By the id of a scene node.
    bool SetFirstNode(int32_t nodeId, const std::any& customData);
    void SetFirstNode(const std::any& customData);

    // --- Forwards
    bool GoToNode(int32_t nodeId, const std::any& customData);
    bool GoToNextNode(int32_t tag, const std::any& customData);

    // --- Back
    /// Over so many entries; 0 leaves the current screen with the containers that were opened for it.
    bool GoBack(size_t index, const std::any& customData);
    bool GoBackToTag(int32_t tag);
    bool GoBackToNode(int32_t nodeId);
    bool GoBackBeforeNode(int32_t nodeId);
    /// To the last screen before those with the tag.
    bool GoBackBeforeTag(int32_t tag);
    bool CanGoBack() const;
    /// Takes one screen away with everything inside it, wherever it stands in the history and whatever else is open.
    /// False when it is not in the history.
    bool Close(const UINodeHandler& handler);
    /// Opens a screen that the graph does not have as if it stood in the layer that it names. It must outlive the
    /// machine.
    void Show(const UINodeData& node, const std::any& customData);
    void BlockGoBack(const WorkGroup& blocker) { _goBackBlockers.insert(blocker); }
    void UnBlockGoBack(const WorkGroup& blocker) { _goBackBlockers.erase(blocker); }
    bool IsGoBackBlocked() const { return !_goBackBlockers.empty(); }

    /// Null when there is none.
    const HandlerPointer& CurrentHandler() const { return _currentHandler; }
    /// The nearest scene around the current node.
    HandlerPointer CurrentSceneHandler() const;
    /// Oldest first.
    const std::vector<HandlerPointer>& History() const { return _history; }
    void CleanHistory() { _history.clear(); }
    void CleanHistory(int32_t layerId);

    /// What the scene's screens want to have loaded ahead. False for an unknown scene.
    bool TryGetPreloadSceneNodes(const std::string& sceneName, AssetsLoader::References& references) const;
    /// What a node may show.
    static void AddNodeReferences(const UINodeData& node, AssetsLoader::References& references);
    /// Opens the current scene anew. Main machine only.
    void ReloadCurrentNodeScene();
    /// Gives the current screen new data.
    void ReloadNode(const std::any& customData);
    void Unload(bool force);

    const UIGraphData& Graph() const { return _graphData; }
    const std::string& ContextId() const { return _contextId; }
    int32_t GetCustomPlayerIndex() const { return _playerIndex; }

    /// Makes a node current, with the containers around it and the entry inside it. A null handler makes a new one.
    void SetCurrentNode(const UINodeData& node, HandlerPointer handler, const std::any& customData,
                        UINodeHandler* parent, bool loadSubNode);

private:
    using Position = std::vector<HandlerPointer>::const_reverse_iterator;

    HandlerPointer FindOpenedWith(HandlerPointer handler) const;
    void ResumeFor(const UINodeHandler& target) const;
    void UnloadPreviousHandlers(const UINodeData& node);
    void UnloadOtherScene();
    void UnloadSiblings(const UINodeData& node);
    void ReloadBelow(const UINodeHandler& handler);
    void RestartContainerSequence(const UINodeHandler& handler, const std::any& customData, LoadingState stateBefore);
    size_t GetGoBackIndex() const;
    bool GoBackOver(Position target, const std::any& customData = {});
    /// The newest entry with that node or tag.
    Position FindNode(int32_t nodeId) const;
    Position FindTag(int32_t tag) const;
    void AddPreloadReferences(int32_t layerId, AssetsLoader::References& references) const;
    Enumerator ReloadSceneRoutine();

    HandlerPointer _currentHandler;
    std::vector<HandlerPointer> _previousUnloadNodes;
    std::vector<HandlerPointer> _history;
    const UIGraphData& _graphData;
    bool _block = false;
    std::string _contextId;
    int32_t _playerIndex;
    bool _isMainMachine;
    std::unordered_set<WorkGroup, WorkGroup::Hash> _goBackBlockers;
    int32_t _firstNodeId = 0;
    /// The screen that a nested machine works for.
    Engine::Ref<UINodeHandler> _owner;
    RoutineRef _reload;
};

}  // namespace Ostrels

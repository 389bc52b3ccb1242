#include "framework/ui/navigation/UIStateMachine.h"

#include <algorithm>

#include "framework/core/modules/Core.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/navigation/UINavigationSettings.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {

UIStateMachine::UIStateMachine(const UIGraphData& graph, std::string contextId, int32_t playerIndex,
                               ReferenceResolver resolver)
    : GetReferenceInstance(std::move(resolver)),
      _graphData(graph),
      _contextId(std::move(contextId)),
      _playerIndex(playerIndex),
      _isMainMachine(_contextId == Context::UnscaledContextId) {
    if (MonoObjects* objects = Core::MonoObjects()) objects->AddObject(*this);
}

UIStateMachine::~UIStateMachine() {
    _reload.Kill();
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

// --- Where to start

bool UIStateMachine::SetFirstNode(const std::string& sceneName, const BootNodeHook& bootFirstNode,
                                  const std::any& customData) {
    const UINodeData* node = _graphData.FindSceneNode(sceneName);
    const UINodeData* const first = _graphData.FindFirstEntryNode();
    if (first && Core::Settings() && sceneName == Core::Settings()->BootSceneName()) {
        if (UINavigation* navigation = UINavigation::Instance()) navigation->FirstSceneStartLoading = true;
        if (bootFirstNode && !bootFirstNode(_graphData)) return false;
        node = first;
    }
    if (!node) return true;
    _firstNodeId = node->Id;
    SetCurrentNode(*node, nullptr, customData, nullptr, true);
    return true;
}

bool UIStateMachine::SetFirstNode(int32_t nodeId, const std::any& customData) {
    if (nodeId == _firstNodeId) return true;
    const UINodeData* const node = _graphData.FindNode(nodeId);
    return node && SetFirstNode(node->GetAssetIdToLoad(customData), nullptr, customData);
}

void UIStateMachine::SetFirstNode(const std::any& customData) {
    if (const UINodeData* first = _graphData.FindFirstEntryNode()) {
        SetCurrentNode(*first, nullptr, customData, nullptr, true);
    }
}

// --- Forwards

bool UIStateMachine::GoToNode(int32_t nodeId, const std::any& customData) {
    const UINodeData* const node = _graphData.FindNode(nodeId);
    if (!node) return false;
    Logger::Log("Go to node " + std::to_string(nodeId));
    Show(*node, customData);
    return true;
}

bool UIStateMachine::GoToNextNode(int32_t tag, const std::any& customData) {
    const UINodeData* const node = _currentHandler ? _graphData.FindNextNode(_currentHandler->Node(), tag) : nullptr;
    if (!node) return false;
    Logger::Log("Go to node " + std::to_string(node->Id) + " " + node->EditorAssetName);
    Show(*node, customData);
    return true;
}

void UIStateMachine::UnloadPreviousHandlers(const UINodeData& node) {
    UnloadOtherScene();
    if (_graphData.GetParentContentType(node) == NodeContentMode::Replace) UnloadSiblings(node);
}

void UIStateMachine::UnloadOtherScene() {
    const auto scene = std::find_if(_history.rbegin(), _history.rend(), [](const HandlerPointer& handler) {
        return handler->State() > LoadingState::Unloading && handler->Node().AssetType == NodeAssetType::Scene;
    });
    // Pop-ups beside the scenes lie over whichever is open, and say nothing about where the player is.
    const auto top = std::find_if(_history.rbegin(), _history.rend(), [this](const HandlerPointer& handler) {
        return _graphData.GetMaxParentNode(handler->Node()).AssetType != NodeAssetType::Content;
    });
    if (scene == _history.rend() || top == _history.rend()) return;
    if (&_graphData.GetMaxParentNode((*top)->Node()) == &(*scene)->Node()) return;
    const std::vector<HandlerPointer> all = _history;
    for (const HandlerPointer& handler : all) handler->Unload(true);
}

void UIStateMachine::UnloadSiblings(const UINodeData& node) {
    const std::vector<HandlerPointer> all = _history;
    std::vector<HandlerPointer> siblings;
    std::ranges::copy_if(all, std::back_inserter(siblings),
                         [&node](const HandlerPointer& handler) { return handler->Node().ParentId == node.ParentId; });
    std::vector<HandlerPointer> toUnload = siblings;
    std::ranges::copy_if(all, std::back_inserter(toUnload), [&siblings](const HandlerPointer& handler) {
        return std::ranges::any_of(
            siblings, [&handler](const HandlerPointer& sibling) { return handler->HasAsParentOnAnyLevel(*sibling); });
    });
    for (const HandlerPointer& handler : toUnload) handler->Unload(false);
}

void UIStateMachine::SetCurrentNode(const UINodeData& node, HandlerPointer handler, const std::any& customData,
                                    UINodeHandler* parent, bool loadSubNode) {
    const bool isNew = !handler;
    LoadingState stateBefore = LoadingState::Unloaded;
    if (isNew) {
        if (parent) _owner = parent;
        const bool isOwnersChild = _owner && _owner->Node().Id == node.ParentId;
        const UINodeData* const parentNode = _graphData.FindNode(node.ParentId);
        const bool isParentOpen = std::ranges::any_of(_history, [&node](const HandlerPointer& other) {
            return other->Node().Id == node.ParentId && other->State() >= LoadingState::Loading;
        });
        if (parentNode && !isParentOpen && !isOwnersChild) {
            const bool opensEntry = node.Type != NodeType::Entry && node.AssetType != NodeAssetType::Scene;
            SetCurrentNode(*parentNode, nullptr, customData, parent, opensEntry);
            // The container's own first screen came with it.
            if (opensEntry && _graphData.GetParentContentType(node) == NodeContentMode::Replace) UnloadSiblings(node);
        }
        handler = UINodeHandler::Create(node, customData, *this, isOwnersChild ? _owner.Get() : parent);
        _currentHandler = handler;
        _history.push_back(handler);
    } else {
        stateBefore = handler->State();
        _currentHandler = handler;
        ReloadBelow(*handler);
    }
    if (const UINavigation* navigation = UINavigation::Instance()) {
        for (const auto& [owner, tag] : navigation->TagsToAddToNextNodes()) handler->Tags.insert(tag);
    }
    RestartContainerSequence(*handler, customData, stateBefore);
    if (!isNew) handler->Load(customData);

    const UINodeData* const next = loadSubNode ? _graphData.FindNextNode(node, UILinkData::DefaultTag) : nullptr;
    if (next) SetCurrentNode(*next, nullptr, customData, nullptr, true);
}

/// What lies under a screen that the player comes back to: the containers around it, and beside it what it overlays.
void UIStateMachine::ReloadBelow(const UINodeHandler& handler) {
    std::vector<HandlerPointer> toLoad;
    int32_t level = handler.Node().ParentId;
    for (auto entry = _history.rbegin(); entry != _history.rend(); ++entry) {
        const UINodeData& node = (*entry)->Node();
        if (entry->get() == &handler) continue;
        if (node.ParentId == level) {
            if (_graphData.GetParentContentType(node) == NodeContentMode::Overlay) toLoad.push_back(*entry);
        } else if (node.Id == level) {
            toLoad.push_back(*entry);
            level = node.ParentId;
        }
    }
    for (auto entry = toLoad.rbegin(); entry != toLoad.rend(); ++entry) (*entry)->Load({});
}

void UIStateMachine::RestartContainerSequence(const UINodeHandler& handler, const std::any& customData,
                                              LoadingState stateBefore) {
    const auto container = std::ranges::find_if(
        _history, [&handler](const HandlerPointer& other) { return other->Node().Id == handler.Node().ParentId; });
    if (container == _history.end()) return;
    IUIContainerSequences* const sequences = (*container)->ContainerSequences();
    const bool changes = customData.has_value() || handler.State() != LoadingState::InstanceCreated;
    if (!changes || !sequences || !sequences->CanExecuteStartSequence(stateBefore)) return;
    SequenceExt::FinishNotNull(sequences->StartChangeContentSequence());
    SequenceExt::RunNotNull(sequences->StartChangeContentSequence());
}

// --- Back

bool UIStateMachine::CanGoBack() const {
    return (!_currentHandler || _currentHandler->Node().CanGoBack) && !_history.empty() && _goBackBlockers.empty();
}

size_t UIStateMachine::GetGoBackIndex() const {
    size_t index = 1;
    while (index < _history.size()) {
        const UINodeData& entry = _history[_history.size() - index]->Node();
        if (_history[_history.size() - index - 1]->Node().Id != entry.ParentId) return index;
        index++;
    }
    return index;
}

/// What was opened during a pause ends it when the player returns to what was open before.
void UIStateMachine::ResumeFor(const UINodeHandler& target) const {
    const UINavigation* const navigation = UINavigation::Instance();
    PauseManager* const pause = Core::PauseManager();
    if (_isMainMachine && navigation && navigation->Settings() && pause && pause->IsPaused() &&
        !target.Tags.contains(navigation->Settings()->PauseTag())) {
        pause->Resume();
    }
}

/// The container that was opened for this screen and holds no other, or the screen itself.
UIStateMachine::HandlerPointer UIStateMachine::FindOpenedWith(HandlerPointer handler) const {
    const HandlerPointer container = handler->FindParent();
    if (!container || container->Node().AssetType == NodeAssetType::Scene) return handler;
    const bool holdsOthers = std::ranges::any_of(
        _history, [&](const HandlerPointer& other) { return other != handler && other->FindParent() == container; });
    const bool isHere = std::ranges::find(_history, container) != _history.end();
    return holdsOthers || !isHere ? handler : FindOpenedWith(container);
}

bool UIStateMachine::Close(const UINodeHandler& handler) {
    const auto found = std::ranges::find(_history, &handler, &HandlerPointer::get);
    if (found == _history.end()) return false;
    const HandlerPointer first = FindOpenedWith(*found);
    std::vector<HandlerPointer> closed;
    std::ranges::copy_if(_history, std::back_inserter(closed), [&first](const HandlerPointer& other) {
        return other == first || other->HasAsParentOnAnyLevel(*first);
    });
    const auto isClosed = [&closed](const HandlerPointer& other) {
        return std::ranges::find(closed, other) != closed.end();
    };
    for (const HandlerPointer& other : closed) other->Unload(false);
    std::erase_if(_history, isClosed);
    if (isClosed(_currentHandler)) {
        const HandlerPointer target = _history.empty() ? nullptr : _history.back();
        _currentHandler = target;
        if (target) {
            ResumeFor(*target);
            SetCurrentNode(target->Node(), target, {}, nullptr, true);
        }
    }
    for (const HandlerPointer& other : closed) other->GoBack();
    return true;
}

void UIStateMachine::Show(const UINodeData& node, const std::any& customData) {
    UnloadPreviousHandlers(node);
    SetCurrentNode(node, nullptr, customData, nullptr, true);
}

bool UIStateMachine::GoBack(size_t index, const std::any& customData) {
    if (!CanGoBack()) return false;
    if (index == 0) index = GetGoBackIndex();
    if (_history.size() < index + 1) return false;
    _block = true;
    const HandlerPointer target = _history[_history.size() - index - 1];
    ResumeFor(*target);
    for (const HandlerPointer& handler : std::exchange(_previousUnloadNodes, {})) handler->Unload(true);
    for (size_t i = 0; i < index; i++) {
        _previousUnloadNodes.push_back(_history.back());
        _history.back()->Unload(false);
        _history.pop_back();
    }
    const std::vector<HandlerPointer> left = _previousUnloadNodes;
    SetCurrentNode(target->Node(), target, customData, nullptr, true);
    for (const HandlerPointer& handler : left) handler->GoBack();
    _block = false;
    return true;
}

bool UIStateMachine::GoBackOver(Position target, const std::any& customData) {
    return GoBack(static_cast<size_t>(target - _history.rbegin()), customData);
}

UIStateMachine::Position UIStateMachine::FindNode(int32_t nodeId) const {
    return std::find_if(_history.rbegin(), _history.rend(),
                        [nodeId](const HandlerPointer& handler) { return handler->Node().Id == nodeId; });
}

UIStateMachine::Position UIStateMachine::FindTag(int32_t tag) const {
    return std::find_if(_history.rbegin(), _history.rend(),
                        [tag](const HandlerPointer& handler) { return handler->Tags.contains(tag); });
}

bool UIStateMachine::GoBackToTag(int32_t tag) {
    if (_block) return false;
    const Position found = FindTag(tag);
    if (found == _history.rend()) {
        Logger::LogWarning("Can't go back to tag " + std::to_string(tag));
        return false;
    }
    return found != _history.rbegin() && GoBackOver(found);
}

bool UIStateMachine::GoBackToNode(int32_t nodeId) {
    const Position found = FindNode(nodeId);
    return !_block && found != _history.rend() && found != _history.rbegin() && GoBackOver(found);
}

bool UIStateMachine::GoBackBeforeNode(int32_t nodeId) {
    if (_block) return false;
    const Position found = FindNode(nodeId);
    if (found == _history.rend()) {
        Logger::LogWarning("Can't go back to node " + std::to_string(nodeId));
        return false;
    }
    return GoBackOver(found + 1);
}

bool UIStateMachine::GoBackBeforeTag(int32_t tag) {
    if (_block) return false;
    const Position found = FindTag(tag);
    if (found == _history.rend()) {
        Logger::LogWarning("Can't go back to tag " + std::to_string(tag));
        return false;
    }
    const auto hasTag = [tag](const HandlerPointer& handler) { return handler->Tags.contains(tag); };
    return GoBackOver(std::find_if_not(found, Position(_history.rend()), hasTag));
}

// --- The rest

UIStateMachine::HandlerPointer UIStateMachine::CurrentSceneHandler() const {
    HandlerPointer handler = _currentHandler ? _currentHandler->FindParent() : nullptr;
    while (handler && handler->Node().AssetType != NodeAssetType::Scene) handler = handler->FindParent();
    return handler;
}

void UIStateMachine::CleanHistory(int32_t layerId) {
    std::vector<HandlerPointer> kept;
    std::ranges::copy_if(_history, std::back_inserter(kept), [layerId](const HandlerPointer& handler) {
        const HandlerPointer parent = handler->FindParent();
        return !parent || parent->Node().Id != layerId;
    });
    _history = std::move(kept);
}

bool UIStateMachine::TryGetPreloadSceneNodes(const std::string& sceneName, AssetsLoader::References& references) const {
    references.clear();
    const UIGraphLayer* const root = _graphData.FindLayer(0);
    if (!root) return false;
    const auto scene = std::find_if(root->Nodes.rbegin(), root->Nodes.rend(),
                                    [&sceneName](const UINodeData& node) { return node.AssetId == sceneName; });
    if (scene == root->Nodes.rend()) return false;
    AddPreloadReferences(scene->Id, references);
    return true;
}

void UIStateMachine::AddPreloadReferences(int32_t layerId, AssetsLoader::References& references) const {
    const UIGraphLayer* const layer = _graphData.FindLayer(layerId);
    if (!layer || layerId == 0) return;
    for (const UINodeData& node : layer->Nodes) {
        if (node.AssetLoadingMode == NodeAssetLoadingMode::PreloadOnScene) AddNodeReferences(node, references);
        AddPreloadReferences(node.Id, references);
    }
}

void UIStateMachine::AddNodeReferences(const UINodeData& node, AssetsLoader::References& references) {
    const auto add = [&references](const std::string& assetId) {
        const bool isKnown = std::ranges::any_of(
            references, [&assetId](const auto& reference) { return reference->GetReference() == assetId; });
        if (assetId.empty() || isKnown) return;  // nodes share templates
        references.push_back(
            std::make_shared<GUIDReference>(assetId, std::string(), std::string(), CustomAssetReferenceType::None));
    };
    add(node.AssetId);
    for (const UINodeData::AssetReference& reference : node.AssetReferences) add(reference.AssetId);
}

void UIStateMachine::ReloadCurrentNodeScene() {
    if (!_isMainMachine || _block) return;
    _reload = ContextObjectUtils::AddRoutine(this, 0, ReloadSceneRoutine(), UpdateMode::Any);
}

Enumerator UIStateMachine::ReloadSceneRoutine() {
    PauseManager* const pause = Core::PauseManager();
    pause->AddPauseBlocker(this);
    while (pause->IsPaused()) co_yield NextStep;
    const auto scene = std::find_if(_history.rbegin(), _history.rend(), [](const HandlerPointer& handler) {
        return handler->Node().AssetType == NodeAssetType::Scene;
    });
    if (scene != _history.rend()) {
        _block = true;
        const HandlerPointer reloaded = *scene;
        while (!_history.empty()) {
            const HandlerPointer handler = _history.back();
            handler->Unload(false);
            _history.pop_back();
            if (handler == reloaded) break;
        }
        SetCurrentNode(reloaded->Node(), nullptr, {}, nullptr, true);
        _block = false;
    }
    pause->RemovePauseBlocker(this);
}

void UIStateMachine::ReloadNode(const std::any& customData) {
    if (_history.empty()) return;
    const HandlerPointer top = _history.back();
    SetCurrentNode(top->Node(), top, customData, nullptr, true);
}

void UIStateMachine::Unload(bool force) {
    const std::vector<HandlerPointer> all = _history;
    for (const HandlerPointer& handler : all) handler->Unload(force);
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

}  // namespace Ostrels

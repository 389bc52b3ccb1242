/*
 * Takes one node of the navigation graph from its asset to a visible screen and back. Load leads
 * from Unloaded through Loading, Loaded and Instantiating to InstanceCreated: the asset arrives,
 * InstantiateRoutine waits its turn and makes the instance, then InitializeRoutine fills and shows
 * it. Unload leads through Unloading to Unloaded, and a Load in between can call it back. Handlers
 * look up parents and siblings in the history of their state machine and wait for them, so its
 * order matters. Routines hold a shared pointer to their handler, asset and back arrow callbacks a
 * weak one.
 */
#include "framework/ui/navigation/UINodeHandler.h"

#include <algorithm>

#include "engine/ui/Canvas.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundleUtils.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/navigation/UINavigationButtons.h"
#include "framework/ui/navigation/UIStateMachine.h"
#include "framework/ui/sequences/Sequence.h"

namespace Ostrels {
namespace {

constexpr const char* SceneLoadingScreen = "game";

/// The screen of a node cannot be made. The loading screen's pop-up works also when the game's own is what is broken.
void TellBrokenScreen(const std::string& context, int32_t nodeId) {
    LoadingScreenManager* const screens = Core::LoadingScreen();
    if (!screens) return;
    screens->ShowPopup({.Message = "This screen could not be opened.",
                        .Title = {},
                        .ConfirmAction =
                            [context, nodeId] {
                                // Looked up when the player confirms, since the navigation may
                                // have changed by then. If it cannot go back to before the node,
                                // the whole game is reset rather than left on a missing screen.
                                UINavigation* navigation = UINavigation::Instance();
                                if (!navigation || !navigation->GoBackBeforeNode(context, nodeId)) Core::Reset();
                            },
                        .CancelAction = {},
                        .HideCancel = true,
                        .ConfirmText = "Ok",
                        .CancelText = {}});
}

/// Nothing is seen without a canvas, so a screen that neither has one nor lies in one gets the usual one.
void EnsureCanvas(Engine::SceneObject& screen, const Engine::SceneObject* pivot) {
    if (!screen.IsRect() || screen.Get<Engine::Canvas>() || (pivot && pivot->GetInParents<Engine::Canvas>())) return;
    screen.Add<Engine::Canvas>();
    screen.Add<Engine::CanvasScaler>();
}

}  // namespace

UINodeHandler::UINodeHandler(const UINodeData& node, UIStateMachine& machine)
    : _data(node), _contextId(machine.ContextId()), _stateMachine(&machine) {
    if (node.Tags) Tags.insert(node.Tags->begin(), node.Tags->end());
}

UINodeHandler::Pointer UINodeHandler::Create(const UINodeData& node, const std::any& customData,
                                             UIStateMachine& machine, UINodeHandler* parent) {
    auto handler = std::make_shared<UINodeHandler>(node, machine);
    handler->_parentHandler = handler->FindParent();
    handler->Parent = parent;
    // A reference node may go on with an empty address, as it loads no asset. For the other types
    // the handler is still returned, but without a load, so callers get a valid pointer either
    // way.
    if (node.GetAssetIdToLoad(customData).empty() && node.AssetType != NodeAssetType::Reference) {
        Logger::LogError("Asset GUID cannot be null");
        return handler;
    }
    handler->Load(customData);
    return handler;
}

// A handler dropped without an unload still gives back its asset, its entry on the loading screen
// and its registration. The services are checked because they may already be gone.
UINodeHandler::~UINodeHandler() {
    AssetBundleUtils::Dispose(_loadHandler);
    if (LoadingScreenManager* screens = Core::LoadingScreen()) screens->RemoveLoadingObject(this, 0);
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

// --- Around this handler

const std::vector<UINodeHandler::Pointer>& UINodeHandler::History() const {
    // One shared empty list, so that the reference stays valid and callers can iterate without
    // asking whether there is a state machine.
    static const std::vector<Pointer> none;
    return _stateMachine ? _stateMachine->History() : none;
}

// A parent that was set explicitly wins. Otherwise the history is searched from its newest entry,
// so when the parent node was opened twice the later one is taken.
UINodeHandler::Pointer UINodeHandler::FindParent() const {
    if (Parent) return Parent->shared_from_this();
    const auto& history = History();
    const auto found = std::find_if(history.rbegin(), history.rend(),
                                    [this](const Pointer& other) { return other->_data.Id == _data.ParentId; });
    return found == history.rend() ? nullptr : *found;
}

bool UINodeHandler::IsAnySceneLoading() const {
    return std::ranges::any_of(History(), [](const Pointer& other) {
        return other->_data.AssetType == NodeAssetType::Scene && other->IsLoading();
    });
}

// Looks up the whole chain of parents, then at siblings that stand earlier in the history. With
// siblings A, B, C in that order, B waits for A but not for C, which keeps two siblings from
// waiting for each other.
bool UINodeHandler::IsAnyParentOrPreviousSiblingLoading() const {
    for (Pointer parent = FindParent(); parent; parent = parent->FindParent()) {
        if (parent->IsLoading()) return true;
    }
    for (const Pointer& other : History()) {
        if (other.get() == this) break;
        if (other->_data.ParentId == _data.ParentId && other->IsLoading()) return true;
    }
    return false;
}

bool UINodeHandler::HasAsParentOnAnyLevel(const UINodeHandler& handler) const {
    for (Pointer parent = FindParent(); parent; parent = parent->FindParent()) {
        if (parent.get() == &handler) return true;
    }
    return false;
}

bool UINodeHandler::IsLastLoadingHandler() const {
    // An empty history counts as last too, so a handler outside of one may still run its parent's
    // closing sequence.
    return History().empty() || History().back().get() == this;
}

bool UINodeHandler::IsAnyStateMachineLoading() const {
    return std::ranges::any_of(_stateMachines, [](const auto& machine) {
        return std::ranges::any_of(machine->History(), [](const Pointer& other) { return other->IsLoading(); });
    });
}

template <class T>
T* UINodeHandler::OnInstance() const {
    return _instance ? _instance->Get<T>() : nullptr;
}

IUIContainerSequences* UINodeHandler::ContainerSequences() const {
    return OnInstance<IUIContainerSequences>();
}

// Gives the container to place this screen in, or null when there is none. Scenes and references
// are not placed, and a parent counts only if it is a reference or content whose instance offers
// IUIContainer.
IUIContainer* UINodeHandler::ParentContainer(const Pointer& parent) const {
    const bool canBePlaced =
        _data.AssetType == NodeAssetType::Content || _data.AssetType == NodeAssetType::StateMachine;
    const bool isContainer = parent && (parent->_data.AssetType == NodeAssetType::Reference ||
                                        parent->_data.AssetType == NodeAssetType::Content);
    return canBePlaced && isContainer ? parent->OnInstance<IUIContainer>() : nullptr;
}

// --- Load

void UINodeHandler::Load(const std::any& customData) {
    // Without new data the old _customData stays for address lookups, but the content gets no
    // update call for it.
    _updateCustomData = customData.has_value();
    if (_updateCustomData) _customData = customData;
    if (MonoObjects* objects = Core::MonoObjects()) objects->AddObject(*this);
    switch (_loadingState) {
        // The asset is already on its way, and the instantiation that follows it reads the data
        // stored above.
        case LoadingState::Loading:
            return;
        case LoadingState::Loaded:
        case LoadingState::Instantiating:
        case LoadingState::InstanceCreated:
            // Restarts the instantiation. An existing instance is reused, so a second Load of an
            // open screen just passes on its new data.
            return Instantiate(true);
        case LoadingState::Unloading:
            // Calls back an unload that has not finished: the state from before it returns and
            // Load runs again on that. If the instance is gone by now, UnloadNow first resets the
            // state to Unloaded, so the second call loads from the start and also registers the
            // handler again.
            _unloadRef.Kill();
            _loadingState = _previousUnloadState;
            if (_loadingState == LoadingState::InstanceCreated && !_instance) UnloadNow();
            return Load(customData);
        case LoadingState::Unloaded:
            return StartLoading();
    }
}

void UINodeHandler::StartLoading() {
    _loadingState = LoadingState::Loading;
    const std::string address = _data.GetAssetIdToLoad(_customData);
    switch (_data.AssetType) {
        case NodeAssetType::Content:
        case NodeAssetType::StateMachine:
            _loadHandler = Core::World()->Assets().Load(address, typeid(Engine::Template));
            CancelInstantiate();
            // The handler may be destroyed before the asset arrives, so the callback must not keep
            // it alive or use it unchecked.
            _loadHandler.OnComplete([weak = weak_from_this()](const Engine::AssetHandle& handle) {
                if (const Pointer self = weak.lock()) self->OnTemplateLoaded(handle);
            });
            return;
        case NodeAssetType::Scene:
            Core::SceneManager()->LoadBundleScene(address, _data.Tags.value_or(std::vector<int32_t>()),
                                                  SceneLoadingScreen, this, true);
            return;
        case NodeAssetType::Reference:
            // A reference has nothing to load; its instance is asked of the state machine in
            // CreateInstance.
            _loadingState = LoadingState::Loaded;
            return Instantiate(false);
        case NodeAssetType::None:
            return;
    }
}

void UINodeHandler::OnTemplateLoaded(const Engine::AssetHandle& handle) {
    // A result that arrives after the state has moved on, for example to Unloading, must not start
    // a screen.
    if (!handle.IsValid() || _loadingState != LoadingState::Loading) return;
    _loadingState = LoadingState::Loaded;
    Instantiate(false);
}

// Starts the instantiation anew, dropping one that is under way. Without force it needs the state
// Loaded; Load forces it to run again for a screen that is being made or already exists.
void UINodeHandler::Instantiate(bool force) {
    if (_data.AssetType == NodeAssetType::Scene) return;
    if (!force && _loadingState != LoadingState::Loaded) return;
    CancelInstantiate();
    _loadingState = LoadingState::Instantiating;
    _instanceRef =
        ContextObjectUtils::AddRoutine(_contextId, 0, InstantiateRoutine(shared_from_this()), UpdateMode::Any);
}

void UINodeHandler::CancelInstantiate() {
    // InstantiateRoutine adds this entry and may be killed before it is removed, which would keep
    // the loading screen up. Scene handlers do not run that routine, so theirs is not touched
    // here.
    if (_data.AssetType != NodeAssetType::Scene) {
        if (LoadingScreenManager* screens = Core::LoadingScreen()) screens->RemoveLoadingObject(this, 0);
    }
    _initializeContainerRef.Kill();
    _instanceRef.Kill();
}

// Waits for parents, earlier siblings, the parent's opening sequence and scene loading, in this
// order, before it makes the instance. The self parameter lives in the routine's frame and keeps
// the handler alive through the waits.
Enumerator UINodeHandler::InstantiateRoutine([[maybe_unused]] Pointer self) {
    // A screen that already exists hears of new data before the waits, and gets the data itself in
    // InitializeContent.
    if (auto* content = OnInstance<IUIContent>(); content && _updateCustomData) {
        Guarded([&] { content->OnUIContentWillUpdateCustomData(); });
    }
    // Noted before the waits, because by their end the scene has usually loaded and the answer
    // would differ. InitializeRoutine needs it to know whether to remove the entry added here.
    const bool onLoadingScene = IsAnySceneLoading();
    if (onLoadingScene && Core::LoadingScreen()) Core::LoadingScreen()->AddLoadingObject(this);
    while (IsAnyParentOrPreviousSiblingLoading()) co_yield NextStep;

    const Pointer parent = FindParent();
    // The sequences are fetched anew at each step, since the parent's instance can change or
    // vanish during the wait.
    const auto isParentChanging = [&parent] {
        IUIContainerSequences* const sequences = parent ? parent->ContainerSequences() : nullptr;
        return sequences && SequenceExt::IsActiveNotNull(sequences->StartChangeContentSequence());
    };
    while (isParentChanging()) co_yield NextStep;
    while (Core::SceneManager() && Core::SceneManager()->IsLoadingScene()) co_yield NextStep;

    // Separates a first opening from a repeated Load, which must not initialize the content or
    // connect the arrows twice.
    const bool justCreated = !_instance;
    if (justCreated) Guarded([&] { CreateInstance(parent); });
    InitializeContainer(parent, onLoadingScene, justCreated);
}

void UINodeHandler::CreateInstance(const Pointer& parent) {
    IUIContainer* const container = ParentContainer(parent);
    if (_data.AssetType == NodeAssetType::Reference) {
        // The state machine supplies the object of a reference; it is not made here, and
        // DestroyInstance therefore leaves it alone.
        if (_stateMachine && _stateMachine->GetReferenceInstance) {
            _instance = _stateMachine->GetReferenceInstance(_data.GetAssetIdToLoad(_customData));
        }
        return;
    }
    Engine::SceneObject* const pivot = container ? container->Pivot() : nullptr;
    Engine::SceneObject* const made =
        Core::World()->Instantiate(_loadHandler.Result<Engine::Template>(), pivot,
                                   [pivot](Engine::SceneObject& screen) { EnsureCanvas(screen, pivot); });
    // _instance stays null on failure, and the player gets a pop-up that leads back out of the
    // node.
    if (!made) {
        Logger::LogError("The screen " + _data.GetAssetIdToLoad(_customData) + " could not be made");
        TellBrokenScreen(_contextId, _data.Id);
        return;
    }
    _instance = made;
    // The context is set before the nested machines and the content start, so that they can
    // already rely on it.
    if (MonoObjects* objects = Core::MonoObjects()) objects->SetContext(*made, _contextId);
    CreateStateMachines();
}

// Gives a screen that describes players and contexts one nested machine for each pair, started at
// the entry node of this node's layer. Without a description, layer or entry node nothing is made.
void UINodeHandler::CreateStateMachines() {
    auto* const description = OnInstance<IUIMachineState>();
    const UIGraphLayer* const layer = _stateMachine ? _stateMachine->Graph().FindLayer(_data.Id) : nullptr;
    if (!description || !layer || !layer->EntryNode) return;
    const IUIMachineState::MachineStateInfo info = description->GetUIMachineStateInfo();
    // Stops at the shorter list: three players and two contexts give two machines.
    for (size_t i = 0; i < info.Players.size() && i < info.Contexts.size(); i++) {
        const auto machine =
            std::make_shared<UIStateMachine>(_stateMachine->Graph(), info.Contexts[i], info.Players[i], nullptr);
        machine->SetCurrentNode(*layer->EntryNode, nullptr, _customData, this, true);
        _stateMachines.push_back(machine);
        if (UINavigation* navigation = UINavigation::Instance()) {
            navigation->AddUIStateMachine(info.Contexts[i], *machine);
        }
    }
}

void UINodeHandler::InitializeContainer(const Pointer& parent, bool onLoadingScene, bool justCreated) {
    _initializeContainerRef.Kill();
    // Runs apart from the instantiation, at the end of the frame. CancelInstantiate has to kill
    // both routines, as either may be the one under way.
    _initializeContainerRef = ContextObjectUtils::AddRoutine(
        _contextId, 0, InitializeRoutine(shared_from_this(), parent, onLoadingScene, justCreated, _updateCustomData),
        UpdateMode::EndOfFrameUpdate);
}

Enumerator UINodeHandler::InitializeRoutine([[maybe_unused]] Pointer self, Pointer parent, bool onLoadingScene,
                                            bool justCreated, bool updatedCustomData) {
    const auto isContentLoading = [this] {
        auto* const loadable = OnInstance<IUILoadable>();
        return loadable && loadable->IsUIContentLoading();
    };
    while (isContentLoading()) co_yield NextStep;
    // Set before the wait for nested machines. Their screens wait for a parent that is still
    // loading, so changing the state after it could leave both sides waiting for each other.
    _loadingState = LoadingState::InstanceCreated;
    while (_data.AssetType == NodeAssetType::StateMachine && IsAnyStateMachineLoading()) co_yield NextStep;

    // Fills the screen before the loading screen is released below, so that it is not revealed
    // empty.
    InitializeContent(parent, justCreated, updatedCustomData);

    if (LoadingScreenManager* const screens = Core::LoadingScreen(); onLoadingScene && screens) {
        screens->RemoveLoadingObject(this, 0);
        while (Core::LoadingScreen() && Core::LoadingScreen()->IsActive()) co_yield NextStep;
    }
    IUIContainerSequences* const parentSequences = parent ? parent->ContainerSequences() : nullptr;
    // Only the newest screen in the history ends the parent's change of content. The others go on
    // below and report once their own sequences are over.
    if (parentSequences && IsLastLoadingHandler()) {
        ShowAfter(*parentSequences);
        co_return;
    }
    const auto isOwnContentChanging = [this] {
        IUIContainerSequences* const own = ContainerSequences();
        return own && (SequenceExt::IsActiveNotNull(own->StartChangeContentSequence()) ||
                       SequenceExt::IsActiveNotNull(own->EndChangeContentSequence()));
    };
    while (isOwnContentChanging()) co_yield NextStep;
    if (auto* const shown = OnInstance<IUIOnFinishLoading>()) shown->OnFinishLoadingUIContent();
}

void UINodeHandler::InitializeContent(const Pointer& parent, bool justCreated, bool updatedCustomData) {
    auto* const content = OnInstance<IUIContent>();
    IUIContainer* const container = ParentContainer(parent);
    // Without a container the screen stands in for both container and pivot.
    const IUIContent::InitializationData data{container ? container->SceneObject() : _instance.Get(),
                                              container ? container->Pivot() : _instance.Get(), shared_from_this()};
    Guarded([&] {
        // A new screen opened with data gets both calls, initialization first; one that is loaded
        // again with data gets just the second.
        if (content && justCreated) content->OnUIContentInitialized(data);
        if (content && updatedCustomData) content->OnUIContentUpdateCustomData(_customData);
    });
    // After the screen, which may have a way of its own.
    if (justCreated) ConnectBackArrows();
}

void UINodeHandler::ConnectBackArrows() {
    if (!_instance) return;
    // Held weakly, because the button keeps this callback and would otherwise keep the handler
    // too.
    const auto leave = [weak = weak_from_this()] {
        const Pointer self = weak.lock();
        // Once: while the screen fades, a second press must not leave the one below.
        if (!self || self->_loadingState != LoadingState::InstanceCreated) return;
        UINavigation::Instance()->GoBackBeforeNode(self->_contextId, self->_data.Id);
    };
    for (UIBackArrow* arrow : _instance->GetAllInChildren<UIBackArrow>(true)) {
        // Passing null makes Connect hide the arrow on a node that cannot go back, unless the
        // button has an action of its own.
        arrow->Connect(_data.CanGoBack ? std::function<void()>(leave) : nullptr);
    }
}

void UINodeHandler::ShowAfter(IUIContainerSequences& parentSequences) {
    Sequence* const end = parentSequences.EndChangeContentSequence();
    // Finished before the subscription below, so that the end of an earlier run is not taken for
    // this screen's.
    SequenceExt::FinishNotNull(end);
    if (auto* const shown = OnInstance<IUIOnFinishLoading>()) {
        if (end) {
            // Subscribed before the sequence runs, or one that finishes at once would end without
            // the screen hearing of it. With no sequence there is nothing to wait for, and the
            // screen is told directly.
            end->SubscribeToOnFinish(dynamic_cast<Engine::Object*>(shown), [](Sequence&, Engine::Object* screen) {
                dynamic_cast<IUIOnFinishLoading*>(screen)->OnFinishLoadingUIContent();
            });
        } else {
            shown->OnFinishLoadingUIContent();
        }
    }
    SequenceExt::RunNotNull(end);
}

// --- Unload

void UINodeHandler::Unload(bool force) {
    // Scenes are unloaded at once even without force; other screens wait their turn in
    // UnloadRoutine.
    if (force || _data.AssetType == NodeAssetType::Scene) return UnloadNow();
    if (_loadingState == LoadingState::Unloaded || _loadingState == LoadingState::Unloading) return;
    CancelInstantiate();
    // Load restores this state if it comes before the unload is through. It must be read before
    // the next line overwrites it.
    _previousUnloadState = _loadingState;
    _loadingState = LoadingState::Unloading;
    _unloadRef.Kill();
    _unloadRef = ContextObjectUtils::AddRoutine(_contextId, 0, UnloadRoutine(shared_from_this()), UpdateMode::Any);
}

Enumerator UINodeHandler::UnloadRoutine([[maybe_unused]] Pointer self) {
    // Leaves at least one step in which a new Load can still call the unload back.
    co_yield NextStep;
    while (IsAnySceneLoading()) co_yield NextStep;
    // Keeps the screen while its parent is unloading or playing the opening part of a content
    // change, so that it does not vanish in the middle of it.
    const auto isParentBusy = [this] {
        if (!_parentHandler) return false;
        IUIContainerSequences* const sequences = _parentHandler->ContainerSequences();
        return _parentHandler->_loadingState == LoadingState::Unloading ||
               (sequences && SequenceExt::IsActiveNotNull(sequences->StartChangeContentSequence()));
    };
    while (isParentBusy()) co_yield NextStep;
    co_yield InternalUnload(self, false);
}

void UINodeHandler::UnloadNow() {
    // Killing the routine may release the last other pointer to this handler, which must last
    // until the end of the method.
    const Pointer self = shared_from_this();
    _unloadRef.Kill();
    // With force set no wait is entered, so a single step runs the routine to its end.
    InternalUnload(self, true).MoveNext();
}

Enumerator UINodeHandler::InternalUnload([[maybe_unused]] Pointer self, bool force) {
    CancelInstantiate();
    // Leaves an empty handle behind, so that the destructor does not dispose of the same asset
    // again.
    AssetBundleUtils::Dispose(std::exchange(_loadHandler, {}));
    if (_instance) {
        // A Ref rather than a plain pointer, since the screen may be destroyed during the wait
        // below; the checks on action then end it.
        const Engine::Ref<IUIBeforeUnloadAction> action = OnInstance<IUIBeforeUnloadAction>();
        if (action) Guarded([&] { action->UIBeforeUnload(); });
        // The screen may delay its removal until UICanUnload agrees. Force or an already unloaded
        // parent overrules it.
        const auto mustWait = [&] {
            const bool isParentGone = _parentHandler && _parentHandler->_loadingState == LoadingState::Unloaded;
            return !force && action && !action->UICanUnload() && !isParentGone;
        };
        while (mustWait()) co_yield NextStep;
        // A screen that answers false to UIAutoDestroy keeps its object; the handler merely lets
        // go of it.
        if (!action || action->UIAutoDestroy()) DestroyInstance();
    }
    _instance = nullptr;
    _loadingState = LoadingState::Unloaded;
    // The list is emptied before the machines are unloaded, so a call that comes back to this
    // handler meanwhile finds none to unload twice.
    for (const auto& machine : std::exchange(_stateMachines, {})) {
        if (UINavigation* navigation = UINavigation::Instance()) {
            navigation->RemoveUIStateMachine(machine->ContextId());
        }
        machine->Unload(true);
        // One of its own screens may have asked for this.
        ContextObjectUtils::AddRoutine(
            Context::UnscaledContextId, 0, [machine] {}, UpdateMode::EndOfFrameUpdate);
    }
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

void UINodeHandler::DestroyInstance() {
    if (_instance && _data.AssetType != NodeAssetType::Reference) _instance->Destroy();
}

void UINodeHandler::UnloadWithDescendants() {
    // A copy, because the unloads may change the history. The descendants are also gathered before
    // the first unload, while their chains of parents can still be followed.
    const std::vector<Pointer> history = History();
    const Pointer self = shared_from_this();
    std::vector<Pointer> descendants;
    std::ranges::copy_if(history, std::back_inserter(descendants),
                         [this](const Pointer& other) { return other->HasAsParentOnAnyLevel(*this); });
    // This screen goes first, so its descendants find their parent already unloaded.
    Unload(true);
    for (const Pointer& descendant : descendants) descendant->Unload(true);
}

}  // namespace Ostrels

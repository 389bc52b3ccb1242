/*
 * Opens and closes screens by handing each request to the state machine registered for its
 * context. Start-up has two stages: OnDependenciesReady fetches the settings and the graph text,
 * then the routine Initialize parses the text, builds the main machine and registers it under two
 * context names. Until then a lookup of those names finds nothing and moves answer false. Links
 * followed and ways back end in EndMove, which updates the touch cover and the bar; MonoUpdate
 * repeats that, since loading and pausing also change between moves. One counter and two asset
 * loaders decide together whether the module still counts as loading.
 */
#include "framework/ui/navigation/UINavigation.h"

#include <algorithm>
#include <stdexcept>

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/core/values/IntUtils.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/services/Logger.h"
#include "framework/ui/loaders/AssetBundleUtils.h"
#include "framework/ui/loaders/AssetBundlesManager.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigationSettings.h"
#include "framework/ui/navigation/UINavigationView.h"

namespace Ostrels {

namespace {

// The same name under which UIGraphSource::AddTo stores the graph text, so that has to run before
// the configurations are read.
constexpr const char* GraphText = "uiData";
constexpr const char* NavigationViewAddress = "NavigationView";

}  // namespace

// --- Start and end

std::vector<ModuleType> UINavigation::GetDependencies() {
    return {typeid(AssetBundlesManager), typeid(ConfigurationsManager), typeid(SceneManager)};
}

void UINavigation::OnCreate() {
    // This count is given back at the very end of Initialize. When start-up fails it is kept, so
    // the module goes on reporting that it loads.
    _isModuleLoading++;
    if (MonoObjects* objects = Core::MonoObjects()) objects->AddObject(*this);
}

bool UINavigation::IsModuleLoading() {
    // The count covers start-up and the bar, the loaders cover preloaded assets. CanPreloadScene
    // is the negation of this, so work pending in one of the three is enough to hold a scene back.
    return _isModuleLoading > 0 || _assetLoader.IsLoading() || _sceneAssetLoader.IsLoading();
}

void UINavigation::OnDependenciesReady() {
    // Without this check a repeated call would subscribe the listeners twice and start a second
    // Initialize. The flag is set after both configurations were found, so a call that failed on
    // them does not count as done.
    if (_initialized) return;  // it comes again with every scene that has something to load ahead
    if (!Core::Configurations()->TryGetConfiguration(_settings)) return Fail("UINavigationSettings not found");
    std::shared_ptr<const Engine::TextAsset> graph;
    if (!Core::Configurations()->TryGetConfiguration(GraphText, graph)) return Fail("The navigation graph is missing");
    _initialized = true;

    SceneManager& scenes = *Core::SceneManager();
    // Scene changes before the main machine is registered pass without effect, because
    // OnSceneStartLoading finds no machine. Initialize makes up for it by calling it for the
    // initial scene.
    _listeners.push_back(scenes.OnSceneStartLoading.Subscribe(
        [this](const SceneInfo& scene, const SceneInfo&) { OnSceneStartLoading(scene.Name); }));
    _listeners.push_back(scenes.OnSceneUnloaded.Subscribe([this](const SceneInfo&) { _sceneAssetLoader.Dispose(); }));
    // Lets the scene manager ask CanPreloadScene, which answers false while preloads for the
    // coming scene are still under way.
    scenes.AddSceneActivatorBlocker(*this);
    PauseManager& pause = *Core::PauseManager();
    _listeners.push_back(pause.OnGamePaused.Subscribe([this] { OnGamePaused(); }));
    _listeners.push_back(pause.OnGameStartResume.Subscribe([this] { OnGameStartResume(); }));

    const auto build = BaseBuildPipelineSettings::GetSettings();
    // The platforms are bit flags, so one setting can name several. Without build settings or a
    // matching flag there is no bar and _view stays null, which CheckCanGoBackAndCanPause allows
    // for.
    if (build && EnumUtils::HasFlag(static_cast<uint32_t>(_settings->NavigationViewPlatforms()),
                                    static_cast<uint32_t>(build->Platform()))) {
        CreateNavigationView();
    }
    _initialisation = ContextObjectUtils::AddRoutine(
        Context::UnscaledContextId, 0, Initialize(scenes.InitialScene().Name, graph->Text), UpdateMode::Any);
}

void UINavigation::CreateNavigationView() {
    // A second count besides the one from OnCreate: with a bar the value is 2, and it reaches 0
    // when both the graph and the bar are done, in whichever order.
    _isModuleLoading++;
    _viewHandle = Core::World()->Assets().Load(NavigationViewAddress, typeid(Engine::Template));
    _viewHandle.OnComplete([this](const Engine::AssetHandle& handle) {
        if (!handle.IsValid()) return;  // disposed meanwhile
        // Lowered before the result is looked at, so that a bar that could not be loaded does not
        // hold up start-up.
        _isModuleLoading--;
        if (!handle.Succeeded()) return;
        Engine::SceneObject* const object = Core::World()->Instantiate(handle.Result<Engine::Template>());
        if (!object) return;
        // The bar serves all scenes and must not go with the one it was created in. Dispose
        // destroys it by hand for the same reason.
        object->SurviveSceneLoads();
        _view = object->Get<UINavigationView>();
    });
}

// Takes both strings by value because a coroutine keeps its parameters across suspensions, while
// the caller's text asset may be released as soon as OnDependenciesReady returns. An empty
// CanInitialize means no waiting; otherwise it is asked again at each step.
Enumerator UINavigation::Initialize(std::string currentScene, std::string data) {
    while (CanInitialize && !CanInitialize()) co_yield NextStep;
    try {
        Common::JsonNode json;
        Common::JsonError error;
        // A syntax error becomes an exception here, so that unreadable text and a graph that Load
        // rejects end in the same handler.
        if (!Common::JsonNode::TryParse(data, json, &error)) throw std::invalid_argument(error.ToString());
        _graphData.Load(json);
    } catch (const std::exception& exception) {
        Fail(std::string("The navigation graph is broken: ") + exception.what());
        // Leaves before the count is lowered and before a machine exists: the module stays loading
        // and Initialized() stays false.
        co_return;
    }
    _mainMachine = std::make_unique<UIStateMachine>(_graphData, ContextId, 0, nullptr);
    // The boot hook is handed over here, so it must be set before this point; CanInitialize can
    // delay the routine until it is. The first node is set before the machine is registered, so
    // callers that find the machine also find that step done.
    _mainMachine->SetFirstNode(currentScene, OverrideGetBootFirstNode, {});
    // Both names lead to one machine and therefore one history: a screen opened in the default
    // context can be closed through the unscaled one.
    AddUIStateMachine(Context::DefaultContextId, *_mainMachine);
    AddUIStateMachine(ContextId, *_mainMachine);
    PreloadForTheWholeRun();
    OnSceneStartLoading(currentScene);
    // Comes after the preloads have been started, so IsModuleLoading passes from the count to the
    // loaders without a false answer in between.
    _isModuleLoading--;
}

// Gathers the assets of all nodes marked PreloadKeepAlways, in whatever layer, into one request.
// They go to _assetLoader, which is not emptied on scene changes but in Dispose.
void UINavigation::PreloadForTheWholeRun() {
    AssetsLoader::References references;
    for (const auto& layer : _graphData.Layers()) {
        for (const UINodeData& node : layer->Nodes) {
            if (node.AssetLoadingMode == NodeAssetLoadingMode::PreloadKeepAlways) {
                UIStateMachine::AddNodeReferences(node, references);
            }
        }
    }
    if (!references.empty()) _assetLoader.Load(references, nullptr, "UI Navigation");
}

void UINavigation::OnSceneStartLoading(const std::string& scene) {
    const UIStateMachine* const machine = Find(Context::DefaultContextId);
    AssetsLoader::References references;
    if (!machine || !machine->TryGetPreloadSceneNodes(scene, references) || references.empty()) return;
    // Must start before the module is added again, so that IsModuleLoading already answers true
    // when it is asked. Adding it again is what brings OnDependenciesReady back.
    _sceneAssetLoader.Load(references, nullptr, "UI Navigation scene preloads");
    Core::Modules()->ReAddModule(*this);
}

void UINavigation::Fail(const std::string& reason) {
    Logger::LogError(reason);
    if (App* app = Core::App()) app->ShowErrorOnInitializationPopup({});
}

void UINavigation::Dispose() {
    // The routine goes first, or it could still build and register a machine while the rest is
    // being taken down.
    _initialisation.Kill();
    _sceneAssetLoader.Dispose();
    _assetLoader.Dispose();
    _listeners.clear();
    if (SceneManager* scenes = Core::SceneManager()) scenes->RemoveSceneActivatorBlocker(*this);
    if (_view) _view->Owner().Destroy();
    if (_cover) _cover->Destroy();
    AssetBundleUtils::Dispose(std::exchange(_viewHandle, {}));
    // The map is emptied before the machines unload, so a call that comes back into the navigation
    // finds no context and cannot disturb this loop. The main machine stands in it under two names
    // and gets Unload twice.
    for (const auto& [context, machine] : std::exchange(_stateMachinesPerContext, {})) {
        if (machine) machine->Unload(true);
    }
    OverrideGetBootFirstNode = nullptr;
    CanInitialize = nullptr;
    if (MonoObjects* objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

// --- Machines

UIStateMachine* UINavigation::Find(const std::string& context) const {
    // Lookup shared by the calls that take a context. Null means unknown, and the callers turn it
    // into false, null or no action.
    const auto found = _stateMachinesPerContext.find(context);
    return found == _stateMachinesPerContext.end() ? nullptr : found->second.Get();
}

void UINavigation::AddUIStateMachine(const std::string& context, UIStateMachine& machine) {
    // emplace leaves an existing entry alone, so when this throws the earlier machine is still
    // registered and working.
    if (!_stateMachinesPerContext.emplace(context, &machine).second) {
        throw std::invalid_argument("The context \"" + context + "\" has a state machine already");
    }
}

// --- Moves

bool UINavigation::EndMove(bool hasMoved) {
    Engine::UserInterface* const ui = Core::World()->Ui.get();
    // Depends on a move that succeeded, whereas the cover and the bar below are brought up to date
    // after a refused one too.
    if (hasMoved && ui) ui->Events.DropSecondClick();
    CoverWhileLoading();
    CheckCanGoBackAndCanPause();
    return hasMoved;
}

// Keeps an invisible rectangle over the screens while the current node is loading and has no
// instance yet. The existence of _cover is itself the state: it is compared with what is needed,
// so calling this every frame creates one cover at the start of a load, does nothing during it and
// destroys the cover at the end.
void UINavigation::CoverWhileLoading() {
    constexpr int overAllScreens = 80;  // and below the loading screens
    std::shared_ptr<UINodeHandler> current;
    const bool isComing = Core::World()->Ui && TryGetCurrentHandler(Context::DefaultContextId, current) &&
                          current->IsLoading() && !current->Instance();
    if (isComing == (_cover != nullptr)) return;
    if (!isComing) {
        _cover->Destroy();
        // Null is what the comparison above reads as "no cover"; without the reset the next load
        // would get none.
        _cover = nullptr;
        return;
    }
    _cover = &Core::World()->CreateRect("coming");
    _cover->Add<Engine::Image>().SetAlpha(0);
    _cover->Add<Engine::Canvas>().SetSortingOrder(overAllScreens);
}

bool UINavigation::GoNextNode(const std::string& context, int32_t nodeId, const std::any& customData) {
    UIStateMachine* const machine = Find(context);
    if (!machine) return false;
    return EndMove(machine->GoToNode(nodeId, customData));
}

bool UINavigation::GoNext(const std::string& context, int32_t tag, const std::any& customData) {
    UIStateMachine* const machine = Find(context);
    if (!machine) return false;
    return EndMove(machine->GoToNextNode(tag, customData));
}

bool UINavigation::SetFirstNode(const std::string& context, int32_t nodeId, const std::any& customData) {
    UIStateMachine* const machine = Find(context);
    // Does not pass through EndMove, and neither does Show, so the cover and the bar follow with
    // the next MonoUpdate.
    return machine && machine->SetFirstNode(nodeId, customData);
}

bool UINavigation::Show(const std::string& context, const UINodeData& node, const std::any& customData) {
    UIStateMachine* const machine = Find(context);
    if (machine) machine->Show(node, customData);
    // Tells whether the context has a machine, not whether the screen has opened.
    return machine != nullptr;
}

// Common path of all ways back. The callable does the move and says whether it succeeded; then
// OnGoBack is raised, and EndMove comes last so that the cover and the bar also reflect what
// listeners did in response.
template <class Move>
bool UINavigation::GoBackWith(const std::string& context, Move&& move) {
    UIStateMachine* const machine = Find(context);
    if (!machine) return false;
    const bool hasMoved = move(*machine);
    if (hasMoved) InvokeOnGoBack(context, *machine);
    return EndMove(hasMoved);
}

void UINavigation::InvokeOnGoBack(const std::string& context, const UIStateMachine& machine) {
    // A way back may leave nothing current; then there is no handler to report and the event is
    // not raised.
    if (!machine.CurrentHandler()) return;
    Guarded([&] { OnGoBack.Raise({context, machine.CurrentHandler()}); });
}

bool UINavigation::GoBack(const std::string& context, const std::any& customData) {
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.GoBack(0, customData); });
}
bool UINavigation::GoBackToTag(const std::string& context, int32_t tag) {
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.GoBackToTag(tag); });
}
bool UINavigation::GoBackToNode(const std::string& context, int32_t nodeId) {
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.GoBackToNode(nodeId); });
}
bool UINavigation::GoBackBeforeNode(const std::string& context, int32_t nodeId) {
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.GoBackBeforeNode(nodeId); });
}
bool UINavigation::GoBackBeforeTag(const std::string& context, int32_t tag) {
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.GoBackBeforeTag(tag); });
}

bool UINavigation::Close(const std::string& context, const UINodeHandler& handler) {
    // Closing a screen below the top raises OnGoBack as well, with the handler that is current
    // after the closing, not the one that was closed.
    return GoBackWith(context, [&](UIStateMachine& machine) { return machine.Close(handler); });
}

bool UINavigation::Close(const std::string& context, int32_t nodeId) {
    // This shared pointer keeps the handler alive during the call, even when the history lets go
    // of it.
    const std::shared_ptr<UINodeHandler> handler = FindHandler(context, nodeId);
    return handler && Close(context, *handler);
}

bool UINavigation::CanGoBack(const std::string& context) const {
    const UIStateMachine* const machine = Find(context);
    return machine && machine->CanGoBack();
}
bool UINavigation::IsGoBackBlocked(const std::string& context) const {
    const UIStateMachine* const machine = Find(context);
    return machine && machine->IsGoBackBlocked();
}
void UINavigation::BlockGoBack(const std::string& context, const WorkGroup& blocker) {
    // A blocker for an unknown context is dropped silently; it is not kept for a machine that is
    // added later.
    if (UIStateMachine* machine = Find(context)) machine->BlockGoBack(blocker);
}
void UINavigation::UnBlockGoBack(const std::string& context, const WorkGroup& blocker) {
    if (UIStateMachine* machine = Find(context)) machine->UnBlockGoBack(blocker);
}

// --- What is open

bool UINavigation::TryGetCurrentHandler(const std::string& context, std::shared_ptr<UINodeHandler>& handler) const {
    const UIStateMachine* const machine = Find(context);
    // The caller's handler is overwritten in any case, with null when the answer is false.
    handler = machine ? machine->CurrentHandler() : nullptr;
    return handler != nullptr;
}

bool UINavigation::TryGetCurrentSceneHandler(const std::string& context,
                                             std::shared_ptr<UINodeHandler>& handler) const {
    const UIStateMachine* const machine = Find(context);
    handler = machine ? machine->CurrentSceneHandler() : nullptr;
    return handler != nullptr;
}

bool UINavigation::IsCurrentNode(const std::string& context, int32_t nodeId) const {
    std::shared_ptr<UINodeHandler> handler;
    return TryGetCurrentHandler(context, handler) && handler->Node().Id == nodeId;
}

std::shared_ptr<UINodeHandler> UINavigation::FindHandler(const std::string& context, int32_t nodeId) const {
    const auto* const history = GetHistory(context);
    if (!history) return nullptr;
    // Searches from the back, so of several entries with the same node the newest wins: in hub,
    // shop, hub it returns the third.
    const auto found = std::find_if(history->rbegin(), history->rend(),
                                    [nodeId](const auto& handler) { return handler->Node().Id == nodeId; });
    return found == history->rend() ? nullptr : *found;
}

const std::vector<std::shared_ptr<UINodeHandler>>* UINavigation::GetHistory(const std::string& context) const {
    const UIStateMachine* const machine = Find(context);
    // Points at the machine's own list and not at a copy, so do not go on iterating over it across
    // a move.
    return machine ? &machine->History() : nullptr;
}

Engine::SceneObject* UINavigation::LastHistorySceneObject(const std::string& context) const {
    std::shared_ptr<UINodeHandler> handler;
    // Also null while the current screen is still loading and has no instance.
    return TryGetCurrentHandler(context, handler) ? handler->Instance() : nullptr;
}

bool UINavigation::TryGetActiveLayer(const std::string& context, int32_t& layerId) const {
    const UIStateMachine* const machine = Find(context);
    // Gives -1 together with false, to tell "nothing open" from 0, which stands for the root
    // layer. With "hub" open inside "menu" the result is the id of "menu".
    layerId = -1;
    if (!machine || machine->History().empty()) return false;
    const std::shared_ptr<UINodeHandler> parent = machine->History().back()->FindParent();
    layerId = parent ? parent->Node().Id : 0;
    return true;
}

void UINavigation::CleanHistory(const std::string& context) {
    if (UIStateMachine* machine = Find(context)) machine->CleanHistory();
}
void UINavigation::CleanHistory(const std::string& context, int32_t layerId) {
    if (UIStateMachine* machine = Find(context)) machine->CleanHistory(layerId);
}

void UINavigation::ReloadCurrentNodeScene() {
    if (UIStateMachine* machine = Find(Context::DefaultContextId)) machine->ReloadCurrentNodeScene();
}

// --- Groups of buttons

void UINavigation::AddActiveButtonInGroup(const IButtonGroup& button) {
    // Group 0 means that the button belongs to none. In other groups the latest button replaces
    // the one before.
    if (button.Group() != 0) _activeButtonPerGroups[button.Group()] = &button;
}

void UINavigation::RemoveActiveButtonFromGroup(const IButtonGroup& button) {
    const auto holder = _activeButtonPerGroups.find(button.Group());
    // Compares the button because the group may have passed on: if A and then B took group 3, a
    // late removal of A must leave B in place.
    if (holder != _activeButtonPerGroups.end() && holder->second == &button) _activeButtonPerGroups.erase(holder);
}

// --- Pause and the bar

void UINavigation::Pause() {
    // Opens no screen itself; that happens in OnGamePaused and OnGameStartResume, so a pause
    // started elsewhere shows the same screen.
    Core::PauseManager()->TogglePause();
}

void UINavigation::OnGamePaused() {
    // Comes before the move so that the pause screen already carries the tag, as do the screens
    // opened from it until the game resumes.
    AddTagToNextNodes(this, _settings->PauseTag());
    GoNext(ContextId, _settings->PauseTag());
}

void UINavigation::OnGameStartResume() {
    // The tag is withdrawn first, so that nothing opened from here on is marked as part of the
    // pause. The way back then leads to before the tag, not just one screen back.
    RemoveTagFromNextNodes(this);
    GoBackBeforeTag(ContextId, _settings->PauseTag());
}

void UINavigation::MonoUpdate(float) {
    // Needed every frame because a load can finish, or a loading screen appear, without a move
    // that would end in EndMove.
    CoverWhileLoading();
    CheckCanGoBackAndCanPause();
}

UINavigation::Possible UINavigation::CheckCanGoBackAndCanPause() {
    Possible possible;
    std::shared_ptr<UINodeHandler> current;
    const PauseManager* const pause = Core::PauseManager();
    const LoadingScreenManager* const screens = Core::LoadingScreen();
    // Without a loading screen manager nothing counts as covering the game, but without a pause
    // manager both answers stay false.
    const bool isFree = pause && pause->CanPause() && !(screens && screens->IsActive());
    if (isFree && _settings && CanGoBack(ContextId) && TryGetCurrentHandler(ContextId, current)) {
        // The machine being able to go back is not enough: the current node has to allow it too.
        possible.GoBack = current->Node().CanGoBack;
        // During a pause the button stays, since it is also the way to resume. Otherwise it
        // depends on the current node having a next node for the pause tag.
        possible.Pause = pause->IsPaused() || _graphData.FindNextNode(current->Node(), _settings->PauseTag());
    }
    if (_view) _view->SetButtonVisibility(possible.Pause, possible.GoBack);
    return possible;
}

// --- From an object's own context

namespace UINavigationContextObjectUtils {

// Like the functions below, reads the object's context anew at each call and uses the module
// without a null check, so the navigation must exist by then.
bool GoBackToNavigationElement(const IContextObject* object) {
    return UINavigation::Instance()->GoBack(ContextObjectUtils::GetContextId(object));
}
bool GoBackToNavigationElementWithTag(const IContextObject* object, int32_t tag) {
    return UINavigation::Instance()->GoBackToTag(ContextObjectUtils::GetContextId(object), tag);
}
bool GoToNextNavigationElement(const IContextObject* object, int32_t tag, const std::any& customData) {
    return UINavigation::Instance()->GoNext(ContextObjectUtils::GetContextId(object), tag, customData);
}
bool GoToNextNodeNavigationElement(const IContextObject* object, int32_t nodeId, const std::any& customData) {
    return UINavigation::Instance()->GoNextNode(ContextObjectUtils::GetContextId(object), nodeId, customData);
}
Engine::SceneObject* LastNavigationElementSceneObject(const IContextObject* object) {
    return UINavigation::Instance()->LastHistorySceneObject(ContextObjectUtils::GetContextId(object));
}
void BlockGoBackNavigation(const IContextObject* object) {
    // The object itself is the blocker, so the same object has to lift the block, and while it is
    // in the same context.
    UINavigation::Instance()->BlockGoBack(ContextObjectUtils::GetContextId(object), object);
}
void UnBlockGoBackNavigation(const IContextObject* object) {
    UINavigation::Instance()->UnBlockGoBack(ContextObjectUtils::GetContextId(object), object);
}

}  // namespace UINavigationContextObjectUtils

}  // namespace Ostrels

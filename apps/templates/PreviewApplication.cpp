/*
 * Runs the whole game in a world of its own against a local server, so that templates and screens
 * can be opened, checked and drawn into pictures. The constructor prepares content, player and
 * server, and TryStart has to succeed before anything is opened. Open then takes one of two ways:
 * FindNode decides whether the navigation shows the address as a screen or whether it is placed on
 * a bare stage. What is open is kept in _stage or _shown, and the next Open clears it away first.
 * Check goes through all content this way, and TryDraw paints the world as it stands.
 */
#include "apps/templates/PreviewApplication.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "apps/templates/PreviewSamples.h"
#include "apps/templates/RequiredTerms.h"
#include "apps/templates/ScreenAudit.h"
#include "client/GameClasses.h"
#include "client/GameCore.h"
#include "client/GameUINodes.h"
#include "client/assets/AssetCheck.h"
#include "client/state/gamedata/GameDataModule.h"
#include "common/RandomId.h"
#include "engine/drawing/Look.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Window.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/WorldPainter.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Files.h"
#include "engine/world/Log.h"
#include "engine/world/Template.h"
#include "framework/core/modules/Core.h"
#include "framework/core/modules/ReflectionHelpers.h"
#include "framework/core/objects/Context.h"
#include "framework/core/values/IntUtils.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"
#include "framework/ui/Localization.h"
#include "framework/ui/LocalizeComponent.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UIGraphSource.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

// The first content folder also feeds the server, so it has to hold gamedata.json.
Online::DevServerOptions ServerOptions(const std::filesystem::path& content) {
    Online::DevServerOptions options;
    options.Content = content;
    options.GameData = content / "gamedata.json";
    return options;
}

/// Runs frames at their real pace, since answers of the services take real time. The limit only guards against hanging:
/// a busy machine takes long for everything.
template <class Condition>
bool RunUntil(Engine::World& world, Condition&& condition) {
    // The condition is tested before the first frame, so one that holds already costs no time.
    // False means that five minutes have passed.
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(5);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        world.RunFrame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return true;
}

}  // namespace

// Needs at least one content folder. The server has to exist before the settings are written,
// since they carry its address, and the random folder name keeps previews that run side by side
// apart.
PreviewApplication::PreviewApplication(const Options& options)
    : _server(ServerOptions(options.Content.front())),
      _world(std::make_unique<Engine::World>()),
      _player(*_world),
      _ownContent(std::filesystem::temp_directory_path() / ("preview-" + Common::RandomId())) {
    _world->Screen.Resize(options.ScreenSize);
    Engine::InstallUserInterface(*_world);
    RegisterGameConfigurations(_world->Classes());
    RegisterGameComponents(*_world);
    Engine::AssetCatalogue& assets = _world->Assets();
    // The density follows the height and never goes below 1: a height of 2160 gives 2, and 720
    // gives 1 instead of 0.67.
    assets.SetSpriteDensity(std::max(static_cast<float>(options.ScreenSize.y) / 1080, 1.0f));
    for (const std::filesystem::path& folder : options.Content) assets.AddFolder(folder);
    // Of two files with one address the later counts.
    Engine::TryWriteFile(_ownContent / "configurations/RemoteConfigSettings.json",
                         R"({"class": "RemoteConfigSettings", "Url": ")" + _server.Url() + R"(/config"})");
    Engine::TryWriteFile(_ownContent / "configurations/MyIpSettings.json", R"({"class": "MyIpSettings"})");
    assets.AddFolder(_ownContent);
    _world->Preferences.SetInt("TermsAccepted", 1);
    _world->Preferences.SetInt("introduction_tutorial", 1);
    // The tokens are stored before TryStart, so that the game finds a signed-in player when it
    // starts.
    const Online::Tokens player = _server.Game()->SignIn("Mira");
    _server.Game()->Fill("Mira");
    _world->ProtectedStore.SetString("user_access_token", player.Access);
    _world->ProtectedStore.SetString("user_refresh_token", player.Refresh);
}

PreviewApplication::~PreviewApplication() {
    // The painter was made from the world and goes before it, and the world goes before the folder
    // that holds some of its content. The error code keeps remove_all from throwing out of the
    // destructor.
    _painter.reset();
    _world.reset();
    std::error_code failure;
    std::filesystem::remove_all(_ownContent, failure);
}

bool PreviewApplication::TryStart() {
    ReflectionHelpers::Clear();
    RegisterGameClasses(false);
    Core::StaticInitialize(*_world);
    // A pop-up also ends the wait, since nobody here would answer it. LoadingScreenText puts a
    // space between title and message, so an open pop-up never gives an empty text.
    const auto isOver = [] { return Core::Initialized() || !LoadingScreenText().empty(); };
    if (RunUntil(*_world, isOver) && Core::Initialized()) {
        RunUntil(*_world, [] { return !Core::LoadingScreen()->IsActive(); });
        _world->RunFrames(120);  // while the loading screen fades
        return true;
    }

    _problem = "The game does not start. " + LoadingScreenText();
    // Without modules there is nothing to list, and the pop-up's text has to do as the reason.
    if (!Core::Modules()) return false;
    _problem += "\nStill loading:";
    for (const IModule* module : Core::Modules()->LoadingModules()) {
        _problem += " " + Engine::ReadableTypeName(typeid(*module));
    }
    return false;
}

std::string PreviewApplication::LoadingScreenText() {
    const LoadingScreenManager* const screen = Core::LoadingScreen();
    const LoadingScreenManager::Popup* const popup = screen ? screen->OpenPopup() : nullptr;
    return popup ? popup->Title + " " + popup->Message : "";
}

// Data from the caller goes before the samples, and a plain template gets neither. The returned
// object lasts until the next Open at most, and it is null when the navigation could not open the
// screen.
Engine::SceneObject* PreviewApplication::Open(const std::string& address, const std::any& customData) {
    CloseShown();
    const UINodeData* const node = FindNode(address);
    if (!node) return OpenPlain(address);
    return OpenNode(*node, customData.has_value() ? customData : PreviewSamples::Find(node->AssetId));
}

void PreviewApplication::CloseShown() {
    if (_stage) _stage->Destroy();
    if (_shown) UINavigation::Instance()->Close(Context::DefaultContextId, *_shown);
    if (_shown) _shown->Unload(true);
    // A screen inside of another one has opened that, too.
    if (_shown) UINavigation::Instance()->GoBackToNode(Context::DefaultContextId, _menuEntry);
    _shown = nullptr;
    _world->RunFrames(2);
}

Engine::SceneObject* PreviewApplication::OpenPlain(const std::string& address) {
    _stage = &_world->CreateRect("Screen");
    _stage->Add<Engine::Canvas>();
    _stage->Add<Engine::Image>().SetColor(Engine::Palette::Night);  // over the menu, where that is open
    Engine::SceneObject* const shown = _world->Instantiate(address, _stage.Get());
    Settle();
    return shown;
}

// A match below the main menu wins, even when one elsewhere comes first. A match only elsewhere
// gives null, so Open shows the bare template. An address that the graph does not know gets a node
// of its own if the first node of its template has a part that is an IUIContent; this is tested on
// a sample of the class, without creating the template.
const UINodeData* PreviewApplication::FindNode(const std::string& address) {
    const auto ids = _world->Assets().Find<GameUINodes>("GameUINodes");
    const UIGraphData& graph = UINavigation::Instance()->GraphData();
    const UINodeData* elsewhere = nullptr;
    for (const auto& layer : graph.Layers()) {
        for (const UINodeData& node : layer->Nodes) {
            if (node.AssetType != NodeAssetType::Content || (node.AssetId != address && node.Text != address)) continue;
            if (graph.GetMaxParentNode(node).Id == ids->MainMenuNodeId) return &node;
            elsewhere = &node;
        }
    }
    if (elsewhere) return nullptr;  // its scene may need a match
    const auto source = _world->Assets().Find<Engine::Template>(address);
    const auto isScreen = [this](const Engine::Template::Part& part) {
        return dynamic_cast<const IUIContent*>(&_world->Classes().Sample(*part.Class)) != nullptr;
    };
    if (!source || std::ranges::none_of(source->Nodes().front().Parts, isScreen)) return nullptr;
    // Asking again for the same address fills the same entry with the same id, because the hash
    // depends only on the text. Screens relies on this entry as the mark of a node that is not in
    // the graph.
    UINodeData& node = _ownNodes[address];
    node.Id = IntUtils::GetDeterministicHashCode("preview:" + address);
    node.ParentId = ids->MainMenuNodeId;
    node.Text = node.AssetId = address;
    node.AssetType = NodeAssetType::Content;
    node.CanGoBack = true;
    return &node;
}

bool PreviewApplication::TryEnterMenu() {
    const auto ids = _world->Assets().Find<GameUINodes>("GameUINodes");
    UINavigation& navigation = *UINavigation::Instance();
    std::shared_ptr<UINodeHandler> current;
    if (navigation.TryGetCurrentHandler(Context::DefaultContextId, current)) return true;
    navigation.SetFirstNode(Context::DefaultContextId, ids->MainMenuNodeId);
    const bool isOpen = RunUntil(*_world, [&] {
        return navigation.LastHistorySceneObject(Context::DefaultContextId) && !Core::LoadingScreen()->IsActive();
    });
    _world->RunFrames(30);  // while the loading screen fades
    // Noted from where the navigation really stands after entering, and CloseShown returns to this
    // node.
    if (navigation.TryGetCurrentHandler(Context::DefaultContextId, current)) _menuEntry = current->Node().Id;
    return isOpen;
}

Engine::SceneObject* PreviewApplication::OpenNode(const UINodeData& node, const std::any& customData) {
    if (!TryEnterMenu()) return nullptr;
    UINavigation& navigation = *UINavigation::Instance();
    // The menu's first screen is there already.
    if (node.Type == NodeType::Entry && navigation.IsCurrentNode(Context::DefaultContextId, node.Id)) {
        // _shown stays empty here, so CloseShown does not unload the menu itself.
        return navigation.LastHistorySceneObject(Context::DefaultContextId);
    }
    // Nodes made by FindNode are not added to the graph, so they are handed over whole instead of
    // by id.
    if (_ownNodes.contains(node.AssetId)) {
        navigation.Show(Context::DefaultContextId, node, customData);
    } else {
        navigation.GoNextNode(Context::DefaultContextId, node.Id, customData);
    }
    const auto* const history = navigation.GetHistory(Context::DefaultContextId);
    // Searched from the newest entry back: the screen may have opened another one on top of
    // itself, and an older visit to the same node must not be taken.
    const auto opened = std::ranges::find_if(history->rbegin(), history->rend(),
                                             [&node](const auto& handler) { return handler->Node().Id == node.Id; });
    if (opened == history->rend()) return nullptr;
    _shown = *opened;
    RunUntil(*_world, [this] { return _shown->State() == LoadingState::InstanceCreated; });
    Settle();
    _world->RunFrames(30);  // while it comes in
    return _shown->Instance();
}

void PreviewApplication::Settle() {
    // These frames give a new object time to send its requests; without them the wait could end
    // before anything was asked. The frames after the wait let the answers reach the screen. A
    // module that is not there counts as quiet.
    _world->RunFrames(2);
    const auto isQuiet = [] {
        const auto* const backend = Core::GetModule<TessikHttpRequestsModule>();
        const auto* const others = Core::HttpRequests();
        return !(backend && backend->IsBusy()) && !(others && others->IsBusy());
    };
    RunUntil(*_world, isQuiet);
    _world->RunFrames(2);
}

Engine::ContentReport PreviewApplication::Check() {
    // CheckContent needs this stage, so it runs before CheckScreens, whose first Open destroys it.
    OpenPlain("lib/panel");
    std::vector<std::string> missing;
    const Look look = [&missing](const std::string& address, const Engine::SceneObject& shown) {
        for (const LocalizeComponent* label : shown.GetAllInChildren<LocalizeComponent>(true)) {
            if (!Core::Localization()->GetTranslation(label->Term(), false).empty()) continue;
            missing.push_back(address + ": " + label->Describe() + ": there is no text for \"" + label->Term() + "\"");
        }
    };
    Engine::ContentReport report = Engine::CheckContent(*_world, _stage.Get(), look);
    CheckScreens(missing, look);
    for (const std::string& problem : UIGraphSource::Check(_world->Assets())) {
        missing.push_back("navigation/graph.json: " + problem);
    }
    for (const std::string& address : FindMissingAssets(_world->Assets(), *GameCore::GameData()->Data())) {
        missing.push_back("gamedata.json: the game asks for \"" + address + "\", which is not there");
    }
    std::ranges::copy(RequiredTerms::FindProblems(), std::back_inserter(missing));
    report.Problems.insert(report.Problems.end(), missing.begin(), missing.end());
    return report;
}

std::vector<std::string> PreviewApplication::Screens() {
    std::vector<std::string> screens = _world->Assets().List(typeid(Engine::Template));
    // FindNode has to come before the look into _ownNodes, because it is what makes those entries.
    // The other way round, templates without a place in the graph would slip into the first list.
    std::erase_if(screens, [this](const std::string& address) {
        return address == "styles" || !FindNode(address) ||
               _ownNodes.contains(address);  // the first has parts for others
    });
    return screens;
}

/// Opens the menu's screens as a player does, one after the other.
void PreviewApplication::CheckScreens(std::vector<std::string>& problems, const Look& look) {
    // Errors that the game logs while its screens open count as problems, too. The listener holds
    // a reference to the caller's list, so it must not outlive this method.
    const auto listener = Engine::Log::Subscribe([&problems](const Engine::LogMessage& message) {
        if (message.Level >= Engine::LogLevel::Error) problems.push_back(message.Context + ": " + message.Text);
    });
    for (const std::string& address : Screens()) {
        const Engine::SceneObject* const shown = Open(address);
        if (shown) look(address, *shown);
        if (!shown) problems.push_back(address + ": the navigation cannot open it");
        if (shown) std::ranges::copy(ScreenAudit::FindProblems(*shown), std::back_inserter(problems));
    }
    Engine::Log::Unsubscribe(listener);
    CloseShown();
}

bool PreviewApplication::TryOpenWindow() {
    // The painter is made last, so its presence means that window and renderer are there as well.
    // After a failure _problem has the reason, and the next call tries again.
    if (_painter) return true;
    const glm::ivec2 size = _world->Screen.Size;
    _window = Engine::Window::TryOpen({.Width = size.x, .Height = size.y, .IsOffscreen = true}, _problem);
    _renderer = _window ? Engine::Renderer::TryCreate(_problem) : nullptr;
    if (!_renderer) return false;
    _painter = std::make_unique<Engine::WorldPainter>(*_world, *_renderer);
    _painter->Background = Engine::Palette::Night;
    return true;
}

bool PreviewApplication::TryDraw(const std::filesystem::path& file) {
    if (!TryOpenWindow()) return false;
    std::error_code failure;
    // A failure here is not reported on its own, since writing the picture then fails and gives
    // the reason. No frame is run before painting.
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), failure);
    _painter->Paint();
    return _renderer->Capture().TryWritePng(file.string(), _problem);
}

}  // namespace Ostrels

/*
 * Decides which screen the player sees first and opens it. Offline play leads to the main menu and
 * a player who is not logged in to the login. For a logged-in player it waits until the user's
 * data is there, tries to return to a running match and otherwise opens the main menu. Check turns
 * a failed navigation into a log entry and a pop-up, and the module stays in its loading state if
 * the main menu can't be opened.
 */
#include "client/state/session/InitialState.h"

#include "client/GameCore.h"
#include "client/GameUINodes.h"
#include "client/api/services/MatchServices.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"
#include "engine/world/World.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/services/App.h"
#include "framework/services/ConfigurationsManager.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

constexpr const char* Screens = Context::DefaultContextId;

// Matchmaking counts as well, so a match that is still being put together is also offered to
// StartRejoin.
bool IsRunning(const BattleSetup& match) {
    return match.MatchStatus == "started" || match.MatchStatus == "matchmaking";
}

/// Tells which screen the navigation lacks.
bool Check(bool isOpen, const std::string& screen, int32_t nodeId, const char* shownBefore = "") {
    if (isOpen) return true;
    const std::string message = screen + " Node " + std::to_string(nodeId) + " not found in graph";
    Logger::LogError(message);
    // Only the pop-up gets the text in front; the log keeps the bare message.
    Core::App()->ShowErrorOnInitializationPopup(shownBefore + message);
    return false;
}

constexpr const char* NoMainMenu = "Failed to load main menu. ";

}  // namespace

// The session must have settled who is logged in before a screen is chosen. User is not among
// these modules, which is why InternalInitialize waits for it itself.
std::vector<ModuleType> InitialState::GetDependencies() {
    return {typeid(OnlineSession), typeid(UINavigation), typeid(ConfigurationsManager), typeid(GameDataModule)};
}

void InitialState::OnDependenciesReady() {
    // Has to precede the initialization. A failure isn't handled here: _uiNodes stays null and
    // InternalInitialize reports it.
    Core::Configurations()->TryGetConfiguration(_uiNodes);
    InitializeAsync();
}

// Needs _uiNodes, as GoToMainMenu does, so neither may be called before the configuration has been
// found.
bool InitialState::LoadMainMenu() {
    const int32_t node = _uiNodes->MainMenuNodeId;
    return Check(UINavigation::Instance()->SetFirstNode(Screens, node), "MainMenu", node, NoMainMenu);
}

bool InitialState::GoToMainMenu() {
    const int32_t node = _uiNodes->MainMenuNodeId;
    return Check(UINavigation::Instance()->GoNextNode(Screens, node), "MainMenu", node, NoMainMenu);
}

void InitialState::LoadLogin() {
    const int32_t node = _uiNodes->LoginNodeId;
    Check(UINavigation::Instance()->SetFirstNode(Screens, node), "Login", node);
}

Engine::Task<> InitialState::InternalInitialize(Engine::CancellationToken token) {
    if (!_uiNodes) {
        Core::App()->ShowErrorOnInitializationPopup({});
        throw std::runtime_error("The configurations do not name the game's screens");
    }
    bool isOpen = true;
    // Asked first, so that offline play touches neither the session nor the match service.
    if (Core::Settings() && Core::Settings()->OfflineMode()) {
        isOpen = LoadMainMenu();
    } else if (!GameCore::OnlineSession()->IsUserLogged()) {
        LoadLogin();
    } else {
        while (Core::IsValid() && !GameCore::User()->Initialized()) co_await Core::World()->Tasks().NextFrame();
        // The wait also ends when the core has gone, so cancellation is checked before anything
        // else is requested.
        token.ThrowIfCancelled();
        const Engine::Task<bool> rejoin = TryRejoin(token);
        const bool hasRejoined = co_await rejoin;
        // After a successful rejoin the main menu is not opened, as it would replace the match.
        isOpen = hasRejoined || LoadMainMenu();
    }
    if (isOpen) _isLoading = false;
}

Engine::Task<bool> InitialState::TryRejoin(Engine::CancellationToken token) {
    const auto request = MatchService::GetLastMatch();
    co_await request->Task;
    token.ThrowIfCancelled();
    // A failed request is not reported to the player; it only means that the main menu opens.
    if (request->HasError() || !IsRunning(request->Result)) co_return false;
    co_return StartRejoin&& StartRejoin(request->Result);
}

}  // namespace Ostrels

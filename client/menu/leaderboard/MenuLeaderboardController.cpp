/*
 * Fetches the ladder and keeps the latest answer. The first request goes out once the player is
 * signed in, and later ones whenever UpdateLeaderboardData is called.
 */
#include "client/menu/leaderboard/MenuLeaderboardController.h"

#include "client/GameCore.h"
#include "client/state/session/OnlineSession.h"
#include "client/state/user/User.h"

namespace Ostrels {

std::vector<ModuleType> MenuLeaderboardController::GetDependencies() {
    return {typeid(User)};
}

void MenuLeaderboardController::OnDependenciesReady() {
    if (GameCore::OnlineSession()->IsUserLogged()) return UpdateLeaderboardData();
    _userListener = GameCore::User()->OnInitialized.Subscribe([this](User&) {
        UpdateLeaderboardData();
        // One sign-in is enough: later ones do not fetch from here.
        _userListener.Disconnect();
    });
}

void MenuLeaderboardController::UpdateLeaderboardData() {
    // Null is what IsLoading goes by, so the old ladder has to go before the request is made.
    _leaderboardData = nullptr;
    LeaderboardService::GetLeaderboard()->OnComplete.Add(
        [self = Engine::Ref<MenuLeaderboardController>(this),
         request = ++_request](const RequestHandle<Ostrels::LeaderboardData>& answer) {
            // Only the newest request may store its answer. If request 2 goes out while 1 is still
            // open, the answer to 1 finds _request at 2 and is dropped.
            if (self && self->_request == request) {
                self->_leaderboardData = std::make_shared<const Ostrels::LeaderboardData>(answer.Result);
            }
        });
}

void MenuLeaderboardController::Dispose() {
    _userListener.Disconnect();
    _leaderboardData = nullptr;
}

}  // namespace Ostrels

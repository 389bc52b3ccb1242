/*
 * Runs the leaderboard page: it shows the player's own standing at once, then fetches the ladder
 * and fades it in. MonoStart starts a routine that asks MenuLeaderboardController for fresh data,
 * waits until it has come, and passes on to ShowLadder. The ladder is shared with the controller,
 * and the page keeps its own hold on it for the cards.
 */
#include "client/menu/leaderboard/LeaderboardUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/menu/shared/PlayerLook.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "client/widgets/Fades.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void LeaderboardUserInfoUI::SetContent() {
    const UserInfoContainer& info = GameCore::User()->Info();
    const PlayerLook::Standing standing = PlayerLook::GetStanding();
    _nickname->SetRichText(false);
    _nickname->SetText(info.Name());
    _rank->SetText(standing.Rank);
    _score->SetText(standing.Score);
    PlayerLook::ShowAvatar(*this, _tamerImage);
    PlayerLook::ShowRankFrame(*this, _frameImage, info.Rank());
}

void LeaderboardUI::InitialSetup() {
    UIContent::InitialSetup();
    // The ladder stays invisible until ShowLadder fades it in.
    _leaderboardViewCanvasGroup->SetAlpha(0);
    _leaderboardScrollView->SetEnabled(false);
}

void LeaderboardUI::MonoStart() {
    UIContent::MonoStart();
    _loadingView->Initialize();
    _userInfoUI->SetContent();
    // Asking for the ladder may bring the player into a new season.
    _infoListener =
        GameCore::User()->Info().OnInitialized.Subscribe([this](const UserInfo&) { _userInfoUI->SetContent(); });
    // The routine is bound to this page, as it goes on using the page's members after each wait.
    ContextObjectUtils::AddRoutine(this, 0, InitializeView(), UpdateMode::Any);
}

Enumerator LeaderboardUI::InitializeView() {
    auto* controller = Core::GetModule<MenuLeaderboardController>();
    if (!controller) co_return;
    // Dispose also drops the controller's wait for the sign-in, so that event cannot start another
    // request next to the one made here.
    controller->Dispose();
    controller->UpdateLeaderboardData();
    _loadingView->Show();
    while ((controller = Core::GetModule<MenuLeaderboardController>()) && controller->IsLoading()) co_yield NextStep;
    // Reached when the ladder has come or the controller has gone. The loop looks the controller
    // up anew at each step, since the one found earlier may not outlive the wait.
    _loadingView->Hide();
    if (!controller) co_return;
    // Copying the shared pointer keeps this ladder alive even if the controller drops it for a new
    // request.
    _leaderboardData = controller->LeaderboardData();
    ShowLadder();
}

void LeaderboardUI::ShowLadder() {
    const std::vector<LeaderboardDataItem>& players = _leaderboardData->Players;
    const auto own = std::ranges::find(players, GameCore::User()->Info().Id(), &LeaderboardDataItem::UserId);
    // Turns the position into a place: the first player gets 1, the third 3, and a player who is
    // not listed 0.
    _userLocalRankLocalPosition = own == players.end() ? 0 : static_cast<int32_t>(own - players.begin()) + 1;
    TweenExt::Run(FadeTo(_leaderboardViewCanvasGroup.Get(), 1, 0.25f), this, UpdateMode::Any);
    // The total decides here and not the length of the list. The fade above has already been
    // started, so it runs for an empty ladder too.
    const bool hasPlayers = _leaderboardData->TotalPlayers != 0;
    _noPlayersText->SetActive(!hasPlayers);
    if (!hasPlayers) return;
    _leaderboardScrollView->SetContent<LeaderboardDataItem, LeaderboardCardUI>(
        players, _leaderboardCardTemplate, [](LeaderboardCardUI& card) { card.Initialize(true); });
}

}  // namespace Ostrels

/*
 * Declares the leaderboard page and the panel with the player's own standing. The page owns the
 * course of events: it refreshes the panel, waits for the ladder and hands the players to the
 * scroll view, which shows them on LeaderboardCardUI cells. The panel takes its data from the
 * player's state and not from the ladder, so it needs no answer to be filled.
 */
#pragma once
#include "client/menu/leaderboard/LeaderboardCardUI.h"
#include "client/menu/leaderboard/MenuLeaderboardController.h"
#include "client/widgets/LoadingViewUI.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// The player's own standing at the head of the ladder.
class LeaderboardUserInfoUI : public MonoObject {
    ENGINE_CLASS(LeaderboardUserInfoUI, MonoObject) {
        FIELD(_nickname, Engine::Required);
        FIELD(_score, Engine::Required);
        FIELD(_rank, Engine::Required);
        FIELD(_tamerImage, Engine::Required);
        FIELD(_frameImage, Engine::Required);
    }

public:
    // May be called again at any time after the user's info is there; it overwrites all that it
    // shows.
    void SetContent();

private:
    Engine::Ref<Engine::Text> _nickname, _score, _rank;
    Engine::Ref<Engine::Image> _tamerImage, _frameImage;
};

/// The ranked ladder, fetched anew each time it opens.
class LeaderboardUI : public UIContent {
    ENGINE_CLASS(LeaderboardUI, UIContent) {
        FIELD(_leaderboardScrollView, Engine::Required);
        FIELD(_leaderboardCardTemplate, Engine::Required);
        FIELD(_userInfoUI, Engine::Required);
        FIELD(_noPlayersText, Engine::Required);
        FIELD(_leaderboardViewCanvasGroup, Engine::Required);
        FIELD(_loadingView, Engine::Required);
    }

public:
    /// The player's place from 1 on; 0 for one that is not listed.
    int32_t UserRankLocal() const { return _userLocalRankLocalPosition; }

    void InitialSetup() override;
    void MonoStart() override;

private:
    // A routine that spans several frames, from the request to the call of ShowLadder.
    Enumerator InitializeView();
    void ShowLadder();

    Engine::Ref<ScrollView> _leaderboardScrollView;
    Engine::Prototype<LeaderboardCardUI> _leaderboardCardTemplate;
    Engine::Ref<LeaderboardUserInfoUI> _userInfoUI;
    Engine::Ref<Engine::SceneObject> _noPlayersText;
    Engine::Ref<Engine::CanvasGroup> _leaderboardViewCanvasGroup;
    Engine::Ref<LoadingViewUI> _loadingView;

    // Null until the routine has received an answer; ShowLadder reads it without a check and so
    // must come after.
    MenuLeaderboardController::Ladder _leaderboardData;
    int32_t _userLocalRankLocalPosition = 0;
    // Its callback uses this page and refreshes the own standing whenever the user's info is
    // initialized again.
    Engine::Subscription _infoListener;
};

}  // namespace Ostrels

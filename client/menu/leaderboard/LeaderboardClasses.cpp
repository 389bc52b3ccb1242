/*
 * Enters the leaderboard's components in the engine's class table, together with
 * MenuLeaderboardController, which is a module but lives in the menu's scene.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/leaderboard/LeaderboardSeasonalRewardsUI.h"
#include "client/menu/leaderboard/LeaderboardUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddLeaderboardComponents(Engine::ClassTable& classes) {
    classes.Add<LeaderboardCardUI>();
    classes.Add<LeaderboardSeasonalRewardsUI>();
    classes.Add<LeaderboardUI>();
    classes.Add<LeaderboardUserInfoUI>();
    classes.Add<MenuLeaderboardController>();
    classes.Add<SeasonRewardUI>();
    classes.Add<SeasonRewardsUI>();
}

}  // namespace Ostrels

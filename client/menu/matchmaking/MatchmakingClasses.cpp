/*
 * Adds the components of the matchmaking screens to the engine's class table, one call for each
 * type, together with those of the team selection and the redeem button.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/matchmaking/MatchFoundLoadingScreenUI.h"
#include "client/menu/matchmaking/MatchmakingConfirmMatchUI.h"
#include "client/menu/matchmaking/MatchmakingContainerUI.h"
#include "client/menu/matchmaking/MatchmakingPrivateUI.h"
#include "client/menu/matchmaking/MatchmakingSearchUI.h"
#include "client/menu/matchmaking/MatchmakingSelectGameModeUI.h"
#include "client/menu/matchmaking/MatchmakingSelectTeamUI.h"
#include "client/menu/matchmaking/MatchmakingTeamSelectMembers.h"
#include "client/menu/matchmaking/TeamSelectionView.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

// A class added to this list needs its full declaration from one of the headers above. Plain
// records, such as the UserProfile inside MatchFoundLoadingScreenUI, have no entry here.
void AddMatchmakingComponents(Engine::ClassTable& classes) {
    classes.Add<MatchmakingSelectGameModeUI>();
    // Declared along with the game mode screen and not in a header of its own, as the select team
    // card is with its controller.
    classes.Add<MatchmakingButton>();
    classes.Add<MatchmakingContainerUI>();
    classes.Add<MatchmakingSelectTeamCard>();
    classes.Add<MatchmakingSelectTeamController>();
    classes.Add<MatchmakingPrivateUI>();
    classes.Add<MatchmakingSearchUI>();
    classes.Add<MatchmakingConfirmMatchUI>();
    classes.Add<MatchFoundLoadingScreenUI>();
    classes.Add<MatchmakingTeamSelectMembers>();
    classes.Add<MatchmakingTeamSelectMembersItemUI>();
    classes.Add<TeamSelectionView>();
    classes.Add<TeamSelectionRoomsController>();
    classes.Add<TeamSelectionRoomButton>();
    classes.Add<TeamSelectionTeamController>();
    classes.Add<TeamSelectionMonsterItem>();
    classes.Add<RedeemButton>();
}

}  // namespace Ostrels

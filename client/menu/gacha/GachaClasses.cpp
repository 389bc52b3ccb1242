/*
 * Registers the component types of the gacha screens with the engine's class table. One function
 * does it for the whole group, on a table that the caller owns, and it keeps nothing itself.
 * Besides the screens the list holds their parts, such as the draw button, the grid cell and
 * VideoPlayer.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/gacha/GachaMilestoneRewardsUI.h"
#include "client/menu/gacha/GachaMilestonesUI.h"
#include "client/menu/gacha/GachaOddsInfoUI.h"
#include "client/menu/gacha/GachaOpenMilestoneUI.h"
#include "client/menu/gacha/GachaRewardsUI.h"
#include "client/menu/gacha/GachaUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddGachaComponents(Engine::ClassTable& classes) {
    classes.Add<GachaUI>();
    classes.Add<GachaDrawButton>();
    classes.Add<GachaGridController>();
    classes.Add<SelectableGachaElement>();
    classes.Add<GachaInfoUI>();
    classes.Add<GachaRewardShowcaseUI>();
    classes.Add<GachaOddsInfoUI>();
    classes.Add<GachaRewardsUI>();
    classes.Add<VideoPlayer>();
    classes.Add<GachaMilestonesUI>();
    classes.Add<GachaMilestoneStepUI>();
    classes.Add<GachaMilestoneRewardsUI>();
    classes.Add<GachaOpenMilestoneUI>();
}

}  // namespace Ostrels

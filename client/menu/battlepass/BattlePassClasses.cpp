/*
 * Adds the components of the battle pass area to the class table: the track with its steps and
 * claim effect, and the purchase screen with its offer.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/battlepass/BattlePassBuyUI.h"
#include "client/menu/battlepass/BattlePassUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddBattlePassComponents(Engine::ClassTable& classes) {
    classes.Add<BattlePassUI>();
    classes.Add<BattlePassStepsUI>();
    classes.Add<BattlePassStepUI>();
    classes.Add<BattlePassStepClaimVFXUI>();
    classes.Add<BattlePassBuyUI>();
    classes.Add<BattlePassBuyContentUI>();
}

}  // namespace Ostrels

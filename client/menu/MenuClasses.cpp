/*
 * Gathers the menu's registrations in two calls. One passes the same class table to the function
 * of each area, which adds that area's components; the other registers the menu's modules. A new
 * area needs a line in the first, a new module a line in the second.
 */
#include "client/menu/MenuClasses.h"

#include "client/menu/gacha/GachaModule.h"
#include "client/menu/matchmaking/UserProgression.h"
#include "client/menu/shared/Watermark.h"
#include "client/menu/shop/ShopModule.h"
#include "client/menu/tutorial/TutorialModule.h"
#include "framework/core/modules/ReflectionHelpers.h"

namespace Ostrels {

void AddMenuComponents(Engine::ClassTable& classes) {
    AddGridComponents(classes);
    AddHubComponents(classes);
    AddSettingsComponents(classes);
    AddTutorialComponents(classes);
    AddTeamComponents(classes);
    AddTrainingComponents(classes);
    AddMatchmakingComponents(classes);
    AddInventoryComponents(classes);
    AddShopComponents(classes);
    AddGachaComponents(classes);
    AddBattlePassComponents(classes);
    AddMissionsComponents(classes);
    AddLeaderboardComponents(classes);
}

// Each module goes in under IModule, so a class listed here has to implement that interface.
void RegisterMenuModules() {
    ReflectionHelpers::Register<UserProgression, IModule>();
    ReflectionHelpers::Register<WatermarkModule, IModule>();
    ReflectionHelpers::Register<ShopModule, IModule>();
    ReflectionHelpers::Register<TutorialModule, IModule>();
    ReflectionHelpers::Register<GachaModule, IModule>();
}

}  // namespace Ostrels

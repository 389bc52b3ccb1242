/*
 * Adds the component classes that the shop's menus are built from to the class table it is given.
 * They go beyond the shop's own folder: reward cells, odds panels, filter buttons and the opening
 * animations PopIn and SlideIn are added here as well.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/cells/ItemRewardUI.h"
#include "client/menu/cells/RewardEntrance.h"
#include "client/menu/panels/PackageOdds.h"
#include "client/menu/shared/FilterButtons.h"
#include "client/menu/shared/PopIn.h"
#include "client/menu/shared/SlideIn.h"
#include "client/menu/shop/CurrencyExchangeUI.h"
#include "client/menu/shop/ItemPackageInfoUI.h"
#include "client/menu/shop/ShopConfirmationModalUI.h"
#include "client/menu/shop/ShopControllerUI.h"
#include "client/menu/shop/ShopFeaturedItemPreviewAnim.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddShopComponents(Engine::ClassTable& classes) {
    classes.Add<ItemRewardUI>();
    classes.Add<RewardEntrance>();
    classes.Add<ItemRewardsOddsUIText>();
    classes.Add<ItemPackageOddsUIText>();
    classes.Add<ItemPackageOddsTabs>();
    classes.Add<ItemRewardsOddsTabs>();
    classes.Add<ItemRewardsOddsUIHeader>();
    classes.Add<ItemRewardsOddsUI>();
    classes.Add<ItemPackageInfoUI>();
    classes.Add<FilterButtons>();
    classes.Add<PopIn>();
    classes.Add<SlideIn>();
    // This class has no include of its own above; its declaration comes in with the headers of
    // ShopControllerUI and ShopConfirmationModalUI.
    classes.Add<ShopItemPackageUI>();
    classes.Add<ShopControllerUI>();
    classes.Add<ShopConfirmationModalUI>();
    classes.Add<ShopFeaturedItemPreviewAnim>();
    classes.Add<CurrencyExchangeUI>();
}

}  // namespace Ostrels

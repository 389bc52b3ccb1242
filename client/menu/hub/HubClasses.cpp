#include "client/menu/MenuClasses.h"
#include "client/menu/hub/CarouselUI.h"
#include "client/menu/hub/HubButtons.h"
#include "client/menu/hub/HubCurrency.h"
#include "client/menu/hub/HubFriendUI.h"
#include "client/menu/hub/HubNewsUI.h"
#include "client/menu/hub/HubNotificationsUI.h"
#include "client/menu/hub/HubProfileUI.h"
#include "client/menu/hub/HubRewards.h"
#include "client/menu/hub/HubRobotUI.h"
#include "client/menu/hub/MenuErrorHandler.h"
#include "client/menu/hub/MenuMusicController.h"
#include "client/menu/hub/ProfileUIContent.h"
#include "client/menu/shared/Drift.h"
#include "client/menu/shared/GlobalLoadingManager.h"
#include "client/menu/shared/MenuAnalytics.h"
#include "client/menu/shared/Watermark.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddHubComponents(Engine::ClassTable& classes) {
    classes.Add<AvatarGridControllers>();
    classes.Add<CarouselItemUI>();
    classes.Add<CarouselUI>();
    classes.Add<Drift>();
    classes.Add<GlobalLoadingManager>();
    classes.Add<HubBattleButtonUI>();
    classes.Add<HubCurrency>();
    classes.Add<HubFriendUI>();
    classes.Add<HubFriendsUI>();
    classes.Add<HubNewsUI>();
    classes.Add<HubNotificationsUI>();
    classes.Add<HubProfileUI>();
    classes.Add<HubRewards>();
    classes.Add<HubRobotUI>();
    classes.Add<HubStoreButtonUI>();
    classes.Add<MenuAnalytics>();
    classes.Add<MenuErrorHandler>();
    classes.Add<MenuMusicController>();
    classes.Add<ProfileUIContent>();
    classes.Add<SelectableAvatarGridElement>();
    classes.Add<Watermark>();
}

}  // namespace Ostrels

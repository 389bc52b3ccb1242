/*
 * Makes the rewards of the screen clickable, so that a click opens the info popup for the item.
 * The base class calls OnRewardAdded for each frame it makes, once the item is set.
 */
#include "client/menu/gacha/GachaRewardsUI.h"

#include <utility>

#include "client/menu/cells/ItemRewardUI.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void GachaRewardsUI::OnRewardAdded(ItemRewardUI& reward) {
    // The frame hands its reward to the action, so nothing of the response has to be captured.
    reward.SetClickAction([this](const ModifyItemsResponse::UserItemResponse& shown) { OnRewardClicked(shown); });
}

void GachaRewardsUI::OnRewardClicked(const ModifyItemsResponse::UserItemResponse& reward) const {
    // The item without the buttons that change it.
    UINavigationContextObjectUtils::GoToNextNavigationElement(this, _infoPopupTag,
                                                              std::pair<UserItemPtr, bool>(reward.UserItem, false));
}

}  // namespace Ostrels

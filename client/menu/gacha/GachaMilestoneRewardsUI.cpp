#include "client/menu/gacha/GachaMilestoneRewardsUI.h"

#include "client/LocalizationKeys.h"
#include "client/state/user/User.h"

namespace Ostrels {

void GachaMilestoneRewardsUI::LoadRewards(const ModifyItemsResponse& response) {
    // Not everybody who opens it has done so, and a second time changes nothing.
    GameCore::User()->TakeIn(response);
    RewardsScreen::LoadRewards(response);
}

void GachaMilestoneRewardsUI::SetText() {
    RewardsScreen::SetText();
    CloseButton().SetText(LocalizationKeys::GetGachaTranslation("click_to_continue"));
}

void GachaMilestoneRewardsUI::Close() {
    RewardsScreen::Close();
    RewardsScreen::Close();
}

}  // namespace Ostrels

#pragma once
#include "client/menu/gacha/RewardsScreen.h"

namespace Ostrels {

/// Shows what a draw, a purchase or any other change gave. Whoever opens it has applied the change already.
class GachaRewardsUI : public RewardsScreen {
    ENGINE_CLASS(GachaRewardsUI, RewardsScreen) { FIELD(_infoPopupTag); }

public:
    void OnRewardClicked(const ModifyItemsResponse::UserItemResponse& reward) const;

protected:
    void OnRewardAdded(ItemRewardUI& reward) override;

private:
    int32_t _infoPopupTag = 0;
};

}  // namespace Ostrels

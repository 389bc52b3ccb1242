#pragma once
#include "client/menu/gacha/RewardsScreen.h"

namespace Ostrels {

/// Hands over what a milestone gave, and closes the milestones with itself.
class GachaMilestoneRewardsUI : public RewardsScreen {
    ENGINE_CLASS(GachaMilestoneRewardsUI, RewardsScreen) {}

protected:
    void LoadRewards(const ModifyItemsResponse& response) override;
    void SetText() override;
    void Close() override;
};

}  // namespace Ostrels

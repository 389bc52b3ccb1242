/*
 * Declares the missions screen: a grid of mission cells under a daily progress bar with up to two
 * rewards. The grid base asks for its elements through the overrides, while SetProgress fills the
 * rest.
 */
#pragma once
#include "client/menu/cells/ItemRewardUI.h"
#include "client/menu/missions/MissionContainer.h"
#include "client/widgets/LoadingViewUI.h"
#include "framework/ui/widgets/BaseGridController.h"

namespace Ostrels {

/// The missions of the day, and the reward for having claimed enough of them.
class MissionsUI : public BaseGridController<MissionContainer> {
    ENGINE_CLASS(MissionsUI, BaseGridController<MissionContainer>) {
        FIELD(_title, Engine::Required);
        FIELD(_barUI, Engine::Required);
        FIELD(_reward, Engine::Required);
        // Optional, like _loadingScreen; the code checks both before using them.
        FIELD(_reward2);
        FIELD(_claimButton, Engine::Required);
        FIELD(_missionCount, Engine::Required);
        FIELD(_rewardsScreenTag);
        FIELD(_loadingScreen);
    }

public:
    void SetProgress(const MissionDailyProgress& progress);
    void ClaimDailyReward();
    void HandleLoadingRequest(bool isLoading);

    void MonoAwake() override;

protected:
    std::optional<std::vector<std::any>> GetGridElements() override;
    // Gives each element the same key, so the key sets no order among the missions.
    GridSortKey Sort(const std::any&) override { return {}; }
    // Matches the exact type held by the std::any; an element of another type is left out.
    bool Filter(const std::any& item) override { return item.type() == typeid(MissionPtr); }

private:
    Engine::Ref<Engine::Text> _title;
    Engine::Ref<BarUI> _barUI;
    Engine::Ref<ItemRewardUI> _reward, _reward2;
    Engine::Ref<UIButton> _claimButton;
    Engine::Ref<Engine::Text> _missionCount;
    // Names the screen that ClaimDailyReward opens with the rewards.
    int32_t _rewardsScreenTag = 0;
    Engine::Ref<LoadingViewUI> _loadingScreen;
    Engine::Subscription _progressListener, _loadListener, _requestListener;
};

}  // namespace Ostrels

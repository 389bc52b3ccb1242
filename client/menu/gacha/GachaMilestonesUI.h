// The rewards for having drawn often enough.
#pragma once
#include <string>
#include <vector>

#include "client/api/services/GachaService.h"
#include "client/widgets/Bars.h"
#include "client/widgets/LoadingViewUI.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/SelectableUIElement.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

// One step of a track as a grid element. The track comes along with the step in its methods,
// because a claim is made for a whole track: GachaModule::ClaimMilestone takes a GachaMilestone
// and no step.
class GachaMilestoneStepUI : public SelectableUIElement {
    ENGINE_CLASS(GachaMilestoneStepUI, SelectableUIElement) {
        FIELD(_rewardsScreenTag);
        FIELD(_drawText, Engine::Required);
        FIELD(_claimedIcon, Engine::Required);
        // Not marked Required, like _backgroundContainer, so either may be null and needs a test
        // before use.
        FIELD(_claimableMark);
        FIELD(_progress, Engine::Required);
        FIELD(_button, Engine::Required);
        FIELD(_backgroundContainer);
    }

public:
    // The loading screen is passed in since a step has none of its own; GachaMilestonesUI holds
    // one.
    void UpdateStep(const GachaMilestone& track, const GachaMilestoneStep& step, LoadingViewUI* loadingScreen);
    void SetBackground(const GachaMilestoneStep& step);
    /// Claims it, if the player has drawn often enough.
    void OpenMilestone(const GachaMilestone& track, const GachaMilestoneStep& step, LoadingViewUI* loadingScreen);

protected:
    // Left empty on purpose of the signature: the grid's item data carries no track or loading
    // screen, so a step is filled through UpdateStep instead.
    void OnUpdateContent(const GridViewItemData&) override {}

private:
    int32_t _rewardsScreenTag = 0;
    Engine::Ref<Engine::Text> _drawText;
    Engine::Ref<Engine::SceneObject> _claimedIcon, _claimableMark;
    Engine::Ref<BarUI> _progress;
    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::SceneObject> _backgroundContainer;
};

/// Shows the first track of a gacha. Takes a GachaPtr.
class GachaMilestonesUI : public UIContent {
    ENGINE_CLASS(GachaMilestonesUI, UIContent) {
        FIELD(_countText, Engine::Required);
        FIELD(_milestones, Engine::Required);
        FIELD(_loadingScreen, Engine::Required);
    }

public:
    void LoadMilestone(const GachaMilestone& track);

    void MonoAwake() override;
    void MonoStart() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    Engine::Ref<Engine::Text> _countText;
    std::vector<Engine::Ref<GachaMilestoneStepUI>> _milestones;  // one for each step of the longest track
    Engine::Ref<LoadingViewUI> _loadingScreen;
    // An id stays usable across a reload, whereas a pointer from GachaModule::FindMilestone is
    // good only until the next load.
    std::string _trackId;
    Engine::Subscription _claimListener, _loadListener;
};

}  // namespace Ostrels

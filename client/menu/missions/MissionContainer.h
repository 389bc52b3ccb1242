#pragma once
#include "client/state/user/Mission.h"
#include "client/widgets/Bars.h"
#include "framework/ui/widgets/SelectableUIElement.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// One mission: how far the player is, and its reward.
class MissionContainer : public SelectableUIElement {
    ENGINE_CLASS(MissionContainer, SelectableUIElement) {
        FIELD(_missionName, Engine::Required);
        FIELD(_missionShortDescription, Engine::Required);
        FIELD(_expText, Engine::Required);
        FIELD(_progressText, Engine::Required);
        FIELD(_progressBar, Engine::Required);
        FIELD(_claimButton, Engine::Required);
        FIELD(_infoButton, Engine::Required);
        FIELD(_infoScreenTag);
    }

public:
    /// True when any cell starts a claim, false when it has been answered.
    static Engine::Event<bool>& OnRequestLoading();

    void SetMission(const MissionPtr& mission);
    void ClaimMission();

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    Engine::Ref<Engine::Text> _missionName, _missionShortDescription, _expText, _progressText;
    Engine::Ref<BarUI> _progressBar;
    Engine::Ref<UIButton> _claimButton, _infoButton;
    int32_t _infoScreenTag = 0;
    MissionPtr _mission;
    Engine::Subscription _updateListener;
};

}  // namespace Ostrels

/*
 * Declares the screen for a single milestone step, together with the selection it is given as
 * custom data. UpdateState only changes what is seen, while OpenMilestone sends the claim and
 * guards it with _isOpening.
 */
#pragma once
#include <vector>

#include "client/api/services/GachaService.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

// Holds copies and not pointers, so the selection stays usable when a load replaces the gachas it
// was taken from.
struct SelectedGachaMilestone {
    GachaMilestone Milestone;
    GachaMilestoneStep Step;
};

/// A step as a closed box that the player opens. Takes a SelectedGachaMilestone.
class GachaOpenMilestoneUI : public UIContent {
    ENGINE_CLASS(GachaOpenMilestoneUI, UIContent) {
        FIELD(_rewardsScreenTag);
        FIELD(_claimText, Engine::Required);
        FIELD(_claimButton, Engine::Required);
        FIELD(_containerImage, Engine::Required);
        FIELD(_lootboxImage, Engine::Required);
        FIELD(_lootboxes, Engine::Required);
        FIELD(_containers, Engine::Required);
    }

public:
    void UpdateState(const GachaMilestoneStep& step);
    void OpenMilestone(const GachaMilestone& track, const GachaMilestoneStep& step);

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    int32_t _rewardsScreenTag = 0;
    Engine::Ref<Engine::Text> _claimText;
    Engine::Ref<UIButton> _claimButton;
    Engine::Ref<Engine::Image> _containerImage, _lootboxImage;
    std::vector<Engine::SpriteRef> _lootboxes, _containers;  // by the step's index
    // Set when a claim is sent and cleared by an error; OpenMilestone returns at once while it is
    // set.
    bool _isOpening = false;
};

}  // namespace Ostrels

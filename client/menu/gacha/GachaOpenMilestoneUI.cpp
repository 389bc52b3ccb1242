/*
 * Shows one milestone step as a box and claims it when the button is pressed. The step chooses the
 * pictures and the text, and the selection is bound to the button. The claim itself goes through
 * GachaModule, while CoveredRequest deals with the items of the answer.
 */
#include "client/menu/gacha/GachaOpenMilestoneUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/shared/CoveredRequest.h"

namespace Ostrels {
namespace {

void ShowAt(Engine::Image& image, const std::vector<Engine::SpriteRef>& sprites, int32_t index) {
    // A negative index becomes a huge unsigned one and so falls back to the first sprite, as does
    // one past the end. With 3 sprites, 2 shows the third, while 3 and -1 show the first.
    const auto place = static_cast<size_t>(index);
    if (!sprites.empty()) image.SetSprite(sprites[place < sprites.size() ? place : 0]);
}

}  // namespace

void GachaOpenMilestoneUI::OnUIUpdateCustomData(std::any& customData) {
    const auto* const selected = std::any_cast<SelectedGachaMilestone>(&customData);
    if (!selected) return;
    UpdateState(selected->Step);
    // The pointer leads into customData, so the action keeps its own copy of the selection for a
    // later press.
    _claimButton->Setup([this, chosen = *selected] { OpenMilestone(chosen.Milestone, chosen.Step); });
}

void GachaOpenMilestoneUI::UpdateState(const GachaMilestoneStep& step) {
    ShowAt(*_containerImage, _containers, step.Index);
    ShowAt(*_lootboxImage, _lootboxes, step.Index);
    _claimText->SetText(LocalizationKeys::GetGachaTranslation(step.Claimed        ? "milestone_box_already_opened"
                                                              : step.CanBeClaimed ? "milestone_open_box"
                                                                                  : "milestone_cant_open_box"));
}

void GachaOpenMilestoneUI::OpenMilestone(const GachaMilestone& track, const GachaMilestoneStep& step) {
    // The bound step is a copy whose flags don't follow the claim, so _isOpening is what stops a
    // second press from sending another request.
    if (step.Claimed || !step.CanBeClaimed || _isOpening) return;
    _isOpening = true;
    const auto request = GameCore::Gachas()->ClaimMilestone(track);
    // The screen may be gone when the error arrives, hence the Ref and its test. Clearing the flag
    // allows another try.
    request->OnError.Add([self = Engine::Ref(this)](const ResponseHandle&) {
        if (self) self->_isOpening = false;
    });
    CoveredRequest::Run<ClaimGachaStepResult>(
        request, nullptr, "",
        [tag = _rewardsScreenTag](const ClaimGachaStepResult& result) { CoveredRequest::TakeIn(result.Items, tag); });
}

}  // namespace Ostrels

/*
 * Shows one milestone track of a gacha and lets the player claim its steps. LoadMilestone spreads
 * the track over a fixed row of step cells; a press on a cell sends the claim under the shared
 * loading cover. The module's events for a claimed step and for newly loaded gachas lead back into
 * LoadMilestone, which redraws the row. Cells keep ids and positions rather than pointers to the
 * module's data.
 */
#include "client/menu/gacha/GachaMilestonesUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/gacha/MilestoneBackground.h"
#include "client/menu/shared/CoveredRequest.h"

namespace Ostrels {

// --- A step ---

void GachaMilestoneStepUI::UpdateStep(const GachaMilestone& track, const GachaMilestoneStep& step,
                                      LoadingViewUI* loadingScreen) {
    _drawText->SetText(LocalizationKeys::FillNumber(LocalizationKeys::GetGachaMilestoneDrawsTarget(), step.Quantity));
    _claimedIcon->SetActive(step.Claimed);
    if (_claimableMark) _claimableMark->SetActive(step.CanBeClaimed && !step.Claimed);
    // Track id and index are captured instead of references, because the data may have been
    // replaced by the time of the press. The track is looked up anew, and the press does nothing
    // if it is gone or has become shorter.
    _button->Setup([this, trackId = track.Id, index = static_cast<size_t>(step.Index),
                    cover = Engine::Ref<LoadingViewUI>(loadingScreen)] {
        const GachaMilestone* const shown = GameCore::Gachas()->FindMilestone(trackId);
        if (shown && index < shown->Milestones.size()) OpenMilestone(*shown, shown->Milestones[index], cover.Get());
    });
    // A step not reached yet stays pressable; the check in OpenMilestone makes that press do
    // nothing.
    _button->SetInteractable(!step.Claimed);
    // The bar runs from 0 to 100, so GetProgress is taken as a percentage: 50 fills half of it.
    _progress->Initialize(static_cast<float>(step.GetProgress()), 0, 100);
    SetBackground(step);
}

void GachaMilestoneStepUI::SetBackground(const GachaMilestoneStep& step) {
    if (_backgroundContainer) MilestoneBackground::TryShow(step, *_backgroundContainer);
}

void GachaMilestoneStepUI::OpenMilestone(const GachaMilestone& track, const GachaMilestoneStep& step,
                                         LoadingViewUI* loadingScreen) {
    if (step.Claimed || !step.CanBeClaimed) return;
    // The claim names the track and not the step. The tag is copied into the callback, which
    // therefore does not need this cell to be alive when the answer comes.
    CoveredRequest::Run<ClaimGachaStepResult>(
        GameCore::Gachas()->ClaimMilestone(track), loadingScreen, "",
        [tag = _rewardsScreenTag](const ClaimGachaStepResult& result) { CoveredRequest::TakeIn(result.Items, tag); });
}

// --- The track ---

void GachaMilestonesUI::MonoAwake() {
    _loadingScreen->Initialize();
    _loadingScreen->Owner().SetActive(false);
}

void GachaMilestonesUI::MonoStart() {
    GachaModule* const gachas = GameCore::Gachas();
    if (!gachas) return;
    _claimListener = gachas->OnGachaMilestoneStepClaimed.Subscribe(
        [this](const GachaMilestone& track, int32_t) { LoadMilestone(track); });
    // After a reload the track is found again by the id stored in LoadMilestone. If it no longer
    // exists, the old view stays.
    _loadListener = gachas->OnInitialized.Subscribe([this](const GachaModule& loaded) {
        if (const GachaMilestone* const track = loaded.FindMilestone(_trackId)) LoadMilestone(*track);
    });
}

void GachaMilestonesUI::OnUIUpdateCustomData(std::any& customData) {
    const auto* const gacha = std::any_cast<GachaPtr>(&customData);
    // A gacha without milestones is shown as an empty track, which hides the whole row. It is
    // static so that the reference passed on stays valid.
    static const GachaMilestone none;
    // Of several tracks the first is shown.
    if (gacha && *gacha) LoadMilestone((*gacha)->Milestones.empty() ? none : (*gacha)->Milestones[0]);
}

void GachaMilestonesUI::LoadMilestone(const GachaMilestone& track) {
    _trackId = track.Id;
    _countText->SetText(LocalizationKeys::FillNumber(LocalizationKeys::GetGachaDrawsCount(), track.Count));
    // The row has a fixed number of cells: with 5 cells and 3 steps the last two are hidden, with
    // 7 steps the last two steps are not shown.
    for (size_t i = 0; i < _milestones.size(); ++i) {
        const bool isUsed = i < track.Milestones.size();
        _milestones[i]->Owner().SetActive(isUsed);
        if (isUsed) _milestones[i]->UpdateStep(track, track.Milestones[i], _loadingScreen.Get());
    }
}

}  // namespace Ostrels

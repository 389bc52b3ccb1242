/*
 * Fills one cell of the mission list and claims its reward. The grid's data comes in through
 * OnUpdateContent and goes on to SetMission, which draws the whole cell. ClaimMission sends the
 * request and redraws the cell when its mission is updated meanwhile. All cells share one loading
 * event, raised at the start and the end of a claim.
 */
#include "client/menu/missions/MissionContainer.h"

#include "client/LocalizationKeys.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/user/User.h"
#include "client/state/user/UserMissions.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

Engine::Event<bool>& MissionContainer::OnRequestLoading() {
    static Engine::Event<bool> event;
    return event;
}

void MissionContainer::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    // Data of another type leaves the mission shown so far in place.
    if (const auto* mission = itemData.As<MissionPtr>()) SetMission(*mission);
}

void MissionContainer::SetMission(const MissionPtr& mission) {
    _mission = mission;
    // The mission is dereferenced without a check, so it must not be null.
    _missionName->SetText(MissionsExt::GetName(*mission));
    const std::string description = MissionsExt::GetShortDescription(*mission);
    _missionShortDescription->SetText(description);
    _missionShortDescription->Owner().SetActive(!description.empty());
    _expText->SetText(LocalizationKeys::FillNumber(LocalizationKeys::GetMissionsTranslation("exp"), mission->Exp));

    _claimButton->Owner().SetActive(mission->Completed);
    _claimButton->Setup([this] { ClaimMission(); },
                        LocalizationKeys::GetMissionsTranslation(mission->Claimed ? "completed" : "claim"));
    // A claimed mission keeps its button as a label that reads "completed"; CanBeClaimed decides
    // whether it can be pressed.
    _claimButton->SetInteractable(mission->CanBeClaimed());

    // Set on each call in both directions, because the same cell may show a finished mission first
    // and an open one next.
    _progressText->Owner().SetActive(!mission->Completed);
    _progressBar->Owner().SetActive(!mission->Completed);
    if (!mission->Completed) {
        const auto [current, target] = mission->CalculateProgress();
        // Progress of 3 out of 10 reads "3/10", and the bar runs from 0 to 10.
        _progressText->SetText(std::to_string(current) + "/" + std::to_string(target));
        _progressBar->Initialize(static_cast<float>(current), 0, static_cast<float>(target));
    }
    _infoButton->Setup(
        [this] { UINavigation::Instance()->GoNext(Context::DefaultContextId, _infoScreenTag, _mission); });
}

void MissionContainer::ClaimMission() {
    OnRequestLoading().Raise(true);
    // Subscribed before the request goes out, so that no update is missed.
    _updateListener = GameCore::User()->Missions().OnMissionUpdated.Subscribe([this](const MissionPtr& mission) {
        // Compares pointers, so only an update of the very same object redraws the cell.
        if (mission == _mission) SetMission(mission);
    });
    const auto request = GameCore::User()->Missions().ClaimMission(_mission);
    request->OnComplete.Add([self = Engine::Ref(this)](const RequestHandle<Mission::ClaimMissionResult>&) {
        // Raised before the check and without the cell, so the loading state ends even if the cell
        // was destroyed while waiting.
        OnRequestLoading().Raise(false);
        if (self) self->_updateListener.Disconnect();
    });
    CoveredRequest::Run<Mission::ClaimMissionResult>(
        request, nullptr, "",
        [](const Mission::ClaimMissionResult& result) { GameCore::User()->TakeIn(result.Items); });
}

}  // namespace Ostrels

/*
 * Runs the screen of daily missions. On waking it shows the progress at hand, then listens for new
 * progress, a reloaded mission list and the loading signals of the mission cells. Progress from
 * any of these roads goes through SetProgress, which chooses between the claim button and the
 * counter. A claim runs as a request with the loading screen, and its rewards are handed to
 * another screen.
 */
#include "client/menu/missions/MissionsUI.h"

#include "client/LocalizationKeys.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/ItemPackages.h"
#include "client/state/user/User.h"
#include "client/state/user/UserMissions.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

/// Shows the first thing that a group may give; a package without it leaves the frame as it is.
void ShowReward(ItemRewardUI* frame, const ItemPackageData& package, size_t group) {
    // The frame is checked because the second one is optional in the scene.
    if (!frame || group >= package.Groups.size() || package.Groups[group].Contents.empty()) return;
    const ItemPackageData::Content& content = package.Groups[group].Contents[0];
    frame->SetItem(content.ItemData(), content.Quantity);
}

}  // namespace

void MissionsUI::MonoAwake() {
    BaseGridController::MonoAwake();
    if (_loadingScreen) {
        _loadingScreen->Initialize();
        _loadingScreen->Owner().SetActive(false);
    }
    _title->SetText(LocalizationKeys::GetMissionsTitle());
    UserMissions& missions = GameCore::User()->Missions();
    // Progress may be null, and then the screen stays as it is. Both subscriptions below keep a
    // copy of this lambda.
    const auto show = [this](const MissionDailyProgressPtr& progress) {
        if (progress) SetProgress(*progress);
    };
    // Shown once by hand, since the subscription below is made only afterwards.
    show(missions.Progress());
    _progressListener = missions.OnUpdateProgress.Subscribe(show);
    // A draw or a new day brings other missions.
    _loadListener = missions.OnUserMissionsInitialized.Subscribe([this, show](const UserMissions& loaded) {
        InitializeGrid();
        Grid().KeepScrollPosition();
        show(loaded.Progress());
    });
    // The signal belongs to the class and not to one cell, so a single subscription is enough for
    // the whole grid.
    _requestListener =
        MissionContainer::OnRequestLoading().Subscribe([this](bool isLoading) { HandleLoadingRequest(isLoading); });
}

std::optional<std::vector<std::any>> MissionsUI::GetGridElements() {
    const auto& list = GameCore::User()->Missions().List();
    return std::vector<std::any>(list.begin(), list.end());
}

void MissionsUI::SetProgress(const MissionDailyProgress& progress) {
    // With 3 of 5 claimed the counter shows "3/5" and the button is hidden. With 5 of 5 the button
    // takes its place. Once the reward is claimed the button stays, but with the completed text
    // and no longer clickable.
    const bool isReady = progress.Claimed >= progress.Required || progress.ClaimedReward;
    _claimButton->Setup(
        [this] { ClaimDailyReward(); },
        LocalizationKeys::GetMissionsTranslation(progress.ClaimedReward ? "button_completed" : "button_claim"));
    _claimButton->Owner().SetActive(isReady);
    _claimButton->SetInteractable(!progress.ClaimedReward);
    ShowReward(_reward.Get(), progress.Package(), 0);
    ShowReward(_reward2.Get(), progress.Package(), 1);
    _missionCount->Owner().SetActive(!isReady);
    _missionCount->SetText(LocalizationKeys::GetMissionsTranslation("completed_missions") + " " +
                           std::to_string(progress.Claimed) + "/" + std::to_string(progress.Required));
    _barUI->Initialize(static_cast<float>(progress.Claimed), 0, static_cast<float>(progress.Required));
}

void MissionsUI::ClaimDailyReward() {
    CoveredRequest::Run<ModifyItemsResponse>(GameCore::User()->Missions().ClaimDailyReward(), _loadingScreen.Get(), "",
                                             [tag = _rewardsScreenTag](const ModifyItemsResponse& given) {
                                                 if (given.Rewards().empty()) return;
                                                 UINavigation::Instance()->GoNext(Context::DefaultContextId, tag,
                                                                                  given);
                                             });
}

void MissionsUI::HandleLoadingRequest(bool isLoading) {
    if (!_loadingScreen) return;
    isLoading ? _loadingScreen->Show() : _loadingScreen->Hide();
}

}  // namespace Ostrels

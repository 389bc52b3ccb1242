#include "client/menu/hub/HubNotificationsUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/state/user/UserMissions.h"

namespace Ostrels {

void HubNotificationsUI::MonoStart() {
    UpdateNotificationVisibility();
    SubscribeToEvents();
}

void HubNotificationsUI::SubscribeToEvents() {
    const auto listen = [this](auto&... events) {
        (_listeners.push_back(events.Subscribe([this](const auto&...) { UpdateNotificationVisibility(); })), ...);
    };
    if (const User* const user = GameCore::User()) {
        UserMissions& missions = user->Missions();
        listen(missions.OnMissionUpdated, missions.OnUpdateProgress, missions.OnUserMissionsInitialized);
        UserBattlePasses& passes = user->BattlePasses();
        listen(passes.OnInitialized, passes.OnBattlePassStepClaimed, passes.OnBattlePassUnlocked);
    }
    if (GachaModule* const gachas = GameCore::Gachas())
        listen(gachas->OnInitialized, gachas->OnGachaOpened, gachas->OnGachaMilestoneStepClaimed);
}

void HubNotificationsUI::UpdateNotificationVisibility() {
    const auto show = [](const Engine::Ref<Engine::SceneObject>& badge, bool isShown) {
        if (badge) badge->SetActive(isShown);
    };
    show(_missionNotification, HasClaimableMissions());
    show(_gachaNotification, HasClaimableGachaMilestones());
    show(_battlePassNotification, HasClaimableBattlePassSteps());
}

bool HubNotificationsUI::HasClaimableContent() {
    return HasClaimableMissions() || HasClaimableGachaMilestones() || HasClaimableBattlePassSteps();
}

bool HubNotificationsUI::HasClaimableMissions() {
    return CanClaimDailyReward() || !GetClaimableMissions().empty();
}

bool HubNotificationsUI::CanClaimDailyReward() {
    const User* const user = GameCore::User();
    const MissionDailyProgressPtr progress = user ? user->Missions().Progress() : nullptr;
    return progress && progress->Claimed >= progress->Required && !progress->ClaimedReward;
}

std::vector<MissionPtr> HubNotificationsUI::GetClaimableMissions() {
    std::vector<MissionPtr> claimable;
    if (const User* const user = GameCore::User()) {
        std::ranges::copy_if(user->Missions().List(), std::back_inserter(claimable),
                             [](const MissionPtr& mission) { return mission->CanBeClaimed(); });
    }
    return claimable;
}

bool HubNotificationsUI::HasClaimableGachaMilestones() {
    const GachaModule* const gachas = GameCore::Gachas();
    return gachas && std::ranges::any_of(gachas->Gachas(), [](const GachaPtr& gacha) {
               return GachaHelper::HasClaimableMilestones(gacha);
           });
}

bool HubNotificationsUI::HasClaimableBattlePassSteps() {
    const User* const user = GameCore::User();
    UserBattlePassPtr pass;
    return user && user->BattlePasses().TryGetEnabledBattlePass(pass) && !GetClaimableBattlePassSteps(*pass).empty();
}

std::vector<const UserBattlePassStep*> HubNotificationsUI::GetClaimableBattlePassSteps(
    const UserBattlePass& battlePass) {
    std::vector<const UserBattlePassStep*> steps;
    for (const UserBattlePassStep& step : battlePass.Steps) {
        if (step.State == UserBattlePassStep::StepState::Unlocked) steps.push_back(&step);
    }
    return steps;
}

}  // namespace Ostrels

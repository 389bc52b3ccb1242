#pragma once
#include <vector>

#include "client/state/user/Mission.h"
#include "client/state/user/UserBattlePass.h"
#include "engine/world/Event.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Badges that are there exactly while something can be claimed.
class HubNotificationsUI : public MonoObject {
    ENGINE_CLASS(HubNotificationsUI, MonoObject) {
        FIELD(_missionNotification);
        FIELD(_gachaNotification);
        FIELD(_battlePassNotification);
    }

public:
    void MonoStart() override;

    void UpdateNotificationVisibility();
    void CheckForClaimableContent() { UpdateNotificationVisibility(); }

    static bool HasClaimableContent();
    static bool HasClaimableMissions();
    /// The reward of the day.
    static bool CanClaimDailyReward();
    static std::vector<MissionPtr> GetClaimableMissions();
    static bool HasClaimableGachaMilestones();
    /// Repeatable steps don't count.
    static bool HasClaimableBattlePassSteps();
    static std::vector<const UserBattlePassStep*> GetClaimableBattlePassSteps(const UserBattlePass& battlePass);

private:
    void SubscribeToEvents();

    Engine::Ref<Engine::SceneObject> _missionNotification, _gachaNotification, _battlePassNotification;
    std::vector<Engine::Subscription> _listeners;
};

}  // namespace Ostrels

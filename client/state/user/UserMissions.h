#pragma once
#include <string>
#include <vector>

#include "client/state/DataInitializer.h"
#include "client/state/RecordsById.h"
#include "client/state/user/Mission.h"
#include "framework/services/http/RequestHandle.h"

namespace Ostrels {

/// The player's missions.
class UserMissions : public DataInitializer {
public:
    /// Loaded, or the reward of the day claimed.
    Engine::Event<UserMissions&> OnUserMissionsInitialized;
    Engine::Event<const MissionPtr&> OnMissionUpdated;
    Engine::Event<const MissionDailyProgressPtr&, const ModifyItemsResponse&> OnClaimDailyRewards;
    Engine::Event<const MissionDailyProgressPtr&> OnUpdateProgress;

    /// By their MissionId.
    const std::vector<MissionPtr>& List() const { return _missions.List(); }
    /// Null until loaded, and when the backend knows none.
    const MissionDailyProgressPtr& Progress() const { return _progress; }

    /// Loads the missions anew without anybody waiting.
    void UpdateMissions() { Refresh(); }
    void SetMissions(const std::vector<MissionPtr>& missions);

    /// Null, with an error in the log, for an unknown mission. Whoever calls applies the items.
    RequestHandlePtr<Mission::ClaimMissionResult> ClaimMission(const std::string& missionId);
    RequestHandlePtr<Mission::ClaimMissionResult> ClaimMission(const MissionPtr& mission);
    /// Applies the items by itself.
    RequestHandlePtr<ModifyItemsResponse> ClaimDailyReward();

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    RecordsById<Mission> _missions;
    MissionDailyProgressPtr _progress;
};

}  // namespace Ostrels

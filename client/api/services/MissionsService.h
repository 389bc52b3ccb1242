#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/state/user/Mission.h"

namespace Ostrels {

class MissionsResponse : public AnswerRecord<MissionsResponse> {
public:
    std::vector<MissionPtr> Missions;
    MissionDailyProgressPtr Progress;  // may be null

    static constexpr std::tuple Fields{AnswerField{"missions", &MissionsResponse::Missions},
                                       AnswerField{"progress", &MissionsResponse::Progress}};
};

class MissionsService : public BackendService {
public:
    static Handle<MissionsResponse> GetMissions() {
        return Get<MissionsResponse>("/missions", Whole<MissionsResponse>);
    }
    /// By the id of the player's mission.
    static Handle<Mission::ClaimMissionResult> ClaimMission(const std::string& id) {
        return PostDeed<Mission::ClaimMissionResult>("/missions/claim", MakeObject({{"id", id}}),
                                                     Whole<Mission::ClaimMissionResult>);
    }
    static Handle<Mission::ClaimMissionResult> ClaimMission(const Mission& mission) { return ClaimMission(mission.Id); }
    static Handle<ModifyItemsResponse> ClaimDailyReward() {
        return PostDeed<ModifyItemsResponse>("/missions/claim/all", {}, Whole<ModifyItemsResponse>);
    }
};

}  // namespace Ostrels

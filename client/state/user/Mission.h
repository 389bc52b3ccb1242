#pragma once
#include <string>
#include <utility>

#include "client/api/services/ModifyItemsResponse.h"

namespace Ostrels {

class ItemPackageData;

/// A task with a reward.
class Mission : public AnswerRecord<Mission> {
public:
    /// The answer to a claim.
    struct ClaimMissionResult {
        int32_t BattlePassExp = 0;
        ModifyItemsResponse Items;

        void Deserialize(const JsonNode& json) {
            BattlePassExp = json.GetInt("battlepass_exp");
            Items.Deserialize(json);
        }
    };

    std::string Id;         // of the player's mission
    std::string MissionId;  // of its kind
    JsonNode Current;       // counters, at least "count" or "total"
    JsonNode Target;
    std::string Status;
    bool Completed = false;
    DateTime ExpiresAt;
    DateTime CreatedAt;
    std::string Conditions;
    std::string EventId;
    std::string RewardId;
    int32_t Exp = 0;  // for the battle pass
    std::string BattlePassId;
    bool Claimed = false;

    bool CanBeClaimed() const { return Completed && !Claimed; }
    /// Marks it claimed and gives its experience to the battle pass.
    void Claim();
    /// How much is done, and of how much. Nothing is while the conditions do not hold.
    std::pair<int32_t, int32_t> CalculateProgress() const;

    static constexpr std::tuple Fields{AnswerField{"id", &Mission::Id},
                                       AnswerField{"mission_id", &Mission::MissionId},
                                       AnswerField{"current", &Mission::Current},
                                       AnswerField{"target", &Mission::Target},
                                       AnswerField{"status", &Mission::Status},
                                       AnswerField{"is_completed", &Mission::Completed},
                                       AnswerField{"expires_at", &Mission::ExpiresAt},
                                       AnswerField{"created_at", &Mission::CreatedAt},
                                       AnswerField{"conditions", &Mission::Conditions},
                                       AnswerField{"event_id", &Mission::EventId},
                                       AnswerField{"reward_id", &Mission::RewardId},
                                       AnswerField{"exp", &Mission::Exp},
                                       AnswerField{"battlepass_id", &Mission::BattlePassId},
                                       AnswerField{"is_claimed", &Mission::Claimed}};
};
using MissionPtr = std::shared_ptr<Mission>;

/// How far the player is with the missions of the day.
class MissionDailyProgress : public AnswerRecord<MissionDailyProgress> {
public:
    int32_t Required = 0;
    int32_t Total = 0;
    int32_t Claimed = 0;
    int32_t Completed = 0;
    bool ClaimedReward = false;
    std::string PackageId;

    /// A blank one for an unknown package.
    const ItemPackageData& Package() const;
    void SetRewardClaimed() { ClaimedReward = true; }
    void IncreaseCompleted(int32_t count) { Completed += count; }
    void IncreaseClaimed(int32_t count) { Claimed += count; }

    static constexpr std::tuple Fields{AnswerField{"required", &MissionDailyProgress::Required},
                                       AnswerField{"total", &MissionDailyProgress::Total},
                                       AnswerField{"claimed", &MissionDailyProgress::Claimed},
                                       AnswerField{"completed", &MissionDailyProgress::Completed},
                                       AnswerField{"is_reward_claimed", &MissionDailyProgress::ClaimedReward},
                                       AnswerField{"package_id", &MissionDailyProgress::PackageId}};
};
using MissionDailyProgressPtr = std::shared_ptr<MissionDailyProgress>;

}  // namespace Ostrels

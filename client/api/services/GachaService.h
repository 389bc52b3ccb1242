#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/api/services/ModifyItemsResponse.h"
#include "simulation/data/Range.h"

namespace Ostrels {

class ItemPackageData;

/// A reward for having drawn often enough.
class GachaMilestoneStep : public AnswerRecord<GachaMilestoneStep> {
public:
    std::string Id;
    int32_t Quantity = 0;  // of draws
    int32_t UserDraws = 0;
    bool Claimed = false;
    bool CanBeClaimed = false;
    Range DrawsRange;  // from the step before to this one
    int32_t Index = 0;

    /// From the step before to this one, in percent.
    int32_t GetProgress() const;
    void ChangeState(bool canBeClaimed) { CanBeClaimed = canBeClaimed; }
    void SetClaimed(bool claimed) { Claimed = claimed; }
    void UpdateDraws(int32_t draws) { UserDraws = draws; }

    static constexpr std::tuple Fields{AnswerField{"id", &GachaMilestoneStep::Id},
                                       AnswerField{"qty", &GachaMilestoneStep::Quantity},
                                       AnswerField{"claimed", &GachaMilestoneStep::Claimed},
                                       AnswerField{"can_be_claimed", &GachaMilestoneStep::CanBeClaimed}};
};

/// A track of such rewards.
class GachaMilestone : public AnswerRecord<GachaMilestone> {
public:
    std::string Id;
    std::string CountId;
    int32_t Count = 0;           // draws so far
    bool IsRefreshable = false;  // starts over once completed
    int32_t LastClaimedCount = -1;
    std::vector<GachaMilestoneStep> Milestones;

    void UpdateCount(int32_t amount);
    void UpdateLastClaimedCount(int32_t count);
    void ResetMilestone();
    /// Null when there is nothing to claim.
    GachaMilestoneStep* GetNextClaimableMilestone();

    void Deserialize(const JsonNode& json);

    static constexpr std::tuple Fields{AnswerField{"id", &GachaMilestone::Id},
                                       AnswerField{"count_id", &GachaMilestone::CountId},
                                       AnswerField{"count", &GachaMilestone::Count},
                                       AnswerField{"is_refreshable", &GachaMilestone::IsRefreshable},
                                       AnswerField{"last_count_claimed", &GachaMilestone::LastClaimedCount, -1},
                                       AnswerField{"milestones", &GachaMilestone::Milestones}};
};

/// Something to draw from.
class Gacha : public AnswerRecord<Gacha> {
public:
    std::string Id;
    bool Enabled = false;
    std::string PackageId;  // what can be drawn, with the odds
    std::string CoverId;
    std::string ConsumableId;        // what a draw costs
    int32_t ConsumableQuantity = 0;  // for one draw
    int32_t MultipleDraw = 1;        // draws of the button for several
    int32_t DailyLimit = -1;         // 0 or less: none
    int32_t DailyCount = 0;
    std::vector<GachaMilestone> Milestones;

    bool IsLimited() const { return DailyLimit > 0; }
    bool IsDailyLimitReached() const { return IsLimited() && DailyCount >= DailyLimit; }
    bool CanDrawMultiple() const { return MultipleDraw > 1; }
    /// A blank one for an unknown package.
    const ItemPackageData& Package() const;
    /// Counts draws for the milestones.
    void UpdateCount(int32_t amount);
    GachaMilestoneStep* GetNextClaimableMilestone();

    static constexpr std::tuple Fields{AnswerField{"id", &Gacha::Id},
                                       AnswerField{"enable", &Gacha::Enabled},
                                       AnswerField{"package_id", &Gacha::PackageId},
                                       AnswerField{"cover", &Gacha::CoverId},
                                       AnswerField{"consumable_id", &Gacha::ConsumableId},
                                       AnswerField{"consumable_qty", &Gacha::ConsumableQuantity},
                                       AnswerField{"multiple_draw", &Gacha::MultipleDraw, 1},
                                       AnswerField{"daily_limit", &Gacha::DailyLimit, -1},
                                       AnswerField{"daily_count", &Gacha::DailyCount},
                                       AnswerField{"gacha_milestones", &Gacha::Milestones}};
};
using GachaPtr = std::shared_ptr<Gacha>;

struct OpenGachaResult {
    ModifyItemsResponse Items;
    void Deserialize(const JsonNode& json) { Items.Deserialize(json); }
};
struct ClaimGachaStepResult {
    int32_t LastCountClaimed = 0;
    ModifyItemsResponse Items;
    void Deserialize(const JsonNode& json) {
        LastCountClaimed = json.GetInt("last_count_claimed");
        Items.Deserialize(json);
    }
};

class GachaService : public BackendService {
public:
    static Handle<std::vector<GachaPtr>> GetGachas();
    static Handle<OpenGachaResult> OpenGacha(const std::string& id, int32_t times);
    static Handle<ClaimGachaStepResult> ClaimMilestone(const std::string& id);
};

}  // namespace Ostrels

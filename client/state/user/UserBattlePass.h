#pragma once
#include <string>
#include <vector>

#include "client/api/AnswerRecord.h"
#include "simulation/data/Range.h"

namespace Ostrels {

class ItemPackageData;
class UserBattlePass;

/// How far a value has come through a range, in whole percent; halves go to the even number.
int32_t PercentageOfRange(Range range, int32_t value);

/// One reward of a battle pass.
class UserBattlePassStep : public AnswerRecord<UserBattlePassStep> {
public:
    enum class StepState { Locked = 0, Unlocked = 1, Claimed = 2 };

    std::string PackageId;  // in ItemPackagesData
    bool IsPremium = false;
    StepState State = StepState::Locked;
    Range ExpRange;                         // experience of the whole pass
    const UserBattlePass* Owner = nullptr;  // lives as long as the step
    int32_t RewardNumber = 0;               // from 1; the backend knows the step by it
    bool IsFirstRepeatable = false;

    /// A blank one for an unknown package.
    const ItemPackageData& Package() const;
    /// In percent.
    int32_t GetProgress() const;

    void Deserialize(const JsonNode& json);

    static constexpr std::tuple Fields{AnswerField{"id", &UserBattlePassStep::PackageId},
                                       AnswerField{"premium", &UserBattlePassStep::IsPremium},
                                       AnswerField{"reward_number", &UserBattlePassStep::RewardNumber}};
};

/// A track of rewards that the player climbs by gaining experience. After the last step the repeatable ones can be
/// earned again and again.
class UserBattlePass : public AnswerRecord<UserBattlePass> {
public:
    UserBattlePass() = default;
    UserBattlePass(const UserBattlePass&) = delete;  // the steps know their pass
    UserBattlePass& operator=(const UserBattlePass&) = delete;

    std::string Id;
    bool Enabled = false;
    std::vector<UserBattlePassStep> Steps;
    int32_t Level = 0;       // index of the step that the player works on
    int32_t CurrentExp = 0;  // of the whole pass
    bool IsPremium = false;
    std::string UnlockItemId;  // what the premium track costs
    int32_t UnlockItemQuantity = 0;
    std::vector<int32_t> Exp;  // at which each step is complete
    std::vector<UserBattlePassStep> Repeatables;
    int32_t RepeatablesExp = 0;  // for each of them

    /// From where to where the experience of the step leads that the player works on.
    Range GetExpRange() const;
    // Null when there is none.
    UserBattlePassStep* TryGetStep(int32_t index);
    UserBattlePassStep* TryGetStepByRewardNumber(int32_t rewardNumber);
    /// Opens the premium steps that are complete.
    void SetIsPremium(bool isPremium);
    /// Adds experience. True when a step is complete: only the backend knows the new state of the pass.
    bool AddExp(int32_t exp);
    /// Adds experience, and loads all passes anew when a step is complete.
    void UpdateExp(int32_t exp);

    void Deserialize(const JsonNode& json);

    static constexpr std::tuple Fields{AnswerField{"id", &UserBattlePass::Id},
                                       AnswerField{"enabled", &UserBattlePass::Enabled},
                                       AnswerField{"packages", &UserBattlePass::Steps},
                                       AnswerField{"level", &UserBattlePass::Level},
                                       AnswerField{"current_exp", &UserBattlePass::CurrentExp},
                                       AnswerField{"is_premium", &UserBattlePass::IsPremium},
                                       AnswerField{"unlock_consumable", &UserBattlePass::UnlockItemId},
                                       AnswerField{"unlock_qty", &UserBattlePass::UnlockItemQuantity},
                                       AnswerField{"exp", &UserBattlePass::Exp},
                                       AnswerField{"repeatables", &UserBattlePass::Repeatables},
                                       AnswerField{"repeatables_exp", &UserBattlePass::RepeatablesExp}};
};
using UserBattlePassPtr = std::shared_ptr<UserBattlePass>;

}  // namespace Ostrels

#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/api/services/ModifyItemsResponse.h"
#include "client/state/user/UserBattlePass.h"

namespace Ostrels {

/// The answer when the premium track was bought.
class UnlockBattlePassResult : public AnswerRecord<UnlockBattlePassResult> {
public:
    std::string BattlePassKey;
    std::string ConsumableKey;  // what was paid; empty when nothing was bought
    int32_t ConsumableQuantity = 0;
    int32_t ConsumableTotal = 0;  // what is left

    static constexpr std::tuple Fields{AnswerField{"battlepass_key", &UnlockBattlePassResult::BattlePassKey},
                                       AnswerField{"consumable_key", &UnlockBattlePassResult::ConsumableKey},
                                       AnswerField{"consumable_qty", &UnlockBattlePassResult::ConsumableQuantity},
                                       AnswerField{"consumable_remaining", &UnlockBattlePassResult::ConsumableTotal}};
};

struct ClaimStepResult {
    int32_t StepIndex = 0;  // the number of the reward
    std::string BattlePassKey;
    ModifyItemsResponse Items;

    void Deserialize(const JsonNode& json) {
        StepIndex = json.GetInt("reward");
        BattlePassKey = json.GetText("battlepass_key");
        Items.Deserialize(json);
    }
};

class BattlePassService : public BackendService {
public:
    static Handle<std::vector<UserBattlePassPtr>> GetUserBattlePass();
    static Handle<UnlockBattlePassResult> BuyPremium(const std::string& id);
    static Handle<ClaimStepResult> ClaimStep(const std::string& id, int32_t stepIndex);
};

}  // namespace Ostrels

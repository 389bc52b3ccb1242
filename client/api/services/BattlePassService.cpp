#include "client/api/services/BattlePassService.h"

namespace Ostrels {

BackendService::Handle<std::vector<UserBattlePassPtr>> BattlePassService::GetUserBattlePass() {
    return Get<std::vector<UserBattlePassPtr>>("/battlepass", List<UserBattlePassPtr, "battlepasses">);
}
BackendService::Handle<UnlockBattlePassResult> BattlePassService::BuyPremium(const std::string& id) {
    return PostDeed<UnlockBattlePassResult>("/battlepass/unlock", MakeObject({{"battlepassId", id}}),
                                            Whole<UnlockBattlePassResult>);
}
BackendService::Handle<ClaimStepResult> BattlePassService::ClaimStep(const std::string& id, int32_t stepIndex) {
    return PostDeed<ClaimStepResult>("/battlepass/claim", MakeObject({{"battlepassId", id}, {"reward", stepIndex}}),
                                     Whole<ClaimStepResult>);
}

}  // namespace Ostrels

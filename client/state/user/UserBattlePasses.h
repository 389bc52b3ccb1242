#pragma once
#include <string>
#include <vector>

#include "client/api/services/BattlePassService.h"
#include "client/state/DataInitializer.h"
#include "client/state/RecordsById.h"
#include "client/state/user/UserBattlePass.h"

namespace Ostrels {

/// The player's battle passes. Callers apply what a purchase or a claim changes in the inventory, with the result of
/// the request.
class UserBattlePasses : public DataInitializer {
public:
    Engine::Event<UserBattlePasses&> OnInitialized;
    Engine::Event<const UserBattlePassPtr&> OnBattlePassUnlocked;
    /// With the number of the reward.
    Engine::Event<const UserBattlePassPtr&, int32_t> OnBattlePassStepClaimed;

    const std::vector<UserBattlePassPtr>& BattlePasses() const { return _battlePassById.List(); }
    /// The first that is on.
    bool TryGetEnabledBattlePass(UserBattlePassPtr& battlePass) const;
    void UpdateBattlePassExp(const std::string& id, int32_t exp);

    RequestHandlePtr<UnlockBattlePassResult> BuyPremium(const std::string& battlePassId);
    RequestHandlePtr<ClaimStepResult> ClaimStep(const std::string& battlePassId, int32_t rewardNumber);

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;

    RecordsById<UserBattlePass> _battlePassById;
};

}  // namespace Ostrels

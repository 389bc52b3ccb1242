/*
 * Flattens a battle pass into the element list of the grid and works out which index to scroll to.
 */
#include "client/menu/battlepass/BattlePassStepsUI.h"

namespace Ostrels {

std::optional<std::vector<std::any>> BattlePassStepsUI::GetGridElements() {
    if (!_battlePass) return std::nullopt;
    std::vector<std::any> steps;
    const auto add = [&](const std::vector<UserBattlePassStep>& list) {
        // The aliasing constructor of shared_ptr points at the step but shares ownership of the
        // whole pass, so steps are neither copied nor left dangling.
        for (const UserBattlePassStep& step : list) steps.emplace_back(BattlePassStepPtr(_battlePass, &step));
    };
    add(_battlePass->Steps);
    const auto marker = std::make_shared<UserBattlePassStep>();
    marker->PackageId = BattlePassStepUI::Marker;
    marker->Owner = _battlePass.get();
    steps.emplace_back(BattlePassStepPtr(marker));
    add(_battlePass->Repeatables);
    return steps;
}

void BattlePassStepsUI::JumpToFirstUnclaimedUnlockedStep() {
    int32_t target = 0;
    for (const UserBattlePassStep& step : _battlePass->Steps) {
        const bool isUnlocked = step.State == UserBattlePassStep::StepState::Unlocked;
        // RewardNumber counts from 1, the grid from 0. At Level 4 with step 2 unlocked the loop
        // stops at index 1; with none unlocked it ends at index 3.
        if (isUnlocked || step.RewardNumber == _battlePass->Level) target = step.RewardNumber - 1;
        if (isUnlocked) break;
    }
    JumpTo(target, true);
}

}  // namespace Ostrels

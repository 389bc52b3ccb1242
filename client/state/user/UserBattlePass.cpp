#include "client/state/user/UserBattlePass.h"

#include <algorithm>
#include <cmath>

#include "client/GameCore.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"

namespace Ostrels {

int32_t PercentageOfRange(Range range, int32_t value) {
    if (value < range.Min) return 0;
    const float part = static_cast<float>(value - range.Min) / static_cast<float>(range.Max - range.Min);
    return std::clamp(static_cast<int32_t>(std::nearbyint(std::min(part, 1.0f) * 100)), 0, 100);
}

const ItemPackageData& UserBattlePassStep::Package() const {
    return ItemPackageData::Get(PackageId);
}

int32_t UserBattlePassStep::GetProgress() const {
    if (!Owner) return 0;
    if (ExpRange.Min == ExpRange.Max) return Owner->CurrentExp < ExpRange.Min ? 0 : 100;
    return PercentageOfRange(ExpRange, Owner->CurrentExp);
}

void UserBattlePassStep::Deserialize(const JsonNode& json) {
    ReadFields(json);
    State = json.GetBool("is_claimed")       ? StepState::Claimed
            : json.GetBool("can_be_claimed") ? StepState::Unlocked
                                             : StepState::Locked;
}

void UserBattlePass::Deserialize(const JsonNode& json) {
    ReadFields(json);
    for (size_t i = 0; i < Steps.size(); ++i) {
        Steps[i].Owner = this;
        Steps[i].RewardNumber = static_cast<int32_t>(i) + 1;
        if (i < Exp.size()) Steps[i].ExpRange = {i == 0 ? 0 : Exp[i - 1], Exp[i]};
    }
    for (UserBattlePassStep& step : Repeatables) step.Owner = this;
    if (!Repeatables.empty()) Repeatables[0].IsFirstRepeatable = true;
}

Range UserBattlePass::GetExpRange() const {
    if (Steps.empty()) return {};
    const int32_t last = static_cast<int32_t>(Steps.size()) - 1;
    const int32_t index = std::clamp(Level, 0, last);
    const Range range = Steps[static_cast<size_t>(index)].ExpRange;
    if (index < last || RepeatablesExp <= 0 || CurrentExp <= range.Max) return range;
    const int32_t start = range.Max + (CurrentExp - range.Max) / RepeatablesExp * RepeatablesExp;
    return {start, start + RepeatablesExp};
}

UserBattlePassStep* UserBattlePass::TryGetStep(int32_t index) {
    return index >= 0 && index < static_cast<int32_t>(Steps.size()) ? &Steps[static_cast<size_t>(index)] : nullptr;
}

UserBattlePassStep* UserBattlePass::TryGetStepByRewardNumber(int32_t rewardNumber) {
    if (rewardNumber <= 0) return nullptr;
    if (UserBattlePassStep* step = TryGetStep(rewardNumber - 1)) return step;
    const auto found = std::ranges::find(Repeatables, rewardNumber, &UserBattlePassStep::RewardNumber);
    return found == Repeatables.end() ? nullptr : &*found;
}

void UserBattlePass::SetIsPremium(bool isPremium) {
    if (IsPremium == isPremium) return;
    IsPremium = isPremium;
    for (UserBattlePassStep& step : Steps) {
        const bool isOpened = step.IsPremium && step.State == UserBattlePassStep::StepState::Locked;
        if (isPremium && isOpened && step.GetProgress() == 100) step.State = UserBattlePassStep::StepState::Unlocked;
    }
}

bool UserBattlePass::AddExp(int32_t exp) {
    if (exp <= 0) return false;
    const int32_t end = GetExpRange().Max;
    CurrentExp += exp;
    return !Steps.empty() && CurrentExp >= end;
}

void UserBattlePass::UpdateExp(int32_t exp) {
    if (AddExp(exp)) GameCore::User()->BattlePasses().Refresh();
}

}  // namespace Ostrels

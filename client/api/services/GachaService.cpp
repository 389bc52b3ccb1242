#include "client/api/services/GachaService.h"

#include <algorithm>

#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/UserBattlePass.h"

namespace Ostrels {

int32_t GachaMilestoneStep::GetProgress() const {
    return DrawsRange.Min == DrawsRange.Max ? 0 : PercentageOfRange(DrawsRange, UserDraws);
}

void GachaMilestone::Deserialize(const JsonNode& json) {
    ReadFields(json);
    int32_t previous = 0;
    for (size_t i = 0; i < Milestones.size(); ++i) {
        GachaMilestoneStep& step = Milestones[i];
        step.UserDraws = Count;
        step.DrawsRange = {previous, step.Quantity};
        step.Index = static_cast<int32_t>(i);
        previous = step.Quantity;
    }
}

void GachaMilestone::UpdateCount(int32_t amount) {
    Count += amount;
    for (GachaMilestoneStep& step : Milestones) {
        step.UpdateDraws(Count);
        if (!step.Claimed && Count >= step.Quantity) step.ChangeState(true);
    }
}

void GachaMilestone::UpdateLastClaimedCount(int32_t count) {
    LastClaimedCount = count;
    for (GachaMilestoneStep& step : Milestones) step.SetClaimed(LastClaimedCount >= step.Quantity);
}

void GachaMilestone::ResetMilestone() {
    Count = 0;
    LastClaimedCount = 0;
    for (GachaMilestoneStep& step : Milestones) {
        step.SetClaimed(false);
        step.UpdateDraws(0);
        step.ChangeState(0 >= step.Quantity);
    }
}

GachaMilestoneStep* GachaMilestone::GetNextClaimableMilestone() {
    const auto found = std::ranges::find_if(
        Milestones, [](const GachaMilestoneStep& step) { return !step.Claimed && step.CanBeClaimed; });
    return found == Milestones.end() ? nullptr : &*found;
}

const ItemPackageData& Gacha::Package() const {
    return ItemPackageData::Get(PackageId);
}

void Gacha::UpdateCount(int32_t amount) {
    for (GachaMilestone& milestone : Milestones) milestone.UpdateCount(amount);
}

GachaMilestoneStep* Gacha::GetNextClaimableMilestone() {
    for (GachaMilestone& milestone : Milestones) {
        if (GachaMilestoneStep* step = milestone.GetNextClaimableMilestone()) return step;
    }
    return nullptr;
}

BackendService::Handle<std::vector<GachaPtr>> GachaService::GetGachas() {
    return Get<std::vector<GachaPtr>>("/gacha", List<GachaPtr, "gachas">);
}
BackendService::Handle<OpenGachaResult> GachaService::OpenGacha(const std::string& id, int32_t times) {
    return PostDeed<OpenGachaResult>("/gacha", MakeObject({{"gachaId", id}, {"times", times}}), Whole<OpenGachaResult>);
}
BackendService::Handle<ClaimGachaStepResult> GachaService::ClaimMilestone(const std::string& id) {
    return PostDeed<ClaimGachaStepResult>("/gacha/use-milestone", MakeObject({{"milestone_id", id}}),
                                          Whole<ClaimGachaStepResult>);
}

}  // namespace Ostrels

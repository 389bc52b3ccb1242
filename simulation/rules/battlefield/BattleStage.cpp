/*
 * Looks up the current and the next stage in the frame's stage list and counts the turns the
 * current one has been active. The lookups share CurrentStageIndex, where 255 means that no stage
 * has begun; the current definition then comes from DefaultAsset. At the end of a turn the asset
 * of the current stage raises the counter that the stage phase later compares with the stage's
 * duration.
 */
#include "simulation/kit/Log.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

bool BattleStage::TryGetInstance(SimFrame& f, BattleStageInstance*& instance) const {
    instance = nullptr;
    if (CurrentStageIndex == 255) return false;
    const List<BattleStageInstance> stages = f.Resolve(Stages);
    if (CurrentStageIndex >= stages.Count()) {
        Log::Error("Stage index out of range. Using default stage.");
        return false;
    }
    // Points into the list in the frame, so a write through it, such as the turn count in
    // ApplyAbility, changes the battle itself.
    instance = &stages[CurrentStageIndex];
    return true;
}

StageAsset* BattleStage::GetCurrentDefinition(SimFrame& f) const {
    BattleStageInstance* instance;
    return f.FindAsset(TryGetInstance(f, instance) ? instance->Asset : DefaultAsset);
}

// With three stages, index 1 gives the stage at 2, while index 2 gives null. The cast matters at
// 255: without it the sum would be 256 and the first stage would never be found.
bool BattleStage::TryGetNextStage(SimFrame& f, BattleStageInstance*& instance) const {
    const uint8_t next = static_cast<uint8_t>(CurrentStageIndex + 1);  // 0 while there is no stage yet
    const List<BattleStageInstance> stages = f.Resolve(Stages);
    instance = next < stages.Count() ? &stages[next] : nullptr;
    return instance != nullptr;
}

StageAsset* BattleStageInstance::GetDefinition(SimFrame& f) const {
    return f.FindAsset(Asset);
}

BattleStepSourceData BattleStageInstance::GetSourceData() const {
    BattleStageInstance copy = *this;
    copy.Abilities = {};  // the uses stay with the stage
    return BattleStepSourceData::Of<BattleStepSourceData::STAGE>(copy);
}

std::span<const AbilityTrigger> StageAsset::OwnTriggers() const {
    static constexpr AbilityTrigger triggers[] = {AbilityTrigger::OnEndOfTurn};
    return triggers;
}

void StageAsset::ApplyAbility(SimFrame& f, EntityRef, const BattleStepSourceData&, const TriggerEvent& event) const {
    const auto* stages = f.GetSingleton<BattleStage>();
    BattleStageInstance* stage = nullptr;
    // The asset must be that of the current stage, or the trigger of another stage would add to
    // this one's turns.
    if (event.TriggerType == AbilityTrigger::OnEndOfTurn && stages && stages->TryGetInstance(f, stage) &&
        stage->Asset.Id == Guid)
        ++stage->NumberOfTurnsActive;
}

}  // namespace Ostrels

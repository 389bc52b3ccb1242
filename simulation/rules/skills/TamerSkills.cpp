/*
 * Gives tamer skills their asset and source lookup, frees what they hold, and runs the step in
 * which one tamer takes on another's skills. That step starts a timeline on its first update,
 * swaps the skills when the timeline calls OnApply, and is done once the timeline has ended.
 */
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

namespace Ostrels {

TamerSkillAsset* TamerSkillInstance::GetSkillDefinition(SimFrame& f) const {
    return f.FindAsset(Asset);
}
BattleStepSourceData TamerSkillInstance::GetSourceData() const {
    return SourceOf<BattleStepSourceData::TAMERSKILL>(*this);
}
void TamerSkillInstance::Free(SimFrame& f) {
    Abilities.Free(f);
}

// Frees what each skill holds but leaves the list filled, so a caller that keeps the tamer must
// clear or refill it.
void BattleTamer::Free(SimFrame& f) {
    for (TamerSkillInstance& skill : f.Resolve(Skills)) skill.Free(f);
}

// A tamer gets copies of another's skills in place of its own.
class StepMimicTamer final : public BaseTimelineStep<BattleStepTamerMimicState> {
    using State = BattleStepTamerMimicState;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        if (step.Phase != 0) return true;
        CreateTimeline(f, state, "effect_mimic_tamer");
        return false;
    }
    void OnApply(SimFrame& f, EntityRef, State& state) override {
        auto* tamer = f.Get<BattleTamer>(state.TamerRef);
        const auto* mimicked = f.Get<BattleTamer>(state.MimicTamerRef);
        // The same tamer on both sides must stop here, or its list would be cleared before it is
        // copied.
        if (!tamer || !mimicked || tamer == mimicked) return;
        tamer->Free(f);
        const List<TamerSkillInstance> skills = f.Resolve(tamer->Skills);
        skills.Clear();
        for (const TamerSkillInstance& skill : f.Resolve(mimicked->Skills)) {
            TamerSkillInstance copy;
            // Slot has to equal the index in the list, as TryGetAbilitiesInstances finds a skill
            // by it. The mimicked skill's Abilities are not taken over.
            copy.Slot = static_cast<uint8_t>(skills.Count());
            copy.Asset = skill.Asset;
            copy.OwnerRef = state.TamerRef;
            skills.Add(copy);
        }
    }
    BattleStepData GetTargetData(SimFrame& f, State& state) override {
        BattleStepData data;
        data.Targets[0] = state.MimicTamerRef;
        auto& shown = data.CustomData.Select<BattleStepCustomData::TAMERMIMICEVENTDATA>();
        const auto* mimicked = f.Get<BattleTamer>(state.MimicTamerRef);
        if (!mimicked || f.Resolve(mimicked->Skills).Empty()) return data;
        const TamerSkillAsset* skill = f.Resolve(mimicked->Skills)[0].GetSkillDefinition(f);
        if (skill) shown.CopySkillId = FixedString64::IfFits(skill->Id());
        return data;
    }
};

std::span<const StepClass> TamerSteps() {
    static const StepClass steps[] = {StepClass::Of<StepMimicTamer>()};
    return steps;
}

}  // namespace Ostrels

#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/steps/BattleStepAsset.h"

namespace Ostrels {

std::span<const StepClass> EffectSteps() {
    static const std::vector<StepClass> all = [] {
        std::vector<StepClass> steps;
        for (const auto& kind :
             {AmountSteps(), OutcomeSteps(), StatusSteps(), BoostSteps(), AccessorySteps(), TamerSteps(), SkillSteps()})
            steps.insert(steps.end(), kind.begin(), kind.end());
        return steps;
    }();
    return all;
}

}  // namespace Ostrels

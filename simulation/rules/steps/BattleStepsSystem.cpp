/*
 * Drives the root steps, which pass updates and timeline events down to their sub-steps, and
 * clears away steps whose parent or asset is gone.
 */
#include "simulation/rules/steps/BattleStepsSystem.h"

#include "simulation/rules/steps/BattleStepAsset.h"

namespace Ostrels {

void BattleStepsSystem::Update(SimFrame& f) {
    for (auto [stepRef, step] : f.Each<BattleStep>()) {
        if (step->ParentStep) {
            // A sub-step gets no update here, or it would run twice in a tick; only orphans are
            // destroyed.
            if (!f.Exists(step->ParentStep)) BattleStepUtils::DestroyStep(f, stepRef);
        } else if (BattleStepAsset* asset = f.FindAsset(step->Asset)) {
            asset->Update(f, stepRef);
        } else {
            BattleStepUtils::DestroyStep(f, stepRef);
        }
    }
}

void BattleStepsSystem::OnTimelineEvent(SimFrame& f, EntityRef timelineRef, const FixedString64& eventName) {
    for (auto [stepRef, step] : f.Each<BattleStep>())
        if (!step->ParentStep)
            if (BattleStepAsset* asset = f.FindAsset(step->Asset))
                asset->OnTimelineEvent(f, stepRef, timelineRef, eventName);
}

}  // namespace Ostrels

/*
 * Moves the battle from one stage to the next as a step that runs over several updates. Phase 0
 * checks whether a change is due and starts a timeline, whose events announce, make and finish the
 * change through OnBattleStepTimelineEvent. Once that timeline is gone, phase 1 triggers the start
 * of the new stage, and phases 2 and 3 play and await a second timeline. The step ends when the
 * state update returns true.
 */
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/turns/FlowSteps.h"

namespace Ostrels {

namespace {

// A duration of 3 makes the change due once the stage has counted 3 turns, while 255 means that it
// does not run out. An index past the last stage finds no instance and gives false.
bool CheckStageChange(SimFrame& f) {
    const BattleStage& stage = *f.GetSingleton<BattleStage>();
    if (stage.CurrentStageIndex == 255) return true;
    BattleStageInstance* current;
    return stage.TryGetInstance(f, current) && current->TurnDuration != 255 &&
           current->NumberOfTurnsActive >= current->TurnDuration;
}

void TriggerForStage(SimFrame& f, EntityRef stepRef, AbilityTrigger trigger) {
    BattleStageInstance* current;
    if (!f.GetSingleton<BattleStage>()->TryGetInstance(f, current)) return;
    // The stage serves as both sources passed to the trigger, as a copy without its abilities.
    const BattleStepSourceData source = current->GetSourceData();
    AbilityUtils::OnTrigger(f, stepRef, source, source, {}, trigger, false);
}

void RaiseStageChange(SimFrame& f, const BattleStageInstance* stage, StageEventType type) {
    // The events take an instance, not a pointer, so null becomes an empty instance.
    const BattleStageInstance shown = stage ? *stage : BattleStageInstance{};
    f.Events.OnStageChange(shown, type);
    f.Events.AnalyticsOnStageChange(shown, type);
}

// What the old stage's end starts waits until the new stage has begun.
void ChangeStage(SimFrame& f, EntityRef stepRef, BattleStep& step) {
    step.BlockChildSteps = true;
    // Must come before the index is raised, because the trigger goes to whichever stage is
    // current.
    TriggerForStage(f, stepRef, AbilityTrigger::OnStageEnd);
    BattleStage& stage = *f.GetSingleton<BattleStage>();
    ++stage.CurrentStageIndex;  // from 255, no stage yet, to 0
    BattleStageInstance* current;
    // After the last stage there is no instance to show, so no Changed event is raised and the
    // definition falls back to the default asset.
    if (stage.TryGetInstance(f, current)) RaiseStageChange(f, current, StageEventType::Changed);
}

EntityRef PlayTimeline(SimFrame& f, std::string_view name) {
    TimelineUtils::InitParams params;
    params.Name = name;
    return TimelineUtils::AddTimeline(f, params);
}

}  // namespace

bool StepStagePhase::OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepStagePhase& state) {
    // While the timeline lives in phase 1, the phase drops to 0 here and the pipeline's count
    // brings it back to 1, so the switch is not reached.
    if ((step.Phase == 1 || step.Phase == 3) && f.Exists(state.TimelineRef)) {
        --step.Phase;  // the pipeline counts this update, but the phase waits for the timeline
        return false;
    }
    switch (step.Phase) {
        case 0:
            if (!CheckStageChange(f)) return true;
            state.TimelineRef = PlayTimeline(f, "stage_change");
            // Without a timeline nothing else would ever change the stage.
            if (!state.TimelineRef) ChangeStage(f, stepRef, step);
            return false;
        case 1:
            // By now the index has moved on, so this reaches the new stage. Child steps are
            // released after it, which puts the start trigger ahead of what the old stage's end
            // had set waiting.
            TriggerForStage(f, stepRef, AbilityTrigger::OnStageStart);
            step.BlockChildSteps = false;
            return false;
        case 2:
            state.TimelineRef = PlayTimeline(f, "waiting_timeline");
            return false;
        case 3:
            return false;
        default:
            return true;
    }
}

void StepStagePhase::OnBattleStepTimelineEvent(SimFrame& f, EntityRef stepRef, BattleStep& step, EntityRef timelineRef,
                                               const FixedString64& eventName) {
    const BattleStepStagePhase* state = f.Get<BattleStepStagePhase>(stepRef);
    // Ignores timelines other than the one this step started last.
    if (!state || state->TimelineRef != timelineRef) return;
    if (eventName == "stage_change_start") {
        BattleStageInstance* next;
        // The result can be ignored: next is null when there is no further stage, and
        // RaiseStageChange accepts that. This has to run before the index is raised, or it would
        // show the stage after the new one.
        f.GetSingleton<BattleStage>()->TryGetNextStage(f, next);
        RaiseStageChange(f, next, StageEventType::Start);
    }
    if (eventName == "stage_change") ChangeStage(f, stepRef, step);
    if (eventName == "stage_change_end") RaiseStageChange(f, nullptr, StageEventType::End);
}

}  // namespace Ostrels

/*
 * Lists the step classes that make up the flow of a battle and holds two plain steps: a countdown,
 * and a timeline that is created in phase 0 and followed by nothing. ShowTargets packs a list of
 * creatures into step data.
 */
#include "simulation/rules/turns/FlowSteps.h"

namespace Ostrels {

std::span<const StepClass> FlowSteps() {
    // Static, so that the returned span stays valid after the call.
    static constexpr StepClass Classes[] = {
        StepClass::Of<EndOfMatch>(),
        StepClass::Of<MonsterFaint>(),
        StepClass::Of<StepCalculateAndProcessSkillOrder>(),
        StepClass::Of<StepDelay>(),
        StepClass::Of<StepStagePhase>(),
        StepClass::Of<StepSwitchFromEachTeam>(),
        StepClass::Of<StepSwitchIn>(),
        StepClass::Of<StepSwitchMonsters>(),
        StepClass::Of<StepSwitchOut>(),
        StepClass::Of<StepTurn>(),
        StepClass::Of<TimelineStep>(),
        StepClass::Of<UseSkillFinish>(),
    };
    return Classes;
}

BattleStepData ShowTargets(SimFrame& f, ListPtr<EntityRef> targets) {
    BattleStepData data;
    int count = 0;
    // Targets beyond the fixed number of places are dropped.
    for (const EntityRef target : f.Resolve(targets))
        if (count < EntityTargets::Count) data.Targets[count++] = target;
    return data;
}

bool StepDelay::OnStateUpdate(SimFrame& f, EntityRef, BattleStep&, BattleStepDelayState& state) {
    // Tested before the subtraction: a duration of 1 with updates of 0.25 is used up in the fourth
    // and reported done in the fifth.
    if (state.Duration <= 0) return true;
    state.Duration -= f.DeltaTime();
    return false;
}

BattleStepData TimelineStep::GetTargetData(SimFrame&, BattleStepTimelineState& state) {
    BattleStepData data;
    data.CustomData = BattleStepCustomData::Of<BattleStepCustomData::TIMELINEEVENTDATA>({state.MessageKey});
    return data;
}

bool TimelineStep::OnPhase(SimFrame& f, EntityRef, BattleStep& step, BattleStepTimelineState& state) {
    if (step.Phase != 0) return true;
    TimelineUtils::InitParams params;
    params.SourceMonster = state.SourceMonsterRef;
    params.SlotTargets = state.Targets;
    CreateTimeline(f, state, {}, params);
    return false;
}

}  // namespace Ostrels

#pragma once
#include "simulation/rules/steps/BaseTimelineStep.h"

// The steps that carry a battle from turn to turn. What skills and abilities do stands in simulation/rules/effects.
namespace Ostrels {

class StepDelay final : public StatefulStepAsset<BattleStepDelayState> {
    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepDelayState& state) override;
};

// Plays a named timeline and nothing else.
class TimelineStep final : public BaseTimelineStep<BattleStepTimelineState> {
    BattleStepData GetTargetData(SimFrame& f, BattleStepTimelineState& state) override;
    bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepTimelineState& state) override;
};

// --- The turn (TurnSteps.cpp) ---

// The switches that players queued, then the skills, then the end of the turn.
class StepTurn final : public BattleStepAsset {
public:
    enum Phases { Init, Switch, ExecuteSkills, EndOfTurn, RecoverSP, Reset };

private:
    bool OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) override;
};

// Runs the queued attacks one by one. The order is worked out anew before each.
class StepCalculateAndProcessSkillOrder final : public StatefulStepAsset<BattleStepTurnOrder> {
public:
    enum Phases { Init, Reorder, UseSkill, CheckEndOfMatch, CheckPending };

    // Puts the queued attacks in the order in which they would run now, here and in BattleTurnOrder.
    static void ReOrderList(SimFrame& f, ListPtr<TurnAction> reorderedList);
    // Whether BattleTurnOrder holds that order already, if neither abilities nor stats, HP, SP and the turn have
    // changed since.
    static bool IsOrderSteady(SimFrame& f);

private:
    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepTurnOrder& state) override;
};

class UseSkillFinish final : public BattleStepAsset {
    bool OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) override;
};

// Never done: nothing moves any more.
class EndOfMatch final : public BattleStepAsset {
    bool OnUpdate(SimFrame&, EntityRef, BattleStep&) override { return false; }
};

// --- Coming, going and fainting (SwitchSteps.cpp) ---

class StepSwitchIn final : public BaseTimelineStep<BattleStepSwitchInState> {
    BattleStepData GetTargetData(SimFrame& f, BattleStepSwitchInState& state) override;
    bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepSwitchInState& state) override;
    void OnApply(SimFrame& f, EntityRef stepRef, BattleStepSwitchInState& state) override;
};

class StepSwitchOut final : public BaseTimelineStep<BattleStepSwitchOutState> {
    BattleStepData GetTargetData(SimFrame& f, BattleStepSwitchOutState& state) override;
    bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepSwitchOutState& state) override;
    void OnApply(SimFrame& f, EntityRef stepRef, BattleStepSwitchOutState& state) override;
};

// Fainted creatures: the events, then leaving the battle, then the triggers.
class MonsterFaint final : public BaseTimelineStep<BattleStepMonsterFaintState> {
    TimelineStepState& GetTimelineState(SimFrame& f, BattleStepMonsterFaintState& state) override;
    bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepMonsterFaintState& state) override;
};

// Starts a StepSwitchMonsters for those of the creatures that stand in battle.
void SwitchTargets(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> targets, const BattleStepSourceData& source);

// Switches one creature after the other with a random one of its team's bench. Who can leave and who can come in is
// seen when it is their turn.
class StepSwitchMonsters final : public StatefulStepAsset<BattleStepSwitchOutState> {
    enum Phases { Leave, Enter };
    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepSwitchOutState& state) override;
};

// Does so with random creatures of every team.
class StepSwitchFromEachTeam final : public StatefulStepAsset<BattleStepSwitchFromEachTeamState> {
    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step,
                       BattleStepSwitchFromEachTeamState& state) override;
};

// --- The stage (battlefield/StepStagePhase.cpp) ---

// Moves on to the next stage when the current one has had its turns.
class StepStagePhase final : public StatefulStepAsset<BattleStepStagePhase> {
    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, BattleStepStagePhase& state) override;
    void OnBattleStepTimelineEvent(SimFrame& f, EntityRef stepRef, BattleStep& step, EntityRef timelineRef,
                                   const FixedString64& eventName) override;
};

}  // namespace Ostrels

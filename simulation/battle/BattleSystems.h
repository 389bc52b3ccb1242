#pragma once
#include "simulation/battle/SimFrame.h"

// The systems that carry a battle. Their order stands in BattleContext.cpp.
namespace Ostrels {

// Builds the battle in the first tick, and binds players as they arrive.
class BattleInitializationSystem final : public SimSystem, public IPlayerDataSignal {
public:
    void Update(SimFrame& f) override;
    void OnPlayerDataSet(Frame& frame, PlayerRef player) override;
};

// Keeps the creatures' current stats and the turn order that players see.
class BattleMonsterSystem final : public SimSystem, public ISignalOnEndOfTurn {
public:
    void Update(SimFrame& f) override;
    void OnEndOfTurn(SimFrame& f, EntityRef stepRef) override;
};

class TimerSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

namespace TimerUtils {
bool IsTimerActive(SimFrame& f, EntityRef owner);
}

class SkeletonAnimationSystem final : public SimSystem,
                                      public ISignalOnTimelineAnimationEvent,
                                      public ReactsToRemoved<SkeletonAnimator> {
public:
    void Update(SimFrame& f) override;
    void OnTimelineAnimationEvent(SimFrame& f, EntityRef timelineRef, EntityRef targetRef,
                                  const SkeletonAnimationInfo& animation, const FixedString64& fallbackName,
                                  const SkeletonAnimationEndInfo& animationOnEnd) override;
    void OnRemoved(Frame& frame, EntityRef entity, SkeletonAnimator& animator) override;
};

// Creatures stir now and then while players choose.
class IdleAnimationSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;
};

class TimelineSystem final : public SimSystem, public ISignalOnTimelineEvent, public ISignalOnSkeletonAnimationEvent {
public:
    void Update(SimFrame& f) override;
    void OnTimelineEvent(SimFrame& f, EntityRef timelineRef, const FixedString64& eventName) override;
    void OnSkeletonAnimationEvent(SimFrame& f, EntityRef entityRef, const FixedString64& eventName) override;
};

// Moves the battle from phase to phase. What happens in a phase is done by steps, for which it waits.
class BattleSystem final : public SimSystem {
public:
    void Update(SimFrame& f) override;

    // True when the match is over, by this call or before.
    static bool CheckEndOfMatch(SimFrame& f);
    static void FinishGame(SimFrame& f, int winnerTeam, bool draw, bool surrender);
};

// Gives each root step its turn.
class BattleStepsSystem final : public SimSystem, public ISignalOnTimelineEvent {
public:
    void Update(SimFrame& f) override;
    void OnTimelineEvent(SimFrame& f, EntityRef timelineRef, const FixedString64& eventName) override;
};

}  // namespace Ostrels

/*
 * Declares the systems that advance timelines and creature animations: a timeline's event starts
 * an animation, and the animation's own events find their way back to the timeline that started
 * it.
 */
#pragma once
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

class SkeletonAnimationSystem final : public SimSystem,
                                      public ISignalOnTimelineAnimationEvent,
                                      public ReactsToRemoved<SkeletonAnimator> {
public:
    void Update(SimFrame& f) override;
    void OnTimelineAnimationEvent(SimFrame& f, EntityRef timelineRef, EntityRef targetRef,
                                  const SkeletonAnimationInfo& animation, const FixedString64& fallbackName,
                                  const SkeletonAnimationEndInfo& animationOnEnd) override;
    // Takes the event tracker away with its animator, so that a later animator starts afresh.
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
    // entityRef is the animated creature; its animator names the timeline that gets the event.
    void OnSkeletonAnimationEvent(SimFrame& f, EntityRef entityRef, const FixedString64& eventName) override;
};

}  // namespace Ostrels

#pragma once
#include "simulation/kit/References.h"
#include "simulation/schema/FixedString64.h"

// Calls from one part of the simulation to every enabled system that implements the signal, at once and in system
// order.
namespace Ostrels {

class SimFrame;
struct SkeletonAnimationInfo;
struct SkeletonAnimationEndInfo;

// The turn step ends a turn.
class ISignalOnEndOfTurn {
public:
    virtual ~ISignalOnEndOfTurn() = default;
    virtual void OnEndOfTurn(SimFrame& f, SimKit::EntityRef stepRef) = 0;
};

// A timeline has reached one of its events.
class ISignalOnTimelineEvent {
public:
    virtual ~ISignalOnTimelineEvent() = default;
    virtual void OnTimelineEvent(SimFrame& f, SimKit::EntityRef timelineRef, const FixedString64& eventName) = 0;
};

// A timeline asks a creature to play an animation.
class ISignalOnTimelineAnimationEvent {
public:
    virtual ~ISignalOnTimelineAnimationEvent() = default;
    virtual void OnTimelineAnimationEvent(SimFrame& f, SimKit::EntityRef timelineRef, SimKit::EntityRef targetRef,
                                          const SkeletonAnimationInfo& animation, const FixedString64& fallbackName,
                                          const SkeletonAnimationEndInfo& animationOnEnd) = 0;
};

// The animation of a creature has reached one of its events.
class ISignalOnSkeletonAnimationEvent {
public:
    virtual ~ISignalOnSkeletonAnimationEvent() = default;
    virtual void OnSkeletonAnimationEvent(SimFrame& f, SimKit::EntityRef entityRef, const FixedString64& eventName) = 0;
};

}  // namespace Ostrels

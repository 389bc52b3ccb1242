#pragma once
#include "simulation/schema/BattleStepSourceData.h"
#include "simulation/schema/InlineArray.h"

// The timelines that pace a battle, and the skeletal animations that they start.
namespace Ostrels {

struct SimTimelineAsset;
struct AnimationData;

struct TimelineLoopInfo {
    uint8_t NumberOfLoops = 0;
    FixedString64 Id;

    static constexpr uint32_t HashSeed = 383;
    static constexpr auto Fields = std::tuple{
        Field{"NumberOfLoops", &TimelineLoopInfo::NumberOfLoops},
        Field{"Id", &TimelineLoopInfo::Id},
    };
};

using TimelineLoopsInfo = InlineArray<TimelineLoopInfo, 16, 389>;
using TimelineTargets = InlineArray<EntityRef, 16, 401>;
using EntityTargets = InlineArray<EntityRef, 16, 307>;

// Who plays a timeline on whom, and why.
struct TimelineAnimationContext {
    DictPtr<FixedString64, uint8_t> LoopInfo;  // loop id to number of loops
    ListPtr<EntityRef> TargetRefs;
    EntityRef SourceRef;
    BattleStepSourceData SourceData;

    static constexpr uint32_t HashSeed = 379;
    static constexpr auto Fields = std::tuple{
        Field{"LoopInfoPtr", &TimelineAnimationContext::LoopInfo, OnAdd},
        Field{"TargetRefsPtr", &TimelineAnimationContext::TargetRefs, OnAdd},
        Field{"SourceRef", &TimelineAnimationContext::SourceRef},
        Field{"SourceData", &TimelineAnimationContext::SourceData},
    };
};

// A playing timeline, on an entity of its own.
struct TimelineAnimator {
    uint8_t LoopIndex = 0;       // of the next loop section
    uint8_t RemainingLoops = 0;  // of the current section; 255 = not entered yet
    uint8_t WaitIndex = 0;       // of the next waiting point; while paused, one past the waiter in force
    Bool32 OnLoopEnd;            // in this tick the play jumped back to a loop's start
    Bool32 Paused;
    ListPtr<FixedString64> CalledEvents;  // not yet consumed by a waiter
    SetPtr<uint8_t> TriggeredAnimations;  // clips started in the current pass
    SetPtr<uint8_t> TriggeredEvents;      // events raised in the current pass
    FP Time;                              // seconds
    FP TimeOnWaitEvent;                   // seconds
    FixedString64 TimelineName;
    TimelineAnimationContext Context;

    bool TryGetAsset(SimFrame& frame, const SimTimelineAsset*& timeline) const;

    static constexpr uint32_t HashSeed = 919;
    static constexpr auto Fields = std::tuple{
        Field{"LoopIndex", &TimelineAnimator::LoopIndex},
        Field{"RemainingLoops", &TimelineAnimator::RemainingLoops},
        Field{"WaitIndex", &TimelineAnimator::WaitIndex},
        Field{"OnLoopEnd", &TimelineAnimator::OnLoopEnd},
        Field{"Paused", &TimelineAnimator::Paused},
        Field{"CalledEventsPtr", &TimelineAnimator::CalledEvents, OnAdd},
        Field{"TriggeredAnimationsPtr", &TimelineAnimator::TriggeredAnimations, OnAdd},
        Field{"TriggeredEventsPtr", &TimelineAnimator::TriggeredEvents, OnAdd},
        Field{"Time", &TimelineAnimator::Time},
        Field{"TimeOnWaitEvent", &TimelineAnimator::TimeOnWaitEvent},
        Field{"TimelineName", &TimelineAnimator::TimelineName},
        Field{"Context", &TimelineAnimator::Context},
    };
};

// What every step that plays a timeline keeps about it.
struct TimelineStepState {
    Bool32 Immediate;          // applied at once, without a timeline
    Bool32 PreventSendSource;  // the presentation isn't shown the cause
    EntityRef TimelineRef;
    BattleStepSourceData SourceData;
    FixedString64 TimelineName;

    static constexpr uint32_t HashSeed = 397;
    static constexpr auto Fields = std::tuple{
        Field{"Immediate", &TimelineStepState::Immediate},
        Field{"PreventSendSource", &TimelineStepState::PreventSendSource},
        Field{"TimelineRef", &TimelineStepState::TimelineRef},
        Field{"SourceData", &TimelineStepState::SourceData},
        Field{"TimelineName", &TimelineStepState::TimelineName},
    };
};

enum class AnimationMode : int32_t { Set = 0, Add = 1, Pause = 2, Unpause = 3 };

struct SkeletonAnimationInfo {
    AnimationMode Mode = AnimationMode::Set;
    Bool32 Loop;
    FP StartTime;  // seconds into the animation
    FP Time;       // seconds played since the request
    FixedString64 Name;

    static constexpr uint32_t HashSeed = 337;
    static constexpr auto Fields = std::tuple{
        Field{"Mode", &SkeletonAnimationInfo::Mode},           Field{"Loop", &SkeletonAnimationInfo::Loop},
        Field{"StartTime", &SkeletonAnimationInfo::StartTime}, Field{"Time", &SkeletonAnimationInfo::Time},
        Field{"Name", &SkeletonAnimationInfo::Name},
    };
};

// What goes on when an animation has ended; nothing when the name is empty.
struct SkeletonAnimationEndInfo {
    Bool32 Loop;
    FixedString64 Name;

    static constexpr uint32_t HashSeed = 331;
    static constexpr auto Fields = std::tuple{
        Field{"Loop", &SkeletonAnimationEndInfo::Loop},
        Field{"Name", &SkeletonAnimationEndInfo::Name},
    };
};

struct SkeletonAnimator {
    int32_t Version = 0;  // counts requests and pauses
    SimKit::EntityRef EntityRef;
    SimKit::EntityRef SourceRef;  // the timeline that started the animation
    SkeletonAnimationEndInfo AnimationOnEnd;
    SkeletonAnimationInfo Animation;

    void SetAnimation(SimFrame& frame, const FixedString64& name, bool loop, AnimationMode mode, FP startTime);
    void SetAnimation(SimFrame& frame, const FixedString64& name, const FixedString64& fallbackName, bool loop,
                      AnimationMode mode, FP startTime);
    void PauseAnimation(SimFrame& frame);  // or goes on
    void SetEndAnimation(SimFrame& frame, const FixedString64& name, bool loop);
    void Update(SimFrame& frame, SimKit::EntityRef entity);
    bool TryGetAnimationAsset(SimFrame& frame, const FixedString64& name, const AnimationData*& data) const;

    static constexpr uint32_t HashSeed = 883;
    static constexpr auto Fields = std::tuple{
        Field{"Version", &SkeletonAnimator::Version},     Field{"EntityRef", &SkeletonAnimator::EntityRef},
        Field{"SourceRef", &SkeletonAnimator::SourceRef}, Field{"AnimationOnEnd", &SkeletonAnimator::AnimationOnEnd},
        Field{"Animation", &SkeletonAnimator::Animation},
    };
};

struct SkeletonAnimatorEventTracker {
    SetPtr<uint8_t> TriggeredEvents;

    static constexpr uint32_t HashSeed = 887;
    static constexpr auto Fields =
        std::tuple{Field{"TriggeredEventsPtr", &SkeletonAnimatorEventTracker::TriggeredEvents, OnAdd}};
};

struct IdleAnimation {
    Bool32 Initialized;
    FP Time;  // seconds until the next idle break

    static constexpr uint32_t HashSeed = 829;
    static constexpr auto Fields = std::tuple{
        Field{"Initialized", &IdleAnimation::Initialized},
        Field{"Time", &IdleAnimation::Time},
    };
};

}  // namespace Ostrels

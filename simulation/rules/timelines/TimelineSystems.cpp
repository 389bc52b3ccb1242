/*
 * Advances timelines and creature animations and links the two. A timeline's animation event sets
 * an animation on a target and stores the timeline as its SourceRef. When the animation reaches
 * one of its own events, the signal leads back to that timeline and is noted in its CalledEvents.
 * A timeline that reports its end is destroyed, which lets a step waiting for it go on. In the
 * Waiting phase, a random timer mixes in idle breaks.
 */
#include "simulation/rules/timelines/TimelineSystems.h"

#include "simulation/kit/Log.h"
#include "simulation/rules/timelines/TimelineUtils.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

void TimelineSystem::Update(SimFrame& f) {
    const SimTimelineAsset* timeline;
    for (auto [timelineRef, animator] : f.Each<TimelineAnimator>())
        if (animator->TryGetAsset(f, timeline) && timeline->Update(f, timelineRef)) f.Destroy(timelineRef);
}

void TimelineSystem::OnTimelineEvent(SimFrame& f, EntityRef timelineRef, const FixedString64& eventName) {
    if (const TimelineAnimator* animator = f.Get<TimelineAnimator>(timelineRef))
        f.Resolve(animator->CalledEvents).Add(eventName);
}

void TimelineSystem::OnSkeletonAnimationEvent(SimFrame& f, EntityRef entityRef, const FixedString64& eventName) {
    // Calls the handler above directly and raises no timeline signal.
    if (const SkeletonAnimator* animator = f.Get<SkeletonAnimator>(entityRef))
        OnTimelineEvent(f, animator->SourceRef, eventName);
}

// --- Skeletal animation ---

bool SkeletonAnimator::TryGetAnimationAsset(SimFrame& f, const FixedString64& name, const AnimationData*& data) const {
    data = nullptr;
    // EntityRef is the member here and hides the type, hence SimKit::EntityRef in Update.
    const BattleMonster* monster = f.Get<BattleMonster>(EntityRef);
    if (!monster) return false;
    if (!f.Context().Animations) {
        Log::Error("SkeletonAnimator.Update: Could not find AnimationsAsset");
        return false;
    }
    const AnimationsAsset::Model* model = f.Context().Animations->Find(monster->Key.View());
    if (!model) {
        Log::Error("Could not find Animation {0} for model {1}", name.View(), monster->Key.View());
        return false;
    }
    data = model->Find(name.View());
    return data != nullptr;
}

void SkeletonAnimator::SetAnimation(SimFrame& f, const FixedString64& name, bool loop, AnimationMode mode,
                                    FP startTime) {
    const AnimationData* data;
    if (!TryGetAnimationAsset(f, name, data)) return;
    // Reached only when the animation exists; otherwise the current one stays untouched. Version
    // goes up even if the same animation starts again.
    ++Version;
    Animation = {mode, loop, startTime, 0, name};
    // Clears the end animation, so SetEndAnimation must come after SetAnimation.
    AnimationOnEnd = {};
    f.Remove<SkeletonAnimatorEventTracker>(EntityRef);  // the new animation's events are still to come
}

void SkeletonAnimator::SetAnimation(SimFrame& f, const FixedString64& name, const FixedString64& fallbackName,
                                    bool loop, AnimationMode mode, FP startTime) {
    const AnimationData* data;
    // If the fallback is unknown too, nothing changes.
    if (TryGetAnimationAsset(f, name, data))
        SetAnimation(f, name, loop, mode, startTime);
    else if (!fallbackName.Empty())
        SetAnimation(f, fallbackName, loop, mode, startTime);
}

void SkeletonAnimator::PauseAnimation(SimFrame&) {
    ++Version;
    Animation.Mode = Animation.Mode == AnimationMode::Pause ? AnimationMode::Unpause : AnimationMode::Pause;
}

void SkeletonAnimator::SetEndAnimation(SimFrame& f, const FixedString64& name, bool loop) {
    const AnimationData* data;
    if (TryGetAnimationAsset(f, name, data)) AnimationOnEnd = {loop, name};
}

void SkeletonAnimator::Update(SimFrame& f, SimKit::EntityRef entity) {
    const SkeletonAnimatorEventTracker* tracker = f.Get<SkeletonAnimatorEventTracker>(entity);
    if (!tracker) tracker = f.Add<SkeletonAnimatorEventTracker>(entity);
    Animation.Time += f.DeltaTime();
    const AnimationData* data;
    if (!TryGetAnimationAsset(f, Animation.Name, data)) return;
    // Each event fires once a round, as Add is true only for an index not yet in the set. With an
    // event at 0.5 and a Duration of 2, it fires in the first tick with Time at 0.5 or more, then
    // not again until the loop clears the set. Events come before the wrap, so one placed at
    // Duration itself still fires.
    const Set<uint8_t> triggered = f.Resolve(tracker->TriggeredEvents);
    for (size_t i = 0; i < data->Events.size(); ++i)
        if (Animation.Time >= data->Events[i].Time && triggered.Add(static_cast<uint8_t>(i)))
            f.SignalOnSkeletonAnimationEvent(entity, data->Events[i].Name);
    if (Animation.Loop && Animation.Time >= data->Duration) {
        Animation.Time = 0;
        triggered.Clear();
    }
}

void SkeletonAnimationSystem::Update(SimFrame& f) {
    for (auto [entityRef, animator] : f.Each<SkeletonAnimator>()) animator->Update(f, entityRef);
}

void SkeletonAnimationSystem::OnTimelineAnimationEvent(SimFrame& f, EntityRef timelineRef, EntityRef targetRef,
                                                       const SkeletonAnimationInfo& animation,
                                                       const FixedString64& fallbackName,
                                                       const SkeletonAnimationEndInfo& animationOnEnd) {
    SkeletonAnimator* animator = f.Get<SkeletonAnimator>(targetRef);
    if (!animator) return;
    // Both modes act on the running animation and return early, so its name, end animation and
    // SourceRef stay.
    if (animation.Mode == AnimationMode::Pause || animation.Mode == AnimationMode::Unpause)
        return animator->PauseAnimation(f);
    animator->SetAnimation(f, animation.Name, fallbackName, animation.Loop, animation.Mode, animation.StartTime);
    animator->SetEndAnimation(f, animationOnEnd.Name, animationOnEnd.Loop);
    animator->SourceRef = timelineRef;
}

void SkeletonAnimationSystem::OnRemoved(Frame& frame, EntityRef entity, SkeletonAnimator&) {
    // A tracker left behind would be taken up by the next animator on this entity, whose events
    // would then count as already fired.
    frame.Remove<SkeletonAnimatorEventTracker>(entity);
}

void IdleAnimationSystem::Update(SimFrame& f) {
    const BattleState* state = f.GetSingleton<BattleState>();
    if (!state || state->Phase != BattlePhase::Waiting) return;
    for (auto [entityRef, idle] : f.Each<IdleAnimation>()) {
        if (!idle->Initialized) {
            idle->Initialized = true;
            idle->Time = f.RNG().Next(5, 10);
        }
        // Tested before the subtraction, so a break comes the tick after Time falls below zero.
        // With 5 drawn and ticks of 0.5, the tenth tick leaves 0, the eleventh -0.5, and the
        // twelfth plays the break. Outside the Waiting phase the timer stands still.
        if (idle->Time < 0) {
            if (SkeletonAnimator* animator = f.Get<SkeletonAnimator>(entityRef)) {
                animator->SetAnimation(f, "idle_break", false, AnimationMode::Set, 0);
                animator->SetEndAnimation(f, "idle", true);
            }
            idle->Time = f.RNG().Next(5, 10);
        }
        idle->Time -= f.DeltaTime();
    }
}

}  // namespace Ostrels

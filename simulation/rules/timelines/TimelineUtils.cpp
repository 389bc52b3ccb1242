#include "simulation/rules/timelines/TimelineUtils.h"

#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

bool TimelineUtils::TryGetAsset(SimFrame& f, const FixedString64& name, const SimTimelineAsset*& timeline) {
    const TimelinesAsset* asset = f.Context().Timelines;
    timeline = asset ? asset->Find(name) : nullptr;
    return timeline != nullptr;
}

EntityRef TimelineUtils::AddTimeline(SimFrame& f, const InitParams& params) {
    const SimTimelineAsset* timeline;
    if (!TryGetAsset(f, params.Name, timeline)) {
        Log::Error("Could not find timeline asset {0}", params.Name.View());
        return {};
    }
    const EntityRef timelineRef = f.Create();
    TimelineAnimator& animator = *f.Add<TimelineAnimator>(timelineRef);
    animator.TimelineName = timeline->Name;
    animator.RemainingLoops = 255;
    animator.Context.SourceRef = params.SourceMonster;
    animator.Context.SourceData = params.SourceData;

    const List<EntityRef> targets = f.Resolve(animator.Context.TargetRefs);
    EntityRef monsterRef;
    for (const uint8_t slotId : f.Resolve(params.SlotTargets))
        if (BattleSlotsUtils::TryGetMonsterRef(f, slotId, monsterRef)) targets.Add(monsterRef);
    for (const EntityRef target : f.Resolve(params.MonsterTargets)) targets.Add(target);

    TimelineTargets shownTargets;
    if (targets.Count() > TimelineTargets::Count)
        Log::Error("Event target count exceeds max count of {0}", TimelineTargets::Count);
    for (int i = 0; i < std::min(targets.Count(), TimelineTargets::Count); ++i) shownTargets[i] = targets[i];

    TimelineLoopsInfo shownLoops;
    int loops = 0;
    for (const auto& [id, count] : f.Resolve(params.LoopsInfo)) {
        if (loops == TimelineLoopsInfo::Count) break;
        shownLoops[loops++] = {count, id};
        f.Resolve(animator.Context.LoopInfo).Set(id, count);
    }
    f.Events.OnSpawnTimeline(animator.TimelineName, timelineRef, params.SourceMonster, shownTargets, shownLoops,
                             params.SourceData);
    return timelineRef;
}

bool TimelineUtils::AddStepTimeline(SimFrame& f, TimelineStepState& state, std::string_view fallbackName,
                                    InitParams& params) {
    const SimTimelineAsset* timeline;
    params.Name = state.TimelineName;
    if (params.Name.Empty() || !TryGetAsset(f, params.Name, timeline)) params.Name = fallbackName;
    params.SourceData = state.SourceData;
    if (!params.SourceMonster) params.SourceMonster = state.SourceData.GetOwnerEntityRef();
    state.TimelineRef = AddTimeline(f, params);
    return bool(state.TimelineRef);
}

bool TimelineAnimator::TryGetAsset(SimFrame& f, const SimTimelineAsset*& timeline) const {
    return TimelineUtils::TryGetAsset(f, TimelineName, timeline);
}

bool SimTimelineAsset::Update(SimFrame& f, EntityRef timelineRef) const {
    TimelineAnimator& animator = *f.Get<TimelineAnimator>(timelineRef);
    animator.OnLoopEnd = false;
    FP advance = f.DeltaTime() * f.Config().TimelineSpeed;
    FP step = FP::FromRaw(65536 / FrameRate);

    // Whole steps and a last partial one. A waiting point or a jump drops the rest of the tick's time.
    while (advance > 0) {
        step = std::min(step, advance);
        if (!animator.Paused) {
            if (animator.WaitIndex < Waiters.size()) {
                const FP start = Waiters[animator.WaitIndex].GetStartTime();
                if (animator.Time + step >= start) {
                    ++animator.WaitIndex;
                    animator.Paused = true;
                    animator.Time = start;
                    Evaluate(f, timelineRef, animator);
                    return false;
                }
            }
            if (animator.LoopIndex < Loops.size() && animator.Time + step >= Loops[animator.LoopIndex].GetEndTime()) {
                const Loop& loop = Loops[animator.LoopIndex];
                const uint8_t* count = f.Resolve(animator.Context.LoopInfo).TryGet(loop.Id);
                if (!count)
                    animator.RemainingLoops = 1;
                else if (animator.RemainingLoops == 255)
                    animator.RemainingLoops = std::clamp<uint8_t>(*count, 1, 254);
                else
                    --animator.RemainingLoops;
                if (animator.RemainingLoops > 1) {
                    ResetConsumeClipsOnLoop(f, loop, animator);
                    animator.Time = loop.GetStartTime();
                    animator.OnLoopEnd = true;
                    Evaluate(f, timelineRef, animator);
                    return false;
                }
                animator.RemainingLoops = 255;
                ++animator.LoopIndex;
            }
            animator.Time += step;
            Evaluate(f, timelineRef, animator);
        } else if (animator.WaitIndex > 0 && animator.WaitIndex <= Waiters.size()) {
            const Waiter& waiter = Waiters[animator.WaitIndex - 1];
            if (f.Resolve(animator.CalledEvents).Remove(waiter.Name) ||
                animator.TimeOnWaitEvent >= waiter.GetTimeOut()) {
                animator.Paused = false;
                animator.TimeOnWaitEvent = 0;
            } else {
                animator.TimeOnWaitEvent += step;
            }
            return false;
        }
        advance -= step;
    }
    return GetDuration() < animator.Time;
}

void SimTimelineAsset::Evaluate(SimFrame& f, EntityRef timelineRef, const TimelineAnimator& animator) const {
    for (size_t i = 0; i < Events.size(); ++i)
        if (animator.Time >= Events[i].GetStartTime() &&
            f.Resolve(animator.TriggeredEvents).Add(static_cast<uint8_t>(i)))
            f.SignalOnTimelineEvent(timelineRef, Events[i].Name);

    for (size_t i = 0; i < Animations.size(); ++i) {
        const SkeletonAnimation& clip = Animations[i];
        if (animator.Time < clip.GetStartTime() ||
            !f.Resolve(animator.TriggeredAnimations).Add(static_cast<uint8_t>(i)))
            continue;
        const auto play = [&](EntityRef target) {
            f.SignalOnTimelineAnimationEvent(timelineRef, target, clip.Animation, clip.FallbackAnimationName,
                                             clip.AnimationOnEnd);
        };
        if (clip.Target == AnimationTarget::Source)
            play(animator.Context.SourceRef);
        else
            for (const EntityRef target : f.Resolve(animator.Context.TargetRefs)) play(target);
    }
}

// What lies in the section happens again.
void SimTimelineAsset::ResetConsumeClipsOnLoop(SimFrame& f, const Loop& loop, TimelineAnimator& animator) const {
    const auto inside = [&](int time) { return time >= loop.IntStartTime && time <= loop.IntEndTime; };
    for (size_t i = 0; i < Events.size(); ++i)
        if (inside(Events[i].IntStartTime)) f.Resolve(animator.TriggeredEvents).Remove(static_cast<uint8_t>(i));
    for (size_t i = 0; i < Animations.size(); ++i)
        if (inside(Animations[i].StartTime)) f.Resolve(animator.TriggeredAnimations).Remove(static_cast<uint8_t>(i));
    for (const Waiter& waiter : Waiters)
        if (inside(waiter.IntStartTime)) --animator.WaitIndex;
}

}  // namespace Ostrels

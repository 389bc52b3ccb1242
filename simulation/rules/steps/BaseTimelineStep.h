#pragma once
#include "simulation/rules/steps/BattleStepAsset.h"
#include "simulation/rules/timelines/TimelineUtils.h"

namespace Ostrels {

// The effect's targets as the presentation sees them: the first 16.
BattleStepData ShowTargets(SimFrame& f, ListPtr<EntityRef> targets);

// A step that shows its effect through a timeline. Its own update (OnPhase) runs when no timeline plays: first with
// Phase 0 to start one, then again once that has ended. The timeline's events call OnStart, OnApply and OnEnd.
template <class TState>
class BaseTimelineStep : public StatefulStepAsset<TState> {
public:
    void OnBattleStepTimelineEvent(SimFrame& f, EntityRef stepRef, BattleStep&, EntityRef timelineRef,
                                   const FixedString64& eventName) override {
        TState* state = f.Get<TState>(stepRef);
        if (!state || GetTimelineState(f, *state).TimelineRef != timelineRef) return;
        const std::string_view name = eventName.View();
        if (name == "step_start") OnStart(f, stepRef, *state);
        if (name == "step_apply") OnApply(f, stepRef, *state);
        if (name == "step_end") OnEnd(f, stepRef, *state);
        if (name != "show_source" && name != "hide_source") return;
        const TimelineStepState& timeline = GetTimelineState(f, *state);
        if (timeline.PreventSendSource || timeline.SourceData.Field() == 0) return;
        if (name == "show_source")
            f.Events.OnShowBattleStepSource(timeline.SourceData, this->Path, GetTargetData(f, *state));
        else
            f.Events.OnHideBattleStepSource(timeline.SourceData, this->Path, GetTargetData(f, *state));
    }

protected:
    virtual TimelineStepState& GetTimelineState(SimFrame&, TState& state) { return state.TimelineStepState; }
    virtual BattleStepData GetTargetData(SimFrame&, TState&) { return {}; }
    virtual bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, TState& state) = 0;
    virtual void OnStart(SimFrame&, EntityRef, TState&) {}
    virtual void OnApply(SimFrame&, EntityRef, TState&) {}
    virtual void OnEnd(SimFrame&, EntityRef, TState&) {}

    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, TState& state) final {
        const TimelineStepState& timeline = GetTimelineState(f, state);
        if (timeline.Immediate) {
            OnApply(f, stepRef, state);
            step.BlockChildSteps = false;  // no timeline to wait for: what follows may run
            return true;
        }
        if (f.Exists(timeline.TimelineRef)) {
            --step.Phase;  // the pipeline counts this update, but the step's phase waits
            return false;
        }
        return OnPhase(f, stepRef, step, state);
    }

    // Plays the timeline that the state names, or else the fallback. False when there is neither.
    bool CreateTimeline(SimFrame& f, TState& state, std::string_view fallbackName,
                        TimelineUtils::InitParams params = {}) {
        return TimelineUtils::AddStepTimeline(f, GetTimelineState(f, state), fallbackName, params);
    }
};

}  // namespace Ostrels

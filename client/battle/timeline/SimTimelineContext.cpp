/*
 * Answers a playing timeline's questions from the match's frame: whom it acts on, where it must
 * hold and when it goes back to a loop's start. The constructor copies what it needs out of the
 * event, while each later query looks up the frame, the animator and the views anew, so no pointer
 * into the frame outlives a call. Pause and CheckLoop both ask HasJumped, but only CheckLoop
 * records the jump as done, so asking Pause first does not use it up.
 */
#include "client/battle/timeline/SimTimelineContext.h"

#include <algorithm>
#include <cctype>

#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/SimulationModule.h"
#include "framework/core/modules/Core.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

namespace {

// Times are fixed point with 16 fractional bits: a raw value of 98304 gives 1.5 seconds.
double ToSeconds(FP time) {
    return static_cast<double>(time.RawValue) / 65536;
}

// Adds nothing when the entity has no view or no model, so a list can be shorter than the number
// of entities behind it.
void AddModel(SimKit::EntityRef entity, IVFXContextProvider::Objects& objects) {
    const auto* const views = Core::GetModule<EntityViewModule>();
    MonsterView* view = nullptr;
    if (views && views->TryGetEntityView(entity, view) && view->MonsterModel()) objects.push_back(view->MonsterModel());
}

}  // namespace

SimTimelineContext::SimTimelineContext(const EventOnSpawnTimeline& event, std::string runnerId)
    : _animatorRef(event.timelineRef), _sourceRef(event.source), _runnerId(std::move(runnerId)) {
    for (const EntityRef target : event.targets)
        if (target) _targetsRef.push_back(target);
    SimFrame* const frame = FindFrame();
    const UseSkillInstance* const use = event.sourceData.Try<BattleStepSourceData::USESKILL>();
    const SkillAsset* const skill = frame && use ? use->GetSkillDefinition(*frame) : nullptr;
    if (!skill) return;
    _skillInfo = {"", skill->Element(), use->NumberOfHits};
    // The parameter is unsigned because std::tolower is undefined for negative values other than
    // EOF.
    std::ranges::transform(_skillInfo.Element, _skillInfo.Element.begin(),
                           [](unsigned char letter) { return static_cast<char>(std::tolower(letter)); });
}

SimFrame* SimTimelineContext::FindFrame() const {
    SimFrame* frame = nullptr;
    SimulationModule::TryGetFrame(_runnerId, frame, false);
    return frame;
}

// `timeline` may be used only when the result is not null.
const TimelineAnimator* SimTimelineContext::FindAnimator(SimFrame& frame, const SimTimelineAsset*& timeline) const {
    const TimelineAnimator* const animator = frame.Get<TimelineAnimator>(_animatorRef);
    return animator && animator->TryGetAsset(frame, timeline) ? animator : nullptr;
}

const IVFXContextProvider::Objects& SimTimelineContext::GetSources() {
    _sources.clear();
    AddModel(_sourceRef, _sources);
    return _sources;
}

const IVFXContextProvider::Objects& SimTimelineContext::GetTargets() {
    _targets.clear();
    for (const EntityRef target : _targetsRef) AddModel(target, _targets);
    return _targets;
}

// A jump shows as a count of remaining loops that differs from the recorded one, with 255 counting
// as none. Entering another loop resets the record. For example, with 255 recorded and 2 in the
// match this is true until CheckLoop stores 2, and becomes true again at 1.
bool SimTimelineContext::HasJumped(const TimelineAnimator& animator) {
    if (animator.LoopIndex != _loopIndex) {
        _loopIndex = animator.LoopIndex;
        _remainingLoops = 255;
    }
    return animator.RemainingLoops != 255 && animator.RemainingLoops != _remainingLoops;
}

bool SimTimelineContext::Pause(double time, double frameDelta, double& pauseTime) {
    pauseTime = 0;
    SimFrame* const frame = FindFrame();
    if (!frame) return true;
    const SimTimelineAsset* timeline = nullptr;
    const TimelineAnimator* const animator = FindAnimator(*frame, timeline);
    if (!animator) return false;
    if (animator->Paused) {
        pauseTime = ToSeconds(animator->Time);
        return true;
    }
    // A jump that is still due comes before any waiter and is left to CheckLoop.
    if (animator->WaitIndex >= timeline->Waiters.size() || HasJumped(*animator)) return false;
    const double start = ToSeconds(timeline->Waiters[animator->WaitIndex].GetStartTime());
    // With a waiter at 2.0, time 1.99 and a step of 0.02 reach 2.01, so the answer is exactly 2.0
    // and the view does not overshoot.
    if (time + frameDelta < start) return false;
    pauseTime = start;
    return true;
}

bool SimTimelineContext::CheckLoop(double time, double frameDelta, double& endTime, double& jumpToTime, bool& pause) {
    endTime = jumpToTime = 0;
    pause = false;
    SimFrame* const frame = FindFrame();
    if (!frame) return true;
    const SimTimelineAsset* timeline = nullptr;
    const TimelineAnimator* const animator = FindAnimator(*frame, timeline);
    if (!animator || animator->LoopIndex >= timeline->Loops.size()) return false;
    const SimTimelineAsset::Loop& loop = timeline->Loops[animator->LoopIndex];
    const bool hasJumped = HasJumped(*animator);
    if (!hasJumped && time + frameDelta < ToSeconds(loop.GetEndTime())) return false;
    // Recorded here so that the same jump is not carried out again on the next call.
    if (hasJumped) _remainingLoops = animator->RemainingLoops;
    endTime = ToSeconds(loop.GetEndTime());
    jumpToTime = ToSeconds(loop.GetStartTime());
    // At the loop's end without a jump in the match, the view is ahead and must wait. Once the
    // match has jumped, it follows at once, even from before the end.
    pause = !hasJumped;
    return true;
}

}  // namespace Ostrels

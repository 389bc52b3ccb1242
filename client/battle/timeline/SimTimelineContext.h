#pragma once
#include <string>
#include <vector>

#include "client/battle/timeline/IVFXContextProvider.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

class SimFrame;
struct SimTimelineAsset;

/// Keeps a timeline in step with the one that the match plays.
class SimTimelineContext : public IVFXContextProvider {
public:
    SimTimelineContext(const EventOnSpawnTimeline& event, std::string runnerId);

    const Objects& GetSources() override;
    const Objects& GetTargets() override;
    Ostrels::SkillInfo GetSkillInfo() override { return _skillInfo; }
    Ostrels::LoopInfo GetLoopInfo() override { return {}; }
    bool Pause(double time, double frameDelta, double& pauseTime) override;
    bool CheckLoop(double time, double frameDelta, double& endTime, double& jumpToTime, bool& pause) override;
    void ContextReset() override {}
    void Dispose() override {}
    bool CanPlayAnimations() override { return false; }
    void BeforePlay() override {}

private:
    SimFrame* FindFrame() const;
    /// Null when the match no longer plays it.
    const TimelineAnimator* FindAnimator(SimFrame& frame, const SimTimelineAsset*& timeline) const;
    /// The match went back to the start of the present loop since the view last did. Its own mark of that lasts for one
    /// tick, which the view may miss or see twice.
    bool HasJumped(const TimelineAnimator& animator);

    Objects _sources, _targets;
    Ostrels::SkillInfo _skillInfo;
    EntityRef _animatorRef, _sourceRef;
    std::vector<EntityRef> _targetsRef;
    std::string _runnerId;
    uint8_t _loopIndex = 0, _remainingLoops = 255;  // as of the view's last jump
};

}  // namespace Ostrels

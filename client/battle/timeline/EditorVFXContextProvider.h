#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/battle/creatures/Providers.h"
#include "client/battle/timeline/IVFXContextProvider.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

class MonsterModel;

/// Lets a timeline play without a match, to try it out: between given creatures, on a scene with named places.
class EditorVFXContextProvider : public IVFXContextProvider, public ITransformReferenceProvider {
public:
    using Models = std::vector<Engine::Ref<MonsterModel>>;

    /// Waiters and loops by time. `loopInfo` says how often each loop plays; one that it does not name plays once.
    EditorVFXContextProvider(Models source, Models targets, const Engine::SceneObject* scenario,
                             Ostrels::SkillInfo skillInfo, std::vector<SimTimelineAsset::Waiter> waiters,
                             std::vector<SimTimelineAsset::Loop> loops, std::map<std::string, int32_t> loopInfo);

    const Objects& GetSources() override { return Collect(_source); }
    const Objects& GetTargets() override { return Collect(_targets); }
    Ostrels::SkillInfo GetSkillInfo() override { return _skillInfo; }
    Ostrels::LoopInfo GetLoopInfo() override { return {_currentLoops == -1 ? 0 : _currentLoops}; }
    bool Pause(double time, double frameDelta, double& pauseTime) override;
    bool CheckLoop(double time, double frameDelta, double& endTime, double& jumpToTime, bool& pause) override;
    void ContextReset() override;
    void Dispose() override { _heard.clear(); }
    bool CanPlayAnimations() override { return true; }
    void BeforePlay() override {}

    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override;

private:
    const Objects& Collect(const Models& models);

    struct Heard {
        Engine::Ref<Engine::SkeletonAnimation> Skeleton;
        Engine::Subscription Listener;
    };
    Models _source, _targets;
    Ostrels::SkillInfo _skillInfo;
    std::map<std::string, Engine::Ref<Engine::SceneObject>, std::less<>> _scenarioTransforms;
    std::vector<std::string> _events;  // of the skeletons, not yet waited for
    float _timeOnWaitEvent = 0;        // seconds
    size_t _waiterIndex = 0, _loopIndex = 0;
    int32_t _currentLoops = -1;  // still to play; -1 outside of a loop
    std::vector<SimTimelineAsset::Waiter> _waiters;
    std::vector<SimTimelineAsset::Loop> _loops;
    std::map<std::string, int32_t> _loopInfo;
    std::vector<Heard> _heard;
    Objects _found;
};

}  // namespace Ostrels

/*
 * Answers a timeline's questions without a match, from fixed lists of waiters and loops. The
 * constructor listens to the creatures' skeletons, and the event names they raise are kept in
 * _events until Pause finds the waiter that wants them. _waiterIndex and _loopIndex point at the
 * next waiter and loop, so both lists have to be in order of time. CheckLoop turns _waiterIndex
 * back when a loop repeats.
 */
#include "client/battle/timeline/EditorVFXContextProvider.h"

#include <algorithm>

#include "client/battle/creatures/MonsterModel.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

// A raw value of 98304 gives 1.5 seconds.
double ToSeconds(FP time) {
    return static_cast<double>(time.RawValue) / 65536;
}

}  // namespace

EditorVFXContextProvider::EditorVFXContextProvider(Models source, Models targets, const Engine::SceneObject* scenario,
                                                   Ostrels::SkillInfo skillInfo,
                                                   std::vector<SimTimelineAsset::Waiter> waiters,
                                                   std::vector<SimTimelineAsset::Loop> loops,
                                                   std::map<std::string, int32_t> loopInfo)
    : _source(std::move(source)),
      _targets(std::move(targets)),
      _skillInfo(std::move(skillInfo)),
      _waiters(std::move(waiters)),
      _loops(std::move(loops)),
      _loopInfo(std::move(loopInfo)) {
    if (scenario) {
        for (Engine::SceneObject* place : scenario->Children())
            if (!_scenarioTransforms.try_emplace(place->Name(), place).second)
                Logger::LogError("Two places have the name " + place->Name(), place);
    }
    for (const Models* models : {&_source, &_targets}) {
        for (const auto& model : *models) {
            Engine::SkeletonAnimation* skeleton = nullptr;
            if (!model || !model->TryGetSkeletonAnimation(skeleton) || !skeleton || !skeleton->IsValid()) continue;
            // A creature can be source and target at once; a second listener would store its
            // events twice.
            if (std::ranges::any_of(_heard, [&](const Heard& heard) { return heard.Skeleton == skeleton; })) continue;
            _heard.push_back(
                {skeleton, skeleton->State().OnEvent.Subscribe(
                               [this](const auto&, const std::string& name) { _events.push_back(name); })});
        }
    }
}

// Sources and targets share _found, so one list has to be used up before the other is asked for.
const IVFXContextProvider::Objects& EditorVFXContextProvider::Collect(const Models& models) {
    _found.clear();
    for (const auto& model : models)
        if (model) _found.push_back(model.Get());
    return _found;
}

bool EditorVFXContextProvider::Pause(double time, double frameDelta, double& pauseTime) {
    pauseTime = 0;
    if (_waiterIndex >= _waiters.size()) return false;
    const SimTimelineAsset::Waiter& waiter = _waiters[_waiterIndex];
    const double start = ToSeconds(waiter.GetStartTime());
    if (start > time + frameDelta) return false;
    pauseTime = start;
    // An event that came before the playhead reached the waiter counts too.
    const auto event = std::ranges::find(_events, waiter.Name.View());
    // Even a time-out of 0 waits once: the first call compares 0 with 0 and pauses, the next one
    // goes on.
    if (event == _events.end() && ToSeconds(waiter.GetTimeOut()) >= _timeOnWaitEvent) {
        _timeOnWaitEvent += static_cast<float>(frameDelta);
        return true;
    }
    // Just one entry goes, so two waiters for the same name need two events.
    if (event != _events.end()) _events.erase(event);
    _timeOnWaitEvent = 0;
    ++_waiterIndex;
    return false;
}

bool EditorVFXContextProvider::CheckLoop(double time, double frameDelta, double& endTime, double& jumpToTime,
                                         bool& pause) {
    endTime = jumpToTime = 0;
    pause = false;
    if (_loopIndex >= _loops.size()) return false;
    const SimTimelineAsset::Loop& loop = _loops[_loopIndex];
    jumpToTime = ToSeconds(loop.GetStartTime());
    endTime = ToSeconds(loop.GetEndTime());
    if (endTime > time + frameDelta) return false;
    // A count of 3 is set at the first arrival at the end and drops to 2 and 1 at the next two, so
    // the playhead jumps back twice and the loop plays three times. A loop without a count stays
    // at -1 and is left at once.
    if (const auto count = _loopInfo.find(std::string(loop.Id.View())); count != _loopInfo.end())
        _currentLoops = _currentLoops == -1 ? count->second : _currentLoops - 1;
    if (_currentLoops <= 1) {
        ++_loopIndex;
        _currentLoops = -1;
        return false;
    }
    // With waiters at 1, 3 and 5 seconds and a loop from 2 to 4, _waiterIndex is 2 at the end and
    // goes back to 1, so the waiter at 3 holds in the next round as well.
    for (const SimTimelineAsset::Waiter& waiter : _waiters)
        if (waiter.IntStartTime >= loop.IntStartTime && waiter.IntStartTime <= loop.IntEndTime && _waiterIndex > 0)
            --_waiterIndex;
    return true;
}

void EditorVFXContextProvider::ContextReset() {
    _events.clear();
    _timeOnWaitEvent = 0;
    _waiterIndex = 0;
}

bool EditorVFXContextProvider::TryGetTransformReference(std::string_view name, TransformReference& reference) {
    reference = {};
    const auto found = _scenarioTransforms.find(name);
    // The place may have been destroyed since the constructor stored it.
    if (found == _scenarioTransforms.end() || !found->second) return false;
    const Engine::SceneObject& place = *found->second;
    reference = {place.Position(), place.Rotation(), place.LocalScale().x, false};
    return true;
}

}  // namespace Ostrels

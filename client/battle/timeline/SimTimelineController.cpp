/*
 * Builds a scene object for each timeline that the match announces, with a director that plays the
 * authored asset and a clip updater that is driven by the match's view. The context given to the
 * updater keeps it in step with the match. What has been started is remembered in a list, against
 * which a new event is checked before anything is created, since a recomputed match can announce
 * the same timeline twice. An object destroys itself when its timeline ends.
 */
#include "client/battle/timeline/SimTimelineController.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/timeline/SimTimelineContext.h"
#include "client/match/session/SimulationModule.h"
#include "engine/world/World.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

void SimTimelineUpdater::OnSimulationUpdateView(SimFrame& frame, float deltaTime) {
    const float speed = static_cast<float>(frame.Config().TimelineSpeed.RawValue) / 65536;
    if (_customClipUpdater) _customClipUpdater->ManualUpdate(speed * deltaTime);
}

void SimTimelineController::MonoAwake() {
    if (SimulationModule* const simulation = GameCore::Simulation())
        _subscription = simulation->Callbacks().Subscribe<EventOnSpawnTimeline>(
            [this](EventOnSpawnTimeline& event) { OnSpawnTimeline(event); });
}

bool SimTimelineController::MakeRoomFor(const EventOnSpawnTimeline& event, SimFrame& frame) {
    // Entries whose object is gone must leave first, as the loop below uses each director without
    // a check.
    std::erase_if(_playing, [](const Playing& playing) { return !playing.Director; });
    for (const Playing& playing : _playing) {
        const bool isSame = playing.Name == event.timelineName && playing.Source == event.source;
        // The same reference with another name or source means that the match now uses it for a
        // different timeline, so the old one has to go.
        if (playing.TimelineRef == event.timelineRef) {
            if (isSame) return false;
            playing.Director->Owner().Destroy();
            continue;
        }
        // The match has dropped it before its end.
        constexpr double lag = 0.25;  // seconds by which the view may be behind
        // For a duration of 3 seconds, a view at 2.5 counts as taken back, since 2.75 is less than
        // 3. At 2.8 it is close enough to the end to finish by itself.
        const bool isTakenBack = !frame.Get<TimelineAnimator>(playing.TimelineRef) && playing.Director->IsPlaying() &&
                                 playing.Director->Time() + lag < playing.Duration;
        if (isSame && isTakenBack) playing.Director->Owner().Destroy();
    }
    return true;
}

void SimTimelineController::OnSpawnTimeline(const EventOnSpawnTimeline& event) {
    const std::string name(event.timelineName.View());
    const auto* const assets = Core::GetModule<BattleSceneAssetsLoader>();
    std::shared_ptr<const Engine::Timeline> timeline;
    if (!assets || !assets->TryGetTimeline(name, timeline)) {
        // Each missing name is logged only once, however often the match asks for it.
        if (std::ranges::find(_missing, name) != _missing.end()) return;
        _missing.push_back(name);
        Logger::LogError("Timeline " + name + " not found", this);
        return;
    }
    SimFrame* frame = nullptr;
    const SimTimelineAsset* played = nullptr;
    if (!SimulationModule::TryGetFrame(_runnerId, frame, false)) return;
    const TimelineAnimator* const animator = frame->Get<TimelineAnimator>(event.timelineRef);
    if (!animator || !animator->TryGetAsset(*frame, played)) return;

    // Comes after all lookups, because it may destroy playing timelines and should do so only when
    // the new one can start.
    if (!MakeRoomFor(event, *frame)) return;

    Engine::SceneObject& object = GetWorld().Create(name + "_timeline");
    auto& updater = object.Add<CustomClipUpdater>();
    object.Add<SimTimelineUpdater>().Initialize(_runnerId, updater);
    auto& director = object.Add<Engine::Director>();
    director.SetAsset(std::move(timeline));
    _playing.push_back({event.timelineName, event.timelineRef, event.source,
                        static_cast<double>(played->GetDuration().RawValue) / 65536, &director});
    updater.Initialize(director, std::make_shared<SimTimelineContext>(event, _runnerId), false, true, 0);
    // The entry in the list stays behind with an empty director until the next event clears it
    // out.
    updater.OnEnd.Add([&object] { object.Destroy(); });
}

}  // namespace Ostrels

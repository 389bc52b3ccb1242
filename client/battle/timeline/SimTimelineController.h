#pragma once
#include <string>
#include <vector>

#include "client/battle/timeline/CustomClipUpdater.h"
#include "client/match/session/ISimulationViewUpdate.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

/// Gives a playing timeline the time of the match's view.
class SimTimelineUpdater : public MonoObject, public ISimulationViewUpdate {
    ENGINE_CLASS(SimTimelineUpdater, MonoObject) {}

public:
    void Initialize(std::string runnerId, CustomClipUpdater& updater) {
        _runnerId = std::move(runnerId);
        _customClipUpdater = &updater;
    }
    std::string SimulationRunnerId() override { return _runnerId; }
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    std::string _runnerId;
    Engine::Ref<CustomClipUpdater> _customClipUpdater;
};

/// Plays the authored timeline for each one that the match starts.
class SimTimelineController : public MonoObject {
    ENGINE_CLASS(SimTimelineController, MonoObject) { FIELD(_runnerId); }

public:
    void MonoAwake() override;
    void MonoDestroy() override { _subscription.Dispose(); }

private:
    struct Playing {
        FixedString64 Name;
        EntityRef TimelineRef, Source;
        double Duration;  // seconds, in the match
        Engine::Ref<Engine::Director> Director;
    };
    void OnSpawnTimeline(const EventOnSpawnTimeline& event);
    /// After a wrong prediction the match may start a timeline anew that plays here already. False: it just goes on.
    bool MakeRoomFor(const EventOnSpawnTimeline& event, SimFrame& frame);

    std::string _runnerId = "Battle";
    SimKit::Subscription _subscription;
    std::vector<Playing> _playing;
    std::vector<std::string> _missing;  // told already
};

}  // namespace Ostrels

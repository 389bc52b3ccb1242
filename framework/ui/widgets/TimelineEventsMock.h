#pragma once
#include <string>

#include "engine/world/Event.h"
#include "framework/core/modules/MonoModule.h"

namespace Ostrels {

/// Placed in a scene without a battle, it passes on the events of timelines that are played there, so that an author
/// sees the messages that belong to them.
class TimelineEventsMock : public MonoModule {
    ENGINE_CLASS(TimelineEventsMock, MonoModule) {}

public:
    struct TimelineEvent {
        std::string EventName;
        bool IsLocal = false;
    };

    Engine::Event<const TimelineEvent&> OnTimelineEvent;
    void CallTimelineEvent(const TimelineEvent& event) { OnTimelineEvent.Raise(event); }
};

}  // namespace Ostrels

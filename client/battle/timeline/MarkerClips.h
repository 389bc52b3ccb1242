// Clips that tell the battle's own timeline something, or make a sound.
#pragma once
#include <string>
#include <vector>

#include "engine/timeline/Timeline.h"
#include "simulation/rules/timelines/TimelinesAsset.h"

namespace Ostrels {

/// Tells TimelineEventsMock of an event once each time that the playhead comes over it. On an EventTrack.
class EventClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(EventClipBehaviour, ClipBehaviour) { FIELD(EventId); }

public:
    int32_t EventId = 0;  // in EventTypeTable

    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _eventCalled = false; }

private:
    bool _eventCalled = false;
};

/// Two of them mark the start and the end of a loop. On a LoopTrack.
class LoopClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(LoopClipBehaviour, ClipBehaviour) { FIELD(Id); }

public:
    std::string Id;
};

/// Where the match waits for an event. On a WaitTrack.
class WaitClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(WaitClipBehaviour, ClipBehaviour) {
        FIELD(EventId);
        FIELD(TimeOut);
    }

public:
    int32_t EventId = 0;  // in WaitEventTable
    double TimeOut = 0;   // seconds
};

/// What tracks say in the terms of the match. It plays its own record, which `./run bake` writes.
namespace LoopTrack {
std::vector<SimTimelineAsset::Loop> GetLoops(const Engine::TimelineTrack& track);
}

/// Plays a sound when the playhead comes over it, to its end. On a SoundTrack.
class SoundClipBehaviour : public Engine::ClipBehaviour {
    ENGINE_CLASS(SoundClipBehaviour, ClipBehaviour) {
        FIELD(_sound, Engine::Required);
        FIELD(_volume);
    }

public:
    void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnPause(const Engine::ClipFrame&) override { _isPlayed = false; }

private:
    std::string _sound;  // "battle/fire"
    float _volume = 1;
    bool _isPlayed = false;
};

}  // namespace Ostrels

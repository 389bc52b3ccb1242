#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/skeleton/Skeleton.h"
#include "engine/world/Event.h"

namespace Engine {

/// One movement as it plays on a track.
class TrackEntry {
public:
    const SkeletonMovement* Movement = nullptr;
    bool Loop = false;
    /// Seconds since it started; may be set to jump into it.
    float TrackTime = 0;
    /// Where in the movement it starts, seconds.
    float AnimationStart = 0;
    /// Seconds after the one before it has ended; only while it waits.
    float Delay = 0;
    /// Seconds for the change from what played before.
    float MixDuration = 0.12f;

    const std::string& Name() const { return Movement->Name; }
    /// Where in the movement it is.
    float AnimationTime() const;
    bool IsComplete() const { return AnimationStart + TrackTime >= Movement->Duration; }

private:
    friend class AnimationState;
    bool _isNew = true;
    float _handsOverAt = -1;  // track time at which the next one may start
};
using TrackEntryRef = std::shared_ptr<TrackEntry>;

/// What a skeleton plays. Track 0 moves all of it; what higher tracks move, they take from the lower ones.
class AnimationState {
public:
    explicit AnimationState(std::shared_ptr<const SkeletonData> data) : _data(std::move(data)) {}

    /// Plays a movement now. An unknown name is logged once, gives null, and leaves on what plays.
    TrackEntryRef Set(size_t track, std::string_view name, bool loop);
    /// Plays it once the last one that waits or plays has ended: a looping one at the end of its pass.
    TrackEntryRef Add(size_t track, std::string_view name, bool loop, float delay = 0);
    /// Lets go of a track, and of what waits on it.
    void Clear(size_t track);
    /// Null when nothing plays there. A movement that has ended stays, in its last pose.
    TrackEntryRef Current(size_t track = 0) const;

    /// 0 pauses everything.
    float TimeScale = 1;

    Event<const TrackEntry&> OnStart;
    /// With the event's name.
    Event<const TrackEntry&, const std::string&> OnEvent;

    void Update(float seconds);
    void Apply(Skeleton& skeleton);

private:
    struct Track {
        TrackEntryRef Playing;
        std::vector<TrackEntryRef> Waiting;
        float MixTime = 0, MixDuration = 0;
        std::vector<BonePose> Shown, From;  // now, and when the present movement began
    };
    TrackEntryRef Make(std::string_view name, bool loop);
    void Start(size_t track, TrackEntryRef entry);
    static void BeginMix(Track& track, float seconds);
    void Advance(size_t track, float seconds);
    void TellEvents(const TrackEntryRef& entry, float from, float to);

    std::shared_ptr<const SkeletonData> _data;
    std::vector<Track> _tracks;
    std::vector<std::string> _unknown;
};

}  // namespace Engine

#pragma once
#include "engine/world/ClassInfo.h"

namespace Engine {

struct TimelineClip;

/// What a clip is told with each call.
struct ClipFrame {
    const TimelineClip* Clip = nullptr;
    double Time = 0;      // seconds since the clip's start
    double Duration = 0;  // of the clip, seconds
    /// The playhead moved by this much since the last evaluation; 0 after a jump.
    double DeltaTime = 0;
    /// The director plays. Holding the playhead in one place is no pause.
    bool IsGraphPlaying = false;
    /// The clip itself is no longer active: only in OnPause.
    bool IsPaused = false;
};

/// What one clip does while the playhead is over it. A timeline makes one for each of its clips whenever it starts to
/// play, with the authored fields set, so two that play at once share nothing.
///
///     class FlashClip : public Engine::ClipBehaviour {
///         ENGINE_CLASS(FlashClip, ClipBehaviour) { FIELD(_color); }
///     public:
///         void OnProcess(const Engine::ClipFrame& frame, Engine::Object* bound) override { ... }
///     };
///     world.Stage->Tracks.Add<FlashClip>("FlashTrack");
class ClipBehaviour : public Object {
public:
    /// Each evaluation with the playhead over the clip. `bound` is what the director bound to the track, or null.
    virtual void OnProcess(const ClipFrame& /*frame*/, Object* /*bound*/) {}
    /// The playhead left the clip, or the director stopped.
    virtual void OnPause(const ClipFrame& /*frame*/) {}
    /// The director drops its instances, after all have been paused.
    virtual void OnInstanceDestroy() {}

    static void DescribeClass(ClassBuilder<ClipBehaviour>&) {}
};

}  // namespace Engine

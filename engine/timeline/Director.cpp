/*
 * Runs a timeline's clips against a moving playhead. Play makes one behaviour per clip, Evaluate
 * pauses those the playhead has left and then processes those under it, and Stop pauses and drops
 * them all. `_isEvaluating` guards the list of instances: while clips are being called, a further
 * Evaluate does nothing and a Stop waits until the round is over.
 */
#include "engine/timeline/Director.h"

#include <algorithm>
#include <cmath>

#include "engine/world/Log.h"

namespace Engine {

void Director::OnStart() {
    if (PlaysOnStart) Play();
}

void Director::OnDestroy() {
    Stop();
}

// Stops first, so the old clips are paused while their bindings still stand. Bindings go by track
// number and mean nothing for another timeline.
void Director::SetAsset(std::shared_ptr<const Timeline> timeline) {
    Stop();
    _timeline = std::move(timeline);
    _bindings.clear();
}

void Director::Bind(size_t track, Object* target) {
    if (_bindings.size() <= track) _bindings.resize(track + 1);
    _bindings[track] = target;
}

Object* Director::Binding(size_t track) const {
    return track < _bindings.size() ? _bindings[track].Get() : nullptr;
}

void Director::Play() {
    if (!_timeline) return;
    if (_instances.empty()) {
        for (size_t track = 0; track < _timeline->Tracks.size(); ++track) {
            for (const TimelineClip& clip : _timeline->Tracks[track].Clips) {
                _instances.push_back({_timeline, &clip, track, clip.Make()});
            }
        }
    }
    _isPlaying = true;
    // The first evaluation after Play thus reports no movement.
    _lastTime = _time;
}

ClipFrame Director::FrameOf(const Instance& instance) const {
    ClipFrame frame;
    frame.Clip = instance.Clip;
    frame.Time = _time - instance.Clip->Start;
    frame.Duration = instance.Clip->Duration;
    // Going back, as when looping from 2.9 to 0.1, counts as 0.
    frame.DeltaTime = std::max(_time - _lastTime, 0.0);
    frame.IsGraphPlaying = _isPlaying;
    return frame;
}

void Director::Pass(Instance& instance, const char* what, const std::function<void(ClipBehaviour&)>& call) {
    Guarded([&] { call(*instance.Behaviour); },
            [&] { return instance.Source->Name + "/" + instance.Clip->Class->Clip->Name + " " + what; });
}

void Director::Evaluate() {
    if (_isEvaluating || !_timeline) return;
    _isEvaluating = true;
    // Times that were added up frame by frame may lie a hair before the edge that they mean.
    constexpr double hair = 1e-6;
    const auto isUnder = [this](const TimelineClip& clip) {
        // The end is not part of the clip, so of two that adjoin just one is active. For a clip
        // from 1 to 2, 0.9999999 is already inside and 1.9999999 already outside.
        return _time + hair >= clip.Start && _time + hair < clip.End();
    };
    // Pausing comes before processing, so a camera shot that ends cannot lift the override of the
    // one that follows.
    for (Instance& instance : _instances) {
        if (!instance.IsActive || isUnder(*instance.Clip)) continue;
        instance.IsActive = false;
        ClipFrame frame = FrameOf(instance);
        frame.IsPaused = true;
        Pass(instance, "pause", [&frame](ClipBehaviour& clip) { clip.OnPause(frame); });
    }
    for (Instance& instance : _instances) {
        if (!isUnder(*instance.Clip)) continue;
        instance.IsActive = true;
        Object* const bound = Binding(instance.Track);
        const ClipFrame frame = FrameOf(instance);
        Pass(instance, "process", [&](ClipBehaviour& clip) { clip.OnProcess(frame, bound); });
    }
    _lastTime = _time;
    _isEvaluating = false;
    if (std::exchange(_stopsAfterwards, false)) Stop();
}

void Director::Stop() {
    // A clip may stop the director that is calling it.
    if (_isEvaluating) {
        _stopsAfterwards = true;
        return;
    }
    const bool wasRunning = _isPlaying || !_instances.empty();
    _isPlaying = false;
    // Keeps clips from stopping or evaluating again from within their last calls.
    _isEvaluating = true;
    for (Instance& instance : _instances) {
        if (!instance.IsActive) continue;
        instance.IsActive = false;
        ClipFrame frame = FrameOf(instance);
        frame.IsPaused = true;
        Pass(instance, "pause", [&frame](ClipBehaviour& clip) { clip.OnPause(frame); });
    }
    for (Instance& instance : _instances) {
        Pass(instance, "end", [](ClipBehaviour& clip) { clip.OnInstanceDestroy(); });
    }
    _instances.clear();
    _isEvaluating = _stopsAfterwards = false;
    // Raised last, with the instances gone, and not at all if nothing was running.
    if (wasRunning) OnStopped.Raise(*this);
}

void Director::OnUpdate(float deltaTime) {
    if (!UpdatesByItself || !_isPlaying) return;
    _time += deltaTime;
    if (_time >= Duration() && Loops && Duration() > 0) _time = std::fmod(_time, Duration());
    Evaluate();
    if (_time < Duration()) return;
    Stop();
    // Reset after Stop, so the pause calls still see the time at the end.
    _time = 0;
}

}  // namespace Engine

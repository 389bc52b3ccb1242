/*
 * Plays skeleton movements on numbered tracks and blends them into one pose. Set and Add put
 * entries on a track, Update moves their time on, raises events and hands over to waiting entries,
 * and Apply then writes the pose from the lowest track to the highest. Apply also stores what each
 * track showed, and the next change on that track fades from there. Listeners are called in the
 * middle of Update and may change the tracks, so the code goes by index and checks again after
 * each call.
 */
#include "engine/skeleton/AnimationState.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>

#include "engine/world/Log.h"

namespace Engine {

// Without a loop it holds the last moment. With one it wraps: a duration of 2, a start of 0.5 and
// a track time of 4 give 0.5.
float TrackEntry::AnimationTime() const {
    const float time = AnimationStart + TrackTime;
    if (!Loop) return std::min(time, Movement->Duration);
    return Movement->Duration > 0 ? std::fmod(time, Movement->Duration) : 0;
}

TrackEntryRef AnimationState::Make(std::string_view name, bool loop) {
    const SkeletonMovement* const movement = _data->FindMovement(name);
    if (!movement) {
        if (std::ranges::find(_unknown, name) == _unknown.end()) {
            _unknown.emplace_back(name);
            Log::Error("There is no animation \"" + std::string(name) + "\"", _data->Name);
        }
        return nullptr;
    }
    auto entry = std::make_shared<TrackEntry>();
    entry->Movement = movement;
    entry->Loop = loop;
    return entry;
}

// Fades from the pose last shown, even halfway through another fade, so an interruption doesn't
// jump. A track that Apply has not yet drawn has no such pose and changes at once; Apply relies on
// From being filled whenever the duration is above 0.
void AnimationState::BeginMix(Track& track, float seconds) {
    track.From = track.Shown;
    track.MixTime = 0;
    track.MixDuration = track.From.empty() ? 0 : seconds;
}

void AnimationState::Start(size_t index, TrackEntryRef entry) {
    // The entry's MixDuration is read here. After Set it is too late to change it; on an entry
    // that waits it still counts.
    BeginMix(_tracks[index], entry->MixDuration);
    _tracks[index].Playing = entry;
    OnStart.Raise(*entry);
}

TrackEntryRef AnimationState::Set(size_t track, std::string_view name, bool loop) {
    // Made before the track is touched, so an unknown name leaves both the playing and the waiting
    // entries alone.
    TrackEntryRef entry = Make(name, loop);
    if (!entry) return nullptr;
    if (_tracks.size() <= track) _tracks.resize(track + 1);
    _tracks[track].Waiting.clear();
    Start(track, entry);
    return entry;
}

TrackEntryRef AnimationState::Add(size_t track, std::string_view name, bool loop, float delay) {
    // With nothing to wait for it starts at once, and the delay is not used.
    if (!Current(track)) return Set(track, name, loop);
    TrackEntryRef entry = Make(name, loop);
    if (!entry) return nullptr;
    entry->Delay = delay;
    _tracks[track].Waiting.push_back(entry);
    return entry;
}

void AnimationState::Clear(size_t track) {
    if (track >= _tracks.size()) return;
    _tracks[track].Playing = nullptr;
    _tracks[track].Waiting.clear();
    // Fades to whatever the lower tracks show, over the default time of an entry.
    BeginMix(_tracks[track], TrackEntry().MixDuration);
}

TrackEntryRef AnimationState::Current(size_t track) const {
    return track < _tracks.size() ? _tracks[track].Playing : nullptr;
}

void AnimationState::TellEvents(const TrackEntryRef& entry, float from, float to) {
    const SkeletonMovement& movement = *entry->Movement;
    if (movement.Events.empty() || to <= from) return;
    const float length = movement.Duration;
    // Each pass on its own; a listener may start something else meanwhile.
    const float firstPass = entry->Loop ? std::floor(std::max(from, 0.0f) / length) : 0;
    for (float start = firstPass * length; start <= to; start += length) {
        for (const SkeletonMovement::Event& event : movement.Events) {
            const float time = start + event.Time;
            // The beginning is left out and the end counts, so an event on the border between two
            // updates is told once. With a looping duration of 1, going from 0.9 to 1.3 tells an
            // event at 0.25 in the second pass, as 1.25.
            if (time > from && time <= to) OnEvent.Raise(*entry, event.Name);
        }
        if (!entry->Loop) break;
    }
}

void AnimationState::Advance(size_t index, float seconds) {
    _tracks[index].MixTime += seconds;
    // Each round plays one entry and passes leftover time to the next. The copied pointer keeps
    // the entry alive if a listener replaces it.
    while (const TrackEntryRef entry = _tracks[index].Playing) {
        const float before = entry->TrackTime;
        float after = before + seconds;
        TrackEntryRef next;
        if (!_tracks[index].Waiting.empty()) {
            const float length = entry->Movement->Duration;
            // Fixed once, when something first waits; worked out anew, the end of a loop would
            // move away with each pass. With a duration of 1 and a time of 2.3, it is the end of
            // the third pass.
            if (entry->_handsOverAt < 0) {
                const float time = entry->AnimationStart + before;
                const float passes = entry->Loop && length > 0 ? std::floor(time / length) + 1 : 1;
                entry->_handsOverAt = passes * length - entry->AnimationStart;
            }
            next = _tracks[index].Waiting.front();
            const float end = entry->_handsOverAt + next->Delay;
            if (after < end) {
                next = nullptr;
            } else {
                // An entry that ended long ago is not turned back; the whole step then goes to the
                // next one.
                after = std::max(end, before);
            }
        }
        entry->TrackTime = after;
        const float start = entry->AnimationStart;
        const bool isNew = std::exchange(entry->_isNew, false);
        // What lies exactly at the beginning happens, too.
        TellEvents(entry, start + before - (isNew ? 1e-4f : 0), start + after);
        if (!next || _tracks[index].Playing != entry) return;
        // At 0.9 with a step of 0.3 and an end at 1, the next entry gets the remaining 0.2.
        seconds -= after - before;
        std::vector<TrackEntryRef>& waiting = _tracks[index].Waiting;
        // A listener may have emptied or refilled the queue, and then next is no longer due.
        if (waiting.empty() || waiting.front() != next) return;
        waiting.erase(waiting.begin());
        Start(index, next);
        if (seconds <= 0) return;
    }
}

void AnimationState::Update(float seconds) {
    seconds *= TimeScale;
    if (seconds <= 0) return;
    // The size is read each time, since a listener may add tracks.
    for (size_t i = 0; i < _tracks.size(); ++i) Advance(i, seconds);
}

void AnimationState::Apply(Skeleton& skeleton) {
    std::ranges::fill(skeleton.Poses, BonePose());
    std::ranges::fill(skeleton.Looks, uint16_t(0));
    std::vector<BonePose>& poses = skeleton.Poses;
    for (Track& track : _tracks) {
        if (track.Playing) {
            const SkeletonMovement& movement = *track.Playing->Movement;
            const float time = track.Playing->AnimationTime();
            // Only channels that the movement has are overwritten; the others keep what lower
            // tracks gave them.
            for (const BoneLine& line : movement.Bones) {
                const float value = line.At(time);
                BonePose& pose = poses[line.Bone];
                switch (line.Channel) {
                    case BoneChannel::Rotation:
                        pose.Rotation = value;
                        break;
                    case BoneChannel::X:
                        pose.Shift.x = value;
                        break;
                    case BoneChannel::Y:
                        pose.Shift.y = value;
                        break;
                    case BoneChannel::ScaleX:
                        pose.Scale.x = value;
                        break;
                    case BoneChannel::ScaleY:
                        pose.Scale.y = value;
                        break;
                }
            }
            for (const LookLine& line : movement.Looks) {
                // Finds the last key that is not later than now, so keys must be sorted by time.
                // Before the first key the look from below stays.
                const auto next = std::ranges::find_if(line.Keys, [time](const auto& key) { return key.Time > time; });
                if (next != line.Keys.begin()) skeleton.Looks[line.Part] = next[-1].Look;
            }
        }
        if (track.MixTime < track.MixDuration) {
            // Eases in and out: a quarter of the way through the time, the share is about 0.16.
            const float t = track.MixTime / track.MixDuration, share = t * t * (3 - 2 * t);
            // From 350 to 10 degrees the difference wraps to 20, so the turn runs from -10 up to
            // 10 instead of back through 340.
            for (size_t i = 0; i < poses.size(); ++i) {
                const BonePose& from = track.From[i];
                // The short way round, also after a somersault.
                poses[i].Rotation -= std::remainder(poses[i].Rotation - from.Rotation, 360.0f) * (1 - share);
                poses[i].Shift = glm::mix(from.Shift, poses[i].Shift, share);
                poses[i].Scale = glm::mix(from.Scale, poses[i].Scale, share);
            }
        }
        track.Shown = poses;
    }
}

}  // namespace Engine

/*
 * Lets clips act once per pass of the playhead, and reads loops from a track's markers. The event
 * and sound clips each keep a flag that OnProcess sets and OnPause clears, so further frames of
 * the same pass do nothing. GetLoops needs no playing: it makes each clip just to see whether it
 * is a marker.
 */
#include "client/battle/timeline/MarkerClips.h"

#include <optional>

#include "client/GameTables.h"
#include "engine/audio/AudioMixer.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/widgets/TimelineEventsMock.h"

namespace Ostrels {

void EventClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object*) {
    auto* const events = Core::GetModule<TimelineEventsMock>();
    std::shared_ptr<const EventTypeTable> names;
    std::string name;
    // While the module, the table or the name is missing the flag stays unset, and the next frame
    // tries again.
    if (_eventCalled || !events || !Core::Configurations() || !Core::Configurations()->TryGetConfiguration(names) ||
        !names->TryGetValue(EventId, name))
        return;
    events->CallTimelineEvent({name, true});
    _eventCalled = true;
}

std::vector<SimTimelineAsset::Loop> LoopTrack::GetLoops(const Engine::TimelineTrack& track) {
    const auto toUnits = [](double seconds) {
        return static_cast<int>(seconds * SimTimelineAsset::DURATION_MULTIPLIER);
    };
    std::vector<SimTimelineAsset::Loop> loops;
    std::optional<double> start;
    for (const Engine::TimelineClip& clip : track.Clips) {
        const auto made = clip.Make();
        const auto* const marker = dynamic_cast<const LoopClipBehaviour*>(made.get());
        if (!marker) continue;
        if (!start) {
            start = clip.Start;
            continue;
        }
        // Markers at 1, 3 and 5 seconds give one loop from 1 to 3; the last has no partner and is
        // dropped. Where the marker clips end does not matter.
        loops.push_back({FixedString64::IfFits(marker->Id), toUnits(*start), toUnits(clip.Start)});
        start.reset();
    }
    return loops;
}

void SoundClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object*) {
    // The flag is set before the audio is looked for, so a sound that cannot start now does not
    // come late.
    if (std::exchange(_isPlayed, true)) return;
    if (Core::World() && Core::World()->Audio)
        Core::World()->Audio->PlayOneShot("audio:" + _sound, "bus:/SFX", _volume);
}

}  // namespace Ostrels

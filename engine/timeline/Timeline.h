// What happens when, authored as data.
//
// A timeline is a JSON file below content/timelines. It is the one source of a battle sequence: `./run bake` writes the
// part that the simulation plays, and the view plays the tracks. Times are milliseconds.
//
//     {
//       "length": 900, "tail": 400,                                "frameRate" is 60 without a word
//       "events": {"step_start": 0, "skill_hit": [400, 600]},
//       "waiters": [{"name": "impact", "time": 200, "timeOut": 600}],
//       "loops": [{"id": "skill_hits", "start": 300, "end": 600}],
//       "animations": [{"target": "source", "time": 0, "name": "attack"}],
//       "tracks": [
//         {"track": "SoundTrack", "clips": [{"clip": "SoundClipBehaviour", "at": 100, "_sound": "battle/hit"}]},
//         {"use": "pieces/projectile", "at": 300, "with": {"element": "fire"}}
//       ]
//     }
//
// The battle goes on after "length"; "tail" is what the view still needs for effects to fade.
// Everything on a clip besides "clip", "at" and "for" are its authored fields. "use" in place of a track puts in the
// tracks of another file at that time; "use" beside "length" starts from all of the other file. "with" fills its
// "params", which it writes as "$element" or inside a text as "vfx/impact_{element}".
#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "engine/timeline/TrackTable.h"
#include "engine/world/FieldCompiler.h"

namespace Engine {

class AssetCatalogue;

struct TimelineClip {
    const TrackTable::Entry* Class = nullptr;
    double Start = 0, Duration = 0;  // seconds
    std::vector<BoundField> Fields;

    double End() const { return Start + Duration; }
    /// A new instance with the authored values.
    std::unique_ptr<ClipBehaviour> Make() const;
};

struct TimelineTrack {
    std::string Type;  // "VfxTrack"
    std::string Name;  // optional, to tell tracks of one type apart
    std::vector<TimelineClip> Clips;
};

struct Timeline {
    std::string Name;
    double FrameRate = 60;
    double Duration = 0;                // seconds
    std::vector<TimelineTrack> Tracks;  // the order in which they act
};

/// Fills in the files that a timeline uses: what remains is one flat document. `folder` holds all timelines.
bool TryExpandTimeline(Common::JsonNode& document, const std::filesystem::path& folder,
                       std::vector<std::string>& problems);
/// Null when anything is wrong with it; `problems` tells each mistake as "place: reason".
std::shared_ptr<const Timeline> CompileTimeline(const std::string& name, const Common::JsonNode& document,
                                                const TrackTable& tracks, AssetCatalogue& catalogue,
                                                std::vector<std::string>& problems);

}  // namespace Engine

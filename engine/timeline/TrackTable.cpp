/*
 * Looks up clip classes by the names that a timeline gives, walking the entries in the order they
 * were added; of two equal pairs the first is found.
 */
#include "engine/timeline/TrackTable.h"

#include <algorithm>

namespace Engine {

const TrackTable::Entry* TrackTable::Find(std::string_view track, std::string_view clip) const {
    const auto found = std::ranges::find_if(
        _entries, [&](const Entry& entry) { return entry.Track == track && entry.Clip->Name == clip; });
    return found == _entries.end() ? nullptr : &*found;
}

bool TrackTable::HasTrack(std::string_view track) const {
    return std::ranges::find(_entries, track, &Entry::Track) != _entries.end();
}

}  // namespace Engine

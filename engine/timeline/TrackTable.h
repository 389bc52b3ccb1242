/*
 * Pairs names of tracks with clip classes and a function that makes each, so that data can name
 * what to create.
 */
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/timeline/ClipBehaviour.h"

namespace Engine {

/// Which clips a timeline may hold, and on which kinds of track.
class TrackTable {
public:
    struct Entry {
        std::string Track;
        const ClassInfo* Clip;
        std::unique_ptr<ClipBehaviour> (*Make)();
    };

    template <class T>
    void Add(std::string_view track) {
        _entries.push_back({std::string(track), &ClassInfoOf<T>(),
                            []() -> std::unique_ptr<ClipBehaviour> { return std::make_unique<T>(); }});
    }
    const Entry* Find(std::string_view track, std::string_view clip) const;
    bool HasTrack(std::string_view track) const;

private:
    // Find returns pointers into this vector and TimelineClip keeps them. Another Add may move the
    // entries, so adding must be over before timelines are compiled.
    std::vector<Entry> _entries;
};

}  // namespace Engine

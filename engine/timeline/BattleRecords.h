// What the simulation knows of timelines and creatures' movements: names, lengths and events, without anything to see.
// It is written from the same files that the view plays.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace Engine {

/// {"timelines": [...]} from all files in `content`/timelines; those in folders below it are only there to be used.
Common::JsonNode MakeTimelineRecords(const std::filesystem::path& content, std::vector<std::string>& problems);
/// {"models": [...]} from all creatures in `content`/skeletons. Creatures that have no skeleton yet keep the entry that
/// `known` has for them.
Common::JsonNode MakeMovementRecords(const std::filesystem::path& content, const Common::JsonNode& known,
                                     std::vector<std::string>& problems);

}  // namespace Engine

/*
 * Boils timelines and skeletons down to plain JSON records of names, times in whole milliseconds
 * and events. MakeTimelineRecords expands each timeline file and rewrites its events and
 * animations into flat lists with the defaults filled in. MakeMovementRecords starts from the
 * entries already known and replaces or adds one for each skeleton it can read. Both gather
 * mistakes in `problems` and carry on with the next file, so a result comes back even when there
 * were some.
 */
#include "engine/timeline/BattleRecords.h"

#include <algorithm>
#include <cmath>

#include "common/json/JsonFile.h"
#include "engine/skeleton/SkeletonData.h"
#include "engine/timeline/Timeline.h"

namespace Engine {

using Common::JsonNode;

namespace {

// Looks at the folder itself, not below it. One that cannot be opened gives an empty list through
// `error` instead of an exception. The order of a directory is not specified, so sorting keeps the
// records in the same order on each run.
std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        if (entry.path().extension() == ".json") files.push_back(entry.path());
    }
    std::ranges::sort(files);
    return files;
}

// Turns names with times into one list by time: {"hit": [300, 100], "end": 200} becomes hit at
// 100, end at 200, hit at 300. A name may have a single time in place of an array.
JsonNode EventList(const JsonNode& events) {
    std::vector<JsonNode> list;
    for (size_t i = 0; i < events.Count(); ++i) {
        const JsonNode& times = events.Children()[i];
        const auto add = [&](const JsonNode& time) {
            JsonNode event;
            event.Add("name", events.Keys()[i]);
            event.Add("time", time);
            list.push_back(std::move(event));
        };
        if (!times.IsArray()) add(times);
        for (const JsonNode& time : times.Children()) add(time);
    }
    // Stable, so events at the same time keep the order in which the source names them.
    std::ranges::stable_sort(list, {}, [](const JsonNode& event) { return event.GetLong("time"); });
    JsonNode sorted(JsonNode::Kind::Array);
    for (JsonNode& event : list) sorted.Append(std::move(event));
    return sorted;
}

/// Most movements start at once, and the creature goes back to its idle one.
JsonNode AnimationList(const JsonNode& animations) {
    JsonNode list(JsonNode::Kind::Array);
    for (const JsonNode& source : animations.Children()) {
        JsonNode animation;
        animation.Add("target", source.GetText("target", "source"));
        animation.Add("time", source.GetLong("time"));
        animation.Add("mode", source.GetText("mode", "set"));
        animation.Add("name", source.GetText("name"));
        animation.Add("fallback", source.GetText("fallback", "idle"));
        animation.Add("loop", source.GetBool("loop"));
        // Without "endName" the creature returns to a looping "idle". An empty "endName" is
        // different: both end fields are left out.
        if (const std::string next = source.GetText("endName", "idle"); !next.empty()) {
            animation.Add("endName", next);
            animation.Add("endLoop", source.GetBool("endLoop", true));
        }
        list.Append(std::move(animation));
    }
    return list;
}

}  // namespace

JsonNode MakeTimelineRecords(const std::filesystem::path& content, std::vector<std::string>& problems) {
    const std::filesystem::path folder = content / "timelines";
    JsonNode records(JsonNode::Kind::Array);
    for (const std::filesystem::path& file : FilesIn(folder)) {
        JsonNode source;
        std::string problem;
        std::vector<std::string> mistakes;
        // A file that cannot be read or expanded gets no record, but its mistakes still reach
        // `problems` below.
        if (!Common::TryReadJsonFile(file.string(), source, problem)) {
            mistakes.push_back(problem);
        } else if (TryExpandTimeline(source, folder, mistakes)) {
            JsonNode record;
            record.Add("name", file.stem().string());
            record.Add("frameRate", source.GetLong("frameRate", 60));
            record.Add("length", source.GetLong("length"));
            // Such a length is reported, yet the record is still added; the caller has to look at
            // `problems`.
            if (source.GetLong("length") <= 0) mistakes.push_back("length: must be above 0, in whole milliseconds");
            if (const JsonNode* const events = source.Find("events")) record.Add("events", EventList(*events));
            for (const char* const key : {"waiters", "loops"}) {
                if (const JsonNode* const list = source.Find(key)) record.Add(key, *list);
            }
            if (const JsonNode* const list = source.Find("animations")) record.Add("animations", AnimationList(*list));
            records.Append(std::move(record));
        }
        for (const std::string& mistake : mistakes) problems.push_back(file.string() + ": " + mistake);
    }
    JsonNode all;
    all.Add("timelines", std::move(records));
    return all;
}

JsonNode MakeMovementRecords(const std::filesystem::path& content, const JsonNode& known,
                             std::vector<std::string>& problems) {
    // Rounds to the nearest: 0.0667 seconds become 67, where cutting off would give 66.
    const auto milliseconds = [](float seconds) { return std::lround(seconds * 1000); };
    JsonNode models(JsonNode::Kind::Array);
    // Works on a copy of the known models, so those without a readable skeleton stay as they were.
    if (const JsonNode* const old = known.Find("models")) models = *old;
    for (const std::filesystem::path& file : FilesIn(content / "skeletons")) {
        const auto skeleton = ReadSkeletonWithoutPicture(file, problems);
        if (!skeleton) continue;
        JsonNode animations(JsonNode::Kind::Array);
        for (const SkeletonMovement& movement : skeleton->Movements) {
            JsonNode animation;
            animation.Add("name", movement.Name);
            animation.Add("length", milliseconds(movement.Duration));
            if (!movement.Events.empty()) {
                // Add and Append hand back the node inside its parent, so the events are filled in
                // place, before `animation` is moved into the list.
                JsonNode& events = animation.Add("events", JsonNode(JsonNode::Kind::Array));
                for (const SkeletonMovement::Event& event : movement.Events) {
                    JsonNode& made = events.Append({});
                    made.Add("name", event.Name);
                    made.Add("time", milliseconds(event.Time));
                }
            }
            animations.Append(std::move(animation));
        }
        JsonNode model;
        model.Add("name", skeleton->Name);
        model.Add("animations", std::move(animations));
        // Matched by the skeleton's own name, not by the file's. A known model is replaced whole
        // and keeps its place in the list; a new one goes to the end.
        const auto old = std::ranges::find_if(
            models.Children(), [&](const JsonNode& entry) { return entry.GetText("name") == skeleton->Name; });
        if (old == models.Children().end()) {
            models.Append(std::move(model));
        } else {
            *old = std::move(model);
        }
    }
    JsonNode all;
    all.Add("models", std::move(models));
    return all;
}

}  // namespace Engine

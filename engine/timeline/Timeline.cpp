#include "engine/timeline/Timeline.h"

#include <algorithm>
#include <cmath>

#include "common/json/JsonFile.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/TemplateCompiler.h"

namespace Engine {

using Common::JsonNode;

namespace {

/// Replaces "$name" by what the user of the piece gives, or by the piece's own default.
void FillIn(JsonNode& node, const JsonNode& given, const JsonNode* defaults, std::vector<std::string>& problems,
            const std::string& place) {
    if (node.IsString() && node.Text().starts_with('$')) {
        const std::string name = node.Text().substr(1);
        const JsonNode* value = given.Find(name);
        if (!value && defaults) value = defaults->Find(name);
        if (value) {
            node = JsonNode(*value);
        } else {
            problems.push_back(place + ": it needs \"" + name + "\"");
        }
        return;
    }
    for (JsonNode& child : node.Children()) FillIn(child, given, defaults, problems, place);
}

class Expander {
public:
    Expander(const std::filesystem::path& folder, std::vector<std::string>& problems)
        : _folder(folder), _problems(problems) {}

    /// The tracks of a document with those of the pieces that it uses in their place.
    JsonNode Tracks(const JsonNode& document, double shift) {
        JsonNode flat(JsonNode::Kind::Array);
        const JsonNode* const tracks = document.Find("tracks");
        if (!tracks) return flat;
        for (const JsonNode& track : tracks->Children()) {
            if (track.Find("use")) {
                JsonNode used = Use(track, shift);
                for (JsonNode& one : used.Children()) flat.Append(std::move(one));
                continue;
            }
            JsonNode moved = track;
            if (JsonNode* const clips = moved.Find("clips"); clips && shift != 0) {
                for (JsonNode& clip : clips->Children()) clip.Set("at", clip.GetDouble("at") + shift);
            }
            flat.Append(std::move(moved));
        }
        return flat;
    }

private:
    JsonNode Use(const JsonNode& user, double shift) {
        const std::string name = user.GetText("use");
        const std::string place = "use " + name;
        constexpr int deepest = 16;
        JsonNode piece;
        std::string problem;
        if (_depth == deepest) {
            _problems.push_back(place + ": pieces use each other in a ring");
            return {};
        }
        if (name.find("..") != std::string::npos ||
            !Common::TryReadJsonFile((_folder / (name + ".json")).string(), piece, problem)) {
            _problems.push_back(place + ": " + (problem.empty() ? "is no piece" : problem));
            return {};
        }
        const JsonNode* const with = user.Find("with");
        const JsonNode none(JsonNode::Kind::Object);
        const JsonNode* const known = piece.Find("params");
        if (with) {
            for (const std::string& key : with->Keys()) {
                if (!known || !known->Find(key)) _problems.push_back(place + ": it has no parameter \"" + key + "\"");
            }
        }
        const JsonNode defaults = Defaults(known);
        if (JsonNode* const tracks = piece.Find("tracks")) {
            FillIn(*tracks, with ? *with : none, &defaults, _problems, place);
        }
        ++_depth;
        JsonNode tracks = Tracks(piece, shift + user.GetDouble("at"));
        --_depth;
        return tracks;
    }

    /// A parameter given as null has none: whoever uses the piece must name it.
    static JsonNode Defaults(const JsonNode* known) {
        JsonNode defaults(JsonNode::Kind::Object);
        for (size_t i = 0; known && i < known->Count(); ++i) {
            if (!known->Children()[i].IsNull()) defaults.Add(known->Keys()[i], known->Children()[i]);
        }
        return defaults;
    }

    const std::filesystem::path& _folder;
    std::vector<std::string>& _problems;
    int _depth = 0;
};

}  // namespace

std::unique_ptr<ClipBehaviour> TimelineClip::Make() const {
    std::unique_ptr<ClipBehaviour> made = Class->Make();
    const TemplateInstance none;
    Object* const owner = made.get();
    for (const BoundField& field : Fields) field.Bind(field.Field->Member(owner), none);
    return made;
}

bool TryExpandTimeline(JsonNode& document, const std::filesystem::path& folder, std::vector<std::string>& problems) {
    const size_t before = problems.size();
    JsonNode tracks = Expander(folder, problems).Tracks(document, 0);
    if (document.Find("tracks")) *document.Find("tracks") = std::move(tracks);
    return problems.size() == before;
}

std::shared_ptr<const Timeline> CompileTimeline(const std::string& name, const JsonNode& document,
                                                const TrackTable& tracks, AssetCatalogue& catalogue,
                                                std::vector<std::string>& problems) {
    const size_t before = problems.size();
    auto timeline = std::make_shared<Timeline>();
    timeline->Name = name;
    timeline->FrameRate = document.GetDouble("frameRate", 60);
    timeline->Duration = document.GetDouble("length") / 1000;
    if (!(timeline->FrameRate > 0)) problems.push_back("frameRate: must be above 0");
    if (!(timeline->Duration > 0)) problems.push_back("length: must be above 0");

    const JsonNode* const sources = document.Find("tracks");
    for (size_t t = 0; sources && t < sources->Count(); ++t) {
        const JsonNode& source = sources->Children()[t];
        TimelineTrack track{source.GetText("track"), source.GetText("name"), {}};
        const std::string place = "tracks/" + std::to_string(t) + " " + track.Type;
        if (!tracks.HasTrack(track.Type)) {
            problems.push_back(place + ": there is no such kind of track");
            continue;
        }
        const JsonNode* const clips = source.Find("clips");
        for (size_t c = 0; clips && c < clips->Count(); ++c) {
            JsonNode values = clips->Children()[c];
            const std::string where = place + "/" + std::to_string(c) + " " + values.GetText("clip");
            TimelineClip clip;
            clip.Class = tracks.Find(track.Type, values.GetText("clip"));
            clip.Start = values.GetDouble("at") / 1000;
            // The shortest that the playhead cannot miss: one frame.
            clip.Duration = values.Find("for") ? values.GetDouble("for") / 1000 : 1 / timeline->FrameRate;
            if (!clip.Class) {
                problems.push_back(where + ": the track takes no such clip");
                continue;
            }
            if (clip.Start < 0 || !(clip.Duration > 0)) problems.push_back(where + ": has no time of its own");
            for (const char* const key : {"clip", "at", "for"}) values.Remove(key);
            std::vector<std::string> wrong;
            if (!CompileValues(*clip.Class->Clip, values, catalogue, clip.Fields, wrong)) {
                for (const std::string& problem : wrong) problems.push_back(where + ": " + problem);
            }
            track.Clips.push_back(std::move(clip));
        }
        std::ranges::stable_sort(track.Clips, {}, &TimelineClip::Start);
        timeline->Tracks.push_back(std::move(track));
    }
    return problems.size() == before ? timeline : nullptr;
}

}  // namespace Engine

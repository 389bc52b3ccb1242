/*
 * Turns an authored JSON timeline into what a director plays, in two steps. TryExpandTimeline
 * comes first: it puts the tracks of used files in place of each "use", because CompileTimeline
 * does not know that word. CompileTimeline then turns milliseconds into seconds, looks up the
 * class of each clip and compiles its other members into bound fields, which TimelineClip::Make
 * later writes into a new instance. Both steps add mistakes to the caller's list and go on, so
 * that one run can report several.
 */
#include "engine/timeline/Timeline.h"

#include <algorithm>
#include <cmath>

#include "common/json/JsonFile.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/TemplateCompiler.h"

namespace Engine {

using Common::JsonNode;

namespace {

// Writes parameter values into a piece, in place. It keeps references only, so the nodes and the
// text given to it must outlive it.
class Filler {
public:
    Filler(const JsonNode& given, const JsonNode& defaults, const std::string& place,
           std::vector<std::string>& problems)
        : _given(given), _defaults(defaults), _place(place), _problems(problems) {}

    void Fill(JsonNode& node) const {
        for (JsonNode& child : node.Children()) Fill(child);
        if (!node.IsString()) return;
        if (node.Text().starts_with('$')) {
            // The whole node is replaced, so the value keeps its JSON kind: "$count" with 3
            // becomes a number, not a text. The value is not searched for further names.
            if (const JsonNode* const value = Find(node.Text().substr(1))) node = JsonNode(*value);
            return;
        }
        // Works on a copy, so that a text stays as authored when one of its names has no value.
        std::string text = node.Text();
        size_t open = 0;
        while ((open = text.find('{', open)) != std::string::npos) {
            const size_t close = text.find('}', open);
            const JsonNode* const value =
                close == std::string::npos ? nullptr : Find(text.substr(open + 1, close - open - 1));
            if (!value) return;
            text.replace(open, close - open + 1, value->Text());
            // Goes on behind the inserted text, so that braces in a value are not taken for names.
            // In "vfx/impact_{element}" the brace is at 11; with "fire" the search goes on at 15.
            open += value->Text().size();
        }
        node = JsonNode(text);
    }

private:
    const JsonNode* Find(const std::string& name) const {
        const JsonNode* value = _given.Find(name);
        if (!value) value = _defaults.Find(name);
        if (!value) _problems.push_back(_place + ": it needs \"" + name + "\"");
        return value;
    }

    const JsonNode &_given, &_defaults;
    const std::string& _place;
    std::vector<std::string>& _problems;
};

class Expander {
public:
    Expander(const std::filesystem::path& folder, std::vector<std::string>& problems)
        : _folder(folder), _problems(problems) {}

    /// A document with everything that it uses in place.
    JsonNode Expand(JsonNode document) {
        JsonNode tracks(JsonNode::Kind::Array);
        if (document.Find("use")) {
            // The document's own members count, and its tracks come after those of the other file.
            JsonNode base = Read(document);
            // Taken out before the loop below, which may put the document's own "tracks" over
            // them.
            if (JsonNode* const used = base.Find("tracks")) tracks = std::move(*used);
            for (size_t i = 0; i < document.Count(); ++i) base.Set(document.Keys()[i], document.Children()[i]);
            for (const char* const key : {"use", "with"}) base.Remove(key);
            // What was moved out above leaves an emptied member behind. Unless the document has
            // replaced it, it must go, or it would be read as the document's own tracks.
            if (!document.Find("tracks")) base.Remove("tracks");
            document = std::move(base);
        }
        if (const JsonNode* const own = document.Find("tracks")) {
            for (const JsonNode& track : own->Children()) AddTrack(track, tracks);
        }
        document.Set("tracks", std::move(tracks));
        return document;
    }

private:
    // Only the tracks of a used file are taken over here, not its other members. They come back
    // from Read already expanded, so shifts add up: a clip at 50 in a piece used at 100, inside a
    // piece used at 300, ends up at 450.
    void AddTrack(const JsonNode& track, JsonNode& tracks) {
        if (!track.Find("use")) {
            tracks.Append(track);
            return;
        }
        const double shift = track.GetDouble("at");
        const JsonNode piece = Read(track);
        const JsonNode* const used = piece.Find("tracks");
        for (size_t i = 0; used && i < used->Count(); ++i) {
            JsonNode moved = used->Children()[i];
            if (JsonNode* const clips = moved.Find("clips")) {
                for (JsonNode& clip : clips->Children()) clip.Set("at", clip.GetDouble("at") + shift);
            }
            tracks.Append(std::move(moved));
        }
    }

    /// The file that somebody uses, filled in and expanded itself.
    JsonNode Read(const JsonNode& user) {
        const std::string name = user.GetText("use");
        const std::string place = "use " + name;
        constexpr int deepest = 16;
        JsonNode piece;
        std::string problem;
        // _depth grows only around the nested Expand below. Sixteen files may be open within each
        // other; the seventeenth is refused, which also ends a ring.
        if (_depth == deepest) {
            _problems.push_back(place + ": files use each other in a ring");
            return {};
        }
        // A name with ".." is refused before anything is read. The problem is still empty then,
        // hence the general message.
        if (name.find("..") != std::string::npos ||
            !Common::TryReadJsonFile((_folder / (name + ".json")).string(), piece, problem)) {
            _problems.push_back(place + ": " + (problem.empty() ? "is no timeline" : problem));
            return {};
        }
        const JsonNode none(JsonNode::Kind::Object);
        const JsonNode* const with = user.Find("with") ? user.Find("with") : &none;
        // A copy, because "params" leaves the piece before the defaults are read. It leaves before
        // the filling, so that the defaults themselves are not searched for names.
        const JsonNode known = piece.Find("params") ? *piece.Find("params") : none;
        for (const std::string& key : with->Keys()) {
            if (!known.Find(key)) _problems.push_back(place + ": it has no parameter \"" + key + "\"");
        }
        piece.Remove("params");
        const JsonNode defaults = Defaults(&known);
        // Filling comes before expanding: a "with" inside this piece may hand on the piece's own
        // parameters, and needs their values by the time the next file is read.
        Filler(*with, defaults, place, _problems).Fill(piece);
        ++_depth;
        piece = Expand(std::move(piece));
        --_depth;
        return piece;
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

// Needs Class to be set. Clips from CompileTimeline have it, since those without a class are left
// out there.
std::unique_ptr<ClipBehaviour> TimelineClip::Make() const {
    std::unique_ptr<ClipBehaviour> made = Class->Make();
    const TemplateInstance none;
    Object* const owner = made.get();
    for (const BoundField& field : Fields) field.Bind(field.Field->Member(owner), none);
    return made;
}

// The document is replaced even on failure, by as much as could be expanded.
bool TryExpandTimeline(JsonNode& document, const std::filesystem::path& folder, std::vector<std::string>& problems) {
    const size_t before = problems.size();
    document = Expander(folder, problems).Expand(std::move(document));
    return problems.size() == before;
}

std::shared_ptr<const Timeline> CompileTimeline(const std::string& name, const JsonNode& document,
                                                const TrackTable& tracks, AssetCatalogue& catalogue,
                                                std::vector<std::string>& problems) {
    // The list may already hold problems from elsewhere, so only its growth counts as failure.
    const size_t before = problems.size();
    auto timeline = std::make_shared<Timeline>();
    timeline->Name = name;
    timeline->FrameRate = document.GetDouble("frameRate", 60);
    // The example of length 900 and tail 400 gives 1.3 seconds.
    timeline->Duration = (document.GetDouble("length") + document.GetDouble("tail")) / 1000;
    if (!(timeline->FrameRate > 0)) problems.push_back("frameRate: must be above 0");
    if (!(document.GetDouble("length") > 0)) problems.push_back("length: must be above 0");
    if (document.GetDouble("tail") < 0) problems.push_back("tail: must not be below 0");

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
            // A copy, since members are removed from it below.
            JsonNode values = clips->Children()[c];
            const std::string where = place + "/" + std::to_string(c) + " " + values.GetText("clip");
            TimelineClip clip;
            clip.Class = tracks.Find(track.Type, values.GetText("clip"));
            // At 60 frames a second, a clip at 100 without "for" runs from 0.1 to about 0.117
            // seconds.
            clip.Start = values.GetDouble("at") / 1000;
            // The shortest that the playhead cannot miss: one frame.
            clip.Duration = values.Find("for") ? values.GetDouble("for") / 1000 : 1 / timeline->FrameRate;
            if (!clip.Class) {
                problems.push_back(where + ": the track takes no such clip");
                continue;
            }
            if (clip.Start < 0 || !(clip.Duration > 0)) problems.push_back(where + ": has no time of its own");
            // What remains is compiled as authored fields, so the members that belong to the
            // timeline itself must go first.
            for (const char* const key : {"clip", "at", "for"}) values.Remove(key);
            // A list of its own, so that each problem can be given the place of its clip.
            std::vector<std::string> wrong;
            if (!CompileValues(*clip.Class->Clip, values, catalogue, clip.Fields, wrong)) {
                for (const std::string& problem : wrong) problems.push_back(where + ": " + problem);
            }
            track.Clips.push_back(std::move(clip));
        }
        // Clips with the same start keep their authored order. Sorting comes after the loop, so
        // the numbers in the messages count clips as authored.
        std::ranges::stable_sort(track.Clips, {}, &TimelineClip::Start);
        timeline->Tracks.push_back(std::move(track));
    }
    // Whatever was skipped has added a problem. A timeline that is returned is therefore complete,
    // and its track indexes, which Director::Bind takes, match the expanded document.
    return problems.size() == before ? timeline : nullptr;
}

}  // namespace Engine

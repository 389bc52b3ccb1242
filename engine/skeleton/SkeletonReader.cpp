/*
 * Builds SkeletonData from a JSON model and, if wanted, the SVG picture beside it. The model is
 * first merged over the bodies it builds on; then bones are read, the picture is cut into pieces
 * that are packed on one page and hung on the bones as meshes, and movements are read last. Each
 * stage looks up names that earlier ones stored, so their order matters. Mistakes are gathered in
 * a shared list, and a single one makes the result null.
 */
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>

#include "common/json/JsonFile.h"
#include "common/json/JsonNode.h"
#include "engine/drawing/Shelves.h"
#include "engine/drawing/VectorPicture.h"
#include "engine/skeleton/SkeletonData.h"
#include "engine/stage/WorldRenderer.h"

namespace Engine {

using Common::JsonNode;

namespace {

/// Around each part on the page, so that an outline has room and no part bleeds into the next.
constexpr int Margin = 8;

/// Adds what one file says to what it builds on: members join, everything else takes the place of what was there, and
/// null takes it away. The order stays.
void Merge(JsonNode& base, const JsonNode& patch) {
    // For a bone {"at": [1, 2], "sway": 0.5} the patch [3, 4] changes the place and keeps the
    // sway. Anything else that isn't a pair of objects is replaced whole.
    if (!base.IsObject() || !patch.IsObject()) {
        // A bone is mostly given by its place alone.
        if (JsonNode* const place = patch.IsArray() ? base.Find("at") : nullptr) {
            *place = patch;
        } else {
            base = patch;
        }
        return;
    }
    for (size_t i = 0; i < patch.Count(); ++i) {
        const std::string& key = patch.Keys()[i];
        const JsonNode& value = patch.Children()[i];
        if (value.IsNull()) {
            base.Remove(key);
        } else if (JsonNode* const known = base.Find(key)) {
            Merge(*known, value);
        } else {
            // New members go to the end, so a bone added by a model may name a bone of its body as
            // parent.
            base.Add(key, value);
        }
    }
}

// Serves for one read: _data, _ground and the three factors are filled on the way and never reset.
class SkeletonReader {
public:
    SkeletonReader(std::filesystem::path model, std::vector<std::string>& problems)
        : _model(std::move(model)), _problems(problems) {}

    std::shared_ptr<const SkeletonData> Read(std::optional<float> density) {
        // The caller's list may already hold mistakes from other files, so only growth beyond this
        // count means failure here.
        const size_t before = _problems.size();
        _data->Name = _model.stem().string();
        JsonNode text;
        if (!TryReadFile(_model, text, 0)) return nullptr;
        // Set before the bones are read, because FromPicture multiplies each place by it.
        _size = text.GetFloat("size", 1) * PictureScale;
        _tempo = text.GetFloat("tempo", 1);
        _vigour = text.GetFloat("vigour", 1);
        // Written with a negation so that a NaN is refused as well.
        if (!(_size > 0) || !(_tempo > 0)) Fail("size and tempo must be above 0");
        constexpr std::string_view known[] = {"body", "size", "tempo", "vigour", "bones", "parts", "movements"};
        // Looks at the merged text, so an unknown member of a body is reported too.
        for (const std::string& key : text.Keys()) {
            if (std::ranges::find(known, key) == std::end(known)) Fail(key + ": nobody reads this");
        }
        ReadBones(text);
        // Pieces hang on bones by index, so the picture is left alone once the bones have
        // mistakes. Movements are still read, to report theirs in the same run.
        if (density && _problems.size() == before) ReadPicture(text, *density);
        ReadMovements(text, density.has_value());
        if (_problems.size() != before) return nullptr;
        return _data;
    }

private:
    void Fail(const std::string& reason) { _problems.push_back(_model.string() + ": " + reason); }

    /// Reads a file and what it builds on.
    bool TryReadFile(const std::filesystem::path& file, JsonNode& text, int depth) {
        std::string problem;
        JsonNode own;
        if (!Common::TryReadJsonFile(file.string(), own, problem)) {
            _problems.push_back(file.string() + ": " + problem);
            return false;
        }
        if (!own.IsObject()) {
            _problems.push_back(file.string() + ": expected an object");
            return false;
        }
        // Kept apart from the merged text, because ReadPicture holds only the model itself to
        // naming parts that the picture has.
        if (depth == 0) _own = own;
        if (const std::string body = own.GetText("body"); !body.empty()) {
            constexpr int deepest = 8;
            // The model and up to eight bodies may form a chain; a ring ends here as well, instead
            // of recursing forever.
            if (depth == deepest) {
                Fail("bodies build on each other in a ring");
                return false;
            }
            // Models may lie in folders below theirs.
            std::filesystem::path models = _model.parent_path();
            while (models.filename() != "skeletons" && models.has_relative_path()) models = models.parent_path();
            // From "skeletons/forest/wolf.json" the body "beast" leads to "bodies/beast.json",
            // next to the skeletons folder. It is read before this file's text is merged, so the
            // nearer file has the last word.
            if (!TryReadFile(models.parent_path() / "bodies" / (body + ".json"), text, depth + 1)) return false;
        }
        if (text.IsObject()) {
            Merge(text, own);
        } else {
            text = std::move(own);
        }
        return true;
    }

    // Reads the first `count` entries and allows more after them; that is how a key can end with
    // the name of its ease.
    bool TryNumbers(const JsonNode& list, size_t count, std::vector<float>& numbers) {
        numbers.clear();
        if (!list.IsArray() || list.Count() < count) return false;
        for (size_t i = 0; i < count; ++i) {
            if (!list.Children()[i].IsNumber()) return false;
            numbers.push_back(list.Children()[i].Float());
        }
        return true;
    }

    // Moves the origin to the ground and turns y upwards: with the ground at (100, 200) and a size
    // of 0.01, the picture's (110, 150) becomes (0.1, 0.5).
    glm::vec2 FromPicture(glm::vec2 place) const { return glm::vec2(place.x - _ground.x, _ground.y - place.y) * _size; }

    void ReadBones(const JsonNode& text) {
        const JsonNode* const bones = text.Find("bones");
        if (!bones || !bones->IsObject() || bones->Count() == 0) return Fail("bones: there are none");
        constexpr size_t mostBones = 256;
        if (bones->Count() > mostBones) return Fail("bones: there are more than 256");
        for (size_t i = 0; i < bones->Count(); ++i) {
            const JsonNode& source = bones->Children()[i];
            const std::string& name = bones->Keys()[i];
            SkeletonData::Bone bone;
            bone.Name = name;
            std::vector<float> at;
            const JsonNode* const place = source.IsArray() ? &source : source.Find("at");
            if (!place || !TryNumbers(*place, 2, at)) {
                Fail("bones/" + name + ": needs its place, \"at\": [x, y]");
                continue;
            }
            // The first bone's place becomes the origin. It must be known before FromPicture runs,
            // and gives this bone a Rest of (0, 0).
            if (i == 0) _ground = {at[0], at[1]};
            bone.Rest = FromPicture({at[0], at[1]});
            bone.Sway = std::clamp(source.GetFloat("sway"), 0.0f, 1.0f);
            bone.Flicker = source.GetFloat("flicker");
            // Without a parent it hangs on the first one.
            if (i > 0) bone.Parent = 0;
            // The search sees only bones that are already stored, so a parent always has the lower
            // index. Skeleton::UpdatePlaces relies on this.
            if (const std::string parent = source.GetText("parent"); !parent.empty()) {
                bone.Parent = _data->FindBone(parent);
                if (bone.Parent < 0) Fail("bones/" + name + ": there is no bone \"" + parent + "\" before it");
            }
            // No bone is turned at rest, so a plain difference will do: a Rest of (0.5, 2) under a
            // parent at (0.5, 1.5) gives At (0, 0.5).
            bone.At = bone.Rest;
            if (bone.Parent >= 0) bone.At -= _data->Bones[static_cast<size_t>(bone.Parent)].Rest;
            _data->Bones.push_back(std::move(bone));
        }
        // A swaying bone swings the joint of its first child that lies away from it. Those still
        // without a tip may get one from their piece of the picture in Attach; a Tip of (0, 0)
        // means it is still open.
        for (SkeletonData::Bone& bone : _data->Bones) {
            if (bone.Parent < 0) continue;
            SkeletonData::Bone& parent = _data->Bones[static_cast<size_t>(bone.Parent)];
            if (parent.Sway > 0 && parent.Tip == glm::vec2(0)) parent.Tip = bone.At;
        }
    }

    // --- The picture

    struct Piece {
        std::string Id;
        // Indices rather than pointers, since Parts and Looks still grow while pieces are
        // gathered.
        size_t Part, Look;
        Rect Area;  // of the picture, with its margin
        Bitmap Pixels;
        // The corner on the page in pixels, filled in by Pack.
        int X = 0, Y = 0;
    };

    void ReadPicture(const JsonNode& text, float density) {
        std::string error;
        const auto picture =
            VectorPicture::TryOpen(std::filesystem::path(_model).replace_extension(".svg").string(), error);
        if (!picture) {
            _problems.push_back(error);
            return;
        }
        _data->PictureHeight = picture->Size().y * _size;
        std::vector<Piece> pieces;
        for (const std::string& id : picture->Parts()) {
            // "eyes.shut" is the look "shut" of the part "eyes"; a plain "eyes" is its look at
            // rest, with index 0.
            const size_t dot = id.find('.');
            const std::string name = id.substr(0, dot), look = dot == std::string::npos ? "" : id.substr(dot + 1);
            Piece piece{id, PartCalled(name), 0, {}, {}};
            // Taken only after PartCalled, which may grow Parts and move its elements.
            SkeletonData::Part& part = _data->Parts[piece.Part];
            if (!look.empty()) {
                piece.Look = part.Looks.size();
                part.Looks.push_back({look, {}, {}});
            }
            // A piece that fails is reported and passed over, so one run tells the mistakes of all
            // of them.
            if (!picture->TryMeasure(id, piece.Area) || piece.Area.IsEmpty()) {
                Fail("picture: \"" + id + "\" shows nothing");
                continue;
            }
            // Margin counts pixels, the area counts picture units: at a density of 2, 8 pixels are
            // 4 units on each side.
            const float margin = Margin / density;
            piece.Area = {piece.Area.X - margin, piece.Area.Y - margin, piece.Area.Width + 2 * margin,
                          piece.Area.Height + 2 * margin};
            if (!picture->TryDrawPart(id, piece.Area, density, piece.Pixels, error)) {
                _problems.push_back(error);
                continue;
            }
            pieces.push_back(std::move(piece));
        }
        if (pieces.empty()) return Fail("picture: it has no parts with an id");
        // Only the model's own parts are checked. A body may serve several pictures and name parts
        // that this one lacks.
        if (const JsonNode* const own = _own.Find("parts")) {
            for (const std::string& name : own->Keys()) {
                if (FindPart(name) < 0) Fail("parts/" + name + ": the picture has no such part");
            }
        }
        const std::shared_ptr<Texture> page = Pack(pieces);
        if (!page) return Fail("picture: it is too large");
        auto material = std::make_shared<Material>("Creature");
        material->MainTexture = page;
        _data->Atlases.push_back({_data->Name, {std::move(material)}});
        // Has to follow Pack, since Uv are worked out from each piece's place on the page.
        for (const Piece& piece : pieces) Attach(text, piece, density, *page, picture->Size().y);
    }

    size_t PartCalled(const std::string& name) {
        const int known = FindPart(name);
        if (known >= 0) return static_cast<size_t>(known);
        // A new part starts with an empty look at rest. If the picture has only "mouth.open",
        // index 0 stays empty and nothing shows until a movement picks the other look.
        _data->Parts.push_back({name, {SkeletonData::Look()}});
        return _data->Parts.size() - 1;
    }
    int FindPart(std::string_view name) const {
        const auto found = std::ranges::find(_data->Parts, name, &SkeletonData::Part::Name);
        return found == _data->Parts.end() ? -1 : static_cast<int>(found - _data->Parts.begin());
    }

    /// All pieces on the smallest square page that holds them.
    static std::shared_ptr<Texture> Pack(std::vector<Piece>& pieces) {
        // Sorts pointers and leaves the pieces in their own order. The tallest go first, so that
        // pieces of like height share a shelf.
        std::vector<Piece*> order;
        for (Piece& piece : pieces) order.push_back(&piece);
        std::ranges::stable_sort(order, std::greater(), [](const Piece* piece) { return piece->Pixels.Height(); });
        // Each try starts with empty shelves and overwrites X and Y of the one before. If even
        // 4096 is too small, the result is null.
        for (int side = 256; side <= 4096; side *= 2) {
            Shelves room(side);
            if (!std::ranges::all_of(order, [&room](Piece* piece) {
                    return room.TryPlace(piece->Pixels.Width(), piece->Pixels.Height(), piece->X, piece->Y);
                })) {
                continue;
            }
            Bitmap page(side, side);
            for (const Piece* piece : order) page.Place(piece->Pixels, piece->X, piece->Y);
            return std::make_shared<Texture>(std::move(page), Texture::Filter::SmoothWithMipmaps);
        }
        return nullptr;
    }

    /// The bones that hold a part: one, or a row of them along which it bends.
    bool TryFindBones(const JsonNode& text, const std::string& part, std::vector<uint16_t>& bones) {
        const JsonNode* const parts = text.Find("parts");
        const JsonNode* const holder = parts ? parts->Find(part) : nullptr;
        std::vector<std::string> names;
        if (holder && holder->IsArray()) {
            for (const JsonNode& name : holder->Children()) names.push_back(name.Text());
        } else {
            // A part that the model doesn't mention hangs on the bone of the same name.
            names.push_back(holder ? holder->Text() : part);
        }
        for (const std::string& name : names) {
            const int bone = _data->FindBone(name);
            if (bone < 0) {
                Fail("parts/" + part + ": there is no bone \"" + name + "\"");
                return false;
            }
            bones.push_back(static_cast<uint16_t>(bone));
        }
        return !bones.empty();
    }

    void Attach(const JsonNode& text, const Piece& piece, float density, const Texture& page, float pictureHeight) {
        SkeletonData::Part& part = _data->Parts[piece.Part];
        std::vector<uint16_t> bones;
        if (!TryFindBones(text, part.Name, bones)) return;
        SkeletonData::Look& look = part.Looks[piece.Look];

        // Stiff parts are one rectangle, bending ones a net of about eight cells along the longer side.
        const glm::vec2 pixels(piece.Pixels.Width(), piece.Pixels.Height());
        constexpr float cells = 8;
        // A bending piece of 320 by 100 pixels gets cells of 40, so 8 columns and 3 rows, each row
        // a third of the height. With a single bone the cell is 320 and one rectangle covers it
        // all.
        const float cell = bones.size() > 1 ? std::max(pixels.x, pixels.y) / cells : std::max(pixels.x, pixels.y);
        const int columns = static_cast<int>(std::ceil(pixels.x / cell)),
                  rows = static_cast<int>(std::ceil(pixels.y / cell));
        const glm::vec2 step = pixels / glm::vec2(columns, rows);
        // Remembers the vertex of each grid point, -1 for none yet. Neighbouring cells share
        // corners, and points that only empty cells touch never become vertices.
        std::vector<int> corners(static_cast<size_t>((columns + 1) * (rows + 1)), -1);
        const auto corner = [&](int column, int row) {
            int& known = corners[static_cast<size_t>(row * (columns + 1) + column)];
            if (known >= 0) return static_cast<uint16_t>(known);
            known = static_cast<int>(look.Vertices.size());
            // Pixel rows run downwards while the area's y runs upwards, so the offset starts from
            // pictureHeight - Top(), the piece's upper edge.
            const glm::vec2 pixel = glm::vec2(column, row) * step;
            const glm::vec2 place =
                FromPicture({piece.Area.X + pixel.x / density, pictureHeight - piece.Area.Top() + pixel.y / density});
            SkeletonData::Vertex vertex = Hold(place, bones);
            vertex.Uv = (glm::vec2(piece.X, piece.Y) + pixel) / glm::vec2(page.Width(), page.Height());
            look.Vertices.push_back(vertex);
            // Corners of all looks count, not just those at rest. Both limits start at (0, 0), so
            // the origin always lies inside.
            _data->Low = glm::min(_data->Low, place);
            _data->High = glm::max(_data->High, place);
            return static_cast<uint16_t>(known);
        };
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                // Skipping saves drawing transparent cells. A lone cell is kept in any case, so a
                // stiff part always has its rectangle.
                if (columns * rows > 1 && IsEmpty(piece.Pixels, glm::vec2(column, row) * step, step)) continue;
                const uint16_t a = corner(column, row), b = corner(column + 1, row), c = corner(column + 1, row + 1),
                               d = corner(column, row + 1);
                // Two triangles for each cell; the first cell of a look gives 0, 1, 2 and 0, 2, 3.
                look.Indices.insert(look.Indices.end(), {a, b, c, a, c, d});
            }
        }
        // A swaying bone at the end of the row with no tip yet swings the middle of this piece. If
        // that falls on the bone itself, (0, 1) stands in, because Skeleton::Advance can't swing a
        // tip without length.
        SkeletonData::Bone& last = _data->Bones[bones.back()];
        if (last.Sway > 0 && last.Tip == glm::vec2(0)) {
            const glm::vec2 middle(piece.Area.Center().x, pictureHeight - piece.Area.Center().y);
            last.Tip = FromPicture(middle) - last.Rest;
            if (last.Tip == glm::vec2(0)) last.Tip = {0, 1};
        }
    }

    static bool IsEmpty(const Bitmap& pixels, glm::vec2 from, glm::vec2 size) {
        // An outline reaches a little beyond what is drawn.
        const int left = std::max(static_cast<int>(from.x) - Margin, 0),
                  top = std::max(static_cast<int>(from.y) - Margin, 0);
        const int right = std::min(static_cast<int>(from.x + size.x) + Margin, pixels.Width());
        const int bottom = std::min(static_cast<int>(from.y + size.y) + Margin, pixels.Height());
        // Looks at every second pixel of every second row, a quarter of them; entry 3 of a pixel
        // is its alpha.
        for (int y = top; y < bottom; y += 2) {
            for (int x = left; x < right; x += 2) {
                if (pixels.Pixel(x, y)[3] != 0) return false;
            }
        }
        return true;
    }

    /// Which bones of a row hold a point, by how far along the row it lies.
    SkeletonData::Vertex Hold(glm::vec2 place, const std::vector<uint16_t>& bones) const {
        const auto rest = [&](size_t i) { return _data->Bones[bones[i]].Rest; };
        SkeletonData::Vertex vertex;
        // With a single bone the loop below doesn't run: both ends name that bone, and Share stays
        // 1.
        vertex.First = vertex.Second = bones.front();
        float nearest = 1e30f;
        for (size_t i = 0; i + 1 < bones.size(); ++i) {
            const glm::vec2 from = rest(i), along = rest(i + 1) - from;
            // The lower limit avoids a division by zero when two bones of the row share one place.
            const float length = std::max(glm::dot(along, along), 1e-6f);
            // Between bones at (0, 0) and (0, 2) the point (0.3, 0.5) gives t = 0.25, and the
            // smooth curve below turns this into a Share of about 0.84 for the first bone.
            const float t = std::clamp(glm::dot(place - from, along) / length, 0.0f, 1.0f);
            const glm::vec2 off = place - (from + along * t);
            // Keeps the nearest stretch of the row; on a tie the earlier one stays.
            if (glm::dot(off, off) >= nearest) continue;
            nearest = glm::dot(off, off);
            vertex.First = bones[i];
            vertex.Second = bones[i + 1];
            vertex.Share = 1 - t * t * (3 - 2 * t);
        }
        vertex.FromFirst = place - _data->Bones[vertex.First].Rest;
        vertex.FromSecond = place - _data->Bones[vertex.Second].Rest;
        return vertex;
    }

    // --- Movements

    void ReadMovements(const JsonNode& text, bool hasPicture) {
        const JsonNode* const movements = text.Find("movements");
        for (size_t i = 0; movements && i < movements->Count(); ++i) {
            const JsonNode& source = movements->Children()[i];
            const std::string place = "movements/" + movements->Keys()[i];
            SkeletonMovement movement;
            movement.Name = movements->Keys()[i];
            // Whole milliseconds, as the battle counts them.
            movement.Duration = Seconds(source.GetFloat("length"));
            if (!(movement.Duration > 0)) {
                Fail(place + ": needs a length in milliseconds");
                continue;
            }
            if (const JsonNode* const events = source.Find("events")) {
                for (size_t e = 0; e < events->Count(); ++e) {
                    movement.Events.push_back({events->Keys()[e], Seconds(events->Children()[e].Float())});
                    // Both sides were scaled and rounded by Seconds, so an event exactly at the
                    // end passes at any tempo.
                    if (movement.Events.back().Time > movement.Duration) {
                        Fail(place + "/events/" + events->Keys()[e] + ": lies after the end");
                    }
                }
                // Stable, so events at the same moment keep the order of the file.
                std::ranges::stable_sort(movement.Events, {}, &SkeletonMovement::Event::Time);
            }
            if (const JsonNode* const bones = source.Find("bones")) ReadBoneLines(*bones, place + "/bones/", movement);
            // Looks are checked against the picture's parts; when read without a picture they are
            // left out and no mistake is reported.
            if (const JsonNode* const looks = source.Find("looks"); looks && hasPicture) {
                ReadLookLines(*looks, place + "/looks/", movement);
            }
            _data->Movements.push_back(std::move(movement));
        }
    }

    // Lengths, events and keys all pass through here and so stay in step. A tempo above 1 makes
    // movements longer: 250 ms at 1.25 are 312.5, rounded to 313, or 0.313 s.
    float Seconds(float milliseconds) const { return std::round(milliseconds * _tempo) / 1000; }

    struct ChannelName {
        const char* Name;
        // How many numbers follow the time in a key.
        size_t Numbers;
        std::vector<BoneChannel> Channels;
        // Factors rest at 1, the others at 0; this decides how vigour is applied.
        bool IsFactor;
    };

    void ReadBoneLines(const JsonNode& bones, const std::string& place, SkeletonMovement& movement) {
        static const std::vector<ChannelName> names = {
            {"turn", 1, {BoneChannel::Rotation}, false},
            {"move", 2, {BoneChannel::X, BoneChannel::Y}, false},
            {"scale", 2, {BoneChannel::ScaleX, BoneChannel::ScaleY}, true},
            {"stretch", 1, {BoneChannel::ScaleX, BoneChannel::ScaleY}, true},
        };
        for (size_t i = 0; i < bones.Count(); ++i) {
            const std::string& name = bones.Keys()[i];
            const int bone = _data->FindBone(name);
            if (bone < 0) {
                Fail(place + name + ": there is no such bone");
                continue;
            }
            const JsonNode& lines = bones.Children()[i];
            for (size_t k = 0; k < lines.Count(); ++k) {
                const auto channel = std::ranges::find(names, lines.Keys()[k], &ChannelName::Name);
                const std::string where = place + name + "/" + lines.Keys()[k];
                if (channel == names.end()) {
                    Fail(where + ": expected turn, move, scale or stretch");
                } else {
                    ReadKeys(lines.Children()[k], where, *channel, static_cast<uint16_t>(bone), movement);
                }
            }
        }
    }

    void ReadKeys(const JsonNode& keys, const std::string& place, const ChannelName& channel, uint16_t bone,
                  SkeletonMovement& movement) {
        // One line for each channel, handed to the movement only at the end, so a mistake in any
        // key adds none of them.
        std::vector<BoneLine> lines(channel.Channels.size());
        for (const JsonNode& key : keys.Children()) {
            std::vector<float> numbers;
            if (!TryNumbers(key, 1 + channel.Numbers, numbers)) {
                return Fail(place + ": expected keys like [time, " + (channel.Numbers == 2 ? "x, y]" : "value]"));
            }
            SkeletonKey made;
            made.Time = Seconds(numbers[0]);
            // An entry after the numbers names the ease; without it Arrival keeps its default.
            if (key.Count() > numbers.size() && !TryReadEase(key.Children().back().Text(), made.Arrival)) {
                return Fail(place + ": there is no ease \"" + key.Children().back().Text() + "\"");
            }
            // Compared after rounding, so at tempo 1 keys at 100 and 100.4 ms clash. BoneLine::At
            // divides by the time between two keys and needs them apart.
            if (!lines.front().Keys.empty() && made.Time <= lines.front().Keys.back().Time) {
                return Fail(place + ": the keys must go forward in time");
            }
            for (size_t i = 0; i < lines.size(); ++i) {
                lines[i].Bone = bone;
                lines[i].Channel = channel.Channels[i];
                // Pairs give each channel its own number; a single number serves all channels of
                // the line.
                float value = numbers[channel.Numbers == 2 ? 1 + i : 1];
                if (channel.IsFactor) {
                    // Vigour scales the distance from 1: a factor of 1.2 at vigour 0.5 becomes
                    // 1.1. A stretch of 1.25 at vigour 1 makes the bone 1.25 high and 1 / 1.25 =
                    // 0.8 wide.
                    value = 1 + (value - 1) * _vigour;
                    // Stretching keeps the volume.
                    if (channel.Numbers == 1 && i == 0) value = 1 / std::max(value, 0.05f);
                } else {
                    // Moves are given in picture units and need the size; turns are degrees and
                    // don't. Unlike places, a move's y isn't turned over, so a positive one goes
                    // up.
                    value *= _vigour * (channel.Numbers == 2 ? _size : 1);
                }
                made.Value = value;
                lines[i].Keys.push_back(made);
            }
        }
        // BoneLine::At reads the first key unasked, so an empty line must not get through.
        if (lines.front().Keys.empty()) return Fail(place + ": has no keys");
        for (BoneLine& line : lines) movement.Bones.push_back(std::move(line));
    }

    // An unknown name leaves `ease` as it was.
    static bool TryReadEase(const std::string& name, Ease& ease) {
        for (const auto& [known, value] : EaseNames) {
            if (name != known) continue;
            ease = value;
            return true;
        }
        return false;
    }

    void ReadLookLines(const JsonNode& looks, const std::string& place, SkeletonMovement& movement) {
        for (size_t i = 0; i < looks.Count(); ++i) {
            const std::string& name = looks.Keys()[i];
            const int found = FindPart(name);
            if (found < 0) {
                Fail(place + name + ": the picture has no such part");
                continue;
            }
            const SkeletonData::Part& part = _data->Parts[static_cast<size_t>(found)];
            LookLine line;
            line.Part = static_cast<uint16_t>(found);
            for (const JsonNode& key : looks.Children()[i].Children()) {
                if (!key.IsArray() || key.Count() != 2 || !key.Children()[0].IsNumber()) {
                    Fail(place + name + ": expected keys like [time, \"look\"]");
                    break;
                }
                const std::string& wanted = key.Children()[1].Text();
                // An empty name finds the look at rest, which PartCalled made without a name.
                const auto look = std::ranges::find(part.Looks, wanted, &SkeletonData::Look::Name);
                if (look == part.Looks.end()) {
                    Fail(place + name + ": the picture has no \"" + name + "." + wanted + "\"");
                    break;
                }
                line.Keys.push_back(
                    {Seconds(key.Children()[0].Float()), static_cast<uint16_t>(look - part.Looks.begin())});
            }
            movement.Looks.push_back(std::move(line));
        }
    }

    std::filesystem::path _model;
    // The caller's own list, which must outlive the reader.
    std::vector<std::string>& _problems;
    std::shared_ptr<SkeletonData> _data = std::make_shared<SkeletonData>();
    JsonNode _own;
    glm::vec2 _ground{0};
    float _size = 1, _tempo = 1, _vigour = 1;
};

}  // namespace

std::shared_ptr<const SkeletonData> ReadSkeleton(const std::filesystem::path& model, float density,
                                                 std::vector<std::string>& problems) {
    // The reader lasts only for this call; the data lives on in the returned pointer, which no
    // longer allows changes.
    return SkeletonReader(model, problems).Read(density);
}

std::shared_ptr<const SkeletonData> ReadSkeletonWithoutPicture(const std::filesystem::path& model,
                                                               std::vector<std::string>& problems) {
    // Without a density the picture is never opened, so the result has bones and movements but no
    // parts or atlases.
    return SkeletonReader(model, problems).Read(std::nullopt);
}

}  // namespace Engine

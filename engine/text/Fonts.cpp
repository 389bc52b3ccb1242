/*
 * Finds font files, picks a face for each character and makes pictures of letters. Files are
 * indexed by name once, faces are opened on demand and kept, and each face keeps its finished
 * pictures. HarfBuzz tells which characters a face has, and FreeType supplies outlines or colour
 * bitmaps. Outlines become distance fields on shared texture pages, emoji go to an atlas.
 */
#include "engine/text/Fonts.h"

#include <ft2build.h>
#include <hb-ot.h>
#include <unicode/uchar.h>

#include <filesystem>
#include <glm/common.hpp>

#include "engine/text/DistanceField.h"
#include "engine/text/FontLibrary.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Engine {
namespace {

/// Languages draw some Chinese characters differently; the collection has a face for each.
int ChineseFaceIndex(const std::string& locale) {
    if (locale.starts_with("ko")) return 1;
    if (locale.starts_with("zh")) {
        // Asked before Hant, because "zh-Hant-HK" holds both and must give 4. "zh-TW" gives 3 and
        // a plain "zh" 2.
        if (locale.find("HK") != locale.npos) return 4;
        return locale.find("Hant") != locale.npos || locale.find("TW") != locale.npos ? 3 : 2;
    }
    return 0;
}

// Such code points need no glyph, so a joiner or a selector does not rule a face out.
bool IsInvisible(uint32_t point) {
    return u_hasBinaryProperty(UChar32(point), UCHAR_DEFAULT_IGNORABLE_CODE_POINT) || u_iscntrl(UChar32(point));
}

/// Follows an outline in straight pieces, short enough to look round at the field's resolution.
struct Pen {
    std::vector<OutlineEdge> Edges;
    glm::vec2 At{0};

    // FreeType counts in 64ths of a pixel: 96 becomes 1.5.
    static glm::vec2 Point(const FT_Vector* v) { return glm::vec2(v->x, v->y) / 64.f; }
    void To(glm::vec2 point) {
        // An edge without length has no direction and would divide by zero in DistanceField's
        // search for hidden edges.
        if (point != At) Edges.push_back({At, point});
        At = point;
    }
    template <class Curve>
    void Follow(const Curve& curve) {
        constexpr int pieces = 8;
        // The last step has t = 1, so the next piece starts at the curve's end.
        for (int i = 1; i <= pieces; i++) To(curve(float(i) / pieces));
    }
};

std::vector<OutlineEdge> EdgesOf(FT_Outline& outline) {
    Pen pen;
    FT_Outline_Funcs steps{};
    // Starts a new contour and adds no edge. The zero that each step returns tells FreeType to go
    // on.
    steps.move_to = [](const FT_Vector* to, void* user) {
        static_cast<Pen*>(user)->At = Pen::Point(to);
        return 0;
    };
    steps.line_to = [](const FT_Vector* to, void* user) {
        static_cast<Pen*>(user)->To(Pen::Point(to));
        return 0;
    };
    steps.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* user) {
        auto& own = *static_cast<Pen*>(user);
        // The start is copied, because Follow moves the pen while the curve is still being worked
        // out.
        const glm::vec2 a = own.At, b = Pen::Point(control), c = Pen::Point(to);
        own.Follow([&](float t) { return a * (1 - t) * (1 - t) + b * 2.f * t * (1 - t) + c * t * t; });
        return 0;
    };
    steps.cubic_to = [](const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
        auto& own = *static_cast<Pen*>(user);
        const glm::vec2 a = own.At, b = Pen::Point(first), c = Pen::Point(second), d = Pen::Point(to);
        own.Follow([&](float t) {
            const float s = 1 - t;
            return a * s * s * s + b * 3.f * s * s * t + c * 3.f * s * t * t + d * t * t * t;
        });
        return 0;
    };
    FT_Outline_Decompose(&outline, &steps, &pen);
    return std::move(pen.Edges);
}

}  // namespace

bool FontFace::Has(uint32_t character) const {
    hb_codepoint_t glyph;
    return hb_font_get_nominal_glyph(Font, character, &glyph);
}

Fonts::Library::Library(const std::vector<std::string>& folders) : Buffer(hb_buffer_create()) {
    namespace fs = std::filesystem;
    std::vector<std::string> places = folders;
    // The given folders come first, and emplace keeps the first path for a name, so their files
    // win over the system's. A folder that can't be opened is skipped.
    places.insert(places.end(), {"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts"});
    for (const std::string& place : places) {
        std::error_code failure;
        for (auto entry =
                 fs::recursive_directory_iterator(place, fs::directory_options::skip_permission_denied, failure);
             !failure && entry != fs::end(entry); entry.increment(failure))
            _files.emplace(entry->path().filename().string(), entry->path().string());
    }
    UErrorCode status = U_ZERO_ERROR;
    CharacterBreaks = ubrk_open(UBRK_CHARACTER, "", nullptr, 0, &status);
    LineBreaks = ubrk_open(UBRK_LINE, Locale.c_str(), nullptr, 0, &status);
    FT_Init_FreeType(&_freeType);
}

Fonts::Library::~Library() {
    for (const auto& [key, face] : _faces) {
        // A null face is a remembered failure of Open.
        if (!face) continue;
        // Faces must go before the FreeType library that they belong to.
        if (face->Outlines) FT_Done_Face(face->Outlines);
        hb_font_destroy(face->Font);
    }
    FT_Done_FreeType(_freeType);
    ubrk_close(CharacterBreaks);
    ubrk_close(LineBreaks);
    hb_buffer_destroy(Buffer);
}

FontFace* Fonts::Library::Open(const std::string& file, int index) {
    // The slot is taken before the search, so a missing or unreadable file stays null and is not
    // looked for again.
    auto [slot, isNew] = _faces.try_emplace({file, index});
    if (!isNew) return slot->second.get();
    const auto found = _files.find(file);
    if (found == _files.end()) return nullptr;
    hb_blob_t* blob = hb_blob_create_from_file_or_fail(found->second.c_str());
    if (!blob) return nullptr;
    hb_face_t* data = hb_face_create(blob, unsigned(index));
    // HarfBuzz counts references: the face keeps the blob and the font keeps the face, so only our
    // own hold is let go here.
    hb_blob_destroy(blob);
    auto face = std::make_unique<FontFace>();
    face->Path = found->second;
    face->Index = index;
    face->Font = hb_font_create(data);
    face->UnitsPerEm = float(hb_face_get_upem(data));
    hb_face_destroy(data);
    hb_font_extents_t extents{};
    if (hb_font_get_h_extents(face->Font, &extents)) {
        face->Ascent = float(extents.ascender) / face->UnitsPerEm;
        // HarfBuzz gives the descender as negative below the base line: -250 at 1000 units per em
        // becomes 0.25.
        face->Descent = float(-extents.descender) / face->UnitsPerEm;
        face->LineGap = float(extents.line_gap) / face->UnitsPerEm;
    }
    face->IsEmoji = file.find("Emoji") != file.npos;
    return (slot->second = std::move(face)).get();
}

FontFace* Fonts::Library::OpenWeighted(const std::string& family, bool isBold, const char* ending, int index) {
    // Without a bold file the regular one serves.
    if (isBold)
        if (FontFace* face = Open(family + "-Bold" + ending, index)) return face;
    return Open(family + "-Regular" + ending, index);
}

FontFace* Fonts::Library::Family(const std::string& family, bool isBold) {
    const char* file = family == "Display" ? "CherryBomb-Regular.otf"
                       : family == "Title" ? "Dosis-ExtraBold.otf"
                       : isBold            ? "Manrope-Bold.ttf"
                                           : "Manrope-Medium.ttf";
    if (FontFace* face = Open(file)) return face;
    // When the family's own file is missing, every family but "Body" falls back to bold even if it
    // was not asked for.
    return OpenWeighted("NotoSans", isBold || family != "Body");
}

FontFace* Fonts::Library::FaceFor(const std::vector<uint32_t>& points, UScriptCode script, FontFace* preferred,
                                  bool isBold) {
    // One face must have all the code points, so that a letter and its accents come from the same
    // font.
    const auto covers = [&](const FontFace* face) {
        return face && std::ranges::all_of(points, [&](uint32_t p) { return IsInvisible(p) || face->Has(p); });
    };
    constexpr uint32_t emojiSelector = 0xFE0F;
    // The list must not be empty. Emoji are tried before the preferred face, which might have a
    // plain glyph for the same character.
    if (u_hasBinaryProperty(UChar32(points[0]), UCHAR_EMOJI_PRESENTATION) ||
        std::ranges::find(points, emojiSelector) != points.end())
        if (FontFace* emoji = Open("NotoColorEmoji.ttf"); covers(emoji)) return emoji;
    if (covers(preferred)) return preferred;

    std::string scriptName;
    // File names have no underscores: "Old_Italic" becomes "OldItalic".
    for (const char* c = uscript_getName(script); *c; c++)
        if (*c != '_') scriptName += *c;
    const std::string files[] = {"NotoSans",        "NotoSans" + scriptName, "NotoSerif" + scriptName,
                                 "NotoSansSymbols", "NotoSansSymbols2",      "NotoSansMath",
                                 "NotoMusic"};
    // Chinese, Japanese and Korean share one collection; their marks and full-width forms count as common to all.
    const auto chinese = [&] { return OpenWeighted("NotoSansCJK", isBold, ".ttc", ChineseFaceIndex(Locale)); };
    if (script == USCRIPT_HAN || script == USCRIPT_HIRAGANA || script == USCRIPT_KATAKANA || script == USCRIPT_HANGUL)
        if (FontFace* face = chinese(); covers(face)) return face;
    for (const std::string& file : files)
        if (FontFace* face = OpenWeighted(file, isBold); covers(face)) return face;
    for (FontFace* face : {chinese(), Open("NotoColorEmoji.ttf")})
        if (covers(face)) return face;
    // No face has everything, so the caller gets back what it came with.
    return preferred;
}

const GlyphPicture& Fonts::Library::Picture(FontFace& face, uint32_t glyph) {
    // An empty picture is stored first, so a glyph whose font file fails to open is not tried
    // again. References into the map stay valid while it grows.
    const auto [slot, isNew] = face.Pictures.try_emplace(glyph);
    if (!isNew) return slot->second;
    if (!face.Outlines && FT_New_Face(_freeType, face.Path.c_str(), face.Index, &face.Outlines)) return slot->second;
    return slot->second = face.IsEmoji ? DrawEmoji(face, glyph) : DrawOutline(face, glyph);
}

GlyphPicture Fonts::Library::DrawOutline(FontFace& face, uint32_t glyph) {
    GlyphPicture picture;
    FT_Set_Pixel_Sizes(face.Outlines, 0, FT_UInt(pixelsPerEm));
    // FreeType returns nonzero on failure. Without hinting the shape stays true to its design at
    // other sizes, and without bitmaps there is an outline to follow.
    if (FT_Load_Glyph(face.Outlines, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return picture;
    const std::vector<OutlineEdge> edges = EdgesOf(face.Outlines->glyph->outline);
    if (edges.empty()) return picture;

    // Contours are closed, so each edge's end is another's start and looking at the starts is
    // enough.
    glm::vec2 low = edges[0].From, high = low;
    for (const OutlineEdge& edge : edges) {
        low = glm::min(low, edge.From);
        high = glm::max(high, edge.From);
    }
    // Whole pixels plus room for the field: from 3.4 to 30.2 becomes -5 to 39, a width of 44.
    low = glm::floor(low) - fieldReach;
    high = glm::ceil(high) + fieldReach;
    const Bitmap field = DistanceField(edges, low, int(high.x - low.x), int(high.y - low.y));
    int x = 0, y = 0;
    // The extra pixel keeps neighbours apart when the texture is sampled smoothly. A full page is
    // replaced by a new one, while earlier pictures keep theirs alive through their shared
    // pointers.
    if (!_page || !_room.TryPlace(field.Width() + 1, field.Height() + 1, x, y)) {
        _page = std::make_shared<Texture>(Bitmap(pageSide, pageSide, Bitmap::Format::Distance));
        _room = Shelves(pageSide);
        // Failing even on an empty page means the letter is too large, and it stays without a
        // picture.
        if (!_room.TryPlace(field.Width() + 1, field.Height() + 1, x, y)) return picture;
    }
    _page->Update(field, x, y);
    picture.Source = _page;
    picture.UvTopLeft = glm::vec2(x, y) / float(pageSide);
    picture.UvBottomRight = glm::vec2(x + field.Width(), y + field.Height()) / float(pageSide);
    picture.Area = {low.x / pixelsPerEm, low.y / pixelsPerEm, (high.x - low.x) / pixelsPerEm,
                    (high.y - low.y) / pixelsPerEm};
    return picture;
}

GlyphPicture Fonts::Library::DrawEmoji(FontFace& face, uint32_t glyph) {
    GlyphPicture picture;
    FT_GlyphSlot slot = face.Outlines->glyph;
    if (face.Outlines->num_fixed_sizes == 0 || FT_Select_Size(face.Outlines, 0) ||
        FT_Load_Glyph(face.Outlines, glyph, FT_LOAD_COLOR) || slot->bitmap.pixel_mode != FT_PIXEL_MODE_BGRA)
        return picture;
    // Half the font's own resolution is enough for text, and smooth when drawn small.
    const FT_Bitmap& source = slot->bitmap;
    Bitmap half(int(source.width) / 2, int(source.rows) / 2);
    if (half.IsEmpty()) return picture;
    for (int y = 0; y < half.Height(); y++)
        for (int x = 0; x < half.Width(); x++)
            for (int channel = 0; channel < 4; channel++) {
                // Each target pixel averages a square of 2 by 2 source pixels of 4 bytes, hence
                // the 8 per column. FreeType stores blue first, so channels 0 and 2 change places;
                // adding 2 before dividing by 4 rounds.
                const unsigned char* corner =
                    source.buffer + 2 * y * source.pitch + 8 * x + (channel < 3 ? 2 - channel : 3);
                half.Pixel(x, y)[channel] =
                    uint8_t((corner[0] + corner[4] + corner[source.pitch] + corner[source.pitch + 4] + 2) / 4);
            }
    const float pixels = float(face.Outlines->size->metrics.y_ppem);
    // The picture was halved, so its density is too: 100 pixels per em are stored as 50. The area
    // below still uses the full size, as both sides of its divisions do.
    picture.InColor = _emoji.Add(std::to_string(glyph), half, pixels / 2);
    picture.Area = {float(slot->bitmap_left) / pixels, float(slot->bitmap_top - int(source.rows)) / pixels,
                    float(source.width) / pixels, float(source.rows) / pixels};
    return picture;
}

Fonts::Fonts(const std::vector<std::string>& folders) : _library(std::make_unique<Library>(folders)) {}
Fonts::~Fonts() = default;

void Fonts::SetLanguage(const std::string& locale) {
    UErrorCode status = U_ZERO_ERROR;
    UBreakIterator* breaks = ubrk_open(UBRK_LINE, locale.c_str(), nullptr, 0, &status);
    // The new iterator is opened before the old one is closed, so on failure the previous language
    // stays wholly in use.
    if (U_FAILURE(status)) return;
    ubrk_close(_library->LineBreaks);
    _library->LineBreaks = breaks;
    // FaceFor reads this as well, to choose among the Chinese, Japanese and Korean faces.
    _library->Locale = locale;
}

bool Fonts::IsUsable() const {
    return _library->Family("Body", false) != nullptr;
}

}  // namespace Engine

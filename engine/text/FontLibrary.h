// The inside of `Fonts`: font files, their choice for each character, and pictures of letters.
#pragma once
#include <hb.h>
#include <unicode/ubrk.h>
#include <unicode/uscript.h>

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/drawing/Shelves.h"
#include "engine/drawing/SpriteAtlas.h"
#include "engine/text/Fonts.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace Engine {

/// A letter's picture. Sizes are shares of the type size.
struct GlyphPicture {
    std::shared_ptr<Texture> Source;  // null: the letter has no picture (a space)
    glm::vec2 UvTopLeft{0}, UvBottomRight{0};
    Rect Area;          // from the letter's origin on the base line
    SpriteRef InColor;  // set in place of `Source` for emoji
};

struct FontFace {
    std::string Path;
    int Index = 0;
    hb_font_t* Font = nullptr;  // in font units
    float UnitsPerEm = 1000;
    float Ascent = 1, Descent = 0.25f, LineGap = 0;  // shares of the type size
    bool IsEmoji = false;
    FT_FaceRec_* Outlines = nullptr;  // opened with the first picture
    std::unordered_map<uint32_t, GlyphPicture> Pictures;

    bool Has(uint32_t character) const;
};

struct Fonts::Library {
    static constexpr float pixelsPerEm = 64;  // of the distance fields
    static constexpr float fieldReach = 8;    // pixels around a letter in which its field tells distances

    explicit Library(const std::vector<std::string>& folders);
    ~Library();

    FontFace* Family(const std::string& family, bool isBold);
    /// The best face for a character's code points; never null while any font is there.
    FontFace* FaceFor(const std::vector<uint32_t>& points, UScriptCode script, FontFace* preferred, bool isBold);
    const GlyphPicture& Picture(FontFace& face, uint32_t glyph);

    std::string Locale = "en";
    hb_buffer_t* Buffer;
    UBreakIterator *CharacterBreaks = nullptr, *LineBreaks = nullptr;

private:
    FontFace* Open(const std::string& file, int index = 0);
    FontFace* OpenWeighted(const std::string& family, bool isBold, const char* ending = ".ttf", int index = 0);
    GlyphPicture DrawOutline(FontFace& face, uint32_t glyph);
    GlyphPicture DrawEmoji(FontFace& face, uint32_t glyph);

    std::unordered_map<std::string, std::string> _files;  // by file name
    std::map<std::pair<std::string, int>, std::unique_ptr<FontFace>> _faces;
    FT_LibraryRec_* _freeType = nullptr;
    static constexpr int pageSide = 1024;
    std::shared_ptr<Texture> _page;
    Shelves _room{pageSide};
    SpriteAtlas _emoji;
};

}  // namespace Engine

#include "engine/text/TextLayout.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/unistr.h>
#include <unicode/uscript.h>

#include <cassert>
#include <cmath>
#include <functional>

#include "engine/text/FontLibrary.h"
#include "engine/text/RichText.h"

namespace Engine {
namespace {

constexpr float infinite = std::numeric_limits<float>::infinity();
constexpr float slant = 0.2f;  // of synthetic italics
constexpr char16_t ellipsis = u'…';

struct BidiClose {
    void operator()(UBiDi* bidi) const { ubidi_close(bidi); }
};

/// Characters that one face draws in one size and direction. Positions in the text are UTF-16 units.
struct Run {
    size_t Start, End;
    FontFace* Face;
    float Size;  // before shrinking
    bool IsItalic;
    uint8_t Level;  // of nesting directions; odd: right to left
    UScriptCode Script;
    size_t FirstGlyph = 0, EndGlyph = 0;
};

struct ShapedGlyph {
    uint32_t Glyph;
    size_t Unit;  // where in the text its cluster begins
    float Advance;
    glm::vec2 Offset;
};

struct Line {
    size_t Start, End;  // End leaves out spaces that hang over the edge
    bool IsRightToLeft = false;
    float Width = 0, Ascent = 0, Descent = 0, Height = 0;
    float X = 0, BaseLine = 0;  // from the box's lower-left corner
};

struct PlacedGlyph {
    FontFace* Face;
    uint32_t Glyph;
    float Size;
    bool IsItalic;
    glm::vec2 Origin;
    size_t Character;
    uint16_t Style;
};

/// The room of one character: where its line has it.
struct CharacterBox {
    float Left = 0, Right = 0;
    uint32_t Line = 0;
    bool IsRightToLeft = false;
};

}  // namespace

struct TextLayout::State {
    Fonts::Library& Library;
    std::string Source;
    TextStyle Style;
    glm::vec2 Box{-1, -1};

    // Shaped once for a text and its fonts.
    std::u16string Text;
    std::vector<RichStyle> Styles;
    std::vector<std::string> LinkIds;
    std::vector<uint16_t> StyleOf;        // by unit
    std::vector<size_t> Characters;       // units at which characters begin, and the end
    std::vector<size_t> CharacterOf;      // by unit, and the end
    std::vector<uint8_t> CanBreakBefore;  // by unit, and the end
    std::vector<double> Before;           // width of everything before a unit, in the order of reading
    std::vector<Run> Runs;
    std::vector<ShapedGlyph> Shaped;

    // Arranged anew for each box.
    float Scale = 1;
    bool IsCut = false;  // the last line ends in an ellipsis
    bool HasBrokenWord = false;
    std::vector<Line> Lines;
    std::vector<PlacedGlyph> Placed;
    std::vector<CharacterBox> Boxes;
    glm::vec2 Extent{0};

    explicit State(Fonts::Library& library) : Library(library) {}

    float WidthOf(size_t from, size_t to) const { return float(Before[to] - Before[from]) * Scale; }

    void Shape();
    void ShareJoinedWidths();
    void FindRuns(const std::vector<uint8_t>& levels);
    void ShapeRun(Run& run);
    std::vector<uint8_t> FindLevels() const;

    void Arrange();
    void BreakLines(float maxWidth);
    void MeasureLine(Line& line) const;
    size_t TrimSpaces(size_t start, size_t end) const;
    bool Fits(glm::vec2 box) const;
    void CutToFit(glm::vec2 box);
    float DotsWidth() const;
    void Place();
    void PlaceLine(uint32_t index);
    float PlacePart(const Run& run, size_t from, size_t to, uint32_t lineIndex, float x);
    std::vector<Rect> AreasOf(const std::function<bool(size_t)>& isWanted) const;
};

void TextLayout::State::Shape() {
    RichText rich;
    if (Style.IsRich) {
        rich = RichText::Parse(Source);
    } else {
        rich.Plain = Source;
        rich.Stretches.push_back({0, {}});
    }
    LinkIds = std::move(rich.Links);
    Text.clear();
    Styles.clear();
    StyleOf.clear();
    for (size_t i = 0; i < rich.Stretches.size(); i++) {
        const size_t start = rich.Stretches[i].Start;
        const size_t end = i + 1 < rich.Stretches.size() ? rich.Stretches[i + 1].Start : rich.Plain.size();
        const auto units = icu::UnicodeString::fromUTF8({rich.Plain.data() + start, int32_t(end - start)});
        Text.append(units.getBuffer(), size_t(units.length()));
        StyleOf.resize(Text.size(), uint16_t(Styles.size()));
        Styles.push_back(rich.Stretches[i].Style);
    }

    for (char16_t& unit : Text)
        if (unit < u' ' && unit != u'\n' && unit != u'\r') unit = u' ';

    const auto length = int32_t(Text.size());
    UErrorCode status = U_ZERO_ERROR;
    Characters.assign(1, 0);
    ubrk_setText(Library.CharacterBreaks, Text.data(), length, &status);
    for (int32_t at = ubrk_next(Library.CharacterBreaks); at != UBRK_DONE; at = ubrk_next(Library.CharacterBreaks))
        Characters.push_back(size_t(at));
    CharacterOf.assign(Text.size() + 1, Characters.size() - 1);
    for (size_t i = 0; i + 1 < Characters.size(); i++)
        std::fill(CharacterOf.begin() + long(Characters[i]), CharacterOf.begin() + long(Characters[i + 1]), i);
    CanBreakBefore.assign(Text.size() + 1, 0);
    ubrk_setText(Library.LineBreaks, Text.data(), length, &status);
    for (int32_t at = ubrk_next(Library.LineBreaks); at != UBRK_DONE; at = ubrk_next(Library.LineBreaks))
        CanBreakBefore[size_t(at)] = 1;

    FindRuns(FindLevels());
    Shaped.clear();
    std::vector<float> advances(Text.size());
    for (Run& run : Runs) {
        ShapeRun(run);
        for (size_t i = run.FirstGlyph; i < run.EndGlyph; i++) advances[Shaped[i].Unit] += Shaped[i].Advance;
    }
    Before.assign(Text.size() + 1, 0);
    for (size_t i = 0; i < Text.size(); i++) Before[i + 1] = Before[i] + double(advances[i]);
    ShareJoinedWidths();
}

/// A glyph that joins several characters shares its width among them, so that carets and breaks have their places.
void TextLayout::State::ShareJoinedWidths() {
    std::vector<uint8_t> startsGlyph(Text.size() + 1, 0);
    for (const ShapedGlyph& glyph : Shaped) startsGlyph[glyph.Unit] = 1;
    for (const Run& run : Runs)
        for (size_t from = run.Start, to; from < run.End; from = to) {
            for (to = from + 1; to < run.End && !startsGlyph[to];) to++;
            const size_t first = CharacterOf[from], count = CharacterOf[to - 1] - first + 1;
            if (count < 2) continue;
            const double start = Before[from], width = Before[to] - start;
            for (size_t unit = from + 1; unit < to; unit++)
                Before[unit] = start + width * double(CharacterOf[unit] - first) / double(count);
        }
}

std::vector<uint8_t> TextLayout::State::FindLevels() const {
    std::vector<uint8_t> levels(Text.size(), 0);
    constexpr char16_t firstRightToLeft = 0x590;
    if (std::ranges::none_of(Text, [](char16_t unit) { return unit >= firstRightToLeft; })) return levels;
    const std::unique_ptr<UBiDi, BidiClose> bidi(ubidi_open());
    UErrorCode status = U_ZERO_ERROR;
    ubidi_setPara(bidi.get(), Text.data(), int32_t(Text.size()), UBIDI_DEFAULT_LTR, nullptr, &status);
    const UBiDiLevel* found = ubidi_getLevels(bidi.get(), &status);
    if (U_SUCCESS(status)) levels.assign(found, found + Text.size());
    return levels;
}

void TextLayout::State::FindRuns(const std::vector<uint8_t>& levels) {
    Runs.clear();
    FontFace* regular = Library.Family(Style.Family, Style.IsBold);
    FontFace* bold = Library.Family(Style.Family, true);
    UScriptCode script = USCRIPT_LATIN;
    std::vector<uint32_t> points;
    for (size_t i = 0; i + 1 < Characters.size(); i++) {
        const size_t start = Characters[i], end = Characters[i + 1];
        if (Text[start] == u'\n' || Text[start] == u'\r') continue;
        points.clear();
        for (size_t unit = start; unit < end;) {
            UChar32 point;
            U16_NEXT(Text.data(), unit, end, point);
            points.push_back(uint32_t(point));
        }
        UErrorCode status = U_ZERO_ERROR;
        const UScriptCode own = uscript_getScript(UChar32(points[0]), &status);
        if (own != USCRIPT_COMMON && own != USCRIPT_INHERITED) script = own;

        const RichStyle& look = Styles[StyleOf[start]];
        const bool isBold = Style.IsBold || look.IsBold;
        FontFace* face = Library.FaceFor(points, script, isBold ? bold : regular, isBold);
        if (!face) continue;  // not one font on this machine
        const float size = look.Size == 0 ? Style.Size : look.Size > 0 ? look.Size : -look.Size * Style.Size;
        const Run run{start, end, face, size, Style.IsItalic || look.IsItalic, levels[start], script};
        if (!Runs.empty()) {
            Run& last = Runs.back();
            if (last.End == start && last.Face == face && last.Size == size && last.IsItalic == run.IsItalic &&
                last.Level == run.Level && last.Script == script) {
                last.End = end;
                continue;
            }
        }
        Runs.push_back(run);
    }
}

void TextLayout::State::ShapeRun(Run& run) {
    hb_buffer_t* buffer = Library.Buffer;
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf16(buffer, reinterpret_cast<const uint16_t*>(Text.data()), int(Text.size()), unsigned(run.Start),
                        int(run.End - run.Start));
    hb_buffer_set_direction(buffer, run.Level & 1 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, hb_script_from_string(uscript_getShortName(run.Script), -1));
    hb_buffer_set_language(buffer, hb_language_from_string(Library.Locale.c_str(), -1));
    hb_shape(run.Face->Font, buffer, nullptr, 0);

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
    const float unit = run.Size / run.Face->UnitsPerEm;
    run.FirstGlyph = Shaped.size();
    for (unsigned i = 0; i < count; i++)
        Shaped.push_back({infos[i].codepoint, infos[i].cluster, float(positions[i].x_advance) * unit,
                          glm::vec2(positions[i].x_offset, positions[i].y_offset) * unit});
    run.EndGlyph = Shaped.size();
}

size_t TextLayout::State::TrimSpaces(size_t start, size_t end) const {
    while (end > start && u_isUWhiteSpace(Text[end - 1])) end--;
    return end;
}

void TextLayout::State::MeasureLine(Line& line) const {
    line.Width = WidthOf(line.Start, line.End);
    const auto grow = [&](const FontFace& face, float size) {
        line.Ascent = std::max(line.Ascent, face.Ascent * size * Scale);
        line.Descent = std::max(line.Descent, face.Descent * size * Scale);
        line.Height = std::max(line.Height, (face.Ascent + face.Descent + face.LineGap) * size * Scale);
    };
    line.Ascent = line.Descent = line.Height = 0;
    for (const Run& run : Runs)
        if (run.Start < line.End && line.Start < run.End) grow(*run.Face, run.Size);
    if (line.Height == 0)
        if (const FontFace* face = Library.Family(Style.Family, Style.IsBold)) grow(*face, Style.Size);
    line.Height *= Style.LineSpacing;
}

void TextLayout::State::BreakLines(float maxWidth) {
    Lines.clear();
    HasBrokenWord = false;
    constexpr float rounding = 0.01f;
    size_t start = 0;
    const auto add = [&](size_t end) {
        Line line{start, TrimSpaces(start, end)};
        MeasureLine(line);
        Lines.push_back(line);
        start = end;
    };
    size_t lastBreak = 0;
    for (size_t i = 1; i < Characters.size(); i++) {
        const size_t end = Characters[i], character = Characters[i - 1];
        if (Text[character] == u'\n' || Text[character] == u'\r') {
            add(end);
            lastBreak = start;
            continue;
        }
        if (WidthOf(start, end) > maxWidth + rounding && TrimSpaces(start, end) == end && character > start) {
            const bool isInWord = lastBreak <= start;
            HasBrokenWord |= isInWord;
            add(isInWord ? character : lastBreak);
            // The rest of a long word may itself be too long.
            if (WidthOf(start, end) > maxWidth + rounding && character > start) {
                HasBrokenWord = true;
                add(character);
            }
        }
        if (CanBreakBefore[end]) lastBreak = end;
    }
    add(Text.size());

    // Directions follow each paragraph's first strong letter.
    bool isRightToLeft = false;
    for (Line& line : Lines) {
        const bool startsParagraph = line.Start == 0 || Text[line.Start - 1] == u'\n' || Text[line.Start - 1] == u'\r';
        if (startsParagraph) {
            size_t end = Text.find(u'\n', line.Start);
            if (end == Text.npos) end = Text.size();
            isRightToLeft = ubidi_getBaseDirection(Text.data() + line.Start, int32_t(end - line.Start)) == UBIDI_RTL;
        }
        line.IsRightToLeft = isRightToLeft;
    }
}

bool TextLayout::State::Fits(glm::vec2 box) const {
    constexpr float rounding = 0.5f;
    float height = 0;
    for (const Line& line : Lines) {
        height += line.Height;
        if (line.Width > box.x + rounding) return false;
    }
    return height <= box.y + rounding;
}

float TextLayout::State::DotsWidth() const {
    const FontFace* face = Library.Family(Style.Family, Style.IsBold);
    hb_codepoint_t glyph = 0;
    if (!face || !hb_font_get_nominal_glyph(face->Font, ellipsis, &glyph)) return 0;
    return float(hb_font_get_glyph_h_advance(face->Font, glyph)) / face->UnitsPerEm * Style.Size * Scale;
}

void TextLayout::State::CutToFit(glm::vec2 box) {
    size_t kept = 0;
    for (float height = 0; kept < Lines.size(); kept++) {
        height += Lines[kept].Height;
        if (kept > 0 && height > box.y + 0.5f) break;
    }
    const bool hasMore = kept < Lines.size();
    Lines.resize(kept);
    for (size_t i = 0; i < kept; i++) {
        Line& line = Lines[i];
        const bool isLast = i + 1 == kept;
        if (line.Width <= box.x + 0.5f && !(isLast && hasMore)) continue;
        // Only one place can carry the dots; what follows it is gone.
        Lines.resize(i + 1);
        IsCut = true;
        const float dots = DotsWidth();
        size_t character = CharacterOf[line.End];
        while (character > CharacterOf[line.Start] && WidthOf(line.Start, Characters[character]) + dots > box.x)
            character--;
        line.End = TrimSpaces(line.Start, Characters[character]);
        line.Width = WidthOf(line.Start, line.End) + dots;
        return;
    }
}

void TextLayout::State::Arrange() {
    IsCut = false;
    const float maxWidth = Style.Wrap ? Box.x : infinite;
    const auto tryScale = [&](float scale) {
        Scale = scale;
        BreakLines(maxWidth);
        return Fits(Box) && !HasBrokenWord;
    };
    if (!tryScale(1) && Style.Overflow == TextOverflow::Shrink) {
        float low = std::min(1.f, Style.MinSize / Style.Size), high = 1;
        if (tryScale(low)) {
            for (int step = 0; step < 7; step++) {
                const float middle = (low + high) / 2;
                (tryScale(middle) ? low : high) = middle;
            }
            tryScale(low);
        }
    }
    if (Style.Overflow != TextOverflow::Visible && !Fits(Box)) CutToFit(Box);
    Place();
}

void TextLayout::State::Place() {
    Placed.clear();
    Boxes.assign(Characters.size(), {});
    Extent = {0, 0};
    for (const Line& line : Lines) Extent = {std::max(Extent.x, line.Width), Extent.y + line.Height};
    const glm::vec2 box{std::isinf(Box.x) ? Extent.x : Box.x, std::isinf(Box.y) ? Extent.y : Box.y};
    float top = box.y;
    if (Style.Vertical == VerticalAlign::Middle) top = (box.y + Extent.y) / 2;
    if (Style.Vertical == VerticalAlign::Bottom) top = Extent.y;
    for (uint32_t i = 0; i < Lines.size(); i++) {
        Line& line = Lines[i];
        // Extra spacing goes half above, half below.
        line.BaseLine = top - (line.Height - line.Ascent - line.Descent) / 2 - line.Ascent;
        top -= line.Height;
        const bool isRight = Style.Horizontal == HorizontalAlign::Right ||
                             (Style.Horizontal == HorizontalAlign::Start && line.IsRightToLeft);
        const float free = box.x - line.Width;
        line.X = Style.Horizontal == HorizontalAlign::Center ? free / 2 : isRight ? free : 0;
        PlaceLine(i);
    }
}

void TextLayout::State::PlaceLine(uint32_t index) {
    const Line& line = Lines[index];
    const bool hasDots = IsCut && index + 1 == Lines.size();
    const float dots = hasDots ? DotsWidth() : 0;

    struct Part {
        const Run* Source;
        size_t From, To;
    };
    std::vector<Part> parts;
    std::vector<UBiDiLevel> levels;
    for (const Run& run : Runs)
        if (run.Start < line.End && line.Start < run.End) {
            parts.push_back({&run, std::max(run.Start, line.Start), std::min(run.End, line.End)});
            levels.push_back(run.Level);
        }
    std::vector<int32_t> order(parts.size());
    ubidi_reorderVisual(levels.data(), int32_t(levels.size()), order.data());
    float x = line.X + (line.IsRightToLeft ? dots : 0);
    for (const int32_t i : order)
        x = PlacePart(*parts[size_t(i)].Source, parts[size_t(i)].From, parts[size_t(i)].To, index, x);

    if (hasDots)
        if (FontFace* face = Library.Family(Style.Family, Style.IsBold)) {
            hb_codepoint_t glyph = 0;
            hb_font_get_nominal_glyph(face->Font, ellipsis, &glyph);
            const uint16_t style = line.End > 0 ? StyleOf[line.End - 1] : 0;
            Placed.push_back({face,
                              glyph,
                              Style.Size * Scale,
                              Style.IsItalic,
                              {line.IsRightToLeft ? line.X : x, line.BaseLine},
                              CharacterOf[line.End],
                              style});
        }
    // Characters without room of their own (line ends, hanging spaces, what the ellipsis stands for) sit at the end.
    const float end = line.IsRightToLeft ? line.X : line.X + line.Width;
    const size_t next = index + 1 < Lines.size() ? CharacterOf[Lines[index + 1].Start] : Boxes.size();
    for (size_t c = CharacterOf[line.End]; c < next; c++) Boxes[c] = {end, end, index, line.IsRightToLeft};
}

float TextLayout::State::PlacePart(const Run& run, size_t from, size_t to, uint32_t lineIndex, float x) {
    const bool isRightToLeft = run.Level & 1;
    for (size_t c = CharacterOf[from]; c < CharacterOf[to]; c++) {
        const size_t start = std::max(Characters[c], from), end = std::min(Characters[c + 1], to);
        const float left = x + (isRightToLeft ? WidthOf(end, to) : WidthOf(from, start));
        Boxes[c] = {left, left + WidthOf(start, end), lineIndex, isRightToLeft};
    }
    float pen = x;
    for (size_t i = run.FirstGlyph; i < run.EndGlyph; i++) {
        const ShapedGlyph& glyph = Shaped[i];
        if (glyph.Unit < from || glyph.Unit >= to) continue;
        Placed.push_back({run.Face, glyph.Glyph, run.Size * Scale, run.IsItalic,
                          glm::vec2(pen, Lines[lineIndex].BaseLine) + glyph.Offset * Scale, CharacterOf[glyph.Unit],
                          StyleOf[glyph.Unit]});
        pen += glyph.Advance * Scale;
    }
    return x + WidthOf(from, to);
}

/// The rooms of all wanted characters; neighbours join.
std::vector<Rect> TextLayout::State::AreasOf(const std::function<bool(size_t)>& isWanted) const {
    std::vector<Rect> areas;
    uint32_t lastLine = 0;
    constexpr float touching = 0.1f;
    for (size_t c = 0; c + 1 < Boxes.size(); c++) {
        const CharacterBox& box = Boxes[c];
        if (!isWanted(c) || box.Right <= box.Left) continue;
        const Line& line = Lines[box.Line];
        const Rect area{box.Left, line.BaseLine - line.Descent, box.Right - box.Left, line.Ascent + line.Descent};
        if (!areas.empty() && lastLine == box.Line) {
            Rect& last = areas.back();
            if (std::abs(last.Right() - area.X) < touching || std::abs(area.Right() - last.X) < touching) {
                const float left = std::min(last.X, area.X);
                last.Width = std::max(last.Right(), area.Right()) - left;
                last.X = left;
                continue;
            }
        }
        areas.push_back(area);
        lastLine = box.Line;
    }
    return areas;
}

TextLayout::TextLayout(const Fonts& fonts) : _state(std::make_unique<State>(fonts.Internals())) {}
TextLayout::~TextLayout() = default;
TextLayout::TextLayout(TextLayout&&) noexcept = default;
TextLayout& TextLayout::operator=(TextLayout&&) noexcept = default;

void TextLayout::Set(std::string_view text, const TextStyle& style, glm::vec2 boxSize) {
    State& state = *_state;
    const bool isNew = state.Characters.empty();
    const TextStyle& old = state.Style;
    const bool mustShape = isNew || text != state.Source || style.Family != old.Family || style.Size != old.Size ||
                           style.IsBold != old.IsBold || style.IsItalic != old.IsItalic || style.IsRich != old.IsRich;
    if (!mustShape && style == old && boxSize == state.Box) return;
    if (mustShape) state.Source = text;
    state.Style = style;
    state.Box = boxSize;
    if (mustShape) state.Shape();
    state.Arrange();
}

void TextLayout::Draw(DrawList& list, const Placement& placement, glm::vec2 boxCorner, const TextPaint& paint) const {
    if (paint.Fill.A <= 0) return;
    const auto pass = [&](glm::vec2 shift, const Color* color, float grow, float soften) {
        for (const PlacedGlyph& glyph : _state->Placed) {
            if (glyph.Character >= paint.VisibleCharacters) continue;
            const GlyphPicture& picture = _state->Library.Picture(*glyph.Face, glyph.Glyph);
            if (!picture.Source && !picture.InColor) continue;

            const RichStyle& style = _state->Styles[glyph.Style];
            Color tint = color ? *color : style.Tint ? *style.Tint : style.Link >= 0 ? paint.Link : paint.Fill;
            if (color || style.Tint || style.Link >= 0) tint.A *= paint.Fill.A;

            const glm::vec2 origin = boxCorner + glyph.Origin + shift;
            Placement place = placement;
            Rect area{picture.Area.X * glyph.Size, picture.Area.Y * glyph.Size, picture.Area.Width * glyph.Size,
                      picture.Area.Height * glyph.Size};
            if (glyph.IsItalic && !picture.InColor) {
                place.Origin = placement.Apply(origin);
                place.Up += placement.Right * slant;
            } else {
                area.X += origin.x;
                area.Y += origin.y;
            }
            const float fieldPixels = Fonts::Library::pixelsPerEm / glyph.Size;  // for one canvas unit
            // Beyond its reach the field says nothing, and the letter's whole picture would show as a box.
            const float blur = std::min(soften * fieldPixels, Fonts::Library::fieldReach / 2);
            const float edge = std::min(grow * fieldPixels, Fonts::Library::fieldReach - 1.25f - blur / 2);
            if (picture.Source)
                list.Glyph(place, area, *picture.Source, picture.UvTopLeft, picture.UvBottomRight,
                           {tint, paint.Shading}, edge, blur);
            else if (!color)
                list.Image(place, area, *picture.InColor, {Color(1, 1, 1, paint.Fill.A), paint.Shading});
        }
    };
    if (paint.Shadow.A > 0)
        pass(paint.ShadowOffset, &paint.Shadow, paint.OutlineWidth, std::abs(paint.ShadowOffset.y) / 2);
    if (paint.Outline.A > 0 && paint.OutlineWidth > 0) pass({0, 0}, &paint.Outline, paint.OutlineWidth, 0);
    pass({0, 0}, nullptr, 0, 0);
}

size_t TextLayout::CharacterCount() const {
    return _state->Characters.empty() ? 0 : _state->Characters.size() - 1;
}
size_t TextLayout::LineCount() const {
    return _state->Lines.size();
}
glm::vec2 TextLayout::TextSize() const {
    return _state->Extent;
}
bool TextLayout::IsCut() const {
    return _state->IsCut;
}
float TextLayout::UsedSize() const {
    return _state->Style.Size * _state->Scale;
}

const std::string* TextLayout::LinkAt(glm::vec2 point) const {
    const State& state = *_state;
    for (size_t c = 0; c + 1 < state.Boxes.size(); c++) {
        const int link = state.Styles[state.StyleOf[state.Characters[c]]].Link;
        const CharacterBox& box = state.Boxes[c];
        const Line& line = state.Lines[box.Line];
        if (link >= 0 && point.x >= box.Left && point.x < box.Right && point.y >= line.BaseLine - line.Descent &&
            point.y < line.BaseLine + line.Ascent)
            return &state.LinkIds[size_t(link)];
    }
    return nullptr;
}

std::vector<TextLayout::Link> TextLayout::Links() const {
    const State& state = *_state;
    std::vector<Link> links;
    for (size_t i = 0; i < state.LinkIds.size(); i++)
        links.push_back({state.LinkIds[i], state.AreasOf([&](size_t c) {
                             return state.Styles[state.StyleOf[state.Characters[c]]].Link == int(i);
                         })});
    return links;
}

Rect TextLayout::CaretAt(size_t index) const {
    const State& state = *_state;
    if (state.Boxes.empty()) return {};
    const CharacterBox& box = state.Boxes[std::min(index, state.Boxes.size() - 1)];
    const Line& line = state.Lines[box.Line];
    return {box.IsRightToLeft ? box.Right : box.Left, line.BaseLine - line.Descent, 0, line.Ascent + line.Descent};
}

size_t TextLayout::CharacterAt(glm::vec2 point) const {
    const State& state = *_state;
    // The line first: the nearest by height; then the nearest caret on it.
    uint32_t nearestLine = 0;
    for (uint32_t i = 0; i < state.Lines.size(); i++)
        if (point.y < state.Lines[i].BaseLine + state.Lines[i].Ascent) nearestLine = i;
    size_t nearest = 0;
    float distance = infinite;
    for (size_t c = 0; c < state.Boxes.size(); c++) {
        if (state.Boxes[c].Line != nearestLine) continue;
        const float away = std::abs(CaretAt(c).X - point.x);
        if (away < distance) {
            distance = away;
            nearest = c;
        }
    }
    return nearest;
}

std::vector<Rect> TextLayout::Selection(size_t from, size_t to) const {
    return _state->AreasOf([&](size_t c) { return c >= from && c < to; });
}

}  // namespace Engine

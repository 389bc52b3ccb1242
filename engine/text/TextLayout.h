#pragma once
#include <cstddef>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/drawing/DrawList.h"
#include "engine/drawing/Look.h"
#include "engine/text/Fonts.h"

namespace Engine {

enum class HorizontalAlign : uint8_t { Start, Left, Center, Right };  // Start: by the text's own direction
enum class VerticalAlign : uint8_t { Top, Middle, Bottom };
enum class TextOverflow : uint8_t {
    Visible,   // may leave its box
    Ellipsis,  // ends in "…" where the box is full
    Shrink,    // gets smaller, down to `MinSize`, until it fits ("best fit"); then ends in "…"
};

struct TextStyle {
    std::string Family = "Body";
    float Size = TypeScale::Body;  // canvas units
    float MinSize = 14;
    bool IsBold = false;
    bool IsItalic = false;
    bool IsRich = true;  // false: tags are shown as they stand (names that players chose)
    bool Wrap = true;
    HorizontalAlign Horizontal = HorizontalAlign::Start;
    VerticalAlign Vertical = VerticalAlign::Top;
    TextOverflow Overflow = TextOverflow::Visible;
    float LineSpacing = 1;  // times the font's own
    bool operator==(const TextStyle&) const = default;
};

/// What can change every frame without a new layout.
struct TextPaint {
    Color Fill = Palette::Text;  // alpha also fades coloured parts of the text
    Color Link = Palette::Link;  // links without a colour of their own
    Color Outline{0, 0, 0, 0};
    float OutlineWidth = 0;  // canvas units at the text's size
    Color Shadow{0, 0, 0, 0};
    glm::vec2 ShadowOffset{0, -3};
    const Material* Shading = nullptr;
    /// Typing effect: how many characters show. The layout stays that of the whole text.
    size_t VisibleCharacters = std::numeric_limits<size_t>::max();
};

/// A text set into lines. Tags: <color=#RRGGBB>, <size=N%>, <size=N>, <b>, <i>, <link="id">, nested as wanted, each
/// with its closing tag. Anything else between angle brackets is text. All positions are measured from the lower-left
/// corner of the box; characters are counted as a reader does, without tags.
class TextLayout {
public:
    explicit TextLayout(const Fonts& fonts);
    ~TextLayout();
    TextLayout(TextLayout&&) noexcept;
    TextLayout& operator=(TextLayout&&) noexcept;

    /// Lays out anew only what changed; calling it every frame with the same values costs a comparison.
    void Set(std::string_view text, const TextStyle& style, glm::vec2 boxSize);

    void Draw(DrawList& list, const Placement& placement, glm::vec2 boxCorner, const TextPaint& paint = {}) const;

    size_t CharacterCount() const;
    size_t LineCount() const;
    glm::vec2 TextSize() const;  // of what is shown
    bool IsCut() const;          // an ellipsis stands for the rest
    float UsedSize() const;      // type size after shrinking

    /// Id of the link at a point; null when there is none.
    const std::string* LinkAt(glm::vec2 point) const;
    struct Link {
        std::string Id;
        std::vector<Rect> Areas;  // one for each unbroken stretch
    };
    std::vector<Link> Links() const;

    /// The caret stands before character `index`; the count puts it at the end. An upright line of no width.
    Rect CaretAt(size_t index) const;
    /// The caret position nearest to a point.
    size_t CharacterAt(glm::vec2 point) const;
    /// What to mark for the characters [from, to): one rectangle for each unbroken stretch.
    std::vector<Rect> Selection(size_t from, size_t to) const;

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace Engine

/*
 * Keeps a text's laid-out lines in step with its content and its box, and measures and draws them.
 * The setters and OnCreate go through TextChanged, which forgets the measured sizes and asks for a
 * new layout. LayoutInput then measures in boxes without limits, while Lines lays out for the
 * owner's real box. Both use the one _layout, so code that reads it must first call LayOut with
 * the box it means.
 */
#include "engine/ui/Text.h"

#include <limits>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr float Endless = std::numeric_limits<float>::infinity();

}  // namespace

Text::Text() {
    _color = Palette::Text;
    _raycastTarget = false;
}

void Text::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    TextChanged();
}

void Text::SetFontSize(float size) {
    if (size == _fontSize) return;
    _fontSize = size;
    TextChanged();
}

void Text::SetRichText(bool isRich) {
    if (isRich == _richText) return;
    _richText = isRich;
    TextChanged();
}

// A negative width stands for "not measured", and no real width equals the -1 in _wantedHeight.x,
// so both axes are measured again. Links count only in rich text, as plain text shows the tag as
// letters.
void Text::TextChanged() {
    _isStale = true;
    _wantedWidth = _wantedHeight.x = -1;
    _hasLinks = _richText && _text.find("<link") != std::string::npos;
    MarkForLayout(Owner());
}

// Does nothing while both text and box are the same. Measuring leaves another box behind, so the
// next call to Lines lays out again. The fonts come from the world's Ui, which must be installed
// by then.
void Text::LayOut(glm::vec2 box) {
    if (!_isStale && box == _box) return;
    if (!_layout) _layout.emplace(GetWorld().Ui->GetFonts());
    _layout->Set(_text,
                 {.Family = _font,
                  .Size = _fontSize,
                  .MinSize = _minFontSize,
                  .IsBold = _bold,
                  .IsItalic = _italic,
                  .IsRich = _richText,
                  .Wrap = _wrap,
                  .Horizontal = _horizontal,
                  .Vertical = _vertical,
                  .Overflow = _overflow,
                  .LineSpacing = _lineSpacing},
                 box);
    _box = box;
    _isStale = false;
}

TextLayout& Text::Lines() {
    LayOut(Owner().Size());
    return *_layout;
}

size_t Text::CharacterCount() {
    return Lines().CharacterCount();
}

const std::string* Text::LinkAt(glm::vec2 local) {
    // The layout counts from the lower-left corner: in a rectangle from x = -50, a local x of -40
    // becomes 10.
    return _hasLinks ? Lines().LinkAt(local - Owner().LocalRect().Min()) : nullptr;
}

LayoutSizes Text::LayoutInput(Axis axis) {
    // Room for fractions: a box of exactly the text's width must not break its last word.
    constexpr float spare = 0.5f;
    if (axis == Axis::Horizontal) {
        if (_wantedWidth < 0) {
            LayOut({Endless, Endless});
            _wantedWidth = _layout->TextSize().x + spare;
        }
        return {.Preferred = _wantedWidth};
    }
    // The height depends on the width the owner has now, so the width must be settled before the
    // vertical axis is asked for. The result is kept for that one width.
    const float width = Owner().Size().x;
    if (_wantedHeight.x != width) {
        LayOut({width, Endless});
        _wantedHeight = {width, _layout->TextSize().y};
    }
    return {.Preferred = _wantedHeight.y};
}

void Text::Draw(DrawList& list, const Placement& placement, float alpha) {
    if (_text.empty()) return;
    const Color fill = ShownColor(alpha);
    const auto faded = [&fill](Color color) { return color.WithAlpha(color.A * fill.A); };
    Lines().Draw(list, placement, Owner().LocalRect().Min(),
                 {.Fill = fill,
                  .Outline = faded(_outlineColor),
                  .OutlineWidth = _outlineWidth,
                  .Shadow = faded(_shadowColor),
                  .ShadowOffset = _shadowOffset,
                  .Shading = _material.get(),
                  .VisibleCharacters = _maxVisibleCharacters});
}

}  // namespace Engine

/*
 * Lays text out at a fixed size and scales the result into the world. A new text only marks the
 * layout as stale; GetBounds and Draw both go through Lines, which lays it out again when needed.
 */
#include "engine/stage/WorldText.h"

#include <limits>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {

/// Letters are laid out in this size and scaled into the world.
static constexpr float LayoutSize = 64;

void WorldText::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    _isStale = true;
}

TextLayout& WorldText::Lines() const {
    if (!_layout) _layout.emplace(GetWorld().Ui->GetFonts());
    if (_isStale) {
        constexpr float endless = std::numeric_limits<float>::infinity();
        TextStyle look{.Family = _font, .Size = LayoutSize, .IsBold = _bold, .Wrap = false};
        look.Horizontal = HorizontalAlign::Center;
        // The first pass only measures: without an end to the box there is no middle to centre on.
        _layout->Set(_text, look, {endless, endless});
        // Once more in a box of its own size, in which lines can be centred.
        _layout->Set(_text, look, _layout->TextSize() + 1.0f);
        _isStale = false;
    }
    return *_layout;
}

Bounds WorldText::GetBounds() const {
    // At a font size of 2 the scale is 2 / 64, so a layout 320 wide covers 10 world units.
    const glm::vec2 size = Lines().TextSize() * _fontSize / LayoutSize;
    return Bounds::Of(Owner().LocalToWorld(), {-size.x / 2, -size.y / 2, size.x, size.y});
}

void WorldText::Draw(DrawList& list, const Camera&) {
    if (_text.empty() || _color.A <= 0) return;
    TextLayout& lines = Lines();
    Placement placement(Owner().LocalToWorld());
    placement.Right *= _fontSize / LayoutSize;
    placement.Up *= _fontSize / LayoutSize;
    // Outline and shadow fade with the text: an outline alpha of 0.5 under a text alpha of 0.5
    // gives 0.25.
    const auto faded = [this](Color color) { return color.WithAlpha(color.A * _color.A); };
    const Paint paint = OwnPaint();
    lines.Draw(list, placement, -lines.TextSize() / 2.0f,
               {.Fill = _color,
                .Outline = faded(_outlineColor),
                .OutlineWidth = _outlineWidth,
                .Shadow = faded(_shadowColor),
                .Shading = paint.Shading});
}

}  // namespace Engine

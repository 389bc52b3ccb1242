#include "engine/ui/Image.h"

#include <algorithm>

namespace Engine {
namespace {

/// The largest rectangle of the sprite's shape in the middle of another.
Rect Inscribed(const Rect& rect, glm::vec2 size) {
    const float scale = std::min(rect.Width / size.x, rect.Height / size.y);
    const glm::vec2 fitted = size * scale, low = rect.Center() - fitted * 0.5f;
    return {low.x, low.y, fitted.x, fitted.y};
}

}  // namespace

void Image::SetNativeSize() {
    if (_sprite) Owner().SetSize(_sprite->Size);
}

void Image::Draw(DrawList& list, const Placement& placement, float alpha) {
    const Rect rect = Owner().LocalRect();
    const Paint paint(ShownColor(alpha), _material.get());
    if (!_sprite) {
        list.Plain(placement, rect, paint);
        return;
    }
    list.Image(placement, _preserveAspect ? Inscribed(rect, _sprite->Size) : rect, *_sprite, paint,
               {.Kind = _type,
                .Fill = _fillMethod,
                .FillAmount = _fillAmount,
                .FillReversed = _fillReversed,
                .PixelsPerUnitMultiplier = _pixelsPerUnitMultiplier});
}

}  // namespace Engine

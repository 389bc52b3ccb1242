/*
 * Works out the sprite's rectangle around its pivot and draws it plain, as an image or sliced.
 */
#include "engine/stage/SpriteRenderer.h"

namespace Engine {

// A missing side follows the sprite's proportions: height 2 for a 200 by 100 sprite gives width 4.
// With both missing, the width is the sprite's own times PictureScale.
Rect SpriteRenderer::Area() const {
    glm::vec2 size = _size;
    if (_sprite && size.x <= 0)
        size.x = size.y > 0 ? size.y * _sprite->Size.x / _sprite->Size.y : _sprite->Size.x * PictureScale;
    if (_sprite && size.y <= 0) size.y = size.x * _sprite->Size.y / _sprite->Size.x;
    return {-_pivot.x * size.x, -_pivot.y * size.y, size.x, size.y};
}

Bounds SpriteRenderer::GetBounds() const {
    return Bounds::Of(Owner().LocalToWorld(), Area());
}

void SpriteRenderer::Draw(DrawList& list, const Camera&) {
    Placement placement(Owner().LocalToWorld());
    // Mirrors about the pivot, as the area is measured from there.
    if (_flipX) placement.Right = -placement.Right;
    if (!_sprite) {
        list.Plain(placement, Area(), OwnPaint());
        return;
    }
    if (!_slices) {
        list.Image(placement, Area(), *_sprite, OwnPaint());
        return;
    }
    // The edges of a sprite are measured in its own units.
    Rect area = Area();
    // Dividing the area and scaling the axes cancel out, so the size in the world stays the same.
    area = {area.X / PictureScale, area.Y / PictureScale, area.Width / PictureScale, area.Height / PictureScale};
    placement.Right *= PictureScale;
    placement.Up *= PictureScale;
    list.Image(placement, area, *_sprite, OwnPaint(), {.Kind = ImageKind::Sliced});
}

}  // namespace Engine

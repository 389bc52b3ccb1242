#pragma once
#include "engine/drawing/Sprite.h"
#include "engine/stage/WorldRenderer.h"

namespace Engine {

/// A sprite that stands in the world; its pivot lies on the object.
class SpriteRenderer final : public WorldRenderer {
    ENGINE_CLASS(SpriteRenderer, WorldRenderer) {
        FIELD(_sprite);
        FIELD(_pivot);
        FIELD(_size);
        FIELD(_slices);
        FIELD(_flipX);
    }

public:
    const SpriteRef& GetSprite() const { return _sprite; }
    void SetSprite(SpriteRef sprite) { _sprite = std::move(sprite); }

    Bounds GetBounds() const override;
    void Draw(DrawList& list, const Camera& view) override;

private:
    /// In its own space.
    Rect Area() const;

    SpriteRef _sprite;
    glm::vec2 _pivot{0.5f, 0.5f};
    glm::vec2 _size{0, 0};  // world units; 0: that of the sprite
    bool _slices = false;   // keeps the edges of the sprite when it is stretched
    bool _flipX = false;
};

}  // namespace Engine

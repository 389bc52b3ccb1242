#pragma once
#include <memory>
#include <string>

#include "engine/drawing/Geometry.h"
#include "engine/drawing/Texture.h"

namespace Engine {

/// Widths of the four edges that nine-slice drawing does not stretch, in sprite units.
struct Border {
    float Left = 0, Bottom = 0, Right = 0, Top = 0;
    bool operator==(const Border&) const = default;
};

/// A named piece of a texture.
struct Sprite {
    std::string Name;
    std::shared_ptr<Texture> Source;
    /// Texture coordinates 0..1; row 0 of the texture is v = 0, so the sprite's lower edge has the larger v.
    glm::vec2 UvTopLeft{0, 0}, UvBottomRight{1, 1};
    /// Natural size in canvas units, whatever the density of the pixels behind it.
    glm::vec2 Size{0, 0};
    Border Edges;
    /// 0..1 from the lower-left corner; where a sprite in the world sits on its object.
    glm::vec2 Pivot{0.5f, 0.5f};

    /// The whole texture as one sprite.
    static std::shared_ptr<const Sprite> FromTexture(std::string name, std::shared_ptr<Texture> texture,
                                                     float pixelsPerUnit = 1);
};

using SpriteRef = std::shared_ptr<const Sprite>;

}  // namespace Engine

#pragma once
#include <span>

#include <glm/vec2.hpp>
#include "engine/drawing/Bitmap.h"

namespace Engine {

/// A straight piece of a shape's outline, in pixels, y up.
struct OutlineEdge {
    glm::vec2 From, To;
};

/// The signed distance of every pixel's centre from the outline, in sixteenths of a pixel around 128: enough to draw
/// the shape sharply at any size. Pixel (0, 0) is the top-left one; `corner` is the picture's lower-left corner in the
/// outline's coordinates.
Bitmap DistanceField(std::span<const OutlineEdge> outline, glm::vec2 corner, int width, int height);

}  // namespace Engine

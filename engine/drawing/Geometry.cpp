/*
 * Intersects rectangles and maps between an element's own axes and the surrounding plane: an angle
 * and scale become two axis vectors, corners pass through them to give bounds, and inverting them
 * brings a point back.
 */
#include "engine/drawing/Geometry.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>

namespace Engine {

Rect Rect::Intersect(const Rect& other) const {
    const float x = std::max(X, other.X), y = std::max(Y, other.Y);
    // Clamping at 0 keeps rectangles that do not meet from getting negative sizes: spans 0..4 and
    // 6..9 give x = 6 and width max(0, 4 - 6) = 0.
    return {x, y, std::max(0.f, std::min(Right(), other.Right()) - x), std::max(0.f, std::min(Top(), other.Top()) - y)};
}

Placement::Placement(glm::vec2 position, float rotation, glm::vec2 scale) {
    const float angle = glm::radians(rotation), c = std::cos(angle), s = std::sin(angle);
    Right = {c * scale.x, s * scale.x, 0};
    Up = {-s * scale.y, c * scale.y, 0};
    Origin = {position, 0};
}

bool Placement::TryInvert(glm::vec2 point, glm::vec2& local) const {
    // The determinant of both axes in x and y. It is 0 when they are parallel or one has no length
    // there, and `local` then stays untouched.
    const float area = Right.x * Up.y - Right.y * Up.x;
    if (area == 0 || !std::isfinite(area)) return false;
    const glm::vec2 offset = point - glm::vec2(Origin);
    local = {(offset.x * Up.y - offset.y * Up.x) / area, (offset.y * Right.x - offset.x * Right.y) / area};
    return true;
}

Rect BoundsOf(const Placement& placement, const Rect& rect) {
    glm::vec2 low(placement.Apply(rect.Min())), high = low;
    for (const glm::vec2 corner : {glm::vec2(rect.Right(), rect.Y), rect.Max(), glm::vec2(rect.X, rect.Top())}) {
        const glm::vec2 placed(placement.Apply(corner));
        low = {std::min(low.x, placed.x), std::min(low.y, placed.y)};
        high = {std::max(high.x, placed.x), std::max(high.y, placed.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

}  // namespace Engine

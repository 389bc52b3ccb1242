#pragma once
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace Engine {

/// Axis-aligned rectangle. The origin is the lower-left corner and y points up, on the screen as in the world.
struct Rect {
    float X = 0, Y = 0, Width = 0, Height = 0;

    float Right() const { return X + Width; }
    float Top() const { return Y + Height; }
    glm::vec2 Min() const { return {X, Y}; }
    glm::vec2 Max() const { return {X + Width, Y + Height}; }
    glm::vec2 Size() const { return {Width, Height}; }
    glm::vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
    bool IsEmpty() const { return Width <= 0 || Height <= 0; }
    bool Contains(glm::vec2 point) const {
        return point.x >= X && point.x < Right() && point.y >= Y && point.y < Top();
    }
    bool Overlaps(const Rect& other) const {
        return X < other.Right() && other.X < Right() && Y < other.Top() && other.Y < Top();
    }
    /// The part that both cover; empty when they do not meet.
    Rect Intersect(const Rect& other) const;
    bool operator==(const Rect&) const = default;
};

/// Where a flat element lies in space: the images of its x axis, its y axis and its origin. Enough for every quad,
/// cheaper than a matrix, and free to mirror or to turn about any axis.
struct Placement {
    glm::vec3 Right{1, 0, 0};
    glm::vec3 Up{0, 1, 0};
    glm::vec3 Origin{0, 0, 0};

    Placement() = default;
    explicit Placement(const glm::mat4& matrix) : Right(matrix[0]), Up(matrix[1]), Origin(matrix[3]) {}
    /// Rotation in degrees, counter-clockwise.
    explicit Placement(glm::vec2 position, float rotation = 0, glm::vec2 scale = {1, 1});

    glm::vec3 Apply(glm::vec2 local) const { return Origin + Right * local.x + Up * local.y; }
    /// The local point under a point of the surrounding plane, seen along z. False when the element stands edge-on.
    bool TryInvert(glm::vec2 point, glm::vec2& local) const;
    bool operator==(const Placement&) const = default;
};

/// The smallest upright rectangle around a placed one.
Rect BoundsOf(const Placement& placement, const Rect& rect);

}  // namespace Engine

#pragma once
#include "engine/drawing/Geometry.h"

namespace Engine {

/// A view of the world. Looks along its own -z; angles in degrees, vertical field of view.
struct Camera {
    glm::mat4 Place{1};  // camera to world
    bool IsOrthographic = false;
    float FieldOfView = 60;
    /// On a target narrower than this, width / height, the view shows as much from side to side as on one that has it,
    /// and more above.
    float LeastAspect = 0;
    float OrthographicHeight = 10;  // world units from the lower to the upper edge
    float Near = 0.3f, Far = 1000;
    Rect Viewport{0, 0, 1, 1};  // part of the target, 0..1

    glm::vec3 Position() const { return Place[3]; }
    glm::vec3 Forward() const { return -glm::vec3(Place[2]); }
    void LookAt(glm::vec3 from, glm::vec3 target, glm::vec3 up = {0, 1, 0});

    /// Along the line of sight: what `DrawList::SetSorting` asks for.
    float DistanceTo(glm::vec3 world) const;

    /// World to clip space, for a target of the given size in pixels.
    glm::mat4 Projection(glm::vec2 targetSize) const;
    /// Pixel position (lower-left origin) and, in z, the distance in front of the camera (negative: behind it).
    glm::vec3 WorldToScreen(glm::vec3 world, glm::vec2 targetSize) const;
    struct Ray {
        glm::vec3 Origin, Direction;
    };
    Ray ScreenRay(glm::vec2 pixel, glm::vec2 targetSize) const;
};

/// The projection of a screen canvas: (0, 0) lower left, `size` upper right.
glm::mat4 ScreenProjection(glm::vec2 size);

}  // namespace Engine

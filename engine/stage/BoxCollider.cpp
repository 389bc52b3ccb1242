#include "engine/stage/BoxCollider.h"

#include <limits>

#include "engine/stage/Stage.h"
#include "engine/world/World.h"

namespace Engine {

void BoxCollider::OnEnable() {
    if (GetWorld().Stage) GetWorld().Stage->Add(*this);
}

void BoxCollider::OnDisable() {
    if (GetWorld().Stage) GetWorld().Stage->Remove(*this);
}

bool BoxCollider::IsHitBy(const Camera::Ray& ray, float& distance) const {
    const glm::mat4& place = Owner().LocalToWorld();
    if (glm::determinant(place) == 0) return false;  // scaled to nothing
    const glm::mat4 toBox = glm::inverse(place);
    const glm::vec3 origin(toBox * glm::vec4(ray.Origin, 1)), direction(toBox * glm::vec4(ray.Direction, 0));
    const glm::vec3 half = glm::abs(Size) * 0.5f;
    // The part of the ray between both faces, on each axis in turn. Lengths along it are those of the world.
    float near = 0, far = std::numeric_limits<float>::max();
    for (int axis = 0; axis < 3; ++axis) {
        const float from = Center[axis] - half[axis] - origin[axis], to = Center[axis] + half[axis] - origin[axis];
        if (direction[axis] == 0) {
            if (from > 0 || to < 0) return false;
            continue;
        }
        const float first = from / direction[axis], second = to / direction[axis];
        near = std::max(near, std::min(first, second));
        far = std::min(far, std::max(first, second));
    }
    distance = near;
    return near <= far;
}

}  // namespace Engine

#pragma once
#include "engine/drawing/Camera.h"
#include "engine/world/SceneObject.h"

namespace Engine {

/// A box that rays hit. Disabled, they pass through.
class BoxCollider final : public Component {
    ENGINE_CLASS(BoxCollider, Component) {
        FIELD(Center);
        FIELD(Size);
    }

public:
    // In the object's own space, and so scaled and turned with it.
    glm::vec3 Center{0};
    glm::vec3 Size{1};

    void OnEnable() override;
    void OnDisable() override;
    /// `distance` in world units from the ray's origin.
    bool IsHitBy(const Camera::Ray& ray, float& distance) const;
};

}  // namespace Engine

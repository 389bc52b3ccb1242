#pragma once
#include "engine/world/SceneObject.h"

namespace Ostrels {

/// On a virtual camera of the battle: looks at the field as it was put, but a little towards whom it follows.
class LeaningCamera : public Engine::Component {
    ENGINE_CLASS(LeaningCamera, Component) { FIELD(_share); }

public:
    void LeanTo(const Engine::SceneObject& followed) {
        const glm::vec3 place = Owner().Position();
        Owner().SetPosition({place.x + followed.Position().x * _share, place.y, place.z});
    }

private:
    float _share = 0.25f;  // of the way from the middle of the field
};

}  // namespace Ostrels

#pragma once
#include <glm/vec2.hpp>

#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Lets its object sway between where it stands and a place nearby, without end.
class Drift : public MonoObject {
    ENGINE_CLASS(Drift, MonoObject) {
        FIELD(_by);
        FIELD(_duration);
    }

public:
    void MonoAwake() override;

private:
    glm::vec2 _by{0, 8};
    float _duration = 4;  // seconds, one way
};

}  // namespace Ostrels

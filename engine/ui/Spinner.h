#pragma once
#include "engine/world/SceneObject.h"

namespace Engine {

/// Turns its object for as long as it is shown.
class Spinner final : public Component {
    ENGINE_CLASS(Spinner, Component) { FIELD(_degreesPerSecond); }

public:
    void OnUpdate(float) override;

private:
    float _degreesPerSecond = -300;
};

}  // namespace Engine

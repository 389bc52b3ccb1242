#pragma once
#include <optional>

#include "client/battle/creatures/Providers.h"
#include "engine/world/VirtualCamera.h"

namespace Ostrels {

/// Lets a virtual camera frame whom it follows alike, whatever the size and the side of the field.
class AdjustCameraToTargetBounds : public Engine::Component, public IOverrideHideMonsterMaterial {
    ENGINE_CLASS(AdjustCameraToTargetBounds, Component) {
        FIELD(_virtualCamera, Engine::Required);
        FIELD(_distanceFactor);
        FIELD(_offset);
    }

public:
    void Update();
    /// The camera's distance; false without a body that frames.
    bool TryGetStartFadeDistance(float& distance) const override;

    void OnCreate() override;
    void OnUpdate(float) override { Update(); }

private:
    Engine::Ref<Engine::VirtualCamera> _virtualCamera;
    float _distanceFactor = 1;
    glm::vec2 _offset{0};  // x is mirrored on the right side of the field
    Engine::Ref<Engine::FramingBody> _transposer;
    std::optional<glm::quat> _initialRotation;  // once it has followed somebody
};

}  // namespace Ostrels

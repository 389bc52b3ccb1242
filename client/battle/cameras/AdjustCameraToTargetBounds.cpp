/*
 * Sets a framing camera's offset and distance on each update from the bounds that the followed
 * object reports for the camera's field of view, and mirrors offset and yaw by the side it stands
 * on.
 */
#include "client/battle/cameras/AdjustCameraToTargetBounds.h"

namespace Ostrels {

void AdjustCameraToTargetBounds::OnCreate() {
    _transposer = _virtualCamera ? _virtualCamera->Get<Engine::FramingBody>() : nullptr;
}

void AdjustCameraToTargetBounds::Update() {
    Engine::SceneObject* const followed = _virtualCamera ? _virtualCamera->Follow() : nullptr;
    if (!_transposer || !followed) return;
    Engine::SceneObject& camera = _virtualCamera->Owner();
    // Kept from the first update with somebody to follow. Mirroring the current rotation instead
    // would turn the yaw back and forth on the right side.
    if (!_initialRotation) _initialRotation = camera.Rotation();
    const auto* const target = followed->Get<ICameraBoundsProvider>();
    if (!target) return;
    const ICameraBoundsProvider::Info info = target->GetBoundsForVirtualCamera(_virtualCamera->FieldOfView());
    // The middle counts as left. With _offset.x at 2, a target at x = 3 gives side -1 and a shift
    // of -2.
    const float side = followed->Position().x <= 0 ? 1 : -1;
    _transposer->TrackedObjectOffset = info.Offset * _distanceFactor + glm::vec3(side * _offset.x, _offset.y, 0);
    _transposer->CameraDistance = info.Distance * _distanceFactor;
    const glm::vec3 angles = Engine::EulerAngles(*_initialRotation);
    camera.SetRotation(Engine::EulerRotation({angles.x, side * angles.y, angles.z}));
}

bool AdjustCameraToTargetBounds::TryGetStartFadeDistance(float& distance) const {
    distance = _transposer ? _transposer->CameraDistance : 0;
    return bool(_transposer);
}

}  // namespace Ostrels

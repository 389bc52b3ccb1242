/*
 * Keeps scene objects moving or turned by three small behaviours that share no state. Two set
 * their object's rotation anew in each late update; the third starts a tween once and leaves the
 * motion to it until the object is destroyed.
 */
#include "client/battle/view/SmallComponents.h"

#include "framework/core/modules/Core.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

void Billboard::MonoLateUpdate(float /*deltaTime*/) {
    CameraManager::CameraObject* camera = nullptr;
    if (!Core::CameraManager() || !Core::CameraManager()->TryGetCameraObject(_cameraId, camera) || !camera->Camera())
        return;
    // The camera's own direction is used, not the line to the camera, so all objects with one
    // camera stay parallel wherever they stand.
    const glm::vec3 forward = camera->Camera()->Owner().Forward();
    Owner().SetForward(_flipX ? -forward : forward);
}

void KeepRotation::MonoLateUpdate(float /*deltaTime*/) {
    Owner().SetRotation(Engine::EulerRotation(_initialRotation));
}

void FloatingUIElement::MonoStart() {
    // With the defaults the object moves 50 across and 30 up in 2 seconds, then back in 2 more.
    const glm::vec3 end = Owner().LocalPosition() + glm::vec3(_distanceX, _distanceY, 0);
    _moveTween = TweenExt::Run(Engine::Tween::LocalPosition(&Owner(), end, _duration)
                                   ->SetEase(_ease)
                                   ->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo),
                               this, UpdateMode::Any);
}

void FloatingUIElement::MonoDestroy() {
    // The tween has no end of its own, so it is stopped here; an object destroyed before its start
    // has none.
    if (_moveTween) _moveTween->Kill();
}

}  // namespace Ostrels

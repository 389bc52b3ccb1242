/*
 * Registers a scene camera by name while its component lives, and updates a camera brain by hand
 * in the late update.
 */
#include "framework/ui/camera/CameraComponents.h"

#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/camera/CameraManager.h"

namespace Ostrels {

void CameraSubscriber::MonoAwake() {
    CameraManager* const cameras = Core::CameraManager();
    if (cameras) cameras->AddCamera(_cameraName, _camera.Get(), ContextObjectUtils::GetContextId(this));
}

void CameraSubscriber::MonoDestroy() {
    // Passing the camera keeps a subscriber whose name was already taken from removing the other
    // camera.
    if (CameraManager* const cameras = Core::CameraManager()) cameras->RemoveCamera(_cameraName, _camera.Get());
}

void VirtualCameraUpdater::InitialSetup() {
    if (_brain) _brain->UpdatesManually = true;
}

void VirtualCameraUpdater::MonoLateUpdate(float) {
    if (_brain) _brain->ManualUpdate();
}

}  // namespace Ostrels

#pragma once
#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"

namespace Ostrels::CameraExt {

/// The plain virtual camera through which a camera looks now; null without a brain, while no virtual camera is active
/// and while the active one is of another kind.
inline Engine::VirtualCamera* TryGetActiveVirtualCamera(const Engine::SceneCamera& camera) {
    const auto* const brain = camera.Get<Engine::CameraBrain>();
    return brain ? dynamic_cast<Engine::VirtualCamera*>(brain->ActiveVirtualCamera()) : nullptr;
}

/// What shakes that virtual camera, or null.
inline Engine::CameraNoise* TryGetNoise(const Engine::SceneCamera& camera) {
    const Engine::VirtualCamera* const active = TryGetActiveVirtualCamera(camera);
    return active ? active->Get<Engine::CameraNoise>() : nullptr;
}

}  // namespace Ostrels::CameraExt

/*
 * Overrides the bound CameraBrain's camera while the clip is active and lifts that on pause.
 * `_brain` remembers whom it overrode, so the camera is looked up, and a missing one logged, once
 * per stretch rather than each frame.
 */
#include "engine/timeline/CameraShotClip.h"

#include "engine/world/Log.h"
#include "engine/world/VirtualCamera.h"
#include "engine/world/World.h"

namespace Engine {

void CameraShotClip::OnProcess(const ClipFrame&, Object* bound) {
    auto* const brain = dynamic_cast<CameraBrain*>(bound);
    if (!brain || _brain == brain) return;
    _brain = brain;
    const SceneObject* const object = brain->GetWorld().Find(_camera);
    auto* const camera = object ? object->Get<VirtualCameraBase>() : nullptr;
    if (!camera) Log::Error("There is no virtual camera \"" + _camera + "\"", brain->Describe());
    brain->SetOverride(camera);
}

void CameraShotClip::OnPause(const ClipFrame&) {
    if (_brain) _brain->SetOverride(nullptr);
    _brain = nullptr;
}

}  // namespace Engine

/*
 * Switches to a named battle camera or shakes a camera for as long as a clip lasts.
 * ActivateCameraBehaviour picks the configuration for its target type on entry, activates that
 * camera and lends the brain another default blend, which the exit puts back. ShakeCameraBehaviour
 * reads the camera's noise on entry, registers itself as a shake handler in its first processed
 * frame and then updates the values that ShakeCamera hands out. In both, _initialized records that
 * entry succeeded.
 */
#include "client/battle/timeline/CameraClips.h"

#include <algorithm>

#include "client/battle/cameras/BattleCameras.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

constexpr int ClipPriority = 100;
constexpr float ReleaseDelay = 0.33f;  // seconds

}  // namespace

void ActivateCameraBehaviour::OnClipEnter(const Engine::ClipFrame&, Engine::Object* bound) {
    const auto* const controller = dynamic_cast<VFXContextProviderController*>(bound);
    auto* const cameras = Core::GetModule<BattleCameras>();
    if (!Core::IsValid() || !controller || !controller->VfxContextProvider() || !cameras || _initialized) return;
    IVFXContextProvider& provider = *controller->VfxContextProvider();
    _configuration = SourceTargetTypeUtils::TryGetItem(ConfigurationsPerTargetType, Source, provider);
    if (!_configuration) {
        Logger::LogError("There is no camera configuration for the source target type", controller);
        return;
    }
    Engine::SceneObject* const follow = _configuration->SetFollow ? GetFollowTarget(provider) : nullptr;
    BattleCameras::CameraInfo camera;
    if (!cameras->ActivateCamera(_configuration->CameraName, follow, camera, ClipPriority)) return;
    _previousFollow = camera.VirtualCamera->Follow();
    Engine::CameraBrain* brain = nullptr;
    if (camera.CameraObject && camera.CameraObject->TryGetBrain(brain)) {
        // Saved before it is overwritten, since the brain's default is shared with whatever blends
        // after this clip.
        _initialBlendDefinition = brain->DefaultBlend;
        brain->DefaultBlend = _configuration->BlendDefinition;
    }
    _initialized = true;
}

Engine::SceneObject* ActivateCameraBehaviour::GetFollowTarget(IVFXContextProvider& provider) {
    // Without a source the camera is still activated, only with nothing to follow.
    const auto& sources = Source.Get(provider, 1);
    return sources.empty() ? nullptr : &sources.front().SourceObject->Owner();
}

void ActivateCameraBehaviour::OnClipExit(const Engine::ClipFrame&) {
    // An exit can come for a clip that never began; it has no configuration and nothing to undo.
    if (!Core::IsValid() || !_configuration) return;
    auto* const cameras = Core::GetModule<BattleCameras>();
    BattleCameras::CameraInfo camera;
    if (cameras && cameras->TryGetCameraInstance(_configuration->CameraName, camera)) {
        Engine::CameraBrain* brain = nullptr;
        if (_initialized && camera.CameraObject && camera.CameraObject->TryGetBrain(brain))
            brain->DefaultBlend = _initialBlendDefinition;
        cameras->DeactivateCamera(_configuration->CameraName, ReleaseDelay);
        camera.VirtualCamera->SetFollow(_previousFollow.Get());
    }
    _initialized = false;
}

// --- Shaking ---

CameraManager::CameraObject* ShakeCameraBehaviour::FindCamera() const {
    CameraManager::CameraObject* camera = nullptr;
    if (Core::CameraManager()) Core::CameraManager()->TryGetCameraObject(CameraName, camera);
    return camera;
}

void ShakeCameraBehaviour::OnClipEnter(const Engine::ClipFrame&, Engine::Object*) {
    const CameraManager::CameraObject* const camera = FindCamera();
    Engine::CameraNoise* noise = nullptr;
    // Without noise there is no starting point for the shake, so _initialized stays false and the
    // clip does nothing.
    if (!camera || !camera->TryGetNoise(noise)) return;
    _initialAmplitude = noise->AmplitudeGain;
    _initialFrequency = noise->FrequencyGain;
    _initialized = true;
}

void ShakeCameraBehaviour::CustomProcessFrame(const Engine::ClipFrame&, Engine::Object*) {
    if (!Core::IsValid() || !_initialized) return;
    CameraManager::CameraObject* const camera = FindCamera();
    if (!camera) return;
    // The scene camera is compared too, because the same camera object may have got another one.
    // The handler then leaves the old registration before it joins again, so it is never held
    // twice.
    if (camera != _lastCamera || _lastSceneCamera != camera->Camera()) {
        Leave();
        _lastCamera = camera;
        _lastSceneCamera = camera->Camera();
        camera->AddShakeHandler(this);
    }
    const float progress = std::clamp(static_cast<float>(_progress), 0.0f, 1.0f);
    // Linear from the value found on entry: from 1 to an Amplitude of 3, a quarter of the clip
    // gives 1.5.
    _currentAmplitude = _initialAmplitude + (Amplitude - _initialAmplitude) * progress;
    _currentFrequency = _initialFrequency + (Frequency - _initialFrequency) * progress;
}

void ShakeCameraBehaviour::OnClipExit(const Engine::ClipFrame&) {
    // Handlers are added only while _initialized is true, so a repeated exit has nothing to
    // remove.
    if (!std::exchange(_initialized, false)) return;
    Leave();
}

void ShakeCameraBehaviour::Leave() {
    // _lastCamera may point to an object that is gone. It is used only if the lookup by name still
    // returns the same address, otherwise just forgotten.
    if (_lastCamera && FindCamera() == _lastCamera) _lastCamera->RemoveShakeHandler(this);
    _lastCamera = nullptr;
    _lastSceneCamera = nullptr;
}

}  // namespace Ostrels

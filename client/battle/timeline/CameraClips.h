// Clips that choose and shake the camera.
#pragma once
#include "client/battle/timeline/CustomClipBehaviour.h"
#include "client/battle/timeline/VFXSource.h"
#include "engine/world/VirtualCamera.h"
#include "framework/ui/camera/CameraManager.h"

namespace Ostrels {

/// Shows one of the battle's named cameras as long as it lasts. On an ActivateCameraTrack.
class ActivateCameraBehaviour : public CustomClipBehaviour {
    ENGINE_CLASS(ActivateCameraBehaviour, CustomClipBehaviour) {
        FIELD(Source);
        FIELD(ConfigurationsPerTargetType);
    }

public:
    class CameraConfiguration : public ISourceTargetType {
        ENGINE_RECORD(CameraConfiguration) {
            FIELD(_targetType);
            FIELD(CameraName, Engine::Required);
            FIELD(SetFollow);
            FIELD(BlendDefinition);
        }

    public:
        VFXSource::TargetType TargetType() const override { return _targetType; }

        std::string CameraName;
        bool SetFollow = false;  // the first that the source finds
        Engine::CameraBlend BlendDefinition;

    private:
        VFXSource::TargetType _targetType = static_cast<VFXSource::TargetType>(7);  // all
    };

    VFXSource Source;
    std::vector<CameraConfiguration> ConfigurationsPerTargetType;

protected:
    void OnClipEnter(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnClipExit(const Engine::ClipFrame& frame) override;

private:
    Engine::SceneObject* GetFollowTarget(IVFXContextProvider& provider);

    Engine::CameraBlend _initialBlendDefinition;
    Engine::Ref<Engine::SceneObject> _previousFollow;
    bool _initialized = false;
    const CameraConfiguration* _configuration = nullptr;
};

/// Asks a camera to shake, from what it does now to the given values at the clip's end. On a ShakeCameraTrack.
class ShakeCameraBehaviour : public CustomClipBehaviour, public CameraManager::CameraObject::IShakeHandler {
    ENGINE_CLASS(ShakeCameraBehaviour, CustomClipBehaviour) {
        FIELD(CameraName);
        FIELD(Amplitude);
        FIELD(Frequency);
        FIELD(TargetWeight);
    }

public:
    std::string CameraName;
    float Amplitude = 0, Frequency = 0;
    uint16_t TargetWeight = 100;  // 0 to 100

    uint16_t Weight() const override { return TargetWeight; }
    void ShakeCamera(float& amplitude, float& frequency) override {
        amplitude = _currentAmplitude;
        frequency = _currentFrequency;
    }

protected:
    void OnClipEnter(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void CustomProcessFrame(const Engine::ClipFrame& frame, Engine::Object* bound) override;
    void OnClipExit(const Engine::ClipFrame& frame) override;

private:
    CameraManager::CameraObject* FindCamera() const;
    void Leave();

    // The camera object may have gone in the meantime; then another one, or none, is found.
    CameraManager::CameraObject* _lastCamera = nullptr;
    Engine::Ref<Engine::SceneCamera> _lastSceneCamera;
    bool _initialized = false;
    float _initialAmplitude = 0, _initialFrequency = 0;
    float _currentAmplitude = 0, _currentFrequency = 0;
};

}  // namespace Ostrels

// Shots of a scene that play one after the other.
#pragma once
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class CameraSequence : public MonoObject {
    ENGINE_CLASS(CameraSequence, MonoObject) { FIELD(_allowFlip); }

public:
    virtual void Execute() = 0;
    virtual void OnStop() = 0;

    void Stop() {
        OnStop();
        ResetScale();
    }
    void SetInverseLocalScale();
    void ResetScale() { Owner().SetLocalScale({1, 1, 1}); }
    /// Mirrors every other picture, where that is allowed.
    void RandomFlip();

private:
    bool _allowFlip = true;
};

/// Goes round, each for the same time.
class CameraSequencesList : public CameraSequence, public IUpdate {
    ENGINE_CLASS(CameraSequencesList, CameraSequence) {
        FIELD(_sequences);
        FIELD(_sequenceDuration);
    }

public:
    void Execute() override { PlayNext(); }
    void OnStop() override;
    void MonoUpdate(float deltaTime) override;

private:
    void PlayNext();
    void StopCurrent();

    std::vector<Engine::Ref<CameraSequence>> _sequences;
    float _sequenceDuration = 7;  // seconds
    int32_t _sequenceIndex = -1;
    Engine::Ref<CameraSequence> _currentSequence;
    float _timer = 0;
};

/// Moves a camera along its path once.
class DollyTrackCameraSequence : public CameraSequence {
    ENGINE_CLASS(DollyTrackCameraSequence, CameraSequence) {
        FIELD(_vcam, Engine::Required);
        FIELD(_pathTime);
        FIELD(_pathEase);
    }

public:
    void Execute() override;
    void OnStop() override;

private:
    Engine::Ref<Engine::VirtualCamera> _vcam;
    float _pathTime = 7;  // seconds
    Engine::Ease _pathEase = Engine::Ease::InOutSine;
    Engine::Ref<Engine::DollyBody> _trackedDolly;
    Engine::TweenRef _tweener;
};

/// Several cameras at once, in place of the main one.
class SplitScreenCameraSequence : public CameraSequence {
    ENGINE_CLASS(SplitScreenCameraSequence, CameraSequence) { FIELD(_cameras); }

public:
    void Execute() override { Show(true); }
    void OnStop() override { Show(false); }

private:
    void Show(bool isSplit);

    std::vector<Engine::Ref<Engine::SceneCamera>> _cameras;
    Engine::Ref<Engine::SceneCamera> _mainCamera;
};

}  // namespace Ostrels

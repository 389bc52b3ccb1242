// Small behaviours for whatever stands on the battlefield.
#pragma once
#include <string>

#include "engine/tween/Tween.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Turns its object the way a camera looks.
class Billboard : public MonoObject, public ILateUpdate {
    ENGINE_CLASS(Billboard, MonoObject) {
        FIELD(_cameraId);
        FIELD(_flipX);
    }

public:
    /// The other way round.
    void SetFlipX(bool flipX) { _flipX = flipX; }
    void MonoLateUpdate(float deltaTime) override;

private:
    std::string _cameraId = "main";
    bool _flipX = false;
};

/// Keeps its object's rotation in the world, whatever the parent does.
class KeepRotation : public MonoObject, public ILateUpdate {
    ENGINE_CLASS(KeepRotation, MonoObject) { FIELD(_initialRotation); }

public:
    void MonoLateUpdate(float deltaTime) override;

private:
    glm::vec3 _initialRotation{0};  // degrees
};

/// Moves its object there and back for as long as it lives.
class FloatingUIElement : public MonoObject {
    ENGINE_CLASS(FloatingUIElement, MonoObject) {
        FIELD(_distanceX);
        FIELD(_distanceY);
        FIELD(_duration);
        FIELD(_ease);
    }

public:
    void MonoStart() override;
    void MonoDestroy() override;

private:
    float _distanceX = 50, _distanceY = 30;
    float _duration = 2;  // seconds, one way
    Engine::Ease _ease = Engine::Ease::InOutSine;
    Engine::TweenRef _moveTween;
};

}  // namespace Ostrels

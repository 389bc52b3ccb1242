// What templates of effects carry besides emitters.
#pragma once
#include <optional>
#include <string>

#include "client/battle/vfx/IVFX.h"
#include "engine/timeline/AnimationPlayer.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Plays the animations of an object with its effect.
class VFXAnimationSystem : public MonoObject, public IVFX {
    ENGINE_CLASS(VFXAnimationSystem, MonoObject) { FIELD(_animation); }

public:
    void Play() override;
    void Stop(StopMode mode) override;
    void Pause() override { SetSpeed(0); }
    void Unpause() override { SetSpeed(_initialSpeed); }
    void Simulate(float time) override;
    float GetSimulationTime() const override;

private:
    void SetSpeed(float speed);

    Engine::Ref<Engine::AnimationPlayer> _animation;
    float _initialSpeed = 1;
    bool _initialized = false;  // by the first Play; nothing else works before
};

/// Starts and stops an animator with its effect, by triggers.
class VFXAnimatorSystem : public MonoObject, public IVFX {
    ENGINE_CLASS(VFXAnimatorSystem, MonoObject) {
        FIELD(_animator);
        FIELD(_playTrigger);
        FIELD(_stopTrigger);
    }

public:
    void Play() override;
    void Stop(StopMode mode) override;
    void Pause() override { Run(false); }
    void Unpause() override { Run(true); }
    /// In lengths of the present state.
    void Simulate(float time) override;
    float GetSimulationTime() const override;

private:
    void Run(bool isRunning);

    Engine::Ref<Engine::Animator> _animator;
    std::string _playTrigger = "PLAY", _stopTrigger = "STOP";
    float _initialSpeed = 1;
    bool _initialized = false;
};

/// Stops the time of a moving material with its effect.
class VFXShaderPause : public MonoObject, public IVFX {
    ENGINE_CLASS(VFXShaderPause, MonoObject) {
        FIELD(_particleSystem, Engine::Required);
        FIELD(_timeScaleShaderPropertyName, Engine::Required);
    }

public:
    void Pause() override;
    void Unpause() override;

private:
    Engine::Ref<Engine::ParticleEmitter> _particleSystem;
    std::string _timeScaleShaderPropertyName;
    std::optional<float> _running;  // while paused: what it goes on with
};

/// Hands a number that an animation moves to the object's material.
class MaterialPropertyAnimation : public MonoObject, public ILateUpdate {
    ENGINE_CLASS(MaterialPropertyAnimation, MonoObject) {
        FIELD(_propertyName, Engine::Required);
        FIELD(_value);
        FIELD(_renderer, Engine::Required);
    }

public:
    std::string GetInitialContextId() override { return "vfx"; }
    void MonoLateUpdate(float deltaTime) override;

private:
    std::string _propertyName;
    float _value = 0;
    Engine::Ref<Engine::WorldRenderer> _renderer;
    float _currentValue = 0;  // as last written
};

/// Tells a material once where it stands.
class SetMaterialWorldPositionOnStart : public MonoObject {
    ENGINE_CLASS(SetMaterialWorldPositionOnStart, MonoObject) {
        FIELD(_transform, Engine::Required);
        FIELD(_particleSystem, Engine::Required);
        FIELD(_property, Engine::Required);
        FIELD(_offset);
    }

public:
    void MonoStart() override;

private:
    Engine::Ref<Engine::SceneObject> _transform;
    Engine::Ref<Engine::ParticleEmitter> _particleSystem;
    std::string _property;
    glm::vec3 _offset{0};
};

/// How far an effect moves in the order of drawing.
class ParticleSortingLayerOffset : public Engine::Component {
    ENGINE_CLASS(ParticleSortingLayerOffset, Component) { FIELD(_offset); }

public:
    int32_t Offset() const { return _offset; }

private:
    int32_t _offset = 0;
};

}  // namespace Ostrels

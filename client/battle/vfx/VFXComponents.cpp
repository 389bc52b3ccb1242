/*
 * Lets animations, animators and materials go along with an effect. The two players set themselves
 * up on the first Play and ignore other calls until that has worked; the shader pause remembers a
 * material's rate between Pause and Unpause. The last two classes feed materials: one passes on an
 * animated number when it changes, the other writes a position once at the start.
 */
#include "client/battle/vfx/VFXComponents.h"

#include <cmath>

#include "framework/services/Logger.h"

namespace Ostrels {

// --- Animations ---

void VFXAnimationSystem::Play() {
    if (!_initialized) {
        if (!_animation) return Logger::LogError("VFXAnimationSystem is missing an Animation component.", this);
        // The last state's speed stands for all of them, as Unpause gives this one value to each;
        // without states it stays 1.
        if (!_animation->States().empty()) _initialSpeed = _animation->States().back().Speed;
        _initialized = true;
    }
    if (!_animation) return;
    _animation->SetEnabled(true);
    _animation->Play();
}

void VFXAnimationSystem::Stop(StopMode) {
    if (_initialized && _animation) _animation->Stop();
}

void VFXAnimationSystem::SetSpeed(float speed) {
    if (!_initialized || !_animation) return;
    for (Engine::AnimationPlayer::State& state : _animation->States()) state.Speed = speed;
}

void VFXAnimationSystem::Simulate(float time) {
    if (!_initialized || !_animation) return;
    for (Engine::AnimationPlayer::State& state : _animation->States()) state.Time = time;
    // Setting the times alone does not pose the object; sampling applies them at once.
    _animation->Sample();
}

// The first state can answer for the rest because Simulate gives them all the same time.
float VFXAnimationSystem::GetSimulationTime() const {
    return _initialized && _animation && !_animation->States().empty() ? _animation->States().front().Time : 0;
}

void VFXAnimatorSystem::Play() {
    if (!_initialized) {
        if (!_animator) _animator = Owner().Get<Engine::Animator>();
        if (!_animator) return Logger::LogError("CustomAnimator is missing an Animator component.", this);
        _initialized = true;
    }
    if (!_animator) return;
    _animator->SetTrigger(_playTrigger);
    _initialSpeed = _animator->Speed;
}

void VFXAnimatorSystem::Stop(StopMode) {
    if (_initialized && _animator) _animator->SetTrigger(_stopTrigger);
}

void VFXAnimatorSystem::Run(bool isRunning) {
    if (!_initialized || !_animator) return;
    _animator->Speed = isRunning ? _initialSpeed : 0;
    _animator->SetEnabled(isRunning);
}

void VFXAnimatorSystem::Simulate(float time) {
    if (!_initialized || !_animator) return;
    _animator->Play(std::string(_animator->CurrentState().Name), time);
    // Holds the animator at the time just set instead of letting it run on.
    _animator->Speed = 0;
}

float VFXAnimatorSystem::GetSimulationTime() const {
    return _initialized && _animator ? _animator->CurrentState().NormalizedTime : 0;
}

// --- Materials ---

void VFXShaderPause::Pause() {
    const auto material = _particleSystem ? _particleSystem->GetMaterial() : nullptr;
    // A second Pause would read the 0 written by the first and lose the real rate. With a rate of
    // 1.5, Unpause writes 1.5 back however often Pause was called.
    if (!material || _running) return;
    const Engine::PropertyId timeScale(_timeScaleShaderPropertyName);
    _running = material->GetFloat(timeScale);
    material->SetFloat(timeScale, 0);
}

void VFXShaderPause::Unpause() {
    const auto material = _particleSystem ? _particleSystem->GetMaterial() : nullptr;
    if (material && _running) material->SetFloat(Engine::PropertyId(_timeScaleShaderPropertyName), *_running);
    _running.reset();
}

void MaterialPropertyAnimation::MonoLateUpdate(float) {
    const auto material = _renderer ? _renderer->GetMaterial() : nullptr;
    // Measured against the last written value, so slow changes add up: steps of 0.0004 are written
    // on the third frame, at 0.0012.
    if (!material || std::abs(_currentValue - _value) < 0.001f) return;
    _currentValue = _value;
    material->SetFloat(Engine::PropertyId(_propertyName), _value);
}

void SetMaterialWorldPositionOnStart::MonoStart() {
    if (!_transform || !_particleSystem) return;
    Engine::PropertyBlock block;
    block.Set(Engine::PropertyId(_property), glm::vec4(_transform->Position() + _offset, 0));
    _particleSystem->SetPropertyBlock(std::move(block));
}

}  // namespace Ostrels

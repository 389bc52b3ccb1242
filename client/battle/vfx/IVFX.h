#pragma once
#include <memory>
#include <vector>

#include "engine/particles/ParticleEmitter.h"

namespace Ostrels {

/// A part of an effect: something that plays, stops and stands still.
class IVFX {
public:
    enum class StopMode : int32_t { StopEmittingAndClear = 0, StopEmitting = 1 };

    virtual ~IVFX() = default;
    virtual void Play() {}
    virtual void Stop(StopMode /*mode*/) {}
    virtual void Pause() {}
    virtual void Unpause() {}
    /// Shows it as it is after that many seconds.
    virtual void Simulate(float /*time*/) {}
    virtual void Dispose() {}
    virtual float GetSimulationTime() const { return 0; }
};

/// An emitter as a part of an effect. Does nothing once the emitter is gone.
class VFXParticleSystem final : public IVFX {
public:
    explicit VFXParticleSystem(Engine::ParticleEmitter& emitter) : _particleSystem(&emitter) {}

    void Play() override;
    void Stop(StopMode mode) override;
    void Pause() override;
    void Unpause() override;
    void Simulate(float time) override;
    void Dispose() override { _particleSystem = nullptr; }
    float GetSimulationTime() const override { return _particleSystem ? _particleSystem->Time() : 0; }

private:
    /// The outermost emitter takes its object away when all particles are gone.
    void SetStopAction();

    Engine::Ref<Engine::ParticleEmitter> _particleSystem;
    bool _isPaused = false;  // playing one that has ended would begin it anew
};

/// Everything in one copy of an effect that plays.
class VFXList final : public IVFX {
public:
    /// What is active at and below the root: first the components that are an IVFX, then the emitters.
    explicit VFXList(const Engine::SceneObject& root);

    void Play() override;
    void Stop(StopMode mode) override;
    void Pause() override;
    void Unpause() override;
    void Simulate(float time) override;
    void Dispose() override;
    /// Of the first part; 0 without any.
    float GetSimulationTime() const override;

    void AddElement(Engine::Component& element);
    void RemoveElement(const Engine::Component& element);

private:
    struct Element {
        Engine::Ref<Engine::Component> Component;  // whose part it is
        std::unique_ptr<IVFX> Own;                 // for an emitter
        IVFX* Get() const { return Own ? Own.get() : dynamic_cast<IVFX*>(Component.Get()); }
    };
    template <class Call>
    void ForEach(Call&& call) const;

    std::vector<Element> _vfxs;
};

}  // namespace Ostrels

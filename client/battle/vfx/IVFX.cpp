#include "client/battle/vfx/IVFX.h"

namespace Ostrels {

using Engine::ParticleEmitter;

void VFXParticleSystem::SetStopAction() {
    const Engine::SceneObject* const parent = _particleSystem->Owner().Parent();
    if (!parent || !parent->Get<ParticleEmitter>()) _particleSystem->SetStopAction(Engine::EmitterStopAction::Destroy);
}

void VFXParticleSystem::Play() {
    if (!_particleSystem) return;
    _particleSystem->Play();
    SetStopAction();
}

void VFXParticleSystem::Stop(StopMode mode) {
    if (!_particleSystem) return;
    _particleSystem->Stop(mode == StopMode::StopEmitting ? ParticleEmitter::StopMode::LetFinish
                                                         : ParticleEmitter::StopMode::Clear);
    SetStopAction();
}

void VFXParticleSystem::Pause() {
    if (!_particleSystem) return;
    _particleSystem->Pause();
    _isPaused = true;
}

void VFXParticleSystem::Unpause() {
    if (_particleSystem && std::exchange(_isPaused, false)) _particleSystem->Play();
}

void VFXParticleSystem::Simulate(float time) {
    if (!_particleSystem) return;
    _particleSystem->SetTime(0);
    _particleSystem->Simulate(time);
}

// --- A whole effect ---

VFXList::VFXList(const Engine::SceneObject& root) {
    for (Engine::Component* component : root.GetAllInChildren<Engine::Component>())
        if (dynamic_cast<IVFX*>(component)) AddElement(*component);
    for (ParticleEmitter* emitter : root.GetAllInChildren<ParticleEmitter>()) AddElement(*emitter);
}

template <class Call>
void VFXList::ForEach(Call&& call) const {
    for (const Element& element : _vfxs)
        if (IVFX* const part = element.Get()) call(*part);
}

void VFXList::Play() {
    ForEach([](IVFX& part) { part.Play(); });
}
void VFXList::Stop(StopMode mode) {
    ForEach([mode](IVFX& part) { part.Stop(mode); });
}
void VFXList::Pause() {
    ForEach([](IVFX& part) { part.Pause(); });
}
void VFXList::Unpause() {
    ForEach([](IVFX& part) { part.Unpause(); });
}
void VFXList::Simulate(float time) {
    ForEach([time](IVFX& part) { part.Simulate(time); });
}
void VFXList::Dispose() {
    ForEach([](IVFX& part) { part.Dispose(); });
}

float VFXList::GetSimulationTime() const {
    const IVFX* const first = _vfxs.empty() ? nullptr : _vfxs.front().Get();
    return first ? first->GetSimulationTime() : 0;
}

void VFXList::AddElement(Engine::Component& element) {
    if (dynamic_cast<IVFX*>(&element)) {
        _vfxs.push_back({&element, nullptr});
    } else if (auto* const emitter = dynamic_cast<ParticleEmitter*>(&element)) {
        _vfxs.push_back({emitter, std::make_unique<VFXParticleSystem>(*emitter)});
    }
}

void VFXList::RemoveElement(const Engine::Component& element) {
    std::erase_if(_vfxs, [&](const Element& part) { return !part.Own && part.Component == &element; });
}

}  // namespace Ostrels

/*
 * Keeps the live copies of a track's effects under their keys, and moves or ends them for the
 * clips. Each copy hangs below a holder object that carries place, rotation and scale, so
 * following a source touches just the holder. Copies left to fade out go from the map to a second
 * list, which the final cleanup also empties.
 */
#include "client/battle/vfx/VfxTrackController.h"

#include "engine/world/World.h"

namespace Ostrels {

Engine::SceneObject* VfxTrackController::Instantiate(Index index, const Template& source, FollowTransform::Axes flip,
                                                     glm::vec3 position, glm::vec3 offset, glm::quat rotation,
                                                     float uniformScale) {
    // Comes before the null check, so an empty source still clears what the key held.
    DestroyInstance(index, false);
    if (!source) return nullptr;
    Engine::SceneObject& holder = GetWorld().Create("ParticleParent");
    holder.SetLocalScale(holder.LocalScale() * uniformScale);
    holder.SetRotation(rotation);
    holder.SetPosition(position + offset);

    Engine::SceneObject* const copy = GetWorld().Instantiate(source, &holder);
    copy->SetLocalPosition({0, 0, 0});
    const glm::vec3 scale = copy->LocalScale();
    copy->SetLocalScale(flip.Choose(-scale, scale));

    // Takes the holder away when everything below it has ended.
    auto& emitter = holder.Add<Engine::ParticleEmitter>();
    emitter.IsVisible = emitter.EmissionEnabled = false;
    emitter.SetStopAction(Engine::EmitterStopAction::Destroy);

    auto effect = std::make_shared<VFXList>(*copy);
    // Joins the holder's own silent emitter to the effect, so that stopping the effect reaches it
    // too and its stop action can remove the holder.
    effect->AddElement(emitter);
    effect->Play();
    _instances[index] = {&holder, copy, std::move(effect)};
    return &holder;
}

void VfxTrackController::FollowPosition(Index index, glm::vec3 position, glm::vec3 offset, glm::quat rotation) {
    const auto found = _instances.find(index);
    if (found == _instances.end() || !found->second.Instance || !found->second.Holder) return;
    found->second.Holder->SetPosition(position + offset);
    found->second.Holder->SetRotation(rotation);
}

void VfxTrackController::DestroyInstance(Index index, bool waitForEmitters) {
    const auto found = _instances.find(index);
    if (found == _instances.end()) return;
    const InstancedObject instance = std::move(found->second);
    _instances.erase(found);
    if (waitForEmitters) {
        // A paused effect would keep its particles frozen, so it has to run again to finish.
        instance.Effect->Unpause();
        instance.Effect->Stop(IVFX::StopMode::StopEmitting);
    }
    instance.Effect->Dispose();
    if (!waitForEmitters && instance.Holder) instance.Holder->Destroy();
    // Holders that are already gone read as null here; dropping them keeps the list from growing.
    std::erase_if(_removedInstances, [](const auto& removed) { return !removed; });
    if (waitForEmitters) _removedInstances.push_back(instance.Holder);
}

void VfxTrackController::DestroyAllInstances() {
    for (const auto& [index, instance] : _instances)
        if (instance.Holder) instance.Holder->Destroy();
    for (const auto& removed : _removedInstances)
        if (removed) removed->Destroy();
    _instances.clear();
    _removedInstances.clear();
}

}  // namespace Ostrels

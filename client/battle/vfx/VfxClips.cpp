/*
 * Timeline clips that create, move, end and pause effect copies held by the VfxTrackController
 * they are bound to. A spawn clip makes copies under a key of source index and transform index,
 * and the other clips find them again through the controller's instances. The spawn and move clips
 * take their controller on entry and read places from its context provider on each processed
 * frame, so copies can follow sources and targets that move.
 */
#include "client/battle/vfx/VfxClips.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/battle/vfx/VFXTrajectory.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

namespace {

VfxTrackController* FindController(Engine::Object* bound) {
    auto* const controller = dynamic_cast<VfxTrackController*>(bound);
    // A controller without a provider counts as none, because the clips dereference the provider
    // without asking again.
    return controller && controller->VfxContextProvider() ? controller : nullptr;
}

/// Null when the place is unknown.
const VFXSource::Source* PlaceAt(const std::vector<VFXSource::Source>& sources, size_t index) {
    return index < sources.size() && sources[index].HasTransformReference ? &sources[index] : nullptr;
}

// A copy of the keys, so that the caller can destroy instances without walking the map that the
// destruction may change.
std::vector<VfxTrackController::Index> KeysOf(const VfxTrackController& controller) {
    std::vector<VfxTrackController::Index> keys;
    for (const auto& [index, instance] : controller.Instances()) keys.push_back(index);
    return keys;
}

}  // namespace

// --- Making copies ---

const std::vector<VFXSource::Source>& SpawnVfxClipBehaviour::GetSources() {
    IVFXContextProvider& provider = *_controller->VfxContextProvider();
    // One copy per source unless the clip asks for more: a skill with three hits asks for 3, and
    // one with two targets in Opponents mode for 2.
    int32_t copies = 1;
    if (CopiesPerSource == Number::Hits) copies = provider.GetSkillInfo().NumberOfHits;
    if (CopiesPerSource == Number::Opponents) copies = static_cast<int32_t>(provider.GetTargets().size());
    return Source.Get(provider, copies);
}

glm::vec3 SpawnVfxClipBehaviour::GetAngles(const VFXSource::Source& source, const VFXSource::Source* target) const {
    // A known target decides the angles here; otherwise FollowRotation chooses between the
    // source's rotation and that of the template's first node. That second way reads VfxTemplate,
    // which OnClipEnter has checked before it sets _spawned.
    if (target && UseTargetDirection) {
        const glm::quat aim = AimRotation(source.TransformReference.Position, target->TransformReference.Position);
        return TargetDirectionAngles.Choose(Engine::EulerAngles(aim), {0, 0, 0});
    }
    const glm::quat own = VfxTemplate->Nodes().front().Rotation;
    return FollowRotation.Choose(Engine::EulerAngles(source.TransformReference.Rotation), Engine::EulerAngles(own));
}

void SpawnVfxClipBehaviour::OnClipEnter(const Engine::ClipFrame&, Engine::Object* bound) {
    _controller = FindController(bound);
    if (!_controller || !VfxTemplate || !Core::IsValid()) return;
    // Set only once controller, template and core are there; the frame, exit, pause and resume
    // handlers do nothing without it.
    _spawned = true;
    const auto& targets = Target.Get(*_controller->VfxContextProvider(), 1);
    size_t number = 0;
    for (const VFXSource::Source& source : GetSources()) {
        // Sources and targets are paired by their place in the lists. The count moves on even when
        // the source is skipped below, so the third source still gets the third target.
        const VFXSource::Source* const target = PlaceAt(targets, number++);
        if (!source.HasTransformReference) continue;
        const auto& place = source.TransformReference;
        glm::vec3 angles = GetAngles(source, target);
        if (FlipRotationY && place.FlipX) angles.y += 180;
        const Engine::SceneObject* const holder = _controller->Instantiate(
            {source.Index, source.TransformIndex}, VfxTemplate, place.FlipX ? FlipScale : Axes(), place.Position,
            Offset, Engine::EulerRotation(angles), ScaleMultiplier * (UseSourceScale ? place.UniformScale : 1));
        if (!target || !holder) continue;
        // Must come after Instantiate: a VFXTrajectoryController sets position and rotation of its
        // object itself, and so replaces what was given there. The points are the bare places,
        // without Offset.
        for (IVFXTrajectory* trajectory : holder->GetAllInChildren<IVFXTrajectory>())
            trajectory->InitializeVFXTrajectory(place.Position, target->TransformReference.Position);
    }
}

void SpawnVfxClipBehaviour::CustomProcessFrame(const Engine::ClipFrame&, Engine::Object*) {
    if (!_spawned || !FollowSpawnTransform || !_controller) return;
    const auto& targets = Target.Get(*_controller->VfxContextProvider(), 1);
    size_t number = 0;
    for (const VFXSource::Source& source : GetSources()) {
        if (!source.HasTransformReference) continue;
        const VFXSource::Source* const target = PlaceAt(targets, number++);
        glm::vec3 angles = GetAngles(source, target);
        if (target && UseTargetDirection && FlipRotationY && source.TransformReference.FlipX) angles.y += 180;
        _controller->FollowPosition({source.Index, source.TransformIndex}, source.TransformReference.Position, Offset,
                                    Engine::EulerRotation(angles));
    }
}

void SpawnVfxClipBehaviour::OnClipExit(const Engine::ClipFrame&) {
    // The exchange runs first, so the flag is cleared even when EndBehaviour leaves the copies
    // alive, and a second exit does nothing.
    if (!std::exchange(_spawned, false) || !_controller || EndBehaviour == VfxEndBehaviour::None) return;
    for (const VFXSource::Source& source : Source.Get(*_controller->VfxContextProvider(), 1))
        _controller->DestroyInstance({source.Index, source.TransformIndex},
                                     EndBehaviour == VfxEndBehaviour::StopEmitting);
}

void SpawnVfxClipBehaviour::OnInstanceDestroy() {
    CustomClipBehaviour::OnInstanceDestroy();
    if (_controller) _controller->DestroyAllInstances();
}

void SpawnVfxClipBehaviour::OnGraphPause() {
    if (!_spawned || !_controller) return;
    // Goes over all instances of the controller, not only those of this clip's sources.
    for (const auto& [index, instance] : _controller->Instances()) instance.Effect->Pause();
}

void SpawnVfxClipBehaviour::OnGraphResume() {
    if (!_spawned || !_controller) return;
    for (const auto& [index, instance] : _controller->Instances()) instance.Effect->Play();
}

void SpawnVfxClipBehaviour::OnEditorPausedEvaluate(const Engine::ClipFrame&, Engine::Object*) {
    if (!_spawned || !_controller) return;
    for (const auto& [index, instance] : _controller->Instances())
        instance.Effect->Simulate(static_cast<float>(_elapsed));
}

// --- Moving them ---

bool MoveVfxClipBehaviour::Moves(const VfxTrackController::Index& index) const {
    // The comparison uses the transform index alone, so copies from different sources can match
    // together. In loop mode, iteration 2 moves those with transform index 2.
    switch (Moved) {
        case Source::SingleByIndex:
            return index.TransformIndex == VfxIndex;
        case Source::SingleByLoopIndex:
            return index.TransformIndex == _controller->VfxContextProvider()->GetLoopInfo().CurrentIteration;
        default:
            return true;
    }
}

void MoveVfxClipBehaviour::OnClipEnter(const Engine::ClipFrame&, Engine::Object* bound) {
    _controller = FindController(bound);
    // Cleared before the controller is checked, so starts from an earlier run cannot be applied to
    // new instances under the same key.
    _started.clear();
    if (!_controller) return;
    for (const auto& [index, instance] : _controller->Instances()) {
        if (!instance.Instance) continue;
        // The frames below reckon from this state. A copy that appears after the clip was entered
        // has no entry and is not moved.
        _started[index] = {instance.Instance->Position(), instance.Instance->LocalScale(),
                           instance.Effect->GetSimulationTime()};
    }
}

void MoveVfxClipBehaviour::CustomProcessFrame(const Engine::ClipFrame&, Engine::Object*) {
    if (!_controller) return;
    const auto& targets = Target.Get(*_controller->VfxContextProvider(), 1);
    // The first target with a known place serves copies that have none of their own; with no such
    // target nothing moves.
    const auto any = std::ranges::find(targets, true, &VFXSource::Source::HasTransformReference);
    if (any == targets.end()) return;
    const float progress = ClampedProgress();
    for (const auto& [index, instance] : _controller->Instances()) {
        const auto start = _started.find(index);
        if (!instance.Instance || start == _started.end() || !Moves(index)) continue;
        // A negative transform index turns into a huge size_t, which PlaceAt rejects, so that copy
        // goes to the fallback target too.
        const VFXSource::Source* const own = PlaceAt(targets, static_cast<size_t>(index.TransformIndex));
        const glm::vec3 end = (own ? own : &*any)->TransformReference.Position + Offset;
        // Mixed from the stored start and not from the present position, so the result depends
        // only on progress: from 0 to 10 at 0.25 it is 2.5, however many frames have passed.
        glm::vec3 position = glm::mix(start->second.StartPosition, end, progress);
        // Half a sine wave on top of the straight way: nothing at 0 and 1, the full
        // TrajectoryHeight at 0.5.
        if (SimulateTrajectory)
            position.y += static_cast<float>(std::sin(std::numbers::pi * _predictedProgress)) * TrajectoryHeight;
        instance.Instance->SetPosition(position);
        if (std::abs(InitialScale - FinalScale) >= 0.001f)
            instance.Instance->SetLocalScale(start->second.InitialScale *
                                             (InitialScale + progress * (FinalScale - InitialScale)));
    }
}

void MoveVfxClipBehaviour::OnEditorPausedEvaluate(const Engine::ClipFrame&, Engine::Object*) {
    if (!_controller) return;
    // The effect may have been running before this clip, so its time at entry is added: 0.4 then
    // and 0.3 elapsed give 0.7.
    for (const auto& [index, instance] : _controller->Instances())
        if (const auto start = _started.find(index); start != _started.end())
            instance.Effect->Simulate(start->second.ParticleStartTime + static_cast<float>(_elapsed));
}

// --- Ending and freezing them ---

void DestroyVfxClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object* bound) {
    // Destroying needs no places, so a controller without a context provider is accepted here.
    auto* const controller = dynamic_cast<VfxTrackController*>(bound);
    if (!controller) return;
    for (const VfxTrackController::Index& key : KeysOf(*controller))
        if (DestroyMode == Mode::All || key.TransformIndex == Index)
            controller->DestroyInstance(key, EndBehaviour == VfxEndBehaviour::StopEmitting);
}

void PauseVFXClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object* bound) {
    const auto* const controller = dynamic_cast<VfxTrackController*>(bound);
    // Acts once, on the first frame that has a controller; a frame without one returns before the
    // exchange and leaves the clip unused. Copies made later are not touched.
    if (!controller || std::exchange(_consumed, true)) return;
    for (const auto& [index, instance] : controller->Instances())
        PauseMode == Mode::Pause ? instance.Effect->Pause() : instance.Effect->Unpause();
}

}  // namespace Ostrels

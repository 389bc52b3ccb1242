/*
 * Moves creatures by an offset to a spot beside their first target and back. OnClipEnter works out
 * each way once, and the frames only scale it by the clip's progress. OnClipExit sets the offsets
 * to zero, even when the clip breaks off midway.
 */
#include "client/battle/timeline/LeapClipBehaviour.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace Ostrels {

void LeapClipBehaviour::OnClipEnter(const Engine::ClipFrame&, Engine::Object* bound) {
    const auto* const controller = dynamic_cast<VFXContextProviderController*>(bound);
    IVFXContextProvider* const provider = controller ? controller->VfxContextProvider() : nullptr;
    if (!provider) return;
    const auto& targets = Target.Get(*provider, 1);
    const auto* const target = targets.empty() ? nullptr : dynamic_cast<MonsterModel*>(targets.front().SourceObject);
    if (!target) return;
    for (const VFXSource::Source& source : Source.Get(*provider, 1)) {
        auto* const model = dynamic_cast<MonsterModel*>(source.SourceObject);
        if (!model || model == target) continue;
        glm::vec3 way = target->Owner().Position() - model->Owner().Position();
        // With a Gap of 8, a way of 20 becomes 12 and one of -20 becomes -12.
        way.x -= std::copysign(Gap, way.x);
        way.z -= 1;  // in front of whom it strikes
        _leaps.push_back({model, way});
    }
}

void LeapClipBehaviour::CustomProcessFrame(const Engine::ClipFrame&, Engine::Object*) {
    const float progress = ClampedProgress();
    // With the default fields this is 0.5 at progress 0.1, 1 from 0.2 to 0.5, and 0.5 again at
    // 0.75.
    float share = 1;  // of the way
    if (progress < Arrival) share = progress / Arrival;
    if (progress > Return) share = (1 - progress) / (1 - Return);
    // Halfway gives the full Height; at home and at the target the sine brings it to 0.
    const float height = std::sin(share * std::numbers::pi_v<float>) * Height;
    // Fast into the strike, gently home.
    const float eased = progress < Arrival ? share * share : share * share * (3 - 2 * share);
    for (const Leap& leap : _leaps)
        if (leap.Model) leap.Model->SetOffset(leap.Way * eased + glm::vec3(0, height, 0));
}

void LeapClipBehaviour::OnClipExit(const Engine::ClipFrame&) {
    for (const Leap& leap : std::exchange(_leaps, {}))
        if (leap.Model) leap.Model->SetOffset({0, 0, 0});
}

}  // namespace Ostrels

/*
 * Lets timeline clips start, queue, stop and resume skeleton animations on the objects that their
 * source names. Both behaviours first need a provider that permits animations and the table of
 * animation names, then go through the objects found. A flag makes each act once per pass of the
 * playhead, and OnPause clears it for the next pass.
 */
#include "client/battle/timeline/SkeletonClips.h"

#include <algorithm>

#include "client/GameTables.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

namespace {

/// Null when the clips may not move anything.
IVFXContextProvider* FindProvider(Engine::Object* bound) {
    // Another kind of bound object, a controller without a provider, or a provider that forbids
    // animations all end here as null. SimTimelineContext forbids them, so these clips do nothing
    // in timelines that follow the match.
    const auto* const controller = dynamic_cast<VFXContextProviderController*>(bound);
    IVFXContextProvider* const provider = controller ? controller->VfxContextProvider() : nullptr;
    return provider && provider->CanPlayAnimations() ? provider : nullptr;
}

std::shared_ptr<const SkeletonAnimationTypeTable> FindNames() {
    std::shared_ptr<const SkeletonAnimationTypeTable> names;
    if (Core::Configurations()) Core::Configurations()->TryGetConfiguration(names);
    return names;
}

}  // namespace

// An empty name counts as missing, which lets callers pass on the result of a failed table lookup.
bool SkeletonClipBehaviour::HasAnimation(const Engine::SkeletonData& data, const std::string& name) {
    return !name.empty() && data.FindMovement(name);
}

void SkeletonClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object* bound) {
    IVFXContextProvider* const provider = FindProvider(bound);
    const auto names = FindNames();
    if (!provider || !names || _consumed) return;
    // One entry per object is enough, as the skeleton does not depend on a place.
    for (const VFXSource::Source& source : Source.Get(*provider, 1)) {
        if (!source.HasSkeletonAnimation || !source.SkeletonAnimation->IsValid()) continue;
        // Set only once a valid skeleton is found, so until then the clip tries again on every
        // frame.
        _consumed = true;
        const Engine::SkeletonData& data = *source.SkeletonAnimation->GetSkeletonData();
        Engine::AnimationState& state = source.SkeletonAnimation->State();
        std::string name, next;
        names->TryGetValue(AnimationId, name);
        if (!HasAnimation(data, name) && FallBackAnimationId != 0) names->TryGetValue(FallBackAnimationId, name);
        // Negative track numbers become 0 before the conversion, which would otherwise turn them
        // into huge indices.
        const auto track = static_cast<size_t>(std::max(TrackIndex, 0));
        switch (PlayMode) {
            case AnimationMode::Set:
            case AnimationMode::Add:
                // A skeleton stopped earlier would not show the new animation. Scales other than 0
                // are kept.
                if (state.TimeScale == 0) state.TimeScale = 1;
                PlayMode == AnimationMode::Set ? state.Set(track, name, Loop) : state.Add(track, name, Loop);
                break;
            case AnimationMode::Pause:
                state.TimeScale = state.TimeScale == 0 ? 1 : 0;
                return;
            case AnimationMode::Unpause:
                break;
        }
        names->TryGetValue(AnimationOnEnd, next);
        if (HasAnimation(data, next)) state.Add(0, next, LoopOnEnd);
    }
}

void SkeletonPauseClipBehaviour::OnProcess(const Engine::ClipFrame&, Engine::Object* bound) {
    IVFXContextProvider* const provider = FindProvider(bound);
    if (!provider || !FindNames() || _consumed) return;
    for (const VFXSource::Source& source : Source.Get(*provider, 1)) {
        if (!source.HasSkeletonAnimation || !source.SkeletonAnimation->IsValid()) continue;
        _consumed = true;
        // Resume sets the scale to 1 whatever it was before the pause.
        source.SkeletonAnimation->State().TimeScale = PlayMode == Mode::Pause ? 0 : 1;
    }
}

}  // namespace Ostrels

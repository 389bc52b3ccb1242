/*
 * Carries animation requests from the simulation's SkeletonAnimator component to track 0 of a
 * skeleton. SetEntityView subscribes to a view's updates, SetSkeletonAnimation names the skeleton,
 * and they may come in either order. Each update then compares the component's Version with the
 * last one handled, so a request is carried out once.
 */
#include "client/battle/creatures/SimSkeletonAnimator.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

void SimSkeletonAnimator::InitialSetup() {
    if (_entityView) SetEntityView(_entityView.Get());
}

void SimSkeletonAnimator::SetEntityView(CustomEntityView* view) {
    _listener.Disconnect();
    _entityView = view;
    if (view)
        _listener = view->OnUpdateAction.Subscribe(
            [this](SimFrame& frame, SimKit::EntityRef entity, float) { OnUpdateAction(frame, entity); });
}

void SimSkeletonAnimator::SetSkeletonAnimation(Engine::SkeletonAnimation* skeleton) {
    _skeletonAnimation = skeleton;
}

void SimSkeletonAnimator::OnUpdateAction(SimFrame& frame, SimKit::EntityRef entity) {
    const SkeletonAnimator* animator = frame.Get<SkeletonAnimator>(entity);
    // _version stays as it is while the skeleton is missing, so a request that comes before the
    // model is carried out once the model is there.
    if (!animator || !_skeletonAnimation || !_skeletonAnimation->IsValid() || animator->Version == _version) return;
    _version = animator->Version;
    Engine::AnimationState& state = _skeletonAnimation->State();
    const SkeletonAnimationInfo& request = animator->Animation;
    Engine::TrackEntryRef entry;
    switch (request.Mode) {
        case AnimationMode::Pause:
            state.TimeScale = 0;
            return;
        case AnimationMode::Unpause:
            state.TimeScale = 1;
            break;
        case AnimationMode::Set:
        case AnimationMode::Add:
            // A Pause leaves the time scale at 0, where a new animation would stand still.
            if (state.TimeScale == 0) state.TimeScale = 1;
            entry = request.Mode == AnimationMode::Set ? state.Set(0, request.Name.View(), request.Loop)
                                                       : state.Add(0, request.Name.View(), request.Loop);
            break;
    }
    // RawValue counts 65536ths of a second: 98304 gives 1.5.
    constexpr float secondsPerUnit = 1.0f / 65536;
    const float start = static_cast<float>(request.StartTime.RawValue) * secondsPerUnit;
    if (entry && start > 0) entry->TrackTime = start;
    if (!animator->AnimationOnEnd.Name.Empty())
        state.Add(0, animator->AnimationOnEnd.Name.View(), animator->AnimationOnEnd.Loop);
}

}  // namespace Ostrels

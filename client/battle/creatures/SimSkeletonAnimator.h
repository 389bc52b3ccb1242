#pragma once
#include "client/battle/view/EntityView.h"

namespace Engine {
class SkeletonAnimation;
}

namespace Ostrels {

/// Lets a skeleton play what the match says that its creature does.
class SimSkeletonAnimator : public MonoObject {
    ENGINE_CLASS(SimSkeletonAnimator, MonoObject) { FIELD(_entityView); }

public:
    void SetEntityView(CustomEntityView* view);
    /// Null: nothing plays.
    void SetSkeletonAnimation(Engine::SkeletonAnimation* skeleton);
    Engine::SkeletonAnimation* SkeletonAnimation() const { return _skeletonAnimation.Get(); }

    void InitialSetup() override;
    void MonoDestroy() override { SetEntityView(nullptr); }
    void OnUpdateAction(SimFrame& frame, SimKit::EntityRef entity);

private:
    Engine::Ref<CustomEntityView> _entityView;
    Engine::Subscription _listener;
    Engine::Ref<Engine::SkeletonAnimation> _skeletonAnimation;
    int32_t _version = 0;  // of the last request that was done
};

}  // namespace Ostrels

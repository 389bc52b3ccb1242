#pragma once
#include <string>

#include "engine/skeleton/SkeletonAnimation.h"

namespace Ostrels {

/// Keeps an object on a bone of a skeleton.
class SkeletonBoneFollower : public Engine::Component {
    ENGINE_CLASS(SkeletonBoneFollower, Component) {
        FIELD(skeletonRenderer);
        FIELD(boneName);
        FIELD(followXPosition);
        FIELD(followYPosition);
        FIELD(followZPosition);
        FIELD(followBoneRotation);
        FIELD(followSkeletonFlip);
        FIELD(followLocalScale);
        FIELD(followParentWorldScale);
        FIELD(maintainedAxisOrientation);
        FIELD(initializeOnCreate);
    }

public:
    /// The axis that keeps its direction when only the parent is mirrored.
    enum class AxisOrientation : int32_t { XAxis = 1, YAxis = 2 };

    bool followXPosition = true;
    bool followYPosition = true;
    bool followZPosition = true;  // to 0 where the skeleton is the parent
    bool followBoneRotation = true;
    bool followSkeletonFlip = true;
    bool followLocalScale = false;
    bool followParentWorldScale = false;
    AxisOrientation maintainedAxisOrientation = AxisOrientation::XAxis;
    bool initializeOnCreate = true;

    Engine::SkeletonAnimation* SkeletonRenderer() const { return skeletonRenderer.Get(); }
    void SetSkeletonRenderer(Engine::SkeletonAnimation* renderer);
    void Initialize();
    /// False, and no bone, when the skeleton has none of that name.
    bool SetBone(const std::string& name);
    void HandleRebuildRenderer(Engine::SkeletonAnimation&) { Initialize(); }

    void OnCreate() override;
    void OnLateUpdate(float deltaTime) override;

private:
    void FollowInLocalSpace();
    /// Returns the sign of y that a mirrored skeleton needs.
    float FollowInWorldSpace();
    void FollowScale(float flipSign);

    Engine::Ref<Engine::SkeletonAnimation> skeletonRenderer;
    std::string boneName;
    bool valid = false;
    const Engine::SkeletonBone* bone = nullptr;  // of the present skeleton: a rebuild asks for it anew
    bool skeletonTransformIsParent = false;
    Engine::Subscription _listener;
};
constexpr std::pair<const char*, SkeletonBoneFollower::AxisOrientation> AxisOrientationNames[] = {
    {"XAxis", SkeletonBoneFollower::AxisOrientation::XAxis}, {"YAxis", SkeletonBoneFollower::AxisOrientation::YAxis}};
constexpr auto& NamesOf(SkeletonBoneFollower::AxisOrientation) {
    return AxisOrientationNames;
}

}  // namespace Ostrels

/*
 * Moves its object onto a skeleton's bone on each late update, with position, rotation and scale
 * taken over as the follow flags ask. Initialize ties it to the renderer and looks up the bone,
 * and runs again when the renderer is replaced or rebuilt, as the bone pointer holds for one
 * skeleton. OnLateUpdate then follows in local or in world space, and FollowScale comes last
 * because it needs the sign from that step.
 */
#include "client/battle/vfx/SkeletonBoneFollower.h"

#include <cmath>
#include <numbers>

namespace Ostrels {

void SkeletonBoneFollower::OnCreate() {
    if (initializeOnCreate) Initialize();
}

void SkeletonBoneFollower::SetSkeletonRenderer(Engine::SkeletonAnimation* renderer) {
    skeletonRenderer = renderer;
    Initialize();
}

void SkeletonBoneFollower::Initialize() {
    // The old subscription and bone go first, so an invalid renderer leaves neither a callback nor
    // a pointer into the former skeleton.
    _listener.Disconnect();
    bone = nullptr;
    valid = skeletonRenderer && skeletonRenderer->IsValid();
    if (!valid) return;
    _listener = skeletonRenderer->OnRebuild.Subscribe(
        [this](Engine::SkeletonAnimation& renderer) { HandleRebuildRenderer(renderer); });
    skeletonTransformIsParent = &skeletonRenderer->Owner() == Owner().Parent();
    if (!boneName.empty()) bone = skeletonRenderer->Skeleton().FindBone(boneName);
}

// A failed search clears the bone but leaves boneName as it was, so the next late update looks for
// the former bone again.
bool SkeletonBoneFollower::SetBone(const std::string& name) {
    bone = skeletonRenderer && skeletonRenderer->IsValid() ? skeletonRenderer->Skeleton().FindBone(name) : nullptr;
    if (bone) boneName = name;
    return bone != nullptr;
}

void SkeletonBoneFollower::OnLateUpdate(float) {
    if (!valid || !skeletonRenderer || !skeletonRenderer->IsValid()) return Initialize();
    if (!bone && (boneName.empty() || !SetBone(boneName))) return;
    float flipSign = 1;
    if (skeletonTransformIsParent) {
        FollowInLocalSpace();
    } else {
        flipSign = FollowInWorldSpace();
    }
    FollowScale(flipSign);
}

void SkeletonBoneFollower::FollowInLocalSpace() {
    const glm::vec3 own = Owner().LocalPosition();
    Owner().SetLocalPosition(
        {followXPosition ? bone->WorldX : own.x, followYPosition ? bone->WorldY : own.y, followZPosition ? 0 : own.z});
    if (!followBoneRotation) return;
    // A quaternion takes half the turn: A 0 and C 1 stand for 90 degrees, so cosine and sine are
    // those of 45.
    float halfAngle = std::atan2(bone->C, bone->A) * 0.5f;
    if (followLocalScale && bone->ScaleX() < 0) halfAngle += std::numbers::pi_v<float> / 2;
    Owner().SetLocalRotation(glm::quat(std::cos(halfAngle), 0, 0, std::sin(halfAngle)));
}

float SkeletonBoneFollower::FollowInWorldSpace() {
    const Engine::SceneObject& skeleton = skeletonRenderer->Owner();
    const glm::vec3 own = Owner().Position();
    const glm::vec3 target = skeleton.PointToWorld({bone->WorldX, bone->WorldY, 0});
    Owner().SetPosition(
        {followXPosition ? target.x : own.x, followYPosition ? target.y : own.y, followZPosition ? target.z : own.z});
    const glm::vec3 scale = skeleton.LossyScale();
    const glm::vec3 parent = Owner().Parent() ? Owner().Parent()->LossyScale() : glm::vec3(1);
    if (followBoneRotation) {
        float turn = bone->WorldRotationX();
        // A skeleton mirrored on one axis turns the other way, so 30 degrees become -30; mirrored
        // on both, the sense stays.
        if (scale.x * scale.y < 0) turn = -turn;
        const bool keepsX = followSkeletonFlip || maintainedAxisOrientation == AxisOrientation::XAxis;
        if (keepsX ? scale.x * parent.x < 0 : scale.y * parent.y < 0) turn += 180;
        if (followLocalScale && bone->ScaleX() < 0) turn += 180;
        glm::vec3 angles = Engine::EulerAngles(skeleton.Rotation());
        angles.z += turn;
        Owner().SetRotation(Engine::EulerRotation(angles));
    }
    return parent.y * scale.y * scale.x * parent.x >= 0 ? 1 : -1;
}

void SkeletonBoneFollower::FollowScale(float flipSign) {
    if (!followParentWorldScale && !followLocalScale && !followSkeletonFlip) return;
    glm::vec2 scale(1);
    if (followParentWorldScale && bone->Parent) scale = {bone->Parent->WorldScaleX(), bone->Parent->WorldScaleY()};
    if (followLocalScale) scale *= glm::vec2(bone->ScaleX(), bone->ScaleY());
    if (followSkeletonFlip) {
        const Engine::Skeleton& skeleton = skeletonRenderer->Skeleton();
        // With ScaleX -1 and ScaleY 1 the sign turns over, so a flipSign of -1 leaves y positive.
        scale.y *= skeleton.ScaleX * skeleton.ScaleY < 0 ? -flipSign : flipSign;
    }
    Owner().SetLocalScale({scale, 1});
}

}  // namespace Ostrels

/*
 * Sets up a creature's model in the scene: its scale, its facing, the space a camera needs, and a
 * shadow that follows a bone. It also finds places on the creature by name, for which it builds
 * two maps on first use. The facing is shared state: SetFacing stores it, and the look-up puts it
 * into the result and picks the team's side by it. Original scale and positions are captured
 * before they are overwritten, so later changes start from them and do not add up.
 */
#include "client/battle/creatures/MonsterModel.h"

#include <cmath>

#include "client/battle/view/BattleScenario.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"

namespace Ostrels {

namespace {

// Also serves as the test for "not captured yet" on the stored scale and bone position.
bool IsNearlyZero(glm::vec3 value) {
    return glm::dot(value, value) < 1e-10f;
}

}  // namespace

// --- Camera bounds ---

ICameraBoundsProvider::Info MonsterCameraBounds::GetBoundsForVirtualCamera(float verticalFov) const {
    const float scale = Owner().LossyScale().x;
    // A narrower view needs more distance: at half of REFERENCE_FOV the distance doubles. The
    // angle must not be 0.
    return {_cameraOffset * scale, _cameraDistance * scale * REFERENCE_FOV / verticalFov};
}

float MonsterCameraBounds::CalculateBoundsHeight(float verticalFov, float distance) {
    // Height seen at a distance: 90 degrees at distance 5 give 2 * 5 * tan(45) = 10.
    // CalculateDistanceFromHeight is the inverse and turns 10 back into 5.
    return 2 * distance * std::tan(glm::radians(verticalFov) / 2);
}

float MonsterCameraBounds::CalculateDistanceFromHeight(float verticalFov, float height) {
    return height / (2 * std::tan(glm::radians(verticalFov) / 2));
}

// --- The model ---

void MonsterModel::InitialSetup() {
    // The first call also captures the pivot's original scale.
    SetScale(1);
    if (_collider) {
        const glm::vec3 scale = _collider->Owner().LocalScale();
        _collider->Owner().SetLocalScale({scale.x, scale.y, 0.1f});
    }
    // MonoUpdate moves the shadow pivot, so its place is kept here first.
    if (_shadowPivot) _initialShadowPivotPosition = _shadowPivot->LocalPosition();
}

void MonsterModel::OnSetEntity(SimKit::EntityRef entity) {
    // The parts look themselves up in the battle by this reference, for example to find out
    // whether they are selected or visible.
    for (IMonsterModelPart* part : Owner().GetAllInChildren<IMonsterModelPart>(true)) part->SetEntityRef(entity);
}

void MonsterModel::SetScale(float scale) {
    _currentScaleFactor = scale;
    // Taken once, since the next line overwrites the pivot's scale. Read again on a later call, it
    // would contain the earlier factor, and 0.5 set twice would end at a quarter.
    if (IsNearlyZero(_initialScale)) _initialScale = _pivot->LocalScale() * INITIAL_SCALE_FACTOR;
    _pivot->SetLocalScale(scale * _initialScale * _modelScale);
}

void MonsterModel::SetFacing(bool invertFacing) {
    _flipX = invertFacing;
    _skeletonAnimation->SetZSpacing(-0.05f);
    _skeletonAnimation->SetSortingOrder(0);
    _rotatePivot->SetLocalEulerAngles({0, invertFacing ? 180 : 0, 0});
    const glm::vec3 scale = _flipPivot->LocalScale();
    // x is set to exactly 1 or -1, which IsFlipped relies on when it compares with -1.
    _flipPivot->SetLocalScale({invertFacing ? -1 : 1, scale.y, scale.z});
}

bool MonsterModel::IsFlipped() const {
    return _flipPivot && _flipPivot->LocalScale().x == -1;
}

bool MonsterModel::TryGetSkeletonAnimation(Engine::SkeletonAnimation*& skeleton) {
    skeleton = _skeletonAnimation.Get();
    return true;
}

bool MonsterModel::TryGetMonsterMaterial(MonsterMaterial*& material) {
    material = _monsterMaterial.Get();
    return material != nullptr;
}

ICameraBoundsProvider::Info MonsterModel::GetBoundsForVirtualCamera(float verticalFov) const {
    return _cameraBounds ? _cameraBounds->GetBoundsForVirtualCamera(verticalFov) : Info();
}

// --- Places by name ---

void MonsterModel::BuildBonesMap() {
    _hasBonesMap = true;
    // Stores indices, which are looked up in the skeleton's bones at the time of use. Of two bones
    // with the same name the first stays and the second is logged.
    const auto bones = _skeletonAnimation->Skeleton().Bones();
    for (size_t i = 0; i < bones.size(); ++i)
        if (!_bonesMap.try_emplace(bones[i].Name(), i).second)
            Logger::LogError("Duplicate bone name " + bones[i].Name(), this);
}

void MonsterModel::BuildReferencesMap() {
    _hasReferencesMap = true;
    // Goes down depth first and takes itself as an argument to recurse. An inactive child is
    // skipped with everything below it, and the roots themselves get no entry.
    const auto add = [this](const auto& self, Engine::SceneObject& parent) -> void {
        for (Engine::SceneObject* child : parent.Children()) {
            if (!child->IsActive()) continue;
            if (!_referenceTransformsMap.try_emplace(child->Name(), child).second)
                Logger::LogError("Duplicate reference transform name " + child->Name(), this);
            self(self, *child);
        }
    };
    for (const auto& root : _referenceTransforms)
        if (root) add(add, *root);
}

bool MonsterModel::TryGetTransformReference(std::string_view name, TransformReference& reference) {
    // The map waits for a valid skeleton. Until then a bone's name is not found here and the
    // search goes on below.
    if (!_hasBonesMap && _skeletonAnimation->IsValid()) BuildBonesMap();
    if (const auto bone = _bonesMap.find(name); bone != _bonesMap.end()) {
        const Engine::SkeletonBone& found = _skeletonAnimation->Skeleton().Bones()[bone->second];
        const Engine::SceneObject& skeleton = _skeletonAnimation->Owner();
        const glm::vec3 forward = _model->Forward();
        // Turns the model's forward direction into angles: a y of 0.5 gives a pitch of -30
        // degrees, and pointing along x gives a yaw of 90. The clamp matters because rounding
        // could push y past 1, where asin has no result.
        const float pitch = glm::degrees(-std::asin(glm::clamp(forward.y, -1.0f, 1.0f)));
        const float yaw = glm::degrees(std::atan2(forward.x, forward.z));
        // Bone coordinates are relative to the skeleton's object and have to be brought into the
        // world.
        reference.Position = skeleton.PointToWorld({found.WorldX, found.WorldY, 0});
        reference.Rotation = Engine::EulerRotation({pitch, yaw, found.WorldRotationX()});
        reference.UniformScale = std::abs(skeleton.LossyScale().x);
        reference.FlipX = _flipX;
        return true;
    }
    if (!_hasReferencesMap) BuildReferencesMap();
    if (const auto place = _referenceTransformsMap.find(name);
        place != _referenceTransformsMap.end() && place->second) {
        const Engine::SceneObject& found = *place->second;
        reference = {found.Position(), found.Rotation(), std::abs(found.LossyScale().x), _flipX};
        return true;
    }
    reference = {};
    auto* scenario = Core::GetModule<BattleScenario>();
    // Last come the places of the scenario. Those of the creature's own side go first, so they win
    // over a general place of the same name.
    const auto side = _flipX ? Client::BattleSlot::Category::RemoteTeam : Client::BattleSlot::Category::LocalTeam;
    return scenario && (scenario->TryGetTeamTransformReference(side, name, reference) ||
                        scenario->TryGetTransformReference(name, reference));
}

// --- The shadow ---

glm::vec3 MonsterModel::ShadowBonePosition() const {
    const Engine::SkeletonBone* bone =
        _skeletonAnimation->IsValid() ? _skeletonAnimation->Skeleton().FindBone(_shadowBoneName) : nullptr;
    return bone ? glm::vec3(bone->WorldX, bone->WorldY, 0) : glm::vec3(0);
}

void MonsterModel::MonoUpdate(float /*deltaTime*/) {
    if (!_shadowPivot) return;
    const glm::vec3 bone = ShadowBonePosition();
    // The first position that is not zero becomes the rest position. ShadowBonePosition gives zero
    // while the skeleton or bone is missing, so the capture is tried again next frame.
    if (IsNearlyZero(_initialShadowBonePosition)) _initialShadowBonePosition = bone;
    const glm::vec3 moved = bone - _initialShadowBonePosition;
    const float sign = _model->LocalScale().x >= 0 ? 1 : -1;
    // The shadow shrinks as the bone rises: 2 up with a _shadowDeltaFactor of 0.1 gives 1 - 0.2 =
    // 0.8.
    const float size = 1 - moved.y * _shadowDeltaFactor;
    _shadowPivot->SetLocalScale(_currentScaleFactor * glm::vec3(sign * size, size, size));
    // Follows the bone sideways only; its height already went into the size.
    _shadowPivot->SetLocalPosition(_initialShadowPivotPosition + glm::vec3(moved.x, 0, 0));
    glm::quat rotation = _shadowPivot->Rotation();
    // Replacing one component leaves a quaternion that is no longer of unit length, so it is
    // normalized before use. One of length 0 cannot be, and is skipped.
    rotation.y = _model->Rotation().y;
    if (glm::dot(rotation, rotation) > 0) _shadowPivot->SetRotation(glm::normalize(rotation));
}

}  // namespace Ostrels

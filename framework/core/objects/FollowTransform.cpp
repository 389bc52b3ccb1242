/*
 * Copies the chosen axes of a target's transform, once in MonoStart and then, unless that was
 * enough, in a routine that repeats Update at every step.
 */
#include "framework/core/objects/FollowTransform.h"

#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {

void FollowTransform::MonoStart() {
    if (!_targetTransform) return;
    Update();
    if (!_onlyOnStart) _routineRef = ContextObjectUtils::AddRoutine(this, 0, Follow(), _updateMode);
}

Enumerator FollowTransform::Follow() {
    // Tested before each step because Update dereferences the target. Once the routine has ended,
    // a new target does not start it again.
    while (_targetTransform) {
        Update();
        co_yield NextStep;
    }
}

void FollowTransform::Update() {
    Engine::SceneObject& own = Owner();
    const Engine::SceneObject& target = *_targetTransform;
    own.SetLocalScale(_copyScale.Choose(target.LocalScale(), own.LocalScale()));
    own.SetPosition(_followPosition.Choose(target.Position(), own.Position()));
    // With all three axes the quaternion is copied whole, without the detour through Euler angles,
    // which are not unique.
    if (_followRotation.X && _followRotation.Y && _followRotation.Z) {
        own.SetRotation(target.Rotation());
    } else if (_followRotation.X || _followRotation.Y || _followRotation.Z) {
        const glm::vec3 angles =
            _followRotation.Choose(glm::eulerAngles(target.Rotation()), glm::eulerAngles(own.Rotation()));
        own.SetRotation(glm::quat(angles));
    }
}

}  // namespace Ostrels

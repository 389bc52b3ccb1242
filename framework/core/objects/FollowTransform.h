/*
 * Declares a component that follows the transform of a target, with a separate choice of axes for
 * position, rotation and scale. The target and the axes are read at every step, so the setters
 * also affect a routine that is already running.
 */
#pragma once
#include <glm/vec3.hpp>

#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

/// Keeps its object where another one is.
class FollowTransform : public MonoObject {
    ENGINE_CLASS(FollowTransform, MonoObject) {
        FIELD(_updateMode);
        FIELD(_onlyOnStart);
        FIELD(_followPosition);
        FIELD(_followRotation);
        FIELD(_copyScale);
        FIELD(_targetTransform);
    }

public:
    /// Which axes to follow.
    struct Axes {
        ENGINE_RECORD(Axes) {
            FIELD(X);
            FIELD(Y);
            FIELD(Z);
        }

    public:
        bool X = false, Y = false, Z = false;

        // Picks axis by axis: with only Y set, followed (1, 2, 3) and own (7, 8, 9) give (7, 2,
        // 9).
        glm::vec3 Choose(glm::vec3 followed, glm::vec3 own) const {
            return {X ? followed.x : own.x, Y ? followed.y : own.y, Z ? followed.z : own.z};
        }
    };

    // Needed before MonoStart: without a target there, no routine is started.
    void SetTarget(Engine::SceneObject* target) { _targetTransform = target; }
    void SetFollowed(Axes position, Axes rotation, Axes scale) {
        _followPosition = position;
        _followRotation = rotation;
        _copyScale = scale;
    }

    void MonoStart() override;
    void MonoDestroy() override { _routineRef.Kill(); }

private:
    Enumerator Follow();
    void Update();

    // Read once, in MonoStart, like _onlyOnStart; a later change does not reach the running
    // routine.
    UpdateMode _updateMode = UpdateMode::Update;
    bool _onlyOnStart = false;
    Axes _followPosition{true, true, true};
    /// Turns about each axis of the world.
    Axes _followRotation;
    Axes _copyScale;
    Engine::Ref<Engine::SceneObject> _targetTransform;
    RoutineRef _routineRef;
};

}  // namespace Ostrels

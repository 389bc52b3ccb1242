// Where a camera of the scene looks from. Its brain takes the place of one virtual camera after the other.
#pragma once
#include <vector>

#include "engine/world/SceneObject.h"

namespace Engine {

/// Shakes the virtual camera on the same object. With an amplitude of 0 it stands still.
class CameraNoise final : public Component {
    ENGINE_CLASS(CameraNoise, Component) {
        FIELD(AmplitudeGain);
        FIELD(FrequencyGain);
    }

public:
    /// World units.
    float AmplitudeGain = 0;
    /// About how often it swings in a second.
    float FrequencyGain = 0;

    void Advance(float seconds) { _phase += seconds * FrequencyGain; }
    /// How far the camera stands off its place, in its own directions.
    glm::vec3 Offset() const;

private:
    float _phase = 0;  // swings so far, so that a new frequency makes no jump
};

/// Base of every kind of virtual camera. The place is that of its object.
class VirtualCameraBase : public Component {
    ENGINE_CLASS(VirtualCameraBase, Component) { FIELD(Priority); }

public:
    /// The highest of those that are active counts; of equal ones the last in the tree.
    int Priority = 10;

    /// Vertical, degrees.
    virtual float FieldOfView() const = 0;
};

/// The plain kind.
class VirtualCamera final : public VirtualCameraBase {
    ENGINE_CLASS(VirtualCamera, VirtualCameraBase) { FIELD(_fieldOfView); }

public:
    float FieldOfView() const override { return _fieldOfView; }
    void SetFieldOfView(float degrees) { _fieldOfView = degrees; }

private:
    float _fieldOfView = 60;
};

/// Moves the scene camera on the same object to the active virtual camera in every late update, or
/// only when asked.
class CameraBrain final : public Component {
    ENGINE_CLASS(CameraBrain, Component) { FIELD(UpdatesManually); }

public:
    bool UpdatesManually = false;

    /// Null while there is none.
    VirtualCameraBase* ActiveVirtualCamera() const;
    void ManualUpdate();
    void OnLateUpdate(float deltaTime) override;

private:
    mutable std::vector<Ref<VirtualCameraBase>> _known;
    mutable uint32_t _treeVersion = 0;
};

}  // namespace Engine

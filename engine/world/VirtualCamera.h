// Where a camera of the scene looks from. Its brain goes from one virtual camera to the next.
#pragma once
#include <optional>
#include <vector>

#include "engine/world/Curve.h"
#include "engine/world/Event.h"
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

/// What a virtual camera sees from.
struct CameraView {
    glm::vec3 Position{0};
    glm::quat Rotation{1, 0, 0, 0};
    float FieldOfView = 60;  // vertical, degrees
};

/// Base of every kind of virtual camera. The place is that of its object.
class VirtualCameraBase : public Component {
    ENGINE_CLASS(VirtualCameraBase, Component) { FIELD(Priority); }

public:
    /// The highest of those that are active counts; of equal ones the last in the tree.
    int Priority = 10;

    /// Vertical, degrees.
    virtual float FieldOfView() const = 0;
    /// Moves the camera to where it should be now. `seconds` since the last time.
    virtual void Refresh(float /*seconds*/) {}
};

/// The plain kind. A FramingBody or DollyBody on the same object moves it; otherwise it stays where it is put.
class VirtualCamera final : public VirtualCameraBase {
    ENGINE_CLASS(VirtualCamera, VirtualCameraBase) {
        FIELD(_fieldOfView);
        FIELD(_follow);
        FIELD(_lookAt);
    }

public:
    float FieldOfView() const override { return _fieldOfView; }
    void SetFieldOfView(float degrees) { _fieldOfView = degrees; }
    SceneObject* Follow() const { return _follow.Get(); }
    void SetFollow(SceneObject* target) { _follow = target; }
    /// What it turns to; without one it keeps its own rotation.
    SceneObject* LookAt() const { return _lookAt.Get(); }
    void SetLookAt(SceneObject* target) { _lookAt = target; }

    void Refresh(float seconds) override;

private:
    float _fieldOfView = 60;
    Ref<SceneObject> _follow, _lookAt;
};

/// Keeps the followed object in the middle of the picture, at a distance, without turning the camera.
class FramingBody final : public Component {
    ENGINE_CLASS(FramingBody, Component) {
        FIELD(TrackedObjectOffset);
        FIELD(CameraDistance);
        FIELD(Damping);
    }

public:
    /// What is in the middle, from the followed object and turned with it. World units.
    glm::vec3 TrackedObjectOffset{0};
    float CameraDistance = 10;
    /// Seconds that it takes to catch up.
    float Damping = 0;

private:
    friend class VirtualCamera;
    std::optional<glm::vec3> _last;
};

/// Moves the camera along a smooth path.
class DollyBody final : public Component {
    ENGINE_CLASS(DollyBody, Component) {
        FIELD(_path, Required);
        FIELD(PathPosition);
    }

public:
    /// 0 at the first point, 1 at the last.
    float PathPosition = 0;
    glm::vec3 PointAt(float position) const;

private:
    std::vector<glm::vec3> _path;  // in the space of the camera's parent
};

enum class BlendStyle { Cut, EaseInOut, EaseIn, EaseOut, Linear, Custom };
constexpr std::pair<const char*, BlendStyle> BlendStyleNames[] = {
    {"Cut", BlendStyle::Cut},         {"EaseInOut", BlendStyle::EaseInOut}, {"EaseIn", BlendStyle::EaseIn},
    {"EaseOut", BlendStyle::EaseOut}, {"Linear", BlendStyle::Linear},       {"Custom", BlendStyle::Custom}};
constexpr auto& NamesOf(BlendStyle) {
    return BlendStyleNames;
}

/// How the picture goes from one virtual camera to the next.
struct CameraBlend {
    ENGINE_RECORD(CameraBlend) {
        FIELD(Style);
        FIELD(Time);
        FIELD(CustomCurve);
    }
    BlendStyle Style = BlendStyle::Cut;
    float Time = 0;     // seconds
    Curve CustomCurve;  // from 0 to 1 over times from 0 to 1

    /// How much of the new camera shows.
    float WeightAt(float seconds) const;
    bool IsCut() const { return Style == BlendStyle::Cut || Time <= 0; }
};

/// Moves the scene camera on the same object to the active virtual camera in every late update, or
/// only when asked.
class CameraBrain final : public Component {
    ENGINE_CLASS(CameraBrain, Component) {
        FIELD(UpdatesManually);
        FIELD(DefaultBlend);
    }

public:
    bool UpdatesManually = false;
    /// Taken when another camera becomes active; changing it leaves a running blend alone.
    CameraBlend DefaultBlend;

    /// Null while there is none.
    VirtualCameraBase* ActiveVirtualCamera() const;
    /// Shows this one, whatever the priorities say, until it is given null or the camera is gone.
    void SetOverride(VirtualCameraBase* camera) { _override = camera; }

    /// A cut still counts as a blend while OnCut tells of it.
    bool IsBlending() const { return _isCutting || _blendTime < _blend.Time; }
    float BlendTime() const { return _blendTime; }       // seconds so far
    float BlendDuration() const { return _blend.Time; }  // 0 when nothing was blended
    /// Another camera shows at once, without a blend.
    Event<CameraBrain&> OnCut;

    void ManualUpdate();
    void OnLateUpdate(float deltaTime) override;

private:
    CameraView ViewOf(VirtualCameraBase& camera, float seconds) const;

    mutable std::vector<Ref<VirtualCameraBase>> _known;
    mutable uint32_t _treeVersion = 0;
    Ref<VirtualCameraBase> _override, _current, _previous;
    /// What showed when the blend began, once its camera is gone or was itself blended.
    CameraView _from, _shown;
    bool _isFromFrozen = true, _hasShown = false, _isCutting = false;
    CameraBlend _blend;
    float _blendTime = 0;
    int32_t _lastFrame = 0;
};

}  // namespace Engine

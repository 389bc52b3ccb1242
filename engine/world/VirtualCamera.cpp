/*
 * Places the scene camera by way of virtual cameras and blends between them. In a late update, or
 * when asked, the brain picks the active virtual camera, lets it move itself through Refresh, adds
 * the shake, mixes the result with the camera before it and writes the outcome to its own object.
 * The picture shown last is kept, so that a switch in the middle of a blend starts from what is on
 * the screen.
 */
#include "engine/world/VirtualCamera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {

// Each swing is the mean of two sines and stays between -1 and 1, so no axis goes further than
// AmplitudeGain. The axes start at different places and run at different speeds, or the shake
// would follow one straight line.
glm::vec3 CameraNoise::Offset() const {
    // Two swings that never meet in the same way look irregular.
    const auto swing = [this](float speed, float start) {
        const float turn = 2 * std::numbers::pi_v<float> * (_phase * speed + start);
        return (std::sin(turn) + std::sin(turn * 2.37f)) / 2;
    };
    return AmplitudeGain * glm::vec3(swing(1, 0.13f), swing(1.19f, 0.41f), swing(0.83f, 0.77f));
}

// --- Virtual cameras

void VirtualCamera::Refresh(float seconds) {
    SceneObject& owner = Owner();
    // The order counts: framing overrides the place on the path when both are enabled, and the
    // turn at the end works from the final position.
    if (const auto* const dolly = owner.Get<DollyBody>(); dolly && dolly->IsEnabled()) {
        owner.SetLocalPosition(dolly->PointAt(dolly->PathPosition));
    }
    auto* const framing = owner.Get<FramingBody>();
    if (framing && framing->IsEnabled() && _follow) {
        const glm::vec3 wanted = _follow->Position() + _follow->Rotation() * framing->TrackedObjectOffset -
                                 owner.Forward() * framing->CameraDistance;
        const bool jumps = framing->Damping <= 0 || !framing->_last;
        // The share follows the time passed, whatever the frame rate. With a Damping of 1, 0.25
        // seconds cover 1 - exp(-1), about 63 percent of the way, and a full second about 98; 0
        // seconds move nothing.
        const float share = jumps ? 1 : 1 - std::exp(-seconds * 4 / framing->Damping);
        framing->_last = jumps ? wanted : glm::mix(*framing->_last, wanted, share);
        owner.SetPosition(*framing->_last);
    }
    if (!_lookAt) return;
    const glm::vec3 direction = _lookAt->Position() - owner.Position();
    // Closer than 0.001 units there is no usable direction, and the camera keeps its rotation.
    if (glm::dot(direction, direction) > 1e-6f) owner.SetForward(direction);
}

glm::vec3 DollyBody::PointAt(float position) const {
    if (_path.empty()) return Owner().LocalPosition();
    const int last = static_cast<int>(_path.size()) - 1;
    const float along = std::clamp(position, 0.0f, 1.0f) * static_cast<float>(last);
    // With five points, position 0.6 gives along 2.4: segment 2 and t 0.4. Position 1 gives 4,
    // which is held at segment 3 with t 1, so the end belongs to the last segment. A single point
    // gives segment 0 and t 0.
    const int from = std::min(static_cast<int>(along), std::max(last - 1, 0));
    const float t = along - static_cast<float>(from);
    const auto point = [&](int index) { return _path[static_cast<size_t>(std::clamp(index, 0, last))]; };
    // Passes through every point, in the direction of its neighbours.
    const glm::vec3 a = point(from), b = point(from + 1);
    const glm::vec3 out = (b - point(from - 1)) * 0.5f, in = (point(from + 2) - a) * 0.5f;
    const float t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a + (t3 - 2 * t2 + t) * out + (3 * t2 - 2 * t3) * b + (t3 - t2) * in;
}

// --- Blending

float CameraBlend::WeightAt(float seconds) const {
    if (IsCut() || seconds >= Time) return 1;
    const float t = std::clamp(seconds / Time, 0.0f, 1.0f);
    switch (Style) {
        case BlendStyle::EaseInOut:
            return t * t * (3 - 2 * t);
        case BlendStyle::EaseIn:
            return t * t;
        case BlendStyle::EaseOut:
            return t * (2 - t);
        case BlendStyle::Custom:
            return CustomCurve.Points.empty() ? t : CustomCurve.At(t);
        case BlendStyle::Cut:
        case BlendStyle::Linear:
            break;
    }
    return t;
}

VirtualCameraBase* CameraBrain::ActiveVirtualCamera() const {
    if (_override && _override->IsActiveAndEnabled()) return _override.Get();
    const World& world = GetWorld();
    // Only the search through the tree is cached. Priorities and activity are read on each call,
    // so they may change without a new TreeVersion.
    if (_treeVersion != world.TreeVersion()) {
        _treeVersion = world.TreeVersion();
        _known.clear();
        for (const SceneObject* root : world.Roots()) {
            for (VirtualCameraBase* camera : root->GetAllInChildren<VirtualCameraBase>()) _known.emplace_back(camera);
        }
    }
    VirtualCameraBase* active = nullptr;
    for (const Ref<VirtualCameraBase>& camera : _known) {
        if (camera && camera->IsActiveAndEnabled() && (!active || camera->Priority >= active->Priority)) {
            active = camera.Get();
        }
    }
    return active;
}

CameraView CameraBrain::ViewOf(VirtualCameraBase& camera, float seconds) const {
    camera.Refresh(seconds);
    const SceneObject& place = camera.Owner();
    CameraView view{place.Position(), place.Rotation(), camera.FieldOfView()};
    if (auto* const noise = camera.Get<CameraNoise>(); noise && noise->IsEnabled()) {
        noise->Advance(seconds);
        // The shake goes into the view alone; on the object it would add up from frame to frame.
        view.Position += view.Rotation * noise->Offset();
    }
    return view;
}

void CameraBrain::ManualUpdate() {
    VirtualCameraBase* const active = ActiveVirtualCamera();
    if (!active) return;
    // A second call in one frame shows changes at once, but no time has passed.
    const FrameClock& clock = GetWorld().Clock;
    const float seconds = clock.Frame() == _lastFrame ? 0 : clock.DeltaTime();
    _lastFrame = clock.Frame();

    bool isCut = false;
    if (_current != active) {
        const bool isFirst = !_hasShown;
        // A camera that is gone or was itself blended to leaves the picture that it showed last.
        _isFromFrozen = !_current || IsBlending();
        _from = _shown;
        _previous = _current;
        _current = active;
        _blend = DefaultBlend;
        // A Time of 0 makes IsBlending false, so the first camera shows at once; unlike a later
        // cut it raises no OnCut.
        if (isFirst || _blend.IsCut()) _blend.Time = 0;
        _blendTime = 0;
        isCut = !isFirst && _blend.Time == 0;
    } else {
        _blendTime = std::min(_blendTime + seconds, _blend.Time);
    }
    CameraView view = ViewOf(*active, seconds);
    if (IsBlending()) {
        // The camera left behind keeps moving during the blend while its object is active;
        // otherwise _from stays at the last view.
        if (!_isFromFrozen && _previous && _previous->Owner().IsActive()) _from = ViewOf(*_previous, seconds);
        const float weight = _blend.WeightAt(_blendTime);
        view.Position = glm::mix(_from.Position, view.Position, weight);
        view.Rotation = glm::slerp(_from.Rotation, view.Rotation, weight);
        view.FieldOfView = glm::mix(_from.FieldOfView, view.FieldOfView, weight);
    }
    _shown = view;
    _hasShown = true;
    Owner().SetPosition(view.Position);
    Owner().SetRotation(view.Rotation);
    if (auto* const camera = Get<SceneCamera>()) camera->SetFieldOfView(view.FieldOfView);
    if (!isCut) return;
    _isCutting = true;
    OnCut.Raise(*this);
    _isCutting = false;
}

void CameraBrain::OnLateUpdate(float) {
    if (!UpdatesManually) ManualUpdate();
}

}  // namespace Engine

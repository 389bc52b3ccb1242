/*
 * Moves a content behind its viewport by shifting its anchored position, and reads the scroll
 * position back from where the two rectangles stand. Bars and wheel go through SetPosition, which
 * clamps and ends a glide; dragging and gliding use MoveTo, which may leave the range. During a
 * drag OnLateUpdate measures a speed, and after it Glide uses that speed up or brings the content
 * back to an end. The bars are set without notifying, since their event would call SetPosition and
 * stop the glide.
 */
#include "engine/ui/ScrollArea.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/vector_relational.hpp>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr float Slowing = 0.06f;     // part of a push that is left after a second
constexpr float LeastSpeed = 8;      // units a second
constexpr float ReturnTime = 0.08f;  // in which two thirds of the way back to an end are done

/// The farther beyond an end, the harder to pull.
float Resisted(float beyond, float viewport) {
    if (viewport <= 0) return 0;
    // Grows ever more slowly and stays below the viewport's size: 100 units beyond in a viewport
    // of 200 give about 43.
    return (1 - 1 / (std::abs(beyond) * 0.55f / viewport + 1)) * viewport * (beyond < 0 ? -1.0f : 1.0f);
}

}  // namespace

void ScrollArea::OnCreate() {
    const auto connect = [this](const Ref<ScrollBar>& bar, int axis) {
        if (!bar) return;
        bar->OnValueChanged.AddAuthored([this, axis](float value) {
            glm::vec2 position = Position();
            position[axis] = Range()[axis] * value;
            SetPosition(position);
        });
    };
    connect(_horizontalBar, 0);
    connect(_verticalBar, 1);
}

glm::vec2 ScrollArea::Range() const {
    return glm::max(_content->Size() - Viewport().Size(), glm::vec2(0));
}

glm::vec2 ScrollArea::Position() const {
    const Rect content = _content->LocalRect(), view = Viewport().LocalRect();
    const glm::vec2 place(_content->LocalPosition());
    // The y axis points up, so a content pushed above the view's top has a positive position.
    return {view.X - (place.x + content.X), place.y + content.Top() - view.Top()};
}

void ScrollArea::MoveTo(glm::vec2 position) {
    const glm::vec2 change = position - Position();
    if (change == glm::vec2(0)) return;
    _content->SetAnchoredPosition(_content->AnchoredPosition() + glm::vec2(-change.x, change.y));
    OnMoved.Raise();
}

void ScrollArea::SetPosition(glm::vec2 position) {
    StopMoving();
    MoveTo(glm::clamp(position, glm::vec2(0), Range()));
    // Otherwise a jump during a drag would count as speed in the next OnLateUpdate.
    _lastPosition = Position();
}

void ScrollArea::OnPointerDown(const PointerEvent&) {
    StopMoving();
}

void ScrollArea::OnDragBegin(const PointerEvent& event) {
    // Taken where the drag begins, not from PressPosition, so that the way before it does not make
    // the content jump.
    _isDragged = GetWorld().Ui->TryFindLocal(Viewport(), event.Position, _pressPoint);
    _positionAtPress = _lastPosition = Position();
}

void ScrollArea::OnDrag(const PointerEvent& event) {
    glm::vec2 point;
    if (!_isDragged || !GetWorld().Ui->TryFindLocal(Viewport(), event.Position, point)) return;
    const glm::vec2 way = point - _pressPoint, range = Range(), view = Viewport().Size();
    // Counted from the start of the drag, so that the resistance acts on the plain position and
    // not on its own former result.
    glm::vec2 position = _positionAtPress + glm::vec2(_horizontal ? -way.x : 0, _vertical ? way.y : 0);
    for (int axis = 0; axis < 2; ++axis) {
        const float inside = std::clamp(position[axis], 0.0f, range[axis]);
        position[axis] = inside + Resisted(position[axis] - inside, view[axis]);
    }
    MoveTo(position);
}

void ScrollArea::OnDragEnd(const PointerEvent&) {
    _isDragged = false;
}

void ScrollArea::OnScroll(const PointerEvent& event) {
    const glm::vec2 step = event.Scroll * _wheelStep;
    // Without vertical movement, the vertical wheel step moves the content sideways too.
    const float sideways = _vertical ? -step.x : -step.x - step.y;
    SetPosition(Position() + glm::vec2(_horizontal ? sideways : 0, _vertical ? -step.y : 0));
}

void ScrollArea::OnLateUpdate(float) {
    if (!_content) return;
    const float deltaTime = GetWorld().Clock.UnscaledDeltaTime();
    if (_isDragged && deltaTime > 0) {
        const glm::vec2 position = Position();
        // At 60 frames a second a new measurement weighs 0.2, which evens out jitter. Holding
        // still before letting go makes the speed run down.
        _velocity = glm::mix(_velocity, (position - _lastPosition) / deltaTime, std::min(deltaTime * 12, 1.0f));
        _lastPosition = position;
    } else if (!_isDragged) {
        Glide(deltaTime);
    }
    UpdateBar(_horizontalBar.Get(), 0);
    UpdateBar(_verticalBar.Get(), 1);
}

void ScrollArea::Glide(float deltaTime) {
    const glm::vec2 range = Range();
    glm::vec2 position = Position();
    for (int axis = 0; axis < 2; ++axis) {
        if (axis == 0 ? !_horizontal : !_vertical) continue;
        const float end = std::clamp(position[axis], 0.0f, range[axis]), beyond = position[axis] - end;
        if (beyond != 0) {
            // A glide may step past an end; the next call then drops the speed and eases back, at
            // a pace independent of the frame rate.
            _velocity[axis] = 0;
            const float left = beyond * std::exp(-deltaTime / ReturnTime);
            position[axis] = std::abs(left) < 0.25f ? end : end + left;
        } else if (_velocity[axis] != 0) {
            _velocity[axis] *= std::pow(Slowing, deltaTime);
            if (std::abs(_velocity[axis]) < LeastSpeed) _velocity[axis] = 0;
            position[axis] += _velocity[axis] * deltaTime;
        }
    }
    MoveTo(position);
}

void ScrollArea::UpdateBar(ScrollBar* bar, int axis) const {
    if (!bar) return;
    const float range = Range()[axis], view = Viewport().Size()[axis];
    bar->Owner().SetActive(range > 0.5f);
    // A view of 200 with a range of 300 gives a handle of 0.4.
    bar->SetSize(range > 0 ? view / (view + range) : 1);
    bar->SetWithoutNotify(range > 0 ? Position()[axis] / range : 0);
}

}  // namespace Engine

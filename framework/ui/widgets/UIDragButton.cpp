/*
 * Follows one finger from press to tap or drag. OnPointerDown remembers the finger, and MonoUpdate
 * then polls its touch and hands its moves to Follow, which goes from None through CheckThreshold
 * to OnDrag. A manager, if there is one, holds the button that is current, and the others ignore
 * presses meanwhile. The end of a drag, a cancel and a disable each give that place up and reset
 * the state.
 */
#include "framework/ui/widgets/UIDragButton.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "framework/core/modules/Core.h"
#include "framework/ui/input/InputModule.h"

namespace Ostrels {
namespace {

constexpr float CatchUpSpeed = 10;  // the button reaches the finger in a tenth of a second

bool TryGetTouch(int32_t id, Engine::Touch& touch) {
    const InputModule* const input = Core::Input();
    return input && input->TryGetTouch(id, touch);
}

}  // namespace

void UIDragButton::InitialSetup() {
    if (!_rectTransform) _rectTransform = &Owner();
    if (!_canvas) _canvas = Owner().GetInParents<Engine::Canvas>();
}

bool UIDragButton::IsCurrent() const {
    return !_manager || !_manager->Current() || _manager->Current() == this;
}

void UIDragButton::ClearCurrent() {
    // Gives up only its own place, so that a late release cannot push out another button.
    if (_manager && _manager->Current() == this) _manager->SetCurrent(nullptr);
}

void UIDragButton::Reset() {
    _isBeingTouched = false;
    _fingerId = -1;
    _dragState = DragState::None;
}

void UIDragButton::OnPointerDown(const Engine::PointerEvent& event) {
    Engine::Touch touch;
    if (!_interactable || !IsCurrent() || !TryGetTouch(event.PointerId, touch)) return;
    if (_manager) _manager->SetCurrent(this);
    _fingerId = touch.FingerId;
    OnPointerDownEvent.Raise(touch);
    _isBeingTouched = true;
}

void UIDragButton::OnPointerUp(const Engine::PointerEvent&) {
    if (IsBeingDragged()) return;  // MonoUpdate sees the end of a drag
    ClearCurrent();
    Reset();
}

void UIDragButton::OnPointerClick(const Engine::PointerEvent& event) {
    Engine::Touch touch;
    // A release that ended a drag is no tap.
    if (!IsCurrent() || !_interactable || IsBeingDragged() || Core::Time()->Frame() == _dragEndFrame) return;
    if (TryGetTouch(event.PointerId, touch)) OnClickEvent.Raise(touch);
}

void UIDragButton::OnPointerExit(const Engine::PointerEvent& event) {
    if (IsBeingDragged()) return;
    Engine::Touch touch;
    const bool hasTouch = TryGetTouch(event.PointerId, touch);
    // Another finger that slides across changes nothing.
    if (_isBeingTouched && hasTouch && touch.FingerId != _fingerId) return;
    ClearCurrent();
    // The finger stays remembered, so a fast one that has already left the button can still start
    // a drag in Follow.
    _dragState = DragState::None;
    if (hasTouch) OnPointerExitEvent.Raise(touch);
}

void UIDragButton::MonoUpdate(float deltaTime) {
    Engine::Touch touch;
    if (!_isBeingTouched || !TryGetTouch(_fingerId, touch) || touch.FingerId != _fingerId) return;
    if (IsBeingDragged() && touch.Phase == Engine::TouchPhase::Ended) {
        // Raised before the reset, so listeners still find the button dragged and its finger id
        // set.
        OnDragEndEvent.Raise(touch);
        _dragEndFrame = Core::Time()->Frame();
        ClearCurrent();
        Reset();
    } else if (touch.Phase == Engine::TouchPhase::Moved) {
        Follow(touch, deltaTime);
    }
}

void UIDragButton::Follow(const Engine::Touch& touch, float deltaTime) {
    if (!_canDrag) return OnTryDragWhenDisabledEvent.Raise(touch);
    if (!_rectTransform) return;
    if (_dragState == DragState::None) {
        // The way is measured from the first move seen here, not from the press.
        _initialDragPosition = touch.Position;
        _initialPosition = glm::vec2(_rectTransform->Position());
        _dragState = DragState::CheckThreshold;
    }
    if (_dragState == DragState::CheckThreshold) {
        const float threshold = _manager ? _manager->DragThreshold() : _dragThreshold;
        const glm::vec2 way = touch.Position - _initialDragPosition;
        // Compares squares to spare a root. With a threshold of 10, a way of (6, 8) gives 100 and
        // still waits; (7, 8) gives 113 and starts the drag.
        if (glm::dot(way, way) <= threshold * threshold) return;
        // A fast finger leaves the button before it drags it, and another one may have been touched since.
        if (!IsCurrent()) return Reset();
        // Claimed again, because OnPointerExit may have given the place up.
        if (_manager) _manager->SetCurrent(this);
        _dragState = DragState::OnDrag;
        OnDragStartEvent.Raise(touch);
        _lerpFingerPosition = 0;
    }
    // A listener may have cancelled it.
    if (IsBeingDragged()) OnDragUpdateEvent.Raise(touch);
    // Checked once more, since a listener of the update may cancel as well.
    if (!IsBeingDragged() || !_rectTransform) return;
    if (_useFingerPosition) {
        _lerpFingerPosition += deltaTime * CatchUpSpeed;
        const glm::vec2 wanted = touch.Position + _fingerPositionOffset;
        // At 0.02 seconds a frame the share grows by 0.2, so the button slides from its old place
        // and meets the finger on the fifth step instead of jumping there.
        const float part = std::clamp(_lerpFingerPosition, 0.0f, 1.0f);
        _rectTransform->SetPosition({_initialPosition + (wanted - _initialPosition) * part, 0});
    } else {
        const float scale = _canvas ? _canvas->ScaleFactor() : 1;
        // Touches move in screen pixels and anchored positions in canvas units: at a scale of 2, a
        // move of 10 pixels shifts the button by 5.
        _rectTransform->SetAnchoredPosition(_rectTransform->AnchoredPosition() + touch.DeltaPosition / scale);
    }
}

void UIDragButton::SetInteractable(bool interactable) {
    if (interactable == _interactable) return;
    // Listeners are told before the field changes, so Interactable() still gives them the old
    // value.
    _listeners.OnUIListenerEvent(!interactable  ? ListenerEventType::Disabled
                                 : _highlighted ? ListenerEventType::Highlighted
                                                : ListenerEventType::Normal);
    _interactable = interactable;
}

void UIDragButton::CancelDrag() {
    if (!IsBeingDragged()) return;
    ClearCurrent();
    Reset();
    // Raised after the reset, so a listener that calls CancelDrag again returns at once.
    OnCancelDragEvent.Raise();
}

void UIDragButton::MonoOnDisable() {
    // It hears no more of its finger.
    CancelDrag();
    // CancelDrag does nothing without a drag, so these two clear a press that has not become one.
    ClearCurrent();
    Reset();
}

}  // namespace Ostrels

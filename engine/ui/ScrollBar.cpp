/*
 * Keeps a value and a visible part, both held within 0 to 1, and turns them into the handle's
 * anchors on each update. Dragging works the other way, from pointer movement to SetValue, which
 * raises OnValueChanged only if the clamped value differs.
 */
#include "engine/ui/ScrollBar.h"

#include <algorithm>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {

void ScrollBar::SetValue(float value) {
    const float former = _value;
    SetWithoutNotify(value);
    if (_value != former) OnValueChanged.Raise(_value);
}

void ScrollBar::SetWithoutNotify(float value) {
    _value = std::clamp(value, 0.0f, 1.0f);
}
void ScrollBar::SetSize(float size) {
    _size = std::clamp(size, 0.0f, 1.0f);
}

void ScrollBar::OnUpdate(float deltaTime) {
    Selectable::OnUpdate(deltaTime);
    if (!_handle) return;
    const int axis = IsHorizontal() ? 0 : 1;
    // The handle travels over what its size leaves free: size 0.4 and value 0.5 cover 0.3 to 0.7.
    // Reversed, value 0 starts at 0.6.
    const float start = (1 - _size) * (IsReversed() ? 1 - _value : _value);
    glm::vec2 low{0}, high{1};
    low[axis] = start;
    high[axis] = start + _size;
    AdjustHandle(low, high);
    if (low != _handle->AnchorMin() || high != _handle->AnchorMax()) _handle->SetAnchors(low, high);
}

void ScrollBar::OnDragBegin(const PointerEvent&) {
    _valueAtPress = _value;
}

void ScrollBar::OnDrag(const PointerEvent& event) {
    const SceneObject* const track = _handle ? _handle->Parent() : nullptr;
    glm::vec2 from, to;
    const UserInterface& ui = *GetWorld().Ui;
    if (!track || !IsInteractable() || _size >= 1) return;
    if (!ui.TryFindLocal(*track, event.PressPosition, from) || !ui.TryFindLocal(*track, event.Position, to)) return;
    const int axis = IsHorizontal() ? 0 : 1;
    // On a track of 200 with size 0.4 the handle can travel 120, so a drag of 30 changes the value
    // by 0.25.
    const float way = track->Size()[axis] * (1 - _size);
    if (way > 0) SetValue(_valueAtPress + (to - from)[axis] / way * (IsReversed() ? -1.0f : 1.0f));
}

}  // namespace Engine

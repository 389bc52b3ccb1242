/*
 * Keeps a number within a range and shows it through the horizontal anchors of a fill and a
 * handle. Pointer presses and drags go through Follow to SetValue, which fits the number, redraws
 * and raises OnValueChanged if it changed.
 */
#include "engine/ui/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {

void Slider::OnCreate() {
    SetWithoutNotify(_value);
}

float Slider::Fitted(float value) const {
    // std::clamp would let a NaN through.
    if (std::isnan(value)) value = _min;
    // The upper bound is never below the lower one, as std::clamp requires; with a reversed range
    // the result is `_min`.
    return std::clamp(_wholeNumbers ? std::round(value) : value, _min, std::max(_min, _max));
}

void Slider::SetValue(float value) {
    const float former = _value;
    SetWithoutNotify(value);
    if (_value != former) OnValueChanged.Raise(_value);
}

void Slider::SetWithoutNotify(float value) {
    _value = Fitted(value);
    Show();
}

void Slider::SetRange(float min, float max) {
    _min = min;
    _max = max;
    // Fits the old value to the new range and redraws even if it stays, since its fraction may
    // differ.
    SetValue(_value);
}

float Slider::Fraction() const {
    return _max > _min ? (_value - _min) / (_max - _min) : 0;
}

void Slider::Show() {
    const float part = Fraction();
    if (_fill) _fill->SetAnchors(_fill->AnchorMin(), {part, _fill->AnchorMax().y});
    if (_handle) _handle->SetAnchors({part, _handle->AnchorMin().y}, {part, _handle->AnchorMax().y});
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event.Position);
}

void Slider::OnDrag(const PointerEvent& event) {
    Follow(event.Position);
}

void Slider::Follow(glm::vec2 pixel) {
    const SceneObject* const moved = _handle ? _handle.Get() : _fill.Get();
    glm::vec2 local;
    if (!moved || !moved->Parent() || !IsInteractable()) return;
    if (!GetWorld().Ui->TryFindLocal(*moved->Parent(), pixel, local)) return;
    const Rect track = moved->Parent()->LocalRect();
    // On a track from -100 to 100, a pointer at 50 is at 0.75, which gives 7.5 in a range of 0 to
    // 10, or 8 with whole numbers.
    if (track.Width > 0) SetValue(_min + (_max - _min) * std::clamp((local.x - track.X) / track.Width, 0.0f, 1.0f));
}

std::string Slider::Summary() const {
    char text[32];
    std::snprintf(text, sizeof text, "%g", static_cast<double>(_value));
    const std::string selectable = Selectable::Summary();
    return text + (selectable.empty() ? "" : " " + selectable);
}

}  // namespace Engine

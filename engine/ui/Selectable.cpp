/*
 * Turns pointer, selection and interactable changes into one state, and fades the look towards it.
 * The event methods set flags and call RefreshState, which picks the state and a target look;
 * OnUpdate then moves from the look shown at that moment to the target, and Show applies each
 * step. Content offset and scale are applied as differences from the last shown look, so Show has
 * to be the one place that changes `_shown`.
 */
#include "engine/ui/Selectable.h"

#include <algorithm>

#include "engine/tween/Ease.h"
#include "engine/ui/Image.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr float PressTime = 0.06f, ReleaseTime = 0.18f;

}  // namespace

void Selectable::OnEnable() {
    _isHovered = _isPressed = false;
    RefreshState();
    // Must follow RefreshState, which sets it to 0: an object that appears shows its state at once
    // instead of fading in.
    _progress = 1;
    Show(_to);
}

void Selectable::OnDisable() {
    // Keys must not keep going to an object that is disabled.
    if (_isSelected) GetWorld().Ui->Events.Select(nullptr);
}

bool Selectable::IsInteractable() const {
    if (!_interactable) return false;
    // Starts at its own object, so a group there counts as well. One enabled group that is not
    // interactable is enough to block; a disabled group has no say.
    for (const SceneObject* object = &Owner(); object; object = object->Parent()) {
        const auto* const group = object->Get<CanvasGroup>();
        if (group && group->IsEnabled() && !group->IsInteractable()) return false;
    }
    return true;
}

void Selectable::SetInteractable(bool interactable) {
    if (interactable == _interactable) return;
    _interactable = interactable;
    if (!interactable && _isSelected) GetWorld().Ui->Events.Select(nullptr);
    RefreshState();
}

void Selectable::Select() {
    GetWorld().Ui->Events.Select(&Owner());
}

void Selectable::OnPointerEnter(const PointerEvent&) {
    _isHovered = true;
    RefreshState();
}

void Selectable::OnPointerExit(const PointerEvent&) {
    _isHovered = false;
    RefreshState();
}

void Selectable::OnPointerDown(const PointerEvent& event) {
    if (!event.IsPrimary()) return;
    if (IsInteractable()) Select();
    // Set even when not interactable, because RefreshState ranks Disabled above Pressed.
    _isPressed = true;
    RefreshState();
}

void Selectable::OnPointerUp(const PointerEvent&) {
    _isPressed = false;
    RefreshState();
}

void Selectable::OnSelect() {
    _isSelected = true;
    RefreshState();
}

void Selectable::OnDeselect() {
    _isSelected = false;
    RefreshState();
}

void Selectable::RefreshState() {
    const SelectableState former = _state;
    // The first match wins. A press shows only while the pointer is over the object, so sliding
    // off while holding falls back to Selected or Normal, and sliding back shows it again.
    _state = !IsInteractable()          ? SelectableState::Disabled
             : _isPressed && _isHovered ? SelectableState::Pressed
             : _isSelected              ? SelectableState::Selected
             : _isHovered               ? SelectableState::Highlighted
                                        : SelectableState::Normal;
    // Starting from what is shown, even halfway through a fade, avoids a jump when states change
    // quickly.
    _from = _shown;
    _to = {};
    _to.Shade.Replace = _shown.Shade.Replace;  // fades out as what it was
    const auto replace = [this](const Color& color) {
        if (color.A > 0) _to.Shade = {Color(), color, 1};
    };
    switch (_state) {
        case SelectableState::Normal:
            break;
        case SelectableState::Highlighted:
            _to.Shade.Multiply = _highlightedTint;
            break;
        case SelectableState::Pressed:
            _to.Shade.Multiply = _pressedTint;
            _to.Press = 1;
            break;
        case SelectableState::Selected:
            replace(_selectedColor);
            break;
        case SelectableState::Disabled:
            replace(_disabledColor);
            _to.Dim = 1;
            break;
    }
    _progress = 0;
    if (_state != former) OnStateChanged(_state);
}

void Selectable::OnUpdate(float) {
    if (_progress >= 1) return;
    const float duration = _to.Press > 0 ? PressTime : ReleaseTime;
    // Unscaled time keeps the fade independent of the game's time scale. At 60 frames a second a
    // press is complete on the fourth update.
    _progress = std::min(_progress + GetWorld().Clock.UnscaledDeltaTime() / duration, 1.0f);
    // OutBack runs past 1 before it settles, so on release Press dips below 0 and the content
    // springs a little. Colours and dimming use `part`, which has no overshoot.
    const float part = Apply(Ease::OutQuad, _progress),
                spring = Apply(_to.Press > 0 ? Ease::OutQuad : Ease::OutBack, _progress);
    Show({{Color::Mix(_from.Shade.Multiply, _to.Shade.Multiply, part), _to.Shade.Replace,
           _from.Shade.Amount + (_to.Shade.Amount - _from.Shade.Amount) * part},
          _from.Press + (_to.Press - _from.Press) * spring,
          _from.Dim + (_to.Dim - _from.Dim) * part});
}

void Selectable::Show(const Look& look) {
    if (_targetGraphic) {
        _targetGraphic->SetStateShade(look.Shade);
        auto* const image = _pressedSprite ? dynamic_cast<Image*>(_targetGraphic.Get()) : nullptr;
        const bool isDown = look.Press > 0.5f;
        // `_normalSprite` also tells that the swap is in place, so the original is stored once and
        // not overwritten by the pressed sprite.
        if (image && isDown && !_normalSprite) {
            _normalSprite = image->GetSprite();
            image->SetSprite(_pressedSprite);
        } else if (image && !isDown && _normalSprite) {
            image->SetSprite(std::exchange(_normalSprite, nullptr));
        }
    }
    if (_dimmed) _dimmed->SetAlpha(1 - 0.55f * look.Dim);
    const float change = look.Press - _shown.Press;
    if (change != 0 && _content) {
        _content->SetAnchoredPosition(_content->AnchoredPosition() + _pressedOffset * change);
    }
    if (change != 0 && _pressedScale != 1) {
        // Relative, so that another animation of the same object can go on.
        const auto scaleAt = [this](float press) { return 1 + (_pressedScale - 1) * press; };
        // The ratios multiply out: with a pressed scale of 0.9, going to half gives 0.95 and then
        // 0.9 / 0.95, together 0.9. Back at 0 the factor is 1 again.
        Owner().SetLocalScale(Owner().LocalScale() *
                              glm::vec3(glm::vec2(scaleAt(look.Press) / scaleAt(_shown.Press)), 1));
    }
    // Last, since the differences above need the former look.
    _shown = look;
}

}  // namespace Engine

/*
 * Holds an on/off state, keeps the toggles of a group exclusive and lets the look follow the
 * state. Clicks and submits go through Activate to SetIsOn, where TryChange may refuse; then the
 * others in the group go off, and last the toggle tells its own change. The state changes at once,
 * while OnUpdate moves fade and knob after it over several frames.
 */
#include "engine/ui/Toggle.h"

#include <algorithm>

#include "engine/world/World.h"

namespace Engine {
namespace {

constexpr float ChangeTime = 0.14f;

}  // namespace

Toggle* ToggleGroup::ActiveToggle() const {
    for (const Ref<Toggle>& member : _members) {
        if (member && member->IsOn()) return member.Get();
    }
    return nullptr;
}

void ToggleGroup::SwitchOffOthers(const Toggle& toggle) {
    // Walks a copy, because a handler of OnValueChanged may call SetGroup and so change _members.
    // The state is cleared before the event, so handlers already see it off.
    for (const Ref<Toggle>& member : std::vector<Ref<Toggle>>(_members)) {
        if (!member || member.Get() == &toggle || !member->_isOn) continue;
        member->_isOn = false;
        member->OnValueChanged.Raise(false);
    }
}

void Toggle::OnCreate() {
    JoinGroup();
    // The knob is placed for "off" to begin with, so a toggle that starts on moves it by the whole
    // travel. Later moves are differences from there.
    if (_knob && _isOn) _knob->SetAnchoredPosition(_knob->AnchoredPosition() + _knobTravel);
    _look = _isOn ? 1 : 0;
    ShowLook();
}

void Toggle::OnDestroy() {
    SetGroup(nullptr);
}

void Toggle::SetGroup(ToggleGroup* group) {
    // Leaves the old group first, so that a toggle is a member of one group at a time; null just
    // leaves.
    if (_toggleGroup) std::erase(_toggleGroup->_members, Ref<Toggle>(this));
    _toggleGroup = group;
    JoinGroup();
}

void Toggle::JoinGroup() {
    if (!_toggleGroup) return;
    // A second one that is on gives way to the first.
    if (_isOn && _toggleGroup->ActiveToggle() && _toggleGroup->ActiveToggle() != this) SetWithoutNotify(false);
    if (std::find(_toggleGroup->_members.begin(), _toggleGroup->_members.end(), this) == _toggleGroup->_members.end()) {
        _toggleGroup->_members.emplace_back(this);
    }
}

bool Toggle::TryChange(bool isOn) {
    if (isOn == _isOn) return false;
    // Refuses to switch off the active one of a group that must keep one on. SetWithoutNotify goes
    // past this rule.
    if (!isOn && _toggleGroup && !_toggleGroup->AllowsSwitchOff() && _toggleGroup->ActiveToggle() == this) return false;
    _isOn = isOn;
    return true;
}

void Toggle::SetIsOn(bool isOn) {
    if (!TryChange(isOn)) return;
    if (isOn && _toggleGroup) _toggleGroup->SwitchOffOthers(*this);
    OnValueChanged.Raise(isOn);
}

void Toggle::SetWithoutNotify(bool isOn) {
    _isOn = isOn;
    // Only this toggle stays silent: those that go off here still raise their event.
    if (isOn && _toggleGroup) _toggleGroup->SwitchOffOthers(*this);
}

void Toggle::OnPointerClick(const PointerEvent& event) {
    if (event.IsPrimary()) Activate();
}

void Toggle::OnSubmit() {
    Activate();
}

void Toggle::Activate() {
    if (!IsActiveAndEnabled() || !IsInteractable()) return;
    const bool wasOn = _isOn;
    SetIsOn(!wasOn);
    // Its group keeps it on: it has been chosen once more.
    if (wasOn && _isOn) OnValueChanged.Raise(true);
}

void Toggle::OnUpdate(float deltaTime) {
    Selectable::OnUpdate(deltaTime);
    const float wanted = _isOn ? 1 : 0;
    if (_look == wanted) return;
    // A frame of 0.014 s is a step of 0.1, so a full change takes ten such frames. The knob moves
    // by the clamped difference, so the steps add up to the travel even when the state turns back
    // halfway.
    const float step = GetWorld().Clock.UnscaledDeltaTime() / ChangeTime, former = _look;
    _look = std::clamp(_look + (_isOn ? step : -step), 0.0f, 1.0f);
    if (_knob) _knob->SetAnchoredPosition(_knob->AnchoredPosition() + _knobTravel * (_look - former));
    ShowLook();
}

void Toggle::ShowLook() {
    if (_onLook) _onLook->SetAlpha(_look);
    if (_offLook) _offLook->SetAlpha(1 - _look);
}

std::string Toggle::Summary() const {
    const std::string selectable = Selectable::Summary();
    return (_isOn ? "on" : "off") + (selectable.empty() ? "" : " " + selectable);
}

}  // namespace Engine

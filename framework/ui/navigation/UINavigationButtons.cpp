/*
 * Turns clicks into navigation calls. MonoAwake finds the button and subscribes OnClickAction,
 * which the subclasses fill in; going back is also limited by a cooldown that starts with the
 * click and ends in MonoUpdate. The tag and node buttons first choose the context to act in.
 */
#include "framework/ui/navigation/UINavigationButtons.h"

#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void UIActionOnClick::MonoAwake() {
    if (!_button) _button = Get<Engine::Button>();
    if (!_button) {
        Logger::LogError("Button is null on object " + Owner().Name(), this);
        return;
    }
    // The button may be another object's and outlive this one.
    _button->OnClick().Add([self = Engine::Ref<UIActionOnClick>(this)] {
        if (self) self->OnClickAction();
    });
}

void UIGoBackButton::OnClickAction() {
    if (_isInCooldown) return;
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
    _lastClickTime = Core::Time()->SimulationTime();
    _isInCooldown = true;
}

void UIGoBackButton::MonoUpdate(float) {
    // With a click at 10.0 and a duration of 1, the first update at 11.0 or later ends the
    // cooldown. This comes first so that the same update can make the button interactable again.
    if (_isInCooldown && Core::Time()->SimulationTime() - _lastClickTime >= _cooldownDuration) _isInCooldown = false;
    if (!_setInteractable || !_button) return;
    const bool isInteractable = UINavigation::Instance()->CanGoBack(ContextObjectUtils::GetContextId(this)) &&
                                !(_disableButtonDuringCooldown && _isInCooldown);
    if (_button->IsInteractable() != isInteractable) _button->SetInteractable(isInteractable);
}

void UIBackArrow::Connect(const std::function<void()>& leave) {
    auto* const button = Get<Engine::Button>();
    // A button that already has a listener keeps both it and its visibility, so a Connect after
    // one that added leave changes nothing.
    if (!button || !button->OnClick().IsEmpty()) return;
    Owner().SetActive(leave != nullptr);
    if (leave) button->OnClick().Add(leave);
}

std::string UINavigationActionButton::ContextToUse() const {
    return _useMainContext ? Context::DefaultContextId : ContextObjectUtils::GetContextId(this);
}

void UIGoBackToTagButton::OnClickAction() {
    UINavigation::Instance()->GoBackToTag(ContextToUse(), _tag);
}
void UIGoToNextNodeButton::OnClickAction() {
    UINavigation::Instance()->GoNextNode(ContextToUse(), _nodeId);
}
void UIGoToNextTagButton::OnClickAction() {
    UINavigation::Instance()->GoNext(ContextToUse(), _tag);
}

}  // namespace Ostrels

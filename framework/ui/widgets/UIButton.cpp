/*
 * Adds a label, events and an animation pivot to the shared press behaviour. A lock holds back
 * enter and down, while exit and up still pass, so that a press begun before the lock can end.
 */
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

void UIButton::Setup(std::function<void()> action, const std::string& text) {
    Engine::Event<>& clicked = Engine::Button::OnClick();
    // Without this, a button that is set up again would also run its earlier actions. An empty
    // action just leaves the event cleared.
    clicked.RemoveAll();
    if (action) clicked.Add(std::move(action));
    if (!text.empty()) SetText(text);
}

void UIButton::SetText(const std::string& text) {
    if (_text) _text->SetText(text);
}

void UIButton::InitialSetup() {
    PressableOn::InitialSetup();
    if (!_animationPivot) _animationPivot = &Owner();
}

void UIButton::OnPointerEnter(const Engine::PointerEvent& event) {
    if (IsLocked()) return;
    PressableOn::OnPointerEnter(event);
    OnPointerEnterEvent.Raise(event);
}

void UIButton::OnPointerExit(const Engine::PointerEvent& event) {
    PressableOn::OnPointerExit(event);
    OnPointerExitEvent.Raise(event);
}

void UIButton::OnPointerDown(const Engine::PointerEvent& event) {
    if (IsLocked()) return;
    PressableOn::OnPointerDown(event);
    OnPointerDownEvent.Raise(event);
}

void UIButton::OnPointerUp(const Engine::PointerEvent& event) {
    PressableOn::OnPointerUp(event);
    OnPointerUpEvent.Raise(event);
}

void UIButton::SetAnimation(Animation animation) {
    // The exit animation plays even if the button was disabled under the finger, which would
    // otherwise leave it in its hover look.
    if (animation != Animation::PointerExit && !IsInteractable()) return;
    if (_animationPivot) Animate(animation, *_animationPivot);
}

}  // namespace Ostrels

#include "engine/ui/Button.h"

namespace Engine {

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.IsPrimary()) Activate();
}

void Button::OnSubmit() {
    Activate();
}

void Button::Activate() {
    if (IsActiveAndEnabled() && IsInteractable()) _onClick.Raise();
}

}  // namespace Engine

#include "engine/ui/Button.h"

namespace Engine {

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.IsPrimary()) OnSubmit();
}

void Button::OnSubmit() {
    if (IsActiveAndEnabled() && IsInteractable()) _onClick.Raise();
}

}  // namespace Engine

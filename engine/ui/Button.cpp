#include "engine/ui/Button.h"

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {

void Button::OnPointerClick(const PointerEvent& event) {
    if (event.IsPrimary() && !(_costs && GetWorld().Ui->Events.IsTappingOn())) Activate();
}

void Button::OnSubmit() {
    Activate();
}

void Button::Activate() {
    if (IsActiveAndEnabled() && IsInteractable()) _onClick.Raise();
}

}  // namespace Engine

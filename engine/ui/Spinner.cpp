#include "engine/ui/Spinner.h"

#include "engine/world/World.h"

namespace Engine {

void Spinner::OnUpdate(float) {
    // Busy signs go on while the game's time stands still.
    const float angle = _degreesPerSecond * GetWorld().Clock.UnscaledDeltaTime();
    Owner().SetLocalRotation(Owner().LocalRotation() * EulerRotation({0, 0, angle}));
}

}  // namespace Engine

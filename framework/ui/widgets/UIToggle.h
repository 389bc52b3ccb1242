#pragma once
#include "engine/ui/Toggle.h"
#include "framework/ui/widgets/PressableOn.h"

namespace Ostrels {

/// The toggle of all menus. It moves under the finger even when it is not interactable.
class UIToggle : public PressableOn<Engine::Toggle> {
    ENGINE_CLASS(UIToggle, PressableOn<Engine::Toggle>) {}
};

}  // namespace Ostrels

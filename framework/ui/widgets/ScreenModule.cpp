/*
 * Compares the sizes of the screen and its safe area with the last ones on every module update and
 * raises OnSafeAreaChanged when either differs.
 */
#include "framework/ui/widgets/ScreenModule.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

ScreenModule* ScreenModule::Instance() {
    return Core::GetModule<ScreenModule>();
}

Engine::Subscription ScreenModule::SubscribeToSafeAreaChanged(const SafeAreaEvent::Listener& action, bool invoke) {
    // Reads the world directly, so the world must exist by the time anyone subscribes with
    // `invoke`.
    if (invoke) action(Core::World()->Screen.SafeArea);
    return OnSafeAreaChanged.Subscribe(action);
}

glm::vec2 ScreenModule::ScreenSize() const {
    return glm::vec2(Core::World()->Screen.Size);
}

void ScreenModule::ModuleUpdate(float) {
    const Engine::Rect safeArea = Core::World()->Screen.SafeArea;
    const glm::vec2 size(safeArea.Width, safeArea.Height), screen = ScreenSize();
    // Compares squared distances, which spares a root and lets rounding differences pass as equal.
    const auto isSame = [](glm::vec2 a, glm::vec2 b) { return glm::dot(a - b, a - b) < 1e-10f; };
    if (isSame(size, _lastSafeArea) && isSame(screen, _lastScreenSize)) return;
    _lastSafeArea = size;
    _lastScreenSize = screen;
    OnSafeAreaChanged.Raise(safeArea);
}

}  // namespace Ostrels

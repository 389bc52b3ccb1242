/*
 * Offers touches on every device by letting the mouse stand in while there are no real ones.
 * ModuleUpdate measures how far the mouse has moved since the last update, and TryGetMouseTouch
 * builds a touch from that and the state of a button. The movement is therefore only as recent as
 * the last ModuleUpdate. OnCreate also sets up an input object from the configured template, which
 * Dispose destroys; without a configuration the touch methods still work.
 */
#include "framework/ui/input/InputModule.h"

#include <algorithm>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/ConfigurationsManager.h"

namespace Ostrels {

using Engine::MouseButton;
using Engine::Touch;
using Engine::TouchPhase;

void InputModule::OnCreate() {
    std::shared_ptr<const InputConfig> config;
    const ConfigurationsManager* const configurations = Core::Configurations();
    if (!configurations || !configurations->TryGetConfiguration(config)) return;
    Engine::World& world = *Core::World();
    _manager = world.Instantiate(config->InputManagerResourcePath);
    if (!_manager) return;
    // The object is created only once, and the interface is given one of its components below, so
    // it must outlast the current scene.
    _manager->SurviveSceneLoads();
    auto* const input = _manager->GetInChildren<BaseInputOverride>();
    if (input && world.Ui) world.Ui->Events.SetInputOverride(input);
}

void InputModule::Dispose() {
    if (_manager) _manager->Destroy();
}

void InputModule::ModuleUpdate(float) {
    const glm::vec2 position = Core::World()->Input.MousePosition();
    _mouseDelta = position - _lastMousePosition;
    _lastMousePosition = position;
}

bool InputModule::UseTouch() const {
    return !Core::World()->Input.Touches().empty();
}

int32_t InputModule::TouchCount() const {
    const Engine::Input& input = Core::World()->Input;
    if (UseTouch()) return static_cast<int32_t>(input.Touches().size());
    return input.IsHeld(MouseButton::Left) ? 1 : 0;
}

const std::vector<Touch>& InputModule::Touches() {
    _touches.clear();
    Touch mouse;
    if (UseTouch()) {
        _touches = Core::World()->Input.Touches();
    } else if (TryGetMouseTouch(0, mouse)) {
        // The mouse adds at most one touch, that of the left button.
        _touches.push_back(mouse);
    }
    return _touches;
}

bool InputModule::TryGetTouch(int32_t index, Touch& touch) const {
    touch = {};
    // The left button's pointer id, -1, becomes 0, which is also the first place in the touch
    // list. Other negative values are refused below.
    if (index == static_cast<int32_t>(MouseClick::Left)) index = 0;
    if (index < 0) return false;
    if (!UseTouch()) return TryGetMouseTouch(index, touch);
    const std::vector<Touch>& touches = Core::World()->Input.Touches();
    // Fingers are lifted in any order, so the one with id 1 may be the only one.
    auto found =
        std::find_if(touches.begin(), touches.end(), [index](const Touch& known) { return known.FingerId == index; });
    // With a single finger of id 1, index 0 matches no id and takes the finger in place 0, while
    // index 1 finds the same finger by its id. Negative values have been refused above, so the
    // cast cannot wrap.
    if (found == touches.end() && static_cast<size_t>(index) < touches.size()) found = touches.begin() + index;
    if (found == touches.end()) return false;
    touch = *found;
    return true;
}

bool InputModule::TryGetMouseTouch(int32_t index, Touch& touch) const {
    if (index >= static_cast<int32_t>(MouseButton::Count)) return false;
    const Engine::Input& input = Core::World()->Input;
    const auto button = static_cast<MouseButton>(index);
    // The order decides when several states hold in one frame: a button pressed and released
    // within it counts as Ended, and a fresh press as Began even though the button is also held.
    if (input.WentUp(button)) {
        touch.Phase = TouchPhase::Ended;
    } else if (input.WasCancelled(button)) {
        touch.Phase = TouchPhase::Cancelled;
    } else if (input.WentDown(button)) {
        touch.Phase = TouchPhase::Began;
    } else if (input.IsHeld(button)) {
        touch.Phase = _mouseDelta != glm::vec2(0) ? TouchPhase::Moved : TouchPhase::Stationary;
    } else {
        return false;
    }
    touch.Position = touch.RawPosition = input.MousePosition();
    touch.DeltaPosition = _mouseDelta;
    touch.DeltaTime = Core::Time()->DeltaTime();
    return true;
}

bool InputModule::IsPointerOverUIElement(glm::vec2 position, const std::vector<Engine::PointerHit>*& hits) {
    // Without an interface nothing fills the list, and hits from an earlier position would
    // otherwise be returned.
    _uiRaycastResults.clear();
    if (Engine::UserInterface* const ui = Core::World()->Ui.get()) ui->HitAllAt(position, _uiRaycastResults);
    hits = &_uiRaycastResults;
    return !_uiRaycastResults.empty();
}

}  // namespace Ostrels

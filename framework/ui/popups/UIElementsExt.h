#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/InputField.h"

namespace Ostrels::UIElementsExt {

/// The player can type at once.
inline void SetFocus(Engine::InputField& field) {
    field.Activate();
}
/// Keys go to the object, when it can be selected.
inline void SetFocus(const Engine::SceneObject& object) {
    if (auto* selectable = object.Get<Engine::Selectable>()) selectable->Select();
}
inline void SetAlpha(Engine::Graphic& image, float alpha) {
    image.SetAlpha(alpha);
}

}  // namespace Ostrels::UIElementsExt

#pragma once
#include <string>

namespace Engine {
class SceneObject;
}

namespace Ostrels::ItemIcon {

/// Shows the icon of an item over the whole container, in place of all that was there. Null when there is none.
Engine::SceneObject* Show(const std::string& itemId, Engine::SceneObject* container);

}  // namespace Ostrels::ItemIcon

#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// Lets templates use the components of the battle scene and of creatures.
void AddBattleViewComponents(Engine::ClassTable& classes);

}  // namespace Ostrels

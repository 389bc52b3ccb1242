#pragma once

namespace Engine {
class ClassTable;
}

namespace Ostrels {

/// The components of the battle's screens.
void AddBattleUIComponents(Engine::ClassTable& classes);

}  // namespace Ostrels

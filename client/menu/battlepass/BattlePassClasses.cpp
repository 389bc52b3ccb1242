#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddBattlePassComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

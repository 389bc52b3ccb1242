#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddInventoryComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

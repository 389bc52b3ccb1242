#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddShopComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddGachaComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddMissionsComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTeamComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddLeaderboardComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

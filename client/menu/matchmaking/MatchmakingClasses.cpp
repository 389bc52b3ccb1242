#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddMatchmakingComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

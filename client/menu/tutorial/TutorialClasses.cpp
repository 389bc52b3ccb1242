#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTutorialComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

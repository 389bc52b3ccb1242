#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTrainingComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

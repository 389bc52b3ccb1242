#include "client/menu/MenuClasses.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddSettingsComponents(Engine::ClassTable&) {}

}  // namespace Ostrels

#include "client/menu/MenuClasses.h"
#include "client/menu/settings/SettingsView.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddSettingsComponents(Engine::ClassTable& classes) {
    classes.Add<SettingsView>();
}

}  // namespace Ostrels

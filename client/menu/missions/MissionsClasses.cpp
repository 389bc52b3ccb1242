/*
 * Adds the components of the missions menu to the class table that the caller passes in.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/missions/MissionInfoUI.h"
#include "client/menu/missions/MissionsUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddMissionsComponents(Engine::ClassTable& classes) {
    classes.Add<MissionContainer>();
    classes.Add<MissionsUI>();
    classes.Add<MissionInfoUI>();
}

}  // namespace Ostrels

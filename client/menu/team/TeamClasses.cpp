/*
 * Adds the components of the team menu to the class table that the caller passes in: the two
 * screens and their model, preset and tab components, one Add line for each class.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/team/MyTeamEditScreen.h"
#include "client/menu/team/MyTeamMainScreen.h"
#include "client/menu/team/MyTeamTabs.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTeamComponents(Engine::ClassTable& classes) {
    classes.Add<MyTeamMainScreen>();
    classes.Add<MyTeamUIModels>();
    classes.Add<MyTeamEditScreen>();
    classes.Add<MyTeamEditPresetsController>();
    classes.Add<MyTeamEditPresetButton>();
    classes.Add<MyTeamMonsterTabContainer>();
    classes.Add<MyTeamTamerTabContainer>();
    classes.Add<MyTeamTamerCollapsibleElement>();
}

}  // namespace Ostrels

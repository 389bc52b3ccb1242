#include "client/menu/MenuClasses.h"
#include "client/menu/grids/ItemGrids.h"
#include "client/menu/grids/TrainingCenterGrids.h"
#include "client/menu/panels/InfoPanels.h"
#include "client/menu/shared/UIPage.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddGridComponents(Engine::ClassTable& classes) {
    classes.Add<UIPage>();
    classes.Add<GeneralStatsUI>();
    classes.Add<AccessoryStatsUI>();
    classes.Add<OstrelStatsContainer>();
    classes.Add<AccessoryInfoUI>();
    classes.Add<OstrelInfoController>();
    classes.Add<OstrelInfoControllerTrainingCenter>();
    classes.Add<OstrelSkinInfoUI>();
    classes.Add<TamerInfoController>();
    classes.Add<TamerSkillController>();
    classes.Add<SelectableAccessoryGridElement>();
    classes.Add<SelectableEquippedAccessoryGridElement>();
    classes.Add<SelectableEquipAccessoryGridElement>();
    classes.Add<SelectableSkillGridElement>();
    classes.Add<SelectableEquipSkillGridElement>();
    classes.Add<SelectableMonsterGridElement>();
    classes.Add<SelectableSkinGridElement>();
    classes.Add<SelectableTamerGridElement>();
    classes.Add<SelectableTamerSkillGridElement>();
    classes.Add<SelectableTeamGridElement>();
    classes.Add<AccessoriesGridController>();
    classes.Add<SkillsGridController>();
    classes.Add<TamersGridController>();
    classes.Add<TamerSkillsGridController>();
    classes.Add<TeamsGridController>();
    classes.Add<OstrelsGridController>();
    classes.Add<SkinsGridController>();
}

}  // namespace Ostrels

/*
 * Adds the component classes of the training screens to the class table that the caller passes in.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/training/EquipControllers.h"
#include "client/menu/training/TrainingCenterEditPresetScreen.h"
#include "client/menu/training/TrainingCenterMainScreen.h"
#include "client/menu/training/TrainingCenterPresetsScreen.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddTrainingComponents(Engine::ClassTable& classes) {
    classes.Add<EquippedAccessoryController>();
    classes.Add<EquippedSkillsController>();
    classes.Add<TrainingCenterEquipAccessoriesController>();
    classes.Add<TrainingCenterEquipSkillController>();
    classes.Add<TrainingCenterMainScreen>();
    // Its header comes in through that of the presets screen, which holds the cards.
    classes.Add<TrainingCenterPresetController>();
    classes.Add<TrainingCenterPresetsScreen>();
    classes.Add<TrainingCenterEditPresetScreen>();
    classes.Add<OstrelTabPortrait>();
}

}  // namespace Ostrels

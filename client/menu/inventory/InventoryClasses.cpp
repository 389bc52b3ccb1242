/*
 * Adds the scene components of the inventory menu to the class table it is given, among them the
 * popup and the grid in which the popup lets the player choose who learns a skill.
 */
#include "client/menu/MenuClasses.h"
#include "client/menu/inventory/CurrencyLoader.h"
#include "client/menu/inventory/InventoryInfoPopupControllerUI.h"
#include "client/menu/inventory/InventoryItemMenuControllerUI.h"
#include "client/menu/inventory/InventoryItemUI.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddInventoryComponents(Engine::ClassTable& classes) {
    classes.Add<CurrencyLoaderComponent>();
    classes.Add<InventoryItemUI>();
    classes.Add<InventoryItemMenuControllerUI>();
    classes.Add<OstrelsTeachingSkillsGridController>();
    classes.Add<InventoryInfoPopupControllerUI>();
}

}  // namespace Ostrels

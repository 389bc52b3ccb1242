#include "client/menu/MenuClasses.h"
#include "client/menu/hub/HubCurrency.h"
#include "client/menu/hub/HubRewards.h"
#include "client/menu/hub/MenuErrorHandler.h"
#include "engine/world/ClassTable.h"

namespace Ostrels {

void AddHubComponents(Engine::ClassTable& classes) {
    classes.Add<HubCurrency>();
    classes.Add<HubRewards>();
    classes.Add<MenuErrorHandler>();
}

}  // namespace Ostrels

#include "simulation/battle/abilities/AbilityClasses.h"

#include "simulation/data/DataTypeClasses.h"

namespace Ostrels {

void AddAbilityClasses([[maybe_unused]] DataTypeClasses& classes) {}

}  // namespace Ostrels

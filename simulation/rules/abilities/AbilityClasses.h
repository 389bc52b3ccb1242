#pragma once

namespace Ostrels {

class DataTypeClasses;

// Every concrete ability, conditional and ability target, by the class name that their "type" uses.
void AddAbilityClasses(DataTypeClasses& classes);

void AddConditionals(DataTypeClasses& classes);
void AddAbilityTargets(DataTypeClasses& classes);
void AddAbilityEffects(DataTypeClasses& classes);
void AddPassiveAbilities(DataTypeClasses& classes);

}  // namespace Ostrels

/*
 * Registers the concrete classes of four kinds: conditionals, ability targets, effects and passive
 * abilities.
 */
#include "simulation/rules/abilities/AbilityClasses.h"

namespace Ostrels {

void AddAbilityClasses(DataTypeClasses& classes) {
    AddConditionals(classes);
    AddAbilityTargets(classes);
    AddAbilityEffects(classes);
    AddPassiveAbilities(classes);
}

}  // namespace Ostrels

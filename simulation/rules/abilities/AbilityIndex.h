#pragma once
#include "simulation/rules/abilities/Ability.h"
#include "simulation/rules/battlefield/SimFrame.h"

// The abilities in force, by what they react to. The index shows the battle as it was when the tick began: what is
// added or removed meanwhile counts from the next tick on.
namespace Ostrels::AbilityIndex {

// An AbilityCache::AbilityIndex: the entry stands for the container's own ability.
inline constexpr uint8_t OwnAbility = 255;

// In the order: conditions, volatile statuses, traits, accessories, tamer skills, boosts, the stage.
List<AbilityCache> Find(SimFrame& f, AbilityTrigger trigger);
List<AbilityCache> Find(SimFrame& f, AbilityPassiveTrigger hook);

// Null where the game data of this peer lack what the authority's index names.
const AbilitiesContainer* ContainerOf(SimFrame& f, const AbilityCache& entry);
// Null as well for a container's own ability.
const Ability* AbilityOf(SimFrame& f, const AbilityCache& entry);

// Whether the conditions of an ability that answers the hook look at that much.
bool AnyReads(SimFrame& f, AbilityPassiveTrigger hook, ConditionalReads least);

}  // namespace Ostrels::AbilityIndex

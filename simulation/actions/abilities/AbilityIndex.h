#pragma once
#include "simulation/battle/SimFrame.h"
#include "simulation/battle/abilities/Ability.h"

// The abilities in force, by what they react to. The index shows the battle as it was when the tick began: what is
// added or removed meanwhile counts from the next tick on.
namespace Ostrels::AbilityIndex {

// An AbilityCache::AbilityIndex: the entry stands for the container's own ability.
inline constexpr uint8_t OwnAbility = 255;

// In the order: conditions, volatile statuses, traits, accessories, tamer skills, boosts, the stage.
List<AbilityCache> Find(SimFrame& f, AbilityTrigger trigger);
List<AbilityCache> Find(SimFrame& f, AbilityPassiveTrigger hook);

const AbilitiesContainer& ContainerOf(SimFrame& f, const AbilityCache& entry);

}  // namespace Ostrels::AbilityIndex

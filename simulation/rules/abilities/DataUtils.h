#pragma once
#include <string_view>

#include "simulation/data/Range.h"
#include "simulation/rules/abilities/TriggerEvent.h"

// What abilities, conditionals and targets share when they are evaluated.
namespace Ostrels::DataUtils {

// A percentage of the base value that an ability names; NumericValue is the base for AbilityBaseValue::Value.
int GetAbilityBaseValue(SimFrame& f, EntityRef sourceMonsterRef, AbilityBaseValue baseValue, int numericValue,
                        int percentage);
// A percentage of a creature's stat; 0 for other entities.
int GetMonsterStat(SimFrame& f, EntityRef targetMonsterRef, ConditionalStat stat, int percentage);

bool Evaluate(ComparisonOperator comparisonOperator, int first, int reference);
bool Evaluate(ComparisonOperator comparisonOperator, bool first, bool reference);
bool Evaluate(ComparisonOperator comparisonOperator, std::string_view first, std::string_view reference);

// False for an empty mask, whatever the flag.
template <class Flags>
constexpr bool ContainsFlag(Flags bitmask, Flags flag) {
    const int32_t mask = static_cast<int32_t>(bitmask), bits = static_cast<int32_t>(flag);
    return mask != 0 && (mask & bits) == bits;
}

// How the first stands to the second: itself, an ally or an enemy, with the wider words that include it.
AbilityRelation GetRelations(SimFrame& f, EntityRef one, const BattleStepSourceData& two);

EntityRef GetReferenceEntityRef(AbilityReferenceEntity referenceEntity, EntityRef targetRef,
                                const BattleStepSourceData& abilityContainer, const TriggerEvent& event);
BattleStepSourceData GetReferenceSource(AbilityReferenceEntity referenceEntity, EntityRef targetRef,
                                        const BattleStepSourceData& abilityContainer, const TriggerEvent& event);

// The value itself, or that percentage of the original value.
int GetValue(NumericValueMode mode, int originalValue, int value);

// A source that names a creature.
BattleStepSourceData MonsterSource(EntityRef monsterRef);

// The living creature in battle that wins the comparison of a stat with the others; the order in which they are
// compared is drawn. None when nobody is left.
EntityRef GetMonsterWithStat(SimFrame& f, ConditionalStat stat, ComparisonOperator comparisonOperator);

}  // namespace Ostrels::DataUtils

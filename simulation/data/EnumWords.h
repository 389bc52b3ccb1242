#pragma once
#include <span>
#include <string_view>

#include "simulation/schema/DataEnums.h"

namespace Ostrels {

struct EnumWord {
    std::string_view Word;
    int32_t Value;
};

// How the game data writes one enumeration.
struct EnumWords {
    std::string_view TypeText;
    std::span<const EnumWord> Words;
    bool BadWordCountsAsMissing = false;
    int32_t BadWordValue = 0;  // other than 0: an unknown word reads as this value, without a message

    const EnumWord* Find(std::string_view word) const;
    std::string_view WordOf(int32_t value) const;  // "none" for a value without a word
};

const EnumWords& WordsOf(BoostCategory);
const EnumWords& WordsOf(MonsterElementCategory);
const EnumWords& WordsOf(TargetFilter);
const EnumWords& WordsOf(TargetTeam);
const EnumWords& WordsOf(ComparisonOperator);
const EnumWords& WordsOf(AbilityRelation);
const EnumWords& WordsOf(AbilityReferenceEntity);
const EnumWords& WordsOf(AbilityBaseValue);
const EnumWords& WordsOf(ConditionalStat);
const EnumWords& WordsOf(NumericValueMode);
const EnumWords& WordsOf(NumericValueOperation);
const EnumWords& WordsOf(OperationType);
const EnumWords& WordsOf(StageCategory);
const EnumWords& WordsOf(SkillCategory);
const EnumWords& WordsOf(SkillTarget);
const EnumWords& WordsOf(StatusCategory);
const EnumWords& WordsOf(StatType);

// The word for a value, from which the keys of its texts are made.
template <class T>
std::string_view GetKey(T value) {
    return WordsOf(value).WordOf(static_cast<int32_t>(value));
}

// Triggers are written as their names in snake_case ("on_end_of_turn"), in any letter case.
bool TryParseTrigger(std::string_view word, AbilityTrigger& trigger);

}  // namespace Ostrels

/*
 * Translates between the words of the game data and the values of the enumerations. Each WordsOf
 * overload returns a constant table for one enumeration, which Find searches by word and WordOf by
 * value; GetKey uses the latter. The tables also carry what a reader needs to know about unknown
 * words, but the lookups here do not act on it. Triggers go another way: TryParseTrigger
 * normalizes the spelling and takes the position in a list of names as the value. Nothing here
 * changes after it is built, so the lookups need no lock.
 */
#include "simulation/data/EnumWords.h"

#include <string>

namespace Ostrels {
namespace {

// The cast is needed because a scoped enumeration does not convert to an integer by itself. Being
// constexpr, it lets the tables below be built at compile time.
template <class T>
constexpr EnumWord Word(std::string_view word, T value) {
    return {word, static_cast<int32_t>(value)};
}

// Changes the ASCII letters only and does not depend on the locale: 'E' is 69, and adding 32 gives
// 101, which is 'e'. Digits, underscores and bytes outside ASCII come back as they are.
char Lower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

// The names of AbilityTrigger in lower case and without separators, by value.
constexpr std::string_view TriggerNames[AbilityTriggerCount] = {"none",
                                                                "onmonsteruseskillhit",
                                                                "onmonsteruseskillability",
                                                                "onfirstturn",
                                                                "onstartturn",
                                                                "onendofturn",
                                                                "onmonsterbeforeuseskill",
                                                                "onmonsterafteruseskill",
                                                                "onmonstercauseskilldamage",
                                                                "onmonstertakeskilldamage",
                                                                "onmonsterlandsskill",
                                                                "onmonstertakeskill",
                                                                "onmonsterstartsonbattle",
                                                                "onmonsterenterbattle",
                                                                "onmonsterleavesbattle",
                                                                "onmonsterfaint",
                                                                "onmonsterfaintbyskill",
                                                                "onmonsterboosttaken",
                                                                "onstagestart",
                                                                "onstageend",
                                                                "onmonsterstatustaken",
                                                                "onmonsterstatuscaused",
                                                                "onmonsterconditiontaken",
                                                                "onmonsterconditioncaused",
                                                                "onmonstervolatiletaken",
                                                                "onmonstervolatilecaused",
                                                                "onmonsterpreventtakeskill"};

}  // namespace

// The comparison is exact, letter case and underscores included: "on_battle" is found among the
// words of TargetFilter, "On_Battle" and "onbattle" are not. The result points into the table's
// own words, so it stays valid as long as they do; for the tables below that is the whole run of
// the program.
const EnumWord* EnumWords::Find(std::string_view word) const {
    for (const EnumWord& candidate : Words)
        if (candidate.Word == word) return &candidate;
    // Null leaves the choice to the caller, who can look at BadWordCountsAsMissing and
    // BadWordValue of the same table.
    return nullptr;
}

// The first entry with the value wins, so if two words were ever given one value, the earlier one
// would be the word written back.
std::string_view EnumWords::WordOf(int32_t value) const {
    for (const EnumWord& candidate : Words)
        if (candidate.Value == value) return candidate.Word;
    // No table below contains "none", so this word does not lead back to a value through Find.
    return "none";
}

// The parameter has no name because only its type matters: it picks the overload, and every value
// of the enumeration gives the same table. The other overloads work alike.
const EnumWords& WordsOf(BoostCategory) {
    static constexpr EnumWord words[] = {Word("positive", BoostCategory::Positive),
                                         Word("negative", BoostCategory::Negative)};
    // EnumWords keeps only a span over the words, so the array has to be static: a local array
    // would be gone when the returned table is read. The last argument sets
    // BadWordCountsAsMissing.
    static constexpr EnumWords table{"BoostCategory", words, true};
    return table;
}

const EnumWords& WordsOf(MonsterElementCategory) {
    // Words need to be unique only within one table. "any" also appears for TargetFilter,
    // TargetTeam and AbilityRelation, each time with the value of that enumeration.
    static constexpr EnumWord words[] = {Word("primary", MonsterElementCategory::Primary),
                                         Word("secondary", MonsterElementCategory::Secondary),
                                         Word("any", MonsterElementCategory::Any)};
    static constexpr EnumWords table{"MonsterElementCategory", words, true};
    return table;
}

const EnumWords& WordsOf(TargetFilter) {
    static constexpr EnumWord words[] = {Word("any", TargetFilter::Any), Word("on_battle", TargetFilter::OnBattle),
                                         Word("on_bench", TargetFilter::OnBench)};
    static constexpr EnumWords table{"TargetFilter", words, true};
    return table;
}

const EnumWords& WordsOf(TargetTeam) {
    // These three words are also known to AbilityRelation, which adds "ally" and "enemy"; neither
    // of those two is found here.
    static constexpr EnumWord words[] = {Word("self", TargetTeam::Self), Word("other", TargetTeam::Other),
                                         Word("any", TargetTeam::Any)};
    static constexpr EnumWords table{"TargetTeam", words, true};
    return table;
}

const EnumWords& WordsOf(ComparisonOperator) {
    // The operators are spelled out, so a symbol such as ">=" is not found; the word for it is
    // "greater_or_equal".
    static constexpr EnumWord words[] = {
        Word("equal", ComparisonOperator::Equal),      Word("not_equal", ComparisonOperator::NotEqual),
        Word("greater", ComparisonOperator::Greater),  Word("greater_or_equal", ComparisonOperator::GreaterOrEqual),
        Word("less", ComparisonOperator::Less),        Word("less_or_equal", ComparisonOperator::LessOrEqual),
        Word("contains", ComparisonOperator::Contains)};
    static constexpr EnumWords table{"ComparisonOperator", words, true};
    return table;
}

const EnumWords& WordsOf(AbilityRelation) {
    static constexpr EnumWord words[] = {Word("self", AbilityRelation::Self), Word("any", AbilityRelation::Any),
                                         Word("other", AbilityRelation::Other), Word("ally", AbilityRelation::Ally),
                                         Word("enemy", AbilityRelation::Enemy)};
    static constexpr EnumWords table{"AbilityRelation", words, true};
    return table;
}

const EnumWords& WordsOf(AbilityReferenceEntity) {
    // Underscores belong to the words here, unlike in TryParseTrigger: "context_caused_by" is
    // found, "contextcausedby" is not.
    static constexpr EnumWord words[] = {
        Word("container", AbilityReferenceEntity::Container), Word("invoker", AbilityReferenceEntity::Invoker),
        Word("context", AbilityReferenceEntity::Context), Word("target", AbilityReferenceEntity::Target),
        Word("context_caused_by", AbilityReferenceEntity::ContextCausedBy)};
    static constexpr EnumWords table{"AbilityReferenceEntity", words, true};
    return table;
}

const EnumWords& WordsOf(AbilityBaseValue) {
    static constexpr EnumWord words[] = {Word("skill_damage_taken", AbilityBaseValue::SkillDamageTaken),
                                         Word("skill_damage_caused", AbilityBaseValue::SkillDamageCaused),
                                         Word("current_hp", AbilityBaseValue::CurrentHp),
                                         Word("max_hp", AbilityBaseValue::MaxHp),
                                         Word("value", AbilityBaseValue::Value)};
    static constexpr EnumWords table{"AbilityBaseValue", words, true};
    return table;
}

const EnumWords& WordsOf(ConditionalStat) {
    // Hp and sp have a current, a max and a base word, while attack, defense and speed have no
    // max: "hp_max" is found, "attack_max" is not.
    static constexpr EnumWord words[] = {Word("hp_current", ConditionalStat::HpCurrent),
                                         Word("hp_max", ConditionalStat::HpMax),
                                         Word("hp_base", ConditionalStat::HpBase),
                                         Word("sp_current", ConditionalStat::SpCurrent),
                                         Word("sp_max", ConditionalStat::SpMax),
                                         Word("sp_base", ConditionalStat::SpBase),
                                         Word("attack_current", ConditionalStat::AttackCurrent),
                                         Word("attack_base", ConditionalStat::AttackBase),
                                         Word("defense_current", ConditionalStat::DefenseCurrent),
                                         Word("defense_base", ConditionalStat::DefenseBase),
                                         Word("speed_current", ConditionalStat::SpeedCurrent),
                                         Word("speed_base", ConditionalStat::SpeedBase)};
    // From this table on BadWordCountsAsMissing keeps its default, false. BadWordValue stays 0 as
    // well, except in the table for StatType.
    static constexpr EnumWords table{"ConditionalStat", words};
    return table;
}

const EnumWords& WordsOf(NumericValueMode) {
    static constexpr EnumWord words[] = {Word("value", NumericValueMode::Value),
                                         Word("percentage", NumericValueMode::Percentage)};
    static constexpr EnumWords table{"NumericValueMode", words};
    return table;
}

const EnumWords& WordsOf(NumericValueOperation) {
    static constexpr EnumWord words[] = {Word("add", NumericValueOperation::Add),
                                         Word("set", NumericValueOperation::Set)};
    static constexpr EnumWords table{"NumericValueOperation", words};
    return table;
}

const EnumWords& WordsOf(OperationType) {
    static constexpr EnumWord words[] = {Word("and", OperationType::And), Word("or", OperationType::Or)};
    static constexpr EnumWords table{"OperationType", words};
    return table;
}

const EnumWords& WordsOf(StageCategory) {
    static constexpr EnumWord words[] = {Word("aggressive", StageCategory::Aggressive),
                                         Word("defensive", StageCategory::Defensive),
                                         Word("chaotic", StageCategory::Chaotic)};
    static constexpr EnumWords table{"StageCategory", words};
    return table;
}

const EnumWords& WordsOf(SkillCategory) {
    static constexpr EnumWord words[] = {Word("damage", SkillCategory::Damage), Word("status", SkillCategory::Status),
                                         Word("switch", SkillCategory::Switch), Word("rest", SkillCategory::Rest)};
    static constexpr EnumWords table{"SkillCategory", words};
    return table;
}

const EnumWords& WordsOf(SkillTarget) {
    // Find compares whole words, so a word that begins like another is no match for it: "monster"
    // gives Monster, never MonsterOther or MonsterSelf.
    static constexpr EnumWord words[] = {Word("monster", SkillTarget::Monster),
                                         Word("monster_other", SkillTarget::MonsterOther),
                                         Word("monster_self", SkillTarget::MonsterSelf),
                                         Word("team", SkillTarget::Team),
                                         Word("team_other", SkillTarget::TeamOther),
                                         Word("team_self", SkillTarget::TeamSelf),
                                         Word("all", SkillTarget::All),
                                         Word("all_other", SkillTarget::AllOther),
                                         Word("monster_team_self", SkillTarget::MonsterTeamSelf),
                                         Word("monster_team_other", SkillTarget::MonsterTeamOther),
                                         Word("monster_ally", SkillTarget::MonsterAlly)};
    static constexpr EnumWords table{"SkillTarget", words};
    return table;
}

const EnumWords& WordsOf(StatusCategory) {
    static constexpr EnumWord words[] = {Word("condition", StatusCategory::Condition),
                                         Word("volatile", StatusCategory::Volatile), Word("all", StatusCategory::All)};
    static constexpr EnumWords table{"StatusCategory", words};
    return table;
}

const EnumWords& WordsOf(StatType) {
    static constexpr EnumWord words[] = {Word("attack", StatType::Attack), Word("defense", StatType::Defense),
                                         Word("speed", StatType::Speed), Word("hp", StatType::HP),
                                         Word("sp", StatType::SP)};
    // The only table with a BadWordValue of its own: an unknown word is to read as Attack, without
    // a message. The false before it is written out only to reach that fourth member.
    static constexpr EnumWords table{"StatType", words, false, static_cast<int32_t>(StatType::Attack)};
    return table;
}

// Returns whether the word names a trigger. The result has to be checked, not the trigger: "none"
// is a valid name and gives true with None, while an unknown word gives false and also leaves
// None.
bool TryParseTrigger(std::string_view word, AbilityTrigger& trigger) {
    trigger = AbilityTrigger::None;
    // An empty part between separators spells nothing.
    if (word.empty() || word.front() == '_' || word.back() == '_' || word.find("__") != std::string_view::npos)
        return false;
    // "On_End_Of_Turn" becomes "onendofturn". As the separators are dropped, their places do not
    // matter: "onend_ofturn" gives the same letters.
    std::string letters;
    for (const char c : word)
        if (c != '_') letters += Lower(c);
    // The position in TriggerNames is the value of the trigger: "onendofturn" stands at index 5
    // and gives the trigger with value 5. The names must therefore keep the order of the
    // enumeration; a new trigger in the middle needs its name at the same place. Letters is not
    // empty here, since the word has passed the check for a leading separator, so an empty entry
    // could not match.
    for (int i = 0; i < AbilityTriggerCount; ++i) {
        if (TriggerNames[i] != letters) continue;
        trigger = static_cast<AbilityTrigger>(i);
        return true;
    }
    return false;
}

}  // namespace Ostrels

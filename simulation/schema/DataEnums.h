#pragma once
#include <cstdint>

// The vocabulary that the game data and the records of a battle share. The words that the game data writes for them
// stand in simulation/data/EnumWords.cpp.
namespace Ostrels {

enum class StatType : int32_t { None = 0, Attack = 1, Defense = 2, Speed = 3, HP = 4, SP = 5 };

enum class SkillCategory : int32_t { None = 0, Damage = 1, Status = 2, Switch = 4, Rest = 8 };  // a bit set

enum class SkillTarget : int32_t {
    None = 0,
    Monster = 1,
    MonsterOther = 2,
    MonsterSelf = 3,
    Team = 4,
    TeamOther = 5,
    TeamSelf = 6,
    All = 7,
    AllOther = 8,
    MonsterTeamSelf = 9,
    MonsterTeamOther = 10,
    MonsterAlly = 11
};

enum class StatusCategory : int32_t { None = 0, Condition = 1, Volatile = 2, All = 3 };  // a bit set

enum class StageCategory : int32_t { None = 0, Aggressive = 1, Defensive = 2, Chaotic = 4 };  // a bit set

enum class BoostCategory : int32_t { None = 0, Positive = 1, Negative = 2 };

// How well the element of an attack does against a creature with up to two elements.
enum class AttackEffectiveness : int32_t {
    Normal = 0,
    SuperEffective = 1,
    SuperNeutral = 2,
    SuperNotVery = 3,
    NeutralNotVery = 4,
    NotVeryEffective = 5
};

enum class MonsterElementCategory : int32_t { None = 0, Primary = 1, Secondary = 2, Any = 3 };

enum class TargetFilter : int32_t { None = 0, OnBattle = 1, OnBench = 2, Any = 3 };
enum class TargetTeam : int32_t { None = 0, Any = 1, Self = 2, Other = 3 };

enum class ComparisonOperator : int32_t {
    None = 0,
    Equal = 1,
    NotEqual = 2,
    Greater = 3,
    GreaterOrEqual = 4,
    Less = 5,
    LessOrEqual = 6,
    Contains = 7
};

enum class OperationType : int32_t { None = 0, And = 1, Or = 2 };

enum class ConditionalStat : int32_t {
    None = 0,
    HpCurrent = 1,
    HpMax = 2,
    HpBase = 3,
    SpCurrent = 4,
    SpMax = 5,
    SpBase = 6,
    AttackCurrent = 7,
    AttackBase = 8,
    DefenseCurrent = 9,
    DefenseBase = 10,
    SpeedCurrent = 11,
    SpeedBase = 12
};

// Value: the number as it is. Percentage: the number is a percentage of a base.
enum class NumericValueMode : int32_t { None = 0, Value = 1, Percentage = 2 };
// Add: joins the sum of modifiers. Set: replaces the base.
enum class NumericValueOperation : int32_t { None = 0, Add = 1, Set = 2 };

enum class AbilityRelation : int32_t { None = 0, Self = 1, Any = 2, Other = 4, Ally = 8, Enemy = 16 };  // a bit set

enum class AbilityReferenceEntity : int32_t {
    None = 0,
    Container = 1,
    Invoker = 2,
    Context = 3,
    Target = 4,
    ContextCausedBy = 5
};

enum class AbilityBaseValue : int32_t {
    None = 0,
    SkillDamageTaken = 1,
    SkillDamageCaused = 2,
    CurrentHp = 3,
    MaxHp = 4,
    Value = 5
};

// The kinds of ability source that take part in a passive question.
enum class AbilityFilter : int32_t {
    None = 0,
    Stat = 2,
    Status = 4,
    Accessory = 8,
    Stage = 16,
    Combat = 32,
    Elemental = 64,
    Stab = 128,
    Critical = 256,
    Trait = 512,
    TamerSkill = 1024,
    Boost = 2048,
    All = 4094
};

// The moments at which effect abilities fire.
enum class AbilityTrigger : int32_t {
    None = 0,
    OnMonsterUseSkillHit = 1,
    OnMonsterUseSkillAbility = 2,
    OnFirstTurn = 3,
    OnStartTurn = 4,
    OnEndOfTurn = 5,
    OnMonsterBeforeUseSkill = 6,
    OnMonsterAfterUseSkill = 7,
    OnMonsterCauseSkillDamage = 8,
    OnMonsterTakeSkillDamage = 9,
    OnMonsterLandsSkill = 10,
    OnMonsterTakeSkill = 11,
    OnMonsterStartsOnBattle = 12,
    OnMonsterEnterBattle = 13,
    OnMonsterLeavesBattle = 14,
    OnMonsterFaint = 15,
    OnMonsterFaintBySkill = 16,
    OnMonsterBoostTaken = 17,
    OnStageStart = 18,
    OnStageEnd = 19,
    OnMonsterStatusTaken = 20,
    OnMonsterStatusCaused = 21,
    OnMonsterConditionTaken = 22,
    OnMonsterConditionCaused = 23,
    OnMonsterVolatileTaken = 24,
    OnMonsterVolatileCaused = 25,
    OnMonsterPreventTakeSkill = 26
};
inline constexpr int AbilityTriggerCount = 27;

// The questions that passive abilities answer.
enum class AbilityPassiveTrigger : int32_t {
    None = 0,
    AtMonsterCalculateStatBase = 1,
    AtMonsterCalculateStatModifier = 2,
    AtMonsterCanUseSkill = 3,
    AtMonsterPreventFaint = 4,
    AtMonsterPreventSkillHit = 5,
    AtMonsterRecoverHp = 6,
    AtMonsterSkillTakenCalculateEffectiveBase = 7,
    AtMonsterSkillTakenCalculateEffectiveModifier = 8,
    AtMonsterSkillTakenCalculateNotEffectiveBase = 9,
    AtMonsterSkillTakenCalculateNotEffectiveModifier = 10,
    AtMonsterSkillTakenIgnoreStatImprovements = 11,
    AtMonsterSkillTargeted = 12,
    AtMonsterOnSkillTakenInvertWeakness = 13,
    AtMonsterStatusImmune = 14,
    AtMonsterIgnoresBoost = 15,
    AtMonsterDamageTaken = 16,
    AtMonsterAfterUseSkill = 17,
    AtMonsterSkillUsedMiss = 18,
    AtMonsterLandsSkill = 19,
    AtSkillCalculateAttackStatBase = 20,
    AtSkillCalculateAttackStatModifier = 21,
    AtSkillCalculateBasePower = 22,
    AtSkillCalculateSkillPriority = 23,
    AtSkillCalculateSkillPriorityBase = 24,
    AtSkillCalculateSPCost = 25,
    AtSkillCausedIgnoreStatImprovements = 26,
    AtSkillModifyDamageCaused = 27,
    AtSkillModifyDamageTaken = 28,
    AtSkillOrderCalculatePriorityBase = 29,
    AtSkillOrderCalculateSpeedBase = 30,
    AtSkillAbilityModifySpRecovery = 31,
    AtSkillAbilityModifySpRecoveryBase = 32,
    AtSkillCalculateCriticalChance = 33,
    AtSkillCalculateCriticalChanceBase = 34,
    AtSkillCalculateOpponentDefenseStatBase = 35,
    AtSkillCalculateOpponentDefenseStatModifier = 36
};
inline constexpr int AbilityPassiveTriggerCount = 37;

}  // namespace Ostrels

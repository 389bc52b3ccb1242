/*
 * Turns what ability data names (base values, stats, comparisons, related entities) into numbers,
 * truth values and references taken from the running battle. Stat reads go through GetMonsterStat,
 * on which GetAbilityBaseValue and GetMonsterWithStat build, and the text comparison ends in the
 * integer one. GetReferenceSource picks a source, and GetReferenceEntityRef takes the owner from
 * it. Nothing is kept between calls: the state comes in with the frame, the event or the
 * arguments.
 */
#include "simulation/rules/abilities/DataUtils.h"

#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"

namespace Ostrels::DataUtils {

int GetAbilityBaseValue(SimFrame& f, EntityRef sourceMonsterRef, AbilityBaseValue baseValue, int numericValue,
                        int percentage) {
    // May be null; the two damage cases then count as 0 damage.
    const auto* history = f.Get<BattleMonsterHistory>(sourceMonsterRef);
    int base = 0;
    switch (baseValue) {
        case AbilityBaseValue::Value:
            base = numericValue;
            break;
        case AbilityBaseValue::SkillDamageTaken:
            base = history ? history->LastSkillTaken.Damage : 0;
            break;
        case AbilityBaseValue::SkillDamageCaused:
            base = history ? history->LastSkillCaused.Damage : 0;
            break;
        case AbilityBaseValue::CurrentHp:
            // 100 asks for the whole stat, because the percentage is applied once, at the end.
            // With 200 HP and 25 percent the base is 200 and the result 50; passing the percentage
            // here too would shrink it twice.
            base = GetMonsterStat(f, sourceMonsterRef, ConditionalStat::HpCurrent, 100);
            break;
        case AbilityBaseValue::MaxHp:
            base = GetMonsterStat(f, sourceMonsterRef, ConditionalStat::HpMax, 100);
            break;
        case AbilityBaseValue::None:
            return 0;
    }
    return PercentageOf(percentage, base);
}

int GetMonsterStat(SimFrame& f, EntityRef targetMonsterRef, ConditionalStat stat, int percentage) {
    const auto* monster = f.Get<BattleMonster>(targetMonsterRef);
    // Callers cannot tell this 0 from a stat that is really 0.
    if (!monster) return 0;
    int value = 0;
    switch (stat) {
        case ConditionalStat::None:
            break;
        case ConditionalStat::HpCurrent:
            value = monster->GetHP(f);
            break;
        case ConditionalStat::HpMax:
            value = monster->GetMaxHP(f);
            break;
        // The base cases read the stored field, while the current and maximum cases ask a getter
        // that also takes the frame, so the two can differ.
        case ConditionalStat::HpBase:
            value = monster->HP.InternalMaxValue;
            break;
        case ConditionalStat::SpCurrent:
            value = monster->GetSP(f);
            break;
        case ConditionalStat::SpMax:
            value = monster->GetMaxSP(f);
            break;
        case ConditionalStat::SpBase:
            value = monster->SP.InternalMaxValue;
            break;
        case ConditionalStat::AttackCurrent:
            value = monster->GetAttack(f);
            break;
        case ConditionalStat::AttackBase:
            value = monster->Attack;
            break;
        case ConditionalStat::DefenseCurrent:
            value = monster->GetDefense(f);
            break;
        case ConditionalStat::DefenseBase:
            value = monster->Defense;
            break;
        case ConditionalStat::SpeedCurrent:
            value = monster->GetSpeed(f);
            break;
        case ConditionalStat::SpeedBase:
            value = monster->Speed;
            break;
    }
    return PercentageOf(percentage, value);
}

// The first value is the left operand: Greater with 5 and 3 is true. Contains has no meaning for
// numbers and is false, like None.
bool Evaluate(ComparisonOperator comparisonOperator, int first, int reference) {
    switch (comparisonOperator) {
        case ComparisonOperator::Equal:
            return first == reference;
        case ComparisonOperator::NotEqual:
            return first != reference;
        case ComparisonOperator::Greater:
            return first > reference;
        case ComparisonOperator::GreaterOrEqual:
            return first >= reference;
        case ComparisonOperator::Less:
            return first < reference;
        case ComparisonOperator::LessOrEqual:
            return first <= reference;
        case ComparisonOperator::Contains:
        case ComparisonOperator::None:
            break;
    }
    return false;
}

// Truth values are not ordered here. GreaterOrEqual and LessOrEqual mean equality, so
// GreaterOrEqual with true and false is false, and Greater and Less never hold.
bool Evaluate(ComparisonOperator comparisonOperator, bool first, bool reference) {
    switch (comparisonOperator) {
        case ComparisonOperator::Equal:
        case ComparisonOperator::GreaterOrEqual:
        case ComparisonOperator::LessOrEqual:
        case ComparisonOperator::Contains:
            return first == reference;
        case ComparisonOperator::NotEqual:
            return first != reference;
        case ComparisonOperator::Greater:
        case ComparisonOperator::Less:
        case ComparisonOperator::None:
            break;
    }
    return false;
}

bool Evaluate(ComparisonOperator comparisonOperator, std::string_view first, std::string_view reference) {
    // Contains has to be settled first, since the integer overload answers false to it. The rest
    // compares the sign of compare() with 0: "apple" against "banana" is negative, so Less holds.
    // An empty reference is contained in every text.
    if (comparisonOperator == ComparisonOperator::Contains) return first.find(reference) != std::string_view::npos;
    return Evaluate(comparisonOperator, first.compare(reference), 0);
}

AbilityRelation GetRelations(SimFrame& f, EntityRef one, const BattleStepSourceData& two) {
    const auto flags = [](auto... relations) { return AbilityRelation((static_cast<int>(relations) | ...)); };
    using enum AbilityRelation;
    // Checked before the teams, so that the owner gets Self without Ally or Other.
    if (one == two.GetOwnerEntityRef()) return flags(Self, Any);
    const bool sameTeam = EntityUtils::GetTeamRef(f, one) == two.GetOwnerTeam(f);
    return flags(Any, Other, sameTeam ? Ally : Enemy);
}

EntityRef GetReferenceEntityRef(AbilityReferenceEntity referenceEntity, EntityRef targetRef,
                                const BattleStepSourceData& abilityContainer, const TriggerEvent& event) {
    return GetReferenceSource(referenceEntity, targetRef, abilityContainer, event).GetOwnerEntityRef();
}

// Container, Invoker and Context are sources already; Target and ContextCausedBy start from a bare
// entity and are wrapped as a creature. None gives a default source.
BattleStepSourceData GetReferenceSource(AbilityReferenceEntity referenceEntity, EntityRef targetRef,
                                        const BattleStepSourceData& abilityContainer, const TriggerEvent& event) {
    switch (referenceEntity) {
        case AbilityReferenceEntity::Container:
            return abilityContainer;
        case AbilityReferenceEntity::Invoker:
            return event.Invoker;
        case AbilityReferenceEntity::Context:
            return event.Context;
        case AbilityReferenceEntity::Target:
            return MonsterSource(targetRef);
        case AbilityReferenceEntity::ContextCausedBy:
            return MonsterSource(event.Context.GetCausedEntityRef());
        case AbilityReferenceEntity::None:
            break;
    }
    return {};
}

// In Percentage mode the value is the percentage: 25 of an original 80 gives 20. None gives 0, not
// the original.
int GetValue(NumericValueMode mode, int originalValue, int value) {
    switch (mode) {
        case NumericValueMode::Value:
            return value;
        case NumericValueMode::Percentage:
            return PercentageOf(value, originalValue);
        case NumericValueMode::None:
            break;
    }
    return 0;
}

BattleStepSourceData MonsterSource(EntityRef monsterRef) {
    return BattleStepSourceData::Of<BattleStepSourceData::MONSTERREF>(monsterRef);
}

EntityRef GetMonsterWithStat(SimFrame& f, ConditionalStat stat, ComparisonOperator comparisonOperator) {
    const ListPtr<EntityRef> candidates = TargetMonsterUtils::GetMonsterTargetList(f, TargetMonsterUtils::AliveFilter);
    // Shuffled before the walk because Greater and Less keep the earlier of two equal creatures;
    // the list order would otherwise settle each tie.
    TargetMonsterUtils::Shuffle(f, candidates);
    EntityRef best;
    int bestValue = 0;
    for (const EntityRef candidate : f.Resolve(candidates)) {
        const int value = GetMonsterStat(f, candidate, stat, 100);
        // The first candidate is taken without a comparison, so the initial 0 never competes;
        // otherwise Less could not be won by a positive stat. An operator that is false for all
        // numbers, such as None, leaves this first, drawn creature as the result.
        if (best && !Evaluate(comparisonOperator, value, bestValue)) continue;
        best = candidate;
        bestValue = value;
    }
    // Freed only after the loop that reads it; best is a copy and outlives the list.
    f.Free(candidates);
    return best;
}

}  // namespace Ostrels::DataUtils

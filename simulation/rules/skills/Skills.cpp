/*
 * Turns the fixed values of a SkillAsset into the numbers that count in a battle, and keeps the
 * cooldown of one creature's SkillInstance. Getters such as GetSPCost start from GetValue(), let
 * abilities change the number and then limit it; their namesakes in SkillInstance look the asset
 * up and ask it read-only. OnDealDamage is the path that changes the battle: it rolls for a
 * critical hit, gets the damage from DamageUtils, lets an ability prevent a faint and then takes
 * the HP.
 */
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/skills/DamageUtils.h"

namespace Ostrels {

// --- The numbers of a skill ---

int SkillAsset::GetBasePower(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const {
    const int basePower = GetValue().BasePower;
    // Abilities are asked only for damage skills; others keep the asset's value, without the lower
    // limit of 0.
    if (Category() != SkillCategory::Damage) return basePower;
    return std::max(0, AbilityUtils::OnSkillCalculateBasePower(f, basePower, skill, readOnly, filter));
}

int SkillAsset::GetSPCost(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const {
    if (Category() == SkillCategory::Switch || Category() == SkillCategory::Rest) return 0;
    return Clamp(AbilityUtils::OnSkillCalculateSpCost(f, GetValue().SpCost, skill, readOnly, filter), 0, 65535);
}

int SkillAsset::GetPriority(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const {
    return AbilityUtils::OnSkillCalculatePriority(f, GetValue().Priority, skill, readOnly, filter);
}

int SkillAsset::GetCriticalChance(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const {
    int chance = GetValue().Critical;
    if (Category() == SkillCategory::Damage)
        chance = AbilityUtils::AtCalculateSkillCriticalChance(f, chance, skill, readOnly, filter);
    return Clamp(chance, 0, 100);
}

// Draws from the frame's random generator when the two ends differ, so a second call can give
// another number and shifts later draws. StepUseSkill therefore calls it once per use and stores
// the answer. A range of 0 to 0 still gives one hit.
uint8_t SkillAsset::GetNumberOfHits(SimFrame& f) const {
    const int fewest = GetValue().MinNumberOfHits, most = GetValue().MaxNumberOfHits;
    const int hits = fewest == most ? fewest : f.RNG().NextInclusive(fewest, most);
    return static_cast<uint8_t>(std::max(1, hits));
}

// The percentage by which attack outweighs defense: 120 against 80 gives 150 - 100 = 50, while 80
// against 120 gives 66.6 - 100, rounded down to -34. CalculateDamage limits it afterwards.
int SkillAsset::GetCombatModifier(SimFrame& f, const SkillInstance& skill, EntityRef sourceMonsterRef,
                                  EntityRef targetMonsterRef, bool readOnly, AbilityFilter filter) const {
    const auto causedIgnores = [&](StatType stat) {
        return AbilityUtils::OnSkillCausedIgnoreStatImprovements(f, skill, stat, sourceMonsterRef, readOnly, filter);
    };
    const auto takenIgnores = [&](StatType stat) {
        return AbilityUtils::OnSkillTakenIgnoreStatImprovements(f, skill, stat, targetMonsterRef, readOnly, filter);
    };
    // Either side can have the stat taken plain, and it is then read with no ability taking part,
    // not just without those that improve it.
    const bool plainDefense = takenIgnores(StatType::Defense) || causedIgnores(StatType::Defense);
    const bool plainAttack = causedIgnores(StatType::Attack) || takenIgnores(StatType::Attack);

    int defense = AbilityUtils::OnMonsterCalculateStat(f, StatType::Defense, targetMonsterRef, readOnly,
                                                       plainDefense ? AbilityFilter::None : AbilityFilter::All);
    // Runs on top even of a plain defense and, unlike the reading above, follows the caller's
    // filter.
    defense = AbilityUtils::AtSkillCalculateOpponentDefenseStat(f, skill, sourceMonsterRef, targetMonsterRef, defense,
                                                                readOnly, filter);
    // Here the caller's filter doesn't count.
    const int attack = AbilityUtils::OnSkillCalculateAttackStat(f, skill, sourceMonsterRef, readOnly,
                                                                plainAttack ? AbilityFilter::None : AbilityFilter::All);
    return (FP(100 * attack) / FP(defense) - FP(100)).FloorToInt();
}

// --- Damage ---

DamageResult SkillAsset::GetDamage(SimFrame& f, const SkillInstance& skill, EntityRef sourceMonsterRef,
                                   EntityRef targetMonsterRef, bool isCriticalHit, bool readOnly,
                                   AbilityFilter filter) const {
    if (Category() != SkillCategory::Damage || !f.DamageConfiguration()) return {};
    return DamageUtils::CalculateDamage(f, skill, *this, sourceMonsterRef, targetMonsterRef, isCriticalHit, readOnly,
                                        filter);
}

// Returns the full calculated damage even when an ability has cut the loss of HP; the events carry
// the amount after that cut.
DamageResult SkillAsset::OnDealDamage(SimFrame& f, EntityRef stepRef, EntityRef sourceMonsterRef,
                                      EntityRef targetMonsterRef, const SkillInstance& skill,
                                      uint8_t numberOfHits) const {
    auto* target = f.Get<BattleMonster>(targetMonsterRef);
    if (!target || Category() != SkillCategory::Damage) return {};
    const bool critical = RandomUtils::Probability(f, GetCriticalChance(f, skill, false, AbilityFilter::All));
    const DamageResult result =
        GetDamage(f, skill, sourceMonsterRef, targetMonsterRef, critical, false, AbilityFilter::All);

    int damage = result.Damage;
    BattleStepSourceData rescuer;
    // Asked only when the hit would take the last HP. With 30 HP and 45 damage, a prevented faint
    // cuts the damage to 29 and leaves 1 HP.
    if (damage >= target->GetHP(f) &&
        AbilityUtils::OnMonsterPreventFaint(f, stepRef, skill.GetSourceData(), targetMonsterRef, rescuer, false,
                                            AbilityFilter::All))
        damage = target->GetHP(f) - 1;

    const BattleStepSourceData cause = DamageUtils::UseSkillSource(skill, numberOfHits, result.Effectiveness, critical);
    target->ModifyHealth(f, -damage, cause, true);
    f.Events.OnAttackHit(sourceMonsterRef, targetMonsterRef, cause, damage, critical, result.Effectiveness);
    f.Events.AnalyticsOnAttackHit(sourceMonsterRef, targetMonsterRef, cause, damage, critical, result.Effectiveness);
    return result;
}

// --- Cooldown ---

void SkillAsset::Use(SkillInstance& skill) const {
    skill.WasUsedTheLastTurn = true;
    skill.CooldownTurns = GetValue().Cooldown;
}

// The turn of use itself isn't counted. A cooldown of 2 set in turn 1 is still 2 after that turn,
// 1 after turn 2 and 0 after turn 3, so the skill is back in turn 4.
void SkillAsset::OnEndOfTurn(SimFrame& f, SkillInstance& skill) const {
    if (!skill.WasUsedTheLastTurn) skill.ModifyCooldown(f, -1);
    skill.WasUsedTheLastTurn = false;
}

bool SkillAsset::HasPositiveTargetAbility(SimFrame& f) const {
    for (const Ability& ability : GetAbilities(f))
        if (ability.Data() && ability.Data()->PositiveForAllies()) return true;
    return false;
}

// --- The skill of one creature ---

SkillAsset* SkillInstance::GetSkillDefinition(SimFrame& f) const {
    return f.FindAsset(Asset);
}
SkillAsset* UseSkillInstance::GetSkillDefinition(SimFrame& f) const {
    return SkillInstance.GetSkillDefinition(f);
}

bool SkillInstance::IsOnCooldown(SimFrame&, EntityRef) const {
    return CooldownTurns != 0;
}

// The sum is made as an int, so 0 - 1 is limited to 0 instead of wrapping to 255. A skill whose
// asset isn't found has an upper limit of 0 and so comes off cooldown.
void SkillInstance::ModifyCooldown(SimFrame& f, int value) {
    const SkillAsset* definition = GetSkillDefinition(f);
    CooldownTurns = static_cast<uint8_t>(Clamp(CooldownTurns + value, 0, definition ? definition->CooldownTurns() : 0));
}

// Gives 0 without an asset. It asks with readOnly set; StepUseSkill goes to the asset itself with
// false when the cost is really paid.
int SkillInstance::GetSPCost(SimFrame& f, AbilityFilter filter) const {
    const SkillAsset* definition = GetSkillDefinition(f);
    return definition ? definition->GetSPCost(f, *this, true, filter) : 0;
}
int SkillInstance::GetBasePower(SimFrame& f, AbilityFilter filter) const {
    const SkillAsset* definition = GetSkillDefinition(f);
    return definition ? definition->GetBasePower(f, *this, true, filter) : 0;
}
int SkillInstance::GetPriority(SimFrame& f, AbilityFilter filter) const {
    const SkillAsset* definition = GetSkillDefinition(f);
    return definition ? definition->GetPriority(f, *this, true, filter) : 0;
}

// Passes the record on with its ability list still in place, unlike UseSkillSource.
BattleStepSourceData SkillInstance::GetSourceData() const {
    return SourceOf<BattleStepSourceData::SKILL>(*this);
}

void SkillInstance::Free(SimFrame& f) {
    Abilities.Free(f);
}

}  // namespace Ostrels

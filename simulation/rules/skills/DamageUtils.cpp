/*
 * Works out what one hit costs its target, from the base power of the skill and a sum of
 * percentages of one base value. CalculateDamage asks CalculateSkillElementModifier for the
 * elemental share, which rates the skill's element against those of the target with
 * CalculateSkillEffectiveness and looks the pair of ratings up in ElementRows. No HP is taken
 * here; the caller applies the result. The filter and readOnly go on unchanged to the ability
 * hooks, which may alter single numbers on the way.
 */
#include "simulation/rules/skills/DamageUtils.h"

#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"

namespace Ostrels::DamageUtils {
namespace {

using enum AttackEffectiveness;

// The percentage for one element (a and b are the same) or two, which abilities of the target may change.
struct ElementRow {
    AttackEffectiveness A, B;
    AttackEffectiveness Reported;
    int32_t DamageConfigurationData::*Percentage;
    decltype(&AbilityUtils::OnSkillTakenCalculateEffectiveModifier) Hook;
};
constexpr auto EffectiveHook = &AbilityUtils::OnSkillTakenCalculateEffectiveModifier;
constexpr auto NotEffectiveHook = &AbilityUtils::OnSkillTakenCalculateNotEffectiveModifier;
// Holds each unordered pair of the three plain ratings once; the lookup tries both orders, so no
// pair is needed the other way round.
constexpr ElementRow ElementRows[] = {
    {SuperEffective, SuperEffective, SuperEffective, &DamageConfigurationData::ElementalModifierSuperEffective,
     EffectiveHook},
    {Normal, Normal, Normal, &DamageConfigurationData::ElementalModifierNeutral, nullptr},
    {NotVeryEffective, NotVeryEffective, NotVeryEffective, &DamageConfigurationData::ElementalModifierNotVeryEffective,
     NotEffectiveHook},
    {SuperEffective, Normal, SuperNeutral, &DamageConfigurationData::ElementalModifierSuperNeutral, EffectiveHook},
    {SuperEffective, NotVeryEffective, SuperNotVery, &DamageConfigurationData::ElementalModifierSuperNotVery,
     EffectiveHook},
    {Normal, NotVeryEffective, NeutralNotVery, &DamageConfigurationData::ElementalModifierNeutralNotVery,
     NotEffectiveHook},
};

// Swaps the two ends and leaves other values alone, so a pair of SuperEffective and Normal becomes
// NotVeryEffective and Normal and is then found as NeutralNotVery.
AttackEffectiveness Inverted(AttackEffectiveness effectiveness) {
    if (effectiveness == SuperEffective) return NotVeryEffective;
    return effectiveness == NotVeryEffective ? SuperEffective : effectiveness;
}

}  // namespace

// The parts are added up, not multiplied: with a base of 40, a critical modifier of 50 stands for
// half of 40, whatever the other parts bring. The damage configuration must exist, which
// SkillAsset::GetDamage checks before it calls.
DamageResult CalculateDamage(SimFrame& f, const SkillInstance& skill, const SkillAsset& definition,
                             EntityRef sourceMonsterRef, EntityRef targetMonsterRef, bool isCritical, bool readOnly,
                             AbilityFilter filter) {
    const DamageConfigurationData& table = *f.DamageConfiguration();
    const int basePower = definition.GetBasePower(f, skill, readOnly, filter);
    // A tenth of BaseDamage is cut to 1/65536 first: 3 and a power of 100 make 29.
    const int base = (FP(table.BaseDamage) / FP(10) * FP(basePower)).FloorToInt();

    DamageResult result;
    result.IsCritical = isCritical;
    // Runs even when the filter leaves Elemental out, because it also fills in
    // result.Effectiveness.
    const int elemental = CalculateSkillElementModifier(f, definition.Element(), skill, targetMonsterRef,
                                                        result.Effectiveness, readOnly, filter);
    const auto takesPart = [&](AbilityFilter part) { return DataUtils::ContainsFlag(filter, part); };
    int extra = 0;
    if (takesPart(AbilityFilter::Combat))
        extra += PercentageOf(table.CombatModifier.Clamp(definition.GetCombatModifier(
                                  f, skill, sourceMonsterRef, targetMonsterRef, readOnly, filter)),
                              base);
    const auto* source = f.Get<BattleMonster>(sourceMonsterRef);
    if (takesPart(AbilityFilter::Stab) && source && source->HasElement(f, definition.Element()))
        extra += PercentageOf(table.StabModifier, base);
    if (takesPart(AbilityFilter::Elemental)) extra += PercentageOf(elemental, base);
    if (takesPart(AbilityFilter::Critical) && isCritical) extra += PercentageOf(table.CriticalModifier, base);
    extra += AbilityUtils::OnSkillModifyDamage(f, base, skill, sourceMonsterRef, targetMonsterRef, readOnly, filter);

    // A hit is a 16-bit number everywhere else: too little is none, too much is the most.
    result.Damage = Clamp(base + table.GlobalModifier.Clamp(base, extra), 0, 65535);
    return result;
}

// Rates the skill against up to two elements of the target and turns the pair into one percentage.
// Because effectiveness is set to Normal first, a missing target or one without a usable element
// gives 0 and Normal.
int CalculateSkillElementModifier(SimFrame& f, std::string_view skillElement, const SkillInstance& skill,
                                  EntityRef targetMonsterRef, AttackEffectiveness& effectiveness, bool readOnly,
                                  AbilityFilter filter) {
    effectiveness = Normal;
    const auto* target = f.Get<BattleMonster>(targetMonsterRef);
    if (!target) return 0;
    AttackEffectiveness matches[2] = {};  // against the first two elements of the target
    int count = 0;
    for (const BaseDataAssetRef element : f.Resolve(target->Elements)) {
        const auto* asset = f.FindAsset<ElementAsset>(element.Id);
        // Elements that aren't found or have the id default don't count, and a third one is
        // ignored.
        if (asset && asset->Id() != "default" && count < 2)
            matches[count++] = CalculateSkillEffectiveness(f, skillElement, asset->Id());
    }
    if (count == 0) return 0;
    // A single rating is doubled because the rows for one element have the same value in A and B.
    if (count == 1) matches[1] = matches[0];
    // Has to come before the lookup, so that both the percentage and the reported effectiveness
    // are those of the inverted ratings.
    if (AbilityUtils::OnSkillTakenInvertElementalWeakness(f, skill, targetMonsterRef, readOnly, filter))
        for (AttackEffectiveness& match : matches) match = Inverted(match);

    for (const ElementRow& row : ElementRows) {
        const bool same = row.A == matches[0] && row.B == matches[1];
        if (!same && !(row.A == matches[1] && row.B == matches[0])) continue;
        effectiveness = row.Reported;
        const int percentage = f.DamageConfiguration()->*row.Percentage;
        return row.Hook ? row.Hook(f, percentage, skill, targetMonsterRef, readOnly, filter) : percentage;
    }
    return 0;
}

// An empty element name on either side gives NotVeryEffective, whereas a source without an
// affinity record, or no affinity data at all, counts as Normal.
AttackEffectiveness CalculateSkillEffectiveness(SimFrame& f, std::string_view source, std::string_view target) {
    if (source.empty() || target.empty()) return NotVeryEffective;
    const ElementalAffinitiesData* affinities = f.ElementalAffinities();
    const ElementalAffinityData* affinity = affinities ? affinities->Find(source) : nullptr;
    return affinity ? affinity->GetAffinity(target) : Normal;
}

// Takes the record by value, so emptying the ability list changes this copy and not the creature's
// own skill.
BattleStepSourceData UseSkillSource(SkillInstance skill, uint8_t numberOfHits, AttackEffectiveness effectiveness,
                                    bool isCritical) {
    skill.Abilities.Abilities = {};  // the uses stay with the live record
    UseSkillInstance use;
    use.NumberOfHits = numberOfHits;
    use.Effectiveness = effectiveness;
    use.IsCritical = isCritical;
    use.SkillInstance = skill;
    return BattleStepSourceData::Of<BattleStepSourceData::USESKILL>(use);
}

}  // namespace Ostrels::DamageUtils

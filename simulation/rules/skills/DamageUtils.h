#pragma once
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

// How much HP one hit takes, and how well its element does. All parts of the damage are percentages of the base damage.
namespace Ostrels::DamageUtils {

// The filter chooses the abilities that take part and, with Combat, Stab, Elemental and Critical, the parts of the
// formula.
DamageResult CalculateDamage(SimFrame& f, const SkillInstance& skill, const SkillAsset& definition,
                             EntityRef sourceMonsterRef, EntityRef targetMonsterRef, bool isCritical, bool readOnly,
                             AbilityFilter filter);

// The percentage by which a skill's element changes its damage to the target.
int CalculateSkillElementModifier(SimFrame& f, std::string_view skillElement, const SkillInstance& skill,
                                  EntityRef targetMonsterRef, AttackEffectiveness& effectiveness, bool readOnly,
                                  AbilityFilter filter);

// One element against one other.
AttackEffectiveness CalculateSkillEffectiveness(SimFrame& f, std::string_view source, std::string_view target);

// One use of a skill as the cause of something.
BattleStepSourceData UseSkillSource(SkillInstance skill, uint8_t numberOfHits,
                                    AttackEffectiveness effectiveness = AttackEffectiveness::Normal,
                                    bool isCritical = false);

}  // namespace Ostrels::DamageUtils

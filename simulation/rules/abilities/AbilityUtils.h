#pragma once
#include "simulation/rules/abilities/TriggerEvent.h"

// How abilities take part in the battle: effects when a trigger fires, passive abilities when a number or a permission
// is asked for. Both are found in the index that AbilitySystem keeps.
//
// readOnly: the question doesn't count as a use of the abilities that answer. filter: the kinds of holders that take
// part; the abilities of a skill that is asked about always do.
namespace Ostrels::AbilityUtils {

// Fires the trigger: every effect whose conditions hold adds its steps under stepRef, or under a step of their own when
// there is none. The targets stay the caller's.
void OnTrigger(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& invoker, const BattleStepSourceData& context,
               ListPtr<EntityRef> contextTargets, AbilityTrigger triggerType, bool applyImmediately = false);

// --- Numbers: the value after the abilities, unless told otherwise
// -----------------------------------------------------

int OnMonsterCalculateStat(SimFrame& f, StatType statType, EntityRef monster, bool readOnly, AbilityFilter filter);
int OnSkillCalculateSpCost(SimFrame& f, int value, const SkillInstance& skill, bool readOnly, AbilityFilter filter);
int OnSkillCalculateBasePower(SimFrame& f, int value, const SkillInstance& skill, bool readOnly, AbilityFilter filter);
int OnSkillCalculatePriority(SimFrame& f, int value, const SkillInstance& skill, bool readOnly, AbilityFilter filter);
int AtCalculateSkillCriticalChance(SimFrame& f, int value, const SkillInstance& skill, bool readOnly,
                                   AbilityFilter filter);
// The user's attack for this skill.
int OnSkillCalculateAttackStat(SimFrame& f, const SkillInstance& skill, EntityRef monster, bool readOnly,
                               AbilityFilter filter);
// The opponent's defense as the attacker's abilities leave it.
int AtSkillCalculateOpponentDefenseStat(SimFrame& f, const SkillInstance& skill, EntityRef monster, EntityRef opponent,
                                        int defense, bool readOnly, AbilityFilter filter);
int OnSkillTakenCalculateEffectiveModifier(SimFrame& f, int value, const SkillInstance& skill, EntityRef target,
                                           bool readOnly, AbilityFilter filter);
int OnSkillTakenCalculateNotEffectiveModifier(SimFrame& f, int value, const SkillInstance& skill, EntityRef target,
                                              bool readOnly, AbilityFilter filter);
// What the abilities of both sides add to a hit; each kind of holder within the range that the damage table allows it.
int OnSkillModifyDamage(SimFrame& f, int baseDamage, const SkillInstance& skill, EntityRef source, EntityRef target,
                        bool readOnly, AbilityFilter filter);
int OnSkillOrderCalculateBaseSpeed(SimFrame& f, int value, EntityRef monster, bool readOnly, AbilityFilter filter);
int OnSkillOrderCalculateBasePriority(SimFrame& f, int value, const SkillInstance& skill, EntityRef monster,
                                      bool readOnly, AbilityFilter filter);
// What the abilities add to a recovery.
int OnMonsterModifyHp(SimFrame& f, EntityRef stepRef, int value, EntityRef monster, bool readOnly,
                      AbilityFilter filter);
int AtSkillAbilityModifySpRecovery(SimFrame& f, int value, EntityRef stepRef, EntityRef monster,
                                   const BattleStepSourceData& context, bool readOnly, AbilityFilter filter);

// --- Permissions: decidedBy becomes the holder of the ability that decided, or empty
// -----------------------------------

bool OnMonsterStatusImmune(SimFrame& f, const StatusInstance& status, EntityRef monster,
                           BattleStepSourceData& decidedBy, bool readOnly, AbilityFilter filter);
bool OnCanUseSkill(SimFrame& f, const SkillInstance& skill, EntityRef monster, BattleStepSourceData& decidedBy,
                   bool readOnly, AbilityFilter filter);
bool AtMonsterIgnoresBoost(SimFrame& f, EntityRef stepRef, EntityRef monster, const BattleStepSourceData& source,
                           bool readOnly, AbilityFilter filter, BattleStepSourceData& decidedBy);
// These two show the rescue in a step under stepRef.
bool OnMonsterPreventFaint(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& source, EntityRef monster,
                           BattleStepSourceData& decidedBy, bool readOnly, AbilityFilter filter);
bool OnMonsterPreventSkillHit(SimFrame& f, EntityRef stepRef, const SkillInstance& skill, EntityRef monster,
                              BattleStepSourceData& decidedBy, bool readOnly, AbilityFilter filter);
bool AtMonsterSkillUsedMiss(SimFrame& f, const SkillInstance& skill, EntityRef monster, BattleStepSourceData& decidedBy,
                            bool readOnly, AbilityFilter filter);
// Whether improvements of a stat don't count for this hit: because of the user's abilities, or of the target's.
bool OnSkillCausedIgnoreStatImprovements(SimFrame& f, const SkillInstance& skill, StatType statType, EntityRef user,
                                         bool readOnly, AbilityFilter filter);
bool OnSkillTakenIgnoreStatImprovements(SimFrame& f, const SkillInstance& skill, StatType statType, EntityRef target,
                                        bool readOnly, AbilityFilter filter);
bool OnSkillTakenInvertElementalWeakness(SimFrame& f, const SkillInstance& skill, EntityRef target, bool readOnly,
                                         AbilityFilter filter);

// --- Reactions: each answering ability acts, in order
// ------------------------------------------------------------------

// Whether somebody else takes the skill on itself.
bool AtMonsterSkillTargeted(SimFrame& f, EntityRef stepRef, EntityRef monster, const SkillInstance& skill,
                            bool readOnly, EntityRef& newTarget, AbilityFilter filter);
void AtMonsterAfterUseSkill(SimFrame& f, EntityRef stepRef, EntityRef monster, int damage,
                            const BattleStepSourceData& context, bool readOnly, AbilityFilter filter);
void AtMonsterDamageTaken(SimFrame& f, EntityRef stepRef, EntityRef monster, int damage,
                          const BattleStepSourceData& context, bool readOnly, AbilityFilter filter);
void AtMonsterLandsSkill(SimFrame& f, EntityRef stepRef, EntityRef monster, int damage,
                         const BattleStepSourceData& context, bool readOnly, AbilityFilter filter);

}  // namespace Ostrels::AbilityUtils

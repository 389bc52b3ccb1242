/*
 * Answers the questions that the battle rules put to passive abilities, such as how much power a
 * skill gains or whether a creature may act. An ability reads its numbers from JSON in CustomLoad;
 * later Answer gets a PassiveQuestion and returns an int, which is an amount, a replacement or a
 * truth value depending on the hook. Classes that find nothing to change return question.Value on
 * a base hook and 0 on a modifier hook. Answer is const, so effects on the battle leave through a
 * queued battle step or, for a redirected skill, through question.NewTarget. AddPassiveAbilities
 * hands the classes to the registry.
 */
#include "simulation/data/ContentData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityClasses.h"
#include "simulation/rules/abilities/AbilityRules.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/abilities/StepHeader.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/steps/BattleStepAsset.h"

// The passive abilities that game data can name. A class lists the questions it answers; most classes are one of the
// shapes below with their question filled in.
namespace Ostrels {

// Declared outside the unnamed namespace on purpose: inside it these names would be new, unrelated
// types. They serve below only as template arguments of AddBattleStep.
class StepInterceptAttack;
class StepPreventFaint;
class StepPreventSkillHit;
class StepRecoil;
class StepRecoverHp;
class StepReflectDamage;

namespace {

using enum AbilityPassiveTrigger;
using Source = BattleStepSourceData;
using BattleStepUtils::AddBattleStep;

// --- Shapes ---

template <AbilityPassiveTrigger... Hooks>
class Passive : public AbilityPassiveData {
public:
    // The span points to a static array, so it stays valid however long a caller keeps it. A class
    // with two hooks gets both through the same Answer and has to tell them apart by
    // question.Hook.
    std::span<const AbilityPassiveTrigger> SupportedTriggers() const final { return _hooks; }

private:
    static constexpr AbilityPassiveTrigger _hooks[] = {Hooks...};
};

// Always the same answer.
template <AbilityPassiveTrigger Hook, int Fixed>
class FixedAnswer : public Passive<Hook> {
    void CustomLoad(const Common::JsonNode&) final {}
    // A Fixed of true arrives as 1.
    int Answer(SimFrame&, PassiveQuestion&) const final { return Fixed; }
};

// Minus the value.
template <AbilityPassiveTrigger Hook>
class Inverted : public Passive<Hook> {
    void CustomLoad(const Common::JsonNode&) final {}
    // Changing the sign reverses an order: 30 and 50 become -30 and -50, so the larger value is
    // now the smaller one. Equal values stay equal.
    int Answer(SimFrame&, PassiveQuestion& question) const final { return -question.Value; }
};

// The number in the data.
template <AbilityPassiveTrigger Hook>
class AddedValue : public Passive<Hook> {
    int32_t _value = 0;

    void CustomLoad(const Common::JsonNode& data) final { ReadArguments(data, Required(_value)); }
    int Answer(SimFrame&, PassiveQuestion&) const final { return _value; }
};

// The number in the data, or that percentage of the value.
template <AbilityPassiveTrigger Hook>
class AddedValueOrPercentage : public Passive<Hook> {
    NumericValueMode _mode{};
    int16_t _value = 0;

    void CustomLoad(const Common::JsonNode& data) final { ReadArguments(data, Required(_mode), Required(_value)); }
    // With a value of 40 and the number 50, Percentage mode answers 20 and Value mode 50. The
    // number is signed, so a negative one gives a reduction.
    int Answer(SimFrame&, PassiveQuestion& question) const final {
        return DataUtils::GetValue(_mode, question.Value, _value);
    }
};

// The number in the data replaces the base, or is added to it.
template <AbilityPassiveTrigger BaseHook, AbilityPassiveTrigger ModifierHook, class Number>
class SetOrAdded : public Passive<BaseHook, ModifierHook> {
    NumericValueOperation _operation{};
    Number _value = 0;

    void CustomLoad(const Common::JsonNode& data) final { ReadArguments(data, Required(_operation), Required(_value)); }
    // Both hooks are asked whatever the operation, so the one that does not apply must give a
    // neutral answer. With the number 5 and a base of 2, Set answers 5 and then 0, while Add
    // answers 2 and then 5. Swapping the neutral answers would wipe the base or count it again as
    // a modifier.
    int Answer(SimFrame&, PassiveQuestion& question) const final {
        if (question.Hook == BaseHook) return _operation == NumericValueOperation::Set ? _value : question.Value;
        return _operation == NumericValueOperation::Add ? _value : 0;
    }
};

// --- Stats ---

// One stat, with the number in the data or that percentage of the value.
template <AbilityPassiveTrigger Hook>
class StatPassive : public Passive<Hook> {
protected:
    // Protected because the Answer of the derived classes reads them; loading is the same for both
    // and stays here.
    StatType _statType{};
    NumericValueMode _mode{};
    int16_t _value = 0;

private:
    void CustomLoad(const Common::JsonNode& data) final {
        ReadArguments(data, Required(_statType), Required(_mode), Required(_value));
    }
    // The stat passives are the only ones here that opt out of this; the others keep what
    // AbilityPassiveData does.
    bool CountUses() const final { return false; }
};

// Replaces the base of one stat: with a base of 100, Percentage 150 answers 150 and Value 70
// answers 70.
class MonsterBaseStat final : public StatPassive<AtMonsterCalculateStatBase> {
    int Answer(SimFrame&, PassiveQuestion& question) const override {
        // The answer stands for the base itself, so a question about another stat must get its
        // value back unchanged. None is caught here too, because GetValue would turn it into 0 and
        // wipe the stat.
        if (question.Stat != _statType || _mode == NumericValueMode::None) return question.Value;
        return DataUtils::GetValue(_mode, question.Value, _value);
    }
};

// Answers with a change to the stat rather than a new value: 20 percent of 100 gives 20. Other
// stats get 0, and so does mode None, through GetValue.
class MonsterStat final : public StatPassive<AtMonsterCalculateStatModifier> {
    int Answer(SimFrame&, PassiveQuestion& question) const override {
        return question.Stat == _statType ? DataUtils::GetValue(_mode, question.Value, _value) : 0;
    }
};

// Gives the creature's speed, as GetSpeed reports it at that moment, as a modifier to the attack.
// An entity that is no creature adds nothing.
class Blitz final : public Passive<AtSkillCalculateAttackStatModifier> {
    void CustomLoad(const Common::JsonNode&) override {}
    bool Stackable() const override { return false; }
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        const auto* monster = f.Get<BattleMonster>(question.Affected);
        return monster ? monster->GetSpeed(f) : 0;
    }
};

// Puts the creature's defense in place of the attack base. The number comes from GetDefense and
// not from the stored field, so it follows whatever that getter takes into account. Without a
// creature the base stays as it was.
class DefenseStrike final : public Passive<AtSkillCalculateAttackStatBase> {
    void CustomLoad(const Common::JsonNode&) override {}
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        const auto* monster = f.Get<BattleMonster>(question.Affected);
        return monster ? monster->GetDefense(f) : question.Value;
    }
};

// Works on the opponent's defense in two ways: it has improvements of that stat ignored, and it
// takes off a percentage.
class Piercing final
    : public Passive<AtSkillCausedIgnoreStatImprovements, AtSkillCalculateOpponentDefenseStatModifier> {
    int32_t _defenseReductionPercentage = 0;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Optional(_defenseReductionPercentage));
    }
    int Answer(SimFrame&, PassiveQuestion& question) const override {
        // The comparison becomes 1 for Defense and 0 for any other stat, whose improvements still
        // count.
        if (question.Hook == AtSkillCausedIgnoreStatImprovements) return question.Stat == StatType::Defense;
        // Negative because a modifier is asked for: 30 percent of a defense of 200 gives -60. At
        // the default percentage of 0 only the ignored improvements remain.
        return -PercentageOf(_defenseReductionPercentage, question.Value);
    }
};

// --- Skill numbers ---

class SkillBasePower final : public AddedValue<AtSkillCalculateBasePower> {};
class SkillSpCost final : public AddedValue<AtSkillCalculateSPCost> {};
// Sets only the base to 0, whatever the skill brings; the separate modifier hook is left alone, so
// a SkillPriority that adds still has its say.
class TwinkleToes final : public FixedAnswer<AtSkillCalculateSkillPriorityBase, 0> {};
class InvertPrioritySkillOrder final : public Inverted<AtSkillOrderCalculatePriorityBase> {};
class InvertSpeedSkillOrder final : public Inverted<AtSkillOrderCalculateSpeedBase> {};

// Signed, so the data can also lower a priority; the uint16_t passives below can set or add but
// not subtract.
class SkillPriority final
    : public SetOrAdded<AtSkillCalculateSkillPriorityBase, AtSkillCalculateSkillPriority, int16_t> {};
class SkillCriticalChance final
    : public SetOrAdded<AtSkillCalculateCriticalChanceBase, AtSkillCalculateCriticalChance, uint16_t> {};
class SkillAbilityModifySpRecovery final
    : public SetOrAdded<AtSkillAbilityModifySpRecoveryBase, AtSkillAbilityModifySpRecovery, uint16_t> {};
class SkillTakenEffectiveModifier final : public SetOrAdded<AtMonsterSkillTakenCalculateEffectiveBase,
                                                            AtMonsterSkillTakenCalculateEffectiveModifier, int16_t> {};
class SkillTakenNotEffectiveModifier final
    : public SetOrAdded<AtMonsterSkillTakenCalculateNotEffectiveBase, AtMonsterSkillTakenCalculateNotEffectiveModifier,
                        int16_t> {};

// More power against those who hit the creature in this turn.
class RevengeRush final : public Passive<AtSkillCalculateBasePower> {
    int32_t _basePowerMultiplier = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Optional(_basePowerMultiplier)); }
    // AttackTaken works as a switch: how many hits or how much damage makes no difference. The
    // multiplier is a whole factor, not a percentage, so a power of 40 with a multiplier of 2
    // answers 80.
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        return f.Has<AttackTaken>(question.Affected) ? question.Value * _basePowerMultiplier : 0;
    }
};

// --- Damage and recovery ---

class MonsterHpRecovery final : public AddedValueOrPercentage<AtMonsterRecoverHp> {};
class SkillDamageCaused final : public AddedValueOrPercentage<AtSkillModifyDamageCaused> {};
class SkillDamageTaken final : public AddedValueOrPercentage<AtSkillModifyDamageTaken> {};
class SkillTakenInvertElementalWeakness final : public FixedAnswer<AtMonsterOnSkillTakenInvertWeakness, true> {};

// More damage for each creature that the team has lost.
class Avenger final : public Passive<AtSkillModifyDamageCaused> {
    int32_t _damagePercentage = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_damagePercentage)); }
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        const EntityRef team = EntityUtils::GetTeamRef(f, question.Affected);
        // Checked first, so that the count below is asked only of an entity that really is a team.
        if (!f.Has<BattleTeam>(team)) return 0;
        // The percentage is worked out once and then multiplied: for 50 damage at 10 percent with
        // three fainted creatures, 3 times 5 gives 15.
        return BattleTeam::GetFaintMonstersCount(f, team) * PercentageOf(_damagePercentage, question.Value);
    }
};

// Sends a part of the damage back in a step of its own: 80 damage at 25 percent gives an amount of
// 20. The answer stays 0, so the damage asked about is not changed by it.
class MonsterSkillReflectDamage final : public Passive<AtMonsterDamageTaken> {
    int32_t _percentage = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_percentage)); }
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        const EntityRef attacker = question.Context.GetOwnerEntityRef();
        BattleStepDealDamageState state;
        // The list travels with the state to the step that uses it, so it must not be freed here.
        state.Targets = TargetMonsterUtils::GetMonsterTargetList(f, attacker, {});
        state.Amount = ToAmount(PercentageOf(_percentage, question.Value));
        state.TimelineStepState = StepHeader(f, *question.Container, "reflect_damage");
        AddBattleStep<StepReflectDamage>(f, question.StepRef, state);
        return 0;
    }
};

// More power, paid for with the creature's own HP.
class Recoil final : public Passive<AtSkillCalculateBasePower, AtMonsterLandsSkill> {
    int32_t _basePower = 0;
    NumericValueMode _hpMode{};
    int32_t _hpValue = 0;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_basePower), Required(_hpMode), Required(_hpValue));
    }
    bool Stackable() const override { return false; }
    // The gain and the price belong to different moments. The power question must stay free of
    // side effects and only returns the number; the damage step is queued on the other hook, when
    // a skill lands.
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        if (question.Hook == AtSkillCalculateBasePower) return _basePower;
        // The price is measured against the whole maximum, not the current HP, so it does not
        // shrink as the creature gets hurt. With a maximum of 200, Percentage 25 costs 50 and
        // Value 25 costs 25.
        const int maxHp = DataUtils::GetMonsterStat(f, question.Affected, ConditionalStat::HpMax, 100);
        BattleStepDealDamageState state;
        // The creature itself is the target here, not its opponent.
        state.Targets = TargetMonsterUtils::GetMonsterTargetList(f, question.Affected, {});
        state.Amount = ToAmount(DataUtils::GetValue(_hpMode, maxHp, _hpValue));
        state.TimelineStepState = StepHeader(f, *question.Container, "damage");
        AddBattleStep<StepRecoil>(f, question.StepRef, state);
        return 0;
    }
};

// Heals by a part of the damage done.
class Vampirism final : public Passive<AtMonsterAfterUseSkill> {
    int32_t _damageHealPercentage = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_damageHealPercentage)); }
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        // A skill that did no damage queues no step, so no empty healing turns up. For 90 damage
        // at 50 percent the amount below is 45.
        if (question.Value <= 0) return 0;
        BattleStepHealState state;
        state.Targets = TargetMonsterUtils::GetMonsterTargetList(f, question.Affected, {});
        state.Amount = ToAmount(PercentageOf(_damageHealPercentage, question.Value));
        state.TimelineStepState = SkillStepHeader(f, *question.Container, "recover_hp");
        AddBattleStep<StepRecoverHp>(f, question.StepRef, state);
        return 0;
    }
};

// --- Permissions ---

class MonsterBoostIgnore final : public FixedAnswer<AtMonsterIgnoresBoost, true> {};
class Stagger final : public FixedAnswer<AtMonsterSkillUsedMiss, true> {};

class SkillDisabled final : public Passive<AtMonsterCanUseSkill> {
    SkillCategory _skillCategory{};  // none: every skill

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Optional(_skillCategory)); }
    // The hook asks whether the skill can be used, so false forbids it. Only a skill of the named
    // category is refused.
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        if (_skillCategory == SkillCategory::None) return false;
        SkillAsset* skill = nullptr;
        question.Context.TryGetSkillDefinition(f, skill);
        // A context without a skill counts as category None, which differs from the named one
        // here, so it stays allowed.
        return (skill ? skill->Category() : SkillCategory::None) != _skillCategory;
    }
};

// More critical hits, and more misses.
class TrickstersBlow final : public Passive<AtSkillCalculateCriticalChance, AtMonsterSkillUsedMiss> {
    int32_t _criticalChance = 0;
    int32_t _missChance = 0;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_criticalChance), Required(_missChance));
    }
    // The critical chance is a plain number, but a miss is drawn when the question is asked.
    // Asking again draws again and may give another result.
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        if (question.Hook == AtSkillCalculateCriticalChance) return _criticalChance;
        return RandomUtils::Probability(f, _missChance);
    }
};

class MonsterStatusImmunity final : public Passive<AtMonsterStatusImmune> {
    StatusCategory _category{};
    StatusDataReference _status;  // decides alone when it is set

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Optional(_category), Optional(_status));
    }
    // Does all the choosing, which is why Answer can return true without looking at the status.
    bool CanExecute(SimFrame& f, const TriggerEvent& event) const override {
        const auto* status = event.Context.Try<Source::STATUS>();
        if (!status) {
            Log::Error("MonsterStatusImmunity can only be used in status triggers");
            return false;
        }
        // Without a named status the category decides: All matches each status, None matches
        // nothing. An ability with neither field set therefore never applies.
        if (!_status.IsValid())
            return _category != StatusCategory::None &&
                   (_category == StatusCategory::All || _category == status->Category);
        IStatusDefinition* definition = nullptr;
        // The definition has to be found before its path is read, so the order of the two
        // conditions matters. A status whose definition cannot be found is not blocked.
        return status->TryGetDefinition(f, definition) && definition->GetAsset()->Path == _status.AssetId;
    }
    int Answer(SimFrame&, PassiveQuestion&) const override { return true; }
};

class MonsterPreventFaint final : public Passive<AtMonsterPreventFaint> {
    std::string _source;  // of the damage: "skill", "damage" or "any"

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_source)); }
    // Damage counts as coming from a skill when the context leads to a skill definition, and as
    // "damage" when it does not. A word other than the three known ones matches nothing, so the
    // ability stays idle.
    bool CanExecute(SimFrame& f, const TriggerEvent& event) const override {
        SkillAsset* skill = nullptr;
        if (_source == "skill") return event.Context.TryGetSkillDefinition(f, skill);
        if (_source == "damage") return !event.Context.TryGetSkillDefinition(f, skill);
        return _source == "any";
    }
    // Returning true only answers the question; the step queued before it carries the creature and
    // the header for what follows.
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        BattleStepPreventFaint state;
        state.MonsterRef = question.Affected;
        state.TimelineStepState = StepHeader(f, *question.Container, "prevent_faint");
        AddBattleStep<StepPreventFaint>(f, question.StepRef, state);
        return true;
    }
};

class MonsterPreventSkillHit final : public Passive<AtMonsterPreventSkillHit> {
    void CustomLoad(const Common::JsonNode&) override {}
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        BattleStepPreventSkillHit state;
        // The source is the owner of the context, and the target is the owner of this ability.
        state.SourceRef = question.Context.GetOwnerEntityRef();
        state.TargetRef = question.Container->GetOwnerEntityRef();
        state.TimelineStepState = StepHeader(f, *question.Container, "prevent_skill_hit");
        AddBattleStep<StepPreventSkillHit>(f, question.StepRef, state);
        return true;
    }
};

// Takes a skill aimed at a single ally on itself.
class InterceptSkill final : public Passive<AtMonsterSkillTargeted> {
    void CustomLoad(const Common::JsonNode&) override {}
    int Answer(SimFrame& f, PassiveQuestion& question) const override {
        // NewTarget is shared by all who are asked the same question, so the first interceptor
        // wins and later ones queue no second step.
        if (question.NewTarget) return false;  // somebody else has taken it already
        SkillAsset* skill = nullptr;
        if (!question.Context.TryGetSkillDefinition(f, skill)) {
            Log::Error("Intercept skill context is not a skill");
            return false;
        }
        // How many creatures a skill aims at is in the table of targets, under the skill's
        // TargetId. Without the table or the entry that cannot be known, so the skill keeps its
        // target.
        const SkillTargetsData* targets = f.SkillTargets();
        const SkillTargetData* target = targets ? targets->Find(skill->TargetId()) : nullptr;
        if (!target) {
            Log::Error("Intercept skill invalid target");
            return false;
        }
        const EntityRef interceptor = question.Container->GetOwnerEntityRef();
        const auto* monster = f.Get<BattleMonster>(interceptor);
        // The interceptor must be a creature that stands, is in battle and is an ally of the one
        // aimed at. The owner type is checked because a container need not belong to a creature,
        // and the null check must come before the calls on monster.
        if (target->NumberOfTarget != "single" || question.Container->GetOwnerType() != BattleStepOwnerType::Monster ||
            !monster || monster->Faint() || !f.Has<OnBattle>(interceptor) || !monster->IsAlly(f, question.Affected))
            return false;
        // Written only after all checks have passed: a refusal that had already set it would keep
        // the next interceptor from stepping in.
        question.NewTarget = interceptor;
        BattleStepRedirectAttackState state;
        // The step gets the interceptor as its source and the owner of the context as its target;
        // the creature first aimed at is not passed on.
        state.SourceMonsterRef = interceptor;
        state.TargetMonsterRef = question.Context.GetOwnerEntityRef();
        state.TimelineStepState = StepHeader(f, *question.Container, "intercept_skill");
        AddBattleStep<StepInterceptAttack>(f, question.StepRef, state);
        return true;
    }
};

}  // namespace

// The classes above are local to this source, so this list is the only way to reach them from
// outside. A new passive has to be added here as well.
void AddPassiveAbilities(DataTypeClasses& classes) {
    classes.Add<Avenger>();
    classes.Add<Blitz>();
    classes.Add<DefenseStrike>();
    classes.Add<InterceptSkill>();
    classes.Add<InvertPrioritySkillOrder>();
    classes.Add<InvertSpeedSkillOrder>();
    classes.Add<MonsterBaseStat>();
    classes.Add<MonsterBoostIgnore>();
    classes.Add<MonsterHpRecovery>();
    classes.Add<MonsterPreventFaint>();
    classes.Add<MonsterPreventSkillHit>();
    classes.Add<MonsterSkillReflectDamage>();
    classes.Add<MonsterStat>();
    classes.Add<MonsterStatusImmunity>();
    classes.Add<Piercing>();
    classes.Add<Recoil>();
    classes.Add<RevengeRush>();
    classes.Add<SkillAbilityModifySpRecovery>();
    classes.Add<SkillBasePower>();
    classes.Add<SkillCriticalChance>();
    classes.Add<SkillDamageCaused>();
    classes.Add<SkillDamageTaken>();
    classes.Add<SkillDisabled>();
    classes.Add<SkillPriority>();
    classes.Add<SkillSpCost>();
    classes.Add<SkillTakenEffectiveModifier>();
    classes.Add<SkillTakenInvertElementalWeakness>();
    classes.Add<SkillTakenNotEffectiveModifier>();
    classes.Add<Stagger>();
    classes.Add<TrickstersBlow>();
    classes.Add<TwinkleToes>();
    classes.Add<Vampirism>();
}

}  // namespace Ostrels

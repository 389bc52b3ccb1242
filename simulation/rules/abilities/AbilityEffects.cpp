/*
 * Turns fired abilities into battle steps. An effect reads its arguments from the data in
 * CustomLoad and keeps nothing else, so one object can serve many battles. Apply picks the fitting
 * targets, fills a step's state with collections from the frame, adds a header that names the
 * source and timeline, and hands the state to AddBattleStep. From then on the step owns the
 * collections; where no step is added, Apply frees them itself. AddAbilityEffects makes the
 * classes known to the data loader.
 */
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityClasses.h"
#include "simulation/rules/abilities/AbilityRules.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/abilities/StepHeader.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/effects/StatusUtils.h"
#include "simulation/rules/steps/BattleStepAsset.h"
#include "simulation/rules/timelines/TimelineUtils.h"
#include "simulation/rules/turns/FlowSteps.h"

// What abilities do when their trigger fires. Effects change nothing themselves unless they are to apply immediately:
// they add steps, which own the collections they are given.
namespace Ostrels {

// The steps serve here only as template arguments that tell AddBattleStep what to add, so
// declarations are enough.
class StepAddBoost;
class StepDealDamage;
class StepDefeatMonster;
class StepDefeatMonsterWithStat;
class StepDisableAccessories;
class StepMimicTamer;
class StepModifySkillsCooldown;
class StepRecoverHp;
class StepRecoverSp;
class StepRemoveBoosts;
class StepRemoveSp;
class StepStatusAdd;

namespace {

using BattleStepUtils::AddBattleStep;
using TargetMonsterUtils::AliveFilter;
using TargetMonsterUtils::GetMonsterTargetList;

// --- Shapes ---

class EffectWithoutArguments : public AbilityEffectData {
    // Final, so an effect that takes arguments has to derive from AbilityEffectData instead.
    void CustomLoad(const Common::JsonNode&) final {}
};

// An amount of HP or SP for each living creature among the targets, given by a step or at once.
template <class AmountKind, class Base = AbilityEffectData>
class AmountEffect : public Base {
public:
    bool PositiveForAllies() const final { return AmountKind::Positive; }

    // The subclass supplies only the amount; AmountKind supplies the state, the step, the header's
    // suffix and the way to give the amount at once.
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent& event) const final {
        typename AmountKind::State state;
        state.Targets = f.AllocateList<EntityRef>();
        state.Amounts = f.AllocateDict<EntityRef, uint16_t>();
        for (const EntityRef target : f.Resolve(execution.Targets)) {
            const auto* monster = f.Get<BattleMonster>(target);
            // Entities that aren't creatures and those that have fainted enter neither collection.
            // If none is left, the step is still added, with empty collections.
            if (!monster || monster->Faint()) continue;
            const int amount = GetAmount(f, stepRef, *monster, *execution.Container, event);
            f.Resolve(state.Amounts).Set(target, ToAmount(amount));
            f.Resolve(state.Targets).Add(target);
        }
        if (!execution.ApplyImmediately) {
            state.TimelineStepState = AmountKind::ShowsSkill
                                          ? StepHeader(f, *execution.Container, AmountKind::Suffix)
                                          : SkillStepHeader(f, *execution.Container, AmountKind::Suffix);
            // The step now owns both collections, so this path must not free them.
            AddBattleStep<typename AmountKind::Step>(f, stepRef, state);
            return;
        }
        // All amounts were computed before the first is given, so what one creature gets can't
        // change the amount of the next.
        for (const auto& [target, amount] : f.Resolve(state.Amounts))
            AmountKind::Give(f, stepRef, target, amount, *execution.Container);
        // No step took the collections over, so they end here.
        f.Free(state.Targets);
        f.Free(state.Amounts);
    }

protected:
    virtual int GetAmount(SimFrame& f, EntityRef stepRef, const BattleMonster& target,
                          const BattleStepSourceData& container, const TriggerEvent& event) const = 0;
};

// One of the kinds that AmountEffect is built from. The base brings State, Suffix and Give; the
// struct adds the step and two switches.
struct Damage : DamageAmount {
    using Step = StepDealDamage;
    static constexpr bool Positive = false;
    // Chooses between the two header helpers in AmountEffect; damage is the one kind here that
    // takes StepHeader.
    static constexpr bool ShowsSkill = true;
};
struct Heal : RecoverHpAmount {
    using Step = StepRecoverHp;
    static constexpr bool Positive = true;
    static constexpr bool ShowsSkill = false;
};
struct SpGain : RecoverSpAmount {
    using Step = StepRecoverSp;
    // SpAmount reads this too: only a positive kind is changed by abilities that modify SP
    // recovery.
    static constexpr bool Positive = true;
    static constexpr bool ShowsSkill = false;
};
struct SpLoss : RemoveSpAmount {
    using Step = StepRemoveSp;
    static constexpr bool Positive = false;
    static constexpr bool ShowsSkill = false;
};

// --- HP and SP ---

// A number, or a percentage of what the reference entity has; both may grow with the turns that a status has been
// active.
template <class AmountKind>
class MeasuredAmount : public AmountEffect<AmountKind> {
    // Whose value the amount is measured by. It needn't be the creature that receives the amount.
    AbilityReferenceEntity _referenceEntity{};
    AbilityBaseValue _baseValue{};
    NumericValueMode _mode{};
    // A percentage when _mode is Percentage, otherwise a plain number.
    int16_t _amount = 0;
    NumericValueMode _turnMode{};
    // Added once for each turn active, to the percentage or to the finished value, as _turnMode
    // says.
    int16_t _turnAmount = 0;

    void CustomLoad(const Common::JsonNode& data) final {
        ReadArguments(data, Optional(_referenceEntity), Required(_baseValue), Required(_mode), Required(_amount),
                      Optional(_turnMode), Optional(_turnAmount));
    }
    int GetAmount(SimFrame& f, EntityRef, const BattleMonster& target, const BattleStepSourceData& container,
                  const TriggerEvent& event) const final {
        // With a _turnAmount of 5 and 3 active turns the growth is 15; at 0 active turns there is
        // none.
        const int growth = _turnAmount * container.GetTurnsActive();
        // Modes other than Percentage start from 100, which stands for the whole. An _amount of 10
        // percent that grows by 5 percent a turn makes 20 after 2 turns: 10 + 2 * 5.
        int percentage = _mode == NumericValueMode::Percentage ? _amount : 100;
        if (_turnMode == NumericValueMode::Percentage) percentage += growth;
        const EntityRef reference =
            DataUtils::GetReferenceEntityRef(_referenceEntity, target.EntityRef, container, event);
        const int value = DataUtils::GetAbilityBaseValue(f, reference, _baseValue, _amount, percentage);
        // Growth by value comes after the percentage and isn't scaled by it: a value of 30 with 5
        // a turn makes 40 after 2 turns.
        return _turnMode == NumericValueMode::Value ? value + growth : value;
    }
};

// Adds only a name to the template, since the data picks an ability by its class name.
class DealDamage final : public MeasuredAmount<Damage> {};
class RecoverHp final : public MeasuredAmount<Heal> {};

class RecoverMaxHp final : public AmountEffect<Heal, EffectWithoutArguments> {
    int GetAmount(SimFrame& f, EntityRef, const BattleMonster& target, const BattleStepSourceData&,
                  const TriggerEvent&) const override {
        // A creature with 45 of 120 HP gets 75. At full HP the amount is 0, and the creature still
        // appears among the targets.
        return target.GetMaxHP(f) - target.GetHP(f);
    }
};

template <class AmountKind>
class SpAmount : public AmountEffect<AmountKind> {
    uint16_t _amount = 0;
    bool _max = false;  // as much as the target lacks

    void CustomLoad(const Common::JsonNode& data) final {
        ReadArguments(data, Optional(_amount), Optional(_max));
        // Only logged: the ability loads all the same and works with an amount of 0.
        if (_amount == 0 && !_max)
            Log::Error("{0} with Id {1} ability has no amount or max set",
                       AmountKind::Positive ? "RecoverSp" : "RemoveSp", this->Id());
    }
    int GetAmount(SimFrame& f, EntityRef stepRef, const BattleMonster& target, const BattleStepSourceData&,
                  const TriggerEvent& event) const final {
        // _max takes precedence, and _amount is then ignored. A creature with 20 of 50 SP gives
        // 30.
        const int amount = _max ? target.GetMaxSP(f) - target.GetSP(f) : _amount;
        SkillAsset* skill = nullptr;
        // The lookup only tells whether the event's context is a skill; the definition itself
        // isn't used. Losses, and gains from anything but a skill, keep the plain amount.
        if (!AmountKind::Positive || !event.Context.TryGetSkillDefinition(f, skill)) return amount;
        return AbilityUtils::AtSkillAbilityModifySpRecovery(f, amount, stepRef, target.EntityRef, event.Context, false,
                                                            AbilityFilter::All);
    }
};

class RecoverSp final : public SpAmount<SpGain> {};
class RemoveSp final : public SpAmount<SpLoss> {};

// --- Boosts ---

BoostList SingleBoost(StatType stat, int16_t amount, EntityRef causedBy = {}) {
    // Only the first entry is filled, and the others keep their defaults. Without causedBy the
    // entry names no causing entity.
    BoostList boosts;
    boosts[0].Amount = amount;
    boosts[0].StatType = stat;
    boosts[0].CausedByRef = causedBy;
    return boosts;
}

class AddBoost final : public AbilityEffectData {
    StatType _stat{};
    int16_t _amount = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_stat), Required(_amount)); }
    // The sign decides: +1 is good for allies, -1 is not, and neither is 0.
    bool PositiveForAllies() const override { return _amount > 0; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        // Nothing has been allocated yet, so the effect can leave without freeing anything.
        if (execution.ApplyImmediately) {
            Log::Error("AddBoost: ApplyImmediately is not supported");
            return;
        }
        // One value serves all targets, because neither the stat nor the amount depends on the
        // target. The holder is recorded as the cause.
        const BoostList boosts = SingleBoost(_stat, _amount, execution.Container->GetOwnerEntityRef());
        BattleStepAddBoost state;
        state.BoostsTargets = f.AllocateDict<EntityRef, BoostList>();
        for (const EntityRef target : f.Resolve(execution.Targets)) f.Resolve(state.BoostsTargets).Set(target, boosts);
        state.TimelineStepState = SkillStepHeader(f, *execution.Container, "add_boost");
        AddBattleStep<StepAddBoost>(f, stepRef, state);
    }
};

// Brings the targets to the boosts that the holder has.
class BoostBond final : public AbilityEffectData {
    StatType _statType{};  // none: attack, defense and speed

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Optional(_statType)); }
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        const auto* own = f.Get<Boost>(execution.Container->GetOwnerEntityRef());
        // A holder without a Boost component has nothing to pass on, so no step is added.
        if (!own) return;
        // Each chosen stat gets a step of its own, in this fixed order. With no stat named that
        // makes up to three steps.
        for (const StatType stat : {StatType::Attack, StatType::Defense, StatType::Speed, StatType::HP, StatType::SP}) {
            // The comparison relies on the enum's order: attack, defense and speed must not come
            // after Speed, while HP and SP must.
            const bool chosen = _statType == StatType::None ? stat <= StatType::Speed : stat == _statType;
            const int16_t total = chosen ? static_cast<int16_t>(own->GetTotalBoost(f, stat)) : int16_t{0};
            // A stat that isn't chosen counts as 0 as well. A holder at 0 in a chosen stat leaves
            // the targets' boosts in that stat as they are.
            if (total == 0) continue;
            BattleStepAddBoost state;
            // Allocated anew for each stat, because each step owns its dictionary.
            state.BoostsTargets = f.AllocateDict<EntityRef, BoostList>();
            for (const EntityRef target : f.Resolve(execution.Targets)) {
                const auto* boost = f.Get<Boost>(target);
                if (!boost) continue;
                // For attack, defense and speed this is the difference to the holder's total. With
                // the holder at 2, a target at -1 gets +3 and a target at 3 gets -1, so a target
                // can also lose levels.
                const int missing = stat <= StatType::Speed ? total - boost->GetTotalBoost(f, stat) : 0;
                f.Resolve(state.BoostsTargets).Set(target, SingleBoost(stat, static_cast<int16_t>(missing)));
            }
            state.TimelineStepState = StepHeader(f, *execution.Container, "add_boost");
            AddBattleStep<StepAddBoost>(f, stepRef, state);
        }
    }
};

class RemoveBoosts final : public EffectWithoutArguments {
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        BattleStepRemoveBoosts state;
        state.Targets = f.AllocateList<EntityRef>();
        for (const EntityRef target : f.Resolve(execution.Targets)) {
            const auto* boost = f.Get<Boost>(target);
            // Creatures without boosts are left out, so that the step holds only those with
            // something to lose.
            if (boost && boost->HasAnyBoost(f)) f.Resolve(state.Targets).Add(target);
        }
        // With nobody left there is no step to own the list, so it is freed here.
        if (f.Resolve(state.Targets).Empty()) return f.Free(state.Targets);
        state.TimelineStepState = SkillStepHeader(f, *execution.Container, "remove_boosts");
        // Unlike the amounts of HP and SP, this is a step in either case; the header only carries
        // the wish to apply it at once.
        state.TimelineStepState.Immediate = execution.ApplyImmediately;
        AddBattleStep<StepRemoveBoosts>(f, stepRef, state);
    }
};

// --- Statuses ---

class AddStatus final : public AbilityEffectData {
    StatusDataReference _status;
    // Stays 0 when the data gives no duration.
    uint8_t _minDuration = 0;  // turns
    uint8_t _maxDuration = 0;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_status), Optional(_minDuration));
        _maxDuration = _minDuration;  // the data gives one duration
    }
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        // Drawn whatever follows, so that the random numbers after it are the same.
        const int duration = f.RNG().NextInclusive(_minDuration, _maxDuration);
        // Logs and goes on: the status still comes through a step.
        if (execution.ApplyImmediately)
            Log::Error("AddStatus does not support immediate application, using the default");
        IStatusDefinition* definition = nullptr;
        // An unknown status ends the effect before anything is allocated, but after the draw.
        if (!StatusUtils::TryGetStatusDefinition(f, StatusUtils::ToAsset(_status), definition)) {
            Log::Error("AddStatus: Status {0} not found", _status.Id);
            return;
        }
        BattleStepAddStatus state;
        state.TurnDuration = static_cast<uint8_t>(duration);
        // A new list with the living targets only. The step needs its own, since the caller frees
        // the execution's list.
        state.Targets = GetMonsterTargetList(f, execution.Targets, AliveFilter);
        state.StatusType = definition->GetAsset();
        state.TimelineStepState = SkillStepHeader(f, *execution.Container, "add_status");
        const SimTimelineAsset* timeline = nullptr;
        // When no timeline asset has the name from the header, the name is built from the status
        // instead: its asset's Path followed by _add_status.
        if (!TimelineUtils::TryGetAsset(f, state.TimelineStepState.TimelineName, timeline))
            state.TimelineStepState.TimelineName = FixedString64::IfFits(definition->GetAsset()->Path + "_add_status");
        AddBattleStep<StepStatusAdd>(f, stepRef, state);
    }
};

class RemoveStatus final : public AbilityEffectData {
    // Takes precedence over _statusData. It can hold several categories as flags.
    StatusCategory _category{};
    StatusDataReference _statusData;  // when there is no category

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Optional(_category), Optional(_statusData));
        if (_category == StatusCategory::None && !_statusData.IsValid())
            Log::Error("RemoveStatus with id " + Id() + " Both category and status are not set");
    }
    bool PositiveForAllies() const override { return true; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        // This path adds no step: the statuses are gone when Apply returns.
        if (execution.ApplyImmediately) {
            for (const EntityRef target : f.Resolve(execution.Targets))
                if (EntityUtils::IsValidMonster(f, target)) RemoveAtOnce(f, target, *execution.Container);
            return;
        }
        // Without a category or a status there is nothing to look for. Checked before the
        // collections are allocated, so nothing needs freeing.
        if (_category == StatusCategory::None && !_statusData.IsValid()) return;
        const ListPtr<EntityRef> targets = GetMonsterTargetList(f, execution.Targets, AliveFilter);
        const DictPtr<EntityRef, StatusList> statuses =
            _category != StatusCategory::None
                ? StatusUtils::GetStatusByEntity(f, targets, _category)
                : StatusUtils::GetStatusByEntity(f, targets, StatusUtils::ToAsset(_statusData));
        // Receives both collections: the living targets, and the matching statuses found for them.
        BattleStepUtils::StatusRemoveStep(f, stepRef, targets, statuses,
                                          SkillStepHeader(f, *execution.Container, "remove_status"));
    }
    void RemoveAtOnce(SimFrame& f, EntityRef target, const BattleStepSourceData& source) const {
        // Without a category only the one record that the lookup returns is removed, by its own
        // id.
        if (_category == StatusCategory::None) {
            StatusInstance* status = nullptr;
            if (StatusUtils::TryGetStatus(f, StatusUtils::ToAsset(_statusData), target, status))
                Effects::RemoveStatus(f, target, status->StatusAsset, status->Id, source);
            return;
        }
        std::vector<StatusInstance> statuses;  // a copy, since the creature's list shrinks meanwhile
        StatusUtils::Iterate(f, target, [&](StatusInstance& status, IStatusDefinition& definition) {
            // A flag test, not an equality test, so one ability can clear statuses of several
            // categories.
            if (DataUtils::ContainsFlag(_category, definition.GetCategory())) statuses.push_back(status);
        });
        for (const StatusInstance& status : statuses)
            Effects::RemoveStatus(f, target, status.StatusAsset, status.Id, source);
    }
};

// --- Skills, accessories and tamers ---

class Quickness final : public AbilityEffectData {
    // Given as a positive number in the data and negated in Apply: 2 becomes a change of -2.
    int32_t _cooldownReduce = 0;  // turns

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_cooldownReduce)); }
    bool PositiveForAllies() const override { return true; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        BattleStepModifySkillCooldown state;
        state.Targets = f.AllocateDict<EntityRef, int16_t>();
        for (const EntityRef target : f.Resolve(execution.Targets))
            f.Resolve(state.Targets).Set(target, static_cast<int16_t>(-_cooldownReduce));
        state.TimelineStepState = SkillStepHeader(f, *execution.Container, "modify_skills_cooldown");
        // Applying at once is left to the step, which is added either way.
        state.TimelineStepState.Immediate = execution.ApplyImmediately;
        AddBattleStep<StepModifySkillsCooldown>(f, stepRef, state);
    }
};

class Disarm final : public AbilityEffectData {
    // How many accessories each target loses the use of.
    int32_t _accessoryNumber = 0;

    void CustomLoad(const Common::JsonNode& data) override { ReadArguments(data, Required(_accessoryNumber)); }
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent& event) const override {
        AccessoryToDisableList accessories;
        // Only the first entry is filled, with a count and no particular accessory. The same list
        // goes to each target.
        accessories[0].RandomCount = static_cast<uint8_t>(_accessoryNumber);
        BattleStepDisableAccessories state;
        state.Targets = f.AllocateDict<EntityRef, AccessoryToDisableList>();
        for (const EntityRef target : f.Resolve(execution.Targets)) f.Resolve(state.Targets).Set(target, accessories);
        state.TimelineStepState = SkillStepHeader(f, *execution.Container, "");
        // Taken from the event, while other effects ask the execution. TryApply copies the flag
        // from one to the other, so both agree there.
        state.TimelineStepState.Immediate = event.ApplyImmediately;
        AddBattleStep<StepDisableAccessories>(f, stepRef, state);
    }
};

class MimicEnemyTamer final : public EffectWithoutArguments {
    bool PositiveForAllies() const override { return false; }
    // Lets TryApply run the effect with an empty target list; the enemy tamer is found in Apply.
    bool AutoCalculateTargets() const override { return true; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        const EntityRef owner = execution.Container->GetOwnerEntityRef();
        // Works only for abilities whose container belongs to a tamer, as the team to compare with
        // is read from the owner.
        const auto* tamer = f.Get<BattleTamer>(owner);
        if (!tamer) {
            Log::Error("MimicTamer: Source is not a tamer");
            return;
        }
        std::vector<EntityRef> enemies;
        for (auto [entity, other] : f.Each<BattleTamer>())
            if (other->BattleTeamRef != tamer->BattleTeamRef) enemies.push_back(entity);
        // Must come before the draw, which needs at least one entry to pick from. Without enemies
        // no random number is used up.
        if (enemies.empty()) return;
        BattleStepTamerMimicState state;
        // Relies on Next leaving out its upper bound: with two enemies the index is 0 or 1. The
        // pick also depends on the order in which the frame lists the tamers.
        state.MimicTamerRef = enemies[f.RNG().Next(0, static_cast<int>(enemies.size()))];
        state.TamerRef = owner;
        // The header is filled by hand, because this timeline has one fixed name whatever the
        // source is.
        state.TimelineStepState.SourceData = *execution.Container;
        state.TimelineStepState.TimelineName = "effect_mimic_tamer";
        AddBattleStep<StepMimicTamer>(f, stepRef, state);
    }
};

// --- Defeat and switching ---

class DefeatMonster final : public EffectWithoutArguments {
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        BattleStepDefeatMonsterState state;
        state.Targets = f.AllocateList<EntityRef>();
        // Targets that aren't valid creatures are dropped. The step is added even if none remains.
        for (const EntityRef target : f.Resolve(execution.Targets))
            if (EntityUtils::IsValidMonster(f, target)) f.Resolve(state.Targets).Add(target);
        state.TimelineStepState = StepHeader(f, *execution.Container, "defeat_monster");
        AddBattleStep<StepDefeatMonster>(f, stepRef, state);
    }
};

class DefeatMonsterWithStat final : public AbilityEffectData {
    ConditionalStat _stat{};
    ComparisonOperator _comparisonOperator{};

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_stat), Required(_comparisonOperator));
    }
    bool PositiveForAllies() const override { return false; }
    // No target item is needed, because Apply doesn't read the execution's targets.
    bool AutoCalculateTargets() const override { return true; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        BattleStepDefeatMonsterWithStatState state;
        // The step gets the rule instead of a list of creatures, so whom it strikes isn't settled
        // here.
        state.Operator = _comparisonOperator;
        state.Stat = _stat;
        state.TimelineStepState = StepHeader(f, *execution.Container, "defeat_monster");
        AddBattleStep<StepDefeatMonsterWithStat>(f, stepRef, state);
    }
};

// The switch card acts through the player's input.
class Switch final : public EffectWithoutArguments {
    bool PositiveForAllies() const override { return false; }
    // Does nothing itself, yet TryApply still counts a use when the ability has found targets.
    void Apply(SimFrame&, EntityRef, const AbilityExecutionData&, const TriggerEvent&) const override {}
};

class SwitchMonster final : public EffectWithoutArguments {
    bool PositiveForAllies() const override { return false; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        // Only logged; the switch takes the same path as without the flag.
        if (execution.ApplyImmediately) Log::Error("Switch ability should not be applied immediately");
        // Passes on the caller's own list, which TryApply frees once Apply has returned.
        SwitchTargets(f, stepRef, execution.Targets, *execution.Container);
    }
};

class SwitchMonsterFromEachTeam final : public AbilityEffectData {
    // Used when the data has no arg1.
    int32_t _numberOfEachTeam = 1;

    void CustomLoad(const Common::JsonNode& data) override {
        // Read into a local first, so that the default of 1 is replaced only when the field was
        // found.
        int32_t number = 0;
        if (JSONUtils::GetField(data, number, "arg1", JSONFieldNotFound::None)) _numberOfEachTeam = number;
    }
    bool PositiveForAllies() const override { return false; }
    bool AutoCalculateTargets() const override { return true; }
    void Apply(SimFrame& f, EntityRef stepRef, const AbilityExecutionData& execution,
               const TriggerEvent&) const override {
        if (execution.ApplyImmediately) Log::Error("Switch ability should not be applied immediately");
        BattleStepSwitchFromEachTeamState state;
        // The state holds this in a single byte, so the number from the data has to lie between 0
        // and 255.
        state.NumberForSwitchPerTeam = static_cast<uint8_t>(_numberOfEachTeam);
        state.SourceData = *execution.Container;
        AddBattleStep<StepSwitchFromEachTeam>(f, stepRef, state);
    }
};

}  // namespace

// A new effect class has to be added here as well, or the data can't name it as a type.
void AddAbilityEffects(DataTypeClasses& classes) {
    classes.Add<AddBoost>();
    classes.Add<AddStatus>();
    classes.Add<BoostBond>();
    classes.Add<DealDamage>();
    classes.Add<DefeatMonster>();
    classes.Add<DefeatMonsterWithStat>();
    classes.Add<Disarm>();
    classes.Add<MimicEnemyTamer>();
    classes.Add<Quickness>();
    classes.Add<RecoverHp>();
    classes.Add<RecoverMaxHp>();
    classes.Add<RecoverSp>();
    classes.Add<RemoveBoosts>();
    classes.Add<RemoveSp>();
    classes.Add<RemoveStatus>();
    classes.Add<Switch>();
    classes.Add<SwitchMonster>();
    classes.Add<SwitchMonsterFromEachTeam>();
}

}  // namespace Ostrels

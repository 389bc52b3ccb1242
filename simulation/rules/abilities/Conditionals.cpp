/*
 * Decides whether a battle event meets a condition written in the game data. Each conditional is
 * filled once through CustomLoad and then answers IsValid from its loaded arguments, the frame and
 * the context, keeping no state between questions. Three abstract bases unpack a creature, a skill
 * or a status from the source and hand it to a narrower virtual test, while conditionals that need
 * the event, the container or the use counts read the context themselves. Reads declares what kind
 * of information an answer rests on. CombinedType finds its parts by id in the frame's table when
 * it is asked, and AddConditionals makes the classes known to the data loader.
 */
#include "simulation/data/ContentData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityClasses.h"
#include "simulation/rules/abilities/AbilityRules.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/effects/StatusUtils.h"

// The yes/no tests that the game data attaches to abilities. None of them fails on bad data: a source of the wrong kind
// is reported and the answer is no.
namespace Ostrels {
namespace {

using DataUtils::Evaluate;
using Source = BattleStepSourceData;

// --- Tests of one kind of source ---

class MonsterConditional : public ConditionalData {
public:
    // Final, so a subclass can't skip the source check and may rely on a live creature in
    // MonsterIsValid. Unlike the skill and status bases, this one sets no Reads, so each creature
    // test declares its own.
    bool IsValid(SimFrame& f, const ConditionalContext& context) const final {
        // The owner type is tested before the lookup, so an owner of another kind is never looked
        // up as a creature. A creature owner without a BattleMonster ends in the same null, and so
        // in the same report.
        const auto* monster = context.Source.GetOwnerType() == BattleStepOwnerType::Monster
                                  ? f.Get<BattleMonster>(context.Source.GetOwnerEntityRef())
                                  : nullptr;
        if (monster) return MonsterIsValid(f, *monster, context);
        Log::Error(std::string(WrongSource()) + Id());
        return false;
    }

protected:
    virtual bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext& context) const = 0;
    // Only the start of the message: the id is appended directly after it, so an override needs
    // its own trailing space.
    virtual std::string_view WrongSource() const { return "Invalid source type for Conditional "; }
};

// Base for tests that need nothing but the skill's definition. The pointer filled by
// TryGetSkillDefinition is dereferenced only after the call reports success, so SkillIsValid
// always gets a real asset.
class SkillConditional : public ConditionalData {
public:
    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const final {
        SkillAsset* skill = nullptr;
        if (context.Source.TryGetSkillDefinition(f, skill)) return SkillIsValid(f, *skill);
        Log::Error("SkillElement conditional of id " + Id() + " used in a trigger that is not a skill trigger");
        return false;
    }

protected:
    virtual bool SkillIsValid(SimFrame& f, const SkillAsset& skill) const = 0;
};

// Base for tests on a status carried by the source itself, not on the statuses that a creature
// already has; for those, see MonsterHasStatus.
class StatusConditional : public ConditionalData {
public:
    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const final {
        if (const auto* status = context.Source.Try<Source::STATUS>()) return StatusIsValid(f, *status);
        Log::Error("Invalid trigger source for StatusType " + Id());
        return false;
    }

protected:
    virtual bool StatusIsValid(SimFrame& f, const StatusInstance& status) const = 0;
};

// --- Creatures ---

class MonsterHasBoost final : public MonsterConditional {
    StatType _boostStat{};
    ComparisonOperator _comparisonValue{};
    // Signed, so that lowered stats can be tested too: NotEqual with 0 accepts a boost of 2 as
    // well as one of -2.
    int32_t _value = 0;

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        // No names are passed along, so the order of the fields is what ties each value in the
        // data to its field. Swapping two of them here would change the meaning of existing data.
        ReadArguments(data, Required(_boostStat), Required(_comparisonValue), Required(_value));
    }
    std::string_view WrongSource() const override { return "MonsterHasDefenseBoost can only be used on monsters "; }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        return Evaluate(_comparisonValue, monster.GetBoost(f, _boostStat), _value);
    }
};

// Compares one of the creature's elements; without a category, or with "any", whether it has the element at all.
bool CompareElement(SimFrame& f, const BattleMonster& monster, MonsterElementCategory category,
                    ComparisonOperator comparison, std::string_view element) {
    // The answer of HasElement is itself compared with true, so the operator still counts: for a
    // creature that lacks the element, Equal gives no and NotEqual gives yes, since false differs
    // from true.
    if (category == MonsterElementCategory::None || category == MonsterElementCategory::Any)
        return Evaluate(comparison, monster.HasElement(f, element), true);
    // Any category that reaches this point and isn't Primary is taken as the secondary element.
    const ElementAsset* own =
        category == MonsterElementCategory::Primary ? monster.GetPrimaryElement(f) : monster.GetSecondaryElement(f);
    // A creature may have no element in that slot. A missing element differs from whatever was
    // asked for, so NotEqual holds and every other operator fails; without this line the next one
    // would dereference null.
    if (!own) return comparison == ComparisonOperator::NotEqual;
    return Evaluate(comparison, own->Id(), element);
}

// Tests against an element fixed in the data; MonsterHasSkillElement makes the same comparison
// with the element of the skill in play.
class MonsterHasElement final : public MonsterConditional {
    ComparisonOperator _comparisonOperator{};
    std::string _element;
    MonsterElementCategory _elementCategory{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_element), Optional(_elementCategory));
    }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        return CompareElement(f, monster, _elementCategory, _comparisonOperator, _element);
    }
};

// Needs two things at once: the skill from the event's context and the creature from the source.
// That is why it derives from neither the creature base nor the skill base and does its own
// checks.
class MonsterHasSkillElement final : public ConditionalData {
    ComparisonOperator _comparisonOperator{};
    MonsterElementCategory _elementCategory{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Optional(_elementCategory));
    }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const override {
        SkillAsset* skill = nullptr;
        if (!context.Event.Context.TryGetSkillDefinition(f, skill)) {
            Log::Error("MonsterElementIsSkillElement conditional of id " + Id() +
                       " used in a trigger that is not a skill trigger");
            return false;
        }
        // An owner that isn't a creature gives a plain no here, without a report; only a missing
        // skill is logged.
        const auto* monster = f.Get<BattleMonster>(context.Source.GetOwnerEntityRef());
        return monster && CompareElement(f, *monster, _elementCategory, _comparisonOperator, skill->Element());
    }
};

// Asks for the one creature that stands out in the stat, then checks whether it is this one. The
// query returns a single entity, so for a given result only one creature can get a yes.
class MonsterHasStat final : public MonsterConditional {
    ConditionalStat _stat{};
    ComparisonOperator _comparisonOperator{};

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_stat), Required(_comparisonOperator));
    }
    // Declared as Random because picking that creature may involve a draw. Asking again needn't
    // give the same answer and may use up another random number.
    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Random; }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        return DataUtils::GetMonsterWithStat(f, _stat, _comparisonOperator) == monster.EntityRef;
    }
};

class MonsterHasStatus final : public MonsterConditional {
    ComparisonOperator _comparisonOperator{};
    // Kept as a reference and turned into an asset each time the test is asked, not at load.
    StatusDataReference _status;

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_status));
    }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        return Evaluate(_comparisonOperator,
                        StatusUtils::HasStatus(f, monster.EntityRef, StatusUtils::ToAsset(_status)), true);
    }
};

class MonsterHasStatusCategory final : public MonsterConditional {
    ComparisonOperator _comparisonOperator{};
    StatusCategory _category{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        // Both arguments may be left out; a missing operator stays None, which the test below
        // reads as simply having the category.
        ReadArguments(data, Optional(_comparisonOperator), Optional(_category));
    }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        const bool has = StatusUtils::HasStatusCategory(f, monster.EntityRef, _category);
        return _comparisonOperator == ComparisonOperator::None ? has : Evaluate(_comparisonOperator, has, true);
    }
};

// Compares a stat of the creature with a fixed number, or with a share of one of its own stats, so
// a condition such as being at or below half can be expressed in the data.
class MonsterStatIs final : public MonsterConditional {
    ConditionalStat _stat{};
    ComparisonOperator _comparisonOperator{};
    // Unsigned and 16 bits wide: it holds 0 to 65535, so a negative reference can't be expressed.
    uint16_t _value = 0;
    NumericValueMode _mode{};
    ConditionalStat _valueBaseStat{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Stats; }
    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_stat), Required(_comparisonOperator), Required(_value), Required(_mode),
                      Optional(_valueBaseStat));
    }
    bool MonsterIsValid(SimFrame& f, const BattleMonster& monster, const ConditionalContext&) const override {
        // Stays 0 when the mode is neither of the two below, so the stat is then compared with 0.
        int reference = 0;
        if (_mode == NumericValueMode::Value) reference = _value;
        if (_mode == NumericValueMode::Percentage)
            reference = DataUtils::GetMonsterStat(f, monster.EntityRef, _valueBaseStat, _value);
        // The left side is the stat at 100 percent, the reference the base stat at the given
        // percentage. With a base stat of 200 and a value of 50 in percentage mode, the stat is
        // compared with 100.
        return Evaluate(_comparisonOperator, DataUtils::GetMonsterStat(f, monster.EntityRef, _stat, 100), reference);
    }
};

// --- Skills ---

class SkillIsCategory final : public SkillConditional {
    ComparisonOperator _comparisonOperator{};
    SkillCategory _category{};

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_category));
    }
    bool SkillIsValid(SimFrame&, const SkillAsset& skill) const override {
        // Both categories are cast to int for Evaluate, so an ordering operator would follow the
        // order of the enumerators.
        return Evaluate(_comparisonOperator, static_cast<int>(_category), static_cast<int>(skill.Category()));
    }
};

class SkillIsElement final : public SkillConditional {
    ComparisonOperator _comparisonOperator{};
    std::string _elementType;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_elementType));
    }
    bool SkillIsValid(SimFrame&, const SkillAsset& skill) const override {
        return Evaluate(_comparisonOperator, std::string_view(_elementType), skill.Element());
    }
};

class SkillTargetNumber final : public SkillConditional {
    ComparisonOperator _comparisonOperator{};  // part of the data; only equality is tested
    std::string _targetNumber;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_targetNumber));
    }
    bool SkillIsValid(SimFrame& f, const SkillAsset& skill) const override {
        const SkillTargetsData* targets = f.SkillTargets();
        // A missing table or an unknown target id leaves this null, which answers no without a
        // report. The comparison below is an exact match of text, not of numbers.
        const SkillTargetData* target = targets ? targets->Find(skill.TargetId()) : nullptr;
        return target && target->NumberOfTarget == _targetNumber;
    }
};

// --- Statuses and boosts ---

class StatusIs final : public StatusConditional {
    ComparisonOperator _comparisonOperator{};
    std::string _statusId;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_statusId));
    }
    bool StatusIsValid(SimFrame& f, const StatusInstance& status) const override {
        IStatusDefinition* definition = nullptr;
        // The id belongs to the definition, so it has to be looked up first. A failed lookup is a
        // no even for NotEqual, since the operator is never reached.
        if (status.TryGetDefinition(f, definition))
            return Evaluate(_comparisonOperator, std::string_view(_statusId), definition->Id());
        Log::Error("Status not found for StatusIs conditional of id " + Id());
        return false;
    }
};

class StatusIsCategory final : public StatusConditional {
    ComparisonOperator _comparisonOperator{};
    StatusCategory _statusCategory{};

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_statusCategory));
    }
    bool StatusIsValid(SimFrame&, const StatusInstance& status) const override {
        // The category is stored in the status instance itself, so no definition is needed and
        // nothing can fail here.
        return Evaluate(_comparisonOperator, static_cast<int>(_statusCategory), static_cast<int>(status.Category));
    }
};

// A boost of that stat, of that sign, or both.
class BoostIsType final : public ConditionalData {
    StatType _statType{};
    BoostCategory _boostCategory{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Optional(_statType), Optional(_boostCategory));
    }
    bool IsValid(SimFrame&, const ConditionalContext& context) const override {
        const auto* boost = context.Source.Try<Source::BOOST>();
        if (!boost) {
            Log::Error("Invalid trigger source for BoostType " + Id());
            return false;
        }
        // With neither argument given there is nothing to match, and the answer is no rather than
        // a match for every boost.
        if (_statType == StatType::None && _boostCategory == BoostCategory::None) return false;
        if (_statType != StatType::None && boost->StatType != _statType) return false;
        // An amount of 0 is neither positive nor negative, so it fails under either sign: 2 passes
        // Positive, -1 passes Negative, 0 passes only when no category is set.
        return _boostCategory == BoostCategory::None ||
               (_boostCategory == BoostCategory::Positive ? boost->Amount > 0 : boost->Amount < 0);
    }
};

// --- Relations and uses ---

class RelationConditional : public ConditionalData {
    AbilityRelation _relation{};

    ConditionalReads Reads(const ConditionalsData&) const override { return ConditionalReads::Holders; }
    void CustomLoad(const Common::JsonNode& data) final { ReadArguments(data, Required(_relation)); }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const final {
        // Two entities can stand in several relations at once, so the result is a set of flags and
        // the wanted one only has to be among them.
        return DataUtils::ContainsFlag(DataUtils::GetRelations(f, GetRelated(context), context.Container), _relation);
    }

protected:
    // Who is to stand in the relation to the container of the ability.
    virtual EntityRef GetRelated(const ConditionalContext& context) const = 0;
};

class HasRelation final : public RelationConditional {
    EntityRef GetRelated(const ConditionalContext& context) const override {
        return context.Source.GetOwnerEntityRef();
    }
};
class HasCausedByRelation final : public RelationConditional {
    EntityRef GetRelated(const ConditionalContext& context) const override {
        return context.Source.GetCausedEntityRef();
    }
};
class HasCausedToRelation final : public RelationConditional {
    EntityRef GetRelated(const ConditionalContext& context) const override {
        // Only the first target is judged: with three targets, the other two have no influence.
        // The check for an empty list has to come before front(), and without targets an empty
        // reference goes on to the relation test.
        return context.Event.ContextTargets.empty() ? EntityRef{} : context.Event.ContextTargets.front();
    }
};

// How often the ability was used for the creature, its player, its team or anybody.
class InvokerCount final : public ConditionalData {
    ComparisonOperator _comparisonOperator{};
    int32_t _count = 0;
    std::string _reference;

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_comparisonOperator), Required(_count), Required(_reference));
    }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const override {
        // The creature is the default: any reference text other than the three below, a misspelled
        // one included, counts the uses of the owner itself.
        EntityRef entity = context.Source.GetOwnerEntityRef();
        if (_reference == "player") entity = context.Source.GetOwnerPlayer(f);
        if (_reference == "team") entity = context.Source.GetOwnerTeam(f);
        // Uses for the whole battle are counted under the entity that holds BattleState.
        if (_reference == "battle") entity = f.GetSingletonEntity<BattleState>();
        const int uses = context.Uses.GetEntityUses(f, entity, AbilityEntityParticipant::Invoker);
        // NotEqual with a count of 0 turns to yes as soon as one use is recorded.
        return Evaluate(_comparisonOperator, uses, _count);
    }
};

// Two or three other conditionals. All of them are always asked, since asking may draw random numbers.
class CombinedType final : public ConditionalData {
    std::string _condition1, _condition2, _condition3;
    OperationType _operation1{}, _operation2{};

    void CustomLoad(const Common::JsonNode& data) override {
        ReadArguments(data, Required(_condition1), Required(_operation1), Required(_condition2), Optional(_operation2),
                      Optional(_condition3));
    }
    bool IsValid(SimFrame& f, const ConditionalContext& context) const override {
        // The answers are stored before they are combined, so the short circuit of && and || can't
        // skip a question. Separate statements also fix the order of the draws, which C++ leaves
        // open for function arguments.
        const bool first = Ask(f, _condition1, context);
        const bool second = Ask(f, _condition2, context);
        const bool third = Ask(f, _condition3, context);
        const bool both = Combine(_operation1, first, second);
        // Strictly from left to right, with no precedence of And over Or. With Or, then And, and
        // the answers yes, no, no, the result is (yes or no) and no, which is no.
        return _operation2 == OperationType::None ? both : Combine(_operation2, both, third);
    }

    ConditionalReads Reads(const ConditionalsData& conditionals) const override {
        ConditionalReads most = ConditionalReads::Holders;
        // Takes the widest need of the parts. std::max compares the underlying enum values, so the
        // enumerators have to stay ordered from the least to the most demanding, with Holders as
        // the floor.
        for (const std::string* id : {&_condition1, &_condition2, &_condition3}) {
            const ConditionalData* conditional = conditionals.Find(*id);
            // Skips what Ask would refuse without evaluating it. Leaving out combined parts also
            // stops a conditional that names itself from recursing forever.
            if (conditional && !dynamic_cast<const CombinedType*>(conditional))
                most = std::max(most, conditional->Reads(conditionals));
        }
        return most;
    }

    static bool Combine(OperationType operation, bool a, bool b) {
        if (operation == OperationType::And) return a && b;
        // An operation that is neither And nor Or gives no, whatever the two answers are.
        return operation == OperationType::Or && (a || b);
    }
    bool Ask(SimFrame& f, const std::string& id, const ConditionalContext& context) const {
        // A part that was left out counts as yes, which changes nothing under And but decides an
        // Or.
        if (id.empty()) return true;
        const ConditionalsData* conditionals = f.Conditionals();
        const ConditionalData* conditional = conditionals ? conditionals->Find(id) : nullptr;
        if (!conditional) {
            Log::Error("Conditional " + id + " not found in conditionals asset");
            return false;
        }
        // Combining goes one level deep. Without this stop, two combined conditionals that name
        // each other would call back and forth until the stack ran out.
        if (dynamic_cast<const CombinedType*>(conditional)) {
            Log::Error("Combined conditionals are not supported in CombinedType " + Id());
            return false;
        }
        return conditional->IsValid(f, context);
    }
};

}  // namespace

// The classes live in an unnamed namespace, so this function is the only way for other code to
// learn of them: a new conditional needs its line here as well. The abstract bases are left out
// because no object of them can be made.
void AddConditionals(DataTypeClasses& classes) {
    classes.Add<BoostIsType>();
    classes.Add<CombinedType>();
    classes.Add<HasCausedByRelation>();
    classes.Add<HasCausedToRelation>();
    classes.Add<HasRelation>();
    classes.Add<InvokerCount>();
    classes.Add<MonsterHasBoost>();
    classes.Add<MonsterHasElement>();
    classes.Add<MonsterHasSkillElement>();
    classes.Add<MonsterHasStat>();
    classes.Add<MonsterHasStatus>();
    classes.Add<MonsterHasStatusCategory>();
    classes.Add<MonsterStatIs>();
    classes.Add<SkillIsCategory>();
    classes.Add<SkillIsElement>();
    classes.Add<SkillTargetNumber>();
    classes.Add<StatusIs>();
    classes.Add<StatusIsCategory>();
}

}  // namespace Ostrels

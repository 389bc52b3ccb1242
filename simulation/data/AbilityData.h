#pragma once
#include "simulation/data/GameDataFragment.h"
#include "simulation/kit/References.h"

// What abilities, ability targets and conditionals have in common as items of the game data. The classes that act on a
// battle derive from these in simulation/rules/abilities.
namespace Ostrels {

class SimFrame;
struct BattleStepSourceData;
struct ConditionalContext;
struct TriggerEvent;

class AbilityData : public GameDataFragmentItem {
public:
    const std::string& Key() const { return _key; }
    // Good for whoever it targets.
    virtual bool PositiveForAllies() const = 0;
    // False: uses of the ability are not counted.
    virtual bool CountUses() const { return true; }
    // A condition of the ability's own, besides those that the data attaches to it.
    virtual bool CanExecute(SimFrame&, const TriggerEvent&) const { return true; }

protected:
    void ItemDeserialize(const Common::JsonNode& data) override;
    // Reads "arg1" to "arg6".
    virtual void CustomLoad(const Common::JsonNode& data) = 0;

private:
    std::string _key;
};

class AbilityTargetData : public GameDataFragmentItem {
public:
    // Appends whom an ability of the container acts on. False when the item measures from somebody who isn't there.
    virtual bool TryGetValidTargets(SimFrame& f, const BattleStepSourceData& container, const TriggerEvent& event,
                                    SimKit::ListPtr<SimKit::EntityRef> targets) const = 0;

protected:
    void ItemDeserialize(const Common::JsonNode& data) final { CustomDeserialize(data); }
    virtual void CustomDeserialize(const Common::JsonNode& data) = 0;
};

class ConditionalsData;

// What an answer depends on. Each includes those before it.
enum class ConditionalReads {
    Holders,   // what carries abilities, such as statuses and boosts, and what never changes in a battle
    Stats,     // the stats, HP and SP of creatures, and the turn
    Anything,  // more than that
    Random     // numbers that are drawn with each question
};

class ConditionalData : public GameDataFragmentItem {
public:
    // While all that it reads stays as it is, the test is not asked again. It may look at others of the same data.
    virtual ConditionalReads Reads(const ConditionalsData&) const { return ConditionalReads::Anything; }
    virtual bool IsValid(SimFrame& f, const ConditionalContext& context) const = 0;

protected:
    void ItemDeserialize(const Common::JsonNode& data) final { CustomLoad(data); }
    virtual void CustomLoad(const Common::JsonNode& data) = 0;
};

class AbilitiesData final : public GameDataFragment<AbilityData> {
    std::string_view GetFragmentName() const override { return "Abilities"; }
};
class AbilityTargetsData final : public GameDataFragment<AbilityTargetData> {
    std::string_view GetFragmentName() const override { return "AbilityTargets"; }
};
class ConditionalsData final : public GameDataFragment<ConditionalData> {
    std::string_view GetFragmentName() const override { return "Conditionals"; }
};

// One ability of a skill, accessory, stage, status, tamer skill or trait: what happens, to whom, when, and under which
// conditions.
class AbilityContainerData {
public:
    // Throws when "id" is missing.
    void Deserialize(const Common::JsonNode& data);

    const std::string& Id() const { return _id; }
    const std::string& Target() const { return _target; }
    AbilityTrigger Trigger() const { return _trigger; }
    // Ids of conditionals. Empty ones stand for nothing.
    const std::vector<std::string>& InvokerConditionals() const { return _invokerConditionals; }
    const std::vector<std::string>& ContainerConditionals() const { return _containerConditionals; }
    const std::vector<std::string>& ContextConditionals() const { return _contextConditionals; }

protected:
    AbilityTrigger _trigger = AbilityTrigger::None;

private:
    std::string _id;
    std::string _target;
    std::vector<std::string> _invokerConditionals;
    std::vector<std::string> _containerConditionals;
    std::vector<std::string> _contextConditionals;
};

// The abilities of a skill fire when it is used, or on each hit with "applyOnHit", whatever "trigger" says.
class SkillAbilityContainerData : public AbilityContainerData {
public:
    void Deserialize(const Common::JsonNode& data);
};

// An item that holds abilities, in the order of its "ab".
class IAbilitiesContainer {
public:
    const std::vector<AbilityContainerData>& Abilities() const { return _abilities; }

protected:
    template <class Slot = AbilityContainerData>
    void ReadAbilities(const Common::JsonNode& data) {
        std::vector<Slot> slots;
        JSONUtils::GetField(data, slots, "ab", JSONFieldNotFound::None);
        _abilities.assign(slots.begin(), slots.end());
    }

private:
    std::vector<AbilityContainerData> _abilities;
};

}  // namespace Ostrels

#pragma once
#include <atomic>

#include "simulation/rules/abilities/AbilityRules.h"

namespace Ostrels {

class AbilitiesContainer;

// One ability of a container, joined with the items that its slot names.
class Ability {
public:
    Ability(const AbilityContainerData& slot, const AbilitiesContainer& container, int index)
        : _slot(slot), _container(container), _index(index) {}

    int Index() const { return _index; }
    AbilityTrigger Trigger() const { return _slot.Trigger(); }
    // Null when the slot names no ability. At most one of the other two is set.
    const AbilityData* Data() const { return _data; }
    const AbilityEffectData* Effect() const { return _effect; }
    const AbilityPassiveData* Passive() const { return _passive; }

    ConditionalReads ConditionsRead() const { return _conditionsRead; }
    // Whether the ability takes part, by its own and the slot's conditions.
    bool MeetsConditions(SimFrame& f, const BattleStepSourceData& container, const TriggerEvent& event) const;
    // Runs an effect when its conditions hold and it finds targets.
    void TryApply(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                  const TriggerEvent& event) const;
    // Counts a use, unless the ability's uses aren't counted, and tells the container.
    void OnAbilityUsed(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container, const TriggerEvent& event,
                       std::span<const EntityRef> targets) const;

private:
    friend class AbilitiesContainer;
    using Conditionals = std::vector<const ConditionalData*>;
    void Resolve(const AbilitiesData& abilities, const AbilityTargetsData* targets,
                 const ConditionalsData* conditionals);

    const AbilityContainerData& _slot;
    const AbilitiesContainer& _container;
    int _index;

    const AbilityData* _data = nullptr;
    const AbilityEffectData* _effect = nullptr;
    const AbilityPassiveData* _passive = nullptr;
    const AbilityTargetData* _target = nullptr;
    Conditionals _invokerConditionals;
    Conditionals _containerConditionals;
    Conditionals _contextConditionals;
    ConditionalReads _conditionsRead = ConditionalReads::Holders;
};

// The abilities that an asset brings into the battle: those of its data, and possibly one of its own, which has no
// conditions.
class AbilitiesContainer {
public:
    using AbilityList = std::vector<const Ability*>;

    // --- Abilities of the data, in its order ---
    const std::vector<Ability>& GetAbilities(SimFrame& f) const;
    const AbilityList& GetAbilities(SimFrame& f, AbilityTrigger trigger) const;  // that act on it
    const AbilityList& GetAbilities(SimFrame& f, AbilityPassiveTrigger passiveTrigger) const;
    const Ability* TryGetAbilityAtIndex(SimFrame& f, int index) const;

    // Runs those that fire on the event's trigger.
    void ApplyAbilities(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& source,
                        const TriggerEvent& event) const;
    // After a use of one of them was counted.
    virtual void OnAbilityUsed(SimFrame&, EntityRef /*stepRef*/, const BattleStepSourceData& /*container*/,
                               int /*abilityIndex*/) const {}

    // --- The asset's own ability ---
    virtual std::span<const AbilityTrigger> OwnTriggers() const { return {}; }
    virtual void ApplyAbility(SimFrame&, EntityRef /*stepRef*/, const BattleStepSourceData& /*container*/,
                              const TriggerEvent&) const {}
    virtual std::span<const AbilityPassiveTrigger> OwnPassiveTriggers() const { return {}; }
    // Asked only about the owner of the container.
    virtual int Answer(SimFrame&, const PassiveQuestion&) const { return 0; }

protected:
    ~AbilitiesContainer() = default;
    void SetSlots(const std::vector<AbilityContainerData>& slots);

private:
    void Resolve(SimFrame& f) const;

    // The items that slots name are looked up on the first question. Matches on other threads may share the asset.
    mutable std::atomic<bool> _resolved = false;
    mutable std::vector<Ability> _abilities;
    mutable std::array<AbilityList, AbilityTriggerCount> _byTrigger;
    mutable std::array<AbilityList, AbilityPassiveTriggerCount> _byPassiveTrigger;
};

}  // namespace Ostrels

/*
 * Joins the ability slots of an asset with the data they name and runs them when a trigger fires.
 * The first question put to a container resolves its slots and sorts the abilities by trigger.
 * ApplyAbilities then passes the abilities on the event's trigger to TryApply, which asks the
 * conditions, collects targets, applies the effect and counts the use. The resolved abilities
 * belong to the asset and may be shared by matches, while uses are counted apart, in the instances
 * that the source gives.
 */
#include "simulation/rules/abilities/Ability.h"

#include <mutex>

#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

// The result holds no nulls and may be shorter than ids: an empty id is skipped, an unknown one is
// logged and left out. Without a conditionals asset each non-empty id counts as unknown.
std::vector<const ConditionalData*> FindConditionals(const ConditionalsData* conditionals,
                                                     const std::vector<std::string>& ids) {
    std::vector<const ConditionalData*> found;
    for (const std::string& id : ids) {
        if (id.empty()) continue;
        if (const ConditionalData* conditional = conditionals ? conditionals->Find(id) : nullptr)
            found.push_back(conditional);
        else
            Log::Error("Conditional with id " + id + " not found in conditionals asset.");
    }
    return found;
}

// Stops at the first condition that fails, so later ones aren't asked and draw no random numbers.
// An empty list is valid.
bool AllValid(SimFrame& f, const std::vector<const ConditionalData*>& conditionals, const ConditionalContext& context) {
    for (const ConditionalData* conditional : conditionals)
        if (!conditional->IsValid(f, context)) return false;
    return true;
}

}  // namespace

// --- One ability ---

void Ability::Resolve(const AbilitiesData& abilities, const AbilityTargetsData* targets,
                      const ConditionalsData* conditionals) {
    // An ability without data stays in the container, so the indexes don't shift, and
    // MeetsConditions refuses it.
    if (_slot.Id().empty()) return;
    _data = abilities.Find(_slot.Id());
    if (!_data) {
        Log::Error("Ability with id " + _slot.Id() + " not found in abilities asset.");
        return;
    }
    _effect = dynamic_cast<const AbilityEffectData*>(_data);
    _passive = dynamic_cast<const AbilityPassiveData*>(_data);
    _invokerConditionals = FindConditionals(conditionals, _slot.InvokerConditionals());
    _containerConditionals = FindConditionals(conditionals, _slot.ContainerConditionals());
    _contextConditionals = FindConditionals(conditionals, _slot.ContextConditionals());
    // Without a conditionals asset the three lists are empty, so the pointer isn't dereferenced.
    // The greatest value wins, which makes the order of the enum's values count.
    for (const Conditionals* list : {&_invokerConditionals, &_containerConditionals, &_contextConditionals})
        for (const ConditionalData* conditional : *list)
            _conditionsRead = std::max(_conditionsRead, conditional->Reads(*conditionals));
    // An effect that finds its own targets needs no target item.
    if (!_effect || _effect->AutoCalculateTargets() || _slot.Target().empty()) return;
    _target = targets ? targets->Find(_slot.Target()) : nullptr;
    if (!_target) Log::Error("Ability Target with id " + _slot.Target() + " not found in conditionals asset.");
}

bool Ability::MeetsConditions(SimFrame& f, const BattleStepSourceData& container, const TriggerEvent& event) const {
    if (!_data || !_data->CanExecute(f, event)) return false;
    if (_invokerConditionals.empty() && _containerConditionals.empty() && _contextConditionals.empty()) return true;

    AbilityInstance uses;
    AbilitiesInstances* instances = nullptr;
    if (container.TryGetAbilitiesInstances(f, instances)) uses = instances->GetAbilityInstance(f, _index);
    return AllValid(f, _invokerConditionals, {event.Invoker, container, uses, event}) &&
           AllValid(f, _containerConditionals, {container, container, uses, event}) &&
           AllValid(f, _contextConditionals, {event.Context, container, uses, event});
}

void Ability::TryApply(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                       const TriggerEvent& event) const {
    // The conditions are asked before the check for an effect, since those of a passive ability
    // may draw random numbers and the draws must happen all the same.
    if (!MeetsConditions(f, container, event) || !_effect) return;
    const ListPtr<EntityRef> targetsRef = f.AllocateList<EntityRef>();
    const List<EntityRef> targets = f.Resolve(targetsRef);
    if (_target) _target->TryGetValidTargets(f, container, event, targetsRef);
    if (!targets.Empty() || _effect->AutoCalculateTargets()) {
        _effect->Apply(f, stepRef, {&container, targetsRef, event.ApplyImmediately}, event);
        OnAbilityUsed(f, stepRef, container, event, {targets.Data(), static_cast<size_t>(targets.Count())});
    }
    // The list lives until the use is counted. An effect that adds a step has to give it a list of
    // its own.
    f.Free(targetsRef);
}

void Ability::OnAbilityUsed(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                            const TriggerEvent& event, std::span<const EntityRef> targets) const {
    if (!_data->CountUses()) return;
    AbilitiesInstances* instances = nullptr;
    if (container.TryGetAbilitiesInstances(f, instances))
        instances->UseAbility(f, event.Invoker.GetOwnerEntityRef(), event.Context.GetOwnerEntityRef(),
                              container.GetOwnerEntityRef(), _index, targets);
    _container.OnAbilityUsed(f, stepRef, container, _index);
}

// --- Those of a container ---

void AbilitiesContainer::SetSlots(const std::vector<AbilityContainerData>& slots) {
    // Indexes run on from the abilities already there: 0, 1, 2 for the first three slots.
    // Abilities keep references to their slots, and the trigger lists point into this vector, so
    // it must not grow after Resolve.
    for (const AbilityContainerData& slot : slots)
        _abilities.emplace_back(slot, *this, static_cast<int>(_abilities.size()));
}

void AbilitiesContainer::Resolve(SimFrame& f) const {
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    const AbilitiesData* catalogue = f.Abilities();
    // Another thread may have resolved the container while this one waited for the lock. Without a
    // catalogue the flag stays false, so the next question tries again.
    if (_resolved || !catalogue) return;
    for (Ability& ability : _abilities) {
        ability.Resolve(*catalogue, f.AbilityTargets(), f.Conditionals());
        // A passive ability does nothing when its trigger fires, but its conditions are asked, and may draw.
        if (ability.Effect() || (ability.Passive() && ability.ConditionsRead() == ConditionalReads::Random))
            _byTrigger[static_cast<size_t>(ability.Trigger())].push_back(&ability);
        if (!ability.Passive()) continue;
        for (const AbilityPassiveTrigger hook : ability.Passive()->SupportedTriggers())
            _byPassiveTrigger[static_cast<size_t>(hook)].push_back(&ability);
    }
    // Set last: a thread that reads true in GetAbilities, with acquire, also sees the finished
    // lists and goes on without the lock.
    _resolved = true;
}

const std::vector<Ability>& AbilitiesContainer::GetAbilities(SimFrame& f) const {
    if (!_resolved.load(std::memory_order_acquire)) Resolve(f);
    return _abilities;
}

const AbilitiesContainer::AbilityList& AbilitiesContainer::GetAbilities(SimFrame& f, AbilityTrigger trigger) const {
    GetAbilities(f);
    return _byTrigger[static_cast<size_t>(trigger)];
}

const AbilitiesContainer::AbilityList& AbilitiesContainer::GetAbilities(SimFrame& f,
                                                                        AbilityPassiveTrigger passiveTrigger) const {
    GetAbilities(f);
    return _byPassiveTrigger[static_cast<size_t>(passiveTrigger)];
}

const Ability* AbilitiesContainer::TryGetAbilityAtIndex(SimFrame& f, int index) const {
    const std::vector<Ability>& abilities = GetAbilities(f);
    if (index >= 0 && index < static_cast<int>(abilities.size())) return &abilities[index];
    Log::Error("The container has no ability {0}", index);
    return nullptr;
}

void AbilitiesContainer::ApplyAbilities(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& source,
                                        const TriggerEvent& event) const {
    for (const Ability* ability : GetAbilities(f, event.TriggerType)) ability->TryApply(f, stepRef, source, event);
}

}  // namespace Ostrels

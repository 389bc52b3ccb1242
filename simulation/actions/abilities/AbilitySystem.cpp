#include "simulation/actions/abilities/AbilitySystem.h"

#include <algorithm>

#include "simulation/actions/abilities/AbilityIndex.h"
#include "simulation/actions/statuses/StatusUtils.h"

namespace Ostrels {
namespace {

// Everything that carries abilities, in the order in which they take part: visit(asset, container).
template <class Visit>
void ForEachSource(SimFrame& f, Visit visit) {
    for (auto [entity, monster, condition] : f.Each<BattleMonster, ConditionStatus>())
        if (condition->Status.StatusAsset) visit(condition->Status.StatusAsset.Id, condition->Status.GetSourceData());
    for (auto [entity, monster, statuses] : f.Each<BattleMonster, VolatileStatuses>())
        for (const StatusInstance& status : f.Resolve(statuses->Statuses))
            visit(status.StatusAsset.Id, status.GetSourceData());
    for (auto [entity, monster, trait] : f.Each<BattleMonster, Trait>())
        visit(trait->Data.Asset.Id, trait->GetSourceData());
    for (auto [entity, monster, accessories] : f.Each<BattleMonster, Accessories>())
        for (const AccessoryInstance& accessory : f.Resolve(accessories->List))
            if (accessory.Enabled) visit(accessory.Asset.Id, accessory.GetSourceData());
    for (auto [entity, tamer] : f.Each<BattleTamer>())
        for (const TamerSkillInstance& skill : f.Resolve(tamer->Skills)) visit(skill.Asset.Id, skill.GetSourceData());
    for (auto [entity, monster, boosts] : f.Each<BattleMonster, Boost>())
        for (const BoostInstance& boost : f.Resolve(boosts->List)) visit(boost.Asset.Id, boost.GetSourceData());
    BattleStageInstance* stage = nullptr;
    if (BattleStage * stages; f.TryGetSingleton(stages) && stages->TryGetInstance(f, stage))
        visit(stage->Asset.Id, stage->GetSourceData());
}

bool SourcesChanged(SimFrame& f, const AbilitiesCache& cache) {
    const List<AbilityCache> known = f.Resolve(cache.Sources);
    int next = 0;
    bool changed = false;
    ForEachSource(f, [&](int64_t asset, const BattleStepSourceData& container) {
        changed = changed || next == known.Count() || known[next].Asset.Id != asset ||
                  std::memcmp(&known[next].Container, &container, sizeof container) != 0;
        ++next;
    });
    return changed || next != known.Count();
}

template <class Trigger>
void AddEntry(SimFrame& f, DictPtr<Trigger, AbilityCacheList> index, Trigger trigger, AbilityCache entry,
              int abilityIndex) {
    AbilityCacheList& list = f.Resolve(index).GetOrAdd(trigger);
    if (!list.Abilities) list.Abilities = f.AllocateList<AbilityCache>();
    entry.AbilityIndex = static_cast<uint8_t>(abilityIndex);
    f.Resolve(list.Abilities).Add(entry);
}

// The asset's own ability is listed only where it does something: it has no conditions, so nothing else could tell.
void AddAbilities(SimFrame& f, AbilitiesCache& cache, const AbilityCache& source) {
    const auto* asset = static_cast<const BaseDataAsset*>(f.FindAsset(source.Asset.Id));
    const AbilitiesContainer* container = asset ? asset->Abilities() : nullptr;
    if (!container) return;
    for (const Ability& ability : container->GetAbilities(f)) {
        if (ability.Effect() && ability.Trigger() != AbilityTrigger::None)
            AddEntry(f, cache.EffectAbilities, ability.Trigger(), source, ability.Index());
        if (ability.Passive())
            for (const AbilityPassiveTrigger hook : ability.Passive()->SupportedTriggers()) {
                AddEntry(f, cache.PassiveAbilities, hook, source, ability.Index());
                if (hook <= AbilityPassiveTrigger::AtMonsterCalculateStatModifier &&
                    ability.ConditionsRead() != ConditionalReads::Stats)
                    cache.StatsUnsteady = true;
            }
    }
    for (const AbilityPassiveTrigger hook : container->OwnPassiveTriggers())
        AddEntry(f, cache.PassiveAbilities, hook, source, AbilityIndex::OwnAbility);
    for (const AbilityTrigger trigger : f.Resolve(cache.AllEffectTriggers))
        if (std::ranges::count(container->OwnTriggers(), trigger) != 0)
            AddEntry(f, cache.EffectAbilities, trigger, source, AbilityIndex::OwnAbility);
}

void Clear(SimFrame& f, AbilitiesCache& cache) {
    for (const auto& entry : f.Resolve(cache.PassiveAbilities)) f.Free(entry.Value.Abilities);
    for (const auto& entry : f.Resolve(cache.EffectAbilities)) f.Free(entry.Value.Abilities);
    f.Resolve(cache.PassiveAbilities).Clear();
    f.Resolve(cache.EffectAbilities).Clear();
    f.Resolve(cache.Sources).Clear();
    cache.StatsUnsteady = false;
    cache.StatsSettled = false;
}

SimFrame& Sim(Frame& frame) {
    return static_cast<SimFrame&>(frame);
}

}  // namespace

List<AbilityCache> AbilityIndex::Find(SimFrame& f, AbilityTrigger trigger) {
    const auto* cache = f.GetSingleton<AbilitiesCache>();
    const AbilityCacheList* list = cache ? f.Resolve(cache->EffectAbilities).TryGet(trigger) : nullptr;
    return list ? f.Resolve(list->Abilities) : List<AbilityCache>();
}

List<AbilityCache> AbilityIndex::Find(SimFrame& f, AbilityPassiveTrigger hook) {
    const auto* cache = f.GetSingleton<AbilitiesCache>();
    const AbilityCacheList* list = cache ? f.Resolve(cache->PassiveAbilities).TryGet(hook) : nullptr;
    return list ? f.Resolve(list->Abilities) : List<AbilityCache>();
}

const AbilitiesContainer& AbilityIndex::ContainerOf(SimFrame& f, const AbilityCache& entry) {
    return *static_cast<const BaseDataAsset*>(f.FindAsset(entry.Asset.Id))->Abilities();
}

void AbilitySystem::Update(SimFrame& f) {
    if (!f.GetSingleton<InitializationComplete>()) return;
    AbilitiesCache& cache = *f.GetOrAddSingleton<AbilitiesCache>();
    if (const List<AbilityTrigger> triggers = f.Resolve(cache.AllEffectTriggers); triggers.Empty())
        for (int trigger = 0; trigger < AbilityTriggerCount; ++trigger) triggers.Add(AbilityTrigger(trigger));
    if (!SourcesChanged(f, cache)) return;
    Clear(f, cache);
    ForEachSource(f, [&](int64_t asset, const BattleStepSourceData& container) {
        const AbilityCache source{0, BaseDataAssetRef::FromGuid(asset), container};
        f.Resolve(cache.Sources).Add(source);
        AddAbilities(f, cache, source);
    });
}

void AbilitySystem::OnRemoved(Frame& frame, EntityRef, AbilitiesCache& cache) {
    Clear(Sim(frame), cache);
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, Accessories& accessories) {
    accessories.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, BattleMonster& monster) {
    monster.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, BattleStage& stage) {
    for (BattleStageInstance& instance : frame.Resolve(stage.Stages)) instance.Abilities.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, BattleTamer& tamer) {
    tamer.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, ConditionStatus& condition) {
    condition.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, Trait& trait) {
    trait.Data.Abilities.Free(Sim(frame));
}
void AbilitySystem::OnRemoved(Frame& frame, EntityRef, VolatileStatuses& statuses) {
    statuses.RemoveAllStatus(Sim(frame));
}

}  // namespace Ostrels

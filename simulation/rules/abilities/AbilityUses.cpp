#include "simulation/rules/battlefield/TargetMonsterUtils.h"

// How often abilities were used, and by and on whom.
namespace Ostrels {

uint16_t AbilityInstance::GetEntityUses(SimFrame& f, EntityRef entity, AbilityEntityParticipant participant) const {
    const uint16_t* uses = f.Resolve(UsesByEntity).TryGet({participant, entity});
    return uses ? *uses : uint16_t{0};
}

AbilityInstance AbilitiesInstances::GetAbilityInstance(SimFrame& f, int abilityIndex) const {
    const AbilityInstance* instance = f.Resolve(Abilities).TryGet(static_cast<uint8_t>(abilityIndex));
    return instance ? *instance : AbilityInstance();
}

void AbilitiesInstances::UseAbility(SimFrame& f, EntityRef invoker, EntityRef context, EntityRef container,
                                    int abilityIndex, std::span<const EntityRef> abilityTargets) {
    if (!Abilities) Abilities = f.AllocateDict<uint8_t, AbilityInstance>();
    AbilityInstance& instance = f.Resolve(Abilities).GetOrAdd(static_cast<uint8_t>(abilityIndex));
    if (!instance.UsesByEntity) instance.UsesByEntity = f.AllocateDict<AbilityInstanceEntityKey, uint16_t>();
    if (const auto* state = f.GetSingleton<BattleState>())
        instance.LastActivationTurn = static_cast<uint16_t>(state->Turn);

    const Dict<AbilityInstanceEntityKey, uint16_t> uses = f.Resolve(instance.UsesByEntity);
    const EntityRef battle = f.GetSingletonEntity<BattleState>();
    const auto count = [&](AbilityEntityParticipant participant, EntityRef entity) {
        for (const EntityRef counted :
             {entity, EntityUtils::GetTeamRef(f, entity), EntityUtils::GetPlayerRef(f, entity), battle})
            if (counted) ++uses.GetOrAdd({participant, counted});
    };
    count(AbilityEntityParticipant::Invoker, invoker);
    count(AbilityEntityParticipant::Container, container);
    count(AbilityEntityParticipant::Context, context);
    for (const EntityRef target : abilityTargets) count(AbilityEntityParticipant::AbilityTarget, target);
}

void AbilitiesInstances::Free(SimFrame& f) {
    for (const auto& entry : f.Resolve(Abilities)) f.Free(entry.Value.UsesByEntity);
    f.Free(Abilities);
    Abilities = {};
}

}  // namespace Ostrels

/*
 * Ties the game's component types to their names in one compile-time list and hands that list to a
 * registry. AddGameComponents walks the list through ForEachGameComponent and registers the types
 * one after another, so the tuple's order is the order in which the registry meets them. Nothing
 * here holds state: the list is a constant, and the registry passed in is the only thing that
 * changes.
 */
#pragma once
#include "simulation/kit/ComponentRegistry.h"
#include "simulation/schema/BattleSteps.h"

namespace Ostrels {

// Carries a type and its name but no value of the type, so the list can be constexpr whatever the
// components contain. Type gives the component type back to code that holds only the pair.
template <class T>
struct NamedComponent {
    using Type = T;
    // Points at the literal that #T makes, which lives as long as the program and so needs no
    // owner.
    const char* Name;
};

// All component types of the game. Their order numbers them in frames: sorted by name.
// clang-format off
#define COMPONENT(T) NamedComponent<T>{#T}
// A new type goes in at its sorted place, which shifts the position of each type after it, so
// programs that exchange frames need the same list. The name is the spelling of the type, so
// renaming a type renames its component too and may call for a new place.
inline constexpr auto GameComponents = std::tuple{
    COMPONENT(AbilitiesCache),
    COMPONENT(Accessories),
    COMPONENT(ActionQueued),
    COMPONENT(AttackQueued),
    COMPONENT(AttackTaken),
    COMPONENT(BattleConfig),
    COMPONENT(BattleMonster),
    COMPONENT(BattleMonsterCache),
    COMPONENT(BattleMonsterHistory),
    COMPONENT(BattlePhaseBlocker),
    COMPONENT(BattlePlayer),
    COMPONENT(BattleStage),
    COMPONENT(BattleState),
    COMPONENT(BattleStep),
    COMPONENT(BattleStepAddBoost),
    COMPONENT(BattleStepAddStatus),
    COMPONENT(BattleStepCantAttack),
    COMPONENT(BattleStepDealDamageState),
    COMPONENT(BattleStepDefeatMonsterState),
    COMPONENT(BattleStepDefeatMonsterWithStatState),
    COMPONENT(BattleStepDelayState),
    COMPONENT(BattleStepDisableAccessories),
    COMPONENT(BattleStepHealState),
    COMPONENT(BattleStepIgnoresBoostState),
    COMPONENT(BattleStepMissAttack),
    COMPONENT(BattleStepModifySkillCooldown),
    COMPONENT(BattleStepMonsterFaintState),
    COMPONENT(BattleStepParallel),
    COMPONENT(BattleStepPreventFaint),
    COMPONENT(BattleStepPreventSkillHit),
    COMPONENT(BattleStepPreventUseSkill),
    COMPONENT(BattleStepQueued),
    COMPONENT(BattleStepRecoverSp),
    COMPONENT(BattleStepRedirectAttackState),
    COMPONENT(BattleStepRemoveBoosts),
    COMPONENT(BattleStepRemoveHpState),
    COMPONENT(BattleStepRemoveSpState),
    COMPONENT(BattleStepRestState),
    COMPONENT(BattleStepStagePhase),
    COMPONENT(BattleStepStatus),
    COMPONENT(BattleStepStatusBeforeAttack),
    COMPONENT(BattleStepStatusRemove),
    COMPONENT(BattleStepSwitchFromEachTeamState),
    COMPONENT(BattleStepSwitchInState),
    COMPONENT(BattleStepSwitchMonsterState),
    COMPONENT(BattleStepSwitchOutState),
    COMPONENT(BattleStepTamerMimicState),
    COMPONENT(BattleStepTimelineState),
    COMPONENT(BattleStepTurnOrder),
    COMPONENT(BattleStepUseSkill),
    COMPONENT(BattleTamer),
    COMPONENT(BattleTeam),
    COMPONENT(BattleTurnOrder),
    COMPONENT(Boost),
    COMPONENT(Bot),
    COMPONENT(CantAttackThisTurn),
    COMPONENT(ConditionStatus),
    COMPONENT(EmoteQueued),
    COMPONENT(IdleAnimation),
    COMPONENT(InitializationComplete),
    COMPONENT(MonsterSelectionInfo),
    COMPONENT(OnBattle),
    COMPONENT(PlayerAssignment),
    COMPONENT(PlayerConnectedEvent),
    COMPONENT(PlayersSwitchRequests),
    COMPONENT(SelectMonsterQueued),
    COMPONENT(SkeletonAnimator),
    COMPONENT(SkeletonAnimatorEventTracker),
    COMPONENT(SurrenderQueued),
    COMPONENT(SwitchQueued),
    COMPONENT(TimelineAnimator),
    COMPONENT(Timer),
    COMPONENT(Trait),
    COMPONENT(VolatileStatuses)};
#undef COMPONENT
// clang-format on

// Calls function with the NamedComponent of each type, in order.
template <class Function>
constexpr void ForEachGameComponent(Function&& function) {
    // The fold over the comma operator calls function from left to right, which is what keeps the
    // list order.
    std::apply([&](const auto&... component) { (function(component), ...); }, GameComponents);
}

inline void AddGameComponents(SimKit::ComponentRegistry& registry) {
    // The lambda deduces T from the NamedComponent it is given, since the name alone can't select
    // the type to add.
    ForEachGameComponent([&]<class T>(const NamedComponent<T>& component) { registry.Add<T>(component.Name); });
}

}  // namespace Ostrels

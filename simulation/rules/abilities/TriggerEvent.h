#pragma once
#include <span>

#include "simulation/schema/BattleStepSourceData.h"

namespace Ostrels {

// Something that happened in the battle, or a question that passive abilities answer. It is passed along while
// abilities are looked through; the sources and targets it names belong to whoever raised it.
struct TriggerEvent {
    const BattleStepSourceData& Invoker;        // who made it happen, or whom the question is about
    const BattleStepSourceData& Context;        // what it is about: a skill, a status, a boost
    std::span<const EntityRef> ContextTargets;  // the creatures concerned
    AbilityTrigger TriggerType = AbilityTrigger::None;
    AbilityPassiveTrigger PassiveTrigger = AbilityPassiveTrigger::None;
    bool ApplyImmediately = false;  // effects act at once instead of adding steps
};

// What a conditional is asked about.
struct ConditionalContext {
    const BattleStepSourceData& Source;     // the thing tested: the event's invoker, its context or the container
    const BattleStepSourceData& Container;  // the holder of the ability
    const AbilityInstance& Uses;            // of the ability
    const TriggerEvent& Event;
};

// What an effect runs with.
struct AbilityExecutionData {
    const BattleStepSourceData* Container = nullptr;  // the holder of the ability
    ListPtr<EntityRef> Targets;                       // not the effect's to free
    bool ApplyImmediately = false;
};

// One question to the passive abilities of a battle.
struct PassiveQuestion {
    AbilityPassiveTrigger Hook;
    EntityRef Affected;                   // the creature asked about
    const BattleStepSourceData& Context;  // what the question is about
    int Value = 0;                        // the number to be changed, or the damage done
    StatType Stat = StatType::None;
    EntityRef Opponent{};  // whose defense is the value
    EntityRef StepRef{};   // answers that show something add their steps here

    const BattleStepSourceData* Container = nullptr;  // the holder of the ability that is asked now
    EntityRef NewTarget{};  // of a skill that somebody takes on itself; passes through all answers
};

}  // namespace Ostrels

#pragma once
#include <span>

#include "simulation/data/ClassName.h"
#include "simulation/kit/Log.h"
#include "simulation/rules/battlefield/SimFrame.h"

// Everything that happens in a battle once the players have chosen happens in steps. A step is an entity with a
// BattleStep; its class is named by an asset that holds the rules and no state. Steps form a tree: a step with
// sub-steps waits until they are gone before it goes on.
namespace Ostrels {

class BattleStepAsset : public SimKit::Asset {
public:
    std::string_view ClassName() const final { return Path; }

    // One tick of a step of this class: its own update, or a turn for its sub-steps.
    void Update(SimFrame& f, EntityRef stepRef);
    // Passes a timeline's event to the step and those of its sub-steps that are having their turn.
    void OnTimelineEvent(SimFrame& f, EntityRef stepRef, EntityRef timelineRef, const FixedString64& eventName);

    // Starts one MonsterFaint sub-step for those of the creatures that fainted and still stand in battle; without a
    // list, for all. True when there are any.
    static bool CheckMonstersFaint(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& source,
                                   bool withTimeline);
    static bool CheckMonstersFaint(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> monsterRefs,
                                   const BattleStepSourceData& source, bool withTimeline);

protected:
    // The step's own update, one phase of its work a call: Phase counts the calls. True when the step is done.
    virtual bool OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) = 0;
    // An event of any timeline that plays while the step is reachable.
    virtual void OnBattleStepTimelineEvent(SimFrame&, EntityRef /*stepRef*/, BattleStep&, EntityRef /*timelineRef*/,
                                           const FixedString64& /*eventName*/) {}
};

// A step class that keeps what a step needs in a component of its own.
template <class TState>
class StatefulStepAsset : public BattleStepAsset {
protected:
    virtual bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, TState& state) = 0;

    bool OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) final {
        if (TState* state = f.Get<TState>(stepRef)) return OnStateUpdate(f, stepRef, step, *state);
        SimKit::Log::Error("BattleStepAsset<{0}>: Entity {1} does not have {2} component", Ostrels::ClassName<TState>(),
                           stepRef.Index, Ostrels::ClassName<TState>());
        return true;
    }
};

// The step classes of a battle: each needs a row in one of the two lists.
struct StepClass {
    std::string_view Name;
    std::shared_ptr<BattleStepAsset> (*Create)();

    template <class T>
    static constexpr StepClass Of() {
        return {Ostrels::ClassName<T>(), []() -> std::shared_ptr<BattleStepAsset> { return std::make_shared<T>(); }};
    }
};
std::span<const StepClass> FlowSteps();    // simulation/rules/turns/FlowSteps.cpp
std::span<const StepClass> EffectSteps();  // simulation/rules/effects/EffectSteps.cpp

namespace BattleStepUtils {

// Appends a step to the parent's sub-steps, or makes a root step when there is no parent. None when the class is not
// one of the battle's step classes.
EntityRef AddBattleStep(SimFrame& f, std::string_view stepClass, EntityRef parentRef = {});

// The class of the step need only be declared. The step takes over the collections that the state holds.
template <class TStep>
EntityRef AddBattleStep(SimFrame& f, EntityRef parentRef = {}) {
    return AddBattleStep(f, ClassName<TStep>(), parentRef);
}
template <class TStep, class TState>
EntityRef AddBattleStep(SimFrame& f, EntityRef parentRef, const TState& state) {
    const EntityRef stepRef = AddBattleStep(f, ClassName<TStep>(), parentRef);
    if (stepRef) f.Add<TState>(stepRef, state);
    return stepRef;
}

// Holds up the parent, or the whole battle, for some seconds.
EntityRef DelayStep(SimFrame& f, EntityRef parentRef, FP duration);
EntityRef StatusRemoveStep(SimFrame& f, EntityRef stepRef, ListPtr<EntityRef> targets,
                           DictPtr<EntityRef, StatusList> statusByEntity, const TimelineStepState& timelineStepState);

void DestroyStep(SimFrame& f, EntityRef stepRef);  // its sub-steps go in the next tick, without an update
void StopAllSteps(SimFrame& f);

}  // namespace BattleStepUtils
}  // namespace Ostrels

#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

// Steps that show how a skill turned out otherwise than aimed: it missed, was prevented or met somebody else. They
// change nothing.
namespace Ostrels {

// Plays one timeline, of one creature on another or on nobody.
template <class TState>
class OutcomeStep : public BaseTimelineStep<TState> {
protected:
    struct Shown {
        std::string_view FallbackTimeline;
        EntityRef SourceMonster;  // none: the owner of the cause
        EntityRef Target;         // left out when it can't be seen standing
    };
    virtual Shown GetShown(const TState& state) const = 0;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, TState& state) final {
        if (step.Phase != 0) return true;
        const Shown shown = GetShown(state);
        const ListPtr<EntityRef> targets =
            TargetMonsterUtils::GetMonsterTargetList(f, shown.Target, TargetMonsterUtils::AliveFilter);
        this->CreateTimeline(f, state, shown.FallbackTimeline,
                             {.SourceMonster = shown.SourceMonster, .MonsterTargets = targets});
        f.Free(targets);
        return false;
    }
};

class StepMissAttack : public OutcomeStep<BattleStepMissAttack> {
    Shown GetShown(const BattleStepMissAttack& state) const override {
        return {"effect_miss_attack", state.SkillInstance.OwnerRef, {}};
    }
    void OnBattleStepTimelineEvent(SimFrame& f, EntityRef stepRef, BattleStep& step, EntityRef timelineRef,
                                   const FixedString64& eventName) override {
        OutcomeStep::OnBattleStepTimelineEvent(f, stepRef, step, timelineRef, eventName);
        const auto* state = f.Get<BattleStepMissAttack>(stepRef);
        if (!state || state->TimelineStepState.TimelineRef != timelineRef) return;
        const SkillInstance& skill = state->SkillInstance;
        if (eventName == "skill_start") f.Events.OnSkillEvent(skill.OwnerRef, skill, SkillEventType::Start);
        if (eventName == "skill_launched") f.Events.OnSkillEvent(skill.OwnerRef, skill, SkillEventType::Launched);
    }
};
class StepMissAttackNoTarget final : public StepMissAttack {};

class StepPreventSkillHit final : public OutcomeStep<BattleStepPreventSkillHit> {
    Shown GetShown(const BattleStepPreventSkillHit& state) const override {
        return {"effect_prevent_skill_hit", state.SourceRef, state.TargetRef};
    }
    void OnApply(SimFrame& f, EntityRef, BattleStepPreventSkillHit& state) override {
        f.Events.OnDamagePrevented(state.SourceRef, state.TargetRef, state.TimelineStepState.SourceData);
    }
};

class StepPreventFaint final : public OutcomeStep<BattleStepPreventFaint> {
    Shown GetShown(const BattleStepPreventFaint& state) const override {
        return {"effect_prevent_faint", {}, state.MonsterRef};
    }
};

class StepPreventUseSkill final : public OutcomeStep<BattleStepPreventUseSkill> {
    Shown GetShown(const BattleStepPreventUseSkill& state) const override {
        return {"effect_prevent_use_skill", {}, state.MonsterRef};
    }
};

class StepInterceptAttack final : public OutcomeStep<BattleStepRedirectAttackState> {
    Shown GetShown(const BattleStepRedirectAttackState& state) const override {
        return {"effect_intercept_skill", state.SourceMonsterRef, state.TargetMonsterRef};
    }
};

std::span<const StepClass> OutcomeSteps() {
    static const StepClass steps[] = {
        StepClass::Of<StepInterceptAttack>(),    StepClass::Of<StepMissAttack>(),
        StepClass::Of<StepMissAttackNoTarget>(), StepClass::Of<StepPreventFaint>(),
        StepClass::Of<StepPreventSkillHit>(),    StepClass::Of<StepPreventUseSkill>(),
    };
    return steps;
}

}  // namespace Ostrels

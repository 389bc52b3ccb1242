#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/abilities/StepHeader.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

namespace Ostrels {

using TargetMonsterUtils::AliveFilter;
using TargetMonsterUtils::GetMonsterTargetList;

void Effects::RemoveBoosts(SimFrame& f, EntityRef target, const BattleStepSourceData& source) {
    auto* boosts = f.Get<Boost>(target);
    if (!boosts || !boosts->HasAnyBoost(f)) return;
    boosts->RemoveAllBoosts(f);
    f.Events.OnBoostsRemoved(target, source);
}

class StepIgnoresBoost final : public BaseTimelineStep<BattleStepIgnoresBoostState> {
    using State = BattleStepIgnoresBoostState;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        if (step.Phase != 0) return true;
        const ListPtr<EntityRef> targets = GetMonsterTargetList(f, state.Target, AliveFilter);
        CreateTimeline(f, state, "effect_ignores_boost", {.MonsterTargets = targets});
        f.Free(targets);
        return false;
    }
    BattleStepData GetTargetData(SimFrame&, State& state) override {
        BattleStepData data;
        data.CustomData.Select<BattleStepCustomData::IGNORESBOOSTEVENTDATA>().Boost = state.BoostInstance;
        data.Targets[0] = state.Target;
        return data;
    }
};

// Plays one timeline for each boost that a creature is to get: each time every creature gets its last remaining one.
class StepAddBoost final : public BaseTimelineStep<BattleStepAddBoost> {
    using State = BattleStepAddBoost;

    bool OnPhase(SimFrame& f, EntityRef stepRef, BattleStep& step, State& state) override {
        // A timeline without a place to apply must not hold the boosts back for ever.
        const bool lastTimelineGaveNothing = step.Phase != 0 && f.Resolve(state.LastBoostEvents).Count() == 0;
        if (lastTimelineGaveNothing) GiveWithoutTimeline(f, stepRef, state);
        if (!DropIgnoredBoosts(f, stepRef, state)) {
            step.BlockChildSteps = false;
            return true;
        }
        f.Resolve(state.LastBoostEvents).Clear();
        const ListPtr<EntityRef> targets = GetMonsterTargetList(f, state.BoostsTargets, AliveFilter);
        // Boosts of HP and SP have no timeline of their own.
        const std::string fallback = GetFallbackTimeline(f, state);
        const SimTimelineAsset* named = nullptr;
        const bool playable =
            !fallback.empty() || TimelineUtils::TryGetAsset(f, state.TimelineStepState.TimelineName, named);
        if (!playable || !CreateTimeline(f, state, fallback, {.MonsterTargets = targets}))
            GiveWithoutTimeline(f, stepRef, state);
        f.Free(targets);
        return false;
    }

    // Whether any boost is left to give.
    static bool DropIgnoredBoosts(SimFrame& f, EntityRef stepRef, State& state) {
        bool left = false;
        for (auto& [target, boosts] : f.Resolve(state.BoostsTargets)) {
            bool shown = false;
            for (BoostInstance& boost : boosts) {
                if (boost.StatType == StatType::None) continue;
                boost.CausedByRef = state.TimelineStepState.SourceData.GetOwnerEntityRef();
                BattleStepSourceData cause;
                if (!AbilityUtils::AtMonsterIgnoresBoost(f, stepRef, target, boost.GetSourceData(), false,
                                                         AbilityFilter::All, cause)) {
                    left = true;
                    continue;
                }
                if (!std::exchange(shown, true)) {
                    BattleStepIgnoresBoostState ignored;
                    ignored.Target = target;
                    ignored.BoostInstance = boost;
                    ignored.TimelineStepState = StepHeader(f, cause, "ignores_boost");
                    BattleStepUtils::AddBattleStep<StepIgnoresBoost>(f, stepRef, ignored);
                }
                boost = {};
            }
        }
        return left;
    }

    // Of the first boost that is left.
    static std::string GetFallbackTimeline(SimFrame& f, const State& state) {
        BoostInstance first;
        for (const auto& [target, boosts] : f.Resolve(state.BoostsTargets))
            for (const BoostInstance& boost : boosts)
                if (first.StatType == StatType::None) first = boost;
        const std::string sign = first.Amount > 0 ? "_positive" : "_negative";
        switch (first.StatType) {
            case StatType::Attack:
                return "effect_add_boost_attack" + sign;
            case StatType::Defense:
                return "effect_add_boost_defense" + sign;
            case StatType::Speed:
                return "effect_add_boost_speed" + sign;
            default:
                return {};
        }
    }

    void OnApply(SimFrame& f, EntityRef stepRef, State& state) override {
        if (state.TimelineStepState.Immediate)
            Log::Error("Immediate boost not supported yet.");
        else
            GiveBoosts(f, stepRef, state);
    }

    void GiveWithoutTimeline(SimFrame& f, EntityRef stepRef, State& state) {
        GiveBoosts(f, stepRef, state);
        OnEnd(f, stepRef, state);
    }

    static void GiveBoosts(SimFrame& f, EntityRef stepRef, State& state) {
        f.Get<BattleStep>(stepRef)->BlockChildSteps = true;  // what follows waits for the end of the timeline
        f.Resolve(state.LastBoostEvents).Clear();
        for (auto& [target, boosts] : f.Resolve(state.BoostsTargets)) {
            for (int slot = BoostList::Count - 1; slot >= 0; --slot) {
                if (boosts[slot].StatType == StatType::None) continue;
                AddBoostToTarget(f, stepRef, target, std::exchange(boosts[slot], {}), state);
                break;
            }
        }
    }

    static void AddBoostToTarget(SimFrame& f, EntityRef stepRef, EntityRef target, const BoostInstance& boost,
                                 State& state) {
        auto* component = f.Get<Boost>(target);
        if (!component) return;
        const BattleStepSourceData& source = state.TimelineStepState.SourceData;
        int applied = 0;
        BoostInstance added;
        component->AddBoost(f, source, boost.StatType, boost.Amount, applied, added);
        BoostEventData data;
        data.Amount = static_cast<int16_t>(applied);
        data.OriginalValue = boost.Amount;
        data.Stat = boost.StatType;
        f.Events.OnBoost(target, data, source);
        f.Resolve(state.LastBoostEvents).Set(target, data);

        const ListPtr<EntityRef> targets = GetMonsterTargetList(f, target, {});
        AbilityUtils::OnTrigger(f, stepRef, DataUtils::MonsterSource(target), added.GetSourceData(), targets,
                                AbilityTrigger::OnMonsterBoostTaken);
        f.Free(targets);
    }

    void OnEnd(SimFrame& f, EntityRef, State& state) override {
        for (const auto& [target, data] : f.Resolve(state.LastBoostEvents))
            f.Events.OnBoostAddFinish(target, data, state.TimelineStepState.SourceData);
    }

    BattleStepData GetTargetData(SimFrame& f, State& state) override {
        BattleStepData data;
        int next = 0;
        for (const auto& [target, boosts] : f.Resolve(state.BoostsTargets))
            if (next < EntityTargets::Count) data.Targets[next++] = target;
        return data;
    }
};

class StepRemoveBoosts final : public BaseTimelineStep<BattleStepRemoveBoosts> {
    using State = BattleStepRemoveBoosts;

    bool OnPhase(SimFrame& f, EntityRef, BattleStep& step, State& state) override {
        if (step.Phase != 0 || f.Resolve(state.Targets).Empty()) return true;
        CreateTimeline(f, state, "effect_remove_boosts", {.MonsterTargets = state.Targets});
        return false;
    }
    void OnApply(SimFrame& f, EntityRef, State& state) override {
        for (const EntityRef target : f.Resolve(state.Targets))
            Effects::RemoveBoosts(f, target, state.TimelineStepState.SourceData);
    }
    BattleStepData GetTargetData(SimFrame& f, State& state) override { return ShowTargets(f, state.Targets); }
};

std::span<const StepClass> BoostSteps() {
    static const StepClass steps[] = {StepClass::Of<StepAddBoost>(), StepClass::Of<StepIgnoresBoost>(),
                                      StepClass::Of<StepRemoveBoosts>()};
    return steps;
}

}  // namespace Ostrels

/*
 * Plays one use of a skill as a step with phases, one phase per update: OnStateUpdate returns
 * false to go on and true when the step is over. Announce, Check and Pay come once, while StartHit
 * to NextHit repeat for each hit. Damage is dealt in OnHit, set off by an event of the running
 * timeline or, failing that, by WaitForTimeline once the timeline has ended. What must last
 * between updates is kept in BattleStepUseSkill, mainly the target slots, the creatures hit and
 * the hits still to come.
 */
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/battlefield/TargetMonsterUtils.h"
#include "simulation/rules/effects/Effects.h"
#include "simulation/rules/skills/DamageUtils.h"
#include "simulation/rules/steps/BaseTimelineStep.h"

namespace Ostrels {

class StepMissAttack;
class StepMissAttackNoTarget;
class StepPreventUseSkill;

using TargetMonsterUtils::AliveFilter;
using TargetMonsterUtils::GetMonsterTargetList;

// One creature uses one skill: it is announced, paid for and aimed once; then each hit plays a timeline of its own and
// is followed by what abilities make of it.
class StepUseSkill final : public StatefulStepAsset<BattleStepUseSkill> {
    using State = BattleStepUseSkill;
    using Source = BattleStepSourceData;

    // The order of the numbers is part of the logic: the phase is raised by one after an update
    // that goes on, so a jump names the phase before the wanted one. A phase put between Pay and
    // StartHit would therefore run again for every hit.
    enum Phase : uint8_t {
        Announce = 0,
        Check = 1,
        Pay = 2,
        StartHit = 3,
        WaitForTimeline = 4,
        HitTriggers = 5,
        SkillAbilities = 6,
        Faints = 7,
        NextHit = 8,
        Finish = 9
    };

    // Who does what. The pointers hold during one update.
    struct Use {
        BattleMonster* User = nullptr;
        SkillInstance* Skill = nullptr;
        const SkillAsset* Definition = nullptr;
        Source SkillSource;
    };

    // Looks everything up afresh from what the state stores. It fails when the creature, the asset
    // or the skill in that slot is gone; use may then be filled only in part and must not be read.
    static bool TryGetUse(SimFrame& f, const State& state, Use& use) {
        use.User = f.Get<BattleMonster>(state.SkillSource);
        use.Definition = f.FindAsset(state.Skill);
        if (!use.User || !use.Definition || !use.User->TryGetSkillInstancePtr(f, state.SkillSlot, use.Skill))
            return false;
        use.SkillSource = use.Skill->GetSourceData();
        return true;
    }

    bool OnStateUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step, State& state) override {
        Use use;
        // A user that is gone ends the step at once, whatever the phase, and the triggers of
        // Finish are left out.
        if (!TryGetUse(f, state, use)) return true;
        const auto trigger = [&](const Source& invoker, ListPtr<EntityRef> targets, AbilityTrigger type) {
            AbilityUtils::OnTrigger(f, stepRef, invoker, use.SkillSource, targets, type);
        };
        switch (step.Phase) {
            case Announce: {
                const ListPtr<EntityRef> targets = GetMonsterTargetList(f, state.TargetSlots, AliveFilter);
                trigger(use.SkillSource, targets, AbilityTrigger::OnMonsterBeforeUseSkill);
                f.Free(targets);
                return false;
            }
            case Check:
                // A miss or a lack of targets ends the step before Pay, so it costs neither SP nor
                // a cooldown.
                return !FindsTarget(f, stepRef, state, use);
            case Pay:
                return !PayAndAim(f, stepRef, state, use);
            case StartHit:
                // Keeps the triggers of this hit away from creatures that only an earlier hit
                // reached.
                f.Resolve(state.HitTargets).Clear();
                f.Events.OnMonsterAttack(state.SkillSource, use.SkillSource);
                StartTimeline(f, state, use);
                return false;
            case WaitForTimeline:
                if (f.Exists(state.TimelineRef)) {
                    step.Phase = StartHit;  // counted up after this update
                    return false;
                }
                if (!state.OnHitCalled) OnHit(f, stepRef, state, use);  // the timeline had no place for the hit
                // Has to follow OnHit, which sets the block again; from here on the steps added by
                // the hit may run.
                step.BlockChildSteps = false;
                return false;
            case HitTriggers:
                TriggerHit(f, stepRef, state, use);
                return false;
            case SkillAbilities: {
                const List<EntityRef> hit = f.Resolve(state.HitTargets);
                // Goes backwards so that RemoveAt doesn't shift entries still to be looked at. The
                // stored list itself gets shorter, so Finish works without these creatures too.
                for (int i = hit.Count() - 1; i >= 0; --i)
                    if (!EntityUtils::IsValidMonster(f, hit[i])) hit.RemoveAt(i);
                ApplySkillAbilities(f, stepRef, use, state.HitTargets, AbilityTrigger::OnMonsterUseSkillAbility, false);
                return false;
            }
            case Faints:
                CheckMonstersFaint(f, stepRef, use.SkillSource, true);
                return false;
            case NextHit:
                // Counts the hits still to come. With 3 hits it goes to 2 and then 1, each time
                // back to StartHit without paying again, and at 0 on to Finish. Finish also comes
                // early once no valid target is left.
                --state.NumberOfHits;
                if (state.NumberOfHits != 0 && AnyTargetLives(f, state))
                    step.Phase = Pay;  // counted up after this update
                else
                    BattleStepUtils::DelayStep(f, stepRef, 0);
                return false;
            case Finish:
                // HitTargets holds the creatures of the last hit, less those removed in
                // SkillAbilities, while the damage passed on below is the total kept in the
                // history.
                trigger(use.SkillSource, state.HitTargets, AbilityTrigger::OnMonsterAfterUseSkill);
                if (const auto* history = f.Get<BattleMonsterHistory>(state.SkillSource))
                    AbilityUtils::AtMonsterAfterUseSkill(f, stepRef, state.SkillSource, history->LastSkillCaused.Damage,
                                                         use.SkillSource, false, AbilityFilter::All);
                return false;
            default:
                return true;
        }
    }

    // --- Before the first hit ---

    static bool FindsTarget(SimFrame& f, EntityRef stepRef, const State& state, const Use& use) {
        // The triggers of Announce have run by now and may have changed these conditions. They end
        // the step without a miss being shown.
        if (use.User->Faint() || f.Has<CantAttackThisTurn>(state.SkillSource) || !f.Has<OnBattle>(state.SkillSource))
            return false;
        BattleStepMissAttack missed;
        missed.SkillInstance = *use.SkillSource.Try<Source::SKILL>();
        missed.TimelineStepState.SourceData = use.SkillSource;
        missed.TimelineStepState.TimelineName = "effect_miss_attack";
        // Comes before the ability question below, which isn't read-only and is put only when the
        // skill has somebody to aim at.
        if (!TargetsAreValid(f, state)) {
            BattleStepUtils::AddBattleStep<StepMissAttackNoTarget>(f, stepRef, missed);
            return false;
        }
        Source cause;
        if (AbilityUtils::AtMonsterSkillUsedMiss(f, *use.Skill, state.SkillSource, cause, false, AbilityFilter::All)) {
            BattleStepUtils::AddBattleStep<StepMissAttack>(f, stepRef, missed);
            return false;
        }
        for (auto [entity, selection] : f.Each<MonsterSelectionInfo>())
            selection->CurrentAttackerMonsterRef = state.SkillSource;
        return true;
    }

    static bool TargetsAreValid(SimFrame& f, const State& state) {
        EntityRef target;
        for (const uint8_t slot : f.Resolve(state.TargetSlots))
            if (BattleSlotsUtils::TryGetMonsterRef(f, slot, target)) return true;
        return false;
    }

    static bool AnyTargetLives(SimFrame& f, const State& state) {
        EntityRef target;
        for (const uint8_t slot : f.Resolve(state.TargetSlots))
            if (BattleSlotsUtils::TryGetMonsterRef(f, slot, target) && EntityUtils::IsValidMonster(f, target))
                return true;
        return false;
    }

    // Does what happens once per use: the number of hits, the cost, the cooldown and the final
    // choice of targets. Later hits start after this phase, so a redirected slot holds for the
    // whole use.
    static bool PayAndAim(SimFrame& f, EntityRef stepRef, State& state, const Use& use) {
        if (use.User->Faint() || f.Has<CantAttackThisTurn>(state.SkillSource)) return false;
        Source reason;
        if (!use.User->CanUseSkill(f, state.SkillSlot, false, reason)) {
            Log::Info("Can't use skill reason: {0}", reason.Field());
            BattleStepPreventUseSkill prevented;
            prevented.MonsterRef = state.SkillSource;
            prevented.TimelineStepState.SourceData = reason;
            BattleStepUtils::AddBattleStep<StepPreventUseSkill>(f, stepRef, prevented);
            return false;
        }
        state.NumberOfHits = use.Definition->GetNumberOfHits(f);
        // Has to come before ModifySP, or SpiritBefore would already lack the cost.
        if (auto* history = f.Get<BattleMonsterHistory>(state.SkillSource)) {
            history->LastSkillCaused.HealthBefore = static_cast<uint16_t>(use.User->GetHP(f));
            history->LastSkillCaused.SpiritBefore = static_cast<uint16_t>(use.User->GetSP(f));
        }
        // Fits into 16 bits because GetSPCost limits it to 65535.
        state.ManaCost = static_cast<uint16_t>(use.Definition->GetSPCost(f, *use.Skill, false, AbilityFilter::All));
        use.User->ModifySP(f, -state.ManaCost);
        use.Definition->Use(*use.Skill);

        // Somebody may take the skill on itself; its slot then moves to the end.
        const List<uint8_t> slots = f.Resolve(state.TargetSlots);
        // Goes backwards because a new slot is added at the end, where the loop has already been
        // and won't ask again. With slots 4 and 7, and the creature in 4 replaced by one in 9, the
        // list becomes 7, 9.
        for (int i = slots.Count() - 1; i >= 0; --i) {
            EntityRef target, newTarget;
            if (!BattleSlotsUtils::TryGetMonsterRef(f, slots[i], target) ||
                !AbilityUtils::AtMonsterSkillTargeted(f, stepRef, target, *use.Skill, false, newTarget,
                                                      AbilityFilter::All))
                continue;
            const auto* onBattle = f.Get<OnBattle>(newTarget);
            if (!onBattle) continue;
            slots.RemoveAt(i);
            slots.Add(onBattle->SlotId);
        }
        return true;
    }

    // --- A hit ---

    static void StartTimeline(SimFrame& f, State& state, const Use& use) {
        const SimTimelineAsset* timeline = nullptr;
        FixedString64 name = FixedString64::IfFits(use.Definition->Id());
        if (!TimelineUtils::TryGetAsset(f, name, timeline))
            name = FixedString64::IfFits(GetDefaultTimeline(*use.Definition));
        // A skill that is neither Damage nor Status has no default name, so without a timeline of
        // its own it ends up here. The step still goes on, and WaitForTimeline can make the hit
        // itself.
        if (name.Empty() || !TimelineUtils::TryGetAsset(f, name, timeline)) {
            Log::Error("Could not find timeline asset " + use.Definition->Id());
            return;
        }
        const auto loops = f.AllocateDict<FixedString64, uint8_t>();
        // Holds the hits left, this one included: 3, 2 and 1 for a skill of three hits.
        f.Resolve(loops).Set("skill_hits", state.NumberOfHits);
        state.TimelineRef =
            TimelineUtils::AddTimeline(f, {.Name = name,
                                           .SourceMonster = state.SkillSource,
                                           .SlotTargets = state.TargetSlots,
                                           .LoopsInfo = loops,
                                           .SourceData = DamageUtils::UseSkillSource(*use.Skill, state.NumberOfHits)});
        f.Free(loops);
    }

    // Of a skill without a timeline of its own.
    static std::string GetDefaultTimeline(const SkillAsset& skill) {
        if (skill.Category() == SkillCategory::Status) return "default_status";
        if (skill.Category() != SkillCategory::Damage) return {};
        // An element Fire with tier A gives default_damage_fire_a. Only the letters A to Z are
        // lowered.
        std::string name = "default_damage_" + skill.Element() + "_" + skill.Tier();
        for (char& letter : name)
            if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
        return name;
    }

    // Runs outside OnStateUpdate, so the pointers in Use have to be looked up again. Comparing the
    // reference drops events of timelines that don't belong to this hit.
    void OnBattleStepTimelineEvent(SimFrame& f, EntityRef stepRef, BattleStep&, EntityRef timelineRef,
                                   const FixedString64& eventName) override {
        auto* state = f.Get<State>(stepRef);
        Use use;
        if (!state || state->TimelineRef != timelineRef || !TryGetUse(f, *state, use)) return;
        if (eventName == "skill_hit") OnHit(f, stepRef, *state, use);
        if (eventName == "skill_start") RaiseSkillEvent(f, *state, use, SkillEventType::Start);
        if (eventName == "skill_launched") RaiseSkillEvent(f, *state, use, SkillEventType::Launched);
    }

    static void RaiseSkillEvent(SimFrame& f, const State& state, const Use& use, SkillEventType type) {
        const SkillInstance& skill = *use.SkillSource.Try<Source::SKILL>();
        const ListPtr<EntityRef> monsters = GetMonsterTargetList(f, state.TargetSlots, {});
        const EntityTargets targets = ShowTargets(f, monsters).Targets;
        f.Free(monsters);
        f.Events.OnSkillEvent(state.SkillSource, skill, type);
        f.Events.AnalyticsOnSkillEvent(state.SkillSource, targets, skill, type);
    }

    // Reads the slots at the moment of the hit, so it strikes whoever stands there by now, not
    // those present at Announce.
    static void OnHit(SimFrame& f, EntityRef stepRef, State& state, const Use& use) {
        f.Get<BattleStep>(stepRef)->BlockChildSteps = true;  // what follows waits for the end of the timeline
        state.OnHitCalled = true;
        for (const uint8_t slot : f.Resolve(state.TargetSlots)) {
            EntityRef target;
            if (BattleSlotsUtils::TryGetMonsterRef(f, slot, target)) HitTarget(f, stepRef, target, state, use);
        }
        const ListPtr<EntityRef> standing = GetMonsterTargetList(f, state.HitTargets, {});
        ApplySkillAbilities(f, stepRef, use, standing, AbilityTrigger::OnMonsterUseSkillHit, true);
        f.Free(standing);
    }

    // A skill that does no damage still goes all the way through: OnDealDamage gives an empty
    // result, but the target is added to HitTargets, where the later phases look for it.
    static void HitTarget(SimFrame& f, EntityRef stepRef, EntityRef target, State& state, const Use& use) {
        const auto* monster = f.Get<BattleMonster>(target);
        if (!monster || monster->Faint()) return;
        Source cause;
        // A prevented hit returns before damage, history and AttackTaken, and is only noted for
        // TriggerHit.
        if (AbilityUtils::OnMonsterPreventSkillHit(f, stepRef, *use.Skill, target, cause, false, AbilityFilter::All)) {
            f.Resolve(state.PreventedHitTargets).Add(target);
            return;
        }
        // Read now because OnDealDamage changes the HP.
        const uint16_t health = static_cast<uint16_t>(monster->GetHP(f));
        const uint16_t spirit = static_cast<uint16_t>(monster->GetSP(f));
        const DamageResult result =
            use.Definition->OnDealDamage(f, stepRef, state.SkillSource, target, *use.Skill, state.NumberOfHits);

        if (auto* history = f.Get<BattleMonsterHistory>(state.SkillSource)) {
            MonsterSkillInfo& caused = history->LastSkillCaused;
            // Adds up over targets and hits but stops at 65535: 65000 and 1000 more make 65535
            // instead of wrapping to 464.
            caused.Damage = static_cast<uint16_t>(std::min(caused.Damage + result.Damage, 65535));
            // Keeps the smaller enum value, so the order of AttackEffectiveness matters here.
            caused.Effectiveness = std::min(caused.Effectiveness, result.Effectiveness);
            caused.Critical = caused.Critical || result.IsCritical;
            caused.Category = use.Definition->Category();
        }
        if (auto* history = f.Get<BattleMonsterHistory>(target)) {
            MonsterSkillInfo& taken = history->LastSkillTaken;
            // Overwritten, not added up: the target's record describes the latest hit only.
            taken.Damage = static_cast<uint16_t>(result.Damage);
            taken.HealthBefore = health;
            taken.SpiritBefore = spirit;
            taken.Effectiveness = result.Effectiveness;
            taken.Critical = result.IsCritical;
            taken.Category = use.Definition->Category();
        }
        f.Add<AttackTaken>(target);
        f.Resolve(state.HitTargets).Add(target);
    }

    // --- After a hit ---

    static void TriggerHit(SimFrame& f, EntityRef stepRef, const State& state, const Use& use) {
        const auto trigger = [&](const Source& invoker, ListPtr<EntityRef> targets, AbilityTrigger type) {
            AbilityUtils::OnTrigger(f, stepRef, invoker, use.SkillSource, targets, type);
        };
        // For each target the order is fixed: damage caused, damage taken, skill taken.
        // OnMonsterLandsSkill follows once for all targets together, and the creatures that
        // prevented the hit come last.
        for (const EntityRef target : f.Resolve(state.HitTargets)) {
            const ListPtr<EntityRef> standing = GetMonsterTargetList(f, target, {});
            const Source taker = DataUtils::MonsterSource(target);
            const auto* history = f.Get<BattleMonsterHistory>(target);
            // A copy, so triggers that write to the history can't change what is reported for this
            // target.
            const MonsterSkillInfo taken = history ? history->LastSkillTaken : MonsterSkillInfo();
            // A damage skill counts even at 0 damage, while a status skill that did none raises
            // only OnMonsterTakeSkill.
            if (taken.Damage != 0 || taken.Category == SkillCategory::Damage) {
                trigger(use.SkillSource, standing, AbilityTrigger::OnMonsterCauseSkillDamage);
                trigger(taker, standing, AbilityTrigger::OnMonsterTakeSkillDamage);
                AbilityUtils::AtMonsterDamageTaken(f, stepRef, target, taken.Damage, use.SkillSource, false,
                                                   AbilityFilter::All);
            }
            trigger(taker, standing, AbilityTrigger::OnMonsterTakeSkill);
            f.Free(standing);
        }
        trigger(use.SkillSource, state.HitTargets, AbilityTrigger::OnMonsterLandsSkill);
        const auto* history = f.Get<BattleMonsterHistory>(state.SkillSource);
        AbilityUtils::AtMonsterLandsSkill(f, stepRef, state.SkillSource, history ? history->LastSkillCaused.Damage : 0,
                                          use.SkillSource, false, AbilityFilter::All);
        for (const EntityRef prevented : f.Resolve(state.PreventedHitTargets)) {
            const ListPtr<EntityRef> standing = GetMonsterTargetList(f, prevented, {});
            trigger(DataUtils::MonsterSource(prevented), standing, AbilityTrigger::OnMonsterPreventTakeSkill);
            f.Free(standing);
        }
    }

    // The event is built on the memory of the list, so targetsRef must not be freed before
    // ApplyAbilities returns; OnHit frees its own list only afterwards.
    static void ApplySkillAbilities(SimFrame& f, EntityRef stepRef, const Use& use, ListPtr<EntityRef> targetsRef,
                                    AbilityTrigger trigger, bool immediately) {
        const List<EntityRef> targets = f.Resolve(targetsRef);
        const Source nobody;
        const TriggerEvent event{nobody,
                                 use.SkillSource,
                                 {targets.Data(), static_cast<size_t>(targets.Count())},
                                 trigger,
                                 AbilityPassiveTrigger::None,
                                 immediately};
        use.Definition->ApplyAbilities(f, stepRef, use.SkillSource, event);
    }
};

// The span stays valid after the return because the array is static.
std::span<const StepClass> SkillSteps() {
    static const StepClass steps[] = {StepClass::Of<StepUseSkill>()};
    return steps;
}

}  // namespace Ostrels

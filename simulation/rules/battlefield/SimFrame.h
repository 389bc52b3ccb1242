/*
 * Gives battle code a frame that knows the battle's context, events, signals and configuration,
 * and a base class for systems that work on it. Rules read state and assets through the frame,
 * raise events through its Events member for the presentation, and use signals to call other
 * systems. A system is driven through the general Update of its base, which casts the frame and
 * passes it to the battle's own Update.
 */
#pragma once
#include "simulation/kit/Frame.h"
#include "simulation/rules/setup/BattleContext.h"
#include "simulation/schema/BattleSteps.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

// Forward declarations are enough here because the getters return pointers. Code that reads the
// data behind them must include the full definitions.
class AbilitiesData;
class AbilityTargetsData;
class BattleConfigurationData;
class BoostConfigurationData;
class ConditionalsData;
class DamageConfigurationData;
class ElementalAffinitiesData;
class SkillTargetsData;

// Tells the presentation what happened: f.Events.OnTurnEnd(turn). The arguments are the event's fields in their order.
// The raised event is returned; null when it is a synced one and the frame is predicted.
struct EventRaisers {
    // A reference, so the raisers work on the frame they were made for. It also lets the const
    // methods below call the non-const Raise, since their constness does not reach the frame
    // behind it.
    Frame& F;

    // E is named by the caller and Args are deduced. The arguments must fit the Set method of that
    // event, so a wrong count or an unsuitable type fails to compile at the call.
    template <class E, class... Args>
    E* Raise(const Args&... args) const {
        E* event = F.Raise<E>();
        // Skips the fields when the frame gave no event. Callers that go on to use the returned
        // pointer need the same check.
        if (event) event->Set(args...);
        return event;
    }

    // The auto* result keeps the concrete event type, so a caller can reach the fields of that
    // event without a cast.
    auto* OnModifyMonsterHealth(const auto&... a) const { return Raise<EventOnModifyMonsterHealth>(a...); }
    auto* OnMonsterVFX(const auto&... a) const { return Raise<EventOnMonsterVFX>(a...); }
    auto* OnStatusEvent(const auto&... a) const { return Raise<EventOnStatusEvent>(a...); }
    // The analytics events are types of their own, and raising the plain event does not raise
    // them. Code that wants both must call both, as RaiseStageChange does for stages.
    auto* AnalyticsOnStatusEvent(const auto&... a) const { return Raise<EventAnalyticsOnStatusEvent>(a...); }
    auto* OnMonsterFaint(const auto&... a) const { return Raise<EventOnMonsterFaint>(a...); }
    auto* AnalyticsOnMonsterFaint(const auto&... a) const { return Raise<EventAnalyticsOnMonsterFaint>(a...); }
    auto* OnMonsterAttack(const auto&... a) const { return Raise<EventOnMonsterAttack>(a...); }
    auto* OnAttackMiss(const auto&... a) const { return Raise<EventOnAttackMiss>(a...); }
    auto* OnAttackHit(const auto&... a) const { return Raise<EventOnAttackHit>(a...); }
    auto* AnalyticsOnAttackHit(const auto&... a) const { return Raise<EventAnalyticsOnAttackHit>(a...); }
    auto* OnHeal(const auto&... a) const { return Raise<EventOnHeal>(a...); }
    auto* AnalyticsOnHeal(const auto&... a) const { return Raise<EventAnalyticsOnHeal>(a...); }
    auto* OnRecoverSP(const auto&... a) const { return Raise<EventOnRecoverSP>(a...); }
    auto* OnRemoveSP(const auto&... a) const { return Raise<EventOnRemoveSP>(a...); }
    auto* OnBoost(const auto&... a) const { return Raise<EventOnBoost>(a...); }
    auto* OnBoostAddFinish(const auto&... a) const { return Raise<EventOnBoostAddFinish>(a...); }
    auto* OnBoostsRemoved(const auto&... a) const { return Raise<EventOnBoostsRemoved>(a...); }
    auto* OnDamagePrevented(const auto&... a) const { return Raise<EventOnDamagePrevented>(a...); }
    auto* OnDealDamage(const auto&... a) const { return Raise<EventOnDealDamage>(a...); }
    auto* AnalyticsOnDealDamage(const auto&... a) const { return Raise<EventAnalyticsOnDealDamage>(a...); }
    auto* OnUseAttackPrevented(const auto&... a) const { return Raise<EventOnUseAttackPrevented>(a...); }
    auto* OnPreventFaint(const auto&... a) const { return Raise<EventOnPreventFaint>(a...); }
    auto* OnGameEnd(const auto&... a) const { return Raise<EventOnGameEnd>(a...); }
    auto* OnRequestCalculateChecksum(const auto&... a) const { return Raise<EventOnRequestCalculateChecksum>(a...); }
    auto* AnalyticsOnGameEnd(const auto&... a) const { return Raise<EventAnalyticsOnGameEnd>(a...); }
    auto* OnFinishUseSkill(const auto&... a) const { return Raise<EventOnFinishUseSkill>(a...); }
    auto* OnSkillEvent(const auto&... a) const { return Raise<EventOnSkillEvent>(a...); }
    auto* AnalyticsOnSkillEvent(const auto&... a) const { return Raise<EventAnalyticsOnSkillEvent>(a...); }
    auto* OnStageChange(const auto&... a) const { return Raise<EventOnStageChange>(a...); }
    auto* AnalyticsOnStageChange(const auto&... a) const { return Raise<EventAnalyticsOnStageChange>(a...); }
    auto* OnShowText(const auto&... a) const { return Raise<EventOnShowText>(a...); }
    auto* OnShowBattleStepSource(const auto&... a) const { return Raise<EventOnShowBattleStepSource>(a...); }
    auto* OnHideBattleStepSource(const auto&... a) const { return Raise<EventOnHideBattleStepSource>(a...); }
    auto* OnModifySkillsCooldown(const auto&... a) const { return Raise<EventOnModifySkillsCooldown>(a...); }
    auto* OnDisableAccessory(const auto&... a) const { return Raise<EventOnDisableAccessory>(a...); }
    auto* OnTurnEnd(const auto&... a) const { return Raise<EventOnTurnEnd>(a...); }
    auto* OnSpawnTimeline(const auto&... a) const { return Raise<EventOnSpawnTimeline>(a...); }
    auto* OnDestroyTimeline(const auto&... a) const { return Raise<EventOnDestroyTimeline>(a...); }
};

// The frame of a battle.
class SimFrame final : public Frame {
public:
    // The base is built first. Events then stores just the reference to this frame and reads
    // nothing through it yet.
    explicit SimFrame(BattleContext& context) : Frame(context), Events{*this} {}

    // The cast is unchecked. It holds because the constructor takes a BattleContext and hands that
    // same object to the base.
    BattleContext& Context() const { return static_cast<BattleContext&>(Frame::Context()); }
    // Comes from the context rather than from the frame's own state, and is handed out read-only.
    const RuntimeConfig& Config() const { return Context().Config; }

    // Its raisers are const methods, so they can be called although the member itself is const.
    const EventRaisers Events;

    // --- Signals: each calls the enabled systems that implement it ---
    void SignalOnEndOfTurn(EntityRef stepRef);
    void SignalOnTimelineEvent(EntityRef timelineRef, const FixedString64& eventName);
    void SignalOnTimelineAnimationEvent(EntityRef timelineRef, EntityRef targetRef,
                                        const SkeletonAnimationInfo& animation, const FixedString64& fallbackName,
                                        const SkeletonAnimationEndInfo& animationOnEnd);
    void SignalOnSkeletonAnimationEvent(EntityRef entityRef, const FixedString64& eventName);

    // --- Assets ---
    // Null and silent when there is no such asset, or when it is of another class. The class must be complete.
    template <class T, uint32_t Seed>
    T* FindAsset(AssetRef<T, Seed> reference) const {
        // Just the id goes into the lookup; Seed is part of the reference's type and is dropped
        // here.
        return Frame::FindAsset<T>(reference.Id);
    }
    template <class T>
    T* FindAssetByPath(std::string_view path) const {
        // The lookup by path yields a general asset, so the class is checked by the cast.
        // Declaring these two names hides those of the base, and the using lines below bring the
        // base versions back as overloads.
        return AssetCast<T>(Frame::FindAssetByPath(path));
    }
    using Frame::FindAsset;
    using Frame::FindAssetByPath;

    // --- The configuration of this battle; null while it is missing ---
    const AbilitiesData* Abilities() const;
    // These getters search anew on each call, so a caller that needs several values should keep
    // the pointer in a local and check it once.
    const AbilityTargetsData* AbilityTargets() const;
    // A missing configuration shows up as default values instead of null.
    const BattleConfigurationData* BattleConfiguration() const;  // never null
    const BoostConfigurationData* BoostConfiguration() const;
    const ConditionalsData* Conditionals() const;
    const DamageConfigurationData* DamageConfiguration() const;
    const ElementalAffinitiesData* ElementalAffinities() const;
    const SkillTargetsData* SkillTargets() const;
};

// A system of the battle.
class SimSystem : public System {
public:
    // The cast picks the overload for SimFrame; without it the call would choose this method again
    // and recurse without end. It requires that the system is run with a SimFrame. Being final, it
    // can't be overridden by a battle system, which implements the other Update.
    void Update(Frame& frame) final { Update(static_cast<SimFrame&>(frame)); }
    // An override of this hides the Frame version by name in the derived class, but calls through
    // the base System still arrive here.
    virtual void Update(SimFrame& f) = 0;
};

}  // namespace Ostrels

#pragma once
#include "simulation/data/DataAssets.h"
#include "simulation/rules/abilities/Ability.h"

// The assets that bring abilities into the battle.
namespace Ostrels {

struct DamageResult {
    int Damage = 0;
    AttackEffectiveness Effectiveness = AttackEffectiveness::Normal;
    bool IsCritical = false;
};

// TItem: a data class with abilities.
template <class TItem>
class BaseAbilitiesContainerAsset : public DataAsset<TItem>, public AbilitiesContainer {
public:
    const AbilitiesContainer* Abilities() const final { return this; }

protected:
    void CustomSetMetadata(const TItem& item) override { SetSlots(item.Abilities()); }
};

class SkillAsset final : public BaseAbilitiesContainerAsset<SkillData> {
public:
    std::string_view GetAssetPrefix() const override { return "skill_"; }

    const std::string& Element() const { return GetValue().Element; }
    SkillCategory Category() const { return GetValue().Category; }
    SkillTarget Target() const { return GetValue().Target; }
    const std::string& TargetId() const { return GetValue().TargetId; }
    int CooldownTurns() const { return GetValue().Cooldown; }
    const std::string& Tier() const { return GetValue().Rarity; }

    // --- The numbers of one creature's skill, after the passive abilities that the filter lets take part. With
    // readOnly the question doesn't count as a use of them. ---
    int GetBasePower(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const;
    int GetSPCost(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const;
    int GetPriority(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const;
    int GetCriticalChance(SimFrame& f, const SkillInstance& skill, bool readOnly, AbilityFilter filter) const;
    uint8_t GetNumberOfHits(SimFrame& f) const;  // at least 1
    // By how many percent the attack exceeds the defense.
    int GetCombatModifier(SimFrame& f, const SkillInstance& skill, EntityRef sourceMonsterRef,
                          EntityRef targetMonsterRef, bool readOnly, AbilityFilter filter) const;

    // --- Using it ---
    void Use(SkillInstance& skill) const;  // starts the cooldown
    void OnEndOfTurn(SimFrame& f, SkillInstance& skill) const;
    // Of one hit on one creature; none unless the skill is made for damage.
    DamageResult GetDamage(SimFrame& f, const SkillInstance& skill, EntityRef sourceMonsterRef,
                           EntityRef targetMonsterRef, bool isCriticalHit, bool readOnly, AbilityFilter filter) const;
    // Deals it. The result tells the damage as computed, though an ability may have kept the creature at 1 HP.
    DamageResult OnDealDamage(SimFrame& f, EntityRef stepRef, EntityRef sourceMonsterRef, EntityRef targetMonsterRef,
                              const SkillInstance& skill, uint8_t numberOfHits) const;
    // Whether some ability of the skill is good for whoever it targets.
    bool HasPositiveTargetAbility(SimFrame& f) const;
};

class AccessoryAsset final : public BaseAbilitiesContainerAsset<AccessoryData> {
public:
    std::string_view GetAssetPrefix() const override { return "accessory_"; }
    std::span<const AbilityPassiveTrigger> OwnPassiveTriggers() const override;
    int Answer(SimFrame& f, const PassiveQuestion& question) const override;  // the bonus that the wearer gets
};

class TraitAsset final : public BaseAbilitiesContainerAsset<TraitData> {
public:
    std::string_view GetAssetPrefix() const override { return "trait_"; }
};

class TamerSkillAsset final : public BaseAbilitiesContainerAsset<TamerSkillData> {
public:
    std::string_view GetAssetPrefix() const override { return "tamerSkill_"; }
};

class StageAsset final : public BaseAbilitiesContainerAsset<StageData> {
public:
    std::string_view GetAssetPrefix() const override { return "stage_"; }
    StageCategory GetCategory() const { return GetValue().Category; }
    std::span<const AbilityTrigger> OwnTriggers() const override;
    void ApplyAbility(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                      const TriggerEvent& event) const override;  // counts the turns
};

// Turns boost levels into changes of a stat. All boosts share one.
class BoostAsset final : public BaseDataAsset, public AbilitiesContainer {
public:
    static constexpr std::string_view DefaultPath = "boosts_default";  // of the one that all boosts share

    const std::string& Id() const override { return Path; }
    std::string_view GetAssetPrefix() const override { return "boost_"; }
    const AbilitiesContainer* Abilities() const override { return this; }
    std::span<const AbilityPassiveTrigger> OwnPassiveTriggers() const override;
    int Answer(SimFrame& f, const PassiveQuestion& question) const override;
};

// --- Statuses
// ----------------------------------------------------------------------------------------------------------

// What a status does, whichever of the two kinds it is.
class IStatusDefinition : public AbilitiesContainer {
public:
    const std::string& Id() const { return GetAsset()->Id(); }
    virtual const BaseDataAsset* GetAsset() const = 0;
    virtual const StatusData& GetStatusData() const = 0;
    const StatusDataReference& GetReference() const { return GetStatusData().Reference; }
    StatusCategory GetCategory() const { return GetStatusData().GetCategory(); }

    virtual bool HasDuration() const = 0;
    // The live record. It holds until the creature's statuses change again.
    virtual StatusInstance* AddStatus(SimFrame& f, EntityRef entity, const BattleStepSourceData& source,
                                      uint8_t turnDuration) const = 0;
    // The removed record; without an asset when there was none. An id of 0 names the first status of this kind.
    virtual StatusInstance RemoveStatus(SimFrame& f, EntityRef entity, uint8_t id) const = 0;

    std::span<const AbilityTrigger> OwnTriggers() const final;
    void ApplyAbility(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                      const TriggerEvent& event) const final;
    void OnAbilityUsed(SimFrame& f, EntityRef stepRef, const BattleStepSourceData& container,
                       int abilityIndex) const final;

private:
    void OnEndOfTurn(SimFrame& f, EntityRef stepRef, const StatusInstance& status) const;
    void Counter(SimFrame& f, EntityRef stepRef, const StatusInstance& status, const TriggerEvent& event) const;
};

template <class TItem>
class BaseStatusAsset : public DataAsset<TItem>, public IStatusDefinition {
public:
    using DataAsset<TItem>::Id;
    std::string_view GetAssetPrefix() const final { return "status_"; }
    const AbilitiesContainer* Abilities() const final { return this; }
    const BaseDataAsset* GetAsset() const final { return this; }
    const StatusData& GetStatusData() const final { return this->GetValue(); }

protected:
    void CustomSetMetadata(const TItem& item) final { SetSlots(item.Abilities()); }
};

// A creature has one condition at most. It lasts, also when the creature leaves the field.
class ConditionAsset final : public BaseStatusAsset<Condition> {
public:
    bool HasDuration() const override { return false; }
    StatusInstance* AddStatus(SimFrame& f, EntityRef entity, const BattleStepSourceData& source,
                              uint8_t turnDuration) const override;
    StatusInstance RemoveStatus(SimFrame& f, EntityRef entity, uint8_t id) const override;
};

// Lasts some turns at most.
class VolatileAsset final : public BaseStatusAsset<Volatile> {
public:
    bool HasDuration() const override { return true; }
    StatusInstance* AddStatus(SimFrame& f, EntityRef entity, const BattleStepSourceData& source,
                              uint8_t turnDuration) const override;
    StatusInstance RemoveStatus(SimFrame& f, EntityRef entity, uint8_t id) const override;
};

}  // namespace Ostrels

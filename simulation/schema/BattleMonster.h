#pragma once
#include "simulation/schema/BattleStepSourceData.h"
#include "simulation/schema/Marker.h"

// A creature of the battle: its own record, and what it carries on the same entity.
namespace Ostrels {

struct Stat {
    uint16_t InternalMaxValue = 0;
    uint16_t InternalValue = 0;

    Stat() = default;
    explicit Stat(uint16_t initialValue) : InternalMaxValue(initialValue), InternalValue(initialValue) {}

    static constexpr uint32_t HashSeed = 347;
    static constexpr auto Fields = std::tuple{
        Field{"InternalMaxValue", &Stat::InternalMaxValue},
        Field{"InternalValue", &Stat::InternalValue},
    };
};

// Queries with readOnly false count the passive abilities that they consult as used.
struct BattleMonster {
    uint8_t BenchIndex = 0;  // in the player's bench order
    uint8_t Index = 0;       // in the player's set-up list; inputs name creatures by it
    uint8_t Level = 0;
    uint16_t Attack = 0;  // the base values; BattleMonsterCache has the current ones
    uint16_t Defense = 0;
    uint16_t Speed = 0;
    Bool32 Visible;
    ListPtr<BaseDataAssetRef> Elements;  // the primary one first
    ListPtr<SkillInstance> Skills;       // by skill slot
    Stat CurrentSP;
    Stat HP;
    Stat SP;
    SimKit::EntityRef BattlePlayerRef;
    SimKit::EntityRef BattleTeamRef;
    SimKit::EntityRef EntityRef;
    FixedString64 Key;  // data id
    FixedString64 Skin;

    bool Faint() const { return HP.InternalValue == 0 || HP.InternalMaxValue == 0; }
    int GetHP(SimFrame& frame) const;
    int GetSP(SimFrame& frame) const;
    int GetAttack(SimFrame& frame) const;
    int GetDefense(SimFrame& frame) const;
    int GetSpeed(SimFrame& frame) const;
    int GetMaxHP(SimFrame& frame) const;
    int GetMaxSP(SimFrame& frame) const;
    int GetMaxHP(SimFrame& frame, uint16_t percent) const;
    int GetMaxSP(SimFrame& frame, int percent) const;
    int GetStatsFiltered(SimFrame& frame, StatType statType, bool readOnly, AbilityFilter filter) const;
    int GetSpLimit(SimFrame& frame) const;  // of the current turn
    int GetBoost(SimFrame& frame, StatType boostType) const;

    bool IsImmuneToStatus(SimFrame& frame, const StatusInstance& status, bool readOnly, AbilityFilter filter) const;
    ElementAsset* GetPrimaryElement(SimFrame& frame) const;
    ElementAsset* GetSecondaryElement(SimFrame& frame) const;
    bool HasElement(SimFrame& frame, std::string_view elementType) const;

    bool CanSwitch(SimFrame& frame, bool readOnly) const;
    // What forbids the skill is told in sourceData.
    bool CanUseSkill(SimFrame& frame, int slot, bool readOnly, BattleStepSourceData& sourceData) const;
    bool CanUseAnySkill(SimFrame& frame, bool readOnly) const;
    bool AnyActionQueued(SimFrame& frame) const;
    bool TryGetSkillSlot(SimFrame& frame, std::string_view id, uint8_t& slotId) const;  // 255 when there is none
    bool TryGetSkill(SimFrame& frame, int slot, SkillAsset*& skill) const;
    bool TryGetSkillInstance(SimFrame& frame, int slot, SkillInstance& skill) const;
    bool TryGetSkillInstance(SimFrame& frame, std::string_view skillId, SkillInstance& skill) const;
    bool TryGetSkillInstancePtr(SimFrame& frame, int slot, SkillInstance*& skill) const;

    bool IsAlly(SimFrame& frame, SimKit::EntityRef target) const;  // of the same team, not itself
    bool IsOnSameTeam(SimFrame& frame, SimKit::EntityRef target) const;
    bool IsEnemy(SimFrame& frame, SimKit::EntityRef target) const;
    PlayerRef GetSimPlayer(SimFrame& frame) const;

    void ModifyHealth(SimFrame& frame, int amount, const BattleStepSourceData& sourceData, bool sendEvent);
    void Defeat(SimFrame& frame);
    void ModifySP(SimFrame& frame, int amount);
    void RecoverFullMana(SimFrame& frame);
    void Free(SimFrame& frame);  // the uses of its skills

    static constexpr uint32_t HashSeed = 487;
    static constexpr auto Fields = std::tuple{
        Field{"BenchIndex", &BattleMonster::BenchIndex},
        Field{"Index", &BattleMonster::Index},
        Field{"Level", &BattleMonster::Level},
        Field{"Attack", &BattleMonster::Attack},
        Field{"Defense", &BattleMonster::Defense},
        Field{"Speed", &BattleMonster::Speed},
        Field{"Visible", &BattleMonster::Visible},
        Field{"ElementsPtr", &BattleMonster::Elements, OnAdd},
        Field{"SkillsPtr", &BattleMonster::Skills, OnAdd},
        Field{"CurrentSP", &BattleMonster::CurrentSP},
        Field{"HP", &BattleMonster::HP},
        Field{"SP", &BattleMonster::SP},
        Field{"BattlePlayerRef", &BattleMonster::BattlePlayerRef},
        Field{"BattleTeamRef", &BattleMonster::BattleTeamRef},
        Field{"EntityRef", &BattleMonster::EntityRef},
        Field{"Key", &BattleMonster::Key},
        Field{"Skin", &BattleMonster::Skin},
    };
};

// A creature's statistics after all passive modifiers.
struct BattleMonsterCache {
    uint16_t AttackCurrent = 0;
    uint16_t DefenseCurrent = 0;
    uint16_t HpMax = 0;
    uint16_t SpCurrent = 0;  // the most SP that this turn allows
    uint16_t SpMax = 0;
    uint16_t SpeedCurrent = 0;
    uint16_t HpSeen = 0;  // the creature's HP and SP when this was made
    uint16_t SpSeen = 0;
    Bool32 FirstTimeCalculated;
    ListPtr<BaseDataAssetRef> Elements;

    bool HasElement(SimFrame& frame, std::string_view element) const;

    static constexpr uint32_t HashSeed = 491;
    static constexpr auto Fields = std::tuple{
        Field{"AttackCurrent", &BattleMonsterCache::AttackCurrent},
        Field{"DefenseCurrent", &BattleMonsterCache::DefenseCurrent},
        Field{"HpMax", &BattleMonsterCache::HpMax},
        Field{"SpCurrent", &BattleMonsterCache::SpCurrent},
        Field{"SpMax", &BattleMonsterCache::SpMax},
        Field{"SpeedCurrent", &BattleMonsterCache::SpeedCurrent},
        Field{"HpSeen", &BattleMonsterCache::HpSeen},
        Field{"SpSeen", &BattleMonsterCache::SpSeen},
        Field{"FirstTimeCalculated", &BattleMonsterCache::FirstTimeCalculated},
        Field{"ElementsPtr", &BattleMonsterCache::Elements, OnAdd},
    };
};

// A skill use as one creature saw it.
struct MonsterSkillInfo {
    uint16_t Damage = 0;
    uint16_t HealthBefore = 0;
    uint16_t SpiritBefore = 0;
    AttackEffectiveness Effectiveness = AttackEffectiveness::Normal;
    Bool32 Critical;
    SkillCategory Category = SkillCategory::None;

    static constexpr uint32_t HashSeed = 313;
    static constexpr auto Fields = std::tuple{
        Field{"Damage", &MonsterSkillInfo::Damage},
        Field{"HealthBefore", &MonsterSkillInfo::HealthBefore},
        Field{"SpiritBefore", &MonsterSkillInfo::SpiritBefore},
        Field{"Effectiveness", &MonsterSkillInfo::Effectiveness},
        Field{"Critical", &MonsterSkillInfo::Critical},
        Field{"Category", &MonsterSkillInfo::Category},
    };
};

struct BattleMonsterHistory {
    MonsterSkillInfo LastSkillCaused;
    MonsterSkillInfo LastSkillTaken;

    static constexpr uint32_t HashSeed = 499;
    static constexpr auto Fields = std::tuple{
        Field{"LastSkillCaused", &BattleMonsterHistory::LastSkillCaused},
        Field{"LastSkillTaken", &BattleMonsterHistory::LastSkillTaken},
    };
};

// The creature stands in a battle slot.
struct OnBattle {
    uint8_t SlotId = 0;

    static constexpr uint32_t HashSeed = 857;
    static constexpr auto Fields = std::tuple{Field{"SlotId", &OnBattle::SlotId}};
};

using AttackTaken = Marker<467>;  // hit by a skill in this turn
using CantAttackThisTurn = Marker<821>;

struct Accessories {
    ListPtr<AccessoryInstance> List;

    bool TryGetAccessoryInstance(SimFrame& frame, uint8_t id, AccessoryInstance*& accessory) const;
    void AddAccessory(SimFrame& frame, AccessoryInstance instance);  // gives it its id
    bool RemoveAccessory(SimFrame& frame, uint8_t id);
    bool HasAccessory(SimFrame& frame) const;
    bool HasAnyEnabledAccessory(SimFrame& frame) const;
    bool DisableAccessory(SimFrame& frame, uint8_t id, AccessoryInstance*& accessory);
    void Free(SimFrame& frame);

    static constexpr uint32_t HashSeed = 457;
    static constexpr auto Fields = std::tuple{Field{"ListPtr", &Accessories::List}};
};

struct Boost {
    ListPtr<BoostInstance> List;                   // in the order applied
    ListPtr<BattleStepSourceData> ListSourceData;  // the cause of each, at the same index
    EntityRef OwnerRef;

    // Adds what fits into the configured range; false when that is nothing.
    bool AddBoost(SimFrame& frame, const BattleStepSourceData& source, StatType statType, int amount,
                  int& appliedAmount, BoostInstance& newInstance);
    bool RemoveBoost(SimFrame& frame, uint8_t id);
    void RemoveAllBoosts(SimFrame& frame);
    int GetTotalBoost(SimFrame& frame, StatType statType) const;
    bool HasAnyBoost(SimFrame& frame) const;
    void Reset(SimFrame& frame);

    static constexpr uint32_t HashSeed = 809;
    static constexpr auto Fields = std::tuple{
        Field{"ListPtr", &Boost::List, OnAdd},
        Field{"ListSourceDataPtr", &Boost::ListSourceData, OnAdd},
        Field{"OwnerRef", &Boost::OwnerRef},
    };
};

struct ConditionStatus {
    StatusInstance Status;

    void Free(SimFrame& frame);

    static constexpr uint32_t HashSeed = 823;
    static constexpr auto Fields = std::tuple{Field{"Status", &ConditionStatus::Status}};
};

struct VolatileStatuses {
    ListPtr<StatusInstance> Statuses;

    void RemoveAllStatus(SimFrame& frame);

    static constexpr uint32_t HashSeed = 941;
    static constexpr auto Fields = std::tuple{Field{"StatusesPtr", &VolatileStatuses::Statuses, OnAdd}};
};

struct Trait {
    TraitInstance Data;

    TraitAsset* GetDefinition(SimFrame& frame) const;
    BattleStepSourceData GetSourceData() const;

    static constexpr uint32_t HashSeed = 937;
    static constexpr auto Fields = std::tuple{Field{"Data", &Trait::Data}};
};

}  // namespace Ostrels

#pragma once
#include <utility>

#include "simulation/data/AbilityData.h"

// What battles are fought with: creatures, skills, elements, tamers, accessories, statuses.
namespace Ostrels {

class GameData;

class MonsterData final : public GameDataFragmentItem {
public:
    uint16_t Hp = 0;
    uint16_t Sp = 0;
    uint16_t Attack = 0;
    uint16_t Defense = 0;
    uint16_t Speed = 0;
    uint16_t Number = 0;                // in the catalogue
    std::vector<std::string> Elements;  // primary first
    bool IsEnabled = false;             // unlike Enabled, false when the key is missing; shown only when both are true

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class MonstersData final : public GameDataFragment<MonsterData> {
    std::string_view GetFragmentName() const override { return "Monsters"; }
};

// What the creature of the same id can learn: skills, and elements of which it can learn every skill.
class MonsterLearnSetData final : public GameDataFragmentItem {
public:
    std::vector<std::string> Skills;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class MonstersLearnSetData final : public GameDataFragment<MonsterLearnSetData> {
public:
    bool MonsterCanLearnSkill(std::string_view monsterId, std::string_view skillId, const GameData& gameData) const;

private:
    std::string_view GetFragmentName() const override { return "MonstersLearnSet"; }
};

class OstrelLockedData final : public GameDataFragmentItem {
public:
    bool Locked = false;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class OstrelsLockedData final : public GameDataFragment<OstrelLockedData> {
    std::string_view GetFragmentName() const override { return "OstrelsLocked"; }
};

class SkillData final : public GameDataFragmentItem, public IAbilitiesContainer {
public:
    std::string Element;
    SkillCategory Category = SkillCategory::None;
    std::string Rarity;
    uint8_t MaxNumberOfHits = 0;
    uint8_t MinNumberOfHits = 0;
    SkillTarget Target = SkillTarget::None;
    std::string TargetId;  // the same word: the id of an item of SkillTargetsData
    uint8_t Critical = 0;  // chance in percent
    uint16_t BasePower = 0;
    uint16_t SpCost = 0;
    uint8_t Cooldown = 0;  // turns
    int16_t Priority = 0;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class SkillsData final : public GameDataFragment<SkillData> {
    std::string_view GetFragmentName() const override { return "Skills"; }
};

class SkillTargetData final : public GameDataFragmentItem {
public:
    SkillTarget Target = SkillTarget::None;  // the id as a word
    std::string NumberOfTarget;              // "single": others may step in between
    std::string Team;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class SkillTargetsData final : public GameDataFragment<SkillTargetData> {
    std::string_view GetFragmentName() const override { return "SkillTargets"; }
};

class ElementData final : public GameDataFragmentItem {
public:
    std::vector<std::string> StatusImmunities;
    bool IsImmuneToStatus(std::string_view statusId) const;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ElementsData final : public GameDataFragment<ElementData> {
    std::string_view GetFragmentName() const override { return "Elements"; }
};

// How the element of the same id does when it attacks others.
class ElementalAffinityData final : public GameDataFragmentItem {
public:
    std::vector<std::pair<std::string, AttackEffectiveness>> Affinities;
    // Normal for an element that is not listed.
    AttackEffectiveness GetAffinity(std::string_view defendingElement) const;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class ElementalAffinitiesData final : public GameDataFragment<ElementalAffinityData> {
    std::string_view GetFragmentName() const override { return "ElementalAffinities"; }
};

class AccessoryData final : public GameDataFragmentItem, public IAbilitiesContainer {
public:
    std::string Rarity;
    int32_t AttackStat = 0;
    int32_t DefenseStat = 0;
    int32_t SpeedStat = 0;
    int32_t HpStat = 0;
    int32_t SpStat = 0;
    // What the accessory adds to that stat of its wearer.
    int32_t GetStat(StatType stat) const;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class AccessoriesData final : public GameDataFragment<AccessoryData> {
    std::string_view GetFragmentName() const override { return "Accessories"; }
};

class TraitData final : public GameDataFragmentItem, public IAbilitiesContainer {
    void ItemDeserialize(const Common::JsonNode& data) override { ReadAbilities(data); }
};
class TraitsData final : public GameDataFragment<TraitData> {
    std::string_view GetFragmentName() const override { return "Traits"; }
};

class TamerData final : public GameDataFragmentItem {
public:
    std::string Rarity;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class TamersData final : public GameDataFragment<TamerData> {
    std::string_view GetFragmentName() const override { return "Tamers"; }
};

class TamerSkillData final : public GameDataFragmentItem, public IAbilitiesContainer {
public:
    std::string Rarity;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class TamerSkillsData final : public GameDataFragment<TamerSkillData> {
    std::string_view GetFragmentName() const override { return "TamerSkills"; }
};

class EmoteData final : public GameDataFragmentItem {
    void ItemDeserialize(const Common::JsonNode&) override {}
};
class EmotesData final : public GameDataFragment<EmoteData> {
    std::string_view GetFragmentName() const override { return "Emotes"; }
};

class StatusData : public GameDataFragmentItem, public IAbilitiesContainer {
public:
    std::string CounterElement;       // a skill of this element takes the status off the creature that it hits
    std::string StatusType;           // the name of the class
    int32_t ConsumeOnUseAbility = 0;  // number, from 1, of the ability whose use ends the status; 0 = none
    StatusDataReference Reference;
    virtual StatusCategory GetCategory() const = 0;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
// A creature has at most one condition, and two volatile ones, which it loses when it leaves the field.
class Condition final : public StatusData {
public:
    StatusCategory GetCategory() const override { return StatusCategory::Condition; }
};
class Volatile final : public StatusData {
public:
    StatusCategory GetCategory() const override { return StatusCategory::Volatile; }
};
class StatusesData final : public GameDataFragment<StatusData> {
    std::string_view GetFragmentName() const override { return "Status"; }
};

}  // namespace Ostrels

#pragma once
#include "simulation/data/AbilityData.h"
#include "simulation/data/Range.h"
#include "simulation/kit/Random.h"

// What governs a battle: its timers, damage and boost tables, stages, scenes, and the opponents of practice battles.
namespace Ostrels {

// The id is a match type.
class BattleConfigurationData final : public GameDataFragmentItem {
public:
    int32_t TurnDuration = 0;             // seconds
    int32_t TurnMinDuration = 0;          // seconds
    int32_t TurnSpRecovery = 0;           // SP that each turn gives back
    int32_t SelectSwitchDuration = 0;     // seconds
    int32_t SelectSwitchMinDuration = 0;  // seconds
    int32_t StageTurnDuration = 0;        // turns that a drawn stage lasts
    std::string DamageConfig;             // id in DamageConfigurationsData
    std::string BoostConfig;              // id in BoostConfigurationsData
    int32_t AggressiveStages = 0;         // how many stages of each category a match draws
    int32_t ChaoticStages = 0;
    int32_t DefensiveStages = 0;
    std::string EndBattleStage;  // id of the stage that comes last and stays

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class BattleConfigurationsData final : public GameDataFragment<BattleConfigurationData> {
    std::string_view GetFragmentName() const override { return "BattleConfigurations"; }
};

// Percentages. The ranges bound what each kind of source may add to a hit, as percentages of its damage.
class DamageConfigurationData final : public GameDataFragmentItem {
public:
    int32_t BaseDamage = 0;
    int32_t ElementalModifierNeutral = 0;
    int32_t ElementalModifierSuperEffective = 0;
    int32_t ElementalModifierNotVeryEffective = 0;
    int32_t ElementalModifierSuperNeutral = 0;
    int32_t ElementalModifierNeutralNotVery = 0;
    int32_t ElementalModifierSuperNotVery = 0;
    int32_t StabModifier = 0;
    int32_t CriticalModifier = 0;
    Range StageModifier;
    Range TraitModifier;
    Range AccessoryModifier;
    Range CombatModifier;
    Range StatusModifier;
    Range GlobalModifier;
    Range TamerSkillModifier;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class DamageConfigurationsData final : public GameDataFragment<DamageConfigurationData> {
    std::string_view GetFragmentName() const override { return "DamageConfigurations"; }
};

class BoostConfigurationData final : public GameDataFragmentItem {
public:
    Range BoostRange;
    // What a total boost of 1, 2, ... (-1, -2, ...) adds to the stat, in percent.
    std::vector<int32_t> PositiveLevels;
    std::vector<int32_t> NegativeLevels;
    // 0 for a boost without an entry.
    int32_t GetLevel(int32_t boost) const;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class BoostConfigurationsData final : public GameDataFragment<BoostConfigurationData> {
    std::string_view GetFragmentName() const override { return "BoostConfigurations"; }
};

class QueueConfigurationData final : public GameDataFragmentItem {
public:
    int32_t MaxSpectators = 0;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class QueueConfigurationsData final : public GameDataFragment<QueueConfigurationData> {
    std::string_view GetFragmentName() const override { return "QueueConfigurations"; }
};

class StageData final : public GameDataFragmentItem, public IAbilitiesContainer {
public:
    StageCategory Category = StageCategory::None;
    bool UseAtEndOfBattle = false;  // never drawn

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class StagesData final : public GameDataFragment<StageData> {
public:
    struct CategoryAmount {
        StageCategory Category;
        int32_t Amount;
    };
    // Ids of that many different stages of each category, or all when there are fewer, in random order.
    std::vector<std::string> GetRandomStagesList(const std::vector<CategoryAmount>& amounts,
                                                 SimKit::RandomGenerator& random) const;

private:
    std::string_view GetFragmentName() const override { return "Stages"; }
};

class ScenarioData final : public GameDataFragmentItem {
    void ItemDeserialize(const Common::JsonNode&) override {}
};
class ScenariosData final : public GameDataFragment<ScenarioData> {
public:
    // Any scene but "default", which is the answer when there is no other.
    std::string GetRandomScenario(SimKit::RandomGenerator& random) const;

private:
    std::string_view GetFragmentName() const override { return "Scenarios"; }
};

class PracticeBattleBotData final : public GameDataFragmentItem {
public:
    std::string Tamer;
    std::string TamerSkill;
    std::vector<std::string> Presets;  // ids in PracticeBattleBotsPresetsData

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class PracticeBattleBotsData final : public GameDataFragment<PracticeBattleBotData> {
    std::string_view GetFragmentName() const override { return "PracticeBattleBots"; }
};

class PracticeBattleBotsPresetData final : public GameDataFragmentItem {
public:
    std::string Monster;
    std::vector<std::string> Accessories;
    std::vector<std::string> Skills;
    std::string Skin;

private:
    void ItemDeserialize(const Common::JsonNode& data) override;
};
class PracticeBattleBotsPresetsData final : public GameDataFragment<PracticeBattleBotsPresetData> {
    std::string_view GetFragmentName() const override { return "PracticeBattleBotsPresets"; }
};

}  // namespace Ostrels

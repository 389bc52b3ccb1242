/*
 * Reads the battle rules, stages, scenarios and practice bots from the game data, and draws random
 * stages and scenarios from them. Each ItemDeserialize runs after the base class has read the id
 * and the enabled flag. Keys read with LogError are expected in the document, those with None are
 * optional; either way reading goes on and the field gets its empty value. The draws take the
 * caller's generator and change nothing in the data, but the number and order of their calls
 * decide what the generator yields next.
 */
#include "simulation/data/RulesData.h"

#include "simulation/data/ListUtils.h"

namespace Ostrels {

using Common::JsonNode;
using Policy = JSONFieldNotFound;

void BattleConfigurationData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, TurnDuration, "turnDuration", Policy::LogError);
    JSONUtils::GetField(data, TurnMinDuration, "turnMinDuration", Policy::LogError);
    JSONUtils::GetField(data, TurnSpRecovery, "turnSpRecovery", Policy::LogError);
    JSONUtils::GetField(data, SelectSwitchDuration, "selectSwitchDuration", Policy::LogError);
    JSONUtils::GetField(data, SelectSwitchMinDuration, "selectSwitchMinDuration", Policy::LogError);
    JSONUtils::GetField(data, StageTurnDuration, "stageTurnDuration", Policy::LogError);
    JSONUtils::GetField(data, DamageConfig, "damageConfig", Policy::LogError);
    JSONUtils::GetField(data, BoostConfig, "boostConfig", Policy::LogError);
    JSONUtils::GetField(data, AggressiveStages, "stageAggressive", Policy::LogError);
    JSONUtils::GetField(data, ChaoticStages, "stageChaotic", Policy::LogError);
    JSONUtils::GetField(data, DefensiveStages, "stageDefensive", Policy::LogError);
    JSONUtils::GetField(data, EndBattleStage, "stageEndBattle", Policy::LogError);
}

void DamageConfigurationData::ItemDeserialize(const JsonNode& data) {
    // A missing key is logged and sets the field to 0, replacing any initial value, so a modifier
    // left out of the document does not fall back to a neutral one.
    const auto read = [&](int32_t& field, const char* key) { JSONUtils::GetField(data, field, key, Policy::LogError); };
    read(BaseDamage, "baseDamage");
    read(ElementalModifierNeutral, "elementalModifierNeutral");
    read(ElementalModifierSuperEffective, "elementalModifierSuperEffective");
    read(ElementalModifierNotVeryEffective, "elementalModifierNotVeryEffective");
    read(ElementalModifierSuperNeutral, "elementalModifierSuperNeutral");
    read(ElementalModifierNeutralNotVery, "elementalModifierNeutralNotVery");
    read(ElementalModifierSuperNotVery, "elementalModifierSuperNotVery");
    read(StabModifier, "stabModifier");
    read(CriticalModifier, "criticalModifier");
    // The two ends of a range are separate keys in the document, and each is reported on its own.
    read(StageModifier.Min, "stageModifierMin");
    read(StageModifier.Max, "stageModifierMax");
    read(TraitModifier.Min, "traitModifierMin");
    read(TraitModifier.Max, "traitModifierMax");
    read(AccessoryModifier.Min, "accessoryModifierMin");
    read(AccessoryModifier.Max, "accessoryModifierMax");
    read(CombatModifier.Min, "combatModifierMin");
    read(CombatModifier.Max, "combatModifierMax");
    read(StatusModifier.Min, "statusModifierMin");
    read(StatusModifier.Max, "statusModifierMax");
    read(GlobalModifier.Min, "globalModifierMin");
    read(GlobalModifier.Max, "globalModifierMax");
    read(TamerSkillModifier.Min, "tamerSkillModifierMin");
    read(TamerSkillModifier.Max, "tamerSkillModifierMax");
}

void BoostConfigurationData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, BoostRange.Min, "boostMin", Policy::LogError);
    JSONUtils::GetField(data, BoostRange.Max, "boostMax", Policy::LogError);
    JSONUtils::GetField(data, NegativeLevels, "negativeLevels", Policy::LogError);
    JSONUtils::GetField(data, PositiveLevels, "positiveLevels", Policy::LogError);
}

// The lists start at level 1: a boost of 2 reads PositiveLevels[1] and -3 reads NegativeLevels[2].
// Zero, and a boost beyond the end of its list, give 0 rather than the last level.
int32_t BoostConfigurationData::GetLevel(int32_t boost) const {
    const std::vector<int32_t>& levels = boost < 0 ? NegativeLevels : PositiveLevels;
    // Widened before the sign is turned, because the smallest int32_t has no positive counterpart
    // in 32 bits.
    const int64_t level = boost < 0 ? -int64_t{boost} : boost;
    return level >= 1 && level <= static_cast<int64_t>(levels.size()) ? levels[level - 1] : 0;
}

void QueueConfigurationData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, MaxSpectators, "maxSpectators", Policy::LogError);
}

void StageData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Category, "category", Policy::None);
    ReadAbilities(data);
    // A missing key means false, which leaves the stage open to GetRandomStagesList.
    JSONUtils::GetField(data, UseAtEndOfBattle, "useAtEndOfBattle", Policy::None);
}

// Draws the wanted number of stages for each category, without repeating one within an entry. With
// 3 wanted and 2 candidates the result has just those 2, so callers can't count on the sum of the
// amounts. Candidates are collected anew for each entry, so two entries with the same category may
// draw the same stage.
std::vector<std::string> StagesData::GetRandomStagesList(const std::vector<CategoryAmount>& amounts,
                                                         SimKit::RandomGenerator& random) const {
    std::vector<std::string> drawn;
    for (const CategoryAmount& wanted : amounts) {
        std::vector<std::string> candidates;
        for (const auto& stage : Items())
            if (!stage->UseAtEndOfBattle && stage->Category == wanted.Category) candidates.push_back(stage->Id());
        for (int32_t i = 0; i < wanted.Amount && !candidates.empty(); ++i) {
            const auto pick = candidates.begin() + random.Next(0, static_cast<int>(candidates.size()));
            // The id is moved out first, as erase then removes its slot and makes pick invalid.
            drawn.push_back(std::move(*pick));
            candidates.erase(pick);
        }
    }
    // Until here the stages stand grouped in the order of the amounts; shuffling mixes the
    // categories.
    ListUtils::Shuffle(drawn, random);
    return drawn;
}

// "default" is never part of the draw and is returned only when there is no other scenario; in
// that case the generator is not used.
std::string ScenariosData::GetRandomScenario(SimKit::RandomGenerator& random) const {
    std::vector<std::string> ids;
    for (const auto& scenario : Items())
        if (scenario->Id() != "default") ids.push_back(scenario->Id());
    return ids.empty() ? "default" : ids[random.Next(0, static_cast<int>(ids.size()))];
}

// A bot may go without a tamer skill, so only a missing tamer or preset list is logged.
void PracticeBattleBotData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Tamer, "tamer", Policy::LogError);
    JSONUtils::GetField(data, TamerSkill, "tamerSkill", Policy::None);
    JSONUtils::GetField(data, Presets, "presets", Policy::LogError);
}

// Accessories and skin are optional; a preset without a monster or skills is logged but still kept
// as an item.
void PracticeBattleBotsPresetData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Monster, "monster", Policy::LogError);
    JSONUtils::GetField(data, Accessories, "accessories", Policy::None);
    JSONUtils::GetField(data, Skills, "skills", Policy::LogError);
    JSONUtils::GetField(data, Skin, "skin", Policy::None);
}

}  // namespace Ostrels

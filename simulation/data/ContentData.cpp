#include "simulation/data/ContentData.h"

#include <algorithm>

#include "simulation/data/GameData.h"

namespace Ostrels {

using Common::JsonNode;
using Policy = JSONFieldNotFound;

void MonsterData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Hp, "hp", Policy::LogError);
    JSONUtils::GetField(data, Sp, "sp", Policy::LogError);
    JSONUtils::GetField(data, Attack, "attack", Policy::LogError);
    JSONUtils::GetField(data, Defense, "defense", Policy::LogError);
    JSONUtils::GetField(data, Speed, "speed", Policy::LogError);
    JSONUtils::GetField(data, Number, "number", Policy::LogError);
    JSONUtils::GetField(data, Elements, "elements", Policy::LogError);
    JSONUtils::GetField(data, IsEnabled, "enabled", Policy::LogError);
}

void MonsterLearnSetData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Skills, "skills", Policy::None);
}

bool MonstersLearnSetData::MonsterCanLearnSkill(std::string_view monsterId, std::string_view skillId,
                                                const GameData& gameData) const {
    const SkillsData* skills = gameData.GetDataFragment<SkillsData>();
    const SkillData* skill = skills ? skills->Find(skillId) : nullptr;
    const MonsterLearnSetData* learnSet = Find(monsterId);
    return skill && learnSet && std::ranges::any_of(learnSet->Skills, [&](const std::string& entry) {
               return entry == skill->Element || entry == skillId;
           });
}

void OstrelLockedData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Locked, "locked", Policy::LogError);
}

void SkillData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Element, "element", Policy::LogError);
    JSONUtils::GetField(data, Category, "category", Policy::LogError);
    JSONUtils::GetField(data, Rarity, "rarity", Policy::LogError);
    JSONUtils::GetField(data, MaxNumberOfHits, "numberOfHits", Policy::None);
    MinNumberOfHits = MaxNumberOfHits;
    JSONUtils::GetField(data, Target, "target", Policy::LogError);
    JSONUtils::GetField(data, TargetId, "target", Policy::LogError);
    JSONUtils::GetField(data, Critical, "critical", Policy::None);
    JSONUtils::GetField(data, BasePower, "basePower", Policy::None);
    JSONUtils::GetField(data, SpCost, "spCost", Policy::LogError);
    JSONUtils::GetField(data, Cooldown, "cooldown", Policy::LogError);
    JSONUtils::GetField(data, Priority, "priority", Policy::LogError);
    ReadAbilities<SkillAbilityContainerData>(data);
}

void SkillTargetData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Target, "id", Policy::LogError);
    JSONUtils::GetField(data, NumberOfTarget, "numberOfTargets", Policy::LogError);
    JSONUtils::GetField(data, Team, "team", Policy::LogError);
}

void ElementData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, StatusImmunities, "statusImmunities", Policy::None);
}

bool ElementData::IsImmuneToStatus(std::string_view statusId) const {
    return std::ranges::find(StatusImmunities, statusId) != StatusImmunities.end();
}

void ElementalAffinityData::ItemDeserialize(const JsonNode& data) {
    Affinities.clear();
    for (size_t i = 0; i < data.Count(); ++i) {
        const JsonNode& value = data.Children()[i];
        const std::string_view word = value.IsString() ? std::string_view(value.Text()) : std::string_view();
        Affinities.emplace_back(data.Keys()[i], word == "effective"     ? AttackEffectiveness::SuperEffective
                                                : word == "ineffective" ? AttackEffectiveness::NotVeryEffective
                                                                        : AttackEffectiveness::Normal);
    }
}

AttackEffectiveness ElementalAffinityData::GetAffinity(std::string_view defendingElement) const {
    for (const auto& [element, effectiveness] : Affinities)
        if (element == defendingElement) return effectiveness;
    return AttackEffectiveness::Normal;
}

void AccessoryData::ItemDeserialize(const JsonNode& data) {
    ReadAbilities(data);
    JSONUtils::GetField(data, Rarity, "rarity", Policy::LogError);
    JSONUtils::GetField(data, AttackStat, "attack", Policy::None);
    JSONUtils::GetField(data, DefenseStat, "defense", Policy::None);
    JSONUtils::GetField(data, SpeedStat, "speed", Policy::None);
    JSONUtils::GetField(data, HpStat, "hp", Policy::None);
    JSONUtils::GetField(data, SpStat, "sp", Policy::None);
}

int32_t AccessoryData::GetStat(StatType stat) const {
    switch (stat) {
        case StatType::Attack:
            return AttackStat;
        case StatType::Defense:
            return DefenseStat;
        case StatType::Speed:
            return SpeedStat;
        case StatType::HP:
            return HpStat;
        case StatType::SP:
            return SpStat;
        default:
            return 0;
    }
}

void TamerData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Rarity, "rarity", Policy::LogError);
}

void TamerSkillData::ItemDeserialize(const JsonNode& data) {
    ReadAbilities(data);
    JSONUtils::GetField(data, Rarity, "rarity", Policy::None);
}

void StatusData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, CounterElement, "counterElement", Policy::None);
    JSONUtils::GetField(data, StatusType, "type", Policy::None);
    JSONUtils::GetField(data, ConsumeOnUseAbility, "consumeOnUseAbility", Policy::None);
    ReadAbilities(data);
    Reference = StatusDataReference(Id());
}

}  // namespace Ostrels

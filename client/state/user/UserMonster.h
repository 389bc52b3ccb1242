#pragma once
#include <string>
#include <unordered_map>
#include <vector>

#include "client/api/AnswerRecord.h"
#include "client/state/RecordsById.h"

namespace Ostrels {

class MonsterData;
class SkillData;

/// A skill of a creature, learned or not, or an empty slot of a preset.
class EquipSkill : public AnswerRecord<EquipSkill> {
public:
    std::string Id;   // the learned copy; empty when the creature has not learned it
    std::string Key;  // in SkillsData

    /// Marks an empty slot.
    static const std::shared_ptr<EquipSkill>& DEFAULT();

    bool Learned() const { return !Id.empty(); }
    /// Null for an unknown skill.
    const SkillData* GetData() const;
    std::string GetName() const;

    static constexpr std::tuple Fields{AnswerField{"id", &EquipSkill::Id}, AnswerField{"key", &EquipSkill::Key}};
};
using EquipSkillPtr = std::shared_ptr<EquipSkill>;

/// What the backend answers when a creature has learned a skill.
class UnlockSkill : public AnswerRecord<UnlockSkill> {
public:
    std::string SkillId;
    std::string MonsterKey;
    std::string SkillKey;

    void Deserialize(const JsonNode& json);

    static constexpr std::tuple Fields{AnswerField{"id", &UnlockSkill::SkillId},
                                       AnswerField{"ostrel_key", &UnlockSkill::MonsterKey},
                                       AnswerField{"skill_key", &UnlockSkill::SkillKey}};
};

/// A creature that the player owns.
class UserMonster : public AnswerRecord<UserMonster> {
public:
    std::string MonsterId;  // in MonstersData
    std::vector<std::string> SkillLearnSetKeys;
    std::vector<EquipSkillPtr> Skills;  // learned
    std::vector<std::string> Skins;
    std::unordered_map<std::string, EquipSkillPtr> SkillsByKey;
    std::unordered_map<std::string, EquipSkillPtr> SkillsById;

    // From the definition; 0 or empty for an unknown creature.
    const MonsterData* GetBaseData() const;
    int32_t Hp() const;
    int32_t Sp() const;
    int32_t Attack() const;
    int32_t Defense() const;
    int32_t Speed() const;
    int32_t Number() const;
    std::vector<std::string> Elements() const;
    std::string Name() const;
    std::string Description() const;

    /// In the order of the learn set.
    std::vector<const SkillData*> GetLearnSetSkillsData() const;
    /// False when the answer names no skill.
    bool LearnSkill(const UnlockSkill& unlockSkill);
    /// Null when the creature has not learned it.
    EquipSkillPtr FindSkill(const std::string& id) const;

    /// Throws when the record has no skills or has one twice.
    void Deserialize(const JsonNode& json);

    static constexpr std::tuple Fields{
        AnswerField{"id", &UserMonster::MonsterId}, AnswerField{"learnset", &UserMonster::SkillLearnSetKeys},
        AnswerField{"skills", &UserMonster::Skills}, AnswerField{"skins", &UserMonster::Skins}};
};
using UserMonsterPtr = std::shared_ptr<UserMonster>;

/// All creatures that the player owns.
class UserMonsters {
public:
    const std::vector<UserMonsterPtr>& List() const { return _monsters.List(); }
    bool TryGetMonster(const std::string& monsterKey, UserMonsterPtr& monster) const {
        return _monsters.TryGet(monsterKey, monster);
    }
    /// By the skill's key.
    bool MonsterHasLearnedSkillById(const std::string& monsterKey, const std::string& skillKey) const;
    void TeachMonsterSkill(const std::string& monsterKey, const UnlockSkill& unlockSkill);

    void Deserialize(const JsonNode& list);
    void SetMonstersById(const std::vector<UserMonsterPtr>& monsters);

private:
    RecordsById<UserMonster> _monsters;
};

}  // namespace Ostrels

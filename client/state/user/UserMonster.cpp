#include "client/state/user/UserMonster.h"

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "framework/services/Logger.h"

namespace Ostrels {

const EquipSkillPtr& EquipSkill::DEFAULT() {
    static const auto none = std::make_shared<EquipSkill>();
    return none;
}

const SkillData* EquipSkill::GetData() const {
    return GameDataModule::FindItem<SkillsData>(Key);
}
std::string EquipSkill::GetName() const {
    return GetData() ? LocalizationKeys::GetSkillTranslation(Key) : "";
}

void UnlockSkill::Deserialize(const JsonNode& json) {
    const JsonNode* data = json.Find("data");
    ReadFields(data ? *data : json);
}

namespace {

void IndexSkill(UserMonster& monster, const EquipSkillPtr& skill) {
    const bool isNew = monster.SkillsByKey.try_emplace(skill->Key, skill).second &&
                       monster.SkillsById.try_emplace(skill->Id, skill).second;
    if (!isNew)
        throw std::runtime_error("The creature " + monster.MonsterId + " has the skill " + skill->Key + " twice");
}

}  // namespace

void UserMonster::Deserialize(const JsonNode& json) {
    if (!json.Find("skills")) throw std::runtime_error("The creature " + json.GetText("id") + " comes without skills");
    ReadFields(json);
    SkillsByKey.clear();
    SkillsById.clear();
    for (const EquipSkillPtr& skill : Skills) IndexSkill(*this, skill);
}

const MonsterData* UserMonster::GetBaseData() const {
    return GameDataModule::FindItem<MonstersData>(MonsterId);
}

namespace {

template <class Value>
Value Read(const MonsterData* definition, Value MonsterData::*member) {
    return definition ? definition->*member : Value();
}

}  // namespace

int32_t UserMonster::Hp() const {
    return Read(GetBaseData(), &MonsterData::Hp);
}
int32_t UserMonster::Sp() const {
    return Read(GetBaseData(), &MonsterData::Sp);
}
int32_t UserMonster::Attack() const {
    return Read(GetBaseData(), &MonsterData::Attack);
}
int32_t UserMonster::Defense() const {
    return Read(GetBaseData(), &MonsterData::Defense);
}
int32_t UserMonster::Speed() const {
    return Read(GetBaseData(), &MonsterData::Speed);
}
int32_t UserMonster::Number() const {
    return Read(GetBaseData(), &MonsterData::Number);
}
std::vector<std::string> UserMonster::Elements() const {
    return Read(GetBaseData(), &MonsterData::Elements);
}
std::string UserMonster::Name() const {
    return GetBaseData() ? LocalizationKeys::GetMonsterTranslation(MonsterId) : "";
}
std::string UserMonster::Description() const {
    return GetBaseData() ? LocalizationKeys::GetMonsterDescription(MonsterId) : "";
}

std::vector<const SkillData*> UserMonster::GetLearnSetSkillsData() const {
    std::vector<const SkillData*> skills;
    for (const std::string& key : SkillLearnSetKeys) {
        if (const SkillData* skill = GameDataModule::FindItem<SkillsData>(key)) skills.push_back(skill);
    }
    return skills;
}

bool UserMonster::LearnSkill(const UnlockSkill& unlockSkill) {
    if (unlockSkill.SkillId.empty()) return false;
    auto skill = std::make_shared<EquipSkill>();
    skill->Id = unlockSkill.SkillId;
    skill->Key = unlockSkill.SkillKey;
    Skills.push_back(skill);
    SkillsByKey[skill->Key] = skill;
    SkillsById[skill->Id] = skill;
    return true;
}

EquipSkillPtr UserMonster::FindSkill(const std::string& id) const {
    const auto found = SkillsById.find(id);
    return found == SkillsById.end() ? nullptr : found->second;
}

bool UserMonsters::MonsterHasLearnedSkillById(const std::string& monsterKey, const std::string& skillKey) const {
    const UserMonsterPtr monster = _monsters.Find(monsterKey);
    return monster && !skillKey.empty() && monster->SkillsByKey.contains(skillKey);
}

void UserMonsters::TeachMonsterSkill(const std::string& monsterKey, const UnlockSkill& unlockSkill) {
    if (const UserMonsterPtr monster = _monsters.Find(monsterKey)) monster->LearnSkill(unlockSkill);
}

void UserMonsters::Deserialize(const JsonNode& list) {
    std::vector<UserMonsterPtr> monsters;
    AnswerParts::Read(list, monsters);
    SetMonstersById(monsters);
}

void UserMonsters::SetMonstersById(const std::vector<UserMonsterPtr>& monsters) {
    _monsters.Clear();
    for (const UserMonsterPtr& monster : monsters) {
        if (_monsters.Add(monster->MonsterId, monster)) continue;
        Logger::LogError("Monster with the same id: " + monster->MonsterId + " exists");
        return;
    }
}

}  // namespace Ostrels

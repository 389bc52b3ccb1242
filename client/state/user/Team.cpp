#include "client/state/user/Team.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"

namespace Ostrels {

const TeamPtr& Team::DEFAULT() {
    static const auto none = std::make_shared<Team>();
    return none;
}

TeamPtr Team::MakeCopy() const {
    auto copy = std::make_shared<Team>(*this);
    copy->CheckPresets();
    copy->InitializeTamer();
    copy->InitializeSkill();
    return copy;
}

void Team::Deserialize(const JsonNode& json) {
    ReadFields(json);
    CheckPresets();
}

void Team::CheckPresets() {
    _allPresetsAreValid =
        std::ranges::all_of(Presets(), [](const UserMonsterPresetPtr& preset) { return preset->IsValid; });
}

JsonNode Team::Serialize() const {
    JsonNode json(JsonNode::Kind::Object);
    if (Exists()) json.Add("teamId", Id);
    json.Add("name", Name);
    if (!TamerId.empty()) json.Add("tamerId", TamerId);
    if (!SkillId.empty()) json.Add("skillId", SkillId);
    JsonNode& presets = json.Add("presetsIds", JsonNode(JsonNode::Kind::Array));
    for (const UserMonsterPresetPtr& preset : Presets()) presets.Append(preset->Id);
    return json;
}

const std::vector<UserMonsterPresetPtr>& Team::Presets() const {
    _auxPresets.clear();
    const TrainingCenterModule* trainingCenter = GameCore::TrainingCenter();
    for (const std::string& id : _presets) {
        UserMonsterPresetPtr preset;
        if (trainingCenter && trainingCenter->Presets().TryGetPresetById(id, preset)) _auxPresets.push_back(preset);
    }
    return _auxPresets;
}

void Team::InitializeTamer() {
    _tamer = std::make_shared<UserTamer>();
    UserItemPtr item;
    if (GameCore::User()->Items().TryGetItem(TamerId, item)) {
        _tamer->Deserialize(item->Serialize());
    } else {
        Logger::LogError("Tamer with id: '" + TamerId + "' not found");
    }
}

void Team::InitializeSkill() {
    _skill = std::make_shared<UserItem>();
    if (SkillId.empty()) return;
    UserItemPtr item;
    if (GameCore::User()->Items().TryGetItem(SkillId, item)) {
        _skill->Deserialize(item->Serialize());
    } else {
        Logger::LogError("Skill with id: '" + SkillId + "' not found");
    }
}

const UserTamerPtr& Team::GetTamer() {
    if (!_tamer) InitializeTamer();
    return _tamer;
}
const UserItemPtr& Team::GetSkill() {
    if (!_skill) InitializeSkill();
    return _skill;
}

const TamerSkillData* Team::GetSkillData() {
    const auto* skill = GameDataModule::FindItem<TamerSkillsData>(GetSkill()->ItemId);
    if (!skill) Logger::LogWarning("Failed to get team skill '" + SkillId + "' for tamer '" + Id + "'");
    return skill;
}

ptrdiff_t Team::FindMonster(const std::string& monsterId) const {
    const std::vector<UserMonsterPresetPtr>& presets = Presets();
    const auto found = std::ranges::find_if(
        presets, [&](const UserMonsterPresetPtr& preset) { return preset->Monster().Id() == monsterId; });
    if (found == presets.end()) return -1;
    // Ids of presets that are gone keep their places.
    return std::ranges::find(_presets, (*found)->Id) - _presets.begin();
}

bool Team::HasMonster(const std::string& monsterId) const {
    return FindMonster(monsterId) >= 0;
}

bool Team::TryGetPreset(const std::string& monsterId, UserMonsterPresetPtr& preset) const {
    const std::vector<UserMonsterPresetPtr>& presets = Presets();
    const auto found = std::ranges::find_if(
        presets, [&](const UserMonsterPresetPtr& entry) { return entry->Monster().Id() == monsterId; });
    preset = found == presets.end() ? std::make_shared<UserMonsterPreset>() : *found;
    return found != presets.end();
}
bool Team::TryGetPreset(const MonsterData& monster, UserMonsterPresetPtr& preset) const {
    return TryGetPreset(monster.Id(), preset);
}

void Team::ReplacePreset(const UserMonsterPreset& oldPreset, const UserMonsterPreset& newPreset) {
    const auto place = std::ranges::find(_presets, oldPreset.Id);
    if (place != _presets.end()) *place = newPreset.Id;
}

void Team::ReplaceTamer(const std::string& tamerId) {
    TamerId = tamerId;
    InitializeTamer();
}
void Team::ReplaceSkill(const std::string& skillId) {
    SkillId = skillId;
    InitializeSkill();
}

bool Team::SwapMonsters(const std::string& firstMonster, const std::string& secondMonster) {
    const ptrdiff_t first = FindMonster(firstMonster);
    const ptrdiff_t second = FindMonster(secondMonster);
    if (first < 0 || second < 0) return false;
    std::swap(_presets[static_cast<size_t>(first)], _presets[static_cast<size_t>(second)]);
    return true;
}

}  // namespace Ostrels

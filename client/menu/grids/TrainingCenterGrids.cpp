#include "client/menu/grids/TrainingCenterGrids.h"

#include <algorithm>
#include <set>

#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/UserItems.h"

namespace Ostrels {

namespace {

/// What the edited preset has just taken off is free again, though it is not saved yet.
bool IsWornElsewhere(const UserItem& item, const UserMonsterPreset* preset) {
    UserMonsterPresetPtr wearer;
    return GameCore::TrainingCenter()->Presets().TryGetPresetIfItemIsEquipped(item.Id, wearer) &&
           !(preset && preset->Id == wearer->Id);
}

}  // namespace

template <>
std::vector<std::any> TrainingCenterGrids::ListItems<EquipItem>(const std::string& category) {
    const UserMonsterPresetPtr& preset = GameCore::TrainingCenter()->GetSelectedPreset();
    std::vector<std::any> elements;
    for (const UserItemPtr& item : GameCore::User()->Items().GetItemsByCategory(category)) {
        elements.emplace_back(EquipItem{item, IsWornElsewhere(*item, preset.get())});
    }
    elements.emplace_back(EquipItem{});
    return elements;
}

template <>
std::vector<std::any> TrainingCenterGrids::ListItems<EquipSkin>(const std::string& category) {
    const UserMonsterPresetPtr& preset = GameCore::TrainingCenter()->GetSelectedPreset();
    const GameDataModule* const data = GameCore::GameData();
    std::vector<std::any> elements;
    if (!preset || !data) return elements;
    const std::vector<std::string>* const fitting = data->Skins()->GetSkinsByMonster(preset->MonsterKey);
    std::set<std::string> known;
    for (const UserItemPtr& item : GameCore::User()->Items().GetItemsByCategory(category)) {
        if (!fitting || std::ranges::find(*fitting, item->ItemId) == fitting->end()) continue;
        if (known.insert(item->ItemId).second) elements.emplace_back(EquipSkin{item, item->ItemId});
    }
    elements.emplace_back(EquipSkin{UserItem::DEFAULT(), preset->MonsterKey});
    return elements;
}

std::vector<std::any> TrainingCenterGrids::ListSkills() {
    const UserMonsterPresetPtr& preset = GameCore::TrainingCenter()->GetSelectedPreset();
    std::vector<std::any> elements;
    if (!preset) return elements;
    const std::vector<EquipSkillPtr> skills = preset->GetLearnSetSkills();
    elements.assign(skills.begin(), skills.end());
    elements.emplace_back(EquipSkill::DEFAULT());
    return elements;
}

GridSortKey TrainingCenterGrids::NameOf(const UserItem& item) {
    return item.GetItemData() ? GridSortKey(item.Name()) : GridSortKey();
}

std::string TrainingCenterGrids::SortKeyOf(const EquipSkill& skill) {
    if (skill.Key.empty()) return "0_";
    const TrainingCenterModule& trainingCenter = *GameCore::TrainingCenter();
    const UserMonsterPresetPtr& preset = trainingCenter.GetSelectedPreset();
    const bool isLearned =
        preset && trainingCenter.UserMonsters().MonsterHasLearnedSkillById(preset->MonsterKey, skill.Key);
    const SkillData* const data = skill.GetData();
    const std::string name = data ? SkillExt::GetName(*data) : "";
    return std::string(isLearned ? "1_" : "2_") + (data && data->Element == "energy" ? "0_" : "1_") +
           (data && data->Rarity == "b" ? "0_" : "1_") + (name.empty() ? skill.Key : name);
}

GridSortKey SkinsGridController::Sort(const std::any& item) {
    const auto* const entry = std::any_cast<EquipSkin>(&item);
    return entry ? entry->OstrelId : "";
}

void SkinsGridController::OnSelectGridElement(const EquipSkin* skin, int32_t) {
    if (!skin) return;
    GameCore::TrainingCenter()->ReplaceSkin(*skin->UserItem);
    if (_monsterUIModelAssetLoader) _monsterUIModelAssetLoader->LoadMonsterUIModel(*skin);
}

}  // namespace Ostrels

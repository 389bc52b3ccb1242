/*
 * Narrows the creature grid to those that could still be taught the chosen skill, on top of
 * whatever the base grid already filters out.
 */
#include "client/menu/inventory/OstrelsTeachingSkillsGridController.h"

#include "client/GameCore.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"

namespace Ostrels {

bool OstrelsTeachingSkillsGridController::Filter(const std::any& item) {
    if (!OstrelsGridController::Filter(item)) return false;
    const auto* const monster = std::any_cast<const MonsterData*>(&item);
    // Without a chosen skill, or for an item that is not a MonsterData, only the base filter
    // decides. The pointer form of any_cast gives null for another type instead of throwing.
    if (!monster || _skillToLearn.empty()) return true;
    const std::string& key = (*monster)->Id();
    const GameDataModule& gameData = *GameCore::GameData();
    const TrainingCenterModule& trainingCenter = *GameCore::TrainingCenter();
    return !trainingCenter.Presets().GetPresetsByMonster(key).empty() &&
           gameData.MonstersLearnSet()->MonsterCanLearnSkill(key, _skillToLearn, *gameData.Data()) &&
           !trainingCenter.UserMonsters().MonsterHasLearnedSkillById(key, _skillToLearn);
}

}  // namespace Ostrels

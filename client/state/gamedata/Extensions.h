// Reads game data in the menus' terms: names, descriptions, bonuses and what an inventory item stands for. Nothing here
// fails on missing data: look-ups tell false or give a blank item, texts give their term.
#pragma once
#include <string>
#include <vector>

#include "client/state/gamedata/ItemPackages.h"
#include "client/state/user/UserItem.h"
#include "client/state/user/UserTamer.h"
#include "simulation/data/ContentData.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

class Mission;
class UserMonsterPreset;

namespace AccessoryExt {
/// What the accessory adds as such.
int32_t GetDirectStatModifier(const AccessoryData& accessory, StatType stat);
/// What its abilities add to a stat of that base.
int32_t GetPassiveStatModifier(const AccessoryData& accessory, int32_t baseValue, StatType stat);
int32_t GetStatModifier(const AccessoryData& accessory, int32_t baseValue, StatType stat);
/// The base after the abilities that change it, one after the other.
int32_t GetBaseStat(const AccessoryData& accessory, int32_t baseValue, StatType stat);
}  // namespace AccessoryExt

namespace ItemPackageDataExt {
// The items of all contents in order; one that occurs twice is listed twice.
std::vector<const ItemData*> GetItemsByRarity(const ItemPackageData& package, const std::string& rarity);
std::vector<const ItemData*> GetItemsByCategory(const ItemPackageData& package, const std::string& category);
std::vector<const ItemData*> GetItemsByCategoryAndRarity(const ItemPackageData& package, const std::string& category,
                                                         const std::string& rarity);
}  // namespace ItemPackageDataExt

namespace MonsterDataExt {
std::string GetName(const MonsterData& monster);
std::string GetDescription(const MonsterData& monster);
/// The base value; 0 for what is no stat.
int32_t GetStat(const MonsterData& monster, StatType stat);
bool TryGetLearnSet(const MonsterData& monster, const MonsterLearnSetData*& learnSet);
}  // namespace MonsterDataExt

namespace TamerDataExt {
std::string GetName(const TamerData& tamer);
std::string GetDescription(const TamerData& tamer);
}  // namespace TamerDataExt

namespace TamerSkillExt {
std::string GetName(const TamerSkillData& skill);
std::string GetDescription(const TamerSkillData& skill);
}  // namespace TamerSkillExt

namespace MissionsExt {
std::string GetName(const Mission& mission);
// Empty without a translation.
std::string GetLongDescription(const Mission& mission);
std::string GetShortDescription(const Mission& mission);
}  // namespace MissionsExt

namespace SkillExt {
std::string GetName(const SkillData& skill);
/// With the number of hits when there are several; empty without power.
std::string GetPowerText(int32_t basePower, int32_t hits);
std::string GetName(const AbilityData& ability);
/// With its numbers filled in and coloured.
std::string GetDescription(const AbilityData& ability);
}  // namespace SkillExt

namespace MonsterExt {

/// The preset that a creature of a match was made from; null when it is not the player's.
std::shared_ptr<UserMonsterPreset> GetUserMonsterPreset(const BattleSetup::SimMonster& monster);

/// Names the portrait and the model of a battle creature: its skin, else the creature. For the creatures of a match's
/// description, of the simulation and of its mirror.
template <class Creature>
std::string GetAssetId(const Creature& creature) {
    const auto text = [](const auto& value) {
        if constexpr (requires { value.ToString(); }) {
            return value.ToString();
        } else {
            return std::string(value);
        }
    };
    std::string skin = text(creature.Skin);
    if (!skin.empty()) return skin;
    if constexpr (requires { creature.Key; }) {
        return text(creature.Key);
    } else {
        return text(creature.Id);
    }
}
template <class Creature>
std::string GetPortraitId(const Creature& creature) {
    return GetAssetId(creature);
}
template <class Creature>
std::string GetModelId(const Creature& creature) {
    return GetAssetId(creature);
}

}  // namespace MonsterExt

/// From an inventory item, or the id of an inventory entry, to the definition of what it is. Null and false for
/// anything else.
namespace UserItemExtensions {
bool TryGetAccessoryData(const UserItem& item, const AccessoryData*& data);
bool TryGetAccessoryData(const std::string& itemId, const AccessoryData*& data);
bool TryGetSkillData(const UserItem& item, const SkillData*& data);
bool TryGetSkillData(const std::string& itemId, const SkillData*& data);
bool TryGetTamerData(const UserItem& item, const TamerData*& data);
bool TryGetTamerData(const std::string& itemId, const TamerData*& data);
bool TryGetTamerSkillData(const UserItem& item, const TamerSkillData*& data);
bool TryGetTamerSkillData(const std::string& itemId, const TamerSkillData*& data);
/// The creature that the skin belongs to.
bool TryGetSkinData(const UserItem& item, const MonsterSkinData*& data);
bool TryGetSkinData(const std::string& itemId, const MonsterSkinData*& data);

inline const std::string& GetRarity(const UserItem& item) {
    return item.Rarity;
}
UserTamerPtr GetUserTamer(const UserItem& item);
}  // namespace UserItemExtensions

}  // namespace Ostrels

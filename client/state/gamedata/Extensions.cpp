/*
 * Works out what the menus show about accessories, packages, creatures, tamers, missions and
 * inventory items. Accessory bonuses come from the ability slots: StatChange reads each ability,
 * and the functions add the changes up or apply them in turn. Look-ups by inventory entry take two
 * steps, from the entry's id to the player's item and from its ItemId to the definition. Nothing
 * is cached here: user and game data are fetched from GameCore and GameDataModule at each call, so
 * the answers depend on what is loaded at that moment.
 */
#include "client/state/gamedata/Extensions.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "client/state/user/UserMissions.h"

namespace Ostrels {

// --- Accessories ---

namespace {

/// An ability that changes one stat: which, how, and by how much.
struct StatChange {
    // The initial values make up the blank change. It matches no real stat, and even when None is
    // asked for, the mode None makes Of return its neutral value.
    StatType Stat = StatType::None;
    NumericValueMode Mode = NumericValueMode::None;
    int32_t Value = 0;

    /// Empty when the ability is of another class.
    static StatChange Read(const AbilityContainerData& slot, std::string_view type) {
        StatChange change;
        // The slot holds only the id; class and arguments stand in the ability's definition. An id
        // without a definition is treated like an ability of another class.
        const AbilityData* ability = GameDataModule::FindItem<AbilitiesData>(slot.Id());
        if (!ability || ability->Data()->GetText("type") != type) return change;
        // For both classes read here, "arg1" is the stat, "arg2" tells how Value is meant and
        // "arg3" is the Value.
        JSONUtils::GetField(*ability->Data(), change.Stat, "arg1", JSONFieldNotFound::None);
        JSONUtils::GetField(*ability->Data(), change.Mode, "arg2", JSONFieldNotFound::None);
        JSONUtils::GetField(*ability->Data(), change.Value, "arg3", JSONFieldNotFound::None);
        return change;
    }
    // With a Value of 10 and a base of 200, the mode Value gives 10 whatever the base, and
    // Percentage gives PercentageOf(10, 200). Any other mode gives the caller's neutral result: 0
    // where changes are summed, the base itself where they replace it.
    int32_t Of(int32_t base, int32_t otherwise) const {
        if (Mode == NumericValueMode::Value) return Value;
        return Mode == NumericValueMode::Percentage ? PercentageOf(Value, base) : otherwise;
    }
};

}  // namespace

int32_t AccessoryExt::GetDirectStatModifier(const AccessoryData& accessory, StatType stat) {
    return accessory.GetStat(stat);
}

// Each ability is measured against the same baseValue, so bonuses don't build on one another and
// the order of the slots doesn't matter. Two flat changes of 5 and 3 give 8; without a matching
// ability the sum is 0.
int32_t AccessoryExt::GetPassiveStatModifier(const AccessoryData& accessory, int32_t baseValue, StatType stat) {
    int32_t sum = 0;
    for (const AbilityContainerData& slot : accessory.Abilities()) {
        const StatChange change = StatChange::Read(slot, "MonsterStat");
        if (change.Stat == stat) sum += change.Of(baseValue, 0);
    }
    return sum;
}

// Returns the bonus alone, without the base. Abilities of the class "MonsterBaseStat" don't count
// here; GetBaseStat deals with those.
int32_t AccessoryExt::GetStatModifier(const AccessoryData& accessory, int32_t baseValue, StatType stat) {
    return GetDirectStatModifier(accessory, stat) + GetPassiveStatModifier(accessory, baseValue, stat);
}

int32_t AccessoryExt::GetBaseStat(const AccessoryData& accessory, int32_t baseValue, StatType stat) {
    for (const AbilityContainerData& slot : accessory.Abilities()) {
        const StatChange change = StatChange::Read(slot, "MonsterBaseStat");
        // Replaces the base instead of adding to it, and the next ability starts from the new one,
        // so the order of the slots matters. From 100, a flat 80 gives 80, and a percentage after
        // it is taken of 80, not of 100.
        if (change.Stat == stat) baseValue = change.Of(baseValue, baseValue);
    }
    return baseValue;
}

// --- Packages ---

namespace {

// Walks all groups and their contents in order and keeps the address of each item that meets the
// condition, not a copy. The pointers are therefore good only as long as those items are. No match
// gives an empty list.
template <class Condition>
std::vector<const ItemData*> SelectItems(const ItemPackageData& package, Condition&& condition) {
    std::vector<const ItemData*> items;
    for (const ItemPackageData::Group& group : package.Groups) {
        for (const ItemPackageData::Content& content : group.Contents) {
            const ItemData& item = content.ItemData();
            if (condition(item)) items.push_back(&item);
        }
    }
    return items;
}

}  // namespace

std::vector<const ItemData*> ItemPackageDataExt::GetItemsByRarity(const ItemPackageData& package,
                                                                  const std::string& rarity) {
    // Exact comparison; an empty rarity selects the items whose Rarity is empty.
    return SelectItems(package, [&](const ItemData& item) { return item.Rarity == rarity; });
}
std::vector<const ItemData*> ItemPackageDataExt::GetItemsByCategory(const ItemPackageData& package,
                                                                    const std::string& category) {
    return SelectItems(package, [&](const ItemData& item) { return item.Category == category; });
}
std::vector<const ItemData*> ItemPackageDataExt::GetItemsByCategoryAndRarity(const ItemPackageData& package,
                                                                             const std::string& category,
                                                                             const std::string& rarity) {
    return SelectItems(package,
                       [&](const ItemData& item) { return item.Category == category && item.Rarity == rarity; });
}

// --- Creatures, tamers, missions ---

std::string MonsterDataExt::GetName(const MonsterData& monster) {
    return LocalizationKeys::GetMonsterTranslation(monster.Id());
}
std::string MonsterDataExt::GetDescription(const MonsterData& monster) {
    return LocalizationKeys::GetMonsterDescription(monster.Id());
}

int32_t MonsterDataExt::GetStat(const MonsterData& monster, StatType stat) {
    switch (stat) {
        case StatType::Attack:
            return monster.Attack;
        case StatType::Defense:
            return monster.Defense;
        case StatType::Speed:
            return monster.Speed;
        case StatType::HP:
            return monster.Hp;
        case StatType::SP:
            return monster.Sp;
        default:
            return 0;
    }
}

bool MonsterDataExt::TryGetLearnSet(const MonsterData& monster, const MonsterLearnSetData*& learnSet) {
    // Set to null before anything can fail, so that the early return doesn't leave the caller with
    // an old pointer.
    learnSet = nullptr;
    const GameDataModule* gameData = GameCore::GameData();
    const MonstersLearnSetData* learnSets = gameData ? gameData->MonstersLearnSet() : nullptr;
    // Covers both a missing module and a missing fragment. It has its own message, so the log
    // tells absent data from a single creature without a learn set.
    if (!learnSets) {
        Logger::LogError("Monster learn set data is null");
        return false;
    }
    if (learnSets->TryGetItem(monster.Id(), learnSet)) return true;
    Logger::LogError("Monster learn set not found for monster with ID: " + monster.Id());
    return false;
}

std::string TamerDataExt::GetName(const TamerData& tamer) {
    return LocalizationKeys::GetTamerName(tamer.Id());
}
std::string TamerDataExt::GetDescription(const TamerData& tamer) {
    return LocalizationKeys::GetTamerDescription(tamer.Id());
}
std::string TamerSkillExt::GetName(const TamerSkillData& skill) {
    return LocalizationKeys::GetTamerSkillTranslation(skill.Id());
}
std::string TamerSkillExt::GetDescription(const TamerSkillData& skill) {
    return LocalizationKeys::GetTamerSkillDescription(skill.Id());
}

std::string MissionsExt::GetName(const Mission& mission) {
    return LocalizationKeys::GetMissionName(mission.MissionId);
}
std::string MissionsExt::GetLongDescription(const Mission& mission) {
    return LocalizationKeys::GetLongDescriptionName(mission.MissionId);
}
std::string MissionsExt::GetShortDescription(const Mission& mission) {
    return LocalizationKeys::GetShortDescriptionName(mission.MissionId);
}

// Also null while there is no TrainingCenterModule; otherwise the PresetId of the match's creature
// decides.
std::shared_ptr<UserMonsterPreset> MonsterExt::GetUserMonsterPreset(const BattleSetup::SimMonster& monster) {
    const TrainingCenterModule* trainingCenter = GameCore::TrainingCenter();
    return trainingCenter ? trainingCenter->Presets().GetPresetById(monster.PresetId) : nullptr;
}

// --- Inventory items ---

namespace {

// Checks no category: an item of another kind just has no definition under its ItemId in this
// fragment. data is overwritten in either case, with null when nothing is found.
template <class Fragment, class Data>
bool TryFind(const std::string& key, const Data*& data) {
    data = GameDataModule::FindItem<Fragment>(key);
    return data != nullptr;
}

/// The same for the id of an inventory entry.
template <class Data>
bool TryFindOfEntry(const std::string& itemId, const Data*& data, bool (*tryGet)(const UserItem&, const Data*&)) {
    // Cleared here because the chain below can stop before tryGet runs: without a user, or when
    // the inventory has no such entry.
    data = nullptr;
    const User* user = GameCore::User();
    UserItemPtr item;
    return user && user->Items().TryGetItem(itemId, item) && tryGet(*item, data);
}

}  // namespace

bool UserItemExtensions::TryGetAccessoryData(const UserItem& item, const AccessoryData*& data) {
    return TryFind<AccessoriesData>(item.ItemId, data);
}
bool UserItemExtensions::TryGetAccessoryData(const std::string& itemId, const AccessoryData*& data) {
    // The type of the tryGet parameter picks the overload for UserItem out of the two with this
    // name, so the function doesn't pass itself on. The same holds for the other pairs below.
    return TryFindOfEntry(itemId, data, &TryGetAccessoryData);
}
bool UserItemExtensions::TryGetSkillData(const UserItem& item, const SkillData*& data) {
    return TryFind<SkillsData>(item.ItemId, data);
}
bool UserItemExtensions::TryGetSkillData(const std::string& itemId, const SkillData*& data) {
    return TryFindOfEntry(itemId, data, &TryGetSkillData);
}
bool UserItemExtensions::TryGetTamerData(const UserItem& item, const TamerData*& data) {
    return TryFind<TamersData>(item.ItemId, data);
}
bool UserItemExtensions::TryGetTamerData(const std::string& itemId, const TamerData*& data) {
    return TryFindOfEntry(itemId, data, &TryGetTamerData);
}
bool UserItemExtensions::TryGetTamerSkillData(const UserItem& item, const TamerSkillData*& data) {
    return TryFind<TamerSkillsData>(item.ItemId, data);
}
bool UserItemExtensions::TryGetTamerSkillData(const std::string& itemId, const TamerSkillData*& data) {
    return TryFindOfEntry(itemId, data, &TryGetTamerSkillData);
}
// TryFind won't do here: the fragment is keyed by creature, while ItemId names a skin, so the
// look-up goes through the index from skin to creature. IsLoaded is asked before Skins() is used,
// because its result is dereferenced without a check.
bool UserItemExtensions::TryGetSkinData(const UserItem& item, const MonsterSkinData*& data) {
    data = nullptr;
    const GameDataModule* gameData = GameCore::GameData();
    return gameData && gameData->IsLoaded() && gameData->Skins()->GetMonsterBySkinId(item.ItemId, data);
}
bool UserItemExtensions::TryGetSkinData(const std::string& itemId, const MonsterSkinData*& data) {
    return TryFindOfEntry(itemId, data, &TryGetSkinData);
}

// Carries the fields over by way of the item's serialized form, so what UserTamer reads must match
// what UserItem writes. Each call makes a new object that isn't put into the inventory.
UserTamerPtr UserItemExtensions::GetUserTamer(const UserItem& item) {
    auto tamer = std::make_shared<UserTamer>();
    tamer->Deserialize(item.Serialize());
    return tamer;
}

}  // namespace Ostrels

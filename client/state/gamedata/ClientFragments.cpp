/*
 * Fills the menus' game data items from JSON and answers the few questions that need more than a
 * field. Each ItemDeserialize reads its own keys; a missing key is either logged or passed over,
 * and in neither case does the reading stop. Once the items are there, MonstersSkinsData builds an
 * index from skin to creature, which its look-up by skin relies on. Item texts are chosen by
 * category through TermOf. AddClientDataClasses makes the fragments and their items known to the
 * loader.
 */
#include "client/state/gamedata/ClientFragments.h"

#include <array>

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/ItemPackages.h"

namespace Ostrels {

using Common::JsonNode;

namespace {

constexpr auto Required = JSONFieldNotFound::LogError;
constexpr auto Optional = JSONFieldNotFound::None;

// Writes the fallback whenever GetField reports that it read nothing, so the field ends with a
// definite value even if it held another before. Without "matchmakingTimeout", for instance, the
// field becomes 60.
template <class T>
void ReadOr(const JsonNode& data, T& field, std::string_view key, T fallback) {
    if (!JSONUtils::GetField(data, field, key, Optional)) field = fallback;
}

// The folder goes only before a path that was read and isn't empty, because an empty path means
// that there is no picture. With "icon" set to "fox.png" the result is "Assets/Icon/fox.png"; with
// "" it stays "".
void ReadPath(const JsonNode& data, std::string& path, std::string_view key, const char* folder) {
    if (JSONUtils::GetField(data, path, key, Optional) && !path.empty()) path.insert(0, folder);
}

/// The texts of items are those of the things that they stand for.
const LocalizationKeys::Term& TermOf(const std::string& category) {
    struct Row {
        std::string_view Category;
        LocalizationKeys::Term Name;
    };
    using namespace LocalizationKeys;
    // Static because the function returns a reference to a Name in here; an array on the stack
    // would be gone by the time the caller used it.
    static constexpr std::array rows = {
        Row{"Tamers", GetTamerName},
        Row{"Monsters", GetMonsterTranslation},
        Row{"TamerSkills", GetTamerSkillTranslation},
        Row{"Currencies", GetCurrencyTranslation},
        Row{"Skins", GetSkinTranslation},
        Row{"Accessories", GetAccessoryTranslation},
        Row{"Skills", GetSkillTranslation},
        Row{"Avatars", GetAvatarTranslation},
    };
    // Compares the exact spelling, case included. "Skins" gives GetSkinTranslation, while "skins",
    // an empty category or one without a row falls through to GetItemName.
    for (const Row& row : rows) {
        if (row.Category == category) return row.Name;
    }
    return GetItemName;
}

}  // namespace

void AssetData::ItemDeserialize(const JsonNode& data) {
    ReadPath(data, IconPath, "icon", "Assets/Icon/");
    ReadPath(data, PreviewPath, "preview", "Assets/Preview/");
    JSONUtils::GetField(data, Background, "background", Optional);
}

void CarouselStep::Deserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Template, "prefab", Optional);
    JSONUtils::GetField(data, Url, "url", Optional);
    JSONUtils::GetField(data, Screen, "screen", Optional);
}

void CarouselData::ItemDeserialize(const JsonNode& data) {
    // Cleared first because the read below is skipped when "step" is missing or is no array; steps
    // from an earlier read would otherwise stay.
    Steps.clear();
    const JsonNode* steps = data.Find("step");
    if (steps && steps->IsArray()) JSONUtils::GetField(data, Steps, "step", Optional);
}

void GachaData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Banner, "banner", Optional);
    JSONUtils::GetField(data, Background, "background", Optional);
    JSONUtils::GetField(data, HighlightCover, "highlightCover", Optional);
    JSONUtils::GetField(data, PackageId, "packageId", Optional);
    JSONUtils::GetField(data, MilestonesIds, "milestones", Optional);
    ReadOr(data, CanDrawMultiple, "canDrawMultiple", true);
}

void ItemGroupData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Items, "item", Required);
}

void ItemData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Category, "category", Required);
    JSONUtils::GetField(data, Consumable, "consumable", Required);
    JSONUtils::GetField(data, Unique, "unique", Required);
    JSONUtils::GetField(data, Asset, "asset", Optional);
    JSONUtils::GetField(data, Rarity, "rarity", Optional);
}

std::string ItemData::GetName() const {
    return TermOf(Category)(Id());
}
// Works from the same term as GetName, so the name inside the amount follows the category too.
std::string ItemData::GetAmount(int64_t amount) const {
    return LocalizationKeys::GetAmountOf(TermOf(Category), Id(), amount);
}
// Descriptions share the term of the names and differ only in the key: the item "x" is looked up
// as "x_description".
std::string ItemData::GetDescription() const {
    return TermOf(Category)(Id() + "_description");
}

void LinkData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Url, "url", Required);
}

void MissionConfigData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, DailyMissions, "dailyMissions", Required);
    JSONUtils::GetField(data, RequiredMissions, "requiredMissions", Required);
    JSONUtils::GetField(data, RewardId, "rewardId", Optional);
}

void MonsterSkinData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Skins, "skins", Optional);
}

// A known creature without skins gives a pointer to an empty list, not null. The pointer leads
// into the item itself, so it must not be kept longer than the fragment's items.
const std::vector<std::string>* MonstersSkinsData::GetSkinsByMonster(std::string_view monsterId) const {
    const MonsterSkinData* item = Find(monsterId);
    return item ? &item->Skins : nullptr;
}

// Relies on the index from AfterInitialize. skinData is set in both cases, so a caller that
// ignores the result still has an item to read.
bool MonstersSkinsData::GetMonsterBySkinId(const std::string& skinId, const MonsterSkinData*& skinData) const {
    const auto found = _monsterBySkinsIds.find(skinId);
    const bool isKnown = found != _monsterBySkinsIds.end();
    skinData = isKnown ? found->second : &MonsterSkinData::Default();
    return isKnown;
}

// Both containers are emptied first, so that running this again neither doubles the ids nor keeps
// pointers to items that are gone. The index borrows the items from Items() and doesn't own them.
void MonstersSkinsData::AfterInitialize() {
    _allSkinsIds.clear();
    _monsterBySkinsIds.clear();
    for (const auto& item : Items()) {
        for (const std::string& skin : item->Skins) {
            _allSkinsIds.push_back(skin);
            // try_emplace keeps the entry that is there, so the first creature wins. If A lists
            // red and blue and B lists blue, the list holds red, blue, blue, and blue belongs to
            // A.
            _monsterBySkinsIds.try_emplace(skin, item.get());
        }
    }
}

void SimServerItemData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, EmptyRoomTTL, "emptyRoomTTL", Required);
    // Both fallbacks, in seconds, equal the initial values in the class; change them together.
    ReadOr(data, MatchmakingTimeout, "matchmakingTimeout", 60);
    ReadOr(data, MatchmakingTimeoutCooldown, "matchmakingTimeoutCooldown", 15);
}

void RankData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Center, "center", Optional);
    JSONUtils::GetField(data, Divisions, "divisions", Optional);
    JSONUtils::GetField(data, DivisionPointsCap, "divisions_points_cap", Optional);
    JSONUtils::GetField(data, K, "k", Optional);
    JSONUtils::GetField(data, Points, "points", Optional);
    JSONUtils::GetField(data, PromotionProtection, "promotion_protection", Optional);
}

void RarityConversionData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Consumable, "consumable_id", Required);
    JSONUtils::GetField(data, Qty, "consumable_qty", Required);
}

void ShopData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Packages, "packages", Required);
}

void ShopPackageData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, IAPProductId, "iap_id", Optional);
}

void SkinData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Rarity, "rarity", Required);
}

namespace {

// Calls Add once for each class, in the order of the template arguments.
template <class... Classes>
void AddAll(DataTypeClasses& classes) {
    (classes.Add<Classes>(), ...);
}

}  // namespace

// The first call names the fragments, the second their items in the same order, which makes a
// missing partner easy to spot.
void AddClientDataClasses(DataTypeClasses& classes) {
    AddAll<AssetsData, CarouselsData, GachasData, ItemGroupsData, ItemPackagesData, ItemsData, LinksData,
           MissionConfigsData, MonstersSkinsData, SimServerData, RanksData, RaritiesConversionData, ShopsData,
           ShopPackagesData, SkinsData>(classes);
    AddAll<AssetData, CarouselData, GachaData, ItemGroupData, ItemPackageData, ItemData, LinkData, MissionConfigData,
           MonsterSkinData, SimServerItemData, RankData, RarityConversionData, ShopData, ShopPackageData, SkinData>(
        classes);
}

}  // namespace Ostrels

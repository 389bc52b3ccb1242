/*
 * Turns the entries of reward packages into groups of weighted items and answers questions about
 * the result. Deserializing only stores the entries. The groups are made later, when Connect calls
 * MakeGroups for each package, because that needs the items and other fragments of the same game
 * data. The lookups by id go through GameDataModule and fall back to a default object, so they
 * give real values only once the module has finished loading.
 */
#include "client/state/gamedata/ItemPackages.h"

#include <algorithm>

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "simulation/data/GameData.h"

namespace Ostrels {

using Common::JsonNode;
using SimKit::Log;

// Clearing the entries first keeps a repeated call from adding to the earlier ones. Without an
// array under "items" the package simply has no entries.
void ItemPackageData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Asset, "asset", JSONFieldNotFound::None);
    _entries.clear();
    const JsonNode* items = nullptr;
    JSONUtils::GetField(data, items, "items", JSONFieldNotFound::None);
    if (!items || !items->IsArray()) return;
    for (const JsonNode& item : items->Children()) _entries.emplace_back().Deserialize(item);
}

// An entry without a group name opens a group of its own, whose id is the number of groups so far:
// "0" for the first, "2" when two exist. The reference points into the vector and holds only until
// the next group is added.
ItemPackageData::Group& ItemPackageData::GroupOf(const PackageEntry& entry) {
    if (entry.Group.empty()) {
        Groups.push_back({.Id = std::to_string(Groups.size()), .IsUngrouped = true, .Contents = {}});
        return Groups.back();
    }
    // Searches the groups made so far, so entries of one group need not be neighbours in the
    // document.
    const auto found = std::ranges::find(Groups, entry.Group, &Group::Id);
    if (found != Groups.end()) return *found;
    Groups.push_back({.Id = entry.Group, .Contents = {}});
    return Groups.back();
}

void ItemPackageData::MakeGroups(const GameData& gameData) {
    Groups.clear();
    const auto findFragment = [&](const std::string& name) -> const JsonNode* {
        const IGameDataFragment* fragment = gameData.GetDataFragment(name);
        return fragment ? fragment->FragmentData().get() : nullptr;
    };
    for (const PackageEntry& entry : _entries) {
        // The group is made before the entry is checked, so it exists even if the entry is skipped
        // below, and OnlyContent counts it.
        Group& group = GroupOf(entry);
        if (entry.Id.empty()) continue;
        if (entry.MinQty == 0 && entry.MaxQty == 0) {
            Log::Error("Group with id " + group.Id + " has no qty");
            continue;
        }
        if (entry.Weight == 0) {
            Log::Error("Group with id " + group.Id + " has no weight");
            continue;
        }
        // Must be set before AddContents, which copies MinQty into the contents. With several
        // entries in a group, the last accepted one decides the range.
        group.MinQty = entry.MinQty;
        group.MaxQty = entry.MaxQty;
        std::vector<std::string> ids = entry.GetItemsIds(findFragment);
        // Unknown and disabled items go before the weight is divided, so the remaining ones share
        // all of it.
        std::erase_if(ids, [&](const std::string& id) {
            const Ostrels::ItemData* item = gameData.FindItem<ItemsData>(id);
            return !item || !item->Enabled();
        });
        group.AddContents(ids, entry.Id, entry.Weight);
    }
}

// Splits the weight evenly. Weight 30 for three items gives 10 each; a further entry of weight 10
// with one item raises the total to 40, and each of the four then has a probability of 25 percent.
void ItemPackageData::Group::AddContents(const std::vector<std::string>& itemsIds, const std::string& itemGroupId,
                                         double weight) {
    // Keeps the weight of an entry without items out of the total and avoids a division by zero.
    if (itemsIds.empty()) return;
    TotalWeight += weight;
    const double share = weight / static_cast<double>(itemsIds.size());
    for (const std::string& id : itemsIds) {
        Contents.push_back({.ItemId = id, .ItemGroupId = itemGroupId, .Weight = share, .Quantity = MinQty});
    }
    // With a fixed total of 100 the weight reads as percent: weight 5 for two items is 2.5 percent
    // each.
    if (IsUngrouped) TotalWeight = 100;
    // Contents added earlier still carry the old total, so they are updated as well.
    for (Content& content : Contents) content.GroupWeight = TotalWeight;
}

const ItemData& ItemPackageData::Content::ItemData() const {
    const Ostrels::ItemData* item = GameDataModule::FindItem<ItemsData>(ItemId);
    return item ? *item : Ostrels::ItemData::Default();
}

const ItemPackageData& ItemPackageData::Get(std::string_view id) {
    const auto* package = GameDataModule::FindItem<ItemPackagesData>(id);
    return package ? *package : Default();
}

const ItemPackageData::Content* ItemPackageData::OnlyContent() const {
    return Groups.size() == 1 && Groups[0].Contents.size() == 1 ? &Groups[0].Contents[0] : nullptr;
}

// Takes the lower bound: a currency package of 10 to 20 counts as 10.
int32_t ItemPackageData::CurrencyQuantity() const {
    const Content* content = OnlyContent();
    return content && content->ItemData().Category == "Currencies" ? Groups[0].MinQty : 0;
}

std::string ItemPackageData::Name() const {
    std::string text;
    if (LocalizationKeys::TryGetItemPackageTranslation(Id(), text)) return text;
    const Content* content = OnlyContent();
    return content ? content->ItemData().GetName() : text;
}

std::string ItemPackageData::Description() const {
    std::string text;
    if (LocalizationKeys::TryGetItemPackageDescription(Id(), text)) return text;
    const Content* content = OnlyContent();
    return content ? content->ItemData().GetDescription() : text;
}

void ItemPackagesData::Connect(const GameData& gameData) {
    for (const auto& package : Items()) package->MakeGroups(gameData);
}

}  // namespace Ostrels

#include "client/state/gamedata/ItemPackages.h"

#include <algorithm>
#include <charconv>

#include "client/LocalizationKeys.h"
#include "client/state/gamedata/GameDataModule.h"
#include "simulation/data/GameData.h"

namespace Ostrels {

using Common::JsonNode;
using SimKit::Log;

namespace {

constexpr std::string_view GroupPrefix = "ItemGroups_";

bool IsUpper(const std::string& text) {
    return !text.empty() && text[0] >= 'A' && text[0] <= 'Z';
}

void RemoveAll(std::string& text, std::string_view part) {
    for (size_t at = 0; (at = text.find(part, at)) != std::string::npos;) text.erase(at, part.size());
}

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts(1);
    for (const char c : text) {
        if (c == separator) {
            parts.emplace_back();
        } else {
            parts.back() += c;
        }
    }
    return parts;
}

int32_t ParseQuantity(const std::string& text) {
    int32_t value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || result.ec != std::errc() || result.ptr != text.data() + text.size()) {
        throw std::runtime_error("The quantity \"" + text + "\" is no whole number");
    }
    return value;
}

std::vector<std::string> FindItems(const std::string& query, const GameData& gameData) {
    const std::vector<std::string> parts = Split(query, '_');
    if (parts.size() != 3) {
        Log::Error("Invalid fragment item id " + query);
        return {};
    }
    const IGameDataFragment* fragment = gameData.GetDataFragment(parts[0]);
    if (!fragment) {
        Log::Error("Fragment with id " + parts[0] + " not found");
        return {};
    }
    if (!fragment->FragmentData()->IsArray()) {
        Log::Error("Fragment with id " + parts[0] + " has no data");
        return {};
    }
    std::vector<std::string> ids;
    for (const JsonNode& item : fragment->FragmentData()->Children()) {
        const JsonNode* value = item.Find(parts[1]);
        if (!value) continue;
        std::string text = value->ToText();
        std::erase(text, '"');
        if (text != parts[2]) continue;
        if (std::string id = item.GetText("id"); !id.empty()) ids.push_back(std::move(id));
    }
    return ids;
}

}  // namespace

std::vector<std::string> PackageContent::GetItemsIds(const std::string& id, const GameData& gameData) {
    if (!IsUpper(id)) return {id};
    if (!id.starts_with(GroupPrefix)) return FindItems(id, gameData);
    std::string groupId = id;
    RemoveAll(groupId, GroupPrefix);
    if (const ItemGroupData* group = gameData.FindItem<ItemGroupsData>(groupId)) return group->Items;
    Log::Error("Group with id " + groupId + " not found");
    return {};
}

void ItemPackageData::Entry::Deserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Id, "id", JSONFieldNotFound::LogError);
    JSONUtils::GetField(data, Group, "group", JSONFieldNotFound::None);
    JSONUtils::GetField(data, Weight, "weight", JSONFieldNotFound::None);
    const JsonNode* quantity = nullptr;
    JSONUtils::GetField(data, quantity, "qty", JSONFieldNotFound::None);
    if (!quantity) return;
    if (quantity->IsNumber()) {
        MinQty = MaxQty = quantity->Int();
    } else if (quantity->IsString()) {
        std::string text = quantity->Text();
        std::erase_if(text, [](char c) { return c == '[' || c == ']' || c == ' '; });
        const std::vector<std::string> parts = Split(text, ',');
        MinQty = ParseQuantity(parts[0]);
        if (parts.size() > 1) MaxQty = ParseQuantity(parts[1]);
    }
}

void ItemPackageData::ItemDeserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Asset, "asset", JSONFieldNotFound::None);
    _entries.clear();
    const JsonNode* items = nullptr;
    JSONUtils::GetField(data, items, "items", JSONFieldNotFound::None);
    if (!items || !items->IsArray()) return;
    // A bad quantity must fail the whole package: half a package is a wrong promise.
    for (const JsonNode& item : items->Children()) _entries.emplace_back().Deserialize(item);
}

ItemPackageData::Group& ItemPackageData::GroupOf(const Entry& entry) {
    if (entry.Group.empty()) {
        Groups.push_back({.Id = std::to_string(Groups.size()), .IsUngrouped = true, .Contents = {}});
        return Groups.back();
    }
    const auto found = std::ranges::find(Groups, entry.Group, &Group::Id);
    if (found != Groups.end()) return *found;
    Groups.push_back({.Id = entry.Group, .Contents = {}});
    return Groups.back();
}

void ItemPackageData::MakeGroups(const GameData& gameData) {
    Groups.clear();
    for (const Entry& entry : _entries) {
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
        group.MinQty = entry.MinQty;
        group.MaxQty = entry.MaxQty;
        std::vector<std::string> ids = PackageContent::GetItemsIds(entry.Id, gameData);
        std::erase_if(ids, [&](const std::string& id) {
            const Ostrels::ItemData* item = gameData.FindItem<ItemsData>(id);
            return !item || !item->Enabled();
        });
        group.AddContents(ids, entry.Id, entry.Weight);
    }
}

void ItemPackageData::Group::AddContents(const std::vector<std::string>& itemsIds, const std::string& itemGroupId,
                                         double weight) {
    if (itemsIds.empty()) return;
    TotalWeight += weight;
    const double share = weight / static_cast<double>(itemsIds.size());
    for (const std::string& id : itemsIds) {
        Contents.push_back({.ItemId = id, .ItemGroupId = itemGroupId, .Weight = share, .Quantity = MinQty});
    }
    if (IsUngrouped) TotalWeight = 100;
    for (Content& content : Contents) content.GroupWeight = TotalWeight;
}

const ItemData& ItemPackageData::Content::ItemData() const {
    const Ostrels::ItemData* item = GameDataModule::FindItem<ItemsData>(ItemId);
    return item ? *item : Ostrels::ItemData::Default();
}

const ItemPackageData::Content* ItemPackageData::OnlyContent() const {
    return Groups.size() == 1 && Groups[0].Contents.size() == 1 ? &Groups[0].Contents[0] : nullptr;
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

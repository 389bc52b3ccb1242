/*
 * Reads a line of a reward package and resolves its id to the items it stands for. Deserialize
 * fills the entry; GetItemsIds later looks through the fragments that the caller's finder
 * supplies, so the entry keeps no link to the document. Failed lookups are logged and give an
 * empty list, while an unreadable quantity text throws.
 */
#include "simulation/data/RewardPackage.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "common/json/JsonLists.h"
#include "simulation/data/JSONUtils.h"
#include "simulation/kit/Log.h"

namespace Ostrels {

using Common::JsonNode;
using SimKit::Log;

namespace {

constexpr std::string_view GroupPrefix = "ItemGroups_";

// Empty parts are kept and there is at least one part, so parts[0] exists even for empty text.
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

// The whole text must be used up: "2x" and "2.5" throw, and so does a number beyond 32 bits.
int32_t ParseQuantity(const std::string& text) {
    int32_t value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (text.empty() || result.ec != std::errc() || result.ptr != text.data() + text.size()) {
        throw std::runtime_error("The quantity \"" + text + "\" is no whole number");
    }
    return value;
}

std::vector<std::string> ItemsOfGroup(const std::string& group, const PackageEntry::FragmentFinder& findFragment) {
    if (const JsonNode* groups = findFragment("ItemGroups")) {
        const auto found = std::ranges::find_if(groups->Children(),
                                                [&](const JsonNode& other) { return other.GetText("id") == group; });
        if (found != groups->Children().end()) return Common::TextsOf(*found, "item");
    }
    Log::Error("Group with id " + group + " not found");
    return {};
}

std::vector<std::string> ItemsWithValue(const std::string& query, const PackageEntry::FragmentFinder& findFragment) {
    const std::vector<std::string> parts = Split(query, '_');
    // The separator can't occur inside a part: "Items_rarity_rare" works, but a key or value with
    // its own underscore makes a fourth part and is refused.
    if (parts.size() != 3) {
        Log::Error("Invalid fragment item id " + query);
        return {};
    }
    const JsonNode* fragment = findFragment(parts[0]);
    if (!fragment) {
        Log::Error("Fragment with id " + parts[0] + " not found");
        return {};
    }
    if (!fragment->IsArray()) {
        Log::Error("Fragment with id " + parts[0] + " has no data");
        return {};
    }
    std::vector<std::string> ids;
    for (const JsonNode& item : fragment->Children()) {
        const JsonNode* value = item.Find(parts[1]);
        if (!value) continue;
        std::string text = value->ToText();
        // ToText puts quotes around strings; without them the string "3" and the number 3 both
        // match the query part 3.
        std::erase(text, '"');
        if (text != parts[2]) continue;
        if (std::string id = item.GetText("id"); !id.empty()) ids.push_back(std::move(id));
    }
    return ids;
}

}  // namespace

void PackageEntry::Deserialize(const JsonNode& data) {
    JSONUtils::GetField(data, Id, "id", JSONFieldNotFound::LogError);
    JSONUtils::GetField(data, Group, "group", JSONFieldNotFound::None);
    JSONUtils::GetField(data, Weight, "weight", JSONFieldNotFound::None);
    const JsonNode* quantity = nullptr;
    JSONUtils::GetField(data, quantity, "qty", JSONFieldNotFound::None);
    if (!quantity) return;
    if (quantity->IsNumber()) {
        // A plain number sets both ends: 5 means exactly 5. The text "2" sets only MinQty, and
        // "[1, 3]" gives 1 and 3.
        MinQty = MaxQty = quantity->Int();
    } else if (quantity->IsString()) {
        // "2" or "[1, 3]"
        std::string text = quantity->Text();
        std::erase_if(text, [](char c) { return c == '[' || c == ']' || c == ' '; });
        const std::vector<std::string> parts = Split(text, ',');
        MinQty = ParseQuantity(parts[0]);
        if (parts.size() > 1) MaxQty = ParseQuantity(parts[1]);
    }
}

std::vector<std::string> PackageEntry::GetItemsIds(const FragmentFinder& findFragment) const {
    // Only a capital A to Z marks a query. Any other id is returned as it is, without a check that
    // the item exists.
    if (Id.empty() || Id[0] < 'A' || Id[0] > 'Z') return {Id};
    // Must come before the value query, which would take "ItemGroups_a_b" for fragment, key and
    // value.
    if (Id.starts_with(GroupPrefix)) return ItemsOfGroup(Id.substr(GroupPrefix.size()), findFragment);
    return ItemsWithValue(Id, findFragment);
}

}  // namespace Ostrels

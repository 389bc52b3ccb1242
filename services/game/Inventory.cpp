#include "services/game/Inventory.h"

#include "common/RandomId.h"
#include "services/game/Roster.h"
#include "services/web/Refusal.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

// Fits the game's 32-bit numbers with room to spare.
constexpr int64_t LargestStack = 999'999'999;
Inventory::Entry ReadEntry(const Row& row) {
    return {TextOf(row[0]), TextOf(row[1]), NumberOf(row[2]), TextOf(row[3]), TextOf(row[4])};
}

std::vector<Inventory::Entry> ReadEntries(Database& store, std::string_view condition,
                                          const std::vector<Value>& values) {
    std::string sql = "SELECT id, key, quantity, preset, racebound FROM items WHERE ";
    sql += condition;
    std::vector<Inventory::Entry> entries;
    for (const Row& row : store.Run(sql, values)) entries.push_back(ReadEntry(row));
    return entries;
}

}  // namespace

JsonNode Inventory::ToJson() const {
    JsonNode list(JsonNode::Kind::Array);
    for (const Entry& entry : ReadEntries(_backend.Store, "user = ? ORDER BY rowid", {_user})) {
        // What the game data no longer has can't be shown; it comes back with the item.
        if (entry.Quantity > 0 && _backend.Content.FindItem(entry.Key)) list.Append(Describe(entry));
    }
    return list;
}

std::optional<Inventory::Entry> Inventory::Find(const std::string& id) const {
    const auto found = ReadEntries(_backend.Store, "id = ? AND user = ? AND quantity > 0", {id, _user});
    return found.empty() ? std::nullopt : std::optional(found[0]);
}

Inventory::Entry Inventory::Get(const std::string& id, std::string_view category) const {
    auto entry = Find(id);
    const GameContent::Item* item = entry ? _backend.Content.FindItem(entry->Key) : nullptr;
    if (!item || item->Category != category) throw Refusal("You have no such item in " + std::string(category));
    return *std::move(entry);
}

int64_t Inventory::Count(const std::string& key) const {
    return NumberOf(
        _backend.Store.Run("SELECT SUM(quantity) FROM items WHERE user = ? AND key = ?", {_user, key})[0][0]);
}

void Inventory::Take(const GameContent::Amount& amount) {
    if (amount.Quantity == 0) return;
    const auto found = ReadEntries(_backend.Store, "user = ? AND key = ?", {_user, amount.Item});
    if (found.empty() || amount.Quantity < 0 || found[0].Quantity < amount.Quantity) {
        throw Refusal("You don't have enough " + amount.Item);
    }
    const Entry& entry = found[0];
    _backend.Store.Run("UPDATE items SET quantity = quantity - ? WHERE id = ?", {amount.Quantity, entry.Id});
    _consumed.push_back({entry, amount.Quantity, {}});
}

void Inventory::Remove(const Entry& entry) {
    _backend.Store.Run("DELETE FROM items WHERE id = ?", {entry.Id});
    _consumed.push_back({entry, 1, {}});
}

void Inventory::Give(const GameContent::Amount& amount, const std::string& convertedFrom) {
    const GameContent::Item* item = _backend.Content.FindItem(amount.Item);
    if (!item) throw std::runtime_error("There is no item " + amount.Item);
    if (item->IsConsumable) return GiveStack(amount, convertedFrom);
    for (int64_t i = 0; i < amount.Quantity; ++i) GiveOne(*item);
}

void Inventory::GiveStack(const GameContent::Amount& amount, const std::string& convertedFrom) {
    const auto found = ReadEntries(_backend.Store, "user = ? AND key = ?", {_user, amount.Item});
    const Entry entry = found.empty() ? Entry{Common::RandomId(), amount.Item} : found[0];
    const int64_t total = std::min(entry.Quantity + amount.Quantity, LargestStack);
    if (found.empty()) {
        _backend.Store.Run("INSERT INTO items (id, user, key, quantity) VALUES (?, ?, ?, ?)",
                           {entry.Id, _user, entry.Key, total});
    } else {
        _backend.Store.Run("UPDATE items SET quantity = ? WHERE id = ?", {total, entry.Id});
    }
    _rewards.push_back({entry, total - entry.Quantity, convertedFrom});
}

void Inventory::GiveOne(const GameContent::Item& item) {
    const bool isCreature = item.Category == "Monsters";
    Roster roster(_backend, _user);
    if (isCreature ? roster.HasCreature(item.Id) : item.IsUnique && Count(item.Id) > 0) {
        if (const auto* conversion = _backend.Content.FindConversion(item.Rarity)) Give(*conversion, item.Id);
        return;
    }
    if (isCreature) {
        _rewards.push_back({{roster.AddCreature(item.Id), item.Id, 1}, 1, {}});
        return;
    }
    const std::string id = Common::RandomId();
    _backend.Store.Run("INSERT INTO items (id, user, key, quantity) VALUES (?, ?, ?, 1)", {id, _user, item.Id});
    _rewards.push_back({{id, item.Id, 1}, 1, {}});
}

void Inventory::GivePackage(const std::string& id) {
    for (const GameContent::Amount& amount : DrawPackage(_backend.Content.GetPackage(id))) Give(amount);
}

JsonNode Inventory::Describe(const Entry& entry) const {
    const GameContent::Item& item = *_backend.Content.FindItem(entry.Key);
    JsonNode described;
    described.Add("id", entry.Id);
    described.Add("key", entry.Key);
    described.Add("racebound", entry.Racebound);
    described.Add("type", item.Category);
    described.Add("consumable", item.IsConsumable);
    described.Add("equipped", !entry.Preset.empty());
    described.Add("enable", true);
    described.Add("soulbound", false);
    described.Add("burnable", _backend.Content.IsBurnable(item));
    described.Add("skill_key", item.Category == "TamerSkills" ? item.Id : "");
    described.Add("unique", item.IsUnique);
    described.Add("quantity", entry.Quantity);
    described.Add("rarity", item.Rarity);
    return described;
}

JsonNode Inventory::Describe(const std::vector<Change>& changes) const {
    JsonNode list(JsonNode::Kind::Array);
    for (const Change& change : changes) {
        JsonNode entry = Describe(change.Item);
        const GameContent::Item& item = *_backend.Content.FindItem(change.Item.Key);
        const auto owned = Find(change.Item.Id);
        // Every line of an item tells the same total, because the game takes the first one that it meets.
        const int64_t total = owned ? owned->Quantity : item.Category == "Monsters" ? 1 : 0;
        *entry.Find("quantity") = change.Quantity;
        entry.Add("total", total);
        entry.Add("conversion_from", change.ConvertedFrom);
        list.Append(std::move(entry));
    }
    return list;
}

void Inventory::TellChanges(JsonNode& answer) const {
    answer.Add("rewards", Describe(_rewards));
    answer.Add("consumed", Describe(_consumed));
}

}  // namespace Ostrels::Online

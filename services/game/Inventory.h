#pragma once
#include <optional>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"
#include "services/game/Backend.h"

namespace Ostrels::Online {

// What one player owns, and what one request changes in it. Whatever can't be done ends the request with a Refusal.
class Inventory {
public:
    struct Entry {
        std::string Id;
        std::string Key;  // of the item
        int64_t Quantity = 0;
        std::string Preset;     // the creature preset that wears it; empty: none
        std::string Racebound;  // the creature that it was first given to
    };

    Inventory(const Backend& backend, std::string user) : _backend(backend), _user(std::move(user)) {}

    Common::JsonNode ToJson() const;
    // Only the player's own.
    std::optional<Entry> Find(const std::string& id) const;
    // The same, of that category.
    Entry Get(const std::string& id, std::string_view category) const;
    int64_t Count(const std::string& key) const;

    // Pays with a currency; an amount of 0 is free.
    void Take(const GameContent::Amount& amount);
    // Gives up a single thing.
    void Remove(const Entry& entry);
    // What may be owned only once turns into a currency when the player has it already. A creature comes with a preset.
    void Give(const GameContent::Amount& amount, const std::string& convertedFrom = {});
    void GivePackage(const std::string& id);

    // Adds "rewards" and "consumed", with what is owned in the end.
    void TellChanges(Common::JsonNode& answer) const;

private:
    struct Change {
        Entry Item;
        int64_t Quantity;
        std::string ConvertedFrom;
    };

    void GiveStack(const GameContent::Amount& amount, const std::string& convertedFrom);
    void GiveOne(const GameContent::Item& item);
    Common::JsonNode Describe(const Entry& entry) const;
    Common::JsonNode Describe(const std::vector<Change>& changes) const;

    const Backend& _backend;
    const std::string _user;
    std::vector<Change> _rewards;
    std::vector<Change> _consumed;
};

}  // namespace Ostrels::Online

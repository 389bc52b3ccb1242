#pragma once
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "client/state/DataInitializer.h"
#include "client/state/RecordsById.h"
#include "client/state/user/UserItem.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// The player's inventory.
class UserItems : public DataInitializer {
public:
    using ItemList = std::vector<UserItemPtr>;
    using Index = std::unordered_map<std::string, ItemList>;

    Engine::Event<UserItems&> OnUserItemsInitialized;
    Engine::Event<const UserItemPtr&> OnItemAdded;
    /// The entry, the quantity before and the quantity now.
    Engine::Event<const UserItemPtr&, int64_t, int64_t> OnItemChangeQuantity;
    Engine::Event<const UserItemPtr&> OnItemRemoved;
    /// Raised right before the entry is bound to a creature.
    Engine::Event<const UserItemPtr&> OnItemChanged;

    /// In the order of the inventory.
    const ItemList& List() const { return _itemsById.List(); }
    const Index& ItemsByCategory() const { return _itemsByCategory; }

    // Lists are the live ones: good until the inventory changes.
    bool TryGetItem(const std::string& id, UserItemPtr& item) const { return _itemsById.TryGet(id, item); }
    bool TryGetStackableItem(const std::string& key, UserItemPtr& item) const {
        return _stackableItems.TryGet(key, item);
    }
    /// Null when nothing is bound to that creature.
    const ItemList* TryGetRaceboundItems(const std::string& monsterId) const;
    const ItemList& GetItemsByCategory(const std::string& category) const;
    /// Empty when there is none.
    const ItemList& GetItemsByKey(const std::string& key) const;
    int64_t GetTotalItemQuantity(const std::string& key) const;
    bool HasEnoughQuantity(const std::string& key, int64_t quantity) const {
        return GetTotalItemQuantity(key) >= quantity;
    }

    /// Whether a change of the inventory has added the entry since the last clear.
    bool IsRecentlyAdded(const UserItemPtr& item) const { return _recentlyAddedItems.contains(item); }
    void ClearRecentlyAddedItems() { _recentlyAddedItems.clear(); }

    /// Applies a change: the item carries how much there is now.
    void UpdateItem(const UserItemPtr& item);
    /// Once: told again, it changes nothing.
    void RemoveItem(const UserItemPtr& item);
    void SetRaceboundItem(const std::string& monsterId, const UserItemPtr& item);
    void Clear();
    /// In place of what there was. Entries without an id or of an unknown kind are left out.
    void SetItems(const std::vector<UserItemPtr>& items);

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    /// False, with an error in the log, for an item that is here already or that the game data does not know.
    bool AddItem(const UserItemPtr& item);

    RecordsById<UserItem> _itemsById;
    RecordsById<UserItem> _stackableItems;
    std::unordered_map<std::string, int64_t> _itemCounts;
    Index _itemsByCategory;
    Index _itemsByKey;
    Index _itemsByRacebound;
    std::unordered_set<UserItemPtr> _recentlyAddedItems;
};

}  // namespace Ostrels

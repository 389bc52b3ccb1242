#include "client/state/user/UserItems.h"

#include "client/api/services/AccountServices.h"
#include "client/state/gamedata/ClientFragments.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

const UserItems::ItemList* Find(const UserItems::Index& index, const std::string& key) {
    const auto found = index.find(key);
    return found == index.end() ? nullptr : &found->second;
}

const UserItems::ItemList& FindOrNothing(const UserItems::Index& index, const std::string& key) {
    static const UserItems::ItemList nothing;
    const UserItems::ItemList* list = Find(index, key);
    return list ? *list : nothing;
}

void RemoveFrom(UserItems::Index& index, const std::string& key, const UserItemPtr& item) {
    const auto found = index.find(key);
    if (found != index.end()) std::erase(found->second, item);
}

}  // namespace

const UserItems::ItemList* UserItems::TryGetRaceboundItems(const std::string& monsterId) const {
    return Find(_itemsByRacebound, monsterId);
}
const UserItems::ItemList& UserItems::GetItemsByCategory(const std::string& category) const {
    return FindOrNothing(_itemsByCategory, category);
}
const UserItems::ItemList& UserItems::GetItemsByKey(const std::string& key) const {
    return FindOrNothing(_itemsByKey, key);
}

int64_t UserItems::GetTotalItemQuantity(const std::string& key) const {
    if (const UserItemPtr stack = _stackableItems.Find(key)) return stack->Quantity();
    const auto count = _itemCounts.find(key);
    return count == _itemCounts.end() ? 0 : count->second;
}

Engine::Task<> UserItems::InternalInitialize(Engine::CancellationToken token) {
    const auto request = ItemsService::GetUserItems();
    co_await request->Task;
    if (!BackendService::Tells(request, "inventory"))
        throw std::runtime_error("Failed to get user items " + request->Message());
    token.ThrowIfCancelled();
    SetItems(request->Result);
    InvokeActionOnMainThread([this] { OnUserItemsInitialized.Raise(*this); });
}

void UserItems::SetItems(const std::vector<UserItemPtr>& items) {
    Clear();
    for (const UserItemPtr& item : items) {
        if (item->IsValid()) {
            AddItem(item);
        } else {
            Logger::LogWarning("There is an user item with no id");
        }
    }
}

bool UserItems::AddItem(const UserItemPtr& item) {
    const ItemData* definition = item->GetItemData();
    if (!definition) {
        Logger::LogError("Item with id: " + item->ItemId + " does not exist");
        return false;
    }
    if (!_itemsById.Add(item->Id, item)) {
        Logger::LogError("Item with the same id: " + item->Id + " exists");
        return false;
    }
    if (item->IsConsumable && !_stackableItems.Add(item->ItemId, item)) {
        Logger::LogWarning("Item with the same source item id: " + item->ItemId + " exists");
    }
    ++_itemCounts[item->ItemId];
    _itemsByCategory[definition->Category].push_back(item);
    _itemsByKey[item->ItemId].push_back(item);
    SetRaceboundItem(item->Racebound, item);
    return true;
}

void UserItems::SetRaceboundItem(const std::string& monsterId, const UserItemPtr& item) {
    if (const UserItemPtr owned = _itemsById.Find(item->Id)) OnItemChanged.Raise(owned);
    if (monsterId.empty()) return;
    item->SetRacebound(monsterId);
    _itemsByRacebound[monsterId].push_back(item);
}

void UserItems::UpdateItem(const UserItemPtr& item) {
    Logger::Log("Updating item: " + item->ItemId + " with quantity: " + std::to_string(item->Quantity()));
    if (!item->GetItemData()) {
        Logger::LogError("Item with id: " + item->ItemId + " does not exist");
        return;
    }
    if (const UserItemPtr stack = _stackableItems.Find(item->ItemId)) {
        const int64_t previous = stack->Quantity();
        stack->SetQuantity(item->Quantity());
        OnItemChangeQuantity.Raise(stack, previous, stack->Quantity());
        if (stack->Quantity() == 0) RemoveItem(stack);
    } else if (item->Quantity() > 0) {
        if (!AddItem(item)) return;
        _recentlyAddedItems.insert(item);
        OnItemAdded.Raise(item);
        OnItemChangeQuantity.Raise(item, 0, item->Quantity());
    } else {
        OnItemChangeQuantity.Raise(item, 1, 0);
        RemoveItem(item);
    }
}

void UserItems::RemoveItem(const UserItemPtr& removed) {
    // The caller's record may be from before the last load.
    const UserItemPtr item = _itemsById.Find(removed->Id);
    if (!item) return;
    _stackableItems.Remove(item->ItemId);
    if (const auto count = _itemCounts.find(item->ItemId); count != _itemCounts.end()) --count->second;
    RemoveFrom(_itemsByRacebound, item->Racebound, item);
    RemoveFrom(_itemsByCategory, item->Category(), item);
    RemoveFrom(_itemsByKey, item->ItemId, item);
    _itemsById.Remove(item->Id);
    OnItemRemoved.Raise(item);
}

void UserItems::Clear() {
    _itemsById.Clear();
    _stackableItems.Clear();
    _itemCounts.clear();
    _itemsByCategory.clear();
    _itemsByKey.clear();
    _itemsByRacebound.clear();
    _recentlyAddedItems.clear();
}

}  // namespace Ostrels

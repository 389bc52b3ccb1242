#pragma once
#include <string>
#include <vector>

#include "client/state/RecordsById.h"
#include "client/state/user/UserItem.h"

namespace Ostrels {

/// A change of what the player owns: what an answer or an event gave and took. User::TakeIn applies it.
class ModifyItemsResponse {
public:
    struct UserItemResponse {
        UserItemPtr UserItem;     // its quantity is what the player owns now
        int64_t ModifiedQty = 0;  // what this change gave or took; 1 for a unique item
        int32_t Quantity = 0;     // the same as the backend wrote it
        int64_t Total = 0;
        std::string ConversionFrom;  // the item that the player had already and that was turned into this one

        /// Null when nothing was converted.
        const ItemData* ConversionFromItem() const;
        void Deserialize(const JsonNode& json);
    };

    const std::vector<UserItemResponse>& Rewards() const { return _rewards; }
    /// Holds one empty entry when the change took nothing.
    const std::vector<UserItemResponse>& ConsumedItems() const { return _consumedItems; }
    const UserItemResponse* Consumed() const { return _consumedItems.empty() ? nullptr : &_consumedItems[0]; }

    /// The state after the change: one entry for each id.
    const std::vector<UserItemResponse>& FinalItems() const { return _finalItems; }

    /// From a whole answer or event.
    void Deserialize(const JsonNode& json);

private:
    void AddFinalItems(const std::vector<UserItemResponse>& entries);

    std::vector<UserItemResponse> _rewards;
    std::vector<UserItemResponse> _consumedItems;
    std::vector<UserItemResponse> _finalItems;
};

}  // namespace Ostrels

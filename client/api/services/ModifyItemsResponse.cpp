#include "client/api/services/ModifyItemsResponse.h"

#include <algorithm>

#include "client/state/gamedata/GameDataModule.h"

namespace Ostrels {

void ModifyItemsResponse::UserItemResponse::Deserialize(const JsonNode& json) {
    UserItem = std::make_shared<Ostrels::UserItem>();
    UserItem->Deserialize(json);
    ModifiedQty = UserItem->Quantity();
    Quantity = json.GetInt("quantity");
    Total = json.GetLong("total");
    ConversionFrom = json.GetText("conversion_from");
    UserItem->SetQuantity(Total);
}

const ItemData* ModifyItemsResponse::UserItemResponse::ConversionFromItem() const {
    return GameDataModule::FindItem<ItemsData>(ConversionFrom);
}

void ModifyItemsResponse::Deserialize(const JsonNode& json) {
    _rewards = ReadAnswerList<UserItemResponse>(json, "rewards");
    const JsonNode* consumed = json.Find("consumed");
    AnswerParts::Read(consumed ? *consumed : JsonNode(JsonNode::Kind::Object), _consumedItems);
    _finalItems.clear();
    AddFinalItems(_rewards);
    AddFinalItems(_consumedItems);
}

void ModifyItemsResponse::AddFinalItems(const std::vector<UserItemResponse>& entries) {
    for (const UserItemResponse& entry : entries) {
        const auto isSame = [&](const UserItemResponse& other) { return other.UserItem->Id == entry.UserItem->Id; };
        if (entry.UserItem->IsValid() && std::ranges::none_of(_finalItems, isSame)) _finalItems.push_back(entry);
    }
}

}  // namespace Ostrels

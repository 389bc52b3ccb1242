#include "client/state/user/UserItem.h"

#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/TrainingCenterModule.h"
#include "client/state/user/User.h"

namespace Ostrels {

UserItem::UserItem(const ItemData& definition, int64_t quantity)
    : ItemId(definition.Id()),
      IsConsumable(definition.Consumable),
      IsUnique(definition.Unique),
      Burnable(true),
      IsFake(true) {
    SetQuantity(quantity);
}

const UserItemPtr& UserItem::DEFAULT() {
    static const UserItemPtr none = [] {
        auto item = std::make_shared<UserItem>();
        item->Burnable = true;
        return item;
    }();
    return none;
}

const ItemData* UserItem::GetItemData() const {
    return GameDataModule::FindItem<ItemsData>(ItemId);
}
std::string UserItem::Name() const {
    const ItemData* definition = GetItemData();
    return definition ? definition->GetName() : "";
}
std::string UserItem::Description() const {
    const ItemData* definition = GetItemData();
    return definition ? definition->GetDescription() : "";
}
std::string UserItem::Category() const {
    const ItemData* definition = GetItemData();
    return definition ? definition->Category : "";
}
bool UserItem::IsEnabled() const {
    const ItemData* definition = GetItemData();
    return definition && definition->Enabled();
}

bool UserItem::IsEquipped() const {
    const TrainingCenterModule* const trainingCenter = GameCore::TrainingCenter();
    UserMonsterPresetPtr wearer;
    return trainingCenter && trainingCenter->Presets().TryGetPresetIfItemIsEquipped(Id, wearer);
}

JsonNode UserItem::Serialize() const {
    return MakeObject({{"id", Id},
                       {"key", ItemId},
                       {"racebound", Racebound},
                       {"burnable", Burnable},
                       {"quantity", Quantity()},
                       {"consumable", IsConsumable},
                       {"equipped", IsEquipped()},
                       {"enable", IsEnabled()},
                       {"soulbound", Soulbound},
                       {"skill_key", _tamerSkillKey},
                       {"unique", IsUnique},
                       {"rarity", Rarity}});
}

}  // namespace Ostrels

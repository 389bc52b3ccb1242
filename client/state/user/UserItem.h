#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "client/api/AnswerRecord.h"

namespace Ostrels {

class ItemData;

/// One entry of the player's inventory. A consumable is a stack with a quantity; of anything else every copy is an
/// entry of its own.
class UserItem : public AnswerRecord<UserItem> {
public:
    std::string Id;      // of this entry
    std::string ItemId;  // what it is: an id in ItemsData
    bool IsConsumable = false;
    bool IsUnique = false;  // there is at most one, so the quantity always reads 1
    bool Soulbound = false;
    bool Burnable = false;
    std::string Racebound;  // the creature that it is bound to; empty when free
    std::string Rarity;
    bool IsFake = false;  // made from a definition, not owned

    UserItem() = default;
    /// Something that nobody owns, to show it.
    UserItem(const ItemData& definition, int64_t quantity);

    /// Stands for no item.
    static const std::shared_ptr<UserItem>& DEFAULT();

    int64_t Quantity() const { return IsUnique ? 1 : _quantity; }
    void SetQuantity(int64_t quantity) { _quantity = IsUnique ? 1 : quantity; }
    void SetRacebound(const std::string& monsterId) { Racebound = monsterId; }
    bool IsValid() const { return !Id.empty(); }
    /// Whether some preset holds it as an accessory.
    bool IsEquipped() const;

    // From the definition; null or empty for an unknown item.
    const ItemData* GetItemData() const;
    std::string Name() const;
    std::string Description() const;
    std::string Category() const;
    bool IsEnabled() const;

    JsonNode Serialize() const;

private:
    friend class AnswerRecord<UserItem>;

    std::string _tamerSkillKey;
    int64_t _quantity = 0;

    static constexpr std::tuple Fields{AnswerField{"id", &UserItem::Id},
                                       AnswerField{"key", &UserItem::ItemId},
                                       AnswerField{"racebound", &UserItem::Racebound},
                                       AnswerField{"consumable", &UserItem::IsConsumable},
                                       AnswerField{"soulbound", &UserItem::Soulbound},
                                       AnswerField{"burnable", &UserItem::Burnable},
                                       AnswerField{"skill_key", &UserItem::_tamerSkillKey},
                                       AnswerField{"unique", &UserItem::IsUnique},
                                       AnswerField{"quantity", &UserItem::_quantity},
                                       AnswerField{"rarity", &UserItem::Rarity}};
};

using UserItemPtr = std::shared_ptr<UserItem>;

}  // namespace Ostrels

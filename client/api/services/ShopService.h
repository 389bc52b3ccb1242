#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"
#include "client/api/services/ModifyItemsResponse.h"

namespace Ostrels {

class ItemPackageData;
class ItemPackagesData;

/// An offer of a shop.
class ShopPackage : public AnswerRecord<ShopPackage> {
public:
    std::string Id;
    std::string ConsumableId;  // the currency
    int32_t ConsumableQty = 0;
    std::string Type;
    std::string PackageId;  // what the player gets
    bool Enable = false;
    // How often the player has bought it, and how often that is allowed; 0 is without limit.
    int32_t WeeklyCount = 0;
    int32_t DailyCount = 0;
    int32_t AccountCount = 0;
    int32_t DailyLimit = 0;
    int32_t WeeklyLimit = 0;
    int32_t AccountLimit = 0;
    std::string BonusPackageId;
    std::string FirstTimePackageId;  // comes on top of the first purchase
    bool Featured = false;
    std::string ShopId;

    bool IsLimitReached() const {
        return (DailyLimit > 0 && DailyCount >= DailyLimit) || (WeeklyLimit > 0 && WeeklyCount >= WeeklyLimit) ||
               (AccountLimit > 0 && AccountCount >= AccountLimit);
    }
    bool IsFirstTimeBuy() const { return !FirstTimePackageId.empty() && AccountCount == 0; }
    std::string Price() const { return std::to_string(ConsumableQty); }

    // Found at the first question and kept; a blank one for an unknown package.
    const ItemPackageData& ItemPackage() const;
    const ItemPackageData& FirstTimePackage() const;
    const ItemPackageData& BonusPackage() const;
    static const ItemPackagesData* ItemsPackagesData();

    void IncrementPurchaseCount() {
        IncrementWeeklyCount();
        IncrementDailyCount();
        IncrementAccountCount();
    }
    void IncrementAccountCount() { ++AccountCount; }
    void IncrementDailyCount() { ++DailyCount; }
    void IncrementWeeklyCount() { ++WeeklyCount; }

    static constexpr std::tuple Fields{AnswerField{"id", &ShopPackage::Id},
                                       AnswerField{"consumable_id", &ShopPackage::ConsumableId},
                                       AnswerField{"consumable_qty", &ShopPackage::ConsumableQty},
                                       AnswerField{"type", &ShopPackage::Type},
                                       AnswerField{"package_id", &ShopPackage::PackageId},
                                       AnswerField{"enable", &ShopPackage::Enable},
                                       AnswerField{"weekly_count", &ShopPackage::WeeklyCount},
                                       AnswerField{"daily_count", &ShopPackage::DailyCount},
                                       AnswerField{"account_count", &ShopPackage::AccountCount},
                                       AnswerField{"daily_limit", &ShopPackage::DailyLimit},
                                       AnswerField{"weekly_limit", &ShopPackage::WeeklyLimit},
                                       AnswerField{"account_limit", &ShopPackage::AccountLimit},
                                       AnswerField{"bonus_package_id", &ShopPackage::BonusPackageId},
                                       AnswerField{"first_time_package_id", &ShopPackage::FirstTimePackageId},
                                       AnswerField{"featured", &ShopPackage::Featured},
                                       AnswerField{"shop_id", &ShopPackage::ShopId}};

private:
    mutable const ItemPackageData* _itemPackage = nullptr;
    mutable const ItemPackageData* _firstTimePackage = nullptr;
    mutable const ItemPackageData* _bonusPackage = nullptr;
};
using ShopPackagePtr = std::shared_ptr<ShopPackage>;

class StoreShop : public AnswerRecord<StoreShop> {
public:
    std::vector<ShopPackagePtr> ShopPackages;
    std::string Id;

    static constexpr std::tuple Fields{AnswerField{"shop_packages", &StoreShop::ShopPackages},
                                       AnswerField{"id", &StoreShop::Id}};
};

struct ShopBuyResult {
    ModifyItemsResponse Items;
    void Deserialize(const JsonNode& json) { Items.Deserialize(json); }
};

class ShopService : public BackendService {
public:
    static constexpr const char* DefaultShop = "game_shop";

    // Null, with an error in the log, without any id.
    static Handle<StoreShop> GetShopItems(const std::string& shopId);
    static Handle<StoreShop> GetShopItems(const std::vector<std::string>& ids);
    static Handle<StoreShop> GetStoreShopItems() { return GetShopItems(std::string(DefaultShop)); }
    static Handle<ShopBuyResult> BuyItem(const std::string& itemId);
};

}  // namespace Ostrels

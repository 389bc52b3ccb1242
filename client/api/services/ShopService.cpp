#include "client/api/services/ShopService.h"

#include "client/GameCore.h"
#include "client/api/services/CountsForMissions.h"
#include "client/state/gamedata/GameDataModule.h"

namespace Ostrels {
namespace {

const ItemPackageData& FindPackage(const std::string& id, const ItemPackageData*& known) {
    if (!known) known = &ItemPackageData::Get(id);
    return *known;
}

}  // namespace

const ItemPackageData& ShopPackage::ItemPackage() const {
    return FindPackage(PackageId, _itemPackage);
}
const ItemPackageData& ShopPackage::FirstTimePackage() const {
    return FindPackage(FirstTimePackageId, _firstTimePackage);
}
const ItemPackageData& ShopPackage::BonusPackage() const {
    return FindPackage(BonusPackageId, _bonusPackage);
}
const ItemPackagesData* ShopPackage::ItemsPackagesData() {
    const GameDataModule* gameData = GameCore::GameData();
    return gameData ? gameData->ItemsPackages() : nullptr;
}

BackendService::Handle<StoreShop> ShopService::GetShopItems(const std::string& shopId) {
    if (shopId.empty()) {
        Logger::LogError("Shop ID cannot be null or empty.");
        return nullptr;
    }
    return Get<StoreShop>("/shop/" + Escape(shopId), Whole<StoreShop>);
}

BackendService::Handle<StoreShop> ShopService::GetShopItems(const std::vector<std::string>& ids) {
    if (ids.empty()) {
        Logger::LogError("Shop ID cannot be null or empty.");
        return nullptr;
    }
    return Post<StoreShop>("/shop/by-ids", MakeObject({{"ids", MakeArray(ids)}}), Whole<StoreShop>);
}

BackendService::Handle<ShopBuyResult> ShopService::BuyItem(const std::string& itemId) {
    return CountsForMissions(PostDeed<ShopBuyResult>(
        "/shop/buy", MakeObject({{"shopPackageId", itemId}, {"shopId", DefaultShop}}), Whole<ShopBuyResult>));
}

}  // namespace Ostrels

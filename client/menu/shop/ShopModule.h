#pragma once
#include <optional>
#include <string>
#include <vector>

#include "client/api/services/ShopService.h"
#include "client/state/PlayerDataModule.h"
#include "engine/world/Event.h"

namespace Ostrels {

/// The offers of the shop. Purchases keep their counters in step until the next load; whoever buys applies the items of
/// the answer.
class ShopModule : public PlayerDataModule {
public:
    /// After each successful load.
    Engine::Event<ShopModule&> OnInitialized;
    /// After each successful purchase; null for an offer that is not here any more.
    Engine::Event<const ShopPackagePtr&, const ShopBuyResult&> OnItemBought;

    /// Null before the first load.
    const StoreShop* CurrentShop() const { return _currentShop ? &*_currentShop : nullptr; }
    /// Null for an offer that is not here any more.
    ShopPackagePtr FindOffer(const std::string& id) const;
    /// The names of the shop's tabs, in their order.
    const std::vector<std::string>& ShopFilters() const { return _shopFilters; }

    RequestHandlePtr<ShopBuyResult> BuyItem(const std::string& itemId);

    std::vector<ModuleType> GetDependencies() override;

private:
    Engine::Task<> LoadForPlayer(Engine::CancellationToken token) override;
    bool FollowsDeeds() const override { return true; }
    void SetAvailableShops();

    std::vector<std::string> _shopNames, _shopFilters;
    std::optional<StoreShop> _currentShop;
};

}  // namespace Ostrels

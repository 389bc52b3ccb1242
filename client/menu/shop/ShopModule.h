#pragma once
#include <optional>
#include <string>
#include <vector>

#include "client/api/services/ShopService.h"
#include "client/state/DataInitializer.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class User;

/// The offers of the shop. Purchases keep their counters in step until the next load; whoever buys applies the items of
/// the answer.
class ShopModule : public DataInitializer, public IModule {
public:
    /// After each successful load.
    Engine::Event<ShopModule&> OnInitialized;
    /// After each successful purchase; null for an offer that is not here any more.
    Engine::Event<const ShopPackagePtr&, const ShopBuyResult&> OnItemBought;

    /// Null before the first load.
    const StoreShop* CurrentShop() const { return _currentShop ? &*_currentShop : nullptr; }
    /// The midnight after the last load, when daily offers come back; as CoreTime::GetUniversalTime.
    int64_t ValidUntil() const { return _validUntil; }
    /// The names of the shop's tabs, in their order.
    const std::vector<std::string>& ShopFilters() const { return _shopFilters; }

    RequestHandlePtr<ShopBuyResult> BuyItem(const std::string& itemId);

    void OnCreate() override { _isLoading = true; }
    void Dispose() override;
    std::vector<ModuleType> GetDependencies() override;
    void OnDependenciesReady() override;
    bool IsModuleLoading() override { return _isLoading; }

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override;
    void OnUserInitialized(const User& user);
    void SetAvailableShops();
    ShopPackagePtr FindOffer(const std::string& id) const;

    std::vector<std::string> _shopNames, _shopFilters;
    std::optional<StoreShop> _currentShop;
    int64_t _validUntil = 0;
    std::string _playerId;  // whose counters they are
    bool _isLoading = false;
    Engine::Subscription _userListener;
};

}  // namespace Ostrels

/*
 * Loads the player's offers and keeps them as the current shop until another load succeeds.
 * LoadForPlayer takes the shop names and filters from the remote config, awaits the backend and,
 * once the answer has passed its checks, replaces the shop and raises OnInitialized. BuyItem sends
 * a purchase and, on success, looks the offer up in the shop of that moment, raises its count and
 * tells the listeners.
 */
#include "client/menu/shop/ShopModule.h"

#include <algorithm>
#include <stdexcept>

#include "client/LocalizationKeys.h"
#include "client/state/user/User.h"
#include "common/json/JsonLists.h"
#include "framework/services/App.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

std::vector<ModuleType> ShopModule::GetDependencies() {
    return {typeid(User), typeid(RemoteConfig)};
}

void ShopModule::SetAvailableShops() {
    const Common::JsonNode* const section = Core::RemoteConfig()->Value()->Data.Find("Shop");
    // A missing section is replaced by a default node, so the reads below need no null test of
    // their own.
    const Common::JsonNode settings = section ? *section : Common::JsonNode();
    _shopNames = Common::TextsOf(settings, "Ids");
    if (_shopNames.empty()) {
        Logger::LogWarning("AvailableShops not found! Adding default 'game_shop'");
        _shopNames = {ShopService::DefaultShop};
    }
    _shopFilters = Common::TextsOf(settings, "Filters");
    if (_shopFilters.empty()) {
        Logger::LogWarning("ShopFilters not found! Adding default filters");
        _shopFilters = {"Currencies", "Daily", "Weekly", "Monsters"};
    }
}

Engine::Task<> ShopModule::LoadForPlayer(Engine::CancellationToken token) {
    SetAvailableShops();
    const auto request = ShopService::GetShopItems(_shopNames);
    co_await request->Task;
    // A load cancelled during the wait ends here and leaves the current shop as it was, though the
    // names and filters have already been replaced.
    token.ThrowIfCancelled();
    // Without an answer the offers that are here still hold.
    if (request->HasError()) throw std::runtime_error("No shop: " + request->Message());
    // Checked on the raw JSON before Result is taken over, so an answer without this key keeps the
    // old shop too.
    if (!request->JsonMessage().Find("shop_packages")) throw std::runtime_error("The shop has no offers");
    _currentShop = request->Result;
    InvokeActionOnMainThread([this] { OnInitialized.Raise(*this); });
}

ShopPackagePtr ShopModule::FindOffer(const std::string& id) const {
    if (!_currentShop) return nullptr;
    const auto offer =
        std::ranges::find_if(_currentShop->ShopPackages, [&](const auto& each) { return each->Id == id; });
    return offer == _currentShop->ShopPackages.end() ? nullptr : *offer;
}

RequestHandlePtr<ShopBuyResult> ShopModule::BuyItem(const std::string& itemId) {
    const RequestHandlePtr<ShopBuyResult> request = ShopService::BuyItem(itemId);
    // Captures the id and not the offer, because a load may replace the shop before the answer
    // comes. The count is then raised on the package that is current, if there is one.
    request->OnComplete.Add([this, itemId](const RequestHandle<ShopBuyResult>& answer) {
        if (!BackendService::HasSucceeded(answer)) return;
        const ShopPackagePtr offer = FindOffer(itemId);
        if (offer) offer->IncrementPurchaseCount();
        OnItemBought.Raise(offer, answer.Result);
    });
    request->OnError.Add([](const ResponseHandle& response) {
        Core::App()->ShowErrorPopup(LocalizationKeys::GetErrorTranslation("error_buying_item"));
        Logger::LogError("Error buying item: " + response.Message());
    });
    return request;
}

}  // namespace Ostrels

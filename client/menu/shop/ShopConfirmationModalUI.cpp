/*
 * Shows one offer with its price, decides whether it can be bought, and sends the purchase. The
 * offer comes in as custom data, and Initialize draws everything from _shopPackage. Changes to the
 * shop or to the user's items run Initialize again, so price, hint and button follow them.
 * CanPurchase decides both whether the button is enabled and whether a press goes through.
 */
#include "client/menu/shop/ShopConfirmationModalUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/menu/shop/ShopModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void ShopConfirmationModalUI::InitialSetup() {
    UIContent::InitialSetup();
    if (!_loadingScreen) return;
    _loadingScreen->Initialize();
    _loadingScreen->Owner().SetActive(false);
}

void ShopConfirmationModalUI::ListenToChanges() {
    ShopModule* const shops = GameCore::Shops();
    if (!shops) return;
    const auto update = [this, shops](const auto&) {
        // A reload may bring new objects for the same offers, so the offer is looked up again by
        // its id. If it is gone, the one already shown stays.
        if (const ShopPackagePtr offer = shops->FindOffer(_shopPackage->Id)) _shopPackage = offer;
        Initialize();
    };
    _offerListener = shops->OnInitialized.Subscribe(update);
    _moneyListener = GameCore::User()->Items().OnUserItemsInitialized.Subscribe(update);
}

void ShopConfirmationModalUI::OnUIUpdateCustomData(std::any& customData) {
    const auto* const package = std::any_cast<ShopPackagePtr>(&customData);
    if (!package || !*package) {
        Logger::LogError("ShopConfirmationModalUI: No ShopPackage data received");
        return;
    }
    _shopPackage = *package;
    Initialize();
    // Listening starts after _shopPackage is set, because the listeners read its id without a
    // test.
    ListenToChanges();
}

void ShopConfirmationModalUI::Initialize() {
    if (_shopItemPackageUI) _shopItemPackageUI->Initialize(_shopPackage);
    // An offer without a currency id is free: it shows a text for the price, hides the icon and
    // needs no balance.
    const bool isFree = _shopPackage->ConsumableId.empty();
    if (_consumableQty) {
        _consumableQty->SetText(isFree ? LocalizationKeys::GetShopTranslation("free") : _shopPackage->Price());
    }
    if (_consumableIconContainer) {
        _consumableIconContainer->SetActive(!isFree);
        ItemIcon::Show(_shopPackage->ConsumableId, _consumableIconContainer.Get());
    }
    SetupBuyButton();
}

void ShopConfirmationModalUI::SetupBuyButton() {
    _buyButton->Setup([this] { OnBuyButtonClicked(); });
    _buyButton->SetInteractable(CanPurchase());
    if (!_hint) return;
    std::string hint;
    // The limit comes before the balance, since more money would not help once it is reached.
    if (_shopPackage->IsLimitReached()) {
        hint = LocalizationKeys::GetShopTranslation("limit_reached");
    } else if (!HasSufficientBalance()) {
        hint = LocalizationKeys::GetShopTranslation(
            "not_enough", {"CURRENCY", LocalizationKeys::GetCurrencyTranslation(_shopPackage->ConsumableId)});
    }
    _hint->SetText(hint);
}

bool ShopConfirmationModalUI::CanPurchase() const {
    return _shopPackage->Enable && !_shopPackage->IsLimitReached() && HasSufficientBalance();
}

bool ShopConfirmationModalUI::HasSufficientBalance() const {
    return _shopPackage->ConsumableId.empty() ||
           GameCore::User()->Items().HasEnoughQuantity(_shopPackage->ConsumableId, _shopPackage->ConsumableQty);
}

void ShopConfirmationModalUI::OnBuyButtonClicked() {
    ShopModule* const shops = GameCore::Shops();
    if (!_shopPackage || !shops) {
        Logger::LogError("Cannot buy: ShopPackage or ShopModule is null");
        return;
    }
    // Checked again at the press, as the button's state dates from the last Initialize. A disabled
    // offer ends here without a warning of its own.
    if (!CanPurchase()) {
        if (_shopPackage->IsLimitReached()) {
            Logger::LogWarning("Cannot buy: Purchase limit reached");
        } else if (!HasSufficientBalance()) {
            Logger::LogWarning("Cannot buy: Insufficient balance");
        }
        return;
    }
    const auto request = shops->BuyItem(_shopPackage->Id);
    request->OnError.Add([](const ResponseHandle&) { Logger::LogError("Failed to buy shop package"); });
    CoveredRequest::Run<ShopBuyResult>(
        request, _loadingScreen.Get(), {},
        [popup = Engine::Ref(this), rewardsScreenTag = _rewardsScreenTag](const ShopBuyResult& result) {
            if (popup) UINavigation::Instance()->Close(Context::DefaultContextId, *popup->_uiNodeHandler);
            CoveredRequest::TakeIn(result.Items, rewardsScreenTag);
        });
}

}  // namespace Ostrels

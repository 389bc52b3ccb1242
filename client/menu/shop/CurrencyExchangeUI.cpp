/*
 * Lets the player choose how much of one currency to give and sends the exchange to the server. On
 * waking it looks up both currency ids, then the owned quantity, which caps the amount. The step
 * and maximum buttons go through SetAmount, which keeps the stored amount, both labels and the
 * exchange button in step. A successful answer is taken into the user's items before the player is
 * told.
 */
#include "client/menu/shop/CurrencyExchangeUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/GameTables.h"
#include "client/LocalizationKeys.h"
#include "client/NodeIds.h"
#include "client/api/services/AccountServices.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"

namespace Ostrels {
namespace {

void TellSuccess() {
    BasePopUpCustomData data;
    data.Message = LocalizationKeys::GetShopTranslation("exchange_successful");
    data.ConfirmText = LocalizationKeys::GetOkButtonTranslation();
    data.HideCancel = true;
    // The error pop-up serves for good news too, with its cancel button hidden.
    UINavigation::Instance()->GoNext(Context::DefaultContextId, NodeIds::ErrorTag, data);
}

}  // namespace

void CurrencyExchangeUI::MonoAwake() {
    UIContent::MonoAwake();
    GetItemKeys();
    const int64_t owned = GameCore::User()->Items().GetTotalItemQuantity(_primaryCurrencyId);
    // Amounts are 32 bits wide here, so a larger holding is capped at INT32_MAX instead of
    // wrapping around.
    _primaryCurrencyMaxQty = static_cast<int32_t>(std::min<int64_t>(owned, INT32_MAX));
    UpdateLabels();
    // The step must not run over the end of the number.
    _moreCurrency->Setup([this] {
        // With 25 owned and a step of 10 the amount goes 0, 10, 20, 25, as the last step is cut to
        // the 5 that are left.
        SetAmount(_primaryCurrencyQty + std::min(_arrowsAmountRate, _primaryCurrencyMaxQty - _primaryCurrencyQty));
    });
    _lessCurrency->Setup([this] { SetAmount(std::max(_primaryCurrencyQty - _arrowsAmountRate, 0)); });
    _maxCurrency->Setup([this] { SetAmount(_primaryCurrencyMaxQty); });
    _exchangeButton->Setup([this] { OnExchange(); });
}

void CurrencyExchangeUI::GetItemKeys() {
    std::shared_ptr<const ItemKeys> keys;
    // Without the configuration both ids stay empty.
    if (!Core::Configurations()->TryGetConfiguration(keys)) return;
    keys->TryGetValue(_primaryCurrencyKey, _primaryCurrencyId);
    keys->TryGetValue(_secondaryCurrencyKey, _secondaryCurrencyId);
}

void CurrencyExchangeUI::SetAmount(int32_t amount) {
    _primaryCurrencyQty = amount;
    UpdateLabels();
}

void CurrencyExchangeUI::UpdateLabels() {
    int64_t received = 0;
    if (_useMultiplication) {
        received = int64_t{_primaryCurrencyQty} * _exchangeRate;
    } else if (_exchangeRate != 0) {
        // Whole division drops the rest: 20 at a rate of 3 gives 6, where multiplying gives 60. A
        // rate of 0 skips the division and shows 0.
        received = _primaryCurrencyQty / _exchangeRate;
    }
    _primaryCurrencyQtyLabel->SetText(std::to_string(_primaryCurrencyQty));
    _secondaryCurrencyQtyLabel->SetText(std::to_string(received));
    _exchangeButton->SetInteractable(_primaryCurrencyQty > 0);
}

void CurrencyExchangeUI::OnExchange() {
    if (_primaryCurrencyQty <= 0) return;
    const auto request = ItemsService::ExchangeUserItems(_primaryCurrencyId, _secondaryCurrencyId, _primaryCurrencyQty);
    // The request already has its amount; going back to 0 also disables the button, so a second
    // press sends nothing.
    SetAmount(0);
    CoveredRequest::Run<ModifyItemsResponse>(request, _loadingView.Get(),
                                             LocalizationKeys::GetErrorTranslation("error_exchange"),
                                             [](const ModifyItemsResponse& change) {
                                                 GameCore::User()->TakeIn(change);
                                                 TellSuccess();
                                             });
}

}  // namespace Ostrels

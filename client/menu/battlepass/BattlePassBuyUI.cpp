/*
 * Shows the offer of a battle pass and buys its premium track. The pass comes in as custom data,
 * its id selects the layout to load, and the offer component in that layout receives the pass and
 * a buy handler. Buying checks the balance, sends the request under the loading view, takes the
 * result into the user's state and goes back.
 */
#include "client/menu/battlepass/BattlePassBuyUI.h"

#include "client/LocalizationKeys.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/state/user/UserItems.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/services/App.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

void BattlePassBuyContentUI::SetBattlePass(const UserBattlePass& battlePass) {
    ItemIcon::Show(battlePass.UnlockItemId, _currencyIcon.Get());
    _price->SetText(std::to_string(battlePass.UnlockItemQuantity));
}

void BattlePassBuyUI::MonoAwake() {
    _loadingView->Initialize();
    _loadingView->Owner().SetActive(false);
}

void BattlePassBuyUI::OnUIUpdateCustomData(std::any& customData) {
    const auto* const pass = std::any_cast<UserBattlePassPtr>(&customData);
    // Data of another type or a null pass is ignored, and the screen keeps what it shows.
    if (!pass || !*pass) return;
    using State = SingleAssetLoader::CompleteLoadState;
    // The id "s1" loads "BattlePass/s1_buy.prefab". The callback holds the shared pointer, so the
    // pass lives until the load ends.
    _singleAssetLoader.LoadAsset<Engine::Template>("BattlePass/" + (*pass)->Id + "_buy.prefab",
                                                   [this, pass = *pass](const auto& layout, State state) {
                                                       if (state == State::Loaded) ShowOffer(pass, layout);
                                                   });
}

void BattlePassBuyUI::ShowOffer(const UserBattlePassPtr& battlePass,
                                const std::shared_ptr<const Engine::Template>& layout) {
    // Custom data may come again, so the earlier offer goes before the new one is made.
    ObjectsUtils::DestroyAllChildrenImmediate(*_container);
    Engine::SceneObject* const made = GetWorld().Instantiate(layout, _container.Get());
    auto* const offer = made ? made->Get<IBattlePassBuyContentUI>() : nullptr;
    if (!offer) return;
    // The button shares ownership of the pass, which therefore lasts as long as the handler.
    offer->BuyButton()->Setup([this, battlePass] { BuyPremium(*battlePass); });
    offer->SetBattlePass(*battlePass);
}

void BattlePassBuyUI::BuyPremium(const UserBattlePass& battlePass) {
    User& user = *GameCore::User();
    // With a price of 300 and 299 in hand, the popup appears and no request is sent.
    if (!user.Items().HasEnoughQuantity(battlePass.UnlockItemId, battlePass.UnlockItemQuantity)) {
        const LocalizationKeys::LocKeyValue currency{"CURRENCY",
                                                     LocalizationKeys::GetCurrencyTranslation(battlePass.UnlockItemId)};
        Core::App()->ShowErrorPopup(
            {.Message = LocalizationKeys::GetBattlePassTranslation("insufficient_currency_message", currency),
             .Title = LocalizationKeys::GetBattlePassTranslation("insufficient_currency_title", currency),
             .HideCancel = true});
        return;
    }
    const auto request = user.BattlePasses().BuyPremium(battlePass.Id);
    CoveredRequest::Run<UnlockBattlePassResult>(
        request, _loadingView.Get(), "",
        [](const UnlockBattlePassResult& result) { GameCore::User()->TakeIn(result); });
    // Last, when the cover lets the player go back.
    request->OnComplete.Add([self = Engine::Ref(this)](const RequestHandle<UnlockBattlePassResult>&) {
        // The screen may be gone when the answer comes; then there is nothing to go back from.
        if (self) UINavigationContextObjectUtils::GoBackToNavigationElement(self.Get());
    });
}

}  // namespace Ostrels

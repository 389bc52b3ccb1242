/*
 * Declares the modal that holds one offer from its opening to its purchase. The data handler fills
 * _shopPackage, the private methods draw and judge that offer, and two subscriptions have it drawn
 * again.
 */
#pragma once
#include "client/menu/shop/ShopItemPackageUI.h"
#include "client/widgets/LoadingViewUI.h"
#include "framework/ui/navigation/UIContent.h"

namespace Ostrels {

/// Asks whether to buy an offer, a ShopPackagePtr, and buys it.
class ShopConfirmationModalUI : public UIContent {
    ENGINE_CLASS(ShopConfirmationModalUI, UIContent) {
        // Fields not marked as required may be left unset, and the code tests for that before
        // using them.
        FIELD(_shopItemPackageUI);
        FIELD(_consumableIconContainer);
        FIELD(_consumableQty);
        FIELD(_buyButton, Engine::Required);
        FIELD(_rewardsScreenTag, Engine::Required);
        FIELD(_loadingScreen);
        FIELD(_hint);
    }

public:
    void InitialSetup() override;

protected:
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    void Initialize();
    void ListenToChanges();
    void SetupBuyButton();
    bool CanPurchase() const;
    bool HasSufficientBalance() const;
    void OnBuyButtonClicked();

    Engine::Ref<ShopItemPackageUI> _shopItemPackageUI;
    Engine::Ref<Engine::SceneObject> _consumableIconContainer;
    Engine::Ref<Engine::Text> _consumableQty;
    Engine::Ref<UIButton> _buyButton;
    int32_t _rewardsScreenTag = 0;
    Engine::Ref<LoadingViewUI> _loadingScreen;
    Engine::Ref<Engine::Text> _hint;  // why it can't be bought

    // Null until valid data arrives. CanPurchase and HasSufficientBalance read it untested, so
    // they must not run before that.
    ShopPackagePtr _shopPackage;
    Engine::Subscription _offerListener, _moneyListener;
};

}  // namespace Ostrels

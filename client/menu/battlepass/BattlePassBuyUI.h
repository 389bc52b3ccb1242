/*
 * Splits the purchase of a battle pass into an offer and the screen around it. The screen loads a
 * layout and reaches the offer in it only through the interface, so a pass can bring a component
 * of its own. The screen keeps the buying logic and puts its handler on the button that the offer
 * hands out.
 */
#pragma once
#include "client/assets/SingleAssetLoader.h"
#include "client/state/user/UserBattlePass.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/world/Template.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// What the offer of a battle pass implements; each pass has a template of its own.
class IBattlePassBuyContentUI {
public:
    virtual ~IBattlePassBuyContentUI() = default;
    virtual UIButton* BuyButton() = 0;
    virtual void SetBattlePass(const UserBattlePass& battlePass) = 0;
};

class BattlePassBuyContentUI : public MonoObject, public IBattlePassBuyContentUI {
    ENGINE_CLASS(BattlePassBuyContentUI, MonoObject) {
        FIELD(_buyButton, Engine::Required);
        FIELD(_price, Engine::Required);
        FIELD(_currencyIcon, Engine::Required);
    }

public:
    UIButton* BuyButton() override { return _buyButton.Get(); }
    void SetBattlePass(const UserBattlePass& battlePass) override;

private:
    Engine::Ref<UIButton> _buyButton;
    Engine::Ref<Engine::Text> _price;
    Engine::Ref<Engine::SceneObject> _currencyIcon;
};

/// Sells the premium track of a battle pass. Takes a UserBattlePassPtr.
class BattlePassBuyUI : public UIContent {
    ENGINE_CLASS(BattlePassBuyUI, UIContent) {
        FIELD(_container, Engine::Required);
        FIELD(_loadingView, Engine::Required);
    }

public:
    void BuyPremium(const UserBattlePass& battlePass);

    void MonoAwake() override;
    // The load callback holds a plain pointer to this screen, so the loader is disposed of
    // together with it.
    void MonoDestroy() override { _singleAssetLoader.Dispose(); }

protected:
    // The any must hold exactly a UserBattlePassPtr, since any_cast doesn't convert between types.
    void OnUIUpdateCustomData(std::any& customData) override;

private:
    void ShowOffer(const UserBattlePassPtr& battlePass, const std::shared_ptr<const Engine::Template>& layout);

    // Emptied before each offer is shown, so nothing lasting may be placed in it.
    Engine::Ref<Engine::SceneObject> _container;
    Engine::Ref<LoadingViewUI> _loadingView;
    SingleAssetLoader _singleAssetLoader;
};

}  // namespace Ostrels

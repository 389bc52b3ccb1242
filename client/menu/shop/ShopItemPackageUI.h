/*
 * Declares a grid cell that shows one shop offer through references to texts, images, buttons and
 * containers in the scene. The offer can be given directly through Initialize or come from the
 * grid through the OnUpdateContent override. Private helpers split the drawing into art,
 * background, first purchase and limit, while a loader and a subscription are kept as members for
 * the life of the cell.
 */
#pragma once
#include <functional>
#include <string>

#include "client/api/services/ShopService.h"
#include "client/assets/SingleAssetLoader.h"
#include "engine/ui/Image.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// One offer of the shop, a ShopPackagePtr: in the grid, in the featured place and in the question whether to buy it.
class ShopItemPackageUI : public GridViewCell {
    // The description, both buttons and the limit and sold-out parts are not marked Required, so
    // code that uses them has to reckon with an empty reference.
    ENGINE_CLASS(ShopItemPackageUI, GridViewCell) {
        FIELD(_title, Engine::Required);
        FIELD(_description);
        FIELD(_assetContainer, Engine::Required);
        FIELD(_backgroundContainer, Engine::Required);
        FIELD(_consumableIconContainer, Engine::Required);
        FIELD(_consumableQty, Engine::Required);
        FIELD(_rewardQty, Engine::Required);
        FIELD(_bonusQty, Engine::Required);
        FIELD(_buyButton);
        FIELD(_infoButton);
        FIELD(_limitContainer);
        FIELD(_limitText);
        FIELD(_soldOut);
        FIELD(_soldOutText);
        FIELD(_firstTimeBuyContainer, Engine::Required);
        FIELD(_firstTimeBuyQty, Engine::Required);
        FIELD(_firstTimeBuyConsumableIconContainer, Engine::Required);
    }

public:
    void Initialize(const ShopPackagePtr& package);
    // Returns a reference to the member, which shows another offer once the cell is filled again;
    // copy the pointer to hold on to this one.
    const ShopPackagePtr& GetShopPackage() const { return _shopPackage; }
    // Each takes the place of the action before.
    void SetActionButton(std::function<void()> action);
    void SetInfoAction(std::function<void()> action);

    void MonoAwake() override;
    void MonoDestroy() override;

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    // ShopModule raises its event of the same name with a null package when the offer is gone, so
    // a handler fed from it can't count on one.
    void OnItemBought(const ShopPackagePtr& package);
    void ShowIconArt();
    void ShowPreviewArt();
    void PlaceArt(Engine::SceneObject* art);
    void ShowBackground();
    void ShowFirstTimeBuy();
    void ShowLimit();

    Engine::Ref<Engine::Text> _title, _description;
    Engine::Ref<Engine::SceneObject> _assetContainer;
    Engine::Ref<Engine::Image> _backgroundContainer;
    Engine::Ref<Engine::SceneObject> _consumableIconContainer;
    Engine::Ref<Engine::Text> _consumableQty, _rewardQty, _bonusQty;
    Engine::Ref<UIButton> _buyButton, _infoButton;
    Engine::Ref<Engine::SceneObject> _limitContainer;
    Engine::Ref<Engine::Text> _limitText;
    Engine::Ref<Engine::SceneObject> _soldOut;  // lies over the offer while it can't be bought
    Engine::Ref<Engine::Text> _soldOutText;     // until when
    Engine::Ref<Engine::SceneObject> _firstTimeBuyContainer;
    Engine::Ref<Engine::Text> _firstTimeBuyQty;
    Engine::Ref<Engine::SceneObject> _firstTimeBuyConsumableIconContainer;

    // Shares the package object instead of copying it, so a purchase count raised on that object
    // elsewhere can be read here.
    ShopPackagePtr _shopPackage;
    Engine::Ref<Engine::SceneObject> _instanceContent;
    SingleAssetLoader _assetLoader;
    // Declared last and therefore destroyed first, before the loader and the content reference.
    Engine::Subscription _purchaseListener;
};

}  // namespace Ostrels

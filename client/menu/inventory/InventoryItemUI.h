/*
 * Declares the grid cell for one owned item. The grid drives it through OnUpdateContent, while the
 * page that owns the grid supplies the click action and two predicates that decide on marking and
 * graying. The cell stores no selection of its own, so the page's answer counts again at each
 * update.
 */
#pragma once
#include <functional>
#include <vector>

#include "client/menu/shared/RankLook.h"
#include "client/state/user/UserItem.h"
#include "client/widgets/GrayScaleEffect.h"
#include "engine/ui/Text.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// One entry of the inventory, a UserItemPtr.
class InventoryItemUI : public GridViewCell {
    ENGINE_CLASS(InventoryItemUI, GridViewCell) {
        FIELD(itemName, Engine::Required);
        FIELD(quantity, Engine::Required);
        FIELD(_content, Engine::Required);
        FIELD(actionButton, Engine::Required);
        FIELD(_soulboundIcon, Engine::Required);
        FIELD(_equippedIcon, Engine::Required);
        // This indicator, the selection mark and the gray effect may be absent; the code tests
        // each of them before use.
        FIELD(_recentlyAddedIndicator);
        FIELD(_selectedIndicator);
        FIELD(_grayScaleEffect);
        FIELD(_ranks);
        FIELD(_rankImage, Engine::Required);
        FIELD(_backgroundImages);
    }

public:
    using Resolver = std::function<bool(const UserItem&)>;

    /// Null before the first item.
    const UserItemPtr& GetItem() const { return _item; }
    // Asked for each item that the cell comes to show.
    void SetSelectionResolver(Resolver resolver) { _shouldSelect = std::move(resolver); }
    // A new resolver changes nothing on screen by itself; it is first asked at the next content
    // update.
    void SetGrayScaleResolver(Resolver resolver) { _shouldGray = std::move(resolver); }
    // Public so that the mark can follow a click at once, without a content update.
    void SetMarked(bool marked);
    void SetActionButton(std::function<void()> action) { actionButton->Setup(std::move(action)); }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void Initialize(const UserItemPtr& userItem);
    void SetItemIcon();
    void ShowTamerLarge(Engine::SceneObject& icon);
    void SetRank();
    void SetGrayScale(bool active);

    Engine::Ref<Engine::Text> itemName, quantity;
    Engine::Ref<Engine::SceneObject> _content;
    Engine::Ref<UIButton> actionButton;
    Engine::Ref<Engine::SceneObject> _soulboundIcon, _equippedIcon, _recentlyAddedIndicator, _selectedIndicator;
    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    std::vector<RankLook> _ranks;
    Engine::Ref<Engine::Image> _rankImage;
    std::vector<Engine::Ref<Engine::Image>> _backgroundImages;  // in the colour of the rarity

    UserItemPtr _item;
    // The ItemId that the present icon was made for. Together with _instanceIcon it decides
    // whether the icon can be kept, so both have to be set in the same step.
    std::string _iconOf;
    Resolver _shouldSelect, _shouldGray;
    Engine::Ref<Engine::SceneObject> _instanceIcon;
};

}  // namespace Ostrels

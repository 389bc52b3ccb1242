/*
 * Fills one inventory cell from the UserItemPtr that the grid hands over. Each update writes the
 * texts and badges first, then the icon and the rank colours, and last asks the two resolvers
 * whether the cell is marked and whether it is gray. The icon is the one part that is kept between
 * updates, as long as the item kind stays the same.
 */
#include "client/menu/inventory/InventoryItemUI.h"

#include "client/GameCore.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "client/widgets/SkillCardUI.h"
#include "engine/ui/CanvasElement.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"

namespace Ostrels {

void InventoryItemUI::OnUpdateContent(const GridViewItemData& itemData) {
    const auto* const item = itemData.As<UserItemPtr>();
    if (!item) {
        Logger::LogError("Incorrect item data");
        return;
    }
    Initialize(*item);
    // A resolver that was not set counts as "no", so such a cell is neither marked nor gray.
    SetMarked(_shouldSelect && _shouldSelect(**item));
    SetGrayScale(_shouldGray && _shouldGray(**item));
}

void InventoryItemUI::Initialize(const UserItemPtr& userItem) {
    _item = userItem;
    itemName->SetText(_item->Name());
    quantity->SetText(std::to_string(_item->Quantity()));
    // A single item shows no number: a quantity of 1 hides the label, 2 shows "2".
    quantity->Owner().SetActive(_item->Quantity() > 1);
    _soulboundIcon->SetActive(_item->Soulbound);
    _equippedIcon->SetActive(_item->IsEquipped());
    if (_recentlyAddedIndicator) {
        _recentlyAddedIndicator->SetActive(GameCore::User()->Items().IsRecentlyAdded(_item));
    }
    SetItemIcon();
    SetRank();
}

void InventoryItemUI::SetItemIcon() {
    // Cells are shown anew more often than they come to show something else.
    if (_iconOf == _item->ItemId && _instanceIcon) return;
    _iconOf = _item->ItemId;
    if (_grayScaleEffect) _grayScaleEffect->DestroyChildren(*_content);
    Engine::SceneObject* const icon = ItemIcon::Show(_item->ItemId, _content.Get());
    // If no icon could be made, this stays null, and the check at the top lets the next update try
    // again even for the same item.
    _instanceIcon = icon;
    if (!icon) return;
    if (auto* const card = icon->GetInChildren<SkillCardUI>(true)) card->SetState(IActionButton::State::UI);
    if (_item->Category() == "Tamers") ShowTamerLarge(*icon);
    if (_grayScaleEffect) _grayScaleEffect->AddObject(*icon);
}

// Doubles the icon's size inside a mask that fills the content area, so whatever sticks out is cut
// off. The mask is a child of _content and goes away with its other children when they are
// destroyed.
void InventoryItemUI::ShowTamerLarge(Engine::SceneObject& icon) {
    Engine::SceneObject& mask = GetWorld().CreateRect("TamerMask", _content.Get());
    mask.Stretch();
    mask.Add<Engine::ClipMask>();
    icon.SetParent(&mask);
    icon.SetLocalScale({2, 2, 2});
}

void InventoryItemUI::SetRank() {
    const RankLook* const look = RankLook::Show(_ranks, _item->Rarity, *_rankImage);
    // Without a look for this rarity the backgrounds keep the colour they had.
    if (!look) return;
    for (const Engine::Ref<Engine::Image>& image : _backgroundImages) image->SetColor(look->BackgroundColor);
}

void InventoryItemUI::SetGrayScale(bool active) {
    if (_grayScaleEffect) _grayScaleEffect->SetIntensity(active ? 1.0f : 0.0f);
}

void InventoryItemUI::SetMarked(bool marked) {
    if (_selectedIndicator) _selectedIndicator->SetActive(marked);
}

}  // namespace Ostrels

/*
 * Fills the accessory cells from the data the grid gives them. Each OnUpdateContent checks the
 * type of its element, looks up the AccessoryData behind the item and ends in either ShowAccessory
 * or ShowNoAccessory, the shared ways to draw a full and an empty slot. Data of a wrong type is
 * logged and not drawn.
 */
#include "client/menu/cells/AccessoryGridElements.h"

#include "client/LocalizationKeys.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/cells/CellContent.h"
#include "client/state/gamedata/Extensions.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

void AccessoryCell::ShowAccessory(const UserItemPtr& item, const AccessoryData& accessory) {
    ShowTexts(LocalizationKeys::GetAccessoryTranslation(accessory.Id()),
              LocalizationKeys::GetAccessoryDescription(accessory.Id()));
    const auto* const assets = Core::GetModule<MenuAssetsLoader>();
    std::shared_ptr<const Engine::Template> portrait;
    if (assets && assets->TryGetAccessoryPortrait(accessory.Id(), portrait)) SetPortrait(portrait);
    if (_accessoryStatsUI) _accessoryStatsUI->UpdateStats(item, accessory);
}

void AccessoryCell::ShowTexts(const std::string& name, const std::string& description) {
    SetText(name);
    if (!_description) return;
    _description->SetText(description);
    // ShowNoAccessory disables the description, so a cell that was empty before needs it switched
    // on again.
    _description->SetEnabled(true);
}

void AccessoryCell::ShowNoAccessory() {
    ShowPortrait(false);
    ShowText(false);
    if (_description) _description->SetEnabled(false);
    HideStats();
}

void AccessoryCell::HideStats() {
    if (_accessoryStatsUI) _accessoryStatsUI->ShowStats(false);
}

void SelectableAccessoryGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    const auto item = CellContent::Read<UserItemPtr>(itemData);
    // No data at all is a plain empty slot and goes on below. Data that is present but gives no
    // item, be it another type or a null pointer, is an error, and _userItem then keeps its former
    // value.
    if (itemData.Data.has_value() && !item) return CellContent::LogIncorrect(itemData, *this);
    _userItem = item;
    const AccessoryData* accessory = nullptr;
    if (item && UserItemExtensions::TryGetAccessoryData(*item, accessory)) {
        ShowAccessory(item, *accessory);
    } else {
        ShowNoAccessory();
    }
}

void SelectableEquippedAccessoryGridElement::OnSelected(bool selected) {
    SelectableUIElement::OnSelected(selected);
    if (_changeIcon) _changeIcon->SetActive(selected);
}

void SelectableEquipAccessoryGridElement::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    // The icon and the quantity are switched off before any return, so they stay hidden for an
    // empty or incorrect element too.
    if (_raceboundIcon) _raceboundIcon->SetActive(false);
    if (_quantityText) _quantityText->Owner().SetActive(false);
    if (!itemData.Data.has_value()) return ShowNoAccessory();
    const auto* const entry = itemData.As<EquipItem>();
    if (!entry) return CellContent::LogIncorrect(itemData, *this);
    // Stored before ShowEntry, which reads the Equipped flag from this copy.
    _equipItem = *entry;
    ShowEntry(entry->UserItem);
}

void SelectableEquipAccessoryGridElement::ShowEntry(const UserItemPtr& item) {
    const AccessoryData* accessory = nullptr;
    const bool isAccessory = UserItemExtensions::TryGetAccessoryData(*item, accessory);
    // The offer to empty the slot is an entry whose item is neither an accessory nor valid. A
    // valid item that is no accessory gets the empty look without the removal texts. The item
    // pointer itself must not be null, as it is dereferenced here.
    const bool isRemoveEntry = !isAccessory && !item->IsValid();
    if (_removeIcon) _removeIcon->SetActive(isRemoveEntry);
    if (_isEquippedIcon) _isEquippedIcon->SetActive(_equipItem.Equipped);
    SetGrayScaleEffect(_equipItem.Equipped);
    if (isAccessory) return ShowAccessory(item, *accessory);
    // Clears first and writes the removal texts after; in the other order the description would
    // end up disabled.
    ShowNoAccessory();
    if (isRemoveEntry) {
        ShowTexts(LocalizationKeys::GetAccessoryTranslation("remove_accessory"),
                  LocalizationKeys::GetAccessoryTranslation("remove_accessory_description"));
    }
}

}  // namespace Ostrels

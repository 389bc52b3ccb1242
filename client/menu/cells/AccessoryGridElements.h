// Cells that show an accessory: its picture, its texts and what it does to the stats of the edited preset.
#pragma once
#include "client/menu/grids/EquipRecords.h"
#include "client/menu/panels/StatPanels.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

class AccessoryData;

class AccessoryCell : public SelectableUIElement {
    ENGINE_CLASS(AccessoryCell, SelectableUIElement) {
        FIELD(_description);
        FIELD(_accessoryStatsUI);
    }

protected:
    void ShowAccessory(const UserItemPtr& item, const AccessoryData& accessory);
    void ShowTexts(const std::string& name, const std::string& description);
    void ShowNoAccessory();
    void HideStats();

private:
    Engine::Ref<Engine::Text> _description;
    Engine::Ref<AccessoryStatsUI> _accessoryStatsUI;
};

/// Takes a UserItemPtr; anything but an accessory shows an empty slot.
class SelectableAccessoryGridElement : public AccessoryCell {
    ENGINE_CLASS(SelectableAccessoryGridElement, AccessoryCell) {}

public:
    /// A UserItemPtr.
    std::any GetData() override { return _userItem; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    UserItemPtr _userItem;
};

/// An accessory slot of a preset.
class SelectableEquippedAccessoryGridElement : public SelectableAccessoryGridElement {
    ENGINE_CLASS(SelectableEquippedAccessoryGridElement, SelectableAccessoryGridElement) { FIELD(_changeIcon); }

protected:
    void OnSelected(bool selected) override;

private:
    Engine::Ref<Engine::SceneObject> _changeIcon;  // while it is the slot that is edited
};

/// An accessory to put into a slot, or the offer to empty it. Takes an EquipItem.
class SelectableEquipAccessoryGridElement : public AccessoryCell {
    ENGINE_CLASS(SelectableEquipAccessoryGridElement, AccessoryCell) {
        FIELD(_raceboundIcon);
        FIELD(_quantityText);
        FIELD(_removeIcon);
        FIELD(_isEquippedIcon);
    }

public:
    /// An EquipItem.
    std::any GetData() override { return _equipItem; }

protected:
    void OnUpdateContent(const GridViewItemData& itemData) override;

private:
    void ShowEntry(const UserItemPtr& item);

    Engine::Ref<Engine::SceneObject> _raceboundIcon;
    Engine::Ref<Engine::Text> _quantityText;
    Engine::Ref<Engine::SceneObject> _removeIcon;
    Engine::Ref<Engine::SceneObject> _isEquippedIcon;  // in another preset
    EquipItem _equipItem;
};

}  // namespace Ostrels

/*
 * Draws a reward into a frame: icon, quantity, label and, where the frame has one, the name. Both
 * SetItem overloads end in Show, but only the one for a Reward remembers it for the click action.
 * MakeFrame creates the frame such a component sits on.
 */
#include "client/menu/cells/ItemRewardUI.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/menu/shared/ItemIcon.h"
#include "client/state/gamedata/ClientFragments.h"

namespace Ostrels {
namespace {

constexpr const char* Currencies = "Currencies";

}  // namespace

void ItemRewardUI::Show(const std::string& itemId, int64_t quantity, const std::string& label) {
    ItemIcon::Show(itemId, _content.Get());
    // Quantities of 1 or less hide the text, while 5 shows as x5.
    _qty->Owner().SetActive(quantity > 1);
    _qty->SetText("x" + std::to_string(quantity));
    _label->SetText(label);
}

void ItemRewardUI::SetItem(const Reward& reward) {
    _currentReward = reward;
    const std::string category = reward.UserItem->Category();
    std::string label;
    // Conversion is tested first, so a duplicate turned into currency is still labelled as a
    // duplicate. Any other currency gets an empty label.
    if (reward.ConversionFromItem()) {
        label = LocalizationKeys::GetItemName("duplicated");
    } else if (category != Currencies) {
        label = LocalizationKeys::GetItemCategoryName(category);
    }
    Show(reward.UserItem->ItemId, reward.Quantity, label);
    if (_name) _name->SetText(reward.UserItem->Name());
}

void ItemRewardUI::SetItem(const ItemData& item, int32_t quantity) {
    Show(item.Id(), quantity, item.GetName());
}

void ItemRewardUI::SetClickAction(std::function<void(const Reward&)> action) {
    _onClickAction = std::move(action);
    // The action is kept even when the frame has no button to trigger it.
    if (!_button) return;
    _button->SetInteractable(true);
    _button->Setup([this] {
        // The reward is read at the time of the click, so the action may be set before the item,
        // and a later SetItem with a Reward needs no new setup.
        if (_currentReward && _onClickAction) _onClickAction(*_currentReward);
    });
}

void ItemRewardUI::OnUpdateContent(const GridViewItemData& itemData) {
    // Elements of another type are ignored, and the cell keeps what it showed.
    if (const auto* const reward = itemData.As<Reward>()) SetItem(*reward);
}

ItemRewardUI* ItemRewardUI::MakeFrame(const std::string& category, const std::string& rarity,
                                      Engine::SceneObject* parent) {
    const VisualAssetsLoader* const assets = GameCore::VisualAssetsLoader();
    Engine::SceneObject* frame = nullptr;
    if (!assets) return nullptr;
    // The rarity plays no part for currencies, which share one container.
    const bool isThere = category == Currencies ? assets->TryInstantiateRewardCurrencyContainerAsset(frame)
                                                : assets->TryInstantiateRewardContainerAsset(rarity, frame);
    if (!isThere) return nullptr;
    frame->SetParent(parent);
    return frame->Get<ItemRewardUI>();
}

}  // namespace Ostrels

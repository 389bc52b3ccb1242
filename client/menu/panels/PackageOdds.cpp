/*
 * Shows what a package may give and the odds of it, as plain rows, foldable lists, headings or
 * framed items. The foldable lists build a row from a template for each content, and the row fills
 * itself through its virtual Setup. Odds arrive in percent and are written by one shared helper,
 * so they look the same in each view.
 */
#include "client/menu/panels/PackageOdds.h"

#include <cstdio>

#include "client/GameCore.h"
#include "client/menu/cells/ItemRewardUI.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/TextTranslation.h"

namespace Ostrels {
namespace {

// Expects percent and not a fraction: 12.5 gives "12.50%", while 0.125 gives "0.13%" or "0.12%" by
// rounding. The buffer size limits the text to 31 characters.
std::string Percent(double value) {
    char text[32];
    std::snprintf(text, sizeof text, "%.2f%%", value);
    return text;
}

// The colour is a markup tag inside the text, so the label has to read rich text.
std::string HeadingOf(const std::string& category, const std::string& rarity) {
    return "<color=#FFAE00>" + category + " " + rarity + ":</color>";
}

}  // namespace

void ItemRewardsOddsUIText::Setup(const ItemPackageData::Content& content) {
    const ItemData& item = content.ItemData();
    // A quantity of 0 or 1 shows the bare name; from 2 on the item words the amount itself.
    _rewardName->SetText(content.Quantity >= 2 ? item.GetAmount(content.Quantity) : item.GetName());
    _rewardOdd->SetText(Percent(content.Probability()));
}

void ItemPackageOddsUIText::Setup(const ItemPackageData::Content& content) {
    ItemRewardsOddsUIText::Setup(content);
    SetRarityImage(content.ItemData().Rarity);
}

void ItemPackageOddsUIText::SetRarityImage(const std::string& rarity) {
    _rewardRarity->Owner().SetActive(!rarity.empty());
    Engine::SpriteRef sprite;
    const GlobalAssetLoader* const assets = GameCore::GlobalAssetsLoader();
    if (!rarity.empty() && assets && assets->TryGetItemRaritySprite(rarity, sprite)) _rewardRarity->SetSprite(sprite);
}

void CollapsibleOdds::Show(const std::string& title, const PackageContents& contents) {
    _collapseButton->Setup([this] { ToggleCollapse(); });
    _categoryText->SetText(title);
    // Clears the rows of an earlier call, which would otherwise stay above the new ones.
    ObjectsUtils::DestroyAllChildrenImmediate(*_rewardsOddsContainer);
    for (const ItemPackageData::Content& content : contents) {
        ItemRewardsOddsUIText* const row = GetWorld().Instantiate(_rewardsOddsTemplate, _rewardsOddsContainer.Get());
        // Makes the row visible whatever the active state of the template.
        row->Owner().SetActive(true);
        row->Setup(content);
    }
    _isCollapsed = false;
    SetContentVisibility(false);
}

void CollapsibleOdds::ToggleCollapse() {
    _isCollapsed = !_isCollapsed;
    SetContentVisibility(_isCollapsed);
    // The angle follows the state: 90 degrees when folded, -90 when open.
    _collapseButton->Owner().SetLocalEulerAngles({0, 0, _isCollapsed ? 90 : -90});
}

void CollapsibleOdds::SetContentVisibility(bool collapsed) {
    for (Engine::SceneObject* row : _rewardsOddsContainer->Children()) row->SetActive(!collapsed);
}

void ItemRewardsOddsTabs::Setup(const std::string& category, const std::string& rarity, double probability,
                                const PackageContents& contents) {
    Show(HeadingOf(category, rarity), contents);
    _probabilityText->SetText(Percent(probability));
}

void ItemRewardsOddsUIHeader::Setup(const std::string& category, const std::string& rarity, double probability) {
    _categoryText->SetText(HeadingOf(category, rarity));
    _probabilityText->SetText(Percent(probability));
}

void ItemRewardsOddsUI::Setup(const ItemPackageData::Content& content) {
    LoadReward(content.ItemData());
    _rewardName->SetText(content.ItemData().GetName());
    _rewardOdd->SetText(LocalizationKeys::GetTextTranslation("Odds") + " " + Percent(content.Probability()));
}

void ItemRewardsOddsUI::LoadReward(const ItemData& item) {
    ObjectsUtils::DestroyAllChildrenImmediate(*_itemRewardContainer);
    ItemRewardUI* const frame = ItemRewardUI::MakeFrame(item.Category, item.Rarity, _itemRewardContainer.Get());
    // Without a frame for this category and rarity the container stays empty.
    if (frame) frame->SetItem(item);
}

}  // namespace Ostrels

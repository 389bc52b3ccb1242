/*
 * Fills the information page of a gacha: name, optional description and a set of showcases. Every
 * showcase picks from the gacha's package the items of its own category and rarity, which are set
 * on the component, and builds one reward frame per item. With nothing to show it switches its own
 * object off.
 */
#include "client/menu/gacha/GachaInfoUI.h"

#include "client/LocalizationKeys.h"
#include "client/menu/cells/ItemRewardUI.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/state/gamedata/Extensions.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {

void GachaRewardShowcaseUI::Setup(const ItemPackageData& package) {
    LoadRewards(ItemPackageDataExt::GetItemsByCategoryAndRarity(package, _category, _rarity));
    _title->SetText("<color=#FFAE00>" + _rarity + "</color> " + LocalizationKeys::GetItemCategoryName(_category));
}

void GachaRewardShowcaseUI::LoadRewards(const std::vector<const ItemData*>& items) {
    // Set both ways, so a showcase that was hidden for one gacha comes back for the next.
    Owner().SetActive(!items.empty());
    // The old frames go before new ones are made; otherwise a second Setup would add to those of
    // the previous gacha.
    ObjectsUtils::DestroyAllChildrenImmediate(*_rewardsContainer);
    for (const ItemData* item : items) {
        ItemRewardUI* const frame = ItemRewardUI::MakeFrame(item->Category, item->Rarity, _rewardsContainer.Get());
        // An item for which no frame could be made is left out, and the others still appear.
        if (frame) frame->SetItem(*item);
    }
}

void GachaInfoUI::Setup(const GachaPtr& gacha) {
    _gacha = gacha;
    _name->SetText(GachaHelper::GetName(*gacha));
    if (_description) _description->SetText(GachaHelper::GetDescription(*gacha));
    for (const auto& showcase : _rewardShowcases) showcase->Setup(gacha->Package());
}

}  // namespace Ostrels

/*
 * Fills the screen with one tab for each pair that GachaOdds::Of makes of a gacha's package, in
 * that order, and removes the tabs of the gacha shown before.
 */
#include "client/menu/gacha/GachaOddsInfoUI.h"

#include "client/menu/gacha/GachaOdds.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"

namespace Ostrels {

void GachaOddsInfoUI::OnUIUpdateCustomData(std::any& customData) {
    // Anything but a GachaPtr that isn't null is ignored, and the tabs already there stay.
    if (const auto* gacha = std::any_cast<GachaPtr>(&customData); gacha && *gacha) LoadOdds(**gacha);
}

void GachaOddsInfoUI::LoadOdds(const Gacha& gacha) {
    ObjectsUtils::DestroyAllChildrenImmediate(*_rewardsOddsContainer);
    for (const GachaOdds::Pair& pair : GachaOdds::Of(gacha.Package())) {
        ItemRewardsOddsTabs* const tab = GetWorld().Instantiate(_rewardsOddsTabTemplate, _rewardsOddsContainer.Get());
        if (!tab) return;
        tab->Owner().SetActive(true);
        tab->Setup(GachaOdds::GetDisplayCategory(pair.Category), pair.Rarity, pair.Probability(), pair.Contents);
    }
}

}  // namespace Ostrels

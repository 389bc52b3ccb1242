/*
 * Builds the list of season rewards out of templates, in three levels: the page makes one entry
 * for each rank, the entry makes one icon for each package, and a text line goes with each icon.
 * The data comes from the ladder that MenuLeaderboardController holds. Each level only adds
 * objects and clears nothing, so it is meant to be filled once.
 */
#include "client/menu/leaderboard/LeaderboardSeasonalRewardsUI.h"

#include "client/LocalizationKeys.h"
#include "client/api/helpers/RankHelper.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/leaderboard/MenuLeaderboardController.h"
#include "client/state/gamedata/ItemPackages.h"
#include "engine/world/World.h"

namespace Ostrels {

void SeasonRewardUI::SetPackage(const ItemPackageData& package) {
    const auto* const icons = Core::GetModule<VisualAssetsLoader>();
    Engine::SceneObject* icon = nullptr;
    // The checks run from left to right: a package without an asset, or a missing loader, never
    // gets as far as making an icon.
    if (!package.Asset.empty() && icons && icons->TryInstantiateIconAsset(package.Asset, icon)) {
        icon->SetParent(_content.Get());
        icon->Stretch();
    }
    if (!_qty) return;
    // A package without an asset counts as 0 here, which hides the label; its name line can still
    // show the amount.
    const int32_t quantity = package.Asset.empty() ? 0 : package.CurrencyQuantity();
    _qty->Owner().SetActive(quantity > 0);
    _qty->SetText("x" + std::to_string(quantity));
}

void SeasonRewardsUI::SetReward(const LeaderboardSeasonalReward& reward) {
    SetRank(reward.RankId);
    SetPackages(reward.Packages());
}

void SeasonRewardsUI::SetRank(const std::string& rankId) {
    // One key serves both the translated label and the rank's picture, so the two cannot disagree.
    const std::string key = RankHelper::GetRankFrameKey(rankId);
    if (_rankLabel) _rankLabel->SetText(LocalizationKeys::GetRankRewardTranslation(key));
    const auto* const pictures = Core::GetModule<MenuAssetsLoader>();
    Engine::SpriteRef sprite;
    if (_rankFrame && pictures && pictures->TryGetRankIcon(key, sprite)) _rankFrame->SetSprite(sprite);
}

void SeasonRewardsUI::SetPackages(const std::vector<const ItemPackageData*>& packages) {
    // This guard covers the text lines as well: without the container or the template neither
    // icons nor names appear.
    if (!_packagesContainer || !_rewardTemplate) return;
    for (const ItemPackageData* const package : packages) {
        if (SeasonRewardUI* const shown = GetWorld().Instantiate(_rewardTemplate, _packagesContainer.Get()))
            shown->SetPackage(*package);
        const int32_t quantity = package->CurrencyQuantity();
        // For 50 of a package named "Gold" the line reads "- x50 Gold"; with a quantity of 0 it is
        // just "- Gold".
        SetName((quantity > 0 ? "- x" + std::to_string(quantity) + " " : "- ") + package->Name());
    }
}

void SeasonRewardsUI::SetName(const std::string& text) {
    if (!_rewardsGrid || !_nameLabel) return;
    if (Engine::Text* const line = GetWorld().Instantiate(_nameLabel, _rewardsGrid.Get())) line->SetText(text);
}

void LeaderboardSeasonalRewardsUI::MonoStart() {
    UIContent::MonoStart();
    // The ladder is read once, at the start, without waiting for an answer that is still on its
    // way. In that case nothing is filled in here.
    const auto* const controller = Core::GetModule<MenuLeaderboardController>();
    if (controller && controller->LeaderboardData()) Populate(controller->LeaderboardData()->SeasonalRewards);
}

// Adds to what is already there, so a second call would list the ranks twice.
void LeaderboardSeasonalRewardsUI::Populate(const std::vector<LeaderboardSeasonalReward>& rewards) {
    if (!_content || !_seasonRewardTemplate) return;
    for (const LeaderboardSeasonalReward& reward : rewards) {
        if (SeasonRewardsUI* const shown = GetWorld().Instantiate(_seasonRewardTemplate, _content.Get()))
            shown->SetReward(reward);
    }
}

}  // namespace Ostrels

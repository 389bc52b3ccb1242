/*
 * Runs the gacha screen: a banner of the grid chooses the gacha, Initialize fills what depends on
 * it, and a draw plays a film before its rewards are shown. Events of GachaModule keep the screen
 * current: a load refills the grid, a draw sets its gacha up again, and a claim refreshes the
 * milestone parts. The drawn items wait in _drawn during the film, and TakeRewards hands them to
 * the user when the film ends, another one starts or the screen is destroyed.
 */
#include "client/menu/gacha/GachaUI.h"

#include <algorithm>
#include <utility>

#include "client/LocalizationKeys.h"
#include "client/assets/ItemAssetsLoaders.h"
#include "client/assets/MenuAssetsLoader.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/menu/gacha/GachaOdds.h"
#include "client/menu/gacha/MilestoneBackground.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {
namespace {

const GachaData* FindData(const Gacha& gacha) {
    const GachaData* const data = GameDataModule::FindItem<GachasData>(gacha.Id);
    if (!data) Logger::LogError("Couldn't find gacha data for gacha: " + gacha.Id);
    return data;
}

/// The film's light tells the best of what was drawn before its card does.
std::string FilmOf(const Gacha& gacha, const ModifyItemsResponse& drawn) {
    // A smaller order is better: rewards of rarity B, S and A have the orders 3, 1 and 2, so S
    // wins and the clip's name ends in "_S". An unknown rarity has order 99 and can't win, and an
    // empty draw stays at B.
    std::string best = "B";
    for (const ModifyItemsResponse::UserItemResponse& reward : drawn.Rewards()) {
        const std::string& rarity = reward.UserItem->Rarity;
        if (GachaOdds::GetRarityOrder(rarity) < GachaOdds::GetRarityOrder(best)) best = rarity;
    }
    return "clips/" + gacha.Id + "_" + best;
}

}  // namespace

// --- Life ---

void GachaUI::MonoAwake() {
    _loadingScreen->Initialize();
    _loadingScreen->Owner().SetActive(false);
    GachaModule* const gachas = GameCore::Gachas();
    if (!gachas) return;
    _claimListener = gachas->OnGachaMilestoneStepClaimed.Subscribe(
        [this](const GachaMilestone& milestone, int32_t) { OnGachaMilestoneStepClaimed(milestone); });
    _drawListener = gachas->OnGachaOpened.Subscribe([this](const GachaPtr& gacha) { OnGachaOpened(gacha); });
    _loadListener = gachas->OnInitialized.Subscribe([this](const GachaModule&) { FillGrid(); });
}

void GachaUI::MonoStart() {
    // Set before FillGrid, so that the selection made there already finds the action.
    _gachaGridController->SetOnSelectAction([this](const SelectableGachaElement& banner) {
        if (banner.Gacha()) Initialize(banner.Gacha());
    });
    FillGrid();
}

void GachaUI::FillGrid() {
    // Read before the grid is built anew, so that a reload selects the same place again. A
    // negative index, as with no selection, becomes 0.
    const int32_t shown = std::max(_gachaGridController->GetSelectedIndex(), 0);
    _gachaGridController->InitializeGrid();
    _gachaGridController->SelectGridElement(shown, true);
}

void GachaUI::MonoDestroy() {
    // Covers a screen that is destroyed while the film still runs; otherwise the items would be
    // lost to the local state.
    TakeRewards();
}

// --- The chosen gacha ---

void GachaUI::Initialize(const GachaPtr& gacha) {
    // Tested before anything is changed, so a gacha without game data doesn't leave the screen
    // half filled.
    if (!FindData(*gacha)) return;
    _currentGacha = gacha;
    _gachaInfoUI->Setup(gacha);
    if (_tickets) _tickets->ShowItem(gacha->ConsumableId);
    // Makes the action for one screen tag. The gacha is captured by value, so the button opens the
    // one it was set up for.
    const auto open = [this, gacha](int32_t tag) {
        return [this, gacha, tag] { UINavigationContextObjectUtils::GoToNextNavigationElement(this, tag, gacha); };
    };
    _infoButton->Setup(open(_infoScreenTag));
    SetupDrawButton(*_openOneButton, gacha, 1);
    _openMultipleButton->Owner().SetActive(gacha->CanDrawMultiple());
    if (gacha->CanDrawMultiple()) SetupDrawButton(*_openMultipleButton, gacha, gacha->MultipleDraw);
    _milestonesButton->Setup(open(_milestonesScreenTag), LocalizationKeys::GetGachaMilestonesTitle());
    UpdateMilestonesNotification();
    UpdateBackground(*gacha);
}

void GachaUI::SetupDrawButton(GachaDrawButton& button, const GachaPtr& gacha, int32_t times) {
    // The cover is held in _requestCover because one action makes it and another ends it.
    button.Setup(
        gacha, times, [this] { _requestCover = std::make_unique<RequestCover>(_loadingScreen.Get()); },
        [this] { _requestCover.reset(); }, [this](const OpenGachaResult& result) { PlayVideo(result); });
}

void GachaUI::UpdateMilestonesNotification() {
    if (_milestonesNotification && _currentGacha) {
        _milestonesNotification->SetActive(GachaHelper::HasClaimableMilestones(_currentGacha));
    }
}

void GachaUI::UpdateBackground(const Gacha& gacha) {
    const GachaData* const data = FindData(gacha);
    if (!data) return;
    const VisualAssetsLoader* const assets = GameCore::VisualAssetsLoader();
    if (!assets) return Logger::LogError("VisualAssetsLoader not found", this);
    // The old pictures go only now that the data and the loader are known to be there; the earlier
    // returns keep them on screen.
    for (const auto& old : {_background, _cover}) {
        if (old) old->Destroy();
    }
    // Puts the pictures first among the container's children, the preview at index 0 and the icon
    // at 1.
    const auto place = [this](Engine::SceneObject* made, size_t index) {
        if (!made) return made;
        made->SetParent(_backgroundContainer.Get());
        made->Stretch();
        made->SetSiblingIndex(index);
        return made;
    };
    Engine::SceneObject* made = nullptr;
    assets->TryInstantiatePreviewAsset(data->Background, made);
    _background = place(made, 0);
    assets->TryInstantiateIconAsset(data->Background, made);
    _cover = place(made, 1);
    SetMilestoneBackground(gacha);
}

void GachaUI::SetMilestoneBackground(const Gacha& gacha) {
    if (!_milestoneBackgroundContainer) return;
    const GachaMilestoneStep* const step = GachaHelper::GetNextMilestoneToProgress(&gacha);
    // No next step hides the container, and it is switched on only after TryShow has set a
    // picture.
    if (!step) {
        _milestoneBackgroundContainer->SetActive(false);
    } else if (MilestoneBackground::TryShow(*step, *_milestoneBackgroundContainer)) {
        _milestoneBackgroundContainer->SetActive(true);
    }
}

void GachaUI::OnGachaOpened(const GachaPtr& gacha) {
    // The price and the milestones count anew.
    Initialize(gacha);
}

void GachaUI::OnGachaMilestoneStepClaimed(const GachaMilestone& milestone) {
    if (!_currentGacha) return;
    const auto& tracks = _currentGacha->Milestones;
    // The claimed track may belong to a gacha that isn't shown. The comparison is by id, since a
    // load can put new objects in place of the ones held here.
    if (std::ranges::find(tracks, milestone.Id, &GachaMilestone::Id) == tracks.end()) return;
    UpdateMilestonesNotification();
    SetMilestoneBackground(*_currentGacha);
}

// --- The draw ---

void GachaUI::PlayVideo(const OpenGachaResult& result) {
    // Hands over what an earlier film may still hold before _drawn is overwritten.
    TakeRewards();
    _drawn = result.Items;
    // Taken here because LoadAgainSince is to get the time of the draw, and not that of the film's
    // end.
    _drawnAt = std::chrono::steady_clock::now();
    VideoPlayer* const film = GetWorld().Instantiate(_videoPlayer, &Owner());
    const auto finish = [this] {
        // Copied first, since TakeRewards empties _drawn and the next screen still needs the
        // items. They are taken in before that screen opens, because GachaRewardsUI expects the
        // change to be applied already.
        const ModifyItemsResponse drawn = *_drawn;
        TakeRewards();
        UINavigationContextObjectUtils::GoToNextNavigationElement(this, _rewardsScreenTag, drawn);
    };
    // Without a film the same ending runs at once, so the rewards don't depend on it.
    if (!film) return finish();
    const std::string clip = FilmOf(*_currentGacha, result.Items);
    // A clip that the catalogue lacks is not set, and the player runs with what its prototype has.
    if (GetWorld().Assets().Has(clip, typeid(Engine::Template))) film->SetVideoClip(clip);
    // Going back stays blocked during the film; TakeRewards lifts the block.
    UINavigationContextObjectUtils::BlockGoBackNavigation(this);
    film->PlayVideo(finish);
}

void GachaUI::TakeRewards() {
    // Emptying _drawn before anything else makes a second call harmless, such as the one from
    // MonoDestroy after a film that ended normally.
    const auto drawn = std::exchange(_drawn, std::nullopt);
    if (!drawn) return;
    // The call may come from MonoDestroy, when the navigation can be gone already.
    if (UINavigation::Instance()) UINavigationContextObjectUtils::UnBlockGoBackNavigation(this);
    User* const user = GameCore::User();
    if (!user) return;
    user->TakeIn(*drawn);
    user->LoadAgainSince(_drawnAt);
}

}  // namespace Ostrels

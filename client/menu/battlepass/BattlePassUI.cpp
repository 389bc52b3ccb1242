/*
 * Runs the battle pass screen: it fills the level bar and the track from the enabled pass and
 * shows the chosen step with its preview and button. Choosing a cell leads to
 * SetActiveBattlePassStep, which draws everything from the present state of the step; after a
 * load, a claim or an unlock the current cell is selected anew for the same reason. MonoAwake
 * prepares the widgets and subscribes, and MonoStart does the first fill.
 */
#include "client/menu/battlepass/BattlePassUI.h"

#include "client/LocalizationKeys.h"
#include "client/assets/AssetRecords.h"
#include "client/menu/shared/CoveredRequest.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "framework/ui/navigation/UINavigation.h"

namespace Ostrels {

using StepState = UserBattlePassStep::StepState;

void BattlePassUI::MonoAwake() {
    _stepClaimVFX->Initialize();
    _loadingScreen->Initialize();
    _loadingScreen->Owner().SetActive(false);
    UserBattlePasses& passes = GameCore::User()->BattlePasses();
    _loadListener = passes.OnInitialized.Subscribe([this](const UserBattlePasses& loaded) {
        Initialize(loaded);
        SelectAgain();  // the player may be looking at another step than the next one
    });
    _claimListener = passes.OnBattlePassStepClaimed.Subscribe([this](const auto&, int32_t) { SelectAgain(); });
    _unlockListener = passes.OnBattlePassUnlocked.Subscribe([this](const UserBattlePassPtr& battlePass) {
        UpdatePremiumStates(*battlePass);
        SelectAgain();
    });
}

// Shows a pass that was already there before MonoAwake subscribed. If none is enabled yet,
// Initialize returns early and the OnInitialized handler fills the screen later.
void BattlePassUI::MonoStart() {
    Initialize(GameCore::User()->BattlePasses());
}

// A claim or an unlock changes the state of a step but not which one is chosen, so the same index
// is selected once more to bring the preview and the button up to date.
void BattlePassUI::SelectAgain() {
    _battlePassStepsUI->SelectGridElement(_battlePassStepsUI->GetSelectedIndex(), true);
}

void BattlePassUI::Initialize(const UserBattlePasses& battlePasses) {
    UserBattlePassPtr pass;
    if (!battlePasses.TryGetEnabledBattlePass(pass)) return;
    _level->SetText(LocalizationKeys::GetBattlePassTranslation("level_text") + " " + std::to_string(pass->Level));
    // The bar counts within the current level, not from zero. With a range of 200 to 500 and
    // CurrentExp 320 it shows 120/300.
    const Range range = pass->GetExpRange();
    const int32_t done = pass->CurrentExp - range.Min, needed = range.Max - range.Min;
    _levelProgress->Initialize(static_cast<float>(done), 0, static_cast<float>(needed));
    _levelProgressText->SetText(std::to_string(done) + "/" + std::to_string(needed));

    // Must come first: GetGridElements yields nothing while no pass is set, and the jump below
    // dereferences the pass.
    _battlePassStepsUI->SetBattlePass(pass);
    _battlePassStepsUI->InitializeGrid();
    _battlePassStepsUI->SetOnSelectAction([this](BattlePassStepUI& cell) {
        const std::any data = cell.GetData();
        // The pointer form of any_cast gives null instead of throwing when the cell holds no data
        // or another type, and a null step then just empties the preview.
        const auto* const step = std::any_cast<BattlePassStepPtr>(&data);
        SetActiveBattlePassStep(step ? *step : nullptr);
    });
    _battlePassStepsUI->JumpToFirstUnclaimedUnlockedStep();
    _unlockPremiumButton->Setup([this, pass] { OpenBuyPremiumPopup(pass); });
    UpdatePremiumStates(*pass);
}

void BattlePassUI::UpdatePremiumStates(const UserBattlePass& battlePass) {
    _unlockPremiumButton->Owner().SetActive(!battlePass.IsPremium);
    _unlockedPremium->SetActive(battlePass.IsPremium);
    _barFill->SetSprite(battlePass.IsPremium ? _premiumBar : _freeBar);
}

void BattlePassUI::OpenBuyPremiumPopup(const UserBattlePassPtr& battlePass) {
    UINavigationContextObjectUtils::GoToNextNavigationElement(this, _buyPremiumPopupTag, battlePass);
}

// --- The chosen step ---

void BattlePassUI::SetActiveBattlePassStep(const BattlePassStepPtr& step) {
    if (!step) return ClearPreview();
    const std::string assetId = step->Package().Asset;
    const AssetData* const asset = GameDataModule::FindItem<AssetsData>(assetId);
    // The preview picture wins over the icon. The address stays empty for an unknown asset or one
    // with neither path, and the step is then shown by its texts alone.
    const std::string address = !asset ? "" : asset->PreviewPath.empty() ? asset->IconPath : asset->PreviewPath;
    if (address.empty()) {
        SetPreviewInfo(step);
        ClearPreview();
        _stepPreviewLoader.Dispose();
        return;
    }
    // Texts and button change in the callback, together with the picture. SetPreviewInfo runs
    // before the load state is looked at, so a step whose picture failed to load still gets its
    // texts and its button. The captured step keeps its pass alive until then.
    _stepPreviewLoader.LoadAsset<Engine::Template>(
        address + ".prefab", [this, step, assetId](const auto& loaded, SingleAssetLoader::CompleteLoadState state) {
            SetPreviewInfo(step);
            ShowPreview(assetId, loaded, state);
        });
}

void BattlePassUI::ShowPreview(const std::string& assetId, const std::shared_ptr<const Engine::Template>& asset,
                               SingleAssetLoader::CompleteLoadState state) {
    using enum SingleAssetLoader::CompleteLoadState;
    // Selecting the same step again can find its asset loaded and its instance standing, which is
    // then refreshed in place. Without an instance, AlreadyLoaded goes on below and creates one.
    if (state == AlreadyLoaded && _instanceStepPreview) {
        AssetUtils::ReloadAsset(assetId, _instanceStepPreview.Get());
        return;
    }
    ClearPreview();
    if (state == Error) return;
    _instanceStepPreview = AssetUtils::InstantiateAsset(assetId, asset);
    if (!_instanceStepPreview) return;
    _instanceStepPreview->SetParent(_stepPreviewContainer.Get());
    _instanceStepPreview->Stretch();
}

// The reference is reset after Destroy, so a second call in a row does nothing and ShowPreview can
// tell whether an instance stands.
void BattlePassUI::ClearPreview() {
    if (_instanceStepPreview) _instanceStepPreview->Destroy();
    _instanceStepPreview = nullptr;
}

void BattlePassUI::SetClaimButton(const char* text, std::function<void()> action) {
    _stepClaimButton->Owner().SetActive(true);
    _stepClaimButton->Setup(std::move(action));
    _stepClaimButtonText->SetText(LocalizationKeys::GetBattlePassTranslation(text));
}

// Picks one of three cases. An unlocked step can be claimed; a locked premium step with full
// progress leads to the purchase instead; anything else hides the button. A locked premium step at
// 99 therefore has no button, and at 100 it gets one.
void BattlePassUI::SetPreviewInfo(const BattlePassStepPtr& step) {
    _stepClaimed->SetActive(step->State == StepState::Claimed);
    if (step->State == StepState::Unlocked) {
        SetClaimButton("claim_button", [this, step] { ClaimStep(*step); });
    } else if (step->State == StepState::Locked && step->IsPremium && step->GetProgress() >= 100) {
        // The enabled pass is looked up when the button is pressed, not when it is set up, and
        // nothing opens if there is none by then.
        SetClaimButton("claim_locked_button", [this, step] {
            UserBattlePassPtr pass;
            if (GameCore::User()->BattlePasses().TryGetEnabledBattlePass(pass)) OpenBuyPremiumPopup(pass);
        });
    } else {
        _stepClaimButton->Owner().SetActive(false);
    }
    _stepPreviewTitle->SetText(step->Package().Name());
    _stepPreviewDescription->SetText(step->Package().Description());
}

void BattlePassUI::ClaimStep(const UserBattlePassStep& step) {
    CoveredRequest::Run<ClaimStepResult>(GameCore::User()->BattlePasses().ClaimStep(step.Owner->Id, step.RewardNumber),
                                         _loadingScreen.Get(), "",
                                         [self = Engine::Ref(this)](const ClaimStepResult& result) {
                                             // The user takes in the items even if the screen was
                                             // destroyed while the request ran; only the display
                                             // of the result depends on self.
                                             GameCore::User()->TakeIn(result.Items);
                                             if (self) self->OnStepClaimed(result.Items);
                                         });
}

void BattlePassUI::OnStepClaimed(const ModifyItemsResponse& items) {
    // Several rewards open the rewards screen, exactly one plays the effect here, and an empty
    // result shows nothing.
    if (items.Rewards().size() > 1) {
        UINavigationContextObjectUtils::GoToNextNavigationElement(this, _rewardsScreenTag, items);
    } else if (items.Rewards().size() == 1) {
        _stepClaimVFX->Show();
    }
}

}  // namespace Ostrels

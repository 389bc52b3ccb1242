/*
 * Declares the battle pass screen, which joins the track, the level bar and the preview of one
 * chosen step. Initialize binds a pass to the widgets, and from then on the selection in the track
 * drives SetActiveBattlePassStep. The preview is loaded asynchronously, so the loader and the
 * instance it leads to are kept as members between selections.
 */
#pragma once
#include "client/api/services/ModifyItemsResponse.h"
#include "client/assets/SingleAssetLoader.h"
#include "client/menu/battlepass/BattlePassStepClaimVFXUI.h"
#include "client/menu/battlepass/BattlePassStepsUI.h"
#include "client/widgets/LoadingViewUI.h"
#include "engine/world/Template.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

// A forward declaration is enough, as this header names the class only in a reference parameter.
class UserBattlePasses;

/// The battle pass that is on: how far the player is, all its rewards, and the chosen one with its button to take it.
class BattlePassUI : public UIContainer {
    ENGINE_CLASS(BattlePassUI, UIContainer) {
        FIELD(_buyPremiumPopupTag);
        FIELD(_rewardsScreenTag);
        FIELD(_level, Engine::Required);
        FIELD(_levelProgressText, Engine::Required);
        FIELD(_levelProgress, Engine::Required);
        FIELD(_barFill, Engine::Required);
        FIELD(_premiumBar);
        FIELD(_freeBar);
        FIELD(_unlockPremiumButton, Engine::Required);
        FIELD(_unlockedPremium, Engine::Required);
        FIELD(_battlePassStepsUI, Engine::Required);
        FIELD(_stepPreviewContainer, Engine::Required);
        FIELD(_stepPreviewTitle, Engine::Required);
        FIELD(_stepPreviewDescription, Engine::Required);
        FIELD(_stepClaimButton, Engine::Required);
        FIELD(_stepClaimButtonText, Engine::Required);
        FIELD(_stepClaimed, Engine::Required);
        FIELD(_stepClaimVFX, Engine::Required);
        FIELD(_loadingScreen, Engine::Required);
    }

public:
    // Runs at the start and again on each OnInitialized event, so it has to cope with widgets that
    // are already filled. Without an enabled pass it leaves them as they are.
    void Initialize(const UserBattlePasses& battlePasses);
    // Touches only the purchase button, the premium sign and the sprite of the bar, so an unlock
    // does not rebuild the track or move its scroll position.
    void UpdatePremiumStates(const UserBattlePass& battlePass);
    /// Null empties the preview.
    void SetActiveBattlePassStep(const BattlePassStepPtr& step);
    // The step needs a non-null Owner, whose Id goes into the request along with the RewardNumber.
    void ClaimStep(const UserBattlePassStep& step);
    void OpenBuyPremiumPopup(const UserBattlePassPtr& battlePass);

    void MonoAwake() override;
    void MonoStart() override;
    // The callback given to the loader captures this, so the loader is disposed of along with the
    // screen.
    void MonoDestroy() override { _stepPreviewLoader.Dispose(); }

private:
    void SelectAgain();
    void SetPreviewInfo(const BattlePassStepPtr& step);
    void SetClaimButton(const char* text, std::function<void()> action);
    void ShowPreview(const std::string& assetId, const std::shared_ptr<const Engine::Template>& asset,
                     SingleAssetLoader::CompleteLoadState state);
    // Destroys the instance only; the texts and the claim button are the business of
    // SetPreviewInfo.
    void ClearPreview();
    void OnStepClaimed(const ModifyItemsResponse& items);

    int32_t _buyPremiumPopupTag = 0, _rewardsScreenTag = 0;
    Engine::Ref<Engine::Text> _level, _levelProgressText;
    Engine::Ref<BarUI> _levelProgress;
    Engine::Ref<Engine::Image> _barFill;
    Engine::SpriteRef _premiumBar, _freeBar;
    Engine::Ref<UIButton> _unlockPremiumButton;
    Engine::Ref<Engine::SceneObject> _unlockedPremium;
    Engine::Ref<BattlePassStepsUI> _battlePassStepsUI;
    Engine::Ref<Engine::SceneObject> _stepPreviewContainer;
    Engine::Ref<Engine::Text> _stepPreviewTitle, _stepPreviewDescription;
    Engine::Ref<UIButton> _stepClaimButton;
    Engine::Ref<Engine::Text> _stepClaimButtonText;
    Engine::Ref<Engine::SceneObject> _stepClaimed;
    Engine::Ref<BattlePassStepClaimVFXUI> _stepClaimVFX;
    Engine::Ref<LoadingViewUI> _loadingScreen;

    // Null while no preview stands. This screen creates the object and has to destroy it, which
    // ClearPreview does before a new one is made.
    Engine::Ref<Engine::SceneObject> _instanceStepPreview;
    SingleAssetLoader _stepPreviewLoader;
    // The handlers behind these capture a bare this, so they must not outlive the screen.
    Engine::Subscription _loadListener, _claimListener, _unlockListener;
};

}  // namespace Ostrels

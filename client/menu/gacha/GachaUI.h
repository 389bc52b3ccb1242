/*
 * Declares the main gacha screen. The references listed as fields are its fixed parts, while the
 * members after them hold what changes: the chosen gacha, its pictures, the cover of a running
 * request and the draw that waits for its film. PlayVideo stores a draw and TakeRewards clears it,
 * so the two have to be changed together.
 */
#pragma once
#include <chrono>
#include <optional>

#include "client/menu/gacha/GachaDrawButton.h"
#include "client/menu/gacha/GachaGrid.h"
#include "client/menu/gacha/GachaInfoUI.h"
#include "client/menu/gacha/VideoPlayer.h"
#include "client/menu/hub/HubCurrency.h"
#include "client/menu/shared/CoveredRequest.h"

namespace Ostrels {

/// Lets the player choose a gacha and draw from it: the film, then the rewards.
class GachaUI : public UIContainer {
    ENGINE_CLASS(GachaUI, UIContainer) {
        FIELD(_rewardsScreenTag);
        FIELD(_infoScreenTag);
        FIELD(_milestonesScreenTag);
        FIELD(_openOneButton, Engine::Required);
        FIELD(_openMultipleButton, Engine::Required);
        FIELD(_milestonesButton, Engine::Required);
        FIELD(_infoButton, Engine::Required);
        // Left without Required, as are _milestoneBackgroundContainer and _tickets. The screen
        // works without them, and each use tests for null first.
        FIELD(_milestonesNotification);
        FIELD(_gachaInfoUI, Engine::Required);
        FIELD(_backgroundContainer, Engine::Required);
        FIELD(_milestoneBackgroundContainer);
        FIELD(_gachaGridController, Engine::Required);
        FIELD(_loadingScreen, Engine::Required);
        FIELD(_videoPlayer, Engine::Required);
        FIELD(_tickets);
    }

public:
    // The gacha must not be null. This runs on a choice and again after each successful draw, so
    // it has to bear being repeated for the same gacha.
    void Initialize(const GachaPtr& gacha);
    void UpdateMilestonesNotification();
    void UpdateBackground(const Gacha& gacha);
    /// Shows the next reward for drawing.
    void SetMilestoneBackground(const Gacha& gacha);
    // Needs a gacha that Initialize has accepted, since its id is part of the clip's name.
    void PlayVideo(const OpenGachaResult& result);

    void MonoAwake() override;
    void MonoStart() override;
    void MonoDestroy() override;

private:
    void OnGachaOpened(const GachaPtr& gacha);
    void OnGachaMilestoneStepClaimed(const GachaMilestone& milestone);
    void SetupDrawButton(GachaDrawButton& button, const GachaPtr& gacha, int32_t times);
    void FillGrid();
    /// What was drawn belongs to the player at the end of the film, however it ends.
    void TakeRewards();

    int32_t _rewardsScreenTag = 0, _infoScreenTag = 0, _milestonesScreenTag = 0;
    Engine::Ref<GachaDrawButton> _openOneButton, _openMultipleButton;
    Engine::Ref<UIButton> _milestonesButton, _infoButton;
    Engine::Ref<Engine::SceneObject> _milestonesNotification;
    Engine::Ref<GachaInfoUI> _gachaInfoUI;
    Engine::Ref<Engine::SceneObject> _backgroundContainer, _milestoneBackgroundContainer;
    Engine::Ref<GachaGridController> _gachaGridController;
    Engine::Ref<LoadingViewUI> _loadingScreen;
    Engine::Prototype<VideoPlayer> _videoPlayer;
    Engine::Ref<HubCurrency> _tickets;  // what a draw costs

    // What UpdateBackground made last, kept so that its next run can destroy it.
    Engine::Ref<Engine::SceneObject> _background, _cover;
    // Null until Initialize has accepted a gacha, so the milestone handlers test it.
    GachaPtr _currentGacha;
    std::unique_ptr<RequestCover> _requestCover;
    std::optional<ModifyItemsResponse> _drawn;  // while the film runs
    // Has a meaning only while _drawn holds a value.
    std::chrono::steady_clock::time_point _drawnAt;
    Engine::Subscription _loadListener, _drawListener, _claimListener;
};

}  // namespace Ostrels

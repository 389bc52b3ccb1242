/*
 * Builds a screen of rewards from a response: the frames enter one after another, and a blinking
 * text tells the player that the screen can be closed. The text is hidden at the start and shown
 * by SetText once the data has been handled. Derived screens join in through the virtual methods,
 * as GachaRewardsUI does with OnRewardAdded.
 */
#include "client/menu/gacha/RewardsScreen.h"

#include "client/LocalizationKeys.h"
#include "client/menu/cells/ItemRewardUI.h"
#include "client/menu/cells/RewardEntrance.h"
#include "client/widgets/Fades.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float TimeBetweenRewards = 0.12f;  // seconds
constexpr size_t FewRewards = 3;             // these have room to stand larger
constexpr float ScaleOfFew = 2, ScaleOfMany = 1.25f;

}  // namespace

void RewardsScreen::OnUIInitialized(const InitializationData&) {
    _clickToContinueText->Owner().SetActive(false);
}

void RewardsScreen::OnUIUpdateCustomData(std::any& customData) {
    // With data of another type no frames are made, but SetText still runs, so the player can
    // close the screen.
    if (const auto* response = std::any_cast<ModifyItemsResponse>(&customData)) LoadRewards(*response);
    SetText();
}

void RewardsScreen::LoadRewards(const ModifyItemsResponse& response) {
    _rewards = response.Rewards();
    ObjectsUtils::DestroyAllChildrenImmediate(*_rewardsContainer);
    // Three rewards stand at scale 2, four at 1.25.
    const float scale = _rewards.size() <= FewRewards ? ScaleOfFew : ScaleOfMany;
    _rewardsContainer->SetLocalScale({scale, scale, 1});
    float delay = 0;
    for (const ModifyItemsResponse::UserItemResponse& reward : _rewards) {
        ItemRewardUI* const frame =
            ItemRewardUI::MakeFrame(reward.UserItem->Category(), reward.UserItem->Rarity, _rewardsContainer.Get());
        if (!frame) continue;
        frame->SetItem(reward);
        // Comes after SetItem, so an override finds the frame already filled.
        OnRewardAdded(*frame);
        if (auto* const entrance = frame->Owner().Get<RewardEntrance>()) entrance->Play(delay);
        // Grows only for frames that were made, so a skipped one leaves no gap: three frames enter
        // after 0, 0.12 and 0.24 seconds.
        delay += TimeBetweenRewards;
    }
}

void RewardsScreen::SetText() {
    _clickToContinueText->SetText(LocalizationKeys::GetGachaTranslation("click_to_continue"));
    _clickToContinueText->Owner().SetActive(true);
    _closeButton->Setup([this] {
        // The action is emptied before Close, so that a second tap doesn't go back another step.
        _closeButton->Setup({});
        Close();
    });
    // The blink is endless, so the one from an earlier call has to be ended before a new one
    // starts on the same text.
    KillTween(_blink);
    _blink = FadeTo(_clickToContinueText.Get(), 0, 1)->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
    TweenExt::Run(_blink, this, UpdateMode::Any);
}

void RewardsScreen::Close() {
    UINavigationContextObjectUtils::GoBackToNavigationElement(this);
}

}  // namespace Ostrels

/*
 * Draws one cell of the battle pass track: a regular step, a repeatable one numbered past the end
 * of the list, or a marker without a reward. OnUpdateContent stores the cell's data and redraws
 * from it; the listeners set up in MonoAwake refresh the cell when a pass is unlocked or a step
 * claimed. Regular steps show their own progress, while repeatable ones work theirs out from the
 * experience beyond the last regular step.
 */
#include "client/menu/battlepass/BattlePassStepUI.h"

#include <algorithm>

#include "client/menu/shared/ItemIcon.h"
#include "client/state/gamedata/ItemPackages.h"
#include "client/state/user/User.h"
#include "client/state/user/UserBattlePasses.h"
#include "client/widgets/Fades.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

using StepState = UserBattlePassStep::StepState;

void BattlePassStepUI::MonoAwake() {
    UserBattlePasses& passes = GameCore::User()->BattlePasses();
    _unlockListener = passes.OnBattlePassUnlocked.Subscribe([this](const UserBattlePassPtr&) {
        const UserBattlePassStep* const step = Step();
        // Repeatable steps look the same with and without premium, so an unlock doesn't concern
        // them.
        if (step && !IsRepeatable(*step)) UpdatePremiumState(*step);
    });
    _claimListener = passes.OnBattlePassStepClaimed.Subscribe([this](const UserBattlePassPtr&, int32_t rewardNumber) {
        const UserBattlePassStep* const step = Step();
        // Passes a copy, because OnUpdateContent assigns its argument to _itemData.
        if (step && step->RewardNumber == rewardNumber) OnUpdateContent(GridViewItemData(_itemData));
    });
}

void BattlePassStepUI::MonoDestroy() {
    SelectableUIElement::MonoDestroy();
    // Ends a scaling that is still under way, since its target belongs to this cell.
    KillTween(_tweener);
}

// Null for a marker, for empty data and for data of another type. The pointer is borrowed from
// _itemData, so don't keep it past the next content update.
const UserBattlePassStep* BattlePassStepUI::Step() const {
    const auto* const step = _itemData.As<BattlePassStepPtr>();
    return step && *step && (*step)->PackageId != Marker ? step->get() : nullptr;
}

bool BattlePassStepUI::IsRepeatable(const UserBattlePassStep& step) const {
    // Numbers start at 1 and run on past the list: with 30 regular steps, 31 is the first
    // repeatable one.
    return step.RewardNumber > static_cast<int32_t>(step.Owner->Steps.size());
}

// --- What it shows ---

void BattlePassStepUI::OnUpdateContent(const GridViewItemData& itemData) {
    SelectableUIElement::OnUpdateContent(itemData);
    // Has to come before Step(), which reads the stored data.
    _itemData = itemData;
    ObjectsUtils::DestroyAllChildrenImmediate(*_content);
    const UserBattlePassStep* const step = Step();
    ShowAsMarker(!step);
    if (!step) return;
    _level->SetText(std::to_string(step->RewardNumber));
    if (IsRepeatable(*step)) {
        UpdateRepeatableState(*step);
    } else {
        _progress->Owner().SetActive(true);
        _progress->Initialize(static_cast<float>(step->GetProgress()), 0, 100);
        UpdatePremiumState(*step);
    }
    ShowReward(*step);
}

void BattlePassStepUI::ShowAsMarker(bool isMarker) {
    SetInteractable(!isMarker);
    _repeatableIcon->SetActive(isMarker);
    _selectedContainer->SetActive(!isMarker);
    _level->Owner().SetActive(!isMarker);
    _levelContainer->Owner().SetActive(!isMarker);
    // Only hides the bar; for a step, the branches in OnUpdateContent decide whether it shows.
    if (isMarker) _progress->Owner().SetActive(false);
}

void BattlePassStepUI::ShowReward(const UserBattlePassStep& step) {
    const ItemPackageData& package = step.Package();
    ItemIcon::Show(package.Asset, _content.Get());
    const int32_t quantity = package.CurrencyQuantity();
    _currencyQty->Owner().SetActive(quantity > 0);
    if (quantity > 0) _currencyQty->SetText("x" + std::to_string(quantity));
}

// The claimed text takes the place of the free one, so the two don't show together. The claimable
// mark is optional in the layout.
void BattlePassStepUI::ShowState(const UserBattlePassStep& step, bool isFree) {
    const bool isClaimed = step.State == StepState::Claimed;
    _claimedTextContainer->SetActive(isClaimed);
    _freeTextContainer->SetActive(!isClaimed && isFree);
    if (_claimableMark) _claimableMark->SetActive(step.State == StepState::Unlocked);
}

void BattlePassStepUI::UpdatePremiumState(const UserBattlePassStep& step) {
    const bool ownsPremium = step.Owner->IsPremium;
    ShowState(step, !step.IsPremium);
    // The frame depends on the step first: a free step keeps the free frame even when premium is
    // owned. The bar and the level badge below depend on ownership alone.
    _frame->SetSprite(!step.IsPremium ? _freeFrame : ownsPremium ? _premiumFrame : _premiumLockedFrame);
    _progressFill->SetSprite(ownsPremium ? _premiumBar : _freeBar);
    const Engine::SpriteRef& completed = ownsPremium ? _premiumCompletedLevel : _freeCompletedLevel;
    _levelContainer->SetSprite(step.GetProgress() > 99 ? completed : _emptyLevel);
}

void BattlePassStepUI::UpdateRepeatableState(const UserBattlePassStep& step) {
    const UserBattlePass& pass = *step.Owner;
    // At least 1, because it divides below.
    const int32_t each = std::max(pass.RepeatablesExp, 1);
    // Stays 0 until the last regular step is passed, which makes the first repeatable step the one
    // in progress.
    const int32_t over = std::max(pass.CurrentExp - (pass.Steps.empty() ? 0 : pass.Steps.back().ExpRange.Max), 0);
    // The number of the step in progress. With 30 steps ending at 3000, 100 for each repeat and
    // 3250 gained, over is 250 and reached is 30 + 2 + 1 = 33.
    const int32_t reached = static_cast<int32_t>(pass.Steps.size()) + over / each + 1;
    ShowState(step, true);
    _frame->SetSprite(_freeFrame);
    _progressFill->SetSprite(_freeBar);
    _levelContainer->SetSprite(step.RewardNumber < reached ? _freeCompletedLevel : _emptyLevel);
    _progress->Owner().SetActive(!step.IsFirstRepeatable);
    if (step.IsFirstRepeatable) return;
    // In that example step 32 shows a full 100, step 33 shows 50 and step 34 shows 0.
    const int32_t value = step.RewardNumber < reached ? each : step.RewardNumber == reached ? over % each : 0;
    _progress->Initialize(static_cast<float>(value), 0, static_cast<float>(each));
}

void BattlePassStepUI::OnSelected(bool selected) {
    SelectableUIElement::OnSelected(selected);
    // The earlier tween is ended first, or two would set the same scale when the selection changes
    // quickly.
    KillTween(_tweener);
    _tweener = ScaleTo(_selectedContainer.Get(), selected ? _selectedScale : 1, _selectedAnimDuration);
    TweenExt::Run(_tweener, this, UpdateMode::Any);
}

}  // namespace Ostrels

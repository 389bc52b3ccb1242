/*
 * Shows the order in which creatures act while a turn is executed. On view updates the controller
 * first decides whether the strip is shown, then matches its slots and items to the turn's
 * actions. Slots are empty objects placed by a layout group; the items lie in another container
 * and glide to the slots' positions, so a change of order can be animated. Items are kept by
 * entity from one update to the next, and each ignores a state or index it already has, so
 * animations run on and aren't restarted.
 */
#include "client/battle/ui/TurnOrder.h"

#include <algorithm>

#include "client/LocalizationKeys.h"
#include "client/battle/ui/MonsterPanels.h"
#include "client/battle/view/BattleViewController.h"
#include "client/widgets/Fades.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

// AppearDuration serves the fade-out in Remove as well. StayDuration is how long the finished
// strip remains before it hides.
constexpr float AppearDuration = 0.5f, StateDuration = 0.25f, MoveDuration = 0.33f, StayDuration = 1.5f;
constexpr float HighlightScale = 1.25f, MoveScale = 1.1f, MoveAlpha = 0.5f;

}  // namespace

// --- BattleTurnOrderMonsterUI ---

void BattleTurnOrderMonsterUI::Initialize(int32_t index, const BattleMonsterState& monster) {
    _canvasGroup->SetAlpha(0);
    _highlight->SetAlpha(0);
    _grayScaleEffect->SetIntensity(0);
    _appearSequence = TweenExt::Run(FadeTo(_canvasGroup.Get(), 1, AppearDuration), this, UpdateMode::Any);
    _index = index;
    // Clears portraits already there, so the test for children below sees only what
    // ShowMonsterPortrait adds.
    _grayScaleEffect->DestroyChildren(*_portraitParent);
    _monsterName->SetText(LocalizationKeys::GetMonsterTranslation(monster.Key));
    ShowMonsterPortrait(monster, *_portraitParent, *_grayScaleEffect);
    // The name stands in for a missing portrait: it shows only if no child was created. The test
    // must follow ShowMonsterPortrait.
    _monsterName->Owner().SetActive(_portraitParent->Children().empty());
}

void BattleTurnOrderMonsterUI::Remove() {
    KillTween(_appearSequence);
    // Uses the member of the appearing fade, as both animate the same canvas group. Removing an
    // item that is still fading in turns the fade around.
    _appearSequence = FadeTo(_canvasGroup.Get(), 0, AppearDuration);
    _appearSequence->OnComplete([this] { Owner().Destroy(); });
    TweenExt::Run(_appearSequence, this, UpdateMode::Any);
}

void BattleTurnOrderMonsterUI::MoveToPositionLocal(glm::vec2 position, float duration) {
    KillTween(_moveSequence);
    const auto move = Engine::Sequence::Make();
    // With a duration of 0.33 the item dims to 0.5 and grows to 1.1 during the first 0.165, then
    // returns to 1 in both while it travels on. These tweens use a canvas group and a pivot of
    // their own and don't clash with appearing or highlighting.
    move->Insert(0, Engine::Tween::LocalPosition(&Owner(), {position, 0}, duration));
    move->Insert(0, FadeTo(_moveCanvasGroup.Get(), MoveAlpha, duration / 2));
    move->Insert(0, ScaleTo(_movePivotScale.Get(), MoveScale, duration / 2));
    move->Insert(duration / 2, FadeTo(_moveCanvasGroup.Get(), 1, duration / 2));
    move->Insert(duration / 2, ScaleTo(_movePivotScale.Get(), 1, duration / 2));
    _moveSequence = TweenExt::Run(move, this, UpdateMode::Any);
}

void BattleTurnOrderMonsterUI::ChangeState(State state) {
    if (state == _state) return;
    _state = state;
    KillTween(_sequence);
    // None stops the running change and leaves the looks as they are.
    if (state == State::None) return;
    const bool isHighlighted = state == State::Highlighted;
    const auto change = Engine::Sequence::Make();
    // Each state sets all three looks, so any state can follow any other. Highlighted gives glow
    // 1, gray 0 and scale 1.25; Disabled 0, 1 and 1; Normal 0, 0 and 1.
    change->Join(FadeTo(_highlight.Get(), isHighlighted ? 1 : 0, StateDuration));
    change->Join(_grayScaleEffect->DoSetIntensity(state == State::Disabled ? 1 : 0, StateDuration));
    change->Join(ScaleTo(_pivot.Get(), isHighlighted ? HighlightScale : 1, StateDuration));
    _sequence = TweenExt::Run(change, this, UpdateMode::Any);
}

bool BattleTurnOrderMonsterUI::ChangeIndex(int32_t index) {
    // exchange stores the new index and returns the old one: going from 2 to 1 compares 2 with 1
    // and gives true.
    return std::exchange(_index, index) != index;
}

void BattleTurnOrderMonsterUI::MonoDestroy() {
    for (const auto& tween : {_sequence, _moveSequence, _appearSequence}) KillTween(tween);
}

// --- BattleTurnOrderControllerUI ---

void BattleTurnOrderControllerUI::InitialSetup() {
    _canvasGroup->SetAlpha(0);
    _hideSequence->SetOnHidePosition();
    // Children placed there beforehand would take up room in the layout beside the slots that
    // FitSlots adds.
    ObjectsUtils::DestroyAllChildrenImmediate(_layoutGroup->Owner());
}

void BattleTurnOrderControllerUI::MonoDestroy() {
    KillTween(_sequence);
}

void BattleTurnOrderControllerUI::Set(State state) {
    if (state == _state) return;
    _state = state;
    // Also ends the wait begun by HideDelay, so a Show in the meantime isn't followed by a late
    // hiding.
    KillTween(_sequence);
    const bool isShown = state == State::Showing;
    // The slide makes its group visible at once; the fade begins where it was.
    const float alpha = _canvasGroup->Alpha();
    _hideSequence->Set(!isShown, _animDuration);
    _canvasGroup->SetAlpha(alpha);
    _sequence = TweenExt::Run(FadeTo(_canvasGroup.Get(), isShown ? 1 : 0, _animDuration), this, UpdateMode::Any);
}

void BattleTurnOrderControllerUI::HideDelay(float delay) {
    // Called on each update once all actions are executed. Without this test the wait would start
    // over every time and never end.
    if (_state == State::HiddenDelay || _state == State::Hidden) return;
    _state = State::HiddenDelay;
    KillTween(_sequence);
    const auto wait = Engine::Sequence::Make();
    wait->AppendInterval(delay);
    // The state is HiddenDelay by then, not Hidden, so Set lets this call through.
    wait->AppendCallback([this] { Hide(); });
    _sequence = TweenExt::Run(wait, this, UpdateMode::Any);
}

void BattleTurnOrderControllerUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    const BattleState* state = frame.GetSingleton<BattleState>();
    // UpdateUI uses the view without testing it and relies on this line.
    if (!state || !BattleUIUtils::View()) return;
    if (state->Phase != BattlePhase::Executing) return Hide();
    const BattleTurnOrder* order = frame.GetSingleton<BattleTurnOrder>();
    if (!order) return;
    // With 3 of 3 actions executed the strip begins its last wait; with 2 of 3 it stays. A turn
    // without actions, 0 of 0, counts as finished too.
    const bool areAllExecuted =
        frame.Resolve(order->ExecutedActions).Count() == frame.Resolve(order->TurnActions).Count();
    areAllExecuted ? HideDelay(StayDuration) : Show();
    UpdateUI(frame, *order);
}

bool BattleTurnOrderControllerUI::FitSlots(size_t count) {
    if (count == _containers.size()) return false;
    for (; _containers.size() > count; _containers.pop_back()) {
        if (!_containers.back()) continue;
        // Detached first, so that the rebuilding of the layout no longer counts it.
        _containers.back()->SetParent(nullptr);
        _containers.back()->Destroy();
    }
    while (_containers.size() < count)
        _containers.emplace_back(GetWorld().Instantiate(_containerTemplate, &_layoutGroup->Owner()));
    // UpdateUI reads the positions of the slots right after this, so the layout can't wait for its
    // usual time.
    Engine::RebuildLayout(_layoutGroup->Owner());
    return true;
}

void BattleTurnOrderControllerUI::UpdateUI(SimFrame& frame, const BattleTurnOrder& turnOrder) {
    std::vector<SimKit::EntityRef> acting;
    for (const TurnAction& action : frame.Resolve(turnOrder.TurnActions)) acting.push_back(action.MonsterEntityRef);
    // Nothing to order: the existing slots and items stay as they were.
    if (acting.empty()) return;
    const bool haveSlotsChanged = FitSlots(acting.size());
    // A slot's local position is used as an item's, which works because both parents fill the same
    // space. An empty slot gives the origin.
    const auto placeOf = [this](size_t slot) {
        const Engine::SceneObject* container = _containers[slot].Get();
        return container ? glm::vec2(container->LocalPosition()) : glm::vec2(0);
    };

    const Client::BattleState& state = BattleUIUtils::View()->State();
    BattleMonsterState* monster = nullptr;
    // Runs from the last slot to the first: for 3 actions i is 2, 1, 0. The test comes before the
    // decrement, so the unsigned counter stops without wrapping. An entity with two actions gets
    // one item, which then settles at its first slot.
    for (size_t i = acting.size(); i-- > 0;) {
        if (_monstersUI.contains(acting[i]) || !state.TryGetMonster(acting[i], monster)) continue;
        BattleTurnOrderMonsterUI* item = GetWorld().Instantiate(
            monster->IsLocalTeam ? _monsterUILocalTemplate : _monsterUIRemoteTemplate, _monstersContainer.Get());
        // Nothing is put in the map, so the next update tries again.
        if (!item) continue;
        item->Owner().SetLocalPosition({placeOf(i), 0});
        item->Initialize(static_cast<int32_t>(i), *monster);
        _monstersUI[acting[i]] = item;
    }
    // The entry goes at once, while the item fades out and destroys itself; later updates no
    // longer touch it.
    std::erase_if(_monstersUI, [&acting](const auto& entry) {
        const bool isGone = std::ranges::find(acting, entry.first) == acting.end();
        if (isGone && entry.second) entry.second->Remove();
        return isGone;
    });

    const auto executed = frame.Resolve(turnOrder.ExecutedActions);
    // The action executed last marks the current creature; before the first one it is whoever
    // leads the order.
    const SimKit::EntityRef current =
        executed.Count() > 0 ? executed[executed.Count() - 1].MonsterEntityRef : acting.front();
    using ItemState = BattleTurnOrderMonsterUI::State;
    for (const auto& [entity, item] : _monstersUI) {
        if (!item) continue;
        // The search finds an entry, since creatures that left the order were erased above.
        const auto index = static_cast<int32_t>(std::ranges::find(acting, entity) - acting.begin());
        // ChangeIndex stands first because it must run even if the slots changed; otherwise the
        // new index wouldn't be stored. New or removed slots shift the others, so items move then
        // even with the same index.
        if (item->ChangeIndex(index) || haveSlotsChanged)
            item->MoveToPositionLocal(placeOf(static_cast<size_t>(index)), MoveDuration);
        const bool isAlive = state.TryGetMonster(entity, monster) && monster->Alive;
        // The order of the tests matters. With 2 of 4 actions executed, index 0 is gray, index 1
        // is current and highlighted although 1 < 2, and 2 and 3 are normal. A dead or unknown
        // creature is gray even when current. Comparing the index with the count relies on actions
        // being executed in the listed order.
        item->ChangeState(!isAlive                   ? ItemState::Disabled
                          : entity == current        ? ItemState::Highlighted
                          : index < executed.Count() ? ItemState::Disabled
                                                     : ItemState::Normal);
    }
}

}  // namespace Ostrels

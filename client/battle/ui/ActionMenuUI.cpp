/*
 * Shows the skill cards of the selected monster, and fades and slides the menu in and out.
 * SetAttacks picks the monster and fills the cards either at once or through a routine that hides
 * the old ones first; both ways end in SetSkills, which also lays the cards out. A running routine
 * or tween is stopped before its successor starts, so two never compete for the same cards or
 * position.
 */
#include "client/battle/ui/ActionMenuUI.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/battle/ui/BattleActionController.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "client/widgets/Fades.h"
#include "engine/ui/Canvas.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float HideDistance = 500, ChangeDuration = 0.15f;

// Null when there is no battle view or its controller is of another type, so callers have to
// check.
BattleActionController* FindActions() {
    const BattleViewController* view = GameCore::BattleViewController();
    return view ? dynamic_cast<BattleActionController*>(view->ActionController()) : nullptr;
}

}  // namespace

void ActionMenuUI::MonoAwake() {
    _canvas = Owner().GetInParents<Engine::Canvas>();
    _canvasGroup = &Owner().GetOrAdd<Engine::CanvasGroup>();
    if (BattleActionController* actions = FindActions()) {
        std::vector<IActionButton*> buttons;
        // Empty slots are passed on as null, which keeps each button's position in this list equal
        // to its index in SetSkills.
        for (const auto& card : _attackButtons) buttons.push_back(card.Get());
        actions->Initialize(buttons, _dragThreshold);
    }
    for (const auto& card : _attackButtons)
        if (card && _descriptionsPlace) card->PutDescriptionsInto(_descriptionsPlace->Owner());
    // Forced, so that the hidden state is applied whatever the flag held before, and with no
    // duration, so that nothing is seen moving.
    Enable(false, 0, true);
}

void ActionMenuUI::MonoDestroy() {
    _changeSkillsRoutine.Kill();
    KillTween(_tween);
}

void ActionMenuUI::MonoUpdate(float /*deltaTime*/) {
    // Without a connection nothing refreshes the cards, nor takes what they choose.
    const BattleSimulation* battle = GameCore::BattleSimulation();
    // The cards are disabled on every update while the battle is paused; nothing here enables them
    // again.
    if (!battle || battle->CurrentState() != BattleSimulation::State::Paused) return;
    for (const auto& card : _attackButtons)
        if (card) card->SetState(IActionButton::State::Disabled);
}

void ActionMenuUI::Enable(bool enable, float duration, bool force) {
    if (enable == _enabled && !force) return;
    _enabled = enable;
    // Who only watches sees the cards of the player they follow.
    const BattleViewController* view = GameCore::BattleViewController();
    // Spectators get the menu visible but without input.
    const bool isUsable = enable && view && !view->IsSpectating();
    _canvasGroup->SetInteractable(isUsable);
    _canvasGroup->SetBlocksRaycasts(isUsable);
    KillTween(_tween);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(FadeTo(_canvasGroup.Get(), enable ? 1 : 0, duration));
    if (_descriptionsPlace) sequence->Join(FadeTo(_descriptionsPlace.Get(), enable ? 1 : 0, duration));
    // Shown, the menu rests at its initial position; hidden, it lies 500 units lower, so a y of 40
    // becomes -460.
    sequence->Join(Engine::Tween::AnchoredPosition(&Owner(), _initialPosition - glm::vec2(0, enable ? 0 : HideDistance),
                                                   duration));
    _tween = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void ActionMenuUI::SetAttacks(SimKit::EntityRef selectedMonster, bool immediate) {
    // Choosing the same monster again does nothing unless `immediate` asks for a refresh. An empty
    // reference leaves the present cards as they are.
    if (!selectedMonster || (selectedMonster == _lastMonster && !immediate)) return;
    _lastMonster = selectedMonster;
    // Without this, a routine still waiting for an earlier monster could later overwrite the new
    // cards.
    _changeSkillsRoutine.Kill();
    SimFrame* frame = nullptr;
    if (!immediate) {
        _changeSkillsRoutine = ContextObjectUtils::AddRoutine(this, 0, ChangeSkills(selectedMonster), UpdateMode::Any);
    } else if (BattleUIUtils::TryGetFrame(frame)) {
        SetSkills(*frame, selectedMonster);
    }
}

Enumerator ActionMenuUI::ChangeSkills(SimKit::EntityRef selectedMonster) {
    for (const auto& card : _attackButtons)
        if (card) card->Hide(ChangeDuration);
    co_yield RoutinesUtils::Wait(this, ChangeDuration);
    // Fetched only after the wait, because a frame obtained before it might no longer be current.
    SimFrame* frame = nullptr;
    if (BattleUIUtils::TryGetFrame(frame)) SetSkills(*frame, selectedMonster);
}

void ActionMenuUI::SetSkills(SimFrame& frame, SimKit::EntityRef selectedMonster) {
    const BattleMonster* monster = frame.Get<BattleMonster>(selectedMonster);
    if (!monster) return;
    std::vector<SkillInstance> skills;  // the cards put questions that may move the frame's lists
    // Skills without a definition are left out, so a card's index counts only the usable ones and
    // may differ from the position in the monster's list.
    for (const SkillInstance& skill : frame.Resolve(monster->Skills))
        if (skill.GetSkillDefinition(frame)) skills.push_back(skill);
    const size_t count = std::min(skills.size(), _attackButtons.size());
    for (size_t i = 0; i < _attackButtons.size(); ++i) {
        BattleSkillCardUI* card = _attackButtons[i].Get();
        if (!card) continue;
        if (i >= count) {
            // Cards beyond the number of skills are switched off. With 3 skills and 5 cards, those
            // at 3 and 4 go.
            card->Deactivate();
            continue;
        }
        card->Owner().SetActive(true);
        card->Initialize(frame, _canvas.Get(), FindActions(), skills[i], static_cast<int32_t>(i), selectedMonster);
        // Moving each card to the end in turn leaves the active ones in index order, which the
        // layout depends on.
        card->Owner().SetAsLastSibling();
    }
    // The offset is chosen by the number of cards: 3 cards use entry 2, and more cards than
    // entries use the last one.
    if (count > 0 && !_xOffsets.empty())
        _pivot->SetOffsets({_xOffsets[std::min(count, _xOffsets.size()) - 1], _pivot->OffsetMin().y},
                           _pivot->OffsetMax());
    // Only now: afterwards a card may be drawn in front of the others without changing its place.
    _layoutGroup->SetEnabled(true);
    // The layout has to be computed now, since the cards record their resting positions right
    // after it.
    Engine::RebuildLayout(_layoutGroup->Owner());
    for (const auto& card : _attackButtons)
        if (card) card->UpdateInitialPosition();
    _layoutGroup->SetEnabled(false);
}

}  // namespace Ostrels

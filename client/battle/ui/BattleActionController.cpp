#include "client/battle/ui/BattleActionController.h"

#include <algorithm>
#include <utility>

#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleViewController.h"
#include "engine/ui/Selectable.h"
#include "framework/core/modules/Core.h"
#include "framework/ui/input/InputModule.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {

using State = IActionButton::State;

void BattleActionController::Initialize(const std::vector<IActionButton*>& buttons, float dragThreshold) {
    Dispose();
    _dragThreshold = dragThreshold;
    _activeButton = {};
    for (IActionButton* button : buttons) {
        if (!button) continue;
        _buttons.emplace_back(button);
        button->OnClickEvent = [this](const Engine::Touch&, IActionButton& clicked) { OnClick(clicked); };
        button->OnStartDragEvent = [this](const Engine::Touch& touch, IActionButton& b) { OnStartDrag(touch, b); };
        button->OnEndDragEvent = [this](const Engine::Touch& touch, IActionButton& b) { OnEndDrag(touch, b); };
        button->OnCancelDragEvent = [this](IActionButton&) { _currentDragFingerId = -1; };
    }
}

void BattleActionController::Dispose() {
    for (const auto& button : std::exchange(_buttons, {})) {
        if (!button) continue;
        button->OnClickEvent = button->OnStartDragEvent = button->OnEndDragEvent = nullptr;
        button->OnCancelDragEvent = nullptr;
    }
}

IActionButton* BattleActionController::Find(const ActiveButton& wanted) const {
    for (const auto& button : _buttons) {
        if (button && ActiveButton{button->ButtonIndex(), button->ButtonType()} == wanted) return button.Get();
    }
    return nullptr;
}

// --- What the player does ---

void BattleActionController::OnClick(IActionButton& button) {
    if (IsDisabled(button)) return;
    if (FindActive() == &button) {
        Deselect();
    } else {
        SetActiveButtonState(State::Enabled);
        SelectButton(button, false);
    }
}

void BattleActionController::OnStartDrag(const Engine::Touch& touch, IActionButton& button) {
    if (IsDisabled(button)) return;
    SetActiveButtonState(State::Enabled);
    SelectButton(button, true);
    _currentDragFingerId = touch.FingerId;
}

void BattleActionController::OnEndDrag(const Engine::Touch& touch, IActionButton& button) {
    if (_activeButton.Index == button.ButtonIndex()) TryExecuteAction(touch.Position, false);
    _currentDragFingerId = -1;
}

void BattleActionController::SelectButton(IActionButton& button, bool isDragged) {
    _activeButton = {button.ButtonIndex(), button.ButtonType()};
    SetActiveButtonState(isDragged ? State::Enabled : State::Selected);
    button.SelectSkill();
}

void BattleActionController::Deselect() {
    if (IActionButton* button = FindActive()) {
        button->DeselectSkill();
        _activeButton = {};
    }
}

void BattleActionController::SetActiveButtonState(State state) {
    IActionButton* button = FindActive();
    if (!button) return;
    SimFrame* frame = nullptr;
    if (BattleUIUtils::TryGetFrame(frame)) _skipUpdateFrame = frame->Number() + 2;
    button->SetState(state);
}

bool BattleActionController::IsDisabled(IActionButton& button) const {
    SimFrame* frame = nullptr;
    return !BattleUIUtils::TryGetFrame(frame) || IsDisabled(button, *frame);
}

bool BattleActionController::IsDisabled(IActionButton& button, SimFrame& frame) const {
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !view->MonsterSelector().SelectedMonster) return true;
    if (view->MonsterSelector().HasSelectedAction && FindActive() != &button) return true;
    BattleStepSourceData reason;
    return !button.CanExecute(frame, reason);
}

void BattleActionController::TryExecuteAction(glm::vec2 position, bool isTap) {
    BattleViewController* view = BattleUIUtils::View();
    if (!view || view->MonsterSelector().Mode != SelectorMode::SelectSkillTarget) return;
    const std::vector<Engine::PointerHit>* hits = nullptr;
    bool isBlocked = false;
    if (Core::Input() && Core::Input()->IsPointerOverUIElement(position, hits)) {
        for (const Engine::PointerHit& hit : *hits) {
            if (!hit.Object) continue;
            if (hit.Object->Get<TouchMonsterUIBlocker>()) {
                isBlocked = true;
            } else if (isTap &&
                       (hit.Object->GetInParents<IActionButton>() || hit.Object->GetInParents<Engine::Selectable>())) {
                // Its own answer to the tap must not be replaced by ours.
                return;
            }
        }
    }
    SimKit::EntityRef monster;
    const bool hasMonster = !isBlocked && view->MonsterSelector().CheckTouchMonster(position, monster);
    if (IActionButton* button = hasMonster ? FindActive() : nullptr) {
        button->Execute(monster);
    } else if (!hasMonster) {
        SetActiveButtonState(State::Enabled);
        Deselect();
    }
}

// --- What the battle says ---

void BattleActionController::UpdateView(SimFrame& frame, float /*deltaTime*/) {
    if (_activeButton != ActiveButton{} && Core::Input()) {
        const std::vector<Engine::Touch> touches = Core::Input()->Touches();
        for (const Engine::Touch& touch : touches) {
            const IActionButton* active = FindActive();
            if (touch.Phase != Engine::TouchPhase::Ended || !active) continue;
            if (!active->DragButton() || !active->DragButton()->IsBeingDragged())
                TryExecuteAction(touch.Position, true);
        }
    }
    BattleViewController* view = BattleUIUtils::View();
    if (!view) return;
    const bool isWaiting = view->State().CurrentState.Phase == BattlePhase::Waiting;
    // The time to choose may end while a card hangs on the finger.
    if (!isWaiting && _current && _current->IsBeingDragged()) _current->CancelDrag();
    if (_skipUpdateFrame >= frame.Number()) return;
    if (!isWaiting) return SetActiveButtonState(State::Enabled);

    const BattleMonsterSelector& selector = view->MonsterSelector();
    const ActiveButton selected{selector.SelectedSkillSlot, IActionButton::Type::Skill};
    switch (selector.Mode) {
        case SelectorMode::SelectSkill:
            _activeButton = selected;
            break;
        case SelectorMode::SelectSkillTarget:
        case SelectorMode::ActionQueued:
            _activeButton = selected;
            if (IActionButton* active = FindActive())
                active->SetState(selector.Mode == SelectorMode::ActionQueued ? State::Queued : State::Selected);
            break;
        default:
            break;
    }
    const IActionButton* active = FindActive();
    for (const auto& button : _buttons) {
        if (!button || button.Get() == active) continue;
        button->SetState(selector.SelectedMonster && IsDisabled(*button, frame) ? State::Disabled : State::Enabled);
    }
}

}  // namespace Ostrels

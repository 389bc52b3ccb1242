/*
 * Decides which screen lies over the battle and keeps that choice as one state. Update derives the
 * state from the phase and the selector, other callers ask for questions, and SwitchState opens or
 * closes the nodes that belong to it. An answer leads back to the battle only if its question is
 * still the current state. OnBattleCreate listens for the end of the game, which opens the last
 * screen, and OnBattleDispose stops both the listening and further changes.
 */
#include "client/battle/ui/BattleUIController.h"

#include "client/AppClose.h"
#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/NodeIds.h"
#include "client/battle/ui/BattleEndUI.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/core/objects/Context.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {
namespace {

void BlockEscape(bool block) {
    if (AppClose* back = Core::GetModule<AppClose>()) back->BlockEscape(block);
}

/// Only what the battle has opened: whatever else lies over it stays.
void CloseQuestions() {
    UINavigation* const navigation = UINavigation::Instance();
    if (!navigation) return;
    // Both nodes are closed whichever state is being left, so callers need not know which one is
    // open.
    for (const int32_t node : {NodeIds::BattleQuestion, NodeIds::BattleSwitch}) {
        navigation->Close(Context::DefaultContextId, node);
    }
}

/// The screens of a battle stay for some frames longer than the battle.
bool IsLeft() {
    using State = BattleSimulation::State;
    // Without a battle object the answer is false, so a missing battle does not by itself hold up
    // a change of state.
    const BattleSimulation* const battle = GameCore::BattleSimulation();
    return battle && (battle->CurrentState() == State::Idle || battle->CurrentState() == State::Exit);
}

// The data travels as std::any, so the screen that opens has to ask for exactly the type put in,
// such as BasePopUpCustomData for a question.
void Open(int32_t node, const std::any& data = {}) {
    if (UINavigation* navigation = UINavigation::Instance())
        navigation->GoNextNode(Context::DefaultContextId, node, data);
}

}  // namespace

void BattleUIController::OnBattleCreate() {
    // The listener captures this controller by plain pointer and must not outlive it;
    // OnBattleDispose disconnects it.
    if (BattleSimulation* battle = GameCore::BattleSimulation())
        _endListener = battle->OnGameEnd.Subscribe([this](const EventOnGameEnd& end) { OnGameEnd(end); });
    BlockEscape(false);
}

void BattleUIController::OnBattleDispose() {
    // From here on SwitchState does nothing, even if a pop-up is answered late.
    _isDisposed = true;
    _endListener.Disconnect();
}

// Update asks for the same state frame after frame, and the first test keeps its screen from being
// opened again each time. Once End is reached, no other state follows.
void BattleUIController::SwitchState(State state) {
    // A question that is still open at the end is taken back when its pop-up goes; nobody returns to the battle then.
    if (state == _currentState || _currentState == State::End || _isDisposed || IsLeft()) return;
    switch (state) {
        case State::InGame:
            CloseQuestions();
            break;
        case State::Switch:
            Open(NodeIds::BattleSwitch);
            break;
        case State::Surrender:
        case State::ConfirmEndTurn:
        case State::StopSpectating:
            Ask(state);
            break;
        // Neither opens a screen here; that of the end needs the result and is opened by
        // OnGameEnd.
        case State::None:
        case State::End:
            break;
    }
    _currentState = state;
}

void BattleUIController::Ask(State state) {
    const auto text = [](const char* key) { return LocalizationKeys::GetBattleUITranslation(key); };
    // The pop-up may outlast the controller, so its actions hold a reference that can be tested
    // rather than a bare this.
    const Engine::Ref<BattleUIController> self = this;
    const auto goOn = [self, state] {
        // If the battle has moved on, say from ConfirmEndTurn to Switch, a late answer must not
        // close the newer screen.
        if (self && self->_currentState == state) self->SwitchState(State::InGame);
    };
    BasePopUpCustomData question;
    question.CancelText = LocalizationKeys::GetCancelButtonTranslation();
    question.CancelAction = goOn;
    if (state == State::Surrender) {
        question.Message = text("surrender_message");
        question.ConfirmText = text("surrender");
        question.ConfirmAction = [goOn] {
            if (BattleViewController* view = GameCore::BattleViewController()) view->Surrender();
            goOn();
        };
    } else if (state == State::ConfirmEndTurn) {
        question.Message = text("end_turn_message");
        question.ConfirmText = text("end_turn");
        question.ConfirmAction = [goOn] {
            if (BattleViewController* view = GameCore::BattleViewController()) view->Input().EndOfTurn();
            goOn();
        };
    } else {
        question.Message = text("leave_message");
        question.ConfirmText = text("leave");
        // There is no way back to InGame here: the state stays StopSpectating, and Update leaves
        // the screens alone.
        question.ConfirmAction = [] {
            if (BattleViewController* view = GameCore::BattleViewController()) view->EndSpectate();
        };
    }
    Open(NodeIds::BattleQuestion, question);
}

void BattleUIController::Update() {
    SimFrame* frame = nullptr;
    const BattleSimulation* battle = GameCore::BattleSimulation();
    const BattleState* state =
        battle && battle->TryGetFrame(frame, false) ? frame->GetSingleton<BattleState>() : nullptr;
    // These states are not changed by the course of the battle. ConfirmEndTurn is missing because
    // it lasts only as long as the phase allows.
    if (!state || _currentState == State::Surrender || _currentState == State::End ||
        _currentState == State::StopSpectating)
        return;
    if (state->Phase == BattlePhase::WaitingForPlayerSwitch) {
        // Going back is blocked for the whole phase, also for a player who only waits for the
        // other's switch.
        BlockEscape(true);
        if (ActionsUtils::HasPendingSwitch(*frame, BattleStateUtils::GetLocalBattlePlayerEntityRef(*frame)))
            SwitchState(State::Switch);
        return;
    }
    BlockEscape(false);
    const bool isWaiting = state->Phase == BattlePhase::Waiting;
    // The question stands only in the Waiting phase. Once that is over, the next Update goes to
    // InGame and so closes it.
    if (isWaiting && _currentState == State::ConfirmEndTurn) return;
    BattleViewController* view = GameCore::BattleViewController();
    // The phase counts as well as the mode: SelectSwitch while Waiting opens the menu, but the
    // same mode while Executing gives InGame, which closes it.
    const bool switches = isWaiting && view && view->MonsterSelector().Mode == SelectorMode::SelectSwitch;
    SwitchState(switches ? State::Switch : State::InGame);
}

void BattleUIController::OnGameEnd(const EventOnGameEnd& end) {
    // End has to come before the closing: the cancel action of a question then finds another state
    // and does not return to the battle.
    SwitchState(State::End);
    CloseQuestions();
    const BattleSimulation* battle = GameCore::BattleSimulation();
    BattleEndUI::EndData data;
    data.WinnerTeam = end.WinnerTeam;
    data.Draw = end.Draw;
    data.BattleData = battle->Setup();
    SimFrame* frame = nullptr;
    if (battle->TryGetFrame(frame, true))
        if (const BattleState* state = frame->GetSingleton<BattleState>())
            data.Duration = BattleUIUtils::ToSeconds(state->Time);
    const BattleViewController* view = GameCore::BattleViewController();
    // Without a view the player gets the ordinary end screen.
    Open(view && view->IsSpectating() ? NodeIds::SpectatorEnd : NodeIds::BattleEnd, data);
}

}  // namespace Ostrels

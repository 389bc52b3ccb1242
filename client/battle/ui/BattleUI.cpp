/*
 * Shows the skill cards while the player can choose, and a self-typing line while something is
 * waited for. The view update picks between them from the phase of the battle and the mode of the
 * selector. A lost line is handled in MonoUpdate instead, and the view update then returns at
 * once, so that the two do not overwrite each other's message. Messages are told apart by their
 * text, which lets each cause take back only its own.
 */
#include "client/battle/ui/BattleUI.h"

#include <algorithm>

#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/TextTranslation.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {
namespace {
// The translated text is also the key by which Hide finds the message again, so showing and hiding
// both have to take it from here.
std::string Waiting() {
    return LocalizationKeys::GetTextTranslation("Waiting for opponent");
}
std::string Reconnecting() {
    return LocalizationKeys::GetTextTranslation("Connection lost, trying again");
}
}  // namespace

// --- DialogueBoxUI ---

void DialogueBoxUI::InitialSetup() {
    text = Owner().GetInChildren<Engine::Text>(true);
    if (text) text->SetMaxVisibleCharacters(0);
    _hideSequence->SetOnHidePosition();
}

void DialogueBoxUI::ShowMessage(const std::string& message, bool force) {
    // BattleUI asks for the same message frame after frame; without this test the typing would
    // start over each time.
    if (message == _lastMessage && !force) return;
    _lastMessage = message;
    _hideSequence->Set(false);
    // The old routine has to stop first, or two of them would set the visible characters of one
    // text.
    _showRef.Kill();
    _showRef = ContextObjectUtils::AddRoutine(this, 0, Type(message), UpdateMode::Any);
}

// The message is taken by value because the routine runs on after the caller's string may be gone.
Enumerator DialogueBoxUI::Type(std::string message) {
    if (message.empty()) {
        Logger::LogError("Dialogue message is empty");
        co_return;
    }
    if (!text) co_return;
    text->SetText(message);
    text->SetMaxVisibleCharacters(0);
    // Counted by the text object, since the size of a std::string is in bytes and not in
    // characters.
    const size_t length = text->CharacterCount();
    // Several characters may become visible in one frame.
    for (float passed = 0; text && text->MaxVisibleCharacters() < length;
         passed += ContextObjectUtils::GetDeltaTime(this)) {
        // With 1 second for 40 characters, 0.25 seconds give 10 + 1 = 11 visible ones. The added
        // one shows the first character at once, and the minimum stops at 40. A duration of zero
        // shows the whole message in the first step.
        const float part = _showMessageDuration > 0 ? passed / _showMessageDuration : 1;
        text->SetMaxVisibleCharacters(std::min(length, static_cast<size_t>(part * static_cast<float>(length)) + 1));
        co_yield NextStep;
    }
}

void DialogueBoxUI::Hide() {
    _hideSequence->Set(true);
    // Forgotten so that the same message can be shown again later without force.
    _lastMessage.clear();
}

void DialogueBoxUI::Hide(const std::string& lastMessage) {
    if (lastMessage == _lastMessage) Hide();
}

// --- BattleUI ---

std::string BattleUI::SimulationRunnerId() {
    return BattleSimulation::RUNNER_ID;
}

void BattleUI::MonoUpdate(float /*deltaTime*/) {
    if (!BattleUIUtils::IsLineLost()) return dialogueBoxUI->Hide(Reconnecting());
    dialogueBoxUI->ShowMessage(Reconnecting());
    userUI->HideSkills();
}

void BattleUI::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    if (BattleUIUtils::IsLineLost()) return;
    const BattleState* state = frame.GetSingleton<BattleState>();
    BattleViewController* view = BattleUIUtils::View();
    if (!state || !view) return;
    switch (state->Phase) {
        case BattlePhase::WaitStart:
            return dialogueBoxUI->ShowMessage(Waiting());
        case BattlePhase::Cinematic:
            return dialogueBoxUI->Hide();
        case BattlePhase::Waiting:
        case BattlePhase::BeforeExecuting:
            if (view->MonsterSelector().Mode == SelectorMode::EndOfTurn) {
                dialogueBoxUI->ShowMessage(Waiting());
                userUI->HideSkills();
            } else {
                dialogueBoxUI->Hide();
                userUI->ShowSkills();
            }
            // The attacks are set at once only when the turn has changed: going from turn 3 to 4
            // gives true, the next update in turn 4 false.
            UpdateSelectedMonster(state->Turn != _previousTurn);
            _previousTurn = state->Turn;
            return;
        case BattlePhase::Executing:
            // Only the waiting message goes; another one may stay while the turn is carried out.
            dialogueBoxUI->Hide(Waiting());
            break;
        case BattlePhase::WaitingForPlayerSwitch:
            if (!ActionsUtils::HasPendingSwitch(frame, BattleStateUtils::GetLocalBattlePlayerEntityRef(frame)))
                dialogueBoxUI->ShowMessage(Waiting());
            break;
        default:
            dialogueBoxUI->Hide();
            break;
    }
    userUI->HideSkills();
}

void BattleUI::UpdateSelectedMonster(bool immediate) {
    // The view is used without a test here, because the caller returns early when there is none.
    const SimKit::EntityRef selected = BattleUIUtils::View()->MonsterSelector().SelectedMonster;
    if (selected) userUI->SetAttacks(selected, immediate);
}

}  // namespace Ostrels

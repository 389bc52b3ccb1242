/*
 * Shows who speaks and types out what is said. ChatController looks the speaker up by index, sets
 * name and colour, and hands the text to a TypewriterEffect. That one puts the whole text into its
 * label and lets a tween raise the number of visible letters. Its methods share originalText and
 * typewriterTween: a new text kills the running tween, and a click or touch can end it early.
 */
#include "client/menu/tutorial/ChatController.h"

#include <cmath>

#include "engine/world/World.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

// --- TypewriterEffect

void TypewriterEffect::MonoAwake() {
    labelText = Owner().Get<Engine::Text>();
}

void TypewriterEffect::MonoStart() {
    // A text given through SetText before the start is kept; otherwise the label's own text is
    // taken over.
    if (originalText.empty()) originalText = labelText->GetText();
}

void TypewriterEffect::MonoOnEnable() {
    if (playOnStart && !originalText.empty()) PlayTypewriterEffect();
}

void TypewriterEffect::PlayTypewriterEffect() {
    // Two tweens running at once would both set the number of visible letters.
    if (typewriterTween) typewriterTween->Kill();
    if (!labelText) labelText = Owner().Get<Engine::Text>();
    if (originalText.empty()) originalText = labelText->GetText();
    labelText->SetText(originalText);
    // Counted after the text is set, since the number comes from the label.
    const auto count = static_cast<float>(labelText->CharacterCount());
    Show(0);
    // The time follows from the length: 40 letters at 20 per second take 2 seconds.
    // charactersPerSecond must be above zero.
    typewriterTween = Engine::Tween::Of<float>([] { return 0.0f; }, [this](const float& letters) { Show(letters); },
                                               count, count / charactersPerSecond)
                          ->SetDelay(initialDelay);
    TweenExt::Run(typewriterTween, this, UpdateMode::Any);
}

void TypewriterEffect::Show(float letters) {
    // Rounds to the nearest letter: 2.4 shows two, 2.5 shows three.
    labelText->SetMaxVisibleCharacters(static_cast<size_t>(std::lround(letters)));
}

void TypewriterEffect::SkipToEnd() {
    if (IsTyping()) StopTypewriterEffect();
}

void TypewriterEffect::StopTypewriterEffect() {
    if (!typewriterTween) return;
    typewriterTween->Kill();
    typewriterTween = nullptr;
    // Lifts the limit, so that stopping midway leaves the whole text visible.
    labelText->SetMaxVisibleCharacters(SIZE_MAX);
}

void TypewriterEffect::SetText(const std::string& newText) {
    originalText = newText;
    PlayTypewriterEffect();
}

void TypewriterEffect::MonoUpdate(float) {
    if (!allowClickToSkip) return;
    const Engine::Input& input = GetWorld().Input;
    // Looks at the first touch alone, and just in the phase in which it begins, so a held finger
    // does not skip again.
    const bool isTouched = !input.Touches().empty() && input.Touches().front().Phase == Engine::TouchPhase::Began;
    if (input.WentDown(Engine::MouseButton::Left) || isTouched) SkipToEnd();
}

void TypewriterEffect::MonoDestroy() {
    if (typewriterTween) typewriterTween->Kill();
}

// --- ChatController

bool ChatController::TryShowCharacter(int32_t index) {
    // With three characters, 0 to 2 pass. A refused index leaves name and colour untouched.
    if (index < 0 || static_cast<size_t>(index) >= charactersData.size()) return false;
    const CharacterData& character = charactersData[static_cast<size_t>(index)];
    _characterName->SetText(character.Name);
    _characterBackground->SetColor(character.BackgroundColor);
    return true;
}

void ChatController::MonoOnEnable() {
    if (!TryShowCharacter(currentCharacterIndex)) Logger::LogError("Current character index is out of range.");
}

void ChatController::SetDialogue(int32_t character, const std::string& dialogue) {
    // The earlier speaker and text stay when the index is refused.
    if (!TryShowCharacter(character)) return Logger::LogError("Character index out of range.");
    _dialogueText->SetText(dialogue);
}

}  // namespace Ostrels

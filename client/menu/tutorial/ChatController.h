// The panel in which characters speak.
#pragma once
#include <string>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Types the text of its object out, letter by letter.
class TypewriterEffect : public MonoObject, public IUpdate {
    ENGINE_CLASS(TypewriterEffect, MonoObject) {
        FIELD(charactersPerSecond);
        FIELD(initialDelay);
        FIELD(playOnStart);
        FIELD(allowClickToSkip);
    }

public:
    void PlayTypewriterEffect();
    /// The whole text at once; nothing while nothing is typed.
    void SkipToEnd();
    // Shows the whole text as well, provided that a tween is held; otherwise it does nothing.
    void StopTypewriterEffect();
    // Starts typing from the first letter, whatever playOnStart says, and breaks off a text still
    // being typed.
    void SetText(const std::string& newText);

    void MonoAwake() override;
    void MonoStart() override;
    void MonoOnEnable() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

private:
    // The pointer alone does not tell: a tween that has run to its end stays held until the next
    // text or stop.
    bool IsTyping() const { return typewriterTween && typewriterTween->IsActive() && !typewriterTween->IsComplete(); }
    void Show(float letters);

    // Divides the letter count to give the duration, so it must not be zero.
    float charactersPerSecond = 20;
    float initialDelay = 0;  // seconds
    // Checked at each enabling, so an object switched off and on again types its text anew.
    bool playOnStart = false;
    // Applies to a click or touch anywhere, not just on the text.
    bool allowClickToSkip = true;
    Engine::Ref<Engine::Text> labelText;
    // The full text to type. While it is empty, the label's own text is used in its place.
    std::string originalText;
    Engine::TweenRef typewriterTween;
};

// Joins a speaker's name and colour with a typed text. Enabling it shows the speaker at
// currentCharacterIndex and leaves the text alone.
class ChatController : public MonoObject {
    ENGINE_CLASS(ChatController, MonoObject) {
        FIELD(_characterName, Engine::Required);
        FIELD(_characterBackground, Engine::Required);
        FIELD(_dialogueText, Engine::Required);
        FIELD(charactersData);
        FIELD(currentCharacterIndex);
    }

public:
    struct CharacterData {
        ENGINE_RECORD(CharacterData) {
            FIELD(Name);
            FIELD(BackgroundColor);
        }

    public:
        std::string Name;
        Engine::Color BackgroundColor;
    };

    // The index points into charactersData. One out of range is logged and changes nothing.
    void SetDialogue(int32_t character, const std::string& dialogue);

    void MonoOnEnable() override;

private:
    bool TryShowCharacter(int32_t index);

    Engine::Ref<Engine::Text> _characterName;
    Engine::Ref<Engine::Image> _characterBackground;
    Engine::Ref<TypewriterEffect> _dialogueText;
    std::vector<CharacterData> charactersData;
    // The speaker shown at enabling; SetDialogue does not update it, so enabling the panel again
    // brings this one back.
    int32_t currentCharacterIndex = 0;
};

}  // namespace Ostrels

#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/device/AudioEventManager.h"
#include "client/menu/tutorial/ChatController.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/ui/InputField.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Three characters welcome the player, who then says what to be called.
class WelcomeAnimation : public MonoObject {
    ENGINE_CLASS(WelcomeAnimation, MonoObject) {
        FIELD(_faqundo);
        FIELD(_nika);
        FIELD(_oat);
        FIELD(_speedLines);
        FIELD(_dreams);
        FIELD(_elements);
        FIELD(_backgroundArena);
        FIELD(_giftPanel);
        FIELD(_chatPanel);
        FIELD(_changeName);
        FIELD(_changeNameInputField, Engine::Required);
        FIELD(_changeNameButton, Engine::Required);
        FIELD(_chatController, Engine::Required);
        FIELD(fadeInDuration);
        FIELD(characterScale);
        FIELD(namedEvents);
    }

public:
    struct NamedEvent {
        ENGINE_RECORD(NamedEvent) {
            FIELD(name);
            FIELD(eventRef);
        }

    public:
        std::string name;
        AudioEventClip eventRef;
    };

    /// Only the first call counts.
    void StartWelcomeSequence();
    void StartSecondSequence();
    void SetUserName();
    void PlayOneShot(const std::string& soundName);

    void MonoOnEnable() override;
    void MonoDestroy() override;

private:
    using Part = Engine::Ref<Engine::SceneObject>;

    void Say(int32_t character, int line);
    void DisableAllCharacters();
    void HideCharacter(const Part& character);
    static void Show(const Part& part, bool isShown = true);
    static void MoveCharacterLeftRight(const Part& character, float distance);
    static void MoveCharacterUpDown(const Part& character, float distance);
    static void RotateCharacter(const Part& character, float y);
    static void SetCharacterAnimation(const Part& character, const char* animationName, bool loop);

    Part _faqundo, _nika, _oat;
    Part _speedLines, _dreams, _elements, _backgroundArena, _giftPanel, _chatPanel, _changeName;
    Engine::Ref<Engine::InputField> _changeNameInputField;
    Engine::Ref<UIButton> _changeNameButton;
    Engine::Ref<ChatController> _chatController;
    float fadeInDuration = 0.5f;
    glm::vec3 characterScale{1};
    std::vector<NamedEvent> namedEvents;

    std::map<std::string, AudioEventClip> soundDict;
    Engine::TweenRef _mainSequence, _secondSequence;
    bool _welcomeSequenceStarted = false;
    Engine::Subscription _videoListener, _inputListener, _submitListener;
};

/// Lets the teacher arrive and stay.
class ProfesorController : public MonoObject {
    ENGINE_CLASS(ProfesorController, MonoObject) { FIELD(_skeletonGraphic, Engine::Required); }

public:
    void MonoOnEnable() override;

private:
    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
};

}  // namespace Ostrels

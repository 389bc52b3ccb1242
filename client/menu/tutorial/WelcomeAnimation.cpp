#include "client/menu/tutorial/WelcomeAnimation.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/menu/tutorial/TutorialRunner.h"
#include "client/menu/tutorial/TutorialSteps.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "common/PlayerName.h"
#include "engine/text/Characters.h"
#include "engine/world/World.h"
#include "framework/services/Logger.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {

namespace {

// Who speaks in the chat.
constexpr int32_t Faqundo = 0, Nika = 1, Oat = 2;
/// Mixes before the one that plays has ended.
constexpr float QueueDelay = -1;

}  // namespace

void WelcomeAnimation::MonoOnEnable() {
    _changeNameInputField->SetValidation(Engine::InputValidation::LettersAndDigits);
    const auto check = [this](const std::string& text) {
        _changeNameButton->SetInteractable(Engine::Characters::Count(text) >= Common::ShortestPlayerName);
    };
    _inputListener = _changeNameInputField->OnValueChanged.Subscribe(check);
    check(_changeNameInputField->GetText());
    _changeNameButton->Setup([this] { SetUserName(); });
    _submitListener =
        _changeNameInputField->OnSubmitted.Subscribe([this](const std::string&) { _changeNameButton->OnSubmit(); });
    for (const NamedEvent& event : namedEvents) soundDict.insert_or_assign(event.name, event.eventRef);
    _videoListener = TutorialVideoPlayer::OnCompleteVideo().Subscribe([this] { StartWelcomeSequence(); });
}

void WelcomeAnimation::MonoDestroy() {
    if (_mainSequence) _mainSequence->Kill();
    if (_secondSequence) _secondSequence->Kill();
}

void WelcomeAnimation::Say(int32_t character, int line) {
    _chatController->SetDialogue(
        character, LocalizationKeys::GetTutorialTranslation("welcome_animation_text_" + std::to_string(line)));
}

void WelcomeAnimation::StartWelcomeSequence() {
    if (_welcomeSequenceStarted) return;
    _welcomeSequenceStarted = true;
    Logger::Log("Starting Welcome Sequence");
    const auto sequence = Engine::Sequence::Make();
    sequence->AppendCallback([this] {
        DisableAllCharacters();
        Show(_faqundo);
        Say(Faqundo, 1);
        PlayOneShot("sfx_01");
    });
    sequence->AppendInterval(2).AppendCallback([this] {
        Show(_oat);
        SetCharacterAnimation(_oat, "teacher_frame_03_idle", true);
        Say(Oat, 2);
    });
    sequence->AppendInterval(2).AppendCallback([this] {
        Show(_nika);
        Say(Nika, 3);
    });
    sequence->AppendInterval(2).AppendCallback([this] {
        HideCharacter(_faqundo);
        HideCharacter(_nika);
    });
    sequence->AppendInterval(1).AppendCallback([this] {
        SetCharacterAnimation(_oat, "teacher_frame_04_idle", true);
        Say(Oat, 4);
        PlayOneShot("sound_01");
    });
    sequence->AppendInterval(5).AppendCallback([this] {
        Show(_elements);
        SetCharacterAnimation(_oat, "teacher_frame_05_idle", true);
        Say(Oat, 5);
    });
    sequence->AppendInterval(5).AppendCallback([this] {
        Show(_elements, false);
        Show(_dreams);
        SetCharacterAnimation(_oat, "teacher_frame_06_idle", true);
        Say(Oat, 6);
    });
    sequence->AppendInterval(5).AppendCallback([this] {
        Show(_dreams, false);
        Show(_speedLines);
        MoveCharacterLeftRight(_oat, -500);
        MoveCharacterUpDown(_oat, -50);
        SetCharacterAnimation(_oat, "teacher_frame_07_idle", true);
        MoveCharacterLeftRight(_faqundo, 400);
        Show(_faqundo);
        SetCharacterAnimation(_faqundo, "FAQ_02", true);
        Say(Faqundo, 7);
    });
    sequence->AppendInterval(5).AppendCallback([this] {
        Show(_speedLines, false);
        SetCharacterAnimation(_oat, "teacher_frame_08_idle", true);
        MoveCharacterLeftRight(_faqundo, 400);
        SetCharacterAnimation(_faqundo, "FAQ_03", true);
        MoveCharacterLeftRight(_nika, -150);
        RotateCharacter(_nika, 0);
        Show(_nika);
        Say(Nika, 8);
        PlayOneShot("sound_02");
        PlayOneShot("sound_03");
    });
    sequence->AppendInterval(5).AppendCallback([this] {
        HideCharacter(_oat);
        HideCharacter(_faqundo);
    });
    sequence->AppendInterval(2).AppendCallback([this] {
        MoveCharacterLeftRight(_nika, 400);
        Show(_changeName);
        Say(Nika, 9);
    });
    _mainSequence = sequence;
    TweenExt::Run(_mainSequence, this, UpdateMode::Any);
}

void WelcomeAnimation::SetUserName() {
    const std::string name = _changeNameInputField->GetText();
    const auto say = [this](const char* key) {
        _chatController->SetDialogue(Nika, LocalizationKeys::GetTutorialTranslation(key));
    };
    if (name.empty()) return say("welcome_animation_valid_name");
    const RequestHandlePtr<bool> request = GameCore::User()->Info().ChangeName(name);
    if (!request) return;
    _changeNameButton->SetInteractable(false);  // one name at a time
    request->OnComplete.Add([self = Engine::Ref<WelcomeAnimation>(this), name, say](RequestHandle<bool>& answer) {
        if (!self) return;
        self->_changeNameButton->SetInteractable(true);
        if (answer.HasError() || !answer.Result) return say("welcome_animation_valid_name_taken");
        Show(self->_changeName, false);
        self->_chatController->SetDialogue(
            Nika, LocalizationKeys::GetTutorialTranslation("welcome_animation_text_10") + " " + name);
        self->StartSecondSequence();
    });
}

void WelcomeAnimation::StartSecondSequence() {
    if (_secondSequence) _secondSequence->Kill();
    PlayOneShot("sfx_02");
    const auto sequence = Engine::Sequence::Make();
    sequence->AppendInterval(3).AppendCallback([this] {
        Show(_backgroundArena);
        SetCharacterAnimation(_nika, "woman_frame_02", true);
        Say(Nika, 11);
    });
    sequence->AppendInterval(4).AppendCallback([this] {
        HideCharacter(_nika);
        Say(Nika, 12);
        PlayOneShot("sound_05");
    });
    sequence->AppendInterval(2).AppendCallback([this] {
        Show(_backgroundArena, false);
        Show(_giftPanel);
        Show(_chatPanel, false);
    });
    sequence->AppendInterval(3.5f).AppendCallback([] {
        const TutorialManager* const manager = TutorialManager::Instance();
        if (manager && manager->ActiveTutorial()) manager->ActiveTutorial()->GoToNextStage();
    });
    _secondSequence = sequence;
    TweenExt::Run(_secondSequence, this, UpdateMode::Any);
}

void WelcomeAnimation::PlayOneShot(const std::string& soundName) {
    const auto sound = soundDict.find(soundName);
    if (sound == soundDict.end()) return Logger::LogWarning("Sound '" + soundName + "' not found.");
    if (IAudioManager* const audio = Core::AudioController()->AudioManager()) audio->PlayOneShot(sound->second);
}

// --- Characters

void WelcomeAnimation::Show(const Part& part, bool isShown) {
    if (part) part->SetActive(isShown);
}

void WelcomeAnimation::DisableAllCharacters() {
    for (const Part& character : {_faqundo, _nika, _oat}) Show(character, false);
}

void WelcomeAnimation::HideCharacter(const Part& character) {
    if (!character) return;
    const auto shrink = Engine::Tween::Scale(character.Get(), glm::vec3(0), fadeInDuration);
    shrink->SetEase(Engine::Ease::InBack)->OnComplete([this, character] {
        if (!character) return;
        character->SetActive(false);
        character->SetLocalScale(characterScale);
    });
    TweenExt::Run(shrink, this, UpdateMode::Any);
}

void WelcomeAnimation::MoveCharacterLeftRight(const Part& character, float distance) {
    if (character) character->SetLocalPosition(character->LocalPosition() + glm::vec3(distance, 0, 0));
}

void WelcomeAnimation::MoveCharacterUpDown(const Part& character, float distance) {
    if (character) character->SetLocalPosition(character->LocalPosition() + glm::vec3(0, distance, 0));
}

void WelcomeAnimation::RotateCharacter(const Part& character, float y) {
    if (character) character->SetLocalEulerAngles({0, y, 0});
}

void WelcomeAnimation::SetCharacterAnimation(const Part& character, const char* animationName, bool loop) {
    auto* const graphic = character ? character->GetInChildren<Engine::SkeletonGraphic>(true) : nullptr;
    if (graphic && graphic->IsValid()) graphic->State().Add(0, animationName, loop, QueueDelay);
}

// --- ProfesorController

void ProfesorController::MonoOnEnable() {
    if (!_skeletonGraphic->IsValid()) return;
    _skeletonGraphic->State().Add(0, "teacher_frame_03_intro", false, 0);
    _skeletonGraphic->State().Add(0, "teacher_frame_03_idle", true, 0);
}

}  // namespace Ostrels

// What the stages of the introduction show and do.
#pragma once
#include <string>
#include <vector>

#include "client/assets/SingleAssetLoader.h"
#include "engine/timeline/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "engine/world/Prototype.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Enumerator.h"
#include "framework/ui/navigation/UINavigationButtons.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// Plays a film; its end or the player's "skip" lead to the next stage.
class TutorialVideoPlayer : public MonoObject {
    ENGINE_CLASS(TutorialVideoPlayer, MonoObject) {
        FIELD(_videoPlayer);
        FIELD(_hideOnComplete);
        FIELD(_skipButton);
    }

public:
    static Engine::Event<>& OnCompleteVideo();

    void PlayVideo();
    void CompleteAndDestroy();

    void MonoStart() override;
    void MonoOnEnable() override;

private:
    Enumerator PlayVideoWhenReady();
    Enumerator WaitForVideoComplete();

    Engine::Ref<Engine::ClipPlayer> _videoPlayer;
    bool _hideOnComplete = true;
    Engine::Ref<UIButton> _skipButton;
    bool _hasCompleted = false;
};

class LanguageSelector : public MonoObject {
    ENGINE_CLASS(LanguageSelector, MonoObject) {
        FIELD(_flagIcon, Engine::Required);
        FIELD(_languageButton, Engine::Required);
    }

public:
    void Initialize(const std::string& language, const Engine::SpriteRef& flagIcon);

private:
    Engine::Ref<Engine::Image> _flagIcon;
    Engine::Ref<UIButton> _languageButton;
};

/// A button for each language, and two to skip the tutorial or go on.
class TutorialLanguage : public MonoObject {
    ENGINE_CLASS(TutorialLanguage, MonoObject) {
        FIELD(_languageButtonTemplate, Engine::Required);
        FIELD(_buttonsContainer, Engine::Required);
        FIELD(_skipTutorialButton, Engine::Required);
        FIELD(_continueTutorialButton, Engine::Required);
        FIELD(_languageIcons);
        FIELD(_defaultLanguageIcon);
    }

public:
    struct LanguageIcon {
        ENGINE_RECORD(LanguageIcon) {
            FIELD(Language);
            FIELD(Icon);
        }

    public:
        std::string Language;
        Engine::SpriteRef Icon;
    };

    void MonoOnEnable() override;

private:
    Engine::Prototype<LanguageSelector> _languageButtonTemplate;
    Engine::Ref<Engine::SceneObject> _buttonsContainer;
    Engine::Ref<UIButton> _skipTutorialButton, _continueTutorialButton;
    std::vector<LanguageIcon> _languageIcons;
    Engine::SpriteRef _defaultLanguageIcon;
};

class SkipTutorialButton : public MonoObject {
    ENGINE_CLASS(SkipTutorialButton, MonoObject) { FIELD(_skipButton); }

public:
    void MonoStart() override;

private:
    Engine::Ref<UIButton> _skipButton;
};

/// Leads to the next stage.
class TutorialNextButton : public UIActionOnClick {
    ENGINE_CLASS(TutorialNextButton, UIActionOnClick) {}

protected:
    void OnClickAction() override;
};

/// Leaves one thing of the screen below in the light, and darkens what is around it.
class TutorialMarker : public MonoObject, public IUpdate {
    ENGINE_CLASS(TutorialMarker, MonoObject) {
        FIELD(_target, Engine::Required);
        FIELD(_frame, Engine::Required);
        FIELD(_shades, Engine::Required);
        FIELD(_margin);
    }

public:
    void MonoOnEnable() override { MonoUpdate(0); }
    void MonoUpdate(float deltaTime) override;

private:
    std::string _target;  // path of the object
    Engine::Ref<Engine::SceneObject> _frame;
    std::vector<Engine::Ref<Engine::SceneObject>> _shades;  // left, right, below, above
    float _margin = 12;
};

/// Shows one skill card.
class CardStep : public MonoObject {
    ENGINE_CLASS(CardStep, MonoObject) {
        FIELD(_cardId, Engine::Required);
        FIELD(_previewContainer, Engine::Required);
    }

public:
    void MonoStart() override;
    void MonoDestroy() override { _previewLoader.Dispose(); }

private:
    void Show(const std::shared_ptr<const Engine::Template>& source, SingleAssetLoader::CompleteLoadState state);
    void DestroyPreview();

    std::string _cardId;  // of the game data's assets
    Engine::Ref<Engine::SceneObject> _previewContainer;
    SingleAssetLoader _previewLoader;
    Engine::Ref<Engine::SceneObject> _instancePreview;
};

}  // namespace Ostrels

// Stickers that the players send each other while they choose.
#pragma once
#include <functional>
#include <string>

#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/HideSequence.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/world/Prototype.h"
#include "framework/ui/widgets/UIButton.h"

namespace Ostrels {

/// On the template of an emote.
class EmoteUI : public MonoObject {
    ENGINE_CLASS(EmoteUI, MonoObject) {
        FIELD(_skeletonGraphic);
        FIELD(_hasSound);
    }
    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
    // Stays false unless the template's own data sets it, so a template that leaves it out counts
    // as having no sound.
    bool _hasSound = false;
};

/// One to choose from.
class EmotePreviewUI : public Engine::Component {
    ENGINE_CLASS(EmotePreviewUI, Component) {
        FIELD(_button, Engine::Required);
        FIELD(_emoteContainer, Engine::Required);
    }

public:
    // The callback is taken by value, so a temporary lambda will do, but whatever it captures by
    // reference or raw pointer has to live as long as the preview can still be pressed.
    void SetupPreview(Engine::SceneObject* emote, std::function<void()> callback);

private:
    Engine::Ref<UIButton> _button;
    Engine::Ref<Engine::SceneObject> _emoteContainer;
};

class EmoteControllerUI : public BattleViewObject {
    ENGINE_CLASS(EmoteControllerUI, BattleViewObject) {
        FIELD(_openEmoteMenuButton, Engine::Required);
        FIELD(_emoteSelectionContainer, Engine::Required);
        FIELD(_emoteSelectionContent, Engine::Required);
        FIELD(_leftDisplayedEmoteContainer, Engine::Required);
        FIELD(_rightDisplayedEmoteContainer, Engine::Required);
        FIELD(_leftDisplayedEmoteContent, Engine::Required);
        FIELD(_rightDisplayedEmoteContent, Engine::Required);
        // Not marked Required, unlike the containers around it, so code that instantiates from it
        // has to cope with getting nothing.
        FIELD(_emotePreviewTemplate);
        // The macro takes the member's exact identifier, which is why these two are listed without
        // the leading underscore the other fields have.
        FIELD(leftEmoteSequence, Engine::Required);
        FIELD(rightEmoteSequence, Engine::Required);
        METHOD(CloseMenu);
    }

public:
    void SendEmote(int32_t emoteIndex);
    void CloseMenu();
    void MonoAwake() override;
    void MonoDestroy() override;
    void OnSimulationUpdateView(SimFrame& frame, float deltaTime) override;

private:
    void LoadAvailableEmotes();
    // isLocal tells the player's own emote from the other player's, so one method serves both;
    // emoteIndex is the same kind of number that SendEmote takes.
    void LoadEmote(bool isLocal, int32_t emoteIndex);
    /// In place of what runs in that sequence.
    void GrowOrShrink(Engine::TweenRef& sequence, Engine::SceneObject& object, float targetScale);
    float Now() const;
    bool IsTappedOutside() const;

    Engine::Ref<UIButton> _openEmoteMenuButton;
    Engine::Ref<Engine::SceneObject> _emoteSelectionContainer, _emoteSelectionContent;
    Engine::Ref<Engine::SceneObject> _leftDisplayedEmoteContainer, _rightDisplayedEmoteContainer;
    Engine::Ref<Engine::SceneObject> _leftDisplayedEmoteContent, _rightDisplayedEmoteContent;
    Engine::Prototype<EmotePreviewUI> _emotePreviewTemplate;
    Engine::Ref<HideSequence> leftEmoteSequence, rightEmoteSequence;
    // Seconds since the start.
    float showLeftEmoteUntil = 0, showRightEmoteUntil = 0;
    // One handle for each animated object: replacing the button's sequence leaves the selection's
    // running. GrowOrShrink takes its handle by reference so that it can serve either of them.
    Engine::TweenRef emoteMenuButtonSequence, emoteSelectionSequence;
};

/// Opens a web page.
class FeedbackButton : public MonoObject {
    ENGINE_CLASS(FeedbackButton, MonoObject) {
        FIELD(_button, Engine::Required);
        FIELD(_url);
    }

public:
    void InitialSetup() override;

private:
    Engine::Ref<UIButton> _button;
    std::string _url;
};

}  // namespace Ostrels

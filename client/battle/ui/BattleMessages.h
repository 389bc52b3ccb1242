// Short messages that say who does what while a turn runs.
#pragma once
#include <string>
#include <vector>

#include "client/battle/ui/BattleViewObject.h"
#include "client/widgets/HideSequence.h"
#include "engine/skeleton/SkeletonGraphic.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/world/Prototype.h"
#include "framework/ui/widgets/TimelineEventsMock.h"
#include "simulation/kit/Subscriptions.h"
#include "simulation/schema/Events.h"

namespace Ostrels {

/// A player's tamer calls out a skill. It goes by itself after Hide.
class BattleSkillMessageUI : public MonoObject {
    // Registers the serialised fields. References marked Required have to be set, while
    // _rarityBackground and its list are not marked so.
    ENGINE_CLASS(BattleSkillMessageUI, MonoObject) {
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_message, Engine::Required);
        FIELD(_titleMessage, Engine::Required);
        FIELD(_modelContainer, Engine::Required);
        FIELD(_rarityBackground);
        FIELD(_rarityBackgrounds);
        FIELD(_tamerHideSequence, Engine::Required);
        FIELD(_messageHideSequence, Engine::Required);
        FIELD(_animEnterDuration);
        FIELD(_animExitDuration);
    }

public:
    // Pairs a rarity, kept as text, with a sprite. The pairs sit in a plain vector, so nothing
    // here stops two entries from naming the same rarity.
    struct RarityBG {
        ENGINE_RECORD(RarityBG) {
            FIELD(Rarity);
            FIELD(Sprite);
        }
        std::string Rarity;
        Engine::SpriteRef Sprite;
    };

    // Takes the entity of a creature, not of a tamer.
    void InstantiateTamer(SimKit::EntityRef monster);
    void Show(const std::string& title, const std::string& message);
    void Hide();
    void InitialSetup() override;
    void MonoDestroy() override;

private:
    // The duration comes from the caller because entering and leaving have separate lengths.
    void Move(bool shown, float duration);

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::Text> _message, _titleMessage;
    Engine::Ref<Engine::SceneObject> _modelContainer;
    Engine::Ref<Engine::Image> _rarityBackground;
    std::vector<RarityBG> _rarityBackgrounds;
    Engine::Ref<HideSequence> _tamerHideSequence, _messageHideSequence;
    // By default a banner leaves faster than it enters, 0.15 against 0.25.
    float _animEnterDuration = 0.25f, _animExitDuration = 0.15f;
    bool _isEnable = false;
    Engine::Ref<Engine::SkeletonGraphic> _skeletonGraphic;
    Engine::TweenRef _sequence;
};

// Holds a subscription to skill events and the banners made for them, with one template for the
// local side and one for the remote side.
class BattleSkillMessageControllerUI : public MonoObject {
    ENGINE_CLASS(BattleSkillMessageControllerUI, MonoObject) {
        FIELD(_skillLocalMessageTemplate);
        FIELD(_skillRemoteMessageTemplate);
    }

public:
    void MonoAwake() override;
    void MonoStart() override;
    // The handler is a member of this object, so the subscription has to end with it. Otherwise a
    // later event could call into a destroyed controller.
    void MonoDestroy() override { _skillEvents.Dispose(); }

private:
    void OnSkillEvent(const EventOnSkillEvent& event);
    /// Null without a template.
    BattleSkillMessageUI* AddBanner(bool isLocal);
    void HideAll();

    // Neither template is marked Required, so a caller of AddBanner has to be ready for null.
    Engine::Prototype<BattleSkillMessageUI> _skillLocalMessageTemplate, _skillRemoteMessageTemplate;
    // A banner removes itself after Hide, so an entry here can outlast its object. Test a
    // reference before using it.
    std::vector<Engine::Ref<BattleSkillMessageUI>> _instances;
    SimKit::Subscription _skillEvents;
    Engine::Subscription _mockListener;
};

/// What caused an effect, and what it did. It goes by itself after Hide.
class BattleSourceMessageUI : public MonoObject {
    ENGINE_CLASS(BattleSourceMessageUI, MonoObject) {
        FIELD(_title, Engine::Required);
        FIELD(_description, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
        FIELD(_animationDuration);
        FIELD(_iconContainer, Engine::Required);
        FIELD(_ostrelIconContainer, Engine::Required);
        FIELD(_skillIconContainer, Engine::Required);
        FIELD(_skillIconObject, Engine::Required);
    }

public:
    // The explicit numbers keep the value of a mode the same when entries are reordered.
    enum class IconMode : int32_t { None = 0, Skill = 1, Ostrel = 2 };
    using TemplatePtr = std::shared_ptr<const Engine::Template>;

    /// The icon may be null.
    void Show(const std::string& title, const std::string& description, const TemplatePtr& icon, IconMode iconMode);
    void Hide();
    // Alpha 0 keeps a new card out of sight until something raises it, so its unfilled layout does
    // not flash up.
    void InitialSetup() override { _canvasGroup->SetAlpha(0); }
    void MonoDestroy() override;

private:
    Engine::Ref<Engine::Text> _title, _description;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<HideSequence> _hideSequence;
    float _animationDuration = 0.25f;
    Engine::Ref<Engine::SceneObject> _iconContainer, _ostrelIconContainer, _skillIconContainer, _skillIconObject;
    Engine::TweenRef _hideShowSequence;
    bool _isShow = false;
};

/// Shows a card for each effect, on the side that it concerns, until the next one has been told.
class BattleSourceMessageControllerUI : public MonoObject {
    ENGINE_CLASS(BattleSourceMessageControllerUI, MonoObject) {
        FIELD(_localSourceMessageTemplate);
        FIELD(_remoteSourceMessageTemplate);
        // The pivots are Required, but the templates above are not, so a side can have a place for
        // a card and no card to put there.
        FIELD(_localPivot, Engine::Required);
        FIELD(_remotePivot, Engine::Required);
    }

public:
    void InitialSetup() override;
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    void OnShow(const EventOnShowBattleStepSource& event);

    Engine::Prototype<BattleSourceMessageUI> _localSourceMessageTemplate, _remoteSourceMessageTemplate;
    Engine::Ref<Engine::SceneObject> _localPivot, _remotePivot;
    // Cards go by themselves after Hide, so these references can turn empty while they are still
    // in the list.
    std::vector<Engine::Ref<BattleSourceMessageUI>> _instances;
    // Showing and hiding have separate subscriptions. Both have to end with this object.
    SimKit::Subscription _showEvents, _hideEvents;
};

}  // namespace Ostrels

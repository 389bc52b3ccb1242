/*
 * Represents a preset as a card that can be opened for editing and marked as a favourite. The
 * holder calls one of the two Setup overloads, and may do so again to reuse the card, with
 * RestartUIAnimationState hiding it in between. The parts are drawn from _preset, which both
 * overloads replace.
 */
#pragma once
#include "client/menu/panels/StatPanels.h"
#include "client/menu/training/EquipControllers.h"
#include "client/widgets/HideSequence.h"
#include "framework/ui/widgets/UIToggle.h"

namespace Ostrels {

/// The card of one preset, or the offer to make one.
class TrainingCenterPresetController : public MonoObject {
    ENGINE_CLASS(TrainingCenterPresetController, MonoObject) {
        FIELD(_name, Engine::Required);
        FIELD(_editScreenTag, Engine::Required);
        FIELD(_editPresetButton, Engine::Required);
        FIELD(_favoriteToggle, Engine::Required);
        FIELD(_invalidAlertIcon, Engine::Required);
        FIELD(_statsContainer, Engine::Required);
        FIELD(_monster, Engine::Required);
        FIELD(_accessoryController, Engine::Required);
        FIELD(_skillsController, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_hideSequence, Engine::Required);
        FIELD(_existing);
        FIELD(_new);
    }

public:
    /// A new preset of that creature.
    void Setup(const MonsterData& monsterData);
    // A null preset clears the name, the toggle and the stats, but the card still appears.
    void Setup(const UserMonsterPresetPtr& preset);
    // Makes the card transparent and puts it at its hidden position, from where Appear brings it
    // in.
    void RestartUIAnimationState();

    void MonoAwake() override;

private:
    void Appear();
    // Can be called repeatedly; it replaces the favourite listener rather than adding another.
    void UpdateUI();
    void ResetUI();
    void SetFavorite(bool favorite);

    Engine::Ref<Engine::Text> _name;
    int32_t _editScreenTag = 0;
    Engine::Ref<UIButton> _editPresetButton;
    Engine::Ref<UIToggle> _favoriteToggle;
    Engine::Ref<Engine::SceneObject> _invalidAlertIcon;
    Engine::Ref<OstrelStatsContainer> _statsContainer;
    Engine::Ref<SelectableMonsterGridElement> _monster;
    Engine::Ref<EquippedAccessoryController> _accessoryController;
    Engine::Ref<EquippedSkillsController> _skillsController;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<HideSequence> _hideSequence;
    Engine::Ref<Engine::SceneObject> _existing, _new;  // parts that only a saved preset, or only a new one, has
    // Null until the first Setup. A saved preset is shared with the caller, a new one is created
    // by the card.
    UserMonsterPresetPtr _preset;
    // Disconnected while UpdateUI sets the toggle from code.
    Engine::Subscription _favoriteListener;
};

}  // namespace Ostrels

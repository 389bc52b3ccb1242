/*
 * Holds what a skill card is drawn with and the calls that fill it. Setters put a skill's name,
 * power, element, target, priority and abilities on the card, SetState switches its look, and
 * further calls cover hiding, grayscale and the enlarged form. The virtual methods and the
 * protected pivots, state and tweens are the part shared with derived cards, while texts and icons
 * stay private, so a derived card changes those through the setters or ShowSkill.
 */
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/widgets/GrayScaleEffect.h"
#include "client/widgets/IActionButton.h"
#include "client/widgets/SkillCardDisableReason.h"
#include "client/widgets/SkillCardParts.h"
#include "framework/ui/widgets/UIListeners.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

class AbilitiesData;
class EquipSkill;

/// A skill as a card, for any screen: Initialize, then SetState with one of the states for outside battles. What a
/// player does with it in battle is BattleSkillCardUI.
class SkillCardUI : public MonoObject {
    // FIELD takes the member's own name, so renaming a member means renaming it here too. Members
    // that are not listed, such as _state, _isBigCard, _hasPriority and the tweens, start from
    // their initializers below.
    ENGINE_CLASS(SkillCardUI, MonoObject) {
        FIELD(_skillNameText1);
        FIELD(_basePowerText, Engine::Required);
        FIELD(_spiritCostText, Engine::Required);
        FIELD(_skillPortraitContainer, Engine::Required);
        FIELD(_frameContainer, Engine::Required);
        FIELD(_cancelIcon, Engine::Required);
        FIELD(_damageTypeContainer, Engine::Required);
        FIELD(_statusTypeContainer, Engine::Required);
        FIELD(_priorityGroup, Engine::Required);
        FIELD(_priorityIcon, Engine::Required);
        FIELD(_priorityText, Engine::Required);
        FIELD(_criticalHitGroup, Engine::Required);
        FIELD(_criticalHitText, Engine::Required);
        FIELD(_targetGroup, Engine::Required);
        FIELD(_targetContainer, Engine::Required);
        FIELD(_abilitiesIcons);
        FIELD(_abilitiesDescriptions);
        FIELD(_cooldownController, Engine::Required);
        FIELD(_skillCardRank, Engine::Required);
        FIELD(_skillCardDescription);
        FIELD(_hideAnimationPivot, Engine::Required);
        FIELD(_selectionAnimationPivot, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_listeners);
        FIELD(_grayScaleEffect, Engine::Required);
        FIELD(_lockIcon, Engine::Required);
        FIELD(_cardExpandedTransform);
        FIELD(_expandedEnabled);
        FIELD(_priorityIcons);
        FIELD(_disableReason);
        FIELD(_cardExpandedHeight);
        FIELD(_cardExpandedDuration);
        FIELD(_cardExpandedScale);
        FIELD(_cardExpandedPositionOffset);
    }

public:
    using State = IActionButton::State;
    // Pairs a priority with its sprite. As each entry carries its own signed number, a list of
    // them can also hold negative priorities or leave gaps.
    struct PriorityIcon {
        ENGINE_RECORD(PriorityIcon) {
            FIELD(Priority);
            FIELD(Sprite);
        }
        int32_t Priority = 0;
        Engine::SpriteRef Sprite;
    };

    // --- What it shows

    /// Starts anew, also when the card showed another skill before.
    void Initialize(const SkillData& skillData);
    void SetSkillData(const SkillData& skillData);
    void SetSkillData(const EquipSkill& skill);
    void SetName(const std::string& skillName);
    void SetSkillCategory(SkillCategory category);
    // A skill that strikes once needs only its power, as `hits` falls back to 1.
    void SetSkillBasePower(int32_t basePower, int32_t hits = 1);
    /// Null, and nothing changes, when the element has no frame.
    SkillCardFrame* SetFrame(const std::string& elementId);
    void SetSkillPortrait(const std::string& skillId);
    /// Throws std::out_of_range for what is no target.
    void SetTarget(SkillTarget target);
    void SetPriorityIcon(int32_t priority);
    // Calls through _skillCardRank without a check and so depends on that reference being set; the
    // field list marks it as required.
    void SetRank(const std::string& rank) { _skillCardRank->SetRank(rank); }
    void SetAbilities(const SkillData& skillData, const AbilitiesData* abilities);
    void SetAbility(size_t index, const AbilityData& ability);
    void ResetAbilities();

    // --- How it shows

    virtual void Hide(float duration);
    // Switches the owning object off at once, without the duration that Hide takes. It touches
    // neither _state nor the tweens.
    void Deactivate() { Owner().SetActive(false); }
    void ShowDescriptionAbilities(bool show, float animDuration);
    void SetGrayscale(bool value);
    // Changes the icon alone; _state stays as it was.
    void SetCancelIcon(bool value) { _cancelIcon->SetActive(value); }
    void SetAsBigCard(float duration, bool value);

    // State::None until a state has been set.
    State CurrentState() const { return _state; }
    void SetState(State state);

    void MonoDestroy() override;

protected:
    /// What may differ between the skill in the game data and that of a creature.
    struct Numbers {
        // A number that the caller doesn't fill in reaches ShowSkill as 0, not as the skill's own
        // value, so set all four.
        int32_t SpCost = 0, BasePower = 0, Critical = 0, Priority = 0;
    };
    // The numbers come beside the skill so that they can differ from it: a skill whose data says 3
    // for the cost can be shown with 2 for one creature.
    void ShowSkill(const SkillData& skill, const Numbers& numbers, const AbilitiesData* abilities);
    virtual void ResetLayout();
    virtual void ShowState();
    // The plain card answers false; a derived card that can be dragged overrides this.
    virtual bool IsBeingDragged() const { return false; }
    void StopAnimations();

    using Part = Engine::Ref<Engine::SceneObject>;
    using Group = Engine::Ref<Engine::CanvasGroup>;
    // Moving the outer pivot carries the inner one along, so hiding and selecting can each work on
    // a pivot of their own at the same time and neither overwrites the other's offset.
    Part _hideAnimationPivot, _selectionAnimationPivot;  // the second inside the first
    Group _canvasGroup;
    SkillCardDisableReason _disableReason;
    // This initializer and the next are defaults for listed fields, like those of the height and
    // the position offset further down.
    float _cardExpandedDuration = 0.2f;
    float _cardExpandedScale = 1.25f;
    State _state = State::None;
    bool _isBigCard = false;
    bool _invertAbilityDescriptionOrder = false;  // the icons begin at the outer edge
    // Kept as members so that a running animation can still be reached after the call that started
    // it.
    Engine::TweenRef _selectedSequence, _startSequence, _clickSequence;

private:
    // Together with ExpandedOffset this writes and reads one float, so a change can start from the
    // present offset instead of jumping.
    void SetExpandedOffset(float offset);
    float ExpandedOffset() const;

    using Label = Engine::Ref<Engine::Text>;
    // A list, unlike the labels below: a card may have several texts for the name. It isn't marked
    // as required, so allow for an empty one.
    std::vector<Label> _skillNameText1;
    Label _basePowerText, _spiritCostText, _priorityText, _criticalHitText;
    Part _skillPortraitContainer, _frameContainer, _cancelIcon, _damageTypeContainer, _statusTypeContainer;
    Part _targetContainer, _lockIcon;
    Group _priorityGroup, _criticalHitGroup, _targetGroup;
    Engine::Ref<Engine::Image> _priorityIcon;
    std::vector<Engine::Ref<SkillCardAbilityIconInstance>> _abilitiesIcons;
    std::vector<Engine::Ref<SkillCardAbilityDescription>> _abilitiesDescriptions;  // as many, in the same order
    Engine::Ref<SkillCardCooldownController> _cooldownController;
    Engine::Ref<SkillCardRank> _skillCardRank;
    Engine::Ref<SkillCardDescription> _skillCardDescription;
    UIListeners _listeners;
    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    std::vector<Part> _cardExpandedTransform;  // grow downwards
    std::vector<Group> _expandedEnabled;       // only seen on the big card
    std::vector<PriorityIcon> _priorityIcons;
    float _cardExpandedHeight = 75;
    float _cardExpandedPositionOffset = 60;

    bool _hasCritical = false;
    bool _hasPriority = false;
    // Private, unlike the three tweens above: a derived card reaches the gray effect through
    // SetGrayscale.
    Engine::TweenRef _grayScaleTween;
};

}  // namespace Ostrels

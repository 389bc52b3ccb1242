#pragma once
#include <memory>
#include <string>
#include <vector>

#include "client/widgets/GrayScaleEffect.h"
#include "client/widgets/IActionButton.h"
#include "client/widgets/SkillCardParts.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/widgets/UIDragButton.h"
#include "simulation/schema/DataEnums.h"

namespace Ostrels {

class AbilitiesData;
class EquipSkill;
class SkillAsset;
struct SkillInstance;

/// Says on a card why the skill can't be used.
class SkillCardDisableReason {
    ENGINE_RECORD(SkillCardDisableReason) {
        FIELD(_spContainer);
        FIELD(_cooldownContainer);
        FIELD(_cooldownNumber);
        FIELD(_disableGradient);
        FIELD(_basePower);
        FIELD(_disableReasonSp);
        FIELD(_disableReasonSpText1);
        FIELD(_disableReasonCooldown);
        FIELD(_disableReasonCooldownText1);
        FIELD(_disableReasonCooldownNumberText);
        FIELD(_disableReasonGeneric);
        FIELD(_disableReasonGenericText1);
    }

public:
    enum class State : int32_t { Default = 0, DisabledByCooldown = 1, DisabledBySP = 2, DisabledByGeneric = 3 };

    void SetState(SimFrame& frame, State state, const SkillAsset& skill, const SkillInstance& skillInstance,
                  const BattleStepSourceData& reason);
    /// Nothing is in the way. `cooldown`: what the skill has, in turns.
    void SetDefault(int32_t cooldown);

private:
    using Part = Engine::Ref<Engine::SceneObject>;
    Part _spContainer, _cooldownContainer, _cooldownNumber, _disableGradient, _basePower;
    Part _disableReasonSp, _disableReasonCooldown, _disableReasonGeneric;
    Engine::Ref<Engine::Text> _disableReasonSpText1, _disableReasonCooldownText1, _disableReasonCooldownNumberText;
    Engine::Ref<Engine::Text> _disableReasonGenericText1;
};

/// A skill as a card. In battle it is tapped or dragged onto a creature; everywhere else it only shows the skill.
class SkillCardUI : public MonoObject, public IActionButton, public IUpdate {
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
        FIELD(_dragAnimationPivot, Engine::Required);
        FIELD(_dragButton, Engine::Required);
        FIELD(_canvasGroup, Engine::Required);
        FIELD(_listeners);
        FIELD(_rectCollider, Engine::Required);
        FIELD(_grayScaleEffect, Engine::Required);
        FIELD(_lockIcon, Engine::Required);
        FIELD(_cardExpandedTransform);
        FIELD(_expandedEnabled);
        FIELD(_clickSoundEmitter);
        FIELD(_priorityIcons);
        FIELD(_disableReason);
        FIELD(_cardExpandedHeight);
        FIELD(_cardExpandedDuration);
        FIELD(_cardExpandedScale);
        FIELD(_cardExpandedPositionOffset);
        FIELD(_canDrag);
        FIELD(_usePointer);
    }

public:
    struct PriorityIcon {
        ENGINE_RECORD(PriorityIcon) {
            FIELD(Priority);
            FIELD(Sprite);
        }
        int32_t Priority = 0;
        Engine::SpriteRef Sprite;
    };

    // --- What it shows

    /// A skill of a creature in battle.
    void Initialize(SimFrame& frame, Engine::Canvas* canvas, IDragManager* manager, const SkillInstance& skillInstance,
                    int32_t slotIndex, SimKit::EntityRef monster);
    /// A skill of the game data.
    void Initialize(const SkillData& skillData);
    void SetSkillData(const SkillData& skillData);
    void SetSkillData(const EquipSkill& skill);
    void SetName(const std::string& skillName);
    void SetSkillCategory(SkillCategory category);
    void SetSkillBasePower(int32_t basePower);
    /// Null, and nothing changes, when the element has no frame.
    SkillCardFrame* SetFrame(const std::string& elementId);
    void SetSkillPortrait(const std::string& skillId);
    /// Throws std::out_of_range for what is no target.
    void SetTarget(SkillTarget target);
    void SetPriorityIcon(int32_t priority);
    void SetRank(const std::string& rank) { _skillCardRank->SetRank(rank); }
    void SetAbilities(const SkillData& skillData, const AbilitiesData* abilities);
    void SetAbility(size_t index, const AbilityData& ability);
    void ResetAbilities();

    // --- How it shows

    void Hide(float duration);
    void Deactivate() { Owner().SetActive(false); }
    void UpdateInitialPosition() { _initialPosition = glm::vec2(0); }
    void ShowDescriptionAbilities(bool show, float animDuration);
    void SetGrayscale(bool value);
    void SetCancelIcon(bool value) { _cancelIcon->SetActive(value); }
    void SetAsBigCard(float duration, bool value);

    // --- What it does

    State CurrentState() const override { return _state; }
    int32_t ButtonIndex() const override { return _slotIndex; }
    int32_t TouchId() const override { return 0; }
    Type ButtonType() const override { return Type::Skill; }
    void SetState(State state) override;
    void SelectSkill() override;
    void DeselectSkill() override;
    bool CanExecute(SimFrame& frame, BattleStepSourceData& sourceReason) override;
    void Execute(SimKit::EntityRef targetMonster) override;
    UIDragButton* DragButton() const override { return _dragButton.Get(); }

    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

private:
    void ResetLayout();
    void ShowDisableReason(SimFrame& frame, const SkillAsset& skill, const SkillInstance& skillInstance,
                           SimKit::EntityRef monster);
    void ShowState();
    void Press(bool isPressed);
    void OnClick(const Engine::Touch& touch);
    void OnDragStart(const Engine::Touch& touch);
    void OnDragEnd(const Engine::Touch& touch);
    void OnCancelDrag();
    void ReturnToRest();
    void FlyTo(SimKit::EntityRef target, bool isSwitch);
    void SendSwitch() const;
    void SetExpandedOffset(float offset);
    float ExpandedOffset() const;

    using Part = Engine::Ref<Engine::SceneObject>;
    using Label = Engine::Ref<Engine::Text>;
    using Group = Engine::Ref<Engine::CanvasGroup>;
    std::vector<Label> _skillNameText1;
    Label _basePowerText, _spiritCostText, _priorityText, _criticalHitText;
    Part _skillPortraitContainer, _frameContainer, _cancelIcon, _damageTypeContainer, _statusTypeContainer;
    Part _targetContainer, _lockIcon, _rectCollider;
    Group _priorityGroup, _criticalHitGroup, _targetGroup, _canvasGroup;
    Engine::Ref<Engine::Image> _priorityIcon;
    std::vector<Engine::Ref<SkillCardAbilityIconInstance>> _abilitiesIcons;
    std::vector<Engine::Ref<SkillCardAbilityDescription>> _abilitiesDescriptions;  // as many, in the same order
    Engine::Ref<SkillCardCooldownController> _cooldownController;
    Engine::Ref<SkillCardRank> _skillCardRank;
    Engine::Ref<SkillCardDescription> _skillCardDescription;
    Part _hideAnimationPivot, _selectionAnimationPivot, _dragAnimationPivot;  // one in the other
    Engine::Ref<UIDragButton> _dragButton;
    UIListeners _listeners;
    Engine::Ref<GrayScaleEffect> _grayScaleEffect;
    std::vector<Part> _cardExpandedTransform;  // grow downwards
    std::vector<Group> _expandedEnabled;       // only seen on the big card
    std::string _clickSoundEmitter;            // address of the sound
    std::vector<PriorityIcon> _priorityIcons;
    SkillCardDisableReason _disableReason;
    float _cardExpandedHeight = 75;
    float _cardExpandedDuration = 0.2f;
    float _cardExpandedScale = 1.25f;
    float _cardExpandedPositionOffset = 60;
    bool _canDrag = true;
    bool _usePointer = true;

    int32_t _slotIndex = 0;
    State _state = State::None;
    bool _isStateHidden = false;  // it changed during a drag
    bool _isBigCard = false;
    bool _hasCritical = false;
    bool _hasPriority = false;
    bool _invertAbilityDescriptionOrder = false;  // the first card's icons begin at its outer edge
    SimKit::EntityRef _executedRef;
    glm::vec2 _initialPosition{0};
    Engine::TweenRef _dragSequence, _selectedSequence, _startSequence, _clickSequence, _grayScaleTween;
};

}  // namespace Ostrels

/*
 * Joins the look of a SkillCardUI with the IActionButton interface, through which a skill is
 * selected, checked and carried out, and with an update on each frame. Initialize gives the drag
 * button its canvas and manager, so it comes before any dragging. The private handlers turn
 * touches into animations and callbacks, and Execute answers a drop on a target. The members at
 * the end carry what has to survive between those calls: the slot, the target hit, a state held
 * back and the running tween.
 */
#pragma once
#include <string>

#include "client/widgets/SkillCardUI.h"
#include "framework/ui/widgets/UIDragButton.h"

namespace Ostrels {

/// The card of a skill that a creature has in battle: tapped, or dragged onto its target.
class BattleSkillCardUI : public SkillCardUI, public IActionButton, public IUpdate {
    ENGINE_CLASS(BattleSkillCardUI, SkillCardUI) {
        FIELD(_dragAnimationPivot, Engine::Required);
        FIELD(_dragButton, Engine::Required);
        FIELD(_rectCollider, Engine::Required);
        FIELD(_clickSoundEmitter);
        FIELD(_canDrag);
        FIELD(_usePointer);
        FIELD(_descriptions);
    }

public:
    using State = IActionButton::State;

    using SkillCardUI::Initialize;
    // Declaring this overload would hide those of the base class, which is why the using line
    // above brings them back.
    void Initialize(SimFrame& frame, Engine::Canvas* canvas, IDragManager* manager, const SkillInstance& skillInstance,
                    int32_t slotIndex, SimKit::EntityRef monster);
    void Hide(float duration) override;
    /// Shows what the skill does there, where it hides nobody.
    void PutDescriptionsInto(Engine::SceneObject& place) {
        // The part is optional, and a card without it ignores the call.
        if (_descriptions) _descriptions->SetParent(&place);
    }
    /// Where it stands now is where it returns to after a drag.
    void UpdateInitialPosition() { _initialPosition = glm::vec2(0); }

    State CurrentState() const override { return _state; }
    int32_t ButtonIndex() const override { return _slotIndex; }
    int32_t TouchId() const override { return 0; }
    Type ButtonType() const override { return Type::Skill; }
    // Passes the interface call on to the card's own SetState, so the button and the picture share
    // the one state that CurrentState returns.
    void SetState(State state) override { SkillCardUI::SetState(state); }
    void SelectSkill() override;
    void DeselectSkill() override;
    // On true, sourceReason is empty. On false, it may name the cause.
    bool CanExecute(SimFrame& frame, BattleStepSourceData& sourceReason) override;
    // Does nothing for a target that is not on the battlefield or not among the valid slots.
    void Execute(SimKit::EntityRef targetMonster) override;
    UIDragButton* DragButton() const override { return _dragButton.Get(); }

    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;
    void MonoDestroy() override;

protected:
    void ResetLayout() override;
    // Can put the change off: during a drag it hides the ability descriptions and leaves the rest
    // for later.
    void ShowState() override;
    bool IsBeingDragged() const override { return _dragButton->IsBeingDragged(); }

private:
    void ShowDisableReason(SimFrame& frame, const SkillAsset& skill, const SkillInstance& skillInstance,
                           SimKit::EntityRef monster);
    void Press(bool isPressed);
    void OnClick(const Engine::Touch& touch);
    void OnDragStart(const Engine::Touch& touch);
    void OnDragEnd(const Engine::Touch& touch);
    void OnCancelDrag();
    void ReturnToRest();
    void FlyTo(SimKit::EntityRef target, bool isSwitch);
    void SendSwitch() const;

    Part _dragAnimationPivot, _rectCollider, _descriptions;
    Engine::Ref<UIDragButton> _dragButton;
    std::string _clickSoundEmitter;  // address of the sound
    bool _canDrag = true;
    bool _usePointer = true;

    // Counted from 0 and narrowed to uint8_t when it is sent, so it has to fit in 0 to 255.
    int32_t _slotIndex = 0;
    bool _isStateHidden = false;  // it changed during a drag
    // Set when a flight begins; cleared by the end of the drag, by a tap and by a layout reset.
    // Empty at the end of a drag means that no target was hit.
    SimKit::EntityRef _executedRef;
    // The anchored position at which a return to rest and a flight both end.
    glm::vec2 _initialPosition{0};
    Engine::TweenRef _dragSequence;
};

}  // namespace Ostrels

/*
 * Runs one skill card in battle: fills it from a skill, answers taps and drags, and turns a drop
 * on a target into a choice or a switch. The drag button reports the touch, and the card passes it
 * on to outside callbacks. Execute may be called from within those callbacks; it leaves the target
 * in _executedRef, by which OnDragEnd tells a flight from a return to rest. The pulse, the return
 * and the flight share _dragSequence, so each kills its predecessor first. A state that changes
 * during a drag waits until MonoUpdate finds the drag over.
 */
#include "client/battle/ui/BattleSkillCardUI.h"

#include "client/GameCore.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/widgets/Fades.h"
#include "engine/audio/AudioMixer.h"
#include "engine/world/World.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"

namespace Ostrels {
namespace {

constexpr float PopInDuration = 0.15f, ReturnDuration = 0.2f, FlightDuration = 0.25f;
// The pulse of a dragged card runs between DraggedScale and the sum of both scales, 0.33 to 0.58.
constexpr float DraggedScale = 0.33f, PulseScale = 0.25f, PulseDuration = 0.3f;
// While the picture shrinks under the finger, the collider grows, so a finger close to the edge is
// less likely to slip out and end the press.
constexpr float PressedScale = 0.9f, PressedColliderScale = 1.2f;

glm::vec3 Uniform(float scale) {
    return {scale, scale, 1};
}

}  // namespace

// --- Setting it up ---

void BattleSkillCardUI::MonoDestroy() {
    // Killed before the base class tears down, so no tween step or callback reaches a card that is
    // going away.
    KillTween(_dragSequence);
    SkillCardUI::MonoDestroy();
}

void BattleSkillCardUI::ResetLayout() {
    SkillCardUI::ResetLayout();
    KillTween(_dragSequence);
    _rectCollider->SetLocalScale(Uniform(1));
    // Cancelling can run OnCancelDrag and with it ReturnToRest, so it has to come before the
    // resting pose is written below.
    _dragButton->CancelDrag();
    KillTween(_dragSequence);  // a cancelled drag starts one
    _dragButton->RectTransform()->Stretch();
    // The identity rotation, with w first.
    _dragAnimationPivot->SetLocalRotation({1, 0, 0, 0});
    _dragAnimationPivot->SetLocalScale(Uniform(1));
    _isStateHidden = false;
    // A target left from an earlier use would make the next drag end without a return to rest.
    _executedRef = {};
}

// Fills the card for one slot of a creature. A skill without a definition leaves the card as it
// was, because that check comes before the reset. The reset in turn has to precede the new
// contents and the pop-in, or it would undo them.
void BattleSkillCardUI::Initialize(SimFrame& frame, Engine::Canvas* canvas, IDragManager* manager,
                                   const SkillInstance& skillInstance, int32_t slotIndex, SimKit::EntityRef monster) {
    const SkillAsset* skill = skillInstance.GetSkillDefinition(frame);
    if (!skill) return;
    ResetLayout();
    _dragButton->SetCanvas(canvas);
    _dragButton->SetManager(manager);
    _slotIndex = slotIndex;
    // Slot 0 alone turns the order of the ability descriptions round.
    _invertAbilityDescriptionOrder = slotIndex == 0;
    ShowSkill(skill->GetValue(),
              {.SpCost = skillInstance.GetSPCost(frame, AbilityFilter::All),
               .BasePower = skillInstance.GetBasePower(frame, AbilityFilter::All),
               .Critical = skill->GetCriticalChance(frame, skillInstance, true, AbilityFilter::All),
               .Priority = skillInstance.GetPriority(frame, AbilityFilter::All)},
              frame.Abilities());

    // The card starts transparent and with no width or height, and the two joined tweens bring
    // both to 1 in the same 0.15.
    _canvasGroup->SetAlpha(0);
    _hideAnimationPivot->SetLocalScale({0, 0, 1});
    const auto popIn = Engine::Sequence::Make();
    popIn->Join(ScaleTo(_hideAnimationPivot.Get(), 1, PopInDuration));
    popIn->Join(FadeTo(_canvasGroup.Get(), 1, PopInDuration));
    _startSequence = TweenExt::Run(popIn, this, UpdateMode::Any);

    ShowDisableReason(frame, *skill, skillInstance, monster);
}

// An endless pulse would otherwise go on while the card hides.
void BattleSkillCardUI::Hide(float duration) {
    KillTween(_dragSequence);
    SkillCardUI::Hide(duration);
}

void BattleSkillCardUI::ShowState() {
    // The assignment also clears the flag when no drag is on, so the retry from MonoUpdate happens
    // once and not on each update.
    _isStateHidden = IsBeingDragged();
    if (_isStateHidden) return ShowDescriptionAbilities(false, SkillCardAbilityDescription::OwnDuration);
    // A disabled card takes taps all the same: they are answered with a refusal.
    _dragButton->SetInteractable(_state >= State::Enabled && _state <= State::Queued);
    // Dragging is allowed in fewer states than tapping: a queued card can be tapped but not
    // dragged. The tap rule above is a range, so it depends on the order of the values in State.
    _dragButton->SetCanDrag(_state == State::Enabled || _state == State::Selected);
    SkillCardUI::ShowState();
}

// Puts up the default look first and replaces it only if CanExecute refuses for a cause listed
// here. With another cause, or an empty one, the default look stays.
void BattleSkillCardUI::ShowDisableReason(SimFrame& frame, const SkillAsset& skill, const SkillInstance& skillInstance,
                                          SimKit::EntityRef monster) {
    using Reason = SkillCardDisableReason::State;
    BattleStepSourceData cause;
    _disableReason.SetState(frame, Reason::Default, skill, skillInstance, cause);
    if (CanExecute(frame, cause)) return;
    Reason reason = Reason::DisabledByGeneric;
    // Status, accessory, stage and trait share the generic reason. A refusal that comes from the
    // skill itself is looked into further.
    switch (cause.Field()) {
        case BattleStepSourceData::STATUS:
        case BattleStepSourceData::ACCESSORY:
        case BattleStepSourceData::STAGE:
        case BattleStepSourceData::TRAIT:
            break;
        case BattleStepSourceData::SKILL: {
            BattleViewController* view = BattleUIUtils::View();
            BattleMonsterState* mirrored = nullptr;
            if (!view || !view->State().TryGetMonster(monster, mirrored)) return;
            // Cooldown is tested before cost, so a skill that fails on both shows the cooldown.
            // With no cooldown, a cost of 5 and 3 SP left, the reason is SP. If neither applies,
            // it stays generic.
            if (skillInstance.IsOnCooldown(frame, monster)) {
                reason = Reason::DisabledByCooldown;
            } else if (mirrored->CurrentSP < skillInstance.GetSPCost(frame, AbilityFilter::All)) {
                reason = Reason::DisabledBySP;
            }
            break;
        }
        default:
            return;
    }
    _disableReason.SetState(frame, reason, skill, skillInstance, cause);
}

void BattleSkillCardUI::InitialSetup() {
    _dragButton->OnClickEvent.Add([this](const Engine::Touch& touch) { OnClick(touch); });
    // Read once, at setup: changing _canDrag later neither connects nor removes these handlers.
    if (_canDrag) {
        _dragButton->OnDragStartEvent.Add([this](const Engine::Touch& touch) { OnDragStart(touch); });
        _dragButton->OnDragEndEvent.Add([this](const Engine::Touch& touch) { OnDragEnd(touch); });
        _dragButton->OnCancelDragEvent.Add([this] { OnCancelDrag(); });
    }
    if (_usePointer) {
        _dragButton->OnPointerDownEvent.Add([this](const Engine::Touch&) { Press(true); });
        _dragButton->OnPointerExitEvent.Add([this](const Engine::Touch&) { Press(false); });
    }
}

// --- The finger ---

void BattleSkillCardUI::Press(bool isPressed) {
    // A running selection animation has precedence: until it ends, neither a press nor a release
    // changes the scale.
    if (_selectedSequence && _selectedSequence->IsActive()) return;
    KillTween(_clickSequence);
    _rectCollider->SetLocalScale(Uniform(isPressed ? PressedColliderScale : 1));
    // A big card rests at its expanded scale, not at 1. If that scale were 1.2, a press would take
    // it to 1.08 and a release back to 1.2, while a small card goes to 0.9 and back to 1.
    const float rest = _isBigCard ? _cardExpandedScale : 1;
    _clickSequence =
        TweenExt::Run(Engine::Tween::Scale(_selectionAnimationPivot.Get(),
                                           Uniform(isPressed ? rest * PressedScale : rest), _cardExpandedDuration),
                      this, UpdateMode::Any);
}

void BattleSkillCardUI::OnClick(const Engine::Touch& touch) {
    // A finger lifted on the card need not send a pointer exit, so the tap itself undoes the
    // press.
    if (_usePointer) Press(false);
    if (!_clickSoundEmitter.empty() && GetWorld().Audio)
        GetWorld().Audio->PlayOneShot(_clickSoundEmitter, "bus:/System");
    if (OnClickEvent) OnClickEvent(touch, *this);
    // The callback may have led to Execute, which sets this. No drag end follows a tap to clear
    // it, and a leftover target would keep the next drag from returning to rest.
    _executedRef = {};
}

void BattleSkillCardUI::OnDragStart(const Engine::Touch& touch) {
    SetAsBigCard(PopInDuration, false);
    // Undoes the larger collider that a press may have left.
    _rectCollider->SetLocalScale(Uniform(1));
    Owner().SetAsLastSibling();
    KillTween(_dragSequence);
    Engine::SceneObject* const pivot = _dragAnimationPivot.Get();
    _dragSequence = Engine::Tween::Scale(pivot, Uniform(DraggedScale), ReturnDuration);
    // The completion below can come after the card is gone, so it holds a reference that can be
    // tested instead of a bare pointer.
    const Engine::Ref<BattleSkillCardUI> self = this;
    _dragSequence->OnComplete([self, pivot] {
        if (!self) return;
        // The pulse has no end of its own. It is stored in _dragSequence so that the next
        // KillTween on that handle stops it.
        self->_dragSequence = Engine::Tween::Scale(pivot, Uniform(DraggedScale + PulseScale), PulseDuration)
                                  ->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
        TweenExt::Run(self->_dragSequence, self.Get(), UpdateMode::Any);
    });
    TweenExt::Run(_dragSequence, this, UpdateMode::Any);
    if (OnStartDragEvent) OnStartDragEvent(touch, *this);
}

void BattleSkillCardUI::OnDragEnd(const Engine::Touch& touch) {
    // Has to come before the test below, because a listener may call Execute here and so set
    // _executedRef.
    if (OnEndDragEvent) OnEndDragEvent(touch, *this);
    // After a hit the flight already owns _dragSequence. A return to rest would kill it, and with
    // it a switch command that has not been sent yet.
    if (_executedRef) {
        _executedRef = {};
    } else {
        ReturnToRest();
    }
}

void BattleSkillCardUI::OnCancelDrag() {
    if (OnCancelDragEvent) OnCancelDragEvent(*this);
    ReturnToRest();
}

// Brings position, scale and rotation back together, so the card ends in its resting pose wherever
// the drag left it.
void BattleSkillCardUI::ReturnToRest() {
    KillTween(_dragSequence);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(Engine::Tween::AnchoredPosition(_dragButton->RectTransform(), _initialPosition, ReturnDuration));
    sequence->Join(ScaleTo(_dragAnimationPivot.Get(), 1, ReturnDuration));
    sequence->Join(Engine::Tween::EulerAngles(_dragAnimationPivot.Get(), {0, 0, 0}, ReturnDuration));
    _dragSequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void BattleSkillCardUI::MonoUpdate(float /*deltaTime*/) {
    if (IsBeingDragged()) {
        // The system may take a touch away without an end.
        Engine::Touch touch;
        InputModule* input = Core::Input();
        // A missing input module, an unknown finger and a cancelled touch all count as let go, so
        // the card goes back instead of hanging where the finger was.
        const bool isHeld = input && input->TryGetTouch(_dragButton->FingerId(), touch) &&
                            touch.FingerId == _dragButton->FingerId() && touch.Phase != Engine::TouchPhase::Cancelled;
        if (!isHeld) _dragButton->CancelDrag();
    } else if (_isStateHidden) {
        ShowState();
    }
}

// --- The battle ---

void BattleSkillCardUI::SelectSkill() {
    // Without a view or a frame the request is dropped without a message.
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().SelectSkill(*frame, view->MonsterSelector().SelectedMonster, static_cast<uint8_t>(_slotIndex));
}

void BattleSkillCardUI::DeselectSkill() {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !BattleUIUtils::TryGetFrame(frame)) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    // Both the mode and the slot have to match. If slot 2 is queued and card 1 is deselected, the
    // call goes to SelectMonster and the queued action is not cancelled from here.
    const bool isQueued = selector.Mode == SelectorMode::ActionQueued && selector.SelectedSkillSlot == _slotIndex;
    if (isQueued) {
        view->Input().CancelAction(*frame, selector.SelectedMonster);
    } else {
        view->Input().SelectMonster(*frame, selector.SelectedMonster);
    }
}

// Tells whether the selected creature can use this slot now. Without a view or a creature it
// refuses with an empty cause, so callers cannot count on a refusal to name one.
bool BattleSkillCardUI::CanExecute(SimFrame& frame, BattleStepSourceData& sourceReason) {
    sourceReason = {};
    BattleViewController* view = BattleUIUtils::View();
    const BattleMonster* monster = view ? frame.Get<BattleMonster>(view->MonsterSelector().SelectedMonster) : nullptr;
    if (!monster || !monster->CanUseSkill(frame, _slotIndex, true, sourceReason)) return false;
    // The check may have written a cause even though it passed, so it is cleared again: true comes
    // with an empty cause.
    sourceReason = {};
    return true;
}

void BattleSkillCardUI::Execute(SimKit::EntityRef targetMonster) {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !BattleUIUtils::TryGetFrame(frame)) return;
    BattleMonsterSelector& selector = view->MonsterSelector();
    const OnBattle* target = frame->Get<OnBattle>(targetMonster);
    // A target that is not on the battlefield, or whose slot the selector does not list, is
    // refused. _executedRef then stays empty and the card returns to rest.
    if (!target || !selector.ValidSlotTargets.contains(target->SlotId)) return;
    const BattleMonster* monster = frame->Get<BattleMonster>(selector.SelectedMonster);
    SkillAsset* skill = nullptr;
    const bool isSwitch = monster && monster->TryGetSkill(*frame, _slotIndex, skill) && skill &&
                          skill->Category() == SkillCategory::Switch;
    const uint8_t slots[] = {target->SlotId};
    // For a switch the left side is already true, so SelectSkillTargets is not called and the
    // flight sends the command instead. For other skills the card flies only if the selector
    // accepts the slot.
    if (isSwitch || selector.SelectSkillTargets(slots)) FlyTo(targetMonster, isSwitch);
}

// Reads the selected creature when the flight gets here, not when the card was dropped.
void BattleSkillCardUI::SendSwitch() const {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().SelectSwitch(*frame, view->MonsterSelector().SelectedMonster, static_cast<uint8_t>(_slotIndex));
}

// The card shrinks to nothing on its way to the target, jumps home while it has no size, and grows
// again there. With 0.25 for each half, this takes 0.5 in all.
void BattleSkillCardUI::FlyTo(SimKit::EntityRef target, bool isSwitch) {
    _executedRef = target;
    KillTween(_dragSequence);
    Engine::SceneObject* const moved = _dragButton->RectTransform();
    const auto flight = Engine::Sequence::Make();
    flight->Join(ScaleTo(_dragAnimationPivot.Get(), 0, FlightDuration));
    const auto* views = Core::GetModule<EntityViewModule>();
    MonsterView* creature = nullptr;
    CameraManager::CameraObject* camera = nullptr;
    // Without a view of the creature or a main camera, only the movement is left out. The card
    // still shrinks, and a switch is still sent.
    if (views && views->TryGetEntityView(target, creature) && Core::CameraManager() &&
        Core::CameraManager()->TryGetCameraObject("main", camera) && camera->Camera()) {
        ITransformReferenceProvider::TransformReference center;
        const bool hasCenter = creature->TryGetTransformReference("center_point", center);
        // Aims at the named centre point if the creature has one, otherwise at its middle.
        const glm::vec3 point = hasCenter ? center.Position : creature->GetMiddlePoint();
        const glm::vec3 pixel = camera->Camera()->View().WorldToScreen(point, glm::vec2(GetWorld().Screen.Size));
        flight->Join(Engine::Tween::Position(moved, {pixel.x, pixel.y, 0}, FlightDuration));
    }
    // Appended after the joined tweens, so it runs when the card has shrunk away. It captures this
    // without a test and relies on MonoDestroy killing the sequence. Killing the flight before
    // this point also drops the switch.
    flight->AppendCallback([this, isSwitch, moved] {
        if (isSwitch) SendSwitch();
        moved->SetAnchoredPosition(_initialPosition);
    });
    flight->Append(ScaleTo(_dragAnimationPivot.Get(), 1, FlightDuration));
    _dragSequence = TweenExt::Run(flight, this, UpdateMode::Any);
}

}  // namespace Ostrels

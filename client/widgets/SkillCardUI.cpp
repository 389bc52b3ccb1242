#include "client/widgets/SkillCardUI.h"

#include <algorithm>
#include <stdexcept>

#include "client/GameCore.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/ui/BattleViewObject.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/adapters/GlobalAssetLoader.h"
#include "client/menu/LocalizationKeys.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/UserMonster.h"
#include "client/widgets/Fades.h"
#include "engine/audio/AudioMixer.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/input/InputModule.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/actions/statuses/StatusUtils.h"
#include "simulation/battle/SimFrame.h"
#include "simulation/battle/abilities/AbilityAssets.h"

namespace Ostrels {
namespace {

constexpr float PopInDuration = 0.15f, GrayDuration = 0.15f, ReturnDuration = 0.2f, FlightDuration = 0.25f;
constexpr float DraggedScale = 0.33f, PulseScale = 0.25f, PulseDuration = 0.3f;
constexpr float PressedScale = 0.9f, PressedColliderScale = 1.2f;

glm::vec3 Uniform(float scale) {
    return {scale, scale, 1};
}

void SetAlpha(const Engine::Ref<Engine::CanvasGroup>& group, bool visible) {
    if (group) group->SetAlpha(visible ? 1 : 0);
}

void SetActive(const Engine::Ref<Engine::SceneObject>& part, bool active) {
    if (part) part->SetActive(active);
}

std::string TargetKind(SkillTarget target) {
    switch (target) {
        case SkillTarget::None:
            return {};
        case SkillTarget::Monster:
        case SkillTarget::MonsterOther:
        case SkillTarget::MonsterSelf:
        case SkillTarget::MonsterTeamSelf:
        case SkillTarget::MonsterTeamOther:
        case SkillTarget::MonsterAlly:
            return "single";
        case SkillTarget::Team:
        case SkillTarget::TeamOther:
        case SkillTarget::TeamSelf:
        case SkillTarget::All:
        case SkillTarget::AllOther:
            return "aoe";
    }
    throw std::out_of_range("target");
}

/// What an ability or a creature's state forbids the skill with, in words; empty for a cause without words.
std::string DescribeCause(SimFrame& frame, const SkillAsset& skill, const BattleStepSourceData& reason) {
    namespace Keys = LocalizationKeys;
    const auto say = [](const char* key, const char* placeholder, const std::string& name) {
        return Keys::GetBattleMessageTranslation(key, Keys::LocKeyValue{placeholder, name});
    };
    switch (reason.Field()) {
        case BattleStepSourceData::STATUS: {
            const StatusInstance& status = *reason.Try<BattleStepSourceData::STATUS>();
            IStatusDefinition* definition = nullptr;
            if (!StatusUtils::TryGetStatusDefinition(frame, status.StatusAsset, definition)) return {};
            const bool isCondition = definition->GetCategory() == StatusCategory::Condition;
            return say(isCondition ? "skill_disabled_condition" : "skill_disabled_volatile", "STATUS",
                       Keys::GetStatusTranslation(definition->Id()));
        }
        case BattleStepSourceData::ACCESSORY: {
            const auto* definition = reason.Try<BattleStepSourceData::ACCESSORY>()->GetDefinition(frame);
            return definition
                       ? say("skill_disabled_accessory", "ACCESSORY", Keys::GetAccessoryTranslation(definition->Id()))
                       : "";
        }
        case BattleStepSourceData::SKILL:
            return skill.Category() == SkillCategory::Switch
                       ? Keys::GetBattleMessageTranslation("skill_disabled_bench_faint")
                       : "";
        case BattleStepSourceData::STAGE: {
            const auto* definition = reason.Try<BattleStepSourceData::STAGE>()->GetDefinition(frame);
            return definition ? say("skill_disabled_stage", "STAGE", Keys::GetStageTranslation(definition->Id())) : "";
        }
        case BattleStepSourceData::TRAIT: {
            const auto* definition = reason.Try<BattleStepSourceData::TRAIT>()->GetDefinition(frame);
            return definition ? say("skill_disabled_trait", "TRAIT", Keys::GetTraitTranslation(definition->Id())) : "";
        }
        default:
            return {};
    }
}

}  // namespace

// --- Why not ---

void SkillCardDisableReason::SetDefault(int32_t cooldown) {
    for (const Part& part : {_disableGradient, _disableReasonSp, _disableReasonCooldown, _disableReasonGeneric})
        Ostrels::SetActive(part, false);
    Ostrels::SetActive(_spContainer, true);
    Ostrels::SetActive(_basePower, true);
    Ostrels::SetActive(_cooldownContainer, cooldown > 0);
    Ostrels::SetActive(_cooldownNumber, cooldown > 0);
}

void SkillCardDisableReason::SetState(SimFrame& frame, State state, const SkillAsset& skill,
                                      const SkillInstance& skillInstance, const BattleStepSourceData& reason) {
    if (state == State::Default) return SetDefault(skill.CooldownTurns());
    Ostrels::SetActive(_basePower, false);
    Ostrels::SetActive(_disableGradient, true);
    const auto say = [](const Part& part, const Engine::Ref<Engine::Text>& label, const std::string& text) {
        Ostrels::SetActive(part, true);
        if (label && !text.empty()) label->SetText(text);
    };
    if (state == State::DisabledByCooldown) {
        say(_disableReasonCooldown, _disableReasonCooldownText1,
            LocalizationKeys::GetBattleMessageTranslation("skill_disabled_cooldown"));
        if (_disableReasonCooldownNumberText)
            _disableReasonCooldownNumberText->SetText(std::to_string(skillInstance.CooldownTurns));
    } else if (state == State::DisabledBySP) {
        say(_disableReasonSp, _disableReasonSpText1,
            LocalizationKeys::GetBattleMessageTranslation("skill_disabled_sp"));
    } else {
        say(_disableReasonGeneric, _disableReasonGenericText1, DescribeCause(frame, skill, reason));
    }
}

void SkillCardUI::ShowDisableReason(SimFrame& frame, const SkillAsset& skill, const SkillInstance& skillInstance,
                                    SimKit::EntityRef monster) {
    using Reason = SkillCardDisableReason::State;
    BattleStepSourceData cause;
    _disableReason.SetState(frame, Reason::Default, skill, skillInstance, cause);
    if (CanExecute(frame, cause)) return;
    Reason reason = Reason::DisabledByGeneric;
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

// --- Setting it up ---

void SkillCardUI::InitialSetup() {
    _dragButton->OnClickEvent.Add([this](const Engine::Touch& touch) { OnClick(touch); });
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

void SkillCardUI::MonoDestroy() {
    for (const auto& tween : {_dragSequence, _selectedSequence, _startSequence, _clickSequence, _grayScaleTween})
        KillTween(tween);
}

void SkillCardUI::ResetLayout() {
    _selectionAnimationPivot->SetAnchoredPosition({0, 0});
    _rectCollider->SetLocalScale(Uniform(1));
    SetExpandedOffset(0);
    SetAlpha(_priorityGroup, false);
    SetAlpha(_criticalHitGroup, false);
    SetAlpha(_targetGroup, true);
}

void SkillCardUI::Initialize(SimFrame& frame, Engine::Canvas* canvas, IDragManager* manager,
                             const SkillInstance& skillInstance, int32_t slotIndex, SimKit::EntityRef monster) {
    const SkillAsset* skill = skillInstance.GetSkillDefinition(frame);
    if (!skill) return;
    const int32_t critical = skill->GetCriticalChance(frame, skillInstance, true, AbilityFilter::All);
    const int32_t priority = skillInstance.GetPriority(frame, AbilityFilter::All);
    _hasCritical = critical > 0;
    _hasPriority = priority >= -3 && priority <= 3;

    KillTween(_grayScaleTween);
    _grayScaleEffect->SetIntensity(0);
    _dragButton->CancelDrag();
    for (const auto& tween : {_dragSequence, _selectedSequence, _startSequence, _clickSequence}) KillTween(tween);
    ResetLayout();
    _selectionAnimationPivot->SetLocalScale(Uniform(1));
    for (const Group& group : _expandedEnabled) SetAlpha(group, false);
    _isBigCard = false;
    _invertAbilityDescriptionOrder = slotIndex == 0;
    _dragButton->RectTransform()->Stretch();
    _dragButton->SetCanvas(canvas);
    _dragButton->SetManager(manager);
    _state = State::None;
    _isStateHidden = false;
    _executedRef = {};
    _slotIndex = slotIndex;

    SetName(LocalizationKeys::GetSkillTranslation(skill->Id()));
    _spiritCostText->SetText(std::to_string(skillInstance.GetSPCost(frame, AbilityFilter::All)));
    _criticalHitText->SetText(std::to_string(critical));
    SetSkillCategory(skill->Category());
    SetSkillBasePower(skillInstance.GetBasePower(frame, AbilityFilter::All));
    std::string element = skill->Element();
    std::ranges::transform(element, element.begin(), [](unsigned char c) { return std::tolower(c); });
    SkillCardFrame* cardFrame = SetFrame(element);
    SetSkillPortrait(skill->Id());
    SetTarget(skill->Target());
    SetAbilities(skill->GetValue(), frame.Abilities());
    SetPriorityIcon(priority);
    SetRank(skill->Tier());
    _cooldownController->SetCooldown(skill->CooldownTurns());
    if (_skillCardDescription) _skillCardDescription->SetDescription(&skill->GetValue());
    if (cardFrame) cardFrame->SetCooldown(skill->CooldownTurns() > 0);

    _dragAnimationPivot->SetLocalRotation({1, 0, 0, 0});
    _dragAnimationPivot->SetLocalScale(Uniform(1));
    _canvasGroup->SetAlpha(0);
    const auto popIn = Engine::Sequence::Make();
    popIn->Join(ScaleTo(_hideAnimationPivot.Get(), 1, PopInDuration));
    popIn->Join(FadeTo(_canvasGroup.Get(), 1, PopInDuration));
    _startSequence = TweenExt::Run(popIn, this, UpdateMode::Any);

    ShowDisableReason(frame, *skill, skillInstance, monster);
}

void SkillCardUI::Initialize(const SkillData& skillData) {
    ResetLayout();
    for (const Group& group : _expandedEnabled) SetAlpha(group, false);
    SetSkillData(skillData);
}

void SkillCardUI::SetSkillData(const EquipSkill& skill) {
    if (const SkillData* data = skill.GetData()) SetSkillData(*data);
}

void SkillCardUI::SetSkillData(const SkillData& skillData) {
    SetName(SkillExt::GetName(skillData));
    _spiritCostText->SetText(std::to_string(skillData.SpCost));
    _hasCritical = skillData.Critical != 0;
    SetAlpha(_criticalHitGroup, _hasCritical);
    _criticalHitText->SetText(std::to_string(skillData.Critical));
    _disableReason.SetDefault(skillData.Cooldown);
    SetSkillCategory(skillData.Category);
    SetSkillBasePower(skillData.BasePower);
    SkillCardFrame* cardFrame = SetFrame(skillData.Element);
    SetSkillPortrait(skillData.Id());
    SetTarget(skillData.Target);
    const GameDataModule* data = GameCore::GameData();
    SetAbilities(skillData, data ? data->Abilities() : nullptr);
    SetPriorityIcon(skillData.Priority);
    SetRank(skillData.Rarity);
    _cooldownController->SetCooldown(skillData.Cooldown);
    if (_skillCardDescription) _skillCardDescription->SetDescription(&skillData);
    if (cardFrame) cardFrame->SetCooldown(skillData.Cooldown != 0);
}

// --- Its content ---

void SkillCardUI::SetName(const std::string& skillName) {
    for (const Label& label : _skillNameText1)
        if (label) label->SetText(skillName);
}

void SkillCardUI::SetSkillCategory(SkillCategory category) {
    switch (category) {
        case SkillCategory::Damage:
        case SkillCategory::Status:
        case SkillCategory::Switch:
        case SkillCategory::Rest:
            _damageTypeContainer->SetActive(category == SkillCategory::Damage);
            _statusTypeContainer->SetActive(category == SkillCategory::Status);
            break;
        default:
            break;
    }
}

void SkillCardUI::SetSkillBasePower(int32_t basePower) {
    _basePowerText->SetText(basePower > 0 ? std::to_string(basePower) : "");
}

SkillCardFrame* SkillCardUI::SetFrame(const std::string& elementId) {
    std::shared_ptr<const Engine::Template> source;
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    if (!assets || !assets->TryGetCardTemplate("frame_" + elementId, source)) return nullptr;
    _grayScaleEffect->DestroyChildren(*_frameContainer);
    const Engine::SceneObject* made = BattleUIUtils::AddStretched(source, *_frameContainer);
    if (!made) return nullptr;
    _grayScaleEffect->AddObject(*made);
    return made->Get<SkillCardFrame>();
}

void SkillCardUI::SetSkillPortrait(const std::string& skillId) {
    _grayScaleEffect->DestroyChildren(*_skillPortraitContainer);
    std::shared_ptr<const Engine::Template> source;
    const auto* battle = Core::GetModule<BattleSceneAssetsLoader>();
    if (!battle || !battle->TryGetSkillPortrait(skillId, source))
        source = GetWorld().Assets().Find<Engine::Template>("SkillsPortraits/" + skillId + ".prefab");
    if (const Engine::SceneObject* made = BattleUIUtils::AddStretched(source, *_skillPortraitContainer))
        _grayScaleEffect->AddObject(*made);
}

void SkillCardUI::SetTarget(SkillTarget target) {
    const std::string kind = TargetKind(target);
    std::shared_ptr<const Engine::Template> source;
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    if (kind.empty() || !assets || !assets->TryGetCardTemplate("card_target_icon_" + kind, source)) return;
    ObjectsUtils::DestroyAllChildrenImmediate(*_targetContainer);
    BattleUIUtils::AddStretched(source, *_targetContainer);
}

void SkillCardUI::SetPriorityIcon(int32_t priority) {
    const auto found = std::ranges::find(_priorityIcons, priority, &PriorityIcon::Priority);
    _priorityIcon->SetSprite(found == _priorityIcons.end() ? nullptr : found->Sprite);
    _priorityIcon->SetEnabled(found != _priorityIcons.end());
    _priorityText->SetText(std::to_string(priority));
}

void SkillCardUI::ResetAbilities() {
    for (const auto& icon : _abilitiesIcons)
        if (icon) icon->SetAbility(nullptr);
    for (const auto& description : _abilitiesDescriptions)
        if (description) description->SetAbility(nullptr);
}

void SkillCardUI::SetAbilities(const SkillData& skillData, const AbilitiesData* abilities) {
    ResetAbilities();
    size_t count = 0;
    for (const auto& slot : skillData.Abilities()) {
        const AbilityData* ability = abilities ? abilities->Find(slot.Id()) : nullptr;
        if (ability) SetAbility(count++, *ability);
    }
}

void SkillCardUI::SetAbility(size_t index, const AbilityData& ability) {
    if (index >= _abilitiesIcons.size()) return;
    if (_invertAbilityDescriptionOrder) index = _abilitiesIcons.size() - 1 - index;
    if (_abilitiesIcons[index]) _abilitiesIcons[index]->SetAbility(&ability);
    if (index < _abilitiesDescriptions.size() && _abilitiesDescriptions[index])
        _abilitiesDescriptions[index]->SetAbility(&ability);
}

// --- Its looks ---

void SkillCardUI::Hide(float duration) {
    if (!Owner().IsActive()) return;
    for (const auto& tween : {_dragSequence, _selectedSequence, _startSequence, _clickSequence}) KillTween(tween);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(ScaleTo(_hideAnimationPivot.Get(), 0, duration));
    sequence->Join(FadeTo(_canvasGroup.Get(), 0, duration));
    _startSequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void SkillCardUI::ShowDescriptionAbilities(bool show, float animDuration) {
    for (const auto& description : _abilitiesDescriptions) {
        if (description) show ? description->Show(animDuration) : description->Hide(animDuration);
    }
}

void SkillCardUI::SetGrayscale(bool value) {
    KillTween(_grayScaleTween);
    _grayScaleTween =
        TweenExt::Run(_grayScaleEffect->DoSetIntensity(value ? 1 : 0, GrayDuration), this, UpdateMode::Any);
}

void SkillCardUI::SetState(State state) {
    if (state == _state) return;
    _state = state;
    ShowState();
}

void SkillCardUI::ShowState() {
    _isStateHidden = _dragButton->IsBeingDragged();
    if (_isStateHidden) return ShowDescriptionAbilities(false, SkillCardAbilityDescription::OwnDuration);

    struct Look {
        bool Cancel, Interactable, CanDrag, Big, Gray;
        ListenerEventType Event;
        bool Abilities, Lock;
    };
    using Event = ListenerEventType;
    constexpr Look looks[] = {
        {false, false, false, false, false, Event::Normal, false, false},   // None
        {false, true, true, false, false, Event::Normal, false, false},     // Enabled
        {false, true, false, false, true, Event::Disabled, false, false},   // Disabled: a tap is refused elsewhere
        {false, true, true, true, false, Event::Highlighted, true, false},  // Selected
        {true, true, false, true, false, Event::Highlighted, true, false},  // Queued
        {false, false, false, false, false, Event::None, false, false},     // UI
        {false, false, false, true, false, Event::None, false, false},      // ExpandedUI
        {false, false, false, true, true, Event::None, false, true},        // ExpandedDisabledUI
    };
    const Look& look = looks[static_cast<size_t>(_state)];
    SetCancelIcon(look.Cancel);
    _dragButton->SetInteractable(look.Interactable);
    _dragButton->SetCanDrag(look.CanDrag);
    SetAsBigCard(_cardExpandedDuration, look.Big);
    SetGrayscale(look.Gray);
    _listeners.OnUIListenerEvent(look.Event);
    if (_state == State::None) _listeners.OnUIListenerEvent(Event::None);
    ShowDescriptionAbilities(look.Abilities, SkillCardAbilityDescription::OwnDuration);
    _lockIcon->SetActive(look.Lock);
}

float SkillCardUI::ExpandedOffset() const {
    return _cardExpandedTransform.empty() || !_cardExpandedTransform.front()
               ? 0
               : _cardExpandedTransform.front()->OffsetMin().y;
}

void SkillCardUI::SetExpandedOffset(float offset) {
    for (const Part& part : _cardExpandedTransform)
        if (part) part->SetOffsets({part->OffsetMin().x, offset}, part->OffsetMax());
}

void SkillCardUI::SetAsBigCard(float duration, bool value) {
    KillTween(_clickSequence);
    if (value == _isBigCard) {
        // A press that was stopped half-way.
        if (!value && !(_selectedSequence && _selectedSequence->IsActive()))
            _selectionAnimationPivot->SetLocalScale(Uniform(1));
        return;
    }
    KillTween(_selectedSequence);
    _isBigCard = value;
    if (value) Owner().SetAsLastSibling();
    const auto sequence = Engine::Sequence::Make();
    if (!value || !_dragButton->IsBeingDragged()) {
        const glm::vec2 place{0, value ? _cardExpandedPositionOffset * _cardExpandedScale : 0};
        sequence->Join(Engine::Tween::AnchoredPosition(_selectionAnimationPivot.Get(), place, duration, true));
        sequence->Join(
            Engine::Tween::Scale(_selectionAnimationPivot.Get(), Uniform(value ? _cardExpandedScale : 1), duration));
        const Engine::Ref<SkillCardUI> self = this;
        sequence->Join(Engine::Tween::Of<float>([self] { return self ? self->ExpandedOffset() : 0; },
                                                [self](const float& offset) {
                                                    if (self) self->SetExpandedOffset(offset);
                                                },
                                                value ? -_cardExpandedHeight : 0, duration));
        const float alpha = value ? 1 : 0;
        if (value) sequence->Join(FadeTo(_targetGroup.Get(), 1, duration));
        if (_hasPriority) sequence->Join(FadeTo(_priorityGroup.Get(), alpha, duration));
        if (_hasCritical) sequence->Join(FadeTo(_criticalHitGroup.Get(), alpha, duration));
        for (const Group& group : _expandedEnabled)
            if (group) sequence->Join(FadeTo(group.Get(), alpha, duration));
    }
    _selectedSequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

// --- The finger ---

void SkillCardUI::Press(bool isPressed) {
    if (_selectedSequence && _selectedSequence->IsActive()) return;
    KillTween(_clickSequence);
    _rectCollider->SetLocalScale(Uniform(isPressed ? PressedColliderScale : 1));
    const float rest = _isBigCard ? _cardExpandedScale : 1;
    _clickSequence =
        TweenExt::Run(Engine::Tween::Scale(_selectionAnimationPivot.Get(),
                                           Uniform(isPressed ? rest * PressedScale : rest), _cardExpandedDuration),
                      this, UpdateMode::Any);
}

void SkillCardUI::OnClick(const Engine::Touch& touch) {
    if (_usePointer) Press(false);
    if (!_clickSoundEmitter.empty() && GetWorld().Audio)
        GetWorld().Audio->PlayOneShot(_clickSoundEmitter, "bus:/System");
    if (OnClickEvent) OnClickEvent(touch, *this);
    _executedRef = {};
}

void SkillCardUI::OnDragStart(const Engine::Touch& touch) {
    SetAsBigCard(PopInDuration, false);
    _rectCollider->SetLocalScale(Uniform(1));
    Owner().SetAsLastSibling();
    KillTween(_dragSequence);
    Engine::SceneObject* const pivot = _dragAnimationPivot.Get();
    _dragSequence = Engine::Tween::Scale(pivot, Uniform(DraggedScale), ReturnDuration);
    const Engine::Ref<SkillCardUI> self = this;
    _dragSequence->OnComplete([self, pivot] {
        if (!self) return;
        self->_dragSequence = Engine::Tween::Scale(pivot, Uniform(DraggedScale + PulseScale), PulseDuration)
                                  ->SetLoops(Engine::Tween::Endless, Engine::Loop::YoYo);
        TweenExt::Run(self->_dragSequence, self.Get(), UpdateMode::Any);
    });
    TweenExt::Run(_dragSequence, this, UpdateMode::Any);
    if (OnStartDragEvent) OnStartDragEvent(touch, *this);
}

void SkillCardUI::OnDragEnd(const Engine::Touch& touch) {
    if (OnEndDragEvent) OnEndDragEvent(touch, *this);
    if (_executedRef) {
        _executedRef = {};
    } else {
        ReturnToRest();
    }
}

void SkillCardUI::OnCancelDrag() {
    if (OnCancelDragEvent) OnCancelDragEvent(*this);
    ReturnToRest();
}

void SkillCardUI::ReturnToRest() {
    KillTween(_dragSequence);
    const auto sequence = Engine::Sequence::Make();
    sequence->Join(Engine::Tween::AnchoredPosition(_dragButton->RectTransform(), _initialPosition, ReturnDuration));
    sequence->Join(ScaleTo(_dragAnimationPivot.Get(), 1, ReturnDuration));
    sequence->Join(Engine::Tween::EulerAngles(_dragAnimationPivot.Get(), {0, 0, 0}, ReturnDuration));
    _dragSequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void SkillCardUI::MonoUpdate(float /*deltaTime*/) {
    if (_dragButton->IsBeingDragged()) {
        // The system may take a touch away without an end.
        Engine::Touch touch;
        InputModule* input = Core::Input();
        const bool isHeld = input && input->TryGetTouch(_dragButton->FingerId(), touch) &&
                            touch.FingerId == _dragButton->FingerId() && touch.Phase != Engine::TouchPhase::Cancelled;
        if (!isHeld) _dragButton->CancelDrag();
    } else if (_isStateHidden) {
        ShowState();
    }
}

// --- The battle ---

void SkillCardUI::SelectSkill() {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().SelectSkill(*frame, view->MonsterSelector().SelectedMonster, static_cast<uint8_t>(_slotIndex));
}

void SkillCardUI::DeselectSkill() {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !BattleUIUtils::TryGetFrame(frame)) return;
    const BattleMonsterSelector& selector = view->MonsterSelector();
    const bool isQueued = selector.Mode == SelectorMode::ActionQueued && selector.SelectedSkillSlot == _slotIndex;
    if (isQueued) {
        view->Input().CancelAction(*frame, selector.SelectedMonster);
    } else {
        view->Input().SelectMonster(*frame, selector.SelectedMonster);
    }
}

bool SkillCardUI::CanExecute(SimFrame& frame, BattleStepSourceData& sourceReason) {
    sourceReason = {};
    BattleViewController* view = BattleUIUtils::View();
    const BattleMonster* monster = view ? frame.Get<BattleMonster>(view->MonsterSelector().SelectedMonster) : nullptr;
    if (!monster || !monster->CanUseSkill(frame, _slotIndex, true, sourceReason)) return false;
    sourceReason = {};
    return true;
}

void SkillCardUI::Execute(SimKit::EntityRef targetMonster) {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (!view || !BattleUIUtils::TryGetFrame(frame)) return;
    BattleMonsterSelector& selector = view->MonsterSelector();
    const OnBattle* target = frame->Get<OnBattle>(targetMonster);
    if (!target || !selector.ValidSlotTargets.contains(target->SlotId)) return;
    const BattleMonster* monster = frame->Get<BattleMonster>(selector.SelectedMonster);
    SkillAsset* skill = nullptr;
    const bool isSwitch = monster && monster->TryGetSkill(*frame, _slotIndex, skill) && skill &&
                          skill->Category() == SkillCategory::Switch;
    const uint8_t slots[] = {target->SlotId};
    if (isSwitch || selector.SelectSkillTargets(slots)) FlyTo(targetMonster, isSwitch);
}

void SkillCardUI::SendSwitch() const {
    SimFrame* frame = nullptr;
    BattleViewController* view = BattleUIUtils::View();
    if (view && BattleUIUtils::TryGetFrame(frame))
        view->Input().SelectSwitch(*frame, view->MonsterSelector().SelectedMonster, static_cast<uint8_t>(_slotIndex));
}

void SkillCardUI::FlyTo(SimKit::EntityRef target, bool isSwitch) {
    _executedRef = target;
    KillTween(_dragSequence);
    Engine::SceneObject* const moved = _dragButton->RectTransform();
    const auto flight = Engine::Sequence::Make();
    flight->Join(ScaleTo(_dragAnimationPivot.Get(), 0, FlightDuration));
    const auto* views = Core::GetModule<EntityViewModule>();
    MonsterView* creature = nullptr;
    CameraManager::CameraObject* camera = nullptr;
    if (views && views->TryGetEntityView(target, creature) && Core::CameraManager() &&
        Core::CameraManager()->TryGetCameraObject("main", camera) && camera->Camera()) {
        ITransformReferenceProvider::TransformReference center;
        const bool hasCenter = creature->TryGetTransformReference("center_point", center);
        const glm::vec3 point = hasCenter ? center.Position : creature->GetMiddlePoint();
        const glm::vec3 pixel = camera->Camera()->View().WorldToScreen(point, glm::vec2(GetWorld().Screen.Size));
        flight->Join(Engine::Tween::Position(moved, {pixel.x, pixel.y, 0}, FlightDuration));
    }
    flight->AppendCallback([this, isSwitch, moved] {
        if (isSwitch) SendSwitch();
        moved->SetAnchoredPosition(_initialPosition);
    });
    flight->Append(ScaleTo(_dragAnimationPivot.Get(), 1, FlightDuration));
    _dragSequence = TweenExt::Run(flight, this, UpdateMode::Any);
}

}  // namespace Ostrels

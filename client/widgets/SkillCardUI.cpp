/*
 * Builds a skill card from a skill's data and changes its looks with its state. Initialize resets
 * the layout, then SetSkillData passes the numbers to ShowSkill, which fills each piece in turn.
 * Later SetState looks up a row of settings and drives the card's size, greyness, icons, ability
 * texts and listeners from it. The animations share a few tween handles: a step that takes over a
 * property first kills the tween that may still be writing to it. The grey fade has a handle of
 * its own, because it may run on while the card moves or changes size.
 */
#include "client/widgets/SkillCardUI.h"

#include <algorithm>
#include <stdexcept>

#include "client/GameCore.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "client/state/user/UserMonster.h"
#include "client/widgets/Fades.h"
#include "client/widgets/GlobalAssetLoader.h"
#include "engine/world/Template.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"

namespace Ostrels {
namespace {

constexpr float GrayDuration = 0.15f;

glm::vec3 Uniform(float scale) {
    return {scale, scale, 1};
}

void SetAlpha(const Engine::Ref<Engine::CanvasGroup>& group, bool visible) {
    if (group) group->SetAlpha(visible ? 1 : 0);
}

void SetActive(const Engine::Ref<Engine::SceneObject>& part, bool active) {
    if (part) part->SetActive(active);
}

// Gives the ending of the icon template's name: one creature of whatever side is "single", a team
// or everybody is "aoe". Empty for None, for which SetTarget looks up no template.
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
    // Reached only by a value that no case names. The switch has no default, so compilers can warn
    // when a new target is added.
    throw std::out_of_range("target");
}

}  // namespace

// --- Setting it up ---

void SkillCardUI::MonoDestroy() {
    StopAnimations();
    // StopAnimations leaves the grey fade alone, so it must be ended here as well.
    KillTween(_grayScaleTween);
}

void SkillCardUI::StopAnimations() {
    for (const auto& tween : {_selectedSequence, _startSequence, _clickSequence}) KillTween(tween);
}

void SkillCardUI::ResetLayout() {
    // Before all the values below, or a tween still running would overwrite them in the next
    // update.
    StopAnimations();
    KillTween(_grayScaleTween);
    _grayScaleEffect->SetIntensity(0);
    _selectionAnimationPivot->SetAnchoredPosition({0, 0});
    _selectionAnimationPivot->SetLocalScale({1, 1, 1});
    _hideAnimationPivot->SetLocalScale({1, 1, 1});
    _canvasGroup->SetAlpha(1);
    SetExpandedOffset(0);
    SetAlpha(_priorityGroup, false);
    SetAlpha(_criticalHitGroup, false);
    SetAlpha(_targetGroup, true);
    for (const Group& group : _expandedEnabled) SetAlpha(group, false);
    SetActive(_cancelIcon, false);
    SetActive(_lockIcon, false);
    _isBigCard = false;
    // Set directly and not through SetState, so no listener hears of it. The next SetState with
    // another state is shown in full; one with None does nothing.
    _state = State::None;
}

void SkillCardUI::Initialize(const SkillData& skillData) {
    // The reset must come first: it hides the critical hit group, which SetSkillData shows again
    // for a skill that has a chance of one.
    ResetLayout();
    SetSkillData(skillData);
}

void SkillCardUI::SetSkillData(const EquipSkill& skill) {
    // An equipped skill without data leaves the card as it was.
    if (const SkillData* data = skill.GetData()) SetSkillData(*data);
}

void SkillCardUI::SetSkillData(const SkillData& skillData) {
    const GameDataModule* data = GameCore::GameData();
    ShowSkill(skillData, {skillData.SpCost, skillData.BasePower, skillData.Critical, skillData.Priority},
              data ? data->Abilities() : nullptr);
    // Has to follow ShowSkill, which works out _hasCritical from the numbers.
    SetAlpha(_criticalHitGroup, _hasCritical);
}

void SkillCardUI::ShowSkill(const SkillData& skill, const Numbers& numbers, const AbilitiesData* abilities) {
    _hasCritical = numbers.Critical > 0;
    // Priorities from -3 to 3 count, 0 among them; 4 doesn't. SetAsBigCard fades the priority
    // group only when this is set.
    _hasPriority = numbers.Priority >= -3 && numbers.Priority <= 3;
    SetName(SkillExt::GetName(skill));
    _spiritCostText->SetText(std::to_string(numbers.SpCost));
    _criticalHitText->SetText(std::to_string(numbers.Critical));
    _disableReason.SetDefault(skill.Cooldown);
    SetSkillCategory(skill.Category);
    SetSkillBasePower(numbers.BasePower, skill.MaxNumberOfHits);
    std::string element = skill.Element;
    // Template names use lower case, so "Fire" finds "frame_fire". The unsigned char matters:
    // tolower is undefined for negative values, which a plain char can hold.
    std::ranges::transform(element, element.begin(), [](unsigned char c) { return std::tolower(c); });
    SkillCardFrame* cardFrame = SetFrame(element);
    SetSkillPortrait(skill.Id());
    SetTarget(skill.Target);
    SetAbilities(skill, abilities);
    SetPriorityIcon(numbers.Priority);
    SetRank(skill.Rarity);
    _cooldownController->SetCooldown(skill.Cooldown);
    if (_skillCardDescription) _skillCardDescription->SetDescription(&skill);
    // Null when no frame could be made or when its template has no SkillCardFrame.
    if (cardFrame) cardFrame->SetCooldown(skill.Cooldown > 0);
}

// --- Its content ---

void SkillCardUI::SetName(const std::string& skillName) {
    for (const Label& label : _skillNameText1)
        if (label) label->SetText(skillName);
}

void SkillCardUI::SetSkillCategory(SkillCategory category) {
    // Switch and Rest turn both containers off. A category outside these four leaves them as they
    // are.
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

void SkillCardUI::SetSkillBasePower(int32_t basePower, int32_t hits) {
    _basePowerText->SetText(SkillExt::GetPowerText(basePower, hits));
}

SkillCardFrame* SkillCardUI::SetFrame(const std::string& elementId) {
    std::shared_ptr<const Engine::Template> source;
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    // Checked before anything is destroyed, so an element without a frame keeps the frame already
    // there.
    if (!assets || !assets->TryGetCardTemplate("frame_" + elementId, source)) return nullptr;
    // Old children are removed through the grey effect and the new frame is added to it, so that
    // the effect works on the objects the card really has.
    _grayScaleEffect->DestroyChildren(*_frameContainer);
    const Engine::SceneObject* made = ObjectsUtils::AddStretched(source, *_frameContainer);
    if (!made) return nullptr;
    _grayScaleEffect->AddObject(*made);
    return made->Get<SkillCardFrame>();
}

void SkillCardUI::SetSkillPortrait(const std::string& skillId) {
    // Cleared before the new portrait is known, so a skill without one leaves the place empty
    // instead of showing another skill's.
    _grayScaleEffect->DestroyChildren(*_skillPortraitContainer);
    if (const Engine::SceneObject* made =
            ObjectsUtils::AddStretched(GlobalAssetLoader::FindSkillPortrait(skillId), *_skillPortraitContainer))
        _grayScaleEffect->AddObject(*made);
}

void SkillCardUI::SetTarget(SkillTarget target) {
    const std::string kind = TargetKind(target);
    std::shared_ptr<const Engine::Template> source;
    const GlobalAssetLoader* assets = GameCore::GlobalAssetsLoader();
    if (kind.empty() || !assets || !assets->TryGetCardTemplate("card_target_icon_" + kind, source)) return;
    ObjectsUtils::DestroyAllChildrenImmediate(*_targetContainer);
    ObjectsUtils::AddStretched(source, *_targetContainer);
}

void SkillCardUI::SetPriorityIcon(int32_t priority) {
    // Only an exact match has an icon. Without one the image is disabled, but the text still gets
    // the number.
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
    // Empties all the slots first, since a skill with fewer abilities would otherwise keep the
    // last ones of the skill before.
    ResetAbilities();
    size_t count = 0;
    for (const auto& slot : skillData.Abilities()) {
        const AbilityData* ability = abilities ? abilities->Find(slot.Id()) : nullptr;
        // Counts only abilities that were found, so an unknown id leaves no gap: with the second
        // of three unknown, the first and third take slots 0 and 1.
        if (ability) SetAbility(count++, *ability);
    }
}

void SkillCardUI::SetAbility(size_t index, const AbilityData& ability) {
    // Abilities beyond the last icon are dropped. The check also keeps the unsigned subtraction
    // below from wrapping around.
    if (index >= _abilitiesIcons.size()) return;
    // Fills from the other end: with three icons, index 0 becomes 3 - 1 - 0 = 2. Icon and
    // description share the turned index, so they stay a pair.
    if (_invertAbilityDescriptionOrder) index = _abilitiesIcons.size() - 1 - index;
    if (_abilitiesIcons[index]) _abilitiesIcons[index]->SetAbility(&ability);
    if (index < _abilitiesDescriptions.size() && _abilitiesDescriptions[index])
        _abilitiesDescriptions[index]->SetAbility(&ability);
}

// --- Its looks ---

void SkillCardUI::Hide(float duration) {
    if (!Owner().IsActive()) return;
    StopAnimations();
    const auto sequence = Engine::Sequence::Make();
    // Scale and alpha both end at 0 while the object stays active; ResetLayout brings them back.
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
    // Two fades at once would pull the intensity in different directions.
    KillTween(_grayScaleTween);
    _grayScaleTween =
        TweenExt::Run(_grayScaleEffect->DoSetIntensity(value ? 1 : 0, GrayDuration), this, UpdateMode::Any);
}

void SkillCardUI::SetState(State state) {
    // Repeating a state restarts no animation and tells the listeners nothing.
    if (state == _state) return;
    _state = state;
    ShowState();
}

void SkillCardUI::ShowState() {
    struct Look {
        bool Cancel, Big, Gray;
        ListenerEventType Event;
        bool Abilities, Lock;
    };
    using Event = ListenerEventType;
    // Indexed by the number of the state, so the rows must keep the order of the enum, and a new
    // state needs a row at its own place.
    constexpr Look looks[] = {
        {false, false, false, Event::Normal, false, false},     // None
        {false, false, false, Event::Normal, false, false},     // Enabled
        {false, false, true, Event::Disabled, false, false},    // Disabled
        {false, true, false, Event::Highlighted, true, false},  // Selected
        {true, true, false, Event::Highlighted, true, false},   // Queued
        {false, false, false, Event::None, false, false},       // UI
        {false, true, false, Event::None, false, false},        // ExpandedUI
        {false, true, true, Event::None, false, true},          // ExpandedDisabledUI
    };
    const Look& look = looks[static_cast<size_t>(_state)];
    SetCancelIcon(look.Cancel);
    SetAsBigCard(_cardExpandedDuration, look.Big);
    SetGrayscale(look.Gray);
    _listeners.OnUIListenerEvent(look.Event);
    // None first sends Normal from its row and then this second event; Enabled, with the same row,
    // sends only Normal.
    if (_state == State::None) _listeners.OnUIListenerEvent(Event::None);
    ShowDescriptionAbilities(look.Abilities, SkillCardAbilityDescription::OwnDuration);
    _lockIcon->SetActive(look.Lock);
}

// The first transform speaks for all of them, as SetExpandedOffset gives each the same value. An
// empty list or an unset first entry counts as 0.
float SkillCardUI::ExpandedOffset() const {
    return _cardExpandedTransform.empty() || !_cardExpandedTransform.front()
               ? 0
               : _cardExpandedTransform.front()->OffsetMin().y;
}

void SkillCardUI::SetExpandedOffset(float offset) {
    // Only the lower edge moves; the left edge and the upper corner are passed back unchanged.
    for (const Part& part : _cardExpandedTransform)
        if (part) part->SetOffsets({part->OffsetMin().x, offset}, part->OffsetMax());
}

void SkillCardUI::SetAsBigCard(float duration, bool value) {
    KillTween(_clickSequence);
    // Leaving here keeps a change to the same size running. The scale is put right only when no
    // such change is active, because one that is shrinking the card reaches 1 by itself.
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
    // A card that grows while it is dragged gets no tweens, so its pivot isn't pulled away from
    // the drag. It still counts as big, so a later shrink passes the check above and always
    // animates.
    if (!value || !IsBeingDragged()) {
        // The offset grows with the card: an offset of 20 at a scale of 1.5 moves the pivot to 20
        // * 1.5 = 30. A shrinking card returns to 0.
        const glm::vec2 place{0, value ? _cardExpandedPositionOffset * _cardExpandedScale : 0};
        sequence->Join(Engine::Tween::AnchoredPosition(_selectionAnimationPivot.Get(), place, duration, true));
        sequence->Join(
            Engine::Tween::Scale(_selectionAnimationPivot.Get(), Uniform(value ? _cardExpandedScale : 1), duration));
        // The tween's functions hold this reference and test it on each call, instead of relying
        // on the card still being there.
        const Engine::Ref<SkillCardUI> self = this;
        sequence->Join(Engine::Tween::Of<float>([self] { return self ? self->ExpandedOffset() : 0; },
                                                [self](const float& offset) {
                                                    if (self) self->SetExpandedOffset(offset);
                                                },
                                                value ? -_cardExpandedHeight : 0, duration));
        const float alpha = value ? 1 : 0;
        // Faded in but not out, because a small card shows its target too.
        if (value) sequence->Join(FadeTo(_targetGroup.Get(), 1, duration));
        // A skill without a priority in range or without a critical chance keeps that group as it
        // was, at either size.
        if (_hasPriority) sequence->Join(FadeTo(_priorityGroup.Get(), alpha, duration));
        if (_hasCritical) sequence->Join(FadeTo(_criticalHitGroup.Get(), alpha, duration));
        for (const Group& group : _expandedEnabled)
            if (group) sequence->Join(FadeTo(group.Get(), alpha, duration));
    }
    _selectedSequence = TweenExt::Run(sequence, this, UpdateMode::Any);
}

}  // namespace Ostrels

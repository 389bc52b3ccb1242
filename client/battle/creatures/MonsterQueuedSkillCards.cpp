/*
 * Keeps a row of cards above a creature, one for each distinct skill that the local team has
 * queued against it. Each view update works by mark and sweep: all cards are marked invalid, the
 * queued actions are read again and confirm or create cards, and what stays unconfirmed is
 * removed. Cards sit in a fixed set of containers, and the set of used indexes must match the
 * cards in the list. The containers spread out or gather as the number of cards changes, and their
 * pivot is placed from the greatest head height seen while waiting.
 */
#include "client/battle/creatures/MonsterQueuedSkillCards.h"

#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "client/battle/view/BattleState.h"
#include "client/state/gamedata/Extensions.h"
#include "engine/world/World.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"

namespace Ostrels {

// World units. The panels at the upper edge hide what stands higher, in front and in the back.
constexpr float HeadRoom = 0.5f, HighestInFront = 10.5f, Highest = 9.8f;

// --- A card ---

void MonsterQueuedSkillCard::Initialize(SimFrame& frame, const SkillInstance& skill, bool flipped,
                                        size_t containerIndex) {
    _containerIndex = containerIndex;
    _skillSource = skill.OwnerRef;
    _skillAsset = skill.Asset.Id;
    const SkillAsset* definition = skill.GetSkillDefinition(frame);
    // A skill without a definition counts as not damaging, so it gets the status look, no portrait
    // and no power text.
    const bool isDamage = definition && definition->Category() == SkillCategory::Damage;
    if (definition) LoadSkillPortrait(definition->Id());
    _damageTypeContainer->SetActive(isDamage);
    _statusTypeContainer->SetActive(!isDamage);
    if (isDamage)
        _skillPowerText->SetText(SkillExt::GetPowerText(skill.GetBasePower(frame, AbilityFilter::All),
                                                        definition->GetValue().MaxNumberOfHits));
    _isActive = true;
    ChangeTo({1, {flipped ? -1 : 1, 1, 1}});
}

void MonsterQueuedSkillCard::LoadSkillPortrait(const std::string& skill) {
    const auto* assets = Core::GetModule<BattleSceneAssetsLoader>();
    BattleSceneAssetsLoader::TemplatePtr portrait;
    // Clearing comes before the early return, so a skill without a portrait leaves the container
    // empty instead of showing an earlier picture.
    ObjectsUtils::DestroyAllChildren(*_skillPortraitContainer);
    if (!assets || !assets->TryGetSkillPortrait(skill, portrait)) return;
    if (Engine::SceneObject* made = GetWorld().Instantiate(portrait, _skillPortraitContainer.Get())) made->Stretch();
}

void MonsterQueuedSkillCard::Remove() {
    _isActive = false;
    // The card destroys itself only when the change has finished, so the controller can drop its
    // reference at once.
    ChangeTo({0, glm::vec3(0)}, [this] { Owner().Destroy(); });
}

bool MonsterQueuedSkillCard::IsSkill(const SkillInstance& skill) const {
    // Both parts must match: two creatures that queue the same skill get a card each, while one
    // creature's repeated skill shares a card.
    return skill.OwnerRef == _skillSource && skill.Asset.Id == _skillAsset;
}

// --- All cards of a creature ---

void MonsterQueuedSkillCardsController::InitialSetup() {
    for (const auto& container : _containers) {
        ObjectsUtils::DestroyAllChildren(*container);
        // The laid-out position has to be read before the next line resets it. The list runs
        // parallel to _containers, and ArrangeContainers uses the same index for both.
        _initialContainerPositions.push_back(container->AnchoredPosition());
        container->SetAnchoredPosition({0, 0});
    }
}

void MonsterQueuedSkillCardsController::ArrangeContainers() {
    constexpr float duration = 0.25f;
    const bool isMultiple = _queuedSkillCards.size() >= 2;
    // Acts only when the mode flips: going from one card to two spreads the containers, from two
    // to three changes nothing. The count is the one left by the previous update, as this runs
    // before the actions are read.
    if (std::exchange(_multipleMode, isMultiple) == isMultiple) return;
    // Two running tweens would pull the same containers towards different places.
    if (_tween) _tween->Kill();
    const auto sequence = Engine::Sequence::Make();
    for (size_t i = 0; i < _containers.size(); ++i) {
        const glm::vec2 place = isMultiple ? _initialContainerPositions[i] : glm::vec2(0);
        sequence->Join(Engine::Tween::AnchoredPosition(_containers[i].Get(), place, duration));
    }
    _tween = TweenExt::Run(sequence, this, UpdateMode::Any);
}

void MonsterQueuedSkillCardsController::OnSimulationUpdateView(SimFrame& frame, float /*deltaTime*/) {
    ArrangeContainers();
    WatchHead();
    for (const auto& card : _queuedSkillCards) card->IsValid = false;
    const auto* state = frame.GetSingleton<BattleState>();
    if (state && (state->Phase == BattlePhase::Waiting || state->Phase == BattlePhase::BeforeExecuting))
        CheckActions(frame);
    // In any other phase no card was confirmed, so this clears them all. The index is freed at
    // once, so a new card may enter the container while the old one is still vanishing.
    std::erase_if(_queuedSkillCards, [this](const auto& card) {
        if (card->IsValid) return false;
        _usedIndexes.erase(card->ContainerIndex());
        card->Remove();
        return true;
    });
}

void MonsterQueuedSkillCardsController::WatchHead() {
    if (!IsWaiting()) {
        // Zero means that no height is known yet; PlaceAboveHead then leaves the pivot alone.
        _head = glm::vec3(0);
        return;
    }
    auto* const places = Owner().GetInParents<ITransformReferenceProvider>();
    ITransformReferenceProvider::TransformReference head;
    // Heights of 3, 4.2 and 3.5 in turn leave 4.2, so the cards don't follow the creature down
    // again.
    if (places && places->TryGetTransformReference("overhead", head) && head.Position.y > _head.y)
        _head = head.Position;
}

void MonsterQueuedSkillCardsController::PlaceAboveHead() {
    if (!_pivot || _head.y <= 0) return;
    const BattleMonsterState* const state = FindState();
    // With the head at 9.7, slot 0 gets 10.2, below its limit of 10.5, while another slot is cut
    // to 9.8. Without a state the lower limit applies.
    const float highest = state && state->BattleSlotIndex == 0 ? HighestInFront : Highest;
    _pivot->SetPosition({_head.x, std::min(_head.y + HeadRoom, highest), _pivot->Position().z});
}

void MonsterQueuedSkillCardsController::CheckActions(SimFrame& frame) {
    const auto standsIn = [&](uint8_t slotId) {
        const BattleSlot* slot = BattleSlotsUtils::FindSlot(frame, slotId);
        return slot && slot->MonsterRef == _entityRef;
    };
    SkillInstance skill;
    for (auto [entity, action] : frame.Each<ActionQueued>()) {
        if (!BattleStateUtils::IsMonsterOnLocalTeam(frame, action->MonsterRef)) continue;
        if (const AttackQueued* attack = frame.Get<AttackQueued>(entity)) {
            const BattleMonster* attacker = frame.Get<BattleMonster>(attack->MonsterRef);
            // An attack on several slots is compared with each of them, and only the slot where
            // this creature stands yields a card.
            for (const uint8_t slot : frame.Resolve(attack->TargetSlots))
                if (attacker && standsIn(slot) && attacker->TryGetSkillInstance(frame, attack->SkillSlot, skill))
                    CheckQueuedSkills(frame, skill);
        } else if (const SwitchQueued* queued = frame.Get<SwitchQueued>(entity)) {
            // The skill is taken from the incoming creature, but the card appears above the one
            // now standing in the target slot.
            const BattleMonster* incoming = frame.Get<BattleMonster>(queued->MonsterRef);
            if (incoming && standsIn(queued->TargetSlotId) &&
                incoming->TryGetSkillInstance(frame, "card_switch", skill))
                CheckQueuedSkills(frame, skill);
        }
    }
}

void MonsterQueuedSkillCardsController::CheckQueuedSkills(SimFrame& frame, const SkillInstance& skill) {
    bool isKnown = false;
    for (const auto& card : _queuedSkillCards)
        if (card->IsSkill(skill)) isKnown = card->IsValid = true;
    // Takes the lowest free container: with 0 and 2 in use the result is 1. If all are taken no
    // card is made, and the skill is tried again at the next update.
    size_t index = 0;
    while (_usedIndexes.contains(index)) ++index;
    if (isKnown || index >= _containers.size()) return;
    // The pivot moves only when a card is added, so cards don't climb while the player is looking
    // at them.
    PlaceAboveHead();
    MonsterQueuedSkillCard* const card = GetWorld().Instantiate(_queuedSkillCardTemplate, _containers[index].Get());
    if (!card) return;
    card->Owner().Stretch();
    // Without this mark the sweep at the end of the same update would remove the new card.
    card->IsValid = true;
    // A negative horizontal scale means that a parent mirrors the card; its own factor of -1
    // cancels that, so the text reads normally.
    card->Initialize(frame, skill, Owner().LossyScale().x < 0, index);
    _queuedSkillCards.push_back(card);
    _usedIndexes.insert(index);
}

}  // namespace Ostrels

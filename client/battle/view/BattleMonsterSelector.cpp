/*
 * Mirrors the local player's selection out of the simulation frame, works out which creature a
 * finger is over, and previews costs and damage. UpdateView copies the selection and derives Mode
 * from it; the target sets, the pointer tests and the previews then depend on that Mode.
 * UpdateTargetSelection keeps a map from fingers to creatures and raises events when a finger
 * enters or leaves one. Choices go out through the view's BattleInput, so the fields here change
 * when a later UpdateView reads them back from a frame.
 */
#include "client/battle/view/BattleMonsterSelector.h"

#include <algorithm>
#include <limits>

#include "client/GameCore.h"
#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/BattleSimulation.h"
#include "engine/stage/Stage.h"
#include "engine/world/World.h"
#include "framework/ui/camera/CameraManager.h"
#include "framework/ui/input/InputModule.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {

namespace {

// Callers must test the result before they use the frame: without a battle it is not set.
bool TryGetPredictedFrame(SimFrame*& frame) {
    const BattleSimulation* battle = GameCore::BattleSimulation();
    return battle && battle->TryGetFrame(frame, false);
}

/// Calls visit(attack, skill) for every queued attack whose skill exists.
template <class Visit>
void ForEachAttack(SimFrame& frame, Visit&& visit) {
    for (auto [entity, action, attack] : frame.Each<ActionQueued, AttackQueued>())
        if (const SkillAsset* skill = frame.FindAsset(attack->Skill)) visit(*attack, *skill);
}

// Gives 0 both for a skill that costs nothing and for a reference or slot that has no skill, so
// callers cannot tell these apart.
int32_t GetSPCost(SimFrame& frame, SimKit::EntityRef monsterRef, int32_t skillSlot) {
    const BattleMonster* monster = frame.Get<BattleMonster>(monsterRef);
    SkillInstance skill;
    return monster && monster->TryGetSkillInstance(frame, skillSlot, skill) ? skill.GetSPCost(frame, AbilityFilter::All)
                                                                            : 0;
}

/// The skill that a creature has queued; 0 without one.
int32_t GetQueuedSP(SimFrame& frame, SimKit::EntityRef monster) {
    // Slot 0 is a real skill slot, so -1 stands for nothing found. The visitor cannot end the loop
    // early; the test for a negative slot makes the first match win.
    int32_t slot = -1;
    ForEachAttack(frame, [&](const AttackQueued& attack, const SkillAsset&) {
        if (slot < 0 && attack.MonsterRef == monster) slot = attack.SkillSlot;
    });
    return slot < 0 ? 0 : GetSPCost(frame, monster, slot);
}

/// Horns, tails and flames reach out of the boxes that rays hit, and wings have moved on when a finger comes down.
MonsterView* FindDrawnAt(SimFrame& frame, const Engine::SceneCamera& camera, glm::vec2 pixel) {
    constexpr float margin = 1;  // world units
    const auto* views = Core::GetModule<EntityViewModule>();
    const glm::vec2 screen(Core::World()->Screen.Size);
    MonsterView* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (auto [entity, onBattle] : frame.Each<OnBattle>()) {
        MonsterView* view = nullptr;
        if (!views || !views->TryGetEntityView(entity, view) || !view->MonsterModel()) continue;
        // The box is widened to the left, to the right and upwards, but not below the feet. Bounds
        // from x 2 to 4 and y 0 to 3 become x 1 to 5 and y 0 to 4. Both corners are projected at
        // the depth of the centre, which gives one flat rectangle on the screen.
        const Engine::Bounds bounds = view->MonsterModel()->Renderer()->GetBounds();
        const float depth = bounds.Center().z;
        const glm::vec2 low(camera.View().WorldToScreen({bounds.Min.x - margin, bounds.Min.y, depth}, screen));
        const glm::vec2 high(
            camera.View().WorldToScreen({bounds.Max.x + margin, bounds.Max.y + margin, depth}, screen));
        const float distance = glm::length(pixel - (low + high) / 2.0f);
        const bool isInside = pixel.x >= low.x && pixel.x <= high.x && pixel.y >= low.y && pixel.y <= high.y;
        // Widened boxes of neighbours can overlap, so the one whose centre is closest to the pixel
        // wins. With equal distances the creature visited first stays.
        if (!isInside || distance >= least) continue;
        nearest = view;
        least = distance;
    }
    return nearest;
}

}  // namespace

// --- What the player is choosing ---

void BattleMonsterSelector::UpdateView(SimFrame& frame) {
    // SetMode reads the view's state without a check of its own, so nothing is updated before
    // there is a view. The fields then keep their earlier values.
    if (!GameCore::BattleViewController()) return;
    const MonsterSelectionInfo* own =
        frame.Get<MonsterSelectionInfo>(BattleStateUtils::GetLocalBattlePlayerEntityRef(frame));
    // A player without a record gets a default one, so the fields below are still overwritten and
    // no earlier selection lingers.
    const MonsterSelectionInfo info = own ? *own : MonsterSelectionInfo();
    SelectedMonster = info.GetSelectedMonster(frame);
    SelectedSkillSlot = info.SelectedSkillSlot;
    SwitchMonster = info.SwitchMonster;
    SelectedSkill = frame.FindAsset(info.SelectedSkillAsset);
    AttackerMonster = info.CurrentAttackerMonsterRef;
    const OnBattle* onBattle = frame.Get<OnBattle>(SelectedMonster);
    // -1 marks a selected creature that is not on the field. The id names the slot in the frame,
    // while the index below is read from the slot's own data and needs the lookup to succeed.
    SelectedMonsterSlotId = onBattle ? onBattle->SlotId : -1;
    BattleSlot* slot = nullptr;
    const bool hasSlot = onBattle && BattleSlotsUtils::TryGetSlot(frame, onBattle->SlotId, slot);
    SelectedMonsterSlotIndex = hasSlot ? slot->Index : -1;
    CanAttack = info.CanAttack;
    CanSwitch = info.CanSwitch;
    SelectedMonsterHasPendingSwitch = info.HasPendingSwitch;
    HasSelectedAction = info.HasSelectedAction;
    SelectedBenchMonster = info.SelectedBenchMonster;
    SelectedBenchSwitchMonster = info.GetQueuedSwitchMonster(frame);
    SelectedMonsterHasActionQueued = false;
    for (auto [entity, action, attack] : frame.Each<ActionQueued, AttackQueued>())
        if (attack->MonsterRef == SelectedMonster) SelectedMonsterHasActionQueued = true;
    CanGoToNextMonster = info.CanGoToNextMonster(frame);
    CanGoToPreviousMonster = info.CanGoToPreviousMonster(frame);
    AllMonstersWithActions = info.AllMonstersWithActions(frame, true);
    // Has to come last: it chooses by the fields set above, and the target updates it starts read
    // SelectedMonster and SelectedSkillSlot.
    SetMode(frame);
}

// The order of the tests is a ranking. An ended turn hides a queued action, a queued action hides
// a started switch, and a started switch hides a chosen skill. The target lists are refreshed just
// in the mode that uses them and keep old contents in the others, so readers must look at Mode
// first.
void BattleMonsterSelector::SetMode(SimFrame& frame) {
    const Client::BattleState& state = GameCore::BattleViewController()->State();
    const BattlePhase phase = state.CurrentState.Phase;
    if (phase != BattlePhase::Waiting && phase != BattlePhase::BeforeExecuting) {
        Mode = SelectorMode::None;
    } else if (state.GetLocalPlayerState().EndOfTurnSelected) {
        Mode = SelectorMode::EndOfTurn;
    } else if (HasSelectedAction) {
        Mode = SelectorMode::ActionQueued;
        UpdateSelectedTargets(frame);
    } else if (SwitchMonster) {
        Mode = SelectorMode::SelectSwitch;
    } else if (SelectedSkillSlot != NoSkill) {
        Mode = SelectorMode::SelectSkillTarget;
        UpdateValidTargets(frame);
    } else {
        Mode = SelectorMode::SelectSkill;
    }
}

void BattleMonsterSelector::UpdateValidTargets(SimFrame& frame) {
    // Cleared before the check, so a selection that is no creature leaves both sets empty instead
    // of the previous creature's targets.
    ValidSlotTargets.clear();
    ValidMonstersTargets.clear();
    if (!frame.Has<BattleMonster>(SelectedMonster)) return;
    SkillTarget kind;
    for (const uint8_t slot :
         ActionsUtils::GetValidTargetSlots(frame, SelectedMonster, SelectedSkillSlot, kind, false)) {
        ValidSlotTargets.insert(slot);
        EntityRef monster;
        // A valid slot may have nobody in it. With valid slots 4 and 5 and a creature in 4 alone,
        // the slot set holds two entries and the creature set one.
        if (BattleSlotsUtils::TryGetMonsterRef(frame, slot, monster)) ValidMonstersTargets.insert(monster);
    }
}

void BattleMonsterSelector::UpdateSelectedTargets(SimFrame& frame) {
    SelectedTargets.clear();
    SelectedMonstersTargets.clear();
    // Goes over all queued actions and not just attacks, because a switch counts as a choice with
    // a target too.
    for (auto [entity, action] : frame.Each<ActionQueued>()) {
        const AttackQueued* attack = frame.Get<AttackQueued>(entity);
        const SkillAsset* skill = attack ? frame.FindAsset(attack->Skill) : nullptr;
        if (skill && attack->MonsterRef == SelectedMonster) {
            const auto chosen = frame.Resolve(attack->TargetSlots);
            // The action stores the slots that were picked; together with the skill's kind of
            // target they are turned into the slots to show as chosen.
            const auto slots = ActionsUtils::ProcessSkillTargets(
                frame, SelectedMonster, {chosen.Data(), static_cast<size_t>(chosen.Count())}, skill->Target());
            SelectedTargets.assign(slots.begin(), slots.end());
        }
        const SwitchQueued* queued = frame.Get<SwitchQueued>(entity);
        const OnBattle* onBattle = frame.Get<OnBattle>(SelectedMonster);
        // A switch is shown on the place it concerns: a creature in slot 2 that waits to be
        // switched adds slot 2.
        if (queued && queued->MonsterRef == SelectedMonster && onBattle) SelectedTargets.push_back(onBattle->SlotId);
    }
    // Walking the teams' slots gives the creatures in field order, not in the order of
    // SelectedTargets. A slot id that was listed twice still adds its creature once.
    for (auto [entity, team] : frame.Each<BattleTeam>())
        for (const BattleSlot& slot : frame.Resolve(team->Slots))
            if (std::ranges::find(SelectedTargets, slot.Id) != SelectedTargets.end())
                SelectedMonstersTargets.push_back(slot.MonsterRef);
}

bool BattleMonsterSelector::SelectSkillTargets(std::span<const uint8_t> targetSlots) {
    BattleViewController* view = GameCore::BattleViewController();
    SimFrame* frame = nullptr;
    // An empty list is refused here, before it can replace the pending choice.
    if (targetSlots.empty() || !view || !TryGetPredictedFrame(frame)) return false;
    view->Input().SelectSkillTargets(*frame, SelectedMonster, static_cast<uint8_t>(SelectedSkillSlot), targetSlots);
    return true;
}

void BattleMonsterSelector::SelectMonster(EntityRef monster) {
    BattleViewController* view = GameCore::BattleViewController();
    SimFrame* frame = nullptr;
    if (monster && view && TryGetPredictedFrame(frame)) view->Input().SelectMonster(*frame, monster);
}

// --- Fingers over creatures ---

bool BattleMonsterSelector::CheckTouchMonster(glm::vec2 screenPosition, EntityRef& monster) const {
    // Reset first, so that a caller gets a null reference with each false result.
    monster = {};
    SimFrame* frame = nullptr;
    CameraManager::CameraObject* camera = nullptr;
    if (!TryGetPredictedFrame(frame) || !Core::CameraManager() ||
        !Core::CameraManager()->TryGetCameraObject("main", camera) || !camera->Camera())
        return false;
    const Engine::SceneObject* hit = Core::World()->Stage->ObjectAt(*camera->Camera(), screenPosition);
    // The search by drawn bounds is used when the ray meets nothing at all. An object that was hit
    // but belongs to no creature ends the search without a result.
    MonsterView* view = hit ? hit->GetInParents<MonsterView>() : FindDrawnAt(*frame, *camera->Camera(), screenPosition);
    // A view can be there for an entity that has no BattleMonster in this frame; such a hit does
    // not count.
    if (!view || !frame->Has<BattleMonster>(view->EntityRef)) return false;
    monster = view->EntityRef;
    return true;
}

bool BattleMonsterSelector::IsValidTarget(EntityRef monster) const {
    SimFrame* frame = nullptr;
    if (!monster || !TryGetPredictedFrame(frame)) return false;
    const OnBattle* onBattle = frame->Get<OnBattle>(monster);
    const BattleMonster* record = frame->Get<BattleMonster>(monster);
    // Creatures on the bench have no OnBattle and are therefore no target in any mode.
    if (!onBattle || !record) return false;
    switch (Mode) {
        case SelectorMode::SelectSkill:
        case SelectorMode::ActionQueued:
            // While no target is being picked, a finger can go to another creature of the same
            // player; the selected one itself is left out.
            return monster != SelectedMonster &&
                   record->BattlePlayerRef == BattleStateUtils::GetLocalBattlePlayerEntityRef(*frame);
        case SelectorMode::SelectSkillTarget:
            // Asks by slot rather than by creature, so the answer follows whoever stands there in
            // the current frame.
            return ValidSlotTargets.contains(onBattle->SlotId);
        default:
            return false;
    }
}

// Does nothing for a finger that is over no creature, so it can be called freely and the event
// comes once for each stay. Both maps are changed before the event, so a handler that asks
// IsPointerOver still gets true for the creature just left.
void BattleMonsterSelector::LeaveMonster(int32_t finger) {
    const auto pointer = _pointers.find(finger);
    if (pointer == _pointers.end()) return;
    const EntityRef left = pointer->second;
    _pointers.erase(pointer);
    _leftPointers[finger] = left;
    OnPointerLeaveMonster.Raise(finger, left);
}

void BattleMonsterSelector::UpdateTargetSelection() {
    // Creatures that were left count as pointed at until the next call. This lets code that runs
    // after the finger is lifted still find the creature it was lifted from.
    _leftPointers.clear();
    InputModule* input = Core::Input();
    const BattleViewController* view = GameCore::BattleViewController();
    if (!input || !view) return;
    const IBattleActionController* actions = view->ActionController();
    const int32_t dragFinger = actions ? actions->CurrentDragFingerId() : -1;
    const std::vector<Engine::Touch> touches = input->Touches();
    for (const Engine::Touch& touch : touches) {
        // With -1 each finger counts; any other number leaves just the finger that drags.
        if (dragFinger != -1 && touch.FingerId != dragFinger) continue;
        EntityRef monster;
        bool hit = CheckTouchMonster(touch.Position, monster);
        const std::vector<Engine::PointerHit>* elements = nullptr;
        // A user interface element in front blocks the creature just when its own object carries a
        // TouchMonsterUIBlocker. Other elements let the touch through.
        if (hit && input->IsPointerOverUIElement(touch.Position, elements)) {
            hit = std::ranges::none_of(*elements, [](const Engine::PointerHit& element) {
                return element.Object && element.Object->Get<TouchMonsterUIBlocker>();
            });
        }
        const bool ended = touch.Phase == Engine::TouchPhase::Ended || touch.Phase == Engine::TouchPhase::Cancelled;
        const auto hovered = _pointers.find(touch.FingerId);
        // Leaving is handled before entering. When a finger slides from creature A to B, the leave
        // event for A comes first and the one for B follows in the same pass.
        if (!hit || ended || (hovered != _pointers.end() && hovered->second != monster)) LeaveMonster(touch.FingerId);
        if (!hit || ended || !IsValidTarget(monster)) continue;
        // The insertion succeeds just for a finger that is not in the map yet, so a finger that
        // rests on a creature raises nothing more.
        if (_pointers.try_emplace(touch.FingerId, monster).second) OnPointerOverMonster.Raise(touch.FingerId, monster);
    }
}

bool BattleMonsterSelector::IsPointerOver(EntityRef monster) const {
    const auto isMonster = [monster](const auto& entry) { return entry.second == monster; };
    return std::ranges::any_of(_pointers, isMonster) || std::ranges::any_of(_leftPointers, isMonster);
}

// Tells whether this creature would be struck if the drag ended now, which can be true while the
// finger is over another one. Kinds with a single target need the finger on the creature itself,
// while group kinds pass the answer on to the rest of the group.
bool BattleMonsterSelector::IsPointerOverAnyTargetMonster(EntityRef monster) const {
    SimFrame* frame = nullptr;
    if (!monster || Mode != SelectorMode::SelectSkillTarget || !SelectedSkill || !TryGetPredictedFrame(frame))
        return false;
    const auto isOver = [this](EntityRef target) { return IsPointerOver(target); };
    switch (SelectedSkill->Target()) {
        case SkillTarget::Monster:
        case SkillTarget::MonsterOther:
        case SkillTarget::MonsterSelf:
        case SkillTarget::MonsterTeamSelf:
        case SkillTarget::MonsterTeamOther:
        case SkillTarget::MonsterAlly:
            return IsPointerOver(monster);
        case SkillTarget::TeamOther:
        case SkillTarget::TeamSelf:
        case SkillTarget::All:
        case SkillTarget::AllOther:
            // A finger over one valid creature marks all valid ones, because the skill strikes
            // them together.
            return ValidMonstersTargets.contains(monster) && std::ranges::any_of(ValidMonstersTargets, isOver);
        // Here the hovered creature picks the side. With A and B on one team, C on the other and
        // all three valid, a finger over A gives true for A and B and false for C.
        case SkillTarget::Team: {
            const BattleMonster* own = frame->Get<BattleMonster>(monster);
            return own && ValidMonstersTargets.contains(monster) &&
                   std::ranges::any_of(ValidMonstersTargets, [&](EntityRef target) {
                       const BattleMonster* other = frame->Get<BattleMonster>(target);
                       return other && other->BattleTeamRef == own->BattleTeamRef && IsPointerOver(target);
                   });
        }
        default:
            return false;
    }
}

// --- Previews ---

int32_t BattleMonsterSelector::GetSPPreview(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const {
    // Set before the early return, so it is right even when the preview is 0.
    isSource = monster.EntityRef == SelectedMonster;
    // What the other side plans stays its own; spectators may know it.
    const BattleViewController* view = GameCore::BattleViewController();
    if (Mode == SelectorMode::None || !(monster.IsLocalTeam || (view && view->IsSpectating()))) return 0;
    const int32_t queued = GetQueuedSP(frame, monster.EntityRef);
    // What is queued goes before what is being chosen. A queued skill that costs 3 shows 3 even
    // while another is picked. With nothing queued, a picked skill that costs 5 shows 5 on the
    // selected creature and 0 on the others.
    if (queued > 0 || Mode == SelectorMode::SelectSkill || Mode == SelectorMode::EndOfTurn) return queued;
    return isSource && SelectedSkill ? GetSPCost(frame, SelectedMonster, SelectedSkillSlot) : 0;
}

int32_t BattleMonsterSelector::GetHPPreview(SimFrame& frame, const BattleMonsterState& monster, bool& isSource) const {
    isSource = false;
    if (Mode == SelectorMode::None) return 0;
    const int32_t queued = GetQueuedDamage(frame, monster, isSource);
    if (Mode == SelectorMode::SelectSkill || Mode == SelectorMode::ActionQueued) return queued;
    // The aimed skill is added to what is already queued: 40 queued and 25 aimed give 65. Outside
    // SelectSkillTarget the second part is 0, since the pointer test fails there. The queued part
    // must be worked out first, because the aimed one may then set isSource to true.
    return queued + GetPreviewedDamage(frame, monster, isSource);
}

int32_t BattleMonsterSelector::GetQueuedDamage(SimFrame& frame, const BattleMonsterState& monster,
                                               bool& isSource) const {
    if (!monster.IsOnBattle) return 0;  // off the field there is no slot to aim at
    const EntityRef localTeam = BattleStateUtils::GetLocalBattlePlayer(frame).TeamRef;
    int32_t damage = 0;
    bool isFirst = true;
    ForEachAttack(frame, [&](const AttackQueued& attack, const SkillAsset& skill) {
        const BattleMonster* attacker = frame.Get<BattleMonster>(attack.MonsterRef);
        SkillInstance instance;
        // Attacks of the whole local team count, also those of a teammate. Attacks queued by the
        // other side are left out, so the preview does not give them away.
        if (!attacker || attacker->BattleTeamRef != localTeam ||
            !attacker->TryGetSkillInstance(frame, attack.SkillSlot, instance))
            return;
        for (const uint8_t slot : frame.Resolve(attack.TargetSlots)) {
            if (slot != monster.BattleSlotId) continue;
            // The first attack that reaches this slot decides isSource. If a teammate's attack
            // comes first and the selected creature's second, it stays false although both add
            // damage.
            if (std::exchange(isFirst, false)) isSource = attack.MonsterRef == SelectedMonster;
            damage +=
                skill.GetDamage(frame, instance, attack.MonsterRef, monster.EntityRef, false, true, AbilityFilter::All)
                    .Damage;
        }
    });
    return damage;
}

int32_t BattleMonsterSelector::GetPreviewedDamage(SimFrame& frame, const BattleMonsterState& monster,
                                                  bool& isSource) const {
    const BattleMonster* attacker = frame.Get<BattleMonster>(SelectedMonster);
    SkillInstance instance;
    // Any failed condition gives 0 and leaves isSource as the queued damage set it. The pointer
    // test also makes sure that a target is being picked at all.
    if (!SelectedSkill || !attacker || !BattleStateUtils::IsMonsterOnLocalTeam(frame, SelectedMonster) ||
        !IsPointerOverAnyTargetMonster(monster.EntityRef) || !IsValidTarget(monster.EntityRef) ||
        !attacker->TryGetSkillInstance(frame, SelectedSkillSlot, instance))
        return 0;
    isSource = true;
    // Uses the same options as the queued damage, so that the two numbers can be added.
    return SelectedSkill
        ->GetDamage(frame, instance, SelectedMonster, monster.EntityRef, false, true, AbilityFilter::All)
        .Damage;
}

}  // namespace Ostrels

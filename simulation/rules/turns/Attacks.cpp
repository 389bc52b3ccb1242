/*
 * Turns a chosen attack into an action that waits for the turn. QueueAttack checks the creature
 * and its skill, lets GetValidTargetSlots list the slots the skill may be aimed at, and refuses
 * the attack if a requested slot is not among them. ProcessSkillTargets then widens or narrows the
 * request to the slots that are stored. The result is an entity with both AttackQueued and
 * ActionQueued; the second is what AnyActionQueuedForMonster searches, and PlayerActionsReady
 * builds on that answer.
 */
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels::ActionsUtils {

namespace {

// Which creatures in battle a skill may be aimed at, for the kinds of target that are one creature.
bool CanAimAtMonster(SkillTarget type, const BattleMonster& user, const BattleMonster& target) {
    // The kinds handled here and in CanAimAtSlot do not overlap, so a kind gets its slots from one
    // of the two passes in GetValidTargetSlots, never from both.
    switch (type) {
        case SkillTarget::Monster:
            return true;
        case SkillTarget::MonsterOther:
            return target.EntityRef != user.EntityRef;
        case SkillTarget::MonsterSelf:
            return target.EntityRef == user.EntityRef;
        case SkillTarget::MonsterTeamSelf:
            return target.BattleTeamRef == user.BattleTeamRef;
        case SkillTarget::MonsterTeamOther:
            return target.BattleTeamRef != user.BattleTeamRef;
        default:
            return false;
    }
}

// The same for the kinds that aim at places, free ones included.
bool CanAimAtSlot(SkillTarget type, const BattleMonster& user, const BattleSlot& slot) {
    const bool ownTeam = slot.TeamRef == user.BattleTeamRef;
    switch (type) {
        case SkillTarget::Team:
        case SkillTarget::All:
            return true;
        case SkillTarget::TeamOther:
            return !ownTeam;
        case SkillTarget::TeamSelf:
            return ownTeam;
        case SkillTarget::AllOther:
            return slot.MonsterRef != user.EntityRef;
        // Unlike MonsterTeamSelf, this kind is judged by slot: it leaves out the user and lets
        // free places of its own team through.
        case SkillTarget::MonsterAlly:
            return ownTeam && slot.MonsterRef != user.EntityRef;
        default:
            return false;
    }
}

// Whole teams: every slot of each team that holds one of the requested slots.
void AppendRequestedTeams(SimFrame& f, EntityRef monsterRef, SlotIds& finalTargets, std::span<const uint8_t> requested,
                          SkillTarget type) {
    // Without a BattleMonster the own team stays empty, so TeamSelf matches no team and TeamOther
    // excludes none.
    const BattleMonster* user = f.Get<BattleMonster>(monsterRef);
    const EntityRef ownTeamRef = user ? user->BattleTeamRef : EntityRef{};
    EntityRef onlyTeamRef, firstRef;
    // Team narrows the choice to the team of the creature in the first requested slot. With slots
    // 0 and 1 in one team and 2 and 3 in the other, a request of {2, 0} gives 2 and 3 if a
    // creature is found in slot 2, but all four if none is, because onlyTeamRef then stays empty.
    if (type == SkillTarget::Team && !requested.empty() &&
        BattleSlotsUtils::TryGetMonsterRef(f, requested[0], firstRef))
        if (const BattleMonster* first = f.Get<BattleMonster>(firstRef)) onlyTeamRef = first->BattleTeamRef;

    for (auto [teamRef, team] : f.Each<BattleTeam>()) {
        if (type == SkillTarget::TeamSelf && teamRef != ownTeamRef) continue;
        if (type == SkillTarget::TeamOther && teamRef == ownTeamRef) continue;
        if (onlyTeamRef && teamRef != onlyTeamRef) continue;
        const List<BattleSlot> slots = f.Resolve(team->Slots);
        if (std::any_of(slots.Data(), slots.Data() + slots.Count(),
                        [&](const BattleSlot& slot) { return std::ranges::count(requested, slot.Id) > 0; }))
            for (const BattleSlot& slot : slots) finalTargets.Add(slot.Id);
    }
}

}  // namespace

SlotIds GetValidTargetSlots(SimFrame& f, EntityRef monsterRef, int skillSlot, SkillTarget& skillTargetType,
                            bool logErrors) {
    // Set before the checks, so that the caller finds None after a refusal and not an old value.
    skillTargetType = SkillTarget::None;
    const auto refuse = [&](std::string_view reason) {
        if (logErrors) Log::Error("Can't get targets for skill in slot {0}, " + std::string(reason), skillSlot);
        return SlotIds();
    };
    if (!monsterRef) return refuse("no monster selected");
    if (!f.Has<OnBattle>(monsterRef)) return refuse("monster is not in battle");
    const BattleMonster* user = f.Get<BattleMonster>(monsterRef);
    if (!user) return refuse("selected monsters is not a monster");
    SkillAsset* skill;
    if (!user->TryGetSkill(f, skillSlot, skill)) return refuse("selected skill slot is invalid");

    // A valid skill slot may hold no skill; the kind is then None, which both predicates turn
    // down, and the result is empty without an error.
    skillTargetType = skill ? skill->Target() : SkillTarget::None;
    SlotIds valid;
    for (auto [targetRef, onBattle, target] : f.Each<OnBattle, BattleMonster>())
        if (CanAimAtMonster(skillTargetType, *user, *target)) valid.Add(onBattle->SlotId);
    for (auto [teamRef, team] : f.Each<BattleTeam>())
        for (const BattleSlot& slot : f.Resolve(team->Slots))
            if (CanAimAtSlot(skillTargetType, *user, slot)) valid.Add(slot.Id);
    return valid;
}

SlotIds ProcessSkillTargets(SimFrame& f, EntityRef monsterRef, std::span<const uint8_t> requested,
                            SkillTarget skillTargetType) {
    SlotIds targets;
    switch (skillTargetType) {
        case SkillTarget::Monster:
        case SkillTarget::MonsterOther:
        case SkillTarget::MonsterSelf:
        case SkillTarget::MonsterTeamSelf:
        case SkillTarget::MonsterTeamOther:
        case SkillTarget::MonsterAlly:
            // One slot at most is kept for these kinds: a request of {4, 1} becomes {4}.
            if (!requested.empty()) targets.Add(requested[0]);
            break;
        case SkillTarget::All:
        case SkillTarget::AllOther:
            // The request is not read for these kinds, which is why such an attack may be queued
            // with no target slots at all.
            for (auto [teamRef, team] : f.Each<BattleTeam>())
                for (const BattleSlot& slot : f.Resolve(team->Slots))
                    if (skillTargetType == SkillTarget::All || slot.MonsterRef != monsterRef) targets.Add(slot.Id);
            break;
        case SkillTarget::Team:
        case SkillTarget::TeamOther:
        case SkillTarget::TeamSelf:
            AppendRequestedTeams(f, monsterRef, targets, requested, skillTargetType);
            break;
        default:
            break;
    }
    return targets;
}

bool QueueAttack(SimFrame& f, EntityRef monsterRef, uint8_t skillSlot, std::span<const uint8_t> targetSlots) {
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    if (!monster) {
        Log::Error("Can't execute skill, selected monster is not a monster");
        return false;
    }
    SkillAsset* skill;
    if (monster->TryGetSkill(f, skillSlot, skill) && skill && skill->Category() == SkillCategory::Switch) {
        Log::Error("Can't execute skill, selected skill is a switch skill");
        return false;
    }
    BattleStepSourceData reason;
    if (!monster->CanUseSkill(f, skillSlot, true, reason)) {
        Log::Error("Can't execute skill, the monster can't attack");
        return false;
    }

    SkillTarget skillTargetType;
    const SlotIds validSlots = GetValidTargetSlots(f, monsterRef, skillSlot, skillTargetType, true);
    bool valid = f.Has<OnBattle>(monsterRef);  // skills that aim at all need no slot, but somebody in battle
    // The first bad slot ends the loop with valid at false, so one wrong target refuses the whole
    // attack.
    for (const uint8_t slotId : targetSlots) {
        valid = validSlots.Contains(slotId);
        if (valid) continue;
        Log::Error("Can't execute skill, invalid target slot {0}", slotId);
        break;
    }
    if (!valid) return false;

    EntityRef actionRef;
    // A creature has one action at a time, so the new choice replaces the earlier one. This comes
    // after the checks, so that a refused attack leaves the earlier choice in place.
    if (AnyActionQueuedForMonster(f, monsterRef, actionRef)) f.Destroy(actionRef);
    actionRef = f.Create();
    AttackQueued attack;
    attack.SkillSlot = skillSlot;
    attack.Skill = f.Resolve(monster->Skills)[skillSlot].Asset;
    attack.MonsterRef = monsterRef;
    const AttackQueued* queued = f.Add<AttackQueued>(actionRef, attack);
    f.Add<ActionQueued>(actionRef, {monsterRef});
    for (const uint8_t slotId : ProcessSkillTargets(f, monsterRef, targetSlots, skillTargetType))
        f.Resolve(queued->TargetSlots).Add(slotId);
    return true;
}

bool AnyActionQueuedForMonster(SimFrame& f, EntityRef monsterRef, EntityRef& actionRef) {
    actionRef = {};
    for (auto [entityRef, action] : f.Each<ActionQueued>())
        if (action->MonsterRef == monsterRef) return actionRef = entityRef, true;
    // With nothing queued, a creature that can neither use a skill nor switch still counts as
    // done, since it would otherwise hold up its player. actionRef is empty in that case.
    const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
    return monster && !monster->CanUseAnySkill(f, true) && !monster->CanSwitch(f, true);
}

bool PlayerActionsReady(SimFrame& f, EntityRef playerRef) {
    EntityRef actionRef;
    // Creatures on the bench are not asked, and a player with none in battle is ready.
    for (auto [monsterRef, onBattle, monster] : f.Each<OnBattle, BattleMonster>())
        if (monster->BattlePlayerRef == playerRef && !AnyActionQueuedForMonster(f, monsterRef, actionRef)) return false;
    return true;
}

}  // namespace Ostrels::ActionsUtils

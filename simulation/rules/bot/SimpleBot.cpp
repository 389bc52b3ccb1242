/*
 * Plays a bot's turns by queueing inputs and handing them out with pauses. SimpleBot::Update
 * watches the phase of the battle and, once per waiting phase, queues either attacks with an end
 * of turn or a forced switch. For an attack it picks a usable skill, narrows the valid slots to
 * sensible ones and queues the inputs for that choice. TryGetInput later takes them from the front
 * of the same list in the frame, so their order is the order of play.
 */
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/bot/BotAsset.h"
#include "simulation/rules/turns/ActionsUtils.h"
#include "simulation/rules/turns/Inputs.h"

namespace Ostrels {

bool BotAsset::TryGetInput(SimFrame& f, Bot& bot, Input& input) {
    if (bot.InputDelay > 0) {
        // The tick that uses up the delay still returns false. With a delay of 1 and ticks of 0.5,
        // two calls wait and the third delivers the input.
        bot.InputDelay -= f.DeltaTime();
        return false;
    }
    // Drops what the last tick took below zero, so it does not shorten a later wait.
    bot.InputDelay = 0;
    const List<BotInput> inputs = f.Resolve(bot.Inputs);
    if (inputs.Empty()) return false;
    // Both values are copied out before RemoveAt moves the next entry to the front.
    input = inputs[0].Input;
    bot.InputDelay = inputs[0].InputDelay;
    inputs.RemoveAt(0);
    return true;
}

void BotAsset::AddInput(SimFrame& f, const Bot& bot, const Input& input, FP delay) {
    // The list lives in the frame and the bot holds just a reference to it, so a const bot is
    // enough to append.
    f.Resolve(bot.Inputs).Add({input, delay});
}

namespace {

// Kept in the bot between ticks, so that it does not queue the same answer again while the battle
// is still waiting.
enum Phases : uint32_t { Idle, AttacksSent, SwitchSent };

// Prefers attacks and takes a rest when no attack is usable. Here attacks means every category
// except Rest and Switch, so helpful skills are among them. Switch skills are never chosen.
bool TryGetSkill(SimFrame& f, const BattleMonster& monster, uint8_t& skillSlot, SkillAsset*& skill) {
    const ListPtr<uint8_t> attacks = f.AllocateList<uint8_t>();
    const ListPtr<uint8_t> rests = f.AllocateList<uint8_t>();
    BattleStepSourceData reason;
    for (int slot = 0; slot < f.Resolve(monster.Skills).Count(); ++slot) {
        if (!monster.CanUseSkill(f, slot, true, reason) || !monster.TryGetSkill(f, slot, skill) || !skill) continue;
        if (skill->Category() == SkillCategory::Rest)
            f.Resolve(rests).Add(static_cast<uint8_t>(slot));
        else if (skill->Category() != SkillCategory::Switch)
            f.Resolve(attacks).Add(static_cast<uint8_t>(slot));
    }
    const List<uint8_t> candidates = f.Resolve(f.Resolve(attacks).Empty() ? rests : attacks);
    const bool found = !candidates.Empty();
    // Draws a number only when there is a candidate, since an empty range has nothing to choose
    // from.
    skillSlot = found ? candidates[f.RNG().Next(0, candidates.Count())] : 0;
    // The loop left the last skill it looked at in here, so the chosen one is fetched again by its
    // slot.
    skill = nullptr;
    if (found) monster.TryGetSkill(f, skillSlot, skill);
    // The candidates refer to one of these two lists, so both are freed after the last read.
    f.Free(attacks);
    f.Free(rests);
    return found;
}

// Whether a bot would aim the skill at this place. A free one counts for the team that owns it.
bool IsSensibleTarget(SimFrame& f, const BattleMonster& user, SkillAsset& skill, SkillTarget type, uint8_t slotId) {
    const BattleSlot* slot = BattleSlotsUtils::FindSlot(f, slotId);
    const bool ownTeam = slot->TeamRef == user.BattleTeamRef;
    const bool self = slot->MonsterRef == user.EntityRef;
    switch (type) {
        case SkillTarget::Monster:
        case SkillTarget::MonsterOther:
        case SkillTarget::Team: {
            const bool offensive = skill.Category() == SkillCategory::Damage || !skill.HasPositiveTargetAbility(f);
            // An offensive skill fits the other team and a helpful one the own team. A damage
            // skill counts as offensive even when it also has a positive ability.
            return ownTeam != offensive;
        }
        case SkillTarget::MonsterTeamOther:
            return !ownTeam;
        case SkillTarget::MonsterTeamSelf:
            return ownTeam;
        case SkillTarget::MonsterAlly:
            return ownTeam && !self && slot->MonsterRef;  // nobody is helped in an empty place
        default:
            return true;
    }
}

// Leaves the slots to aim at. False when there is nothing sensible to do with the skill.
bool ChooseTargets(SimFrame& f, const BattleMonster& user, SkillAsset& skill, SkillTarget type, SlotIds& slots) {
    switch (type) {
        case SkillTarget::Monster:
        case SkillTarget::MonsterOther:
        case SkillTarget::MonsterTeamSelf:
        case SkillTarget::MonsterTeamOther:
        case SkillTarget::MonsterAlly:
        case SkillTarget::Team:
            break;
        // A skill for the user itself needs no choice, just exactly one slot. Types not named in
        // this switch keep their slots as they are, without a check for sense.
        case SkillTarget::MonsterSelf:
            return slots.Count() == 1;
        default:
            return true;
    }
    // Runs backwards so that a removal does not shift slots still to be tested.
    for (int i = slots.Count() - 1; i >= 0; --i)
        if (!IsSensibleTarget(f, user, skill, type, slots[i])) slots.RemoveAt(i);
    if (slots.Empty()) return false;
    // A team skill keeps all the sensible slots; the other types that get this far are cut down to
    // one at random.
    if (type == SkillTarget::Team) return true;
    const uint8_t chosen = slots[f.RNG().Next(0, slots.Count())];
    slots.Clear();
    slots.Add(chosen);
    return true;
}

}  // namespace

void SimpleBot::Update(SimFrame& f, EntityRef battlePlayerRef, Bot& bot) {
    const BattleState* state = f.GetSingleton<BattleState>();
    const BattlePlayer* player = f.Get<BattlePlayer>(battlePlayerRef);
    if (!state || !player) return;
    // One branch runs per tick. A bot that goes back to Idle here can therefore queue its next
    // answer on the following tick at the earliest.
    if (bot.Phase == AttacksSent && state->Phase != BattlePhase::Waiting)
        bot.Phase = Idle;
    else if (bot.Phase == SwitchSent && state->Phase != BattlePhase::WaitingForPlayerSwitch)
        bot.Phase = Idle;
    else if (bot.Phase == Idle && state->Phase == BattlePhase::WaitingForPlayerSwitch) {
        SendSwitch(f, battlePlayerRef, bot);
        bot.Phase = SwitchSent;
    } else if (bot.Phase == Idle && state->Phase == BattlePhase::Waiting) {
        SendAttacks(f, *player, bot);
        bot.Phase = AttacksSent;
    }
}

void SimpleBot::SendAttacks(SimFrame& f, const BattlePlayer& player, const Bot& bot) {
    const auto add = [&](auto&& fill) {
        // Between 1 and 2 seconds, drawn anew for each input.
        const FP delay = FP(1) + f.RNG().Next(FP(0), FP(1));
        Input input;
        fill(input);
        AddInput(f, bot, input, delay);
    };
    for (const EntityRef monsterRef : f.Resolve(player.Monsters)) {
        const BattleMonster* monster = f.Get<BattleMonster>(monsterRef);
        uint8_t skillSlot;
        SkillAsset* skill;
        // Creatures on the bench, and those with no usable skill, get no inputs.
        if (!f.Has<OnBattle>(monsterRef) || !monster->CanUseAnySkill(f, true) ||
            !TryGetSkill(f, *monster, skillSlot, skill))
            continue;
        SkillTarget type;
        // The call also sets type, which decides how ChooseTargets treats the slots.
        SlotIds targets = ActionsUtils::GetValidTargetSlots(f, monsterRef, skillSlot, type, true);
        if (!ChooseTargets(f, *monster, *skill, type, targets)) continue;
        // The three inputs follow the order of selection: creature, skill, targets. The choice is
        // made now but played out later; two acting creatures give six inputs with 6 to 12 seconds
        // of waits before the end of the turn.
        add([&](Input& input) { Inputs::SelectMonster(input, f, monsterRef); });
        add([&](Input& input) { Inputs::SelectSkill(input, f, monsterRef, skillSlot); });
        add([&](Input& input) { Inputs::SelectSkillTargets(input, f, monsterRef, skillSlot, targets); });
    }
    // Queued even when no creature can act, so the bot still ends its turn. It comes last because
    // the inputs are taken in order.
    Input end;
    Inputs::EndOfTurn(end);
    AddInput(f, bot, end, 0);
}

void SimpleBot::SendSwitch(SimFrame& f, EntityRef battlePlayerRef, const Bot& bot) {
    const MonsterRefs chosen = ActionsUtils::GetRandomMonstersForSwitchRequest(f, battlePlayerRef);
    const int freeSlots = ActionsUtils::GetValidSlotsForSwitch(f, battlePlayerRef, false).Count();
    // All chosen creatures must fit: two for one free slot log an error and queue nothing, while
    // one for two slots is sent. With no free slot nothing is queued either. Update marks the
    // switch as sent in all these cases, so there is one try per waiting phase.
    if (freeSlots > 0 && freeSlots < chosen.Count()) {
        Log::Error("There is more monsters than slots selected for switch");
    } else if (freeSlots > 0) {
        Input input;
        Inputs::ForceSwitch(input, f, chosen);
        AddInput(f, bot, input, 1);
    }
}

}  // namespace Ostrels

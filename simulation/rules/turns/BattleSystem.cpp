/*
 * Drives a battle as a state machine: an update does the work of the phase held in BattleState and
 * may name the next one. The opening leads through WaitStart and Cinematic to Stage; from there
 * Waiting, BeforeExecuting and Executing lead back to Stage. A free place that a player can fill
 * puts WaitingForPlayerSwitch and Switching in between. While a BattlePhaseBlocker exists the
 * phase stands still. IsFieldReady guards the way out of Stage, Executing and Switching and checks
 * there for the end of the match, while Waiting looks for a surrender itself.
 */
#include "simulation/rules/turns/BattleSystem.h"

#include "simulation/data/RulesData.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/steps/BattleStepAsset.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {

class EndOfMatch;
class StepStagePhase;
class StepSwitchIn;
class StepTurn;

namespace {

constexpr FP WAIT_START_EXECUTION = 1;    // seconds between the choice and the turn
constexpr FP WaitForPlayersSeconds = 10;  // after the first one arrived

void AddSwitchInStep(SimFrame& f, ListPtr<SwitchInMonster> monsters, bool startOfBattle) {
    BattleStepSwitchInState state;
    state.Targets = monsters;
    state.StartOfBattle = startOfBattle;
    BattleStepUtils::AddBattleStep<StepSwitchIn>(f, {}, state);
}

// The players of a team take its slots in turn, each with their next creature, whether it has fainted or not.
void SpawnInitialMonsters(SimFrame& f) {
    const ListPtr<SwitchInMonster> reference = f.AllocateList<SwitchInMonster>();
    const List<SwitchInMonster> entering = f.Resolve(reference);
    // The list meant for the step is also the record of who is placed already, so a creature
    // cannot take two slots. An empty ref means that the player has none left.
    const auto findNext = [&](const BattlePlayer& player) {
        for (const EntityRef monsterRef : f.Resolve(player.Monsters)) {
            bool isEntering = false;
            for (const SwitchInMonster& entry : entering) isEntering |= entry.IsMonsterRef(f, monsterRef);
            if (!isEntering) return monsterRef;
        }
        return EntityRef{};
    };
    for (auto [teamRef, team] : f.Each<BattleTeam>()) {
        const List<BattleSlot> slots = f.Resolve(team->Slots);
        int taken = 0, takenBefore = -1;
        // Goes round until a whole round places nobody. With three slots, a player with two
        // creatures and one with a single creature, taken runs 0, 2, 3, and the next round leaves
        // it at 3, which ends the loop. takenBefore starts at -1 to let the first round run.
        while (taken > takenBefore) {
            takenBefore = taken;
            for (auto [playerRef, player] : f.Each<BattlePlayer>()) {
                if (player->TeamRef != teamRef || taken == slots.Count()) continue;
                if (const EntityRef monsterRef = findNext(*player))
                    entering.Add(SwitchInMonster(f, monsterRef, slots[taken++].Id));
            }
        }
    }
    AddSwitchInStep(f, reference, true);
}

void WaitStart(SimFrame& f, BattleState& state) {
    int present = 0;
    for (auto [playerRef, player] : f.Each<BattlePlayer>()) {
        const Bot* bot = f.Get<Bot>(playerRef);
        present += player->SimPlayerRef || (bot && !bot->InitializedAsBot);
    }
    // A timeout of 0 means that no countdown is running. The update that brings it to 0 or below
    // passes the test further down at once, so the countdown is not started a second time.
    if (present >= 1 && present < f.PlayerCount() && state.WaitForPlayersTimeout == 0)
        state.WaitForPlayersTimeout = WaitForPlayersSeconds;
    if (state.WaitForPlayersTimeout > 0) state.WaitForPlayersTimeout -= f.DeltaTime();
    if (present != f.PlayerCount() && (present == 0 || state.WaitForPlayersTimeout > 0)) return;
    state.WaitForPlayersTimeout = 0;
    SpawnInitialMonsters(f);
    state.Phase = BattlePhase::Cinematic;
}

void TriggerFirstTurn(SimFrame& f) {
    const auto battle = BattleStepSourceData::Of<BattleStepSourceData::BATTLE>(f.GetSingletonEntity<BattleState>());
    AbilityUtils::OnTrigger(f, {}, battle, battle, {}, AbilityTrigger::OnFirstTurn, false);
}

// Closes a turn and begins the next one. The opening reaches Stage without this function, so Turn
// is not raised before the first choice.
void StartStagePhase(SimFrame& f, BattleState& state) {
    BattleStepUtils::AddBattleStep<StepStagePhase>(f, {}, BattleStepStagePhase{});
    state.Phase = BattlePhase::Stage;
    state.TurnIsOver = false;
    ++state.Turn;
}

void StartWaitingPhase(SimFrame& f, BattleState& state) {
    state.TurnIsOver = false;
    state.Phase = BattlePhase::Waiting;
    state.Duration = f.BattleConfiguration()->TurnDuration;
    for (auto [playerRef, cursor] : f.Each<MonsterSelectionInfo>()) cursor->Reset(f);
    for (auto [monsterRef, marker] : f.Each<CantAttackThisTurn>()) f.Remove<CantAttackThisTurn>(monsterRef);
    // Left set, last turn's confirmations would end the new wait as soon as the minimum time had
    // passed.
    for (auto [playerRef, player] : f.Each<BattlePlayer>()) player->EndOfTurnSelected = false;
}

// Goes by what players declared, not by what they queued: a creature without an action does not
// hold up the turn.
bool PlayersActionsReady(SimFrame& f) {
    for (auto [playerRef, player] : f.Each<BattlePlayer>())
        if (!player->EndOfTurnSelected) return false;
    return true;
}

// The other team wins; when every team surrenders it is a draw.
bool CheckSurrender(SimFrame& f, BattleState& state) {
    if (f.ComponentCount<SurrenderQueued>() == 0) return false;
    const SetPtr<EntityRef> reference = f.AllocateSet<EntityRef>();
    const Set<EntityRef> surrendered = f.Resolve(reference);
    // Collected by team: one player gives up for the whole team, and two teammates count once. A
    // surrender whose player does not exist counts for nobody.
    for (auto [entityRef, surrender] : f.Each<SurrenderQueued>())
        if (const BattlePlayer* player = f.Get<BattlePlayer>(surrender->BattlePlayerRef))
            surrendered.Add(player->TeamRef);

    // When all teams gave up, the loop below may still put a team's id in winner; the draw flag is
    // what tells.
    const bool everyone = surrendered.Count() == f.ComponentCount<BattleTeam>();
    bool over = everyone;
    int winner = 0;
    if (surrendered.Count() > 0)
        for (auto [teamRef, team] : f.Each<BattleTeam>())
            if (teamRef != surrendered.Elements()[0]) {
                over = true;
                winner = team->Id;
                break;
            }
    f.Free(reference);
    if (!over) return false;
    state.Phase = BattlePhase::End;
    BattleSystem::FinishGame(f, winner, everyone, true);
    return true;
}

// Shares a team's free slots out among its players, one after the other, as far as their benches go.
void RequestSwitches(SimFrame& f, EntityRef teamRef, int emptySlots) {
    const ListPtr<EntityRef> reference = f.AllocateList<EntityRef>();
    const List<EntityRef> candidates = f.Resolve(reference);  // each player once for every creature able to come in
    int count;
    for (auto [playerRef, player] : f.Each<BattlePlayer>())
        if (player->TeamRef == teamRef && player->HasValidMonsterInBench(f, count))
            for (int i = 0; i < count; ++i) candidates.Add(playerRef);

    const SetPtr<EntityRef> takenReference = f.AllocateSet<EntityRef>();
    const Set<EntityRef> taken = f.Resolve(takenReference);
    while (emptySlots > 0 && !candidates.Empty()) {
        // In one round a player gets one request at most. With candidates A, A, B and two free
        // slots, A gets one and is removed, the second A is passed over, and B gets the other. A
        // third slot would go to A in the next round.
        for (int i = 0; i < candidates.Count() && emptySlots > 0;) {
            if (!taken.Add(candidates[i])) {
                ++i;
                continue;
            }
            // Created only once there is somebody to ask. CheckPendingSwitch takes its existence
            // as the sign that the battle must wait, so a team with gaps but nobody on the bench
            // does not stop the game.
            PlayersSwitchRequests& requests = *f.GetOrAddSingleton<PlayersSwitchRequests>();
            requests.Duration = f.BattleConfiguration()->SelectSwitchDuration;
            ++f.Resolve(requests.Requests).GetOrAdd(candidates[i]);
            candidates.RemoveAt(i);
            --emptySlots;
        }
        // Without this the next round would pass over the candidates that are left, and the outer
        // loop would never end.
        taken.Clear();
    }
    f.Free(reference);
    f.Free(takenReference);
}

bool CheckPendingSwitch(SimFrame& f) {
    for (auto [teamRef, team] : f.Each<BattleTeam>()) {
        const int emptySlots = BattleSlotsUtils::GetNumberOfEmptySlots(f, teamRef);
        if (emptySlots > 0) RequestSwitches(f, teamRef, emptySlots);
    }
    return f.GetSingleton<PlayersSwitchRequests>() != nullptr;
}

// Whether the battle may go on: nobody lies on the field, the match is not over and no place waits for a creature.
bool IsFieldReady(SimFrame& f, BattleState& state) {
    // The order matters: while the faint check answers true, neither the end of the match nor the
    // gaps are looked at. A false without a new phase means that the same question comes again in
    // a later update.
    if (BattleStepAsset::CheckMonstersFaint(f, {}, {}, true) || BattleSystem::CheckEndOfMatch(f)) return false;
    if (!CheckPendingSwitch(f)) return true;
    state.Phase = BattlePhase::WaitingForPlayerSwitch;
    return false;
}

bool IsSwitchOf(SimFrame& f, const SwitchQueued& action, EntityRef playerRef) {
    const BattleMonster* monster = f.Get<BattleMonster>(action.MonsterRef);
    return monster && monster->BattlePlayerRef == playerRef;
}

// Below 0 when the player queued more than asked for, which takes places from the others of the team.
int CountMissingSwitches(SimFrame& f, EntityRef playerRef) {
    const PlayersSwitchRequests* requests = f.GetSingleton<PlayersSwitchRequests>();
    const uint8_t* requested = requests ? f.Resolve(requests->Requests).TryGet(playerRef) : nullptr;
    // Asked for two with one queued gives 1; asked for one with two queued gives -1; without a
    // request the queued switches alone take it below 0.
    int missing = requested ? *requested : 0;
    for (auto [entityRef, action] : f.Each<SwitchQueued>()) missing -= IsSwitchOf(f, *action, playerRef);
    return missing;
}

bool PlayersReadyForSwitch(SimFrame& f) {
    for (auto [playerRef, player] : f.Each<BattlePlayer>())
        if (CountMissingSwitches(f, playerRef) != 0) return false;
    return true;
}

// For players who let the time run out. A slot that somebody already chose stays theirs, unless they took too many.
void CalculateRandomSwitchForPlayers(SimFrame& f) {
    for (auto [playerRef, player] : f.Each<BattlePlayer>()) {
        const int missing = CountMissingSwitches(f, playerRef);
        if (missing == 0) continue;
        // Too many queued means that all of the player's switches go and new ones are drawn; with
        // too few, those queued stay and the gaps are filled.
        for (auto [entityRef, action] : f.Each<SwitchQueued>())
            if (missing < 0 && IsSwitchOf(f, *action, playerRef)) f.Destroy(entityRef);
        const MonsterRefs chosen = ActionsUtils::GetRandomMonstersForSwitchRequest(f, playerRef);
        const SlotIds free = ActionsUtils::GetValidSlotsForSwitch(f, playerRef, false);
        for (int i = 0; i < chosen.Count() && i < free.Count(); ++i)
            ActionsUtils::QueueSwitch(f, chosen[i], free[i], 255);
    }
}

void WaitForPlayerSwitch(SimFrame& f, BattleState& state) {
    PlayersSwitchRequests& requests = *f.GetSingleton<PlayersSwitchRequests>();
    const BattleConfigurationData& rules = *f.BattleConfiguration();
    // Duration counts down, so this is the minimum time: with 20 seconds to choose and a minimum
    // of 3, nothing goes on while more than 17 are left, even if everybody is ready.
    if (requests.Duration <= rules.SelectSwitchDuration - rules.SelectSwitchMinDuration && PlayersReadyForSwitch(f)) {
        // The requests have to go before Switching begins, or IsFieldReady would find them and
        // send the battle back to waiting. The reference taken above must not be used from here
        // on.
        f.Destroy(f.GetSingletonEntity<PlayersSwitchRequests>());
        state.Phase = BattlePhase::Switching;
        const ListPtr<SwitchInMonster> entering = f.AllocateList<SwitchInMonster>();
        for (auto [entityRef, action] : f.Each<SwitchQueued>()) {
            f.Resolve(entering).Add(SwitchInMonster(f, action->MonsterRef, action->TargetSlotId));
            f.Destroy(entityRef);
        }
        return AddSwitchInStep(f, entering, false);
    }
    // The random choices are picked up by the test above in the next update, for Duration stays at
    // 0 from then on.
    if (requests.Duration <= 0) CalculateRandomSwitchForPlayers(f);
    requests.Duration = std::max(FP(0), requests.Duration - f.DeltaTime());
}

void UpdateWaiting(SimFrame& f, BattleState& state) {
    if (CheckSurrender(f, state)) return;
    state.Duration -= f.DeltaTime();
    const BattleConfigurationData& rules = *f.BattleConfiguration();
    // Confirmations count only after the minimum time; once Duration is used up, the turn starts
    // without them.
    if (state.Duration > rules.TurnDuration - rules.TurnMinDuration) return;
    if (state.Duration > 0 && !PlayersActionsReady(f)) return;
    state.Duration = 0;
    state.Phase = BattlePhase::BeforeExecuting;
    BattleStepUtils::DelayStep(f, {}, WAIT_START_EXECUTION);
}

}  // namespace

void BattleSystem::Update(SimFrame& f) {
    BattleState& state = *f.GetOrAddSingleton<BattleState>();
    state.Time += f.DeltaTime();
    if (f.ComponentCount<BattlePhaseBlocker>() > 0) return;
    state.TriggersAreCut = false;
    switch (state.Phase) {
        case BattlePhase::None:
            state.Phase = BattlePhase::WaitStart;
            break;
        case BattlePhase::WaitStart:
            WaitStart(f, state);
            break;
        case BattlePhase::Cinematic:
            state.Phase = BattlePhase::Stage;
            TriggerFirstTurn(f);
            break;
        case BattlePhase::Stage:
            if (IsFieldReady(f, state)) StartWaitingPhase(f, state);
            break;
        case BattlePhase::Waiting:
            UpdateWaiting(f, state);
            break;
        case BattlePhase::BeforeExecuting:
            BattleStepUtils::AddBattleStep<StepTurn>(f);
            state.Phase = BattlePhase::Executing;
            // Tells Switching where to go on: gaps found after a turn lead to the next stage, gaps
            // found after a stage lead to the choice.
            state.TurnIsOver = true;
            break;
        case BattlePhase::Executing:
            if (IsFieldReady(f, state)) StartStagePhase(f, state);
            break;
        case BattlePhase::WaitingForPlayerSwitch:
            WaitForPlayerSwitch(f, state);
            break;
        case BattlePhase::Switching:
            // A newcomer may have fallen on its way in.
            if (IsFieldReady(f, state)) state.TurnIsOver ? StartStagePhase(f, state) : StartWaitingPhase(f, state);
            break;
        case BattlePhase::End:
            break;
    }
}

bool BattleSystem::CheckEndOfMatch(SimFrame& f) {
    BattleState& state = *f.GetSingleton<BattleState>();
    // A repeated call stops here, so the result is not announced and the closing step not added a
    // second time.
    if (state.Phase == BattlePhase::End) return true;
    if (!CheckSurrender(f, state)) {
        int alive = 0, winner = 0;
        // Only the first team found alive is kept, which is the winner if no second one follows.
        // With none alive, winner stays 0 and it is a draw.
        for (auto [teamRef, team] : f.Each<BattleTeam>())
            if (BattleTeam::HasAliveMonsters(f, teamRef) && ++alive == 1) winner = team->Id;
        if (alive >= 2) return false;
        state.Phase = BattlePhase::End;
        FinishGame(f, winner, alive == 0, false);
    }
    BattleStepUtils::StopAllSteps(f);
    BattleStepUtils::AddBattleStep<EndOfMatch>(f);
    return true;
}

void BattleSystem::FinishGame(SimFrame& f, int winnerTeam, bool draw, bool surrender) {
    if (!f.IsVerified()) return;  // all three are synced events
    f.Events.OnGameEnd(winnerTeam, draw, surrender);
    f.Events.OnRequestCalculateChecksum(f.Number(), f.CalculateChecksum(), std::string());
    f.Events.AnalyticsOnGameEnd(winnerTeam, draw, surrender);
}

void TimerSystem::Update(SimFrame& f) {
    for (auto [timerRef, timer] : f.Each<Timer>()) {
        timer->Duration -= f.DeltaTime();
        // A timer is gone in the update that uses it up, so IsTimerActive only has to find one and
        // need not read its duration.
        if (timer->Duration <= 0) f.Destroy(timerRef);
    }
}

bool TimerUtils::IsTimerActive(SimFrame& f, EntityRef owner) {
    for (auto [timerRef, timer] : f.Each<Timer>())
        if (timer->Owner == owner) return true;
    return false;
}

}  // namespace Ostrels

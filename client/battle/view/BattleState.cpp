/*
 * Copies the simulation's records into state objects that the client's views can read.
 * BattleState::Update drives it with each frame: it matches teams by id, each team updates its
 * players, and each player its creatures. What stays the same in a battle, such as names, levels
 * and elements, is read once when an object is built, while stats, statuses and queued actions are
 * read anew on every update. Players and teams share the same creature objects. BattleStateUtils
 * decides which player counts as the local one, and the IsLocalTeam flags rest on that.
 */
#include "client/battle/view/BattleState.h"

#include "client/GameCore.h"
#include "client/LocalizationKeys.h"
#include "client/battle/view/BattleViewController.h"
#include "client/match/session/BattleSimulation.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/effects/StatusUtils.h"
#include "simulation/rules/turns/ActionsUtils.h"

namespace Ostrels {

using SimKit::EntityRef;

namespace {

// A status whose definition cannot be found gets an empty reference, not an error.
StatusDataReference ReferenceOf(SimFrame& frame, const StatusInstance& status) {
    IStatusDefinition* definition = nullptr;
    return StatusUtils::TryGetStatusDefinition(frame, status.StatusAsset, definition) ? definition->GetReference()
                                                                                      : StatusDataReference();
}

std::string IdOf(const ElementAsset* element) {
    return element ? element->Id() : std::string();
}

const std::string& LocalClientId() {
    // Static, so that the reference returned without a battle stays valid after the call.
    static const std::string none;
    const BattleSimulation* battle = GameCore::BattleSimulation();
    return battle ? battle->LocalClientId() : none;
}

// Looks up the local player anew on each call, so the answer follows a change of the spectator's
// perspective.
bool IsOfLocalTeam(SimFrame& frame, const BattleMonster& monster) {
    return monster.BattleTeamRef == BattleStateUtils::GetLocalBattlePlayer(frame).TeamRef;
}

}  // namespace

// --- Statuses ---

BattleStatusState::BattleStatusState(SimFrame& frame, const StatusInstance& status)
    : BattleStatusState(ReferenceOf(frame, status), status.Category, status.TurnDuration, status.InitialTurnDuration,
                        status.Id) {}

BattleStatusState::BattleStatusState(StatusDataReference reference, StatusCategory category, int32_t turnDuration,
                                     int32_t initialTurnDuration, int32_t id)
    : Reference(std::move(reference)),
      Category(category),
      TurnDuration(turnDuration),
      InitialTurnDuration(initialTurnDuration),
      Id(id) {}

// Category and InitialTurnDuration keep the values from construction.
void BattleStatusState::Update(SimFrame& frame, const StatusInstance& status) {
    Reference = ReferenceOf(frame, status);
    TurnDuration = status.TurnDuration;
    Id = status.Id;
}

std::string BattleStatusState::GetName() const {
    return LocalizationKeys::GetStatusTranslation(Reference.Id);
}

// --- Creatures ---

BattleMonsterState::BattleMonsterState(SimFrame& frame, SimKit::EntityRef entity) : EntityRef(entity) {
    const BattleMonster* monster = frame.Get<BattleMonster>(entity);
    // Without a record only the entity is set, and the other fields keep their defaults.
    if (!monster) return;
    const auto& setup = frame.Config().BattleSetup;
    const BattlePlayer* player = frame.Get<BattlePlayer>(monster->BattlePlayerRef);
    const BattleSetup::SimUser* user = setup && player ? setup->FindUserByIndex(player->Id) : nullptr;
    // The creature's index is its place in the user's list in the setup. The bounds check leaves
    // the nickname unset where the setup has no such entry.
    if (user && monster->Index < user->Monsters.size()) Nickname = user->Monsters[monster->Index].Nickname;
    Key = monster->Key.ToString();
    Skin = monster->Skin.ToString();
    Level = monster->Level;
    LevelString = std::to_string(Level);
    Name = LocalizationKeys::GetTranslation("Monsters/" + Key, true);
    Index = monster->Index;
    PrimaryElement = IdOf(monster->GetPrimaryElement(frame));
    SecondaryElement = IdOf(monster->GetSecondaryElement(frame));
    ReadStats(frame, *monster);
}

// Shared by the constructor and Update, so a new state has its stats before its first update;
// statuses, slot and queued actions come only with Update. HP is the maximum here and CurrentHP
// what is left.
void BattleMonsterState::ReadStats(SimFrame& frame, const BattleMonster& monster) {
    BenchIndex = monster.BenchIndex;
    HP = monster.GetMaxHP(frame);
    CurrentHP = monster.GetHP(frame);
    SP = monster.GetMaxSP(frame);
    CurrentSP = monster.GetSP(frame);
    LockedSP = monster.GetSpLimit(frame);
    Attack = monster.GetAttack(frame);
    Defense = monster.GetDefense(frame);
    Speed = monster.GetSpeed(frame);
}

void BattleMonsterState::Update(SimFrame& frame) {
    const BattleMonster* monster = frame.Get<BattleMonster>(EntityRef);
    // If the record is gone, the last values stay as they were.
    if (!monster) return;
    ReadStats(frame, *monster);
    const ConditionStatus* condition = frame.Get<ConditionStatus>(EntityRef);
    // Replaced by a default when there is no condition, so a cured one does not linger.
    Condition = condition ? BattleStatusState(frame, condition->Status) : BattleStatusState();
    // Rebuilt from nothing on each update; entries without an asset are passed over.
    Volatiles.clear();
    if (const VolatileStatuses* volatiles = frame.Get<VolatileStatuses>(EntityRef)) {
        for (const StatusInstance& status : frame.Resolve(volatiles->Statuses))
            if (status.StatusAsset) Volatiles.emplace_back(frame, status);
    }

    const OnBattle* onBattle = frame.Get<OnBattle>(EntityRef);
    IsOnBattle = onBattle != nullptr;
    // Off the field the slot id reads 0 and BattleSlotIndex keeps its last value, so only
    // IsOnBattle tells whether the creature stands there.
    BattleSlotId = onBattle ? onBattle->SlotId : 0;
    BattleSlot* slot = nullptr;
    if (onBattle && BattleSlotsUtils::TryGetSlot(frame, BattleSlotId, slot)) BattleSlotIndex = slot->Index;
    Alive = !monster->Faint();

    // Reset first, so that a switch taken back disappears. The first queued switch that names this
    // creature counts.
    SwitchQueued = {};
    IsSwitchQueued = false;
    // The type needs its namespace because the member SwitchQueued hides it here.
    for (auto [entity, queued] : frame.Each<Ostrels::SwitchQueued>()) {
        if (queued->MonsterRef != EntityRef) continue;
        SwitchQueued = *queued;
        IsSwitchQueued = true;
        break;
    }
    SimKit::EntityRef action;
    HasQueuedAction = ActionsUtils::AnyActionQueuedForMonster(frame, EntityRef, action);

    const Boost* boost = frame.Get<Boost>(EntityRef);
    // With the component gone the map is emptied; otherwise the three stats are overwritten in
    // place.
    if (!boost) Boosts.clear();
    for (const StatType stat : {StatType::Attack, StatType::Defense, StatType::Speed})
        if (boost) Boosts[stat] = static_cast<int16_t>(boost->GetTotalBoost(frame, stat));
    IsLocalTeam = IsOfLocalTeam(frame, *monster);
}

// --- Players ---

BattlePlayerState::BattlePlayerState(SimFrame& frame, SimKit::EntityRef entity) : EntityRef(entity) {
    const BattlePlayer* player = frame.Get<BattlePlayer>(entity);
    if (!player) return;
    Index = player->Id;
    // Means that the player is on the local player's team, not that it is the local player.
    IsLocalTeam = player->TeamRef == BattleStateUtils::GetLocalBattlePlayer(frame).TeamRef;
    const auto& setup = frame.Config().BattleSetup;
    if (const BattleSetup::SimUser* user = setup ? setup->FindUserByIndex(Index) : nullptr) {
        Nickname = user->Nickname;
        Id = user->Id;
        Avatar = user->Avatar;
        TamerId = user->Tamer.Id;
        MMR = user->MMR;
        IsBot = user->IsBot;
    }
    // The list of creatures is fixed here; Update refreshes these objects but neither adds nor
    // removes one.
    for (const SimKit::EntityRef monster : frame.Resolve(player->Monsters))
        Monsters.push_back(std::make_shared<BattleMonsterState>(frame, monster));
}

void BattlePlayerState::Update(SimFrame& frame) {
    // Creatures are updated even if the player's own record is missing.
    for (const BattleMonsterStatePtr& monster : Monsters) monster->Update(frame);
    const BattlePlayer* player = frame.Get<BattlePlayer>(EntityRef);
    if (!player) return;
    EndOfTurnSelected = player->EndOfTurnSelected;
    InputType = player->LastSendInput;
    AllActionsReady = ActionsUtils::PlayerActionsReady(frame, EntityRef);
}

// The pointer handed out belongs to Monsters and is valid only while that list keeps the object.
bool BattlePlayerState::TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const {
    const auto found =
        std::ranges::find_if(Monsters, [entity](const auto& state) { return state->EntityRef == entity; });
    monster = found == Monsters.end() ? nullptr : found->get();
    return monster != nullptr;
}

// --- Teams ---

void BattleTeamState::Initialize(SimFrame& frame, SimKit::EntityRef entity) {
    const BattleTeam* team = frame.Get<BattleTeam>(entity);
    // EntityRef is still the old one on this return, so the next update tries again.
    if (!team) return;
    EntityRef = entity;
    Index = team->Id;
    IsLocalTeam = BattleStateUtils::IsOnLocalTeam(frame, entity);
    BattleSlots.clear();
    Players.clear();
    Monsters.clear();
    // Slots start without a creature; Update fills them in.
    for (const BattleSlot& slot : frame.Resolve(team->Slots)) BattleSlots.push_back({nullptr, slot.Index, slot.Id});
    for (auto [playerRef, player] : frame.Each<BattlePlayer>())
        if (player->TeamRef == entity) Players.push_back(std::make_shared<BattlePlayerState>(frame, playerRef));
    // These are the players' own objects, not copies, so updating the players refreshes this list
    // as well.
    for (const BattlePlayerStatePtr& player : Players)
        Monsters.insert(Monsters.end(), player->Monsters.begin(), player->Monsters.end());
}

void BattleTeamState::Update(SimFrame& frame, SimKit::EntityRef entity) {
    // A different entity for the same team rebuilds players and creatures, so pointers taken from
    // the old lists must not be kept across updates.
    if (EntityRef != entity) Initialize(frame, entity);
    const BattleTeam* team = frame.Get<BattleTeam>(entity);
    if (!team) return;
    const auto slots = frame.Resolve(team->Slots);
    for (BattleSlotState& slot : BattleSlots) {
        // The stored index is the position in the simulation's slot list; an index past its end
        // counts as nobody standing there.
        const SimKit::EntityRef standing =
            slot.Index < slots.Count() ? slots[slot.Index].MonsterRef : SimKit::EntityRef();
        const auto monster =
            std::ranges::find_if(Monsters, [standing](const auto& state) { return state->EntityRef == standing; });
        // The creature is replaced only when another known one stands there; an emptied slot keeps
        // the last one.
        if (standing && monster != Monsters.end()) slot.Monster = *monster;
    }
    for (const BattlePlayerStatePtr& player : Players) player->Update(frame);
    // Sorted after the players' update, which is where BenchIndex is refreshed; before it the
    // order would be one update behind. Equal indices keep the order of Monsters.
    MonsterOrderedByBenchIndex = Monsters;
    std::ranges::stable_sort(MonsterOrderedByBenchIndex, {}, [](const auto& monster) { return monster->BenchIndex; });
}

bool BattleTeamState::TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const {
    // Covers a team without players; otherwise each failed search sets the pointer to null itself.
    monster = nullptr;
    return std::ranges::any_of(Players, [&](const auto& player) { return player->TryGetMonster(entity, monster); });
}

// --- The battle ---

namespace Client {

void BattleState::Update(SimFrame& frame) {
    // Done once while Initialized is false, so the teams must already be in the frame by then.
    // Only the id is set, as the loop below matches by it and lets each team fill in the rest.
    if (!Initialized) {
        Teams.clear();
        for (auto [entity, team] : frame.Each<BattleTeam>()) {
            Teams.push_back(std::make_shared<BattleTeamState>());
            Teams.back()->Index = team->Id;
        }
        Initialized = true;
    }
    for (const BattleTeamStatePtr& state : Teams)
        for (auto [entity, team] : frame.Each<BattleTeam>())
            if (team->Id == state->Index) state->Update(frame, entity);
    // Without the singleton the previous value stays. The namespace is written out because
    // BattleState alone would mean this class.
    if (const auto* state = frame.GetSingleton<Ostrels::BattleState>()) CurrentState = *state;
    if (const auto* requests = frame.GetSingleton<Ostrels::PlayersSwitchRequests>()) PlayersSwitchRequests = *requests;
}

// Falls back to the default team if none is local, as before the first update, so callers get an
// object in either case.
BattleTeamState& BattleState::GetLocalTeamState() const {
    const auto team = std::ranges::find_if(Teams, [](const auto& state) { return state->IsLocalTeam; });
    return team == Teams.end() ? *_defaultTeam : **team;
}

BattlePlayerState& BattleState::GetLocalPlayerState() const {
    const auto& players = GetLocalTeamState().Players;
    const auto player = std::ranges::find_if(players, [](const auto& state) { return state->IsLocalTeam; });
    return player == players.end() ? *_defaultPlayer : **player;
}

bool BattleState::TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const {
    monster = nullptr;
    return std::ranges::any_of(Teams, [&](const auto& team) { return team->TryGetMonster(entity, monster); });
}

// The output is set to each candidate before the search, so it names the owner on success and is
// cleared once all have failed.
bool BattleState::TryGetPlayerOfMonster(SimKit::EntityRef monster, BattlePlayerState*& player) const {
    BattleMonsterState* found = nullptr;
    for (const BattleTeamStatePtr& team : Teams) {
        for (const BattlePlayerStatePtr& state : team->Players) {
            player = state.get();
            if (state->TryGetMonster(monster, found)) return true;
        }
    }
    player = nullptr;
    return false;
}

}  // namespace Client

// --- Who is "we" ---

namespace BattleStateUtils {

// A client named in the setup gets the player with its index. If that finds nobody, a spectator
// gets the player at the chosen perspective and others the first one.
SimKit::EntityRef GetLocalBattlePlayerEntityRef(SimFrame& frame) {
    int32_t index = -1;
    const auto& setup = frame.Config().BattleSetup;
    if (setup && setup->FindUser(LocalClientId(), &index)) {
        for (auto [entity, player] : frame.Each<BattlePlayer>())
            if (player->Id == index) return entity;
    }
    const BattleViewController* view = GameCore::BattleViewController();
    int32_t place = view && view->IsSpectating() ? view->SpectatorPerspective() : 0;
    // Counts down to the wanted place: with perspective 1 the first player is passed over at 1 and
    // the second is returned at 0. A perspective past the last player ends in the error below.
    for (auto [entity, player] : frame.Each<BattlePlayer>())
        if (place-- == 0) return entity;
    Logger::LogError("No players found");
    return {};
}

// Returns a copy, so changes to it do not reach the simulation; without a player it is a default
// record.
BattlePlayer GetLocalBattlePlayer(SimFrame& frame) {
    const BattlePlayer* player = frame.Get<BattlePlayer>(GetLocalBattlePlayerEntityRef(frame));
    return player ? *player : BattlePlayer();
}

bool IsOnLocalTeam(SimFrame& frame, SimKit::EntityRef team) {
    return GetLocalBattlePlayer(frame).TeamRef == team;
}

bool IsMonsterOnLocalTeam(SimFrame& frame, SimKit::EntityRef monster) {
    const BattleMonster* record = frame.Get<BattleMonster>(monster);
    // An entity without a creature record is never on the local team.
    return record && IsOfLocalTeam(frame, *record);
}

const BattleSetup::SimTeam* GetLocalSimTeam(const SimFrame& frame) {
    const auto& setup = frame.Config().BattleSetup;
    if (!setup || setup->Teams.empty()) return nullptr;
    const BattleSetup::SimTeam* own = setup->FindUserTeam(LocalClientId());
    // A client that belongs to no team sees the first one as its own.
    return own ? own : &setup->Teams.front();
}

const BattleSetup::SimTeam* GetOpponentSimTeam(const SimFrame& frame) {
    const BattleSetup::SimTeam* own = GetLocalSimTeam(frame);
    if (!own) return nullptr;
    // Compared by address, so GetLocalSimTeam has to return a pointer into this same list and not
    // to a copy. With more than two teams the first other one is taken.
    for (const BattleSetup::SimTeam& team : frame.Config().BattleSetup->Teams)
        if (&team != own) return &team;
    return nullptr;
}

}  // namespace BattleStateUtils

}  // namespace Ostrels

#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "simulation/data/ContentData.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/schema/BattleFlow.h"

namespace Ostrels {

struct BattleStatusState {
    StatusDataReference Reference;  // empty texts for an unknown status
    StatusCategory Category = StatusCategory::None;
    int32_t TurnDuration = 0;  // left
    int32_t InitialTurnDuration = 0;
    int32_t Id = 0;

    BattleStatusState() = default;
    BattleStatusState(SimFrame& frame, const StatusInstance& status);
    BattleStatusState(StatusDataReference reference, StatusCategory category, int32_t turnDuration,
                      int32_t initialTurnDuration, int32_t id);

    /// Category and initial duration stay.
    void Update(SimFrame& frame, const StatusInstance& status);
    std::string GetName() const;
};

struct BattleMonsterState {
    BattleMonsterState(SimFrame& frame, SimKit::EntityRef entity);
    void Update(SimFrame& frame);
    /// The nickname, if it has one.
    std::string GetName() const { return Nickname.empty() ? Name : Nickname; }

    // These never change.
    std::string Nickname;
    int32_t Level = 0;
    std::string LevelString;
    std::string Name;
    std::string Key;
    int32_t Index = 0;  // in its player's set-up list
    SimKit::EntityRef EntityRef;
    std::string PrimaryElement, SecondaryElement;  // ids; empty for none
    std::string Skin;

    int32_t BenchIndex = 0;
    int32_t HP = 0;  // at most
    int32_t CurrentHP = 0;
    int32_t SP = 0;  // at most
    int32_t CurrentSP = 0;
    int32_t LockedSP = 0;  // what this turn allows
    int32_t Attack = 0, Defense = 0, Speed = 0;
    BattleStatusState Condition;
    std::vector<BattleStatusState> Volatiles;
    std::map<StatType, int16_t> Boosts;  // of attack, defense and speed
    bool IsOnBattle = false;
    uint8_t BattleSlotId = 0;     // means nothing off the field
    uint8_t BattleSlotIndex = 0;  // within its team; stays when it leaves the field
    bool Alive = false;
    Ostrels::SwitchQueued SwitchQueued;  // that brings it in
    bool IsSwitchQueued = false;
    bool HasQueuedAction = false;  // also when it can do nothing
    bool IsLocalTeam = false;

private:
    void ReadStats(SimFrame& frame, const BattleMonster& monster);
};
using BattleMonsterStatePtr = std::shared_ptr<BattleMonsterState>;

struct BattlePlayerState {
    BattlePlayerState() = default;
    BattlePlayerState(SimFrame& frame, SimKit::EntityRef entity);
    void Update(SimFrame& frame);
    bool TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const;

    std::string Nickname;
    std::string Id;
    std::string Avatar;
    int32_t Index = 0;  // among all players of the match
    int32_t MMR = 0;
    std::vector<BattleMonsterStatePtr> Monsters;
    bool IsLocalTeam = false;
    bool IsBot = false;
    bool EndOfTurnSelected = false;
    bool AllActionsReady = false;
    Ostrels::InputType InputType = Ostrels::InputType::None;  // the last one
    std::string TamerId;
    SimKit::EntityRef EntityRef;
};
using BattlePlayerStatePtr = std::shared_ptr<BattlePlayerState>;

struct BattleSlotState {
    BattleMonsterStatePtr Monster;  // the last one stays when the slot becomes empty: ask its IsOnBattle
    int32_t Index = 0;              // within the team
    uint8_t Id = 0;                 // of the whole battle
};

struct BattleTeamState {
    void Update(SimFrame& frame, SimKit::EntityRef entity);
    bool TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const;

    int32_t Index = 0;
    std::vector<BattlePlayerStatePtr> Players;
    std::vector<BattleSlotState> BattleSlots;
    bool IsLocalTeam = false;
    SimKit::EntityRef EntityRef;
    std::vector<BattleMonsterStatePtr> Monsters;
    std::vector<BattleMonsterStatePtr> MonsterOrderedByBenchIndex;

private:
    void Initialize(SimFrame& frame, SimKit::EntityRef entity);
};
using BattleTeamStatePtr = std::shared_ptr<BattleTeamState>;

namespace Client {

/// The battle in the terms of the screen, refreshed before anything of the view is. Its objects stay the same from
/// frame to frame.
class BattleState {
public:
    std::vector<BattleTeamStatePtr> Teams;
    Ostrels::BattleState CurrentState;
    Ostrels::PlayersSwitchRequests PlayersSwitchRequests;  // its dictionary belongs to the frame: resolve it there
    bool Initialized = false;

    void Update(SimFrame& frame);

    // Blank ones while there is none.
    BattleTeamState& GetLocalTeamState() const;
    /// The first of the local team, who may be the partner.
    BattlePlayerState& GetLocalPlayerState() const;

    bool TryGetMonster(SimKit::EntityRef entity, BattleMonsterState*& monster) const;
    bool TryGetPlayerOfMonster(SimKit::EntityRef monster, BattlePlayerState*& player) const;

private:
    const std::unique_ptr<BattlePlayerState> _defaultPlayer = std::make_unique<BattlePlayerState>();
    const std::unique_ptr<BattleTeamState> _defaultTeam = std::make_unique<BattleTeamState>();
};

}  // namespace Client

/// Who is "we" on this screen. A spectator follows one of the players.
namespace BattleStateUtils {

SimKit::EntityRef GetLocalBattlePlayerEntityRef(SimFrame& frame);
/// A blank record when there is none.
BattlePlayer GetLocalBattlePlayer(SimFrame& frame);
bool IsOnLocalTeam(SimFrame& frame, SimKit::EntityRef team);
bool IsMonsterOnLocalTeam(SimFrame& frame, SimKit::EntityRef monster);
// Null only for a set-up without such a team.
const BattleSetup::SimTeam* GetLocalSimTeam(const SimFrame& frame);
const BattleSetup::SimTeam* GetOpponentSimTeam(const SimFrame& frame);

}  // namespace BattleStateUtils

}  // namespace Ostrels

// The states of the battle room around the search for a match.
#pragma once
#include <string>
#include <vector>

#include "client/match/room/BattleRoomPhase.h"
#include "framework/ui/loading/LoadingScreenProgress.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

class IdleState : public BattleRoomPhase {
public:
    using BattleRoomPhase::BattleRoomPhase;
    bool NeedsRoom() const override { return false; }
    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnDisconnected(DisconnectCause, const std::string&, bool) override {}
};

enum class SelectTeamStep { Idle = 0, SelectingTeam = 1 };

/// The player picks a team for the chosen queue.
class SelectTeamState : public SteppedPhase<SelectTeamStep> {
public:
    using State = SelectTeamStep;
    explicit SelectTeamState(BattleRoom& room) : SteppedPhase(room, {"Idle", "SelectingTeam"}) {}

    void SelectTeam(const std::string& teamId);

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState&) override { ResetState(); }
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;
};

enum class PrivateMatchmakingStep { Idle = 0, SelectingCode = 1 };

/// The player picks the code under which friends meet.
class PrivateMatchmakingState : public SteppedPhase<PrivateMatchmakingStep> {
public:
    using State = PrivateMatchmakingStep;
    explicit PrivateMatchmakingState(BattleRoom& room) : SteppedPhase(room, {"Idle", "SelectingCode"}) {}

    void SelectCode(const std::string& code);
    /// Back to the choice of a team.
    void Exit();

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState&) override { ResetState(); }
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;

private:
    std::string _teamId;
};

enum class SelectMonstersStep { Idle = 0, SelectMonsterTeam = 1, WaitingJoinRoom = 2 };

/// The player picks the creatures for a match that is known already, and their order; then the room of the match is
/// joined. Queues lead straight into the match, so this is for those who enter the state themselves.
class SelectMonstersState : public SteppedPhase<SelectMonstersStep> {
public:
    using State = SelectMonstersStep;
    explicit SelectMonstersState(BattleRoom& room)
        : SteppedPhase(room, {"Idle", "SelectMonsterTeam", "WaitingJoinRoom"}) {}

    /// Places in the player's team, in the order of the picks.
    bool CanSendConfirmTeam(const std::vector<int32_t>& teamOrder) const;
    /// False, and the reason in the log, when it can't be sent.
    bool SendConfirm(const std::vector<int32_t>& teamOrder);

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState&) override { ResetState(); }
    void OnUpdate() override;
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;

private:
    void Send();

    std::vector<int32_t> _teamOrder;
    bool _sendConfirm = false;
    bool _isJoining = false;
};

enum class BattleRoomStep { Idle = 0, Battle = 1 };

/// In the room, with the battle running. A lost connection pauses the battle, and coming back into the room starts it
/// again where the match is by then.
class BattleRoomState : public SteppedPhase<BattleRoomStep> {
public:
    using State = BattleRoomStep;
    explicit BattleRoomState(BattleRoom& room) : SteppedPhase(room, {"Idle", "Battle"}) {}

    bool RequireOnline() const override { return true; }
    bool RequireInRoom() const override { return true; }
    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState& next) override;
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;

private:
    void OnChecksumError();
    /// Leaves the room for a reason that decides whether to come back.
    void Leave(const std::string& message);

    int _checksumErrors = 0;  // of this match
    std::vector<Engine::Subscription> _listeners;
};

/// The battle is over and its end is shown, whatever the connection does.
class BattleEndState : public SteppedPhase<BattleRoomStep> {
public:
    explicit BattleEndState(BattleRoom& room) : SteppedPhase(room, {"Idle", "Battle"}) {}

    bool NeedsRoom() const override { return false; }
    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState&) override { _exitListener.Disconnect(); }
    void OnDisconnected(DisconnectCause, const std::string&, bool) override {}

private:
    Engine::Subscription _exitListener;
};

/// A match whose room is known already.
struct MatchToJoin {
    std::shared_ptr<const BattleSetup> Setup;
    std::string LocalUserId;
    bool Rejoin = false;  // as a player who was in the room; else as a new one
};

enum class JoinMatchStep { Idle = 0, ConnectToRealtimeRegion = 1, WaitingJoinRoom = 2 };

/// Goes straight into the room of a MatchToJoin.
class JoinMatchState : public SteppedPhase<JoinMatchStep> {
public:
    using State = JoinMatchStep;

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState&) override { ResetState(); }
    void OnUpdate() override;

protected:
    explicit JoinMatchState(BattleRoom& room)
        : SteppedPhase(room, {"Idle", "ConnectToRealtimeRegion", "WaitingJoinRoom"}) {}

private:
    bool _rejoin = false;
};

/// Back into a match that was running when the game started, behind the loading screen.
class InitializationRejoinState : public JoinMatchState, public ILoadingScreenProgress {
public:
    explicit InitializationRejoinState(BattleRoom& room) : JoinMatchState(room) {}

    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnExitState(RoomState& next) override;
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;

    int32_t GetLoadingWeight() override { return 25; }
    int32_t GetLoadingProgress() override { return 0; }
};

}  // namespace Ostrels

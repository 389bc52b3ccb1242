// States for trying things out by hand.
#pragma once
#include "client/match/room/RoomPhases.h"

namespace Ostrels {

/// Plays a given match as a given user, without the backend's queue.
class TestMatchmaking : public JoinMatchState {
public:
    explicit TestMatchmaking(BattleRoom& room) : JoinMatchState(room) {}
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;
};

/// Shows a practice battle of two bots.
class TestSpectatorState : public BattleRoomPhase {
public:
    using BattleRoomPhase::BattleRoomPhase;
    void OnEnterState(RoomState* previous, const std::any& data) override;
    void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) override;
};

}  // namespace Ostrels

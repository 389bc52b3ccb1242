#pragma once
#include <string>
#include <vector>

#include "client/match/room/BaseRoom.h"
#include "framework/services/Logger.h"

namespace Ostrels {

class BattleRoom;

/// What the states of the battle room share.
class BattleRoomPhase : public RoomState {
public:
    explicit BattleRoomPhase(BattleRoom& room) : _battleRoom(room) {}

protected:
    /// What has come of it, and the reason where it has a text. Others are for the log alone.
    static StateInfo Disconnected(std::string message, const char* result = "Disconnected from the server");

    /// To the room service, for the match that the room holds.
    void Connect(const std::string& userId);
    /// True once connected. After too long a wait the state is told of a fatal disconnect.
    bool WaitUntilConnected();
    /// Ends the connection, or what was to become one, as after a fatal disconnect.
    void GiveUp(const std::string& reason);

    BattleRoom& _battleRoom;

private:
    float _connectionTimeLeft = 0;  // seconds
};

/// A state that goes through steps of its own. The first value of TStep is 0 and means that it does nothing.
template <class TStep>
class SteppedPhase : public BattleRoomPhase {
public:
    /// Not raised when the room has left the state.
    Engine::Event<TStep, const StateInfo&> OnChangeState;

    TStep CurrentState() const { return _currentState; }

protected:
    SteppedPhase(BattleRoom& room, std::vector<const char*> stepNames)
        : BattleRoomPhase(room), _names(std::move(stepNames)) {}

    void ChangeState(TStep state, const StateInfo& info = {}) {
        if (state == _currentState) return;
        _currentState = state;
        Logger::Log(std::string("Change state: ") + _names[static_cast<size_t>(state)]);
        OnChangeState.Raise(state, info);
    }
    void ResetState() { _currentState = TStep(); }

private:
    std::vector<const char*> _names;
    TStep _currentState = TStep();
};

}  // namespace Ostrels

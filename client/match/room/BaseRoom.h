#pragma once
#include <any>
#include <map>
#include <memory>
#include <string>
#include <typeindex>

#include "client/match/realtime/RealtimeClient.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

class RealtimeModule;

/// Goes along with every change of a state.
struct StateInfo {
    std::string ErrorMessage;  // to show the player; empty for none
};

/// One phase of a room. The room owns one object for each and calls the current one only; what it keeps in its fields
/// stays across visits. A state may change the room within any of these calls.
class RoomState : public IRealtimeCallbacks {
public:
    virtual void Dispose() {}
    /// Every frame, while the connection is as it requires.
    virtual void OnUpdate() {}
    virtual bool RequireOnline() const { return false; }
    virtual bool RequireInRoom() const { return false; }
    /// Whether a connection that was lost is worth coming back for.
    virtual bool NeedsRoom() const { return true; }

    virtual void OnEnterState(RoomState* /*previous*/, const std::any& /*data*/) {}
    virtual void OnExitState(RoomState& /*next*/) {}

    virtual void OnJoinRoom(bool /*created*/) {}
    virtual void OnJoinRoomFailed(int16_t /*code*/, const std::string& /*message*/, bool /*created*/) {}
    /// Unless the error is fatal, the room is already on its way back.
    virtual void OnDisconnected(DisconnectCause cause, const std::string& message, bool fatalError) = 0;
    using IRealtimeCallbacks::OnDisconnected;
};

/// Runs one room of the realtime service through its states, and comes back into it when the connection was lost.
class BaseRoom : public IModule, public IRealtimeCallbacks {
public:
    Engine::Event<RoomState&, const StateInfo&> OnChangeState;

    RealtimeModule* Client() const;
    bool IsConnected() const;
    RoomState* CurrentState() const { return _currentState; }
    template <class T>
    bool IsIn() const {
        return _currentState && _currentState == _states.at(typeid(T)).State.get();
    }
    template <class T>
    T& GetRoomState() const {
        return static_cast<T&>(*_states.at(typeid(T)).State);
    }

    /// Does nothing in that state already, unless it is forced, which leaves and enters it.
    template <class T>
    void ChangeState(const std::any& data, bool force, const StateInfo& stateInfo) {
        ChangeState(_states.at(typeid(T)), data, force, stateInfo);
    }
    template <class T>
    void ChangeState(bool force, const StateInfo& stateInfo) {
        ChangeState<T>(std::any(), force, stateInfo);
    }
    template <class T>
    void ChangeState(const StateInfo& stateInfo = {}) {
        ChangeState<T>(std::any(), false, stateInfo);
    }

    /// The room to join; empty for none.
    std::string RoomName;
    /// Back into the room, as the player who is still in it.
    void Rejoin();

    void OnCreate() override;
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    bool CanUpdateWhileCoreInitialize() override { return true; }

    void OnFriendListUpdate(const std::vector<std::string>& friends) override;
    void OnJoinedRoom() override;
    void OnCreateRoomFailed(int16_t code, const std::string& message) override;
    void OnJoinRoomFailed(int16_t code, const std::string& message) override;
    void OnJoinRandomFailed(int16_t code, const std::string& message) override;
    void OnLeftRoom() override;
    void OnPlayerEnteredRoom(const RealtimePlayer& player) override;
    void OnPlayerLeftRoom(const RealtimePlayer& player) override;
    void OnRoomPropertiesUpdate(const RoomProperties& changed) override;
    void OnPlayerPropertiesUpdate(const RealtimePlayer& player, const RoomProperties& changed) override;
    void OnMasterClientSwitched(const RealtimePlayer& player) override;
    void OnConnected() override;
    void OnConnectedToMaster() override;
    void OnRegionListReceived(const std::vector<std::string>& regions) override;
    void OnCustomAuthenticationResponse(const RoomProperties& data) override;
    void OnCustomAuthenticationFailed(const std::string& debugMessage) override;
    void OnEvent(const RealtimeEvent& event) override;

protected:
    /// For the constructor: a state is made with the room.
    template <class T, class Room>
    void AddState(Room& room, const char* name) {
        _states.emplace(typeid(T), Entry{name, std::make_unique<T>(room)});
    }

    /// Whether joining concerns the room now.
    virtual bool IsActive() const = 0;
    /// Joins or makes the room; false when that can't be asked for.
    virtual bool JoinRoom() = 0;
    virtual void JoinRoomSuccess(bool created) = 0;

private:
    enum class LocalState { UpdateStates = 0, JoinRoom = 1, WaitingJoinRoom = 2, Rejoin = 3, WaitingRejoin = 4 };
    struct Entry {
        const char* Name;
        std::unique_ptr<RoomState> State;
    };

    void ChangeState(const Entry& next, const std::any& data, bool force, const StateInfo& stateInfo);
    void OnConnectionLost(DisconnectCause cause, const std::string& message);
    void InternalJoinRoomFail(int16_t code, const std::string& message);
    template <class... Parameters, class... Arguments>
    void Tell(void (IRealtimeCallbacks::*callback)(Parameters...), const Arguments&... arguments) {
        if (_currentState) (_currentState->*callback)(arguments...);
    }

    std::map<std::type_index, Entry> _states;
    RoomState* _currentState = nullptr;
    const char* _currentName = "";
    LocalState _localState = LocalState::UpdateStates;
    Engine::Subscription _disconnectListener;
};

}  // namespace Ostrels

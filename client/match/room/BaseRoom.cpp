#include "client/match/room/BaseRoom.h"

#include <algorithm>

#include "client/GameCore.h"
#include "client/match/realtime/RealtimeModule.h"
#include "framework/services/Logger.h"

namespace Ostrels {
namespace {

/// Players who went out of step come back for the state of the server.
bool SpeaksOfChecksum(std::string message) {
    std::ranges::transform(message, message.begin(), [](unsigned char c) { return std::toupper(c); });
    return message.find("CHECKSUM") != std::string::npos;
}

bool IsRecoverable(DisconnectCause cause, const std::string& message) {
    return cause == DisconnectCause::ServerTimeout || cause == DisconnectCause::ClientTimeout ||
           (cause == DisconnectCause::DisconnectByClientLogic && SpeaksOfChecksum(message));
}

}  // namespace

RealtimeModule* BaseRoom::Client() const {
    return GameCore::Realtime();
}

bool BaseRoom::IsConnected() const {
    return Client() && Client()->IsConnected();
}

void BaseRoom::OnCreate() {
    Client()->AddCallbackTarget(*this);
    _disconnectListener = Client()->OnDisconnectedEvent.Subscribe(
        [this](DisconnectCause cause, const std::string& message) { OnConnectionLost(cause, message); });
}

void BaseRoom::Dispose() {
    for (auto& [type, entry] : _states) entry.State->Dispose();
    _disconnectListener.Disconnect();
    if (Client()) Client()->RemoveCallbackTarget(*this);
}

void BaseRoom::ChangeState(const Entry& next, const std::any& data, bool force, const StateInfo& stateInfo) {
    RoomState* const previous = _currentState;
    if (next.State.get() == previous && !force) return;
    const StateInfo info = stateInfo;  // the caller's may go with what the states do now
    if (previous) previous->OnExitState(*next.State);
    _currentState = next.State.get();
    _currentName = next.Name;
    _currentState->OnEnterState(previous, data);
    Logger::Log("Battle room change state " + std::string(_currentName));
    OnChangeState.Raise(*_currentState, info);
}

void BaseRoom::ModuleUpdate(float) {
    switch (_localState) {
        case LocalState::UpdateStates: {
            if (!_currentState || (_currentState->RequireOnline() && !IsConnected())) return;
            if (_currentState->RequireInRoom() && !Client()->InRoom()) return;
            return _currentState->OnUpdate();
        }
        case LocalState::JoinRoom:
            if (!IsConnected()) return Client()->ReconnectToMaster();
            _localState = LocalState::WaitingJoinRoom;
            JoinRoom();
            return;
        case LocalState::Rejoin:
            if (!IsConnected()) return Client()->ReconnectToMaster();
            Logger::Log("Rejoin room " + RoomName);
            _localState = LocalState::WaitingRejoin;
            return Client()->RejoinRoom(RoomName);
        case LocalState::WaitingJoinRoom:
        case LocalState::WaitingRejoin:
            return;
    }
}

void BaseRoom::Rejoin() {
    if (RoomName.empty()) {
        Logger::LogError("Room name is null");
        return Client()->Disconnect(DisconnectCause::DisconnectByClientLogic, "Room name is null");
    }
    _localState = LocalState::Rejoin;
    Client()->ReconnectToMaster();
}

void BaseRoom::OnConnectionLost(DisconnectCause cause, const std::string& message) {
    const bool isFatal = !IsRecoverable(cause, message);
    if (isFatal) {
        _localState = LocalState::UpdateStates;
    } else if (_localState == LocalState::WaitingJoinRoom) {
        _localState = LocalState::JoinRoom;
    } else if ((_localState == LocalState::UpdateStates || _localState == LocalState::WaitingRejoin) &&
               (!_currentState || _currentState->NeedsRoom())) {
        Rejoin();
    }
    if (_currentState) _currentState->OnDisconnected(cause, message, isFatal);
}

void BaseRoom::InternalJoinRoomFail(int16_t code, const std::string& message) {
    if (!IsActive()) return;
    Logger::Log("Join room failed " + message + " " + std::to_string(code));
    if (_localState == LocalState::WaitingRejoin) {
        // The room has forgotten the player, or never knew them.
        if (code == RealtimeClient::RejoinUnknownPlayer && JoinRoom()) return;
        _localState = LocalState::UpdateStates;
    }
    if (!_currentState) return;
    _currentState->OnJoinRoomFailed(code, message, false);
    if (IsConnected()) return Client()->Disconnect(DisconnectCause::DisconnectByClientLogic, message);
    _currentState->OnDisconnected(DisconnectCause::DisconnectByClientLogic, message, true);
}

void BaseRoom::OnJoinedRoom() {
    if (!IsActive()) return;
    if (_currentState) _currentState->OnJoinRoom(false);
    _localState = LocalState::UpdateStates;
    JoinRoomSuccess(false);
}

void BaseRoom::OnCreateRoomFailed(int16_t code, const std::string& message) {
    Logger::LogError(message);
    InternalJoinRoomFail(code, message);
}

void BaseRoom::OnJoinRoomFailed(int16_t code, const std::string& message) {
    Logger::LogError(message);
    InternalJoinRoomFail(code, message);
}

void BaseRoom::OnJoinRandomFailed(int16_t code, const std::string& message) {
    InternalJoinRoomFail(code, message);
}

void BaseRoom::OnFriendListUpdate(const std::vector<std::string>& friends) {
    if (IsActive()) Tell(&IRealtimeCallbacks::OnFriendListUpdate, friends);
}
void BaseRoom::OnLeftRoom() {
    Tell(&IRealtimeCallbacks::OnLeftRoom);
}
void BaseRoom::OnPlayerEnteredRoom(const RealtimePlayer& player) {
    Logger::Log("Player entered room " + player.UserId);
    Tell(&IRealtimeCallbacks::OnPlayerEnteredRoom, player);
}
void BaseRoom::OnPlayerLeftRoom(const RealtimePlayer& player) {
    Logger::Log("Player left room " + player.UserId);
    Tell(&IRealtimeCallbacks::OnPlayerLeftRoom, player);
}
void BaseRoom::OnRoomPropertiesUpdate(const RoomProperties& changed) {
    Logger::Log("Room properties update");
    Tell(&IRealtimeCallbacks::OnRoomPropertiesUpdate, changed);
}
void BaseRoom::OnPlayerPropertiesUpdate(const RealtimePlayer& player, const RoomProperties& changed) {
    Logger::Log("player properties update " + player.UserId);
    Tell(&IRealtimeCallbacks::OnPlayerPropertiesUpdate, player, changed);
}
void BaseRoom::OnMasterClientSwitched(const RealtimePlayer& player) {
    Tell(&IRealtimeCallbacks::OnMasterClientSwitched, player);
}
void BaseRoom::OnConnected() {
    Tell(&IRealtimeCallbacks::OnConnected);
}
void BaseRoom::OnConnectedToMaster() {
    Tell(&IRealtimeCallbacks::OnConnectedToMaster);
}
void BaseRoom::OnRegionListReceived(const std::vector<std::string>& regions) {
    Tell(&IRealtimeCallbacks::OnRegionListReceived, regions);
}
void BaseRoom::OnCustomAuthenticationResponse(const RoomProperties& data) {
    Tell(&IRealtimeCallbacks::OnCustomAuthenticationResponse, data);
}
void BaseRoom::OnCustomAuthenticationFailed(const std::string& debugMessage) {
    Tell(&IRealtimeCallbacks::OnCustomAuthenticationFailed, debugMessage);
}
void BaseRoom::OnEvent(const RealtimeEvent& event) {
    Tell(&IRealtimeCallbacks::OnEvent, event);
}

}  // namespace Ostrels

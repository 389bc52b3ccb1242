#include "client/match/realtime/RealtimeModule.h"

#include "client/GameCore.h"
#include "client/state/session/LoginTokens.h"
#include "client/state/user/User.h"
#include "client/state/user/UserInfo.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"

namespace Ostrels {

namespace {

constexpr const char* CauseTexts[] = {"None",
                                      "Exception on connect",
                                      "DNS exception on connect",
                                      "Server address invalid",
                                      "Exception",
                                      "Send exception",
                                      "Receive exception",
                                      "Server timeout",
                                      "Client timeout",
                                      "Disconnect by server logic",
                                      "Disconnect by server reason unknown",
                                      "Invalid authentication",
                                      "Custom authentication failed",
                                      "Authentication ticket expired",
                                      "Max CCU reached",
                                      "Invalid region",
                                      "Operation not allowed in current state",
                                      "Disconnect by client logic",
                                      "Disconnect by operation limit",
                                      "Disconnect by disconnect message",
                                      "Application quit"};

std::string_view TextOf(DisconnectCause cause) {
    const auto index = static_cast<size_t>(cause);
    return index < std::size(CauseTexts) ? CauseTexts[index] : "";
}

}  // namespace

bool RealtimeModule::IsConnected() const {
    return _isConnected && _client && _client->IsConnectedAndReady();
}

const std::string* RealtimeModule::UserId() const {
    return _client ? &_client->UserId() : nullptr;
}

const RealtimePlayer* RealtimeModule::LocalPlayer() const {
    return _client ? &_client->LocalPlayer() : nullptr;
}

const RealtimeRoom* RealtimeModule::CurrentRoom() const {
    return _client ? _client->CurrentRoom() : nullptr;
}

void RealtimeModule::Connect(const std::string& userId, const std::string& region, const std::string& gameVersion) {
    _errorMessage.clear();
    Ostrels::RemoteConfig* config = Core::RemoteConfig();
    const Common::JsonNode* settings = config && config->Value() ? config->Value()->Data.Find("Realtime") : nullptr;
    if (!settings) return Logger::LogError("The remote configuration has no settings of the room service");

    // An earlier connection would keep the player active in its room.
    if (_client) _client->Drop();
    _isConnected = false;
    _client = std::make_shared<RealtimeClient>();
    for (IRealtimeCallbacks* target : _callbackTargets) _client->AddCallbackTarget(*target);
    if (userId.empty()) return Logger::LogError("User id is null or empty");

    RealtimeSettings connection;
    connection.AppId = settings->GetText("AppId");
    connection.AppVersion = gameVersion;
    connection.FixedRegion = region;
    connection.Server = settings->GetText("Ip");
    connection.Port = static_cast<uint16_t>(settings->GetInt("Port"));
    connection.Certificate = settings->GetText("Certificate");
    connection.UserId = userId;
    connection.Token = LoginTokens::Read().AccessToken;
    if (const User* user = GameCore::User()) connection.Nickname = user->Info().Name();
    if (!_client->Connect(connection))
        Logger::LogError("Failed to connect with app settings: '" + connection.ToString() + "'");
}

bool RealtimeModule::JoinOrCreateRoom(const EnterRoomParameters& parameters) {
    return _client && _client->JoinOrCreateRoom(parameters);
}

void RealtimeModule::RejoinRoom(const std::string& roomName) {
    if (_client) _client->RejoinRoom(roomName);
}

void RealtimeModule::LeaveRoom(bool becomeInactive, bool) {
    if (_client) _client->LeaveRoom(becomeInactive);
}

void RealtimeModule::Disconnect(DisconnectCause cause, const std::string& message) {
    _errorMessage = message;
    if (_client) _client->Disconnect(cause);
}

void RealtimeModule::ReconnectToMaster() {
    if (_client && !_client->IsDisconnected()) return;
    if (_client && _client->ReconnectToMaster(LoginTokens::Read().AccessToken)) return;
    _errorMessage = _client ? "Failed to reconnect to master" : "Client is null";
    OnDisconnected(DisconnectCause::DisconnectByClientLogic);
}

void RealtimeModule::RemoveCallbackTarget(IRealtimeCallbacks& target) {
    _callbackTargets.erase(&target);
    if (_client) _client->RemoveCallbackTarget(target);
}

void RealtimeModule::Dispose() {
    RemoveCallbackTarget(*this);
    Disconnect(DisconnectCause::DisconnectByClientLogic, "The game is closing its connections");
}

void RealtimeModule::ModuleUpdate(float) {
    // Held here because a callback may connect anew and so replace it.
    if (const std::shared_ptr<RealtimeClient> client = _client) client->Service();
}

void RealtimeModule::OnConnected() {
    Logger::Log("Connected to the room service");
}

void RealtimeModule::OnConnectedToMaster() {
    Logger::Log("Connected to Master");
    _isConnected = true;
    Logger::Log("Region: " + _client->CloudRegion());
}

void RealtimeModule::OnDisconnected(DisconnectCause cause) {
    _isConnected = false;
    _errorMessage = std::string(TextOf(cause)) + " " + _errorMessage;
    Logger::Log("Disconnected " + _errorMessage);
    const std::string message = _errorMessage;  // listeners may already prepare the next one
    OnDisconnectedEvent.Raise(cause, message);
    _errorMessage.clear();
}

void RealtimeModule::OnRegionListReceived(const std::vector<std::string>&) {
    Logger::Log("On region list received");
}

void RealtimeModule::OnCustomAuthenticationResponse(const RoomProperties&) {
    Logger::Log("On custom auth response");
}

void RealtimeModule::OnCustomAuthenticationFailed(const std::string& debugMessage) {
    Logger::Log("On custom auth fail " + debugMessage);
}

}  // namespace Ostrels

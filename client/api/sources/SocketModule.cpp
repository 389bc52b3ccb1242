#include "client/api/sources/SocketModule.h"

#include "client/api/sources/SocketIOClient.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/backend/TessikModule.h"

namespace Ostrels {

SocketModule::SocketModule() = default;
SocketModule::~SocketModule() = default;

bool SocketModule::Connected() const {
    return _socket && _socket->Connected();
}

void SocketModule::OnCreate() {
    _tokenListener = TessikModule::Instance()->OnAccessTokenChanged.Add(
        [this](const std::string& accessToken) { Initialize(GetUrl(), accessToken); });
    _pauseListener = Core::App()->OnApplicationPause.Add([this](bool paused) {
        if (!paused && Core::IsValid()) Reconnect();
    });
}

std::vector<ModuleType> SocketModule::GetDependencies() {
    return {typeid(MaintenanceModule)};
}

void SocketModule::Dispose() {
    if (TessikModule* tessik = TessikModule::Instance()) tessik->OnAccessTokenChanged.Remove(_tokenListener);
    if (App* app = Core::App()) app->OnApplicationPause.Remove(_pauseListener);
    DisposeSocket();
}

std::string SocketModule::GetUrl() {
    const auto* config = Core::RemoteConfig() ? Core::RemoteConfig()->Value() : nullptr;
    const JsonNode* settings = config ? config->Data.Find("WebSocket") : nullptr;
    const JsonNode* url = settings ? settings->Find("Url") : nullptr;
    if (!settings) {
        Logger::LogError("WebSocket field not found in remote config");
    } else if (!url) {
        Logger::LogError("WebSocket url not found in remote config");
    }
    return url ? url->Text() : "";
}

void SocketModule::Initialize(const std::string& apiEndpoint, const std::string& accessToken) {
    if (!accessToken.empty() && accessToken == _accessToken && Connected()) return;
    _apiEndpoint = apiEndpoint;
    _accessToken = accessToken;
    DisposeSocket();
    Reconnect();
}

void SocketModule::Reconnect() {
    if (_accessToken.empty() || Connected()) return;
    DisposeSocket();
    Logger::Log("Socket connecting...");
    _socket = std::make_unique<SocketIOClient>(_apiEndpoint, _accessToken);
}

void SocketModule::Disconnect() {
    if (_socket) _socket->Close();
}

void SocketModule::DisposeSocket() {
    if (!_socket) return;
    Logger::Log("Disconnecting...");
    const bool wasConnected = Connected();
    // Its thread may still be looking up an address, which must not hold up the game.
    (void)Core::World()->Tasks().InBackground(
        [client = std::shared_ptr<SocketIOClient>(std::move(_socket))]() mutable { client.reset(); });
    if (wasConnected) HandleDisconnect("io client disconnect");
}

void SocketModule::ModuleUpdate(float) {
    if (!_socket) return;
    for (const SocketIOClient::Notice& notice : _socket->TakeNotices()) {
        using Kind = SocketIOClient::Notice::Kind;
        switch (notice.What) {
            case Kind::Connected:
                Logger::Log("Socket On connected");
                Guarded([&] { _events.OnConnect.Raise(); });
                break;
            case Kind::Disconnected:
                HandleDisconnect(notice.Text);
                break;
            case Kind::Reconnecting:
                Logger::Log("Socket Reconnecting: attempt = " + std::to_string(notice.Attempt));
                break;
            case Kind::Failed:
                Logger::LogError("Socket Error: " + notice.Text);
                break;
            case Kind::Event:
                HandleEvent(notice.Text, SocketIOResponse(notice.Arguments));
        }
    }
}

void SocketModule::HandleDisconnect(const std::string& reason) {
    Logger::Log("Socket Disconnect: " + reason);
    Guarded([&] { OnDisconnect.Raise(reason); });
    Guarded([&] { _events.OnDisconnect.Raise(); });
}

void SocketModule::HandleEvent(const std::string& name, const SocketIOResponse& response) {
    const std::string text = "Received On " + name + " : " + response.ToString();
    if (name == "error") {
        Guarded([&] { OnError.Raise(response.ToString()); });
        Logger::LogError(text);
    } else {
        Logger::Log(text);
    }
    Guarded([&] { _events.Raise(name, response); });
    const auto found = _callbacks.find(name);
    if (found == _callbacks.end()) return;
    const std::vector<Callback> callbacks = found->second;
    for (const Callback& callback : callbacks) Guarded([&] { callback(response); });
}

void SocketModule::RegisterEvent(const std::string& eventName, Callback callback, bool) {
    _callbacks[eventName].push_back(std::move(callback));
}

void SocketModule::EmitEvent(const std::string& eventName, const std::vector<JsonNode>& data) {
    if (_socket) _socket->Emit(eventName, SerializeSocketValues(data));
}

std::string SerializeSocketValues(const std::vector<JsonNode>& data) {
    JsonNode array(JsonNode::Kind::Array);
    for (const JsonNode& value : data) array.Append(value);
    if (data.empty()) array.Append(JsonNode(JsonNode::Kind::Object));
    return array.ToText();
}

}  // namespace Ostrels

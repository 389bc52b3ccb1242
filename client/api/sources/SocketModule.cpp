#include "client/api/sources/SocketModule.h"

#include "client/GameCore.h"
#include "client/api/sources/SocketIOClient.h"
#include "client/state/session/OnlineSession.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/App.h"
#include "framework/services/MaintenanceModule.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/backend/TessikModule.h"

namespace Ostrels {
namespace {

/// A server that refuses every token must not be asked for ever new ones.
constexpr std::chrono::seconds RenewalPause(60);
constexpr const char* TokenRefusal = "Invalid token";
constexpr size_t MostUnheard = 100;

}  // namespace

SocketModule::SocketModule() = default;
SocketModule::~SocketModule() = default;

bool SocketModule::Connected() const {
    return _socket && _socket->Connected();
}

void SocketModule::OnCreate() {
    _tokenListener = TessikModule::Instance()->OnAccessTokenChanged.Subscribe(
        [this](const std::string& accessToken) { Initialize(GetUrl(), accessToken); });
    _renewalListener = TessikModule::Instance()->OnAccessTokenRenewed.Subscribe([this](const std::string& accessToken) {
        _accessToken = accessToken;
        if (_socket) _socket->SetToken(accessToken);
        if (_isRefused || !_socket || _socket->WasEnded()) ReplaceSocket();
    });
    _pauseListener = Core::App()->OnApplicationPause.Subscribe([this](bool paused) {
        if (!paused && Core::IsValid()) Reconnect();
    });
}

std::vector<ModuleType> SocketModule::GetDependencies() {
    return {typeid(MaintenanceModule)};
}

void SocketModule::Dispose() {
    for (Engine::Subscription* listener : {&_tokenListener, &_renewalListener, &_pauseListener}) listener->Disconnect();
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
    _unheard.clear();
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
                // The services may have been started anew meanwhile, with some of them elsewhere.
                if (std::exchange(_wasCut, false)) Core::RemoteConfig()->ReadAgain();
                Guarded([&] { _events.OnConnect.Raise(); });
                break;
            case Kind::Disconnected:
                _wasCut = true;
                HandleDisconnect(notice.Text);
                break;
            case Kind::Reconnecting:
                Logger::Log("Socket Reconnecting: attempt = " + std::to_string(notice.Attempt));
                break;
            case Kind::Failed:
                Logger::LogError("Socket Error: " + notice.Text);
                break;
            case Kind::Event:
                // After a long sleep, for example. Only when there is no new token need anybody know.
                if (notice.Text == "error" && notice.Arguments.ToText().find(TokenRefusal) != std::string::npos) {
                    RenewRefusedToken(SocketIOResponse(notice.Arguments));
                } else {
                    HandleEvent(notice.Text, SocketIOResponse(notice.Arguments));
                }
        }
    }
}

void SocketModule::RenewRefusedToken(const SocketIOResponse& refusal) {
    const auto now = std::chrono::steady_clock::now();
    if (now < _nextRenewal || !GameCore::OnlineSession()) return HandleEvent("error", refusal);
    _nextRenewal = now + RenewalPause;
    _isRefused = true;
    GameCore::OnlineSession()->Renew(_accessToken, [this, refusal](bool isRenewed) {
        if (!isRenewed) return HandleEvent("error", refusal);
        if (_isRefused) ReplaceSocket();  // somebody had renewed it before
    });
}

void SocketModule::ReplaceSocket() {
    _isRefused = false;
    DisposeSocket();
    Reconnect();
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
    bool isKnown = true;
    Guarded([&] { isKnown = _events.Raise(name, response); });
    const auto found = _callbacks.find(name);
    if (found == _callbacks.end()) {
        if (!isKnown && name != "error" && _unheard.size() < MostUnheard) _unheard.emplace_back(name, response);
        return;
    }
    const std::vector<Callback> callbacks = found->second;
    for (const Callback& callback : callbacks) Guarded([&] { callback(response); });
}

void SocketModule::RegisterEvent(const std::string& eventName, Callback callback, bool) {
    std::erase_if(_unheard, [&](const auto& event) {
        if (event.first == eventName) Guarded([&] { callback(event.second); });
        return event.first == eventName;
    });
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

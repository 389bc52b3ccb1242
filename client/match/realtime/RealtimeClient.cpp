#include "client/match/realtime/RealtimeClient.h"

#include <boost/asio/io_context.hpp>

#include "common/json/JsonNode.h"
#include "framework/services/Logger.h"
#include "wire/MessageChannel.h"

namespace Ostrels {

using Common::JsonNode;
using RoomProtocol::Message;

namespace {

// A room's state with all its inputs is the largest message.
constexpr MessageChannel::Limits ChannelLimits{.MessageSize = 16u << 20, .Unsent = 1u << 20};
constexpr auto RetryInterval = std::chrono::seconds(1);
constexpr auto RetryTime = std::chrono::seconds(30);
constexpr auto NoticeableSilence = 3 * RoomProtocol::PingInterval;

JsonNode ToJson(const RoomProperties& properties) {
    JsonNode node(JsonNode::Kind::Object);
    for (const auto& [key, value] : properties) node.Add(key, value);
    return node;
}

RoomProperties ReadProperties(const JsonNode* node) {
    RoomProperties properties;
    if (node && node->IsObject())
        for (size_t i = 0; i < node->Count(); ++i) properties[node->Keys()[i]] = node->Children()[i].Text();
    return properties;
}

RealtimePlayer ReadPlayer(const JsonNode& node) {
    return {node.GetInt("actor"), node.GetText("user"), node.GetText("nickname"), node.GetBool("inactive")};
}

DisconnectCause CauseOf(ChannelEnd reason) {
    switch (reason) {
        case ChannelEnd::NoSuchHost:
            return DisconnectCause::DnsExceptionOnConnect;
        case ChannelEnd::Unreachable:
        case ChannelEnd::Untrusted:
            return DisconnectCause::ExceptionOnConnect;
        case ChannelEnd::Lost:
            return DisconnectCause::ServerTimeout;  // the player may come back
        case ChannelEnd::Misused:
            return DisconnectCause::ReceiveException;
        case ChannelEnd::Overrun:
            return DisconnectCause::SendException;
    }
    return DisconnectCause::Exception;
}

}  // namespace

std::string RealtimeSettings::ToString() const {
    return "app " + AppId + ", version " + AppVersion + ", region " + FixedRegion + ", server " + Server + ":" +
           std::to_string(Port) + ", user " + UserId + (Certificate.empty() ? "" : ", own certificate");
}

RealtimeClient::RealtimeClient() : _context(std::make_unique<boost::asio::io_context>(1)) {}

RealtimeClient::~RealtimeClient() {
    Drop();
    _context->restart();
    _context->poll();  // what is still to be sent
}

void RealtimeClient::AddCallbackTarget(IRealtimeCallbacks& target) {
    RemoveCallbackTarget(target);
    _targets.push_back(&target);
}

void RealtimeClient::RemoveCallbackTarget(IRealtimeCallbacks& target) {
    std::erase(_targets, &target);
}

void RealtimeClient::Tell(const std::function<void(IRealtimeCallbacks&)>& call) {
    for (IRealtimeCallbacks* target : std::vector(_targets))
        if (std::find(_targets.begin(), _targets.end(), target) != _targets.end()) Guarded([&] { call(*target); });
}

void RealtimeClient::Service() {
    const Clock::time_point now = Clock::now();
    if (_state == State::Connecting && !_channel && now >= _retryAt) OpenChannel();
    if (_channel && _state != State::Disconnecting) {
        if (now - _channel->LastHeard() > RoomProtocol::SilenceLimit) {
            _channel->Drop();
            OnChannelEnd(ChannelEnd::Lost);
        } else if (_state != State::Connecting && now - _lastPing > RoomProtocol::PingInterval) {
            _lastPing = now;
            const int64_t sent = now.time_since_epoch().count();
            SendToMatch(Message::Ping, {reinterpret_cast<const uint8_t*>(&sent), sizeof sent});
        }
    }
    _context->restart();
    _context->poll();
    if (_state == State::Disconnecting) End(_endCause);
}

bool RealtimeClient::Connect(RealtimeSettings settings) {
    if (!IsDisconnected() || settings.Server.empty() || settings.Port == 0 || settings.UserId.empty()) return false;
    _settings = std::move(settings);
    return ReconnectToMaster();
}

bool RealtimeClient::ReconnectToMaster(const std::string& token) {
    if (!IsDisconnected() || _settings.UserId.empty()) return false;
    if (!token.empty()) _settings.Token = token;
    _retryUntil = Clock::now() + RetryTime;
    OpenChannel();
    return _state == State::Connecting;
}

void RealtimeClient::OpenChannel() try {
    _state = State::Connecting;
    _channel =
        std::make_shared<MessageChannel>(*_context, MessageChannel::ClientTls(_settings.Certificate), ChannelLimits);
    _channel->OnReady = [this] {
        JsonNode hello;
        hello.Add("version", RoomProtocol::Version);
        hello.Add("app", _settings.AppId);
        hello.Add("appVersion", _settings.AppVersion);
        hello.Add("region", _settings.FixedRegion);
        hello.Add("user", _settings.UserId);
        hello.Add("nickname", _settings.Nickname);
        hello.Add("token", _settings.Token);
        Send(Message::Hello, hello);
        Tell([](IRealtimeCallbacks& target) { target.OnConnected(); });
    };
    _channel->OnMessage = [this](uint8_t kind, std::span<const uint8_t> message) { Receive(kind, message); };
    _channel->OnEnd = [this](ChannelEnd reason) { OnChannelEnd(reason); };
    _channel->Connect(_settings.Server, _settings.Port, _settings.Certificate.empty());
} catch (const std::exception& error) {
    Logger::LogException(error);  // an unusable certificate, for example
    _channel.reset();
    _state = State::Disconnected;
}

void RealtimeClient::OnChannelEnd(ChannelEnd reason) {
    const bool isUnreachable = _state == State::Connecting && reason != ChannelEnd::Untrusted;
    if (isUnreachable && Clock::now() < _retryUntil) {
        _channel.reset();
        _retryAt = Clock::now() + RetryInterval;
        return;
    }
    End(_state == State::Connecting && reason == ChannelEnd::Lost ? DisconnectCause::ExceptionOnConnect
                                                                  : CauseOf(reason));
}

void RealtimeClient::End(DisconnectCause cause) {
    if (_state == State::Disconnected) return;
    Drop();
    Tell([&](IRealtimeCallbacks& target) { target.OnDisconnected(cause); });
}

void RealtimeClient::Disconnect(DisconnectCause cause) {
    if (_state == State::Disconnected || _state == State::Disconnecting) return;
    if (_channel) _channel->Close();
    _state = State::Disconnecting;
    _endCause = cause;
}

void RealtimeClient::Drop() {
    // A channel that is closing delivers what was sent and then goes by itself.
    if (_channel && _state != State::Disconnecting) _channel->Drop();
    _channel.reset();
    _state = State::Disconnected;
    _room.reset();
    _localPlayer = {};
}

bool RealtimeClient::IsConnectedAndReady() const {
    return _state == State::Ready;
}

bool RealtimeClient::IsDisconnected() const {
    return _state == State::Disconnected;
}

bool RealtimeClient::IsSilent() const {
    return _channel && Clock::now() - _channel->LastHeard() > NoticeableSilence;
}

bool RealtimeClient::JoinOrCreateRoom(const EnterRoomParameters& parameters) {
    if (_state != State::Ready || _room || parameters.RoomName.empty()) return false;
    JsonNode enter;
    enter.Add("room", parameters.RoomName);
    enter.Add("rejoin", false);
    enter.Add("properties", ToJson(parameters.CustomRoomProperties));
    enter.Add("playerTtl", parameters.PlayerTtl);
    enter.Add("emptyRoomTtl", parameters.EmptyRoomTtl);
    Send(Message::Enter, enter);
    _state = State::Joining;
    return true;
}

bool RealtimeClient::RejoinRoom(const std::string& roomName) {
    if (_state != State::Ready || _room || roomName.empty()) return false;
    JsonNode enter;
    enter.Add("room", roomName);
    enter.Add("rejoin", true);
    Send(Message::Enter, enter);
    _state = State::Joining;
    return true;
}

bool RealtimeClient::LeaveRoom(bool becomeInactive) {
    if (_state != State::Ready || !_room) return false;
    JsonNode leave;
    leave.Add("becomeInactive", becomeInactive);
    Send(Message::Leave, leave);
    _state = State::Leaving;
    return true;
}

bool RealtimeClient::SetRoomProperties(const RoomProperties& changed) {
    if (_state != State::Ready || !_room) return false;
    Send(Message::SetProperties, ToJson(changed));
    return true;
}

void RealtimeClient::Send(Message kind, const JsonNode& data) {
    _channel->Send(static_cast<uint8_t>(kind), data.ToText());
}

void RealtimeClient::SendToMatch(Message kind, std::span<const uint8_t> message) {
    if (_channel) _channel->Send(static_cast<uint8_t>(kind), message);
}

void RealtimeClient::Receive(uint8_t kindNumber, std::span<const uint8_t> message) {
    const auto kind = static_cast<Message>(kindNumber);
    switch (kind) {
        case Message::Opening:
        case Message::Confirmations:
        case Message::MatchEnded:
            if (const auto receive = OnMatchMessage) receive(kind, message);  // a copy: it may be taken off meanwhile
            return;
        case Message::Ping:
            return SendToMatch(Message::Pong, message);
        case Message::Pong: {
            Clock::duration::rep sent = 0;
            if (message.size() != sizeof sent) return;
            std::memcpy(&sent, message.data(), sizeof sent);
            _roundTrip = std::chrono::duration_cast<std::chrono::microseconds>(Clock::now().time_since_epoch() -
                                                                               Clock::duration(sent));
            return;
        }
        default:
            break;
    }
    JsonNode data;
    const std::string_view text(reinterpret_cast<const char*>(message.data()), message.size());
    if (!text.empty() && !JsonNode::TryParse(text, data)) return;
    ReceiveAboutRoom(kind, data);
}

void RealtimeClient::ReceiveAboutRoom(Message kind, const JsonNode& data) {
    const auto findPlayer = [&](int actor) -> RealtimePlayer* {
        if (!_room) return nullptr;
        const auto found = std::find_if(_room->Players.begin(), _room->Players.end(),
                                        [&](const RealtimePlayer& player) { return player.ActorNumber == actor; });
        return found == _room->Players.end() ? nullptr : &*found;
    };
    switch (kind) {
        case Message::Welcome:
            _state = State::Ready;
            _retryUntil = {};
            return Tell([](IRealtimeCallbacks& target) { target.OnConnectedToMaster(); });
        case Message::Bye: {
            const auto cause = static_cast<DisconnectCause>(data.GetInt("cause"));
            if (cause == DisconnectCause::CustomAuthenticationFailed)
                Tell([&](IRealtimeCallbacks& target) { target.OnCustomAuthenticationFailed(data.GetText("text")); });
            return End(cause);
        }
        case Message::Entered: {
            _state = State::Ready;
            _room = std::make_unique<RealtimeRoom>();
            _room->Name = data.GetText("room");
            _room->CustomProperties = ReadProperties(data.Find("properties"));
            if (const JsonNode* players = data.Find("players"))
                for (const JsonNode& player : players->Children()) _room->Players.push_back(ReadPlayer(player));
            if (const RealtimePlayer* player = findPlayer(data.GetInt("you"))) _localPlayer = *player;
            if (data.GetBool("created")) Tell([](IRealtimeCallbacks& target) { target.OnCreatedRoom(); });
            return Tell([](IRealtimeCallbacks& target) { target.OnJoinedRoom(); });
        }
        case Message::Refused:
            _state = State::Ready;
            return Tell([&](IRealtimeCallbacks& target) {
                target.OnJoinRoomFailed(static_cast<int16_t>(data.GetInt("code")), data.GetText("text"));
            });
        case Message::Left:
            _state = State::Ready;
            _room.reset();
            _localPlayer = {};
            return Tell([](IRealtimeCallbacks& target) { target.OnLeftRoom(); });
        case Message::PlayerEntered:
        case Message::PlayerLeft: {
            if (!_room) return;
            const RealtimePlayer player = ReadPlayer(data);
            if (RealtimePlayer* known = findPlayer(player.ActorNumber))
                *known = player;
            else
                _room->Players.push_back(player);
            if (kind == Message::PlayerEntered)
                return Tell([&](IRealtimeCallbacks& target) { target.OnPlayerEnteredRoom(player); });
            if (!player.IsInactive)
                std::erase_if(_room->Players,
                              [&](const RealtimePlayer& other) { return other.ActorNumber == player.ActorNumber; });
            return Tell([&](IRealtimeCallbacks& target) { target.OnPlayerLeftRoom(player); });
        }
        case Message::PropertiesChanged: {
            if (!_room) return;
            const RoomProperties changed = ReadProperties(&data);
            for (const auto& [key, value] : changed) _room->CustomProperties[key] = value;
            return Tell([&](IRealtimeCallbacks& target) { target.OnRoomPropertiesUpdate(changed); });
        }
        case Message::Event: {
            RealtimeEvent event;
            event.Code = static_cast<uint8_t>(data.GetInt("code"));
            event.Parameters[RealtimeEvent::ContentParameter] = data.GetText("content");
            return Tell([&](IRealtimeCallbacks& target) { target.OnEvent(event); });
        }
        default:
            return;
    }
}

}  // namespace Ostrels

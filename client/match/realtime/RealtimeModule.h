#pragma once
#include <memory>
#include <set>

#include "client/match/realtime/RealtimeClient.h"
#include "engine/world/Event.h"
#include "framework/core/modules/IModule.h"

namespace Ostrels {

/// The game's way to the room service: connects as the signed-in player and turns every loss of the connection into one
/// notification with a readable reason.
class RealtimeModule : public IModule, public IRealtimeCallbacks {
public:
    /// Cause and message; the message begins with the cause's text and a space.
    Engine::Event<DisconnectCause, const std::string&> OnDisconnectedEvent;

    /// Ready for requests: false also while a room is being joined or left.
    bool IsConnected() const;
    const std::string& ErrorMessage() const { return _errorMessage; }
    // Null without a client; the room also outside of one.
    const std::string* UserId() const;
    const RealtimePlayer* LocalPlayer() const;
    const RealtimeRoom* CurrentRoom() const;
    bool InRoom() const { return _client && _client->InRoom(); }
    const std::shared_ptr<RealtimeClient>& Client() const { return _client; }

    /// With a new client. What can't work is logged, and IsConnected stays false.
    void Connect(const std::string& userId, const std::string& region, const std::string& gameVersion);
    bool JoinOrCreateRoom(const EnterRoomParameters& parameters);
    void RejoinRoom(const std::string& roomName);
    void LeaveRoom(bool becomeInactive, bool sendAuthCookie);
    /// The message becomes part of the notification that follows while a connection is up.
    void Disconnect(DisconnectCause cause, const std::string& message = {});
    /// Does nothing while a connection is up or under way; when none can be made, the notification comes at once.
    void ReconnectToMaster();

    /// For the next client that Connect makes.
    void AddCallbackTarget(IRealtimeCallbacks& target) { _callbackTargets.insert(&target); }
    /// The current client stops calling it, too.
    void RemoveCallbackTarget(IRealtimeCallbacks& target);

    void OnCreate() override { AddCallbackTarget(*this); }
    void Dispose() override;
    void ModuleUpdate(float deltaTime) override;
    int32_t GetPriority() override { return 1000; }
    bool CanUpdateWhileCoreInitialize() override { return true; }

    void OnConnected() override;
    void OnConnectedToMaster() override;
    void OnDisconnected(DisconnectCause cause) override;
    void OnRegionListReceived(const std::vector<std::string>& regions) override;
    void OnCustomAuthenticationResponse(const RoomProperties& data) override;
    void OnCustomAuthenticationFailed(const std::string& debugMessage) override;

private:
    bool _isConnected = false;
    std::shared_ptr<RealtimeClient> _client;
    std::set<IRealtimeCallbacks*> _callbackTargets;
    std::string _errorMessage;
};

}  // namespace Ostrels

#pragma once
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels::Online {

struct SocketConnection;

// Tells signed-in players what happens, over Socket.IO on WebSocket. A player may be connected more than once.
class SocketChannel {
public:
    using Authenticator = std::function<std::string(const std::string& accessToken)>;
    using Notice = std::function<void(const std::string& user)>;

    // Each connection is asked that often whether it still lives.
    explicit SocketChannel(std::chrono::milliseconds pingInterval = std::chrono::seconds(25))
        : _pingInterval(pingInterval) {}

    // Set once, before the server starts. `onGone` hears, on the server's thread, that the last connection of a player
    // has ended.
    void Connect(Authenticator authenticate, Notice onGone) {
        _authenticate = std::move(authenticate);
        _onGone = std::move(onGone);
    }

    // From any thread. Whoever is not connected misses it.
    void Emit(const std::string& user, std::string_view event, const Common::JsonNode& argument);
    bool IsConnected(const std::string& user) const;

    // --- For the server ---
    std::chrono::milliseconds PingInterval() const { return _pingInterval; }
    std::string FindUser(const std::string& accessToken) const {
        return _authenticate ? _authenticate(accessToken) : std::string();
    }
    void Enter(const std::string& user, std::shared_ptr<SocketConnection> connection);
    void Leave(const std::string& user, const SocketConnection* connection);
    // Before the connections lose the context that they run in.
    void ForgetAll();

private:
    const std::chrono::milliseconds _pingInterval;
    Authenticator _authenticate;
    Notice _onGone;
    mutable std::mutex _mutex;
    std::map<std::string, std::vector<std::shared_ptr<SocketConnection>>> _connections;
};

}  // namespace Ostrels::Online

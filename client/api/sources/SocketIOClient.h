#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels {

/// One socket.io channel over WebSocket (Engine.IO 4). It connects as soon as it is made and, until it is destroyed,
/// again after every loss, except when the server itself has ended or refused it. Works on a thread of its own;
/// everything here belongs to the thread that owns the client.
class SocketIOClient {
public:
    struct Notice {
        enum class Kind { Connected, Disconnected, Reconnecting, Failed, Event };
        Kind What = Kind::Event;
        std::string Text;            // the name of an event, or the reason
        int32_t Attempt = 0;         // of Reconnecting, from 1
        Common::JsonNode Arguments;  // of an event; an array
    };

    /// The address begins with "http" or "https"; the token goes into its query.
    SocketIOClient(std::string_view url, std::string_view token);
    /// May take as long as the system looks up an address.
    ~SocketIOClient();
    SocketIOClient(const SocketIOClient&) = delete;
    SocketIOClient& operator=(const SocketIOClient&) = delete;

    bool Connected() const;
    /// The server has ended or refused the channel; it does not connect again.
    bool WasEnded() const;
    /// For the connections to come.
    void SetToken(std::string_view token);
    /// Ends the channel for good.
    void Close();
    /// What has happened since the last call, in order.
    std::vector<Notice> TakeNotices();
    /// `arguments` is an array in JSON. Lost while not connected.
    void Emit(std::string_view event, std::string_view arguments);

private:
    class Worker;
    std::unique_ptr<Worker> _worker;
};

}  // namespace Ostrels

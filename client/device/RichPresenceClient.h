#pragma once
#include <functional>
#include <memory>
#include <string>

#include "common/json/JsonNode.h"

namespace Ostrels {

/// Tells a chat program on this machine what the player is doing, over the socket that it opens for games. Looks for
/// the program now and then; as long as there is none, nothing happens.
class RichPresenceClient {
public:
    explicit RichPresenceClient(uint64_t applicationId);
    ~RichPresenceClient();

    /// Takes the place of the last one. The callback hears whether the program took it; with no program, nothing.
    void UpdateRichPresence(Common::JsonNode activity, std::function<void(bool succeeded)> callback);
    /// Once a frame.
    void Update(float deltaTime);

private:
    struct Connection;
    void Receive(const Common::JsonNode& message);

    const uint64_t _applicationId;
    std::unique_ptr<Connection> _connection;
    float _untilNextTry = 0;
    Common::JsonNode _activity;
    bool _isWaiting = false;  // the activity has not been sent yet
    bool _isReady = false;
    std::function<void(bool)> _callback;
    int _nonce = 0;
};

}  // namespace Ostrels

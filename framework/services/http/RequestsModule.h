#pragma once
#include <cstddef>
#include <deque>
#include <string>

#include "common/json/JsonNode.h"
#include "framework/services/http/RequestHandle.h"

namespace Ostrels {

/// Sends a stream of small events in bursts, so that nobody waits for it and the service is not flooded. A burst waits
/// until the one before it has been answered, and gives way to all requests of the game. Too many failures in one run
/// end it for good. Not a module itself: a subclass is one and passes its calls on.
class RequestsModule {
public:
    enum class State {
        Idle = 0,
        SendRequest = 1,
        SendingRequests = 2,
        Cooldown = 3,
        MaxErrorsReached = 4,
        ShutDown = 5
    };

    /// Events that wait; beyond that the oldest are dropped.
    static constexpr size_t MaxWaiting = 1000;

    virtual ~RequestsModule() = default;

    void InitializeQueue() { _queueInitialized = true; }
    /// Reads "Send" (false), "SaveLocal" (true), "CooldownInMs" (1000), "MaxRequestsPerSecond" (15), "MaxErrors" (10).
    void InitializeConfig(const Common::JsonNode& config);
    void EnqueueRequest(Common::JsonNode request, bool sendImmediately);
    void Update(float deltaTime);

    virtual void SendRequest(const Common::JsonNode& requestBody);
    virtual void OnRequestSucceeded(const Common::JsonNode& /*response*/, const Common::JsonNode& /*body*/) {}
    void OnRequestFailed(const ResponseHandle& response, const Common::JsonNode& body);
    virtual bool CanSendRequest() { return false; }
    virtual std::string GetEventId(const Common::JsonNode& /*eventSent*/) { return {}; }
    /// Starts the call that sends one event. May throw.
    virtual RequestHandlePtr<Common::JsonNode> GetRequest(const Common::JsonNode& body) = 0;
    virtual void ShutDown();

    bool IsConnected() const;
    bool MaxErrorsReached() const { return _errors >= _maxErrors; }
    void StartCooldown();
    void SetState(State state) { _state = state; }
    State GetState() const { return _state; }
    size_t Waiting() const { return _sendingList.size(); }

private:
    void OnMaxErrorsReached();
    void SendBurst();

    State _state = State::Idle;
    bool _queueInitialized = false;
    float _cooldownBetweenRequests = 0;
    float _timeOnCooldown = 0;
    bool _sendRequests = true;
    int _maxRequestsPerSecond = 10;
    int _maxErrors = 10;
    int _errors = 0;
    int _unanswered = 0;
    bool _saveLocally = true;
    std::deque<Common::JsonNode> _sendingList;
};

}  // namespace Ostrels

/*
 * Runs a queue of JSON events through a small state machine that Update moves along. Events wait
 * in _sendingList until Idle finds a ready service and a network; they then leave in a burst,
 * followed by a cooldown. Answers come back later through the events of each handle, which lower
 * _unanswered and may put a failed event back in the queue. Update does nothing until
 * InitializeQueue has run.
 */
#include "framework/services/http/RequestsModule.h"

#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/http/HttpRequests.h"

namespace Ostrels {

void RequestsModule::InitializeConfig(const Common::JsonNode& config) {
    _sendRequests = config.GetBool("Send", false);
    _saveLocally = config.GetBool("SaveLocal", true);
    // The cast comes before the division so that fractions survive: 250 ms become 0.25 seconds.
    _cooldownBetweenRequests = static_cast<float>(RemoteConfig::ReadInt(config, "CooldownInMs", 1000)) / 1000;
    _maxRequestsPerSecond = RemoteConfig::ReadInt(config, "MaxRequestsPerSecond", 15);
    _maxErrors = RemoteConfig::ReadInt(config, "MaxErrors", 10);
    // This also brings a queue that was shut down back to Idle, but _errors keeps its count.
    _state = State::Idle;
}

void RequestsModule::EnqueueRequest(Common::JsonNode request, bool) {
    if (_state == State::ShutDown) return;
    if (_sendingList.size() >= MaxWaiting) _sendingList.pop_front();
    _sendingList.push_back(std::move(request));
}

void RequestsModule::Update(float deltaTime) {
    if (!_queueInitialized || !_sendRequests) return;
    switch (_state) {
        case State::Idle:
            if (CanSendRequest() && IsConnected()) {
                _state = MaxErrorsReached() ? State::MaxErrorsReached : State::SendRequest;
            }
            break;
        case State::SendRequest:
            // Waits for the answers to the last burst, so that a slow service does not get more on
            // top.
            if (_sendingList.empty() || _unanswered > 0 || !IsConnected()) break;
            if (MaxErrorsReached()) {
                _state = State::MaxErrorsReached;
            } else {
                SendBurst();
            }
            break;
        case State::Cooldown:
            _timeOnCooldown -= deltaTime;
            // Zero is not yet below zero: with 1 second and steps of 0.25, the fourth call reaches
            // 0 and the fifth returns to Idle.
            if (_timeOnCooldown < 0) _state = State::Idle;
            break;
        case State::MaxErrorsReached:
            OnMaxErrorsReached();
            break;
        case State::SendingRequests:
        case State::ShutDown:
            break;
    }
}

void RequestsModule::SendBurst() {
    _state = State::SendingRequests;
    for (int i = 0; i < _maxRequestsPerSecond && !_sendingList.empty(); ++i) {
        // Taken out before sending, because a send that throws may push the same event to the back
        // of this list at once.
        const Common::JsonNode event = std::move(_sendingList.front());
        _sendingList.pop_front();
        SendRequest(event);
    }
    StartCooldown();
}

void RequestsModule::SendRequest(const Common::JsonNode& requestBody) {
    try {
        HttpRequests* const requests = Core::HttpRequests();
        const auto handle = requests ? requests->InBackground([&] { return GetRequest(requestBody); })  //
                                     : GetRequest(requestBody);
        // Counted only once the call exists: when GetRequest throws, no OnComplete would come to
        // lower the number again.
        ++_unanswered;
        handle->OnComplete.Add([this, requestBody](RequestHandle<Common::JsonNode>& answered) {
            --_unanswered;
            OnRequestSucceeded(answered.Result, requestBody);
        });
        handle->OnError.Add(
            [this, requestBody](const ResponseHandle& response) { OnRequestFailed(response, requestBody); });
    } catch (const std::exception& exception) {
        Logger::LogException(exception);
        OnRequestFailed({nullptr, 0, {}, "Failed to send event to Orvane. Check logs for more info.", {}}, requestBody);
    }
}

void RequestsModule::OnRequestFailed(const ResponseHandle& response, const Common::JsonNode& body) {
    // The service asks to be left alone for a while.
    if (response.StatusCode() == 503 || response.StatusCode() == 429) {
        // A late answer must not pull a queue that was shut down into Cooldown and from there back
        // to Idle.
        if (_state != State::ShutDown) StartCooldown();
        return;
    }
    // With a limit of 10, failures one to nine go to the back of the queue and the tenth is given
    // up. Successes do not lower the count.
    ++_errors;
    if (!MaxErrorsReached()) EnqueueRequest(body, false);
}

bool RequestsModule::IsConnected() const {
    return Core::World()->Application.Device.Network != Engine::Reachability::NotReachable;
}

void RequestsModule::StartCooldown() {
    if (_state == State::MaxErrorsReached) return;
    _state = State::Cooldown;
    _timeOnCooldown = _cooldownBetweenRequests;
}

void RequestsModule::OnMaxErrorsReached() {
    Logger::LogError("Max errors reached!");
    // Set before ShutDown logs, so that its message is refused by EnqueueRequest if it comes back
    // here through APILogger.
    _state = State::ShutDown;
    ShutDown();
}

void RequestsModule::ShutDown() {
    Logger::Log("Shutting down service...");
    _state = State::ShutDown;
    _sendingList.clear();
}

}  // namespace Ostrels

/*
 * Links a simulation session to its room: what the room sends goes into the session, and the
 * inputs taken from the session go out to the room. A request for the match raises a waiting flag,
 * and confirmations are dropped until an opening has been read. Confirmations that the session
 * refuses lead to a new request.
 */
#include "client/match/session/MatchConnection.h"

namespace Ostrels {

using RoomProtocol::Message;

namespace {

// Counts failures in a row, since a readable opening sets the count back to 0: the first and
// second ask again, the third reports a disconnect.
constexpr int MaxDamagedOpenings = 3;

}  // namespace

MatchConnection::MatchConnection(std::shared_ptr<RealtimeClient> client, SimKit::Session& game)
    : _client(std::move(client)), _game(game) {
    _client->OnMatchMessage = [this](Message kind, std::span<const uint8_t> message) { Receive(kind, message); };
    AskForMatch();
}

void MatchConnection::Detach() {
    // A second call, such as the destructor's, does nothing, so it can't clear a handler that a
    // later connection has set on the same client.
    if (std::exchange(_isAttached, false)) _client->OnMatchMessage = nullptr;
}

void MatchConnection::AskForMatch() {
    _isWaitingForOpening = true;
    _client->SendToMatch(Message::StartMatch, {});
}

void MatchConnection::Receive(Message kind, std::span<const uint8_t> message) {
    if (kind == Message::MatchEnded)
        return _game.ReportDisconnect({reinterpret_cast<const char*>(message.data()), message.size()});
    if (kind == Message::Opening) {
        if (_game.Open(message)) {
            _isWaitingForOpening = false;
            _damagedOpenings = 0;
        } else if (++_damagedOpenings < MaxDamagedOpenings) {
            AskForMatch();
        } else {
            _game.ReportDisconnect("The match can't be read; is the game up to date?");
        }
    } else if (!_isWaitingForOpening && !_game.ReceiveConfirmations(message)) {
        AskForMatch();  // the next opening brings the state of then
    }
}

void MatchConnection::Send() {
    if (!_isAttached) return;
    const std::vector<uint8_t> inputs = _game.TakeInputs();
    if (!inputs.empty()) _client->SendToMatch(Message::Inputs, inputs);
    const SimKit::Frame* frame = _game.FindFrame(true);
    if (!frame || frame->Number() - _reached < RoomProtocol::ReachedInterval) return;
    _reached = frame->Number();
    _client->SendToMatch(Message::Reached, {reinterpret_cast<const uint8_t*>(&_reached), sizeof _reached});
}

}  // namespace Ostrels

#pragma once
#include "client/match/realtime/RealtimeClient.h"
#include "simulation/kit/Session.h"

namespace Ostrels {

/// Carries a match between the player's session and the room that the player is in. Asks the room for the match at
/// once; the session opens when its answer comes. The session must outlive the connection.
class MatchConnection {
public:
    MatchConnection(std::shared_ptr<RealtimeClient> client, SimKit::Session& game);
    ~MatchConnection() { Detach(); }
    MatchConnection(const MatchConnection&) = delete;

    /// Nothing comes or goes any more.
    void Detach();

    // Around each advance of the session.
    void Prepare() { _game.SetRoundTrip(_client->RoundTrip().count()); }
    void Send();

private:
    void Receive(RoomProtocol::Message kind, std::span<const uint8_t> message);
    void AskForMatch();

    std::shared_ptr<RealtimeClient> _client;
    bool _isAttached = true;
    SimKit::Session& _game;
    bool _isWaitingForOpening = false;
    int _damagedOpenings = 0;
    int _reached = 0;  // the tick last told to the room
};

}  // namespace Ostrels

#pragma once
#include <random>
#include <string>

#include "apps/matches/HeadlessPlayer.h"

namespace Ostrels {

// Tries one dirty trick after the other with a player's connection, each on a new one when the server has ended the
// last. Plays on like everybody else when it has run out of tricks.
class Cheat {
public:
    Cheat(HeadlessPlayer& player, RealtimeSettings server, uint32_t seed);

    void Update();
    // What the server should not have let pass.
    const std::string& Problem() const { return _problem; }

private:
    void SendInput(int slot, int tick, const std::vector<uint8_t>& playerData = {});
    void SendBytes(RoomProtocol::Message kind, size_t size);
    void KnockWithoutManners();

    HeadlessPlayer& _player;
    const RealtimeSettings _server;
    std::mt19937 _random;
    size_t _trick = 0;
    int _cutBefore = 0;
    bool _mustBeCut = false;
    std::chrono::steady_clock::time_point _triedAt;
    std::string _problem;
};

}  // namespace Ostrels

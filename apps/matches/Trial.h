#pragma once
#include <functional>
#include <string>

#include "apps/matches/BadLine.h"

namespace Ostrels {

class BattleContent;

struct TrialOptions {
    int Count = 1;
    LineQuality Line;
    bool Rejoin = false;    // one player crashes in the middle of a turn and comes back
    bool Spectate = false;  // somebody comes to watch in the middle
    bool Cheat = false;     // one player tries all sorts of things first
    uint32_t Seed = 1;      // of the teams and of the line
};

struct TrialReport {
    int Match = 0;
    int Players = 0;
    int Spectators = 0;
    int Rejoins = 0;
    int Dismissals = 0;  // of the cheat
    int Ticks = 0;
    bool AreChecksumsEqual = false;
    std::string Result;
    std::string Problem;  // empty when all honest peers agree with each other and with the server

    std::string ToString() const;  // a JSON object
};

// Plays matches over a real room server, as fast as both sides can. True when no match had a problem.
bool PlayTrial(const BattleContent& content, const TrialOptions& options,
               const std::function<void(const TrialReport&)>& onPlayed);

}  // namespace Ostrels

#pragma once
#include <cstdint>
#include <string>

#include "services/game/GameContent.h"

namespace Ostrels::Online {

// Where a player stands among all others.
struct LadderPlace {
    int64_t Rating = 0;
    std::string Rank;      // empty until the placement matches are played
    int64_t Division = 0;  // counts down to 1, the best of a rank
    int64_t Points = 0;    // within the division
    int64_t StreakWins = 0;
    int64_t Protection = 0;  // defeats left that can't take the rank back
    int64_t Placements = 0;  // ranked matches played in this season; the first of them find the place

    bool IsOnPlacements(const GameContent& content) const { return Placements < content.Placements; }
    // Higher is better; the leaderboard's order.
    int64_t Standing(const GameContent& content) const;
};

enum class Outcome { Loss, Draw, Win };

LadderPlace PlaceAfterMatch(const GameContent& content, LadderPlace place, int64_t opponentRating, Outcome outcome);

}  // namespace Ostrels::Online

#include "services/game/Ladder.h"

#include <algorithm>
#include <cmath>

namespace Ostrels::Online {

namespace {

size_t IndexOf(const GameContent& content, const std::string& rank) {
    const auto found = std::ranges::find(content.Ranks, rank, &GameContent::Rank::Id);
    return found == content.Ranks.end() ? 0 : found - content.Ranks.begin();
}

void EnterRank(LadderPlace& place, const GameContent::Rank& rank, int64_t division) {
    place.Rank = rank.Id;
    place.Division = division;
}

void Promote(const GameContent& content, LadderPlace& place, const GameContent::Rank& rank) {
    const size_t index = IndexOf(content, rank.Id);
    if (place.Division > 1) {
        --place.Division;
    } else if (index + 1 < content.Ranks.size()) {
        EnterRank(place, content.Ranks[index + 1], content.Ranks[index + 1].Divisions);
    } else {
        place.Points = rank.PointsCap;
        return;
    }
    place.Points -= rank.PointsCap;
    place.Protection = content.GetRank(place.Rank).Protection;
}

void Demote(const GameContent& content, LadderPlace& place, const GameContent::Rank& rank) {
    const size_t index = IndexOf(content, rank.Id);
    if (place.Protection > 0) {
        --place.Protection;
        place.Points = 0;
    } else if (place.Division < rank.Divisions) {
        ++place.Division;
        place.Points = std::max<int64_t>(place.Points + rank.PointsCap, 0);
    } else if (index > 0) {
        EnterRank(place, content.Ranks[index - 1], 1);
        place.Points = std::max<int64_t>(place.Points + content.Ranks[index - 1].PointsCap, 0);
    } else {
        place.Points = 0;
    }
}

}  // namespace

int64_t LadderPlace::Standing(const GameContent& content) const {
    if (IsOnPlacements(content)) return 0;
    constexpr int64_t perDivision = 10'000, perRank = 100 * perDivision;
    return (static_cast<int64_t>(IndexOf(content, Rank)) + 1) * perRank - Division * perDivision + Points;
}

LadderPlace PlaceAfterMatch(const GameContent& content, LadderPlace place, int64_t opponentRating, Outcome outcome) {
    const GameContent::Rank rank = content.GetRank(place.Rank);
    const double score = outcome == Outcome::Win ? 1 : outcome == Outcome::Draw ? 0.5 : 0;
    const double expected = 1 / (1 + std::pow(10, static_cast<double>(opponentRating - place.Rating) / 400));
    const double surprise = score - expected;
    const bool wasOnPlacements = place.IsOnPlacements(content);
    // Placement matches have to find the right place quickly.
    place.Rating = std::max<int64_t>(place.Rating + std::lround(rank.K * surprise * (wasOnPlacements ? 2 : 1)), 0);
    place.StreakWins = outcome == Outcome::Win ? place.StreakWins + 1 : 0;

    // Counted on after the placements, by which the game tells the match that ends them from the later ones.
    ++place.Placements;
    if (wasOnPlacements) {
        if (place.IsOnPlacements(content)) return place;
        size_t found = 0;
        while (found + 1 < content.Ranks.size() && content.Ranks[found + 1].Center <= place.Rating) ++found;
        EnterRank(place, content.Ranks[found], content.Ranks[found].Divisions);
        return place;
    }
    int64_t points = std::lround(2 * rank.Points * surprise);
    if (outcome == Outcome::Win) points = std::max<int64_t>(points, 1);
    if (outcome == Outcome::Loss) points = std::min<int64_t>(points, -1);
    place.Points += points;
    if (place.Points >= rank.PointsCap) Promote(content, place, rank);
    if (place.Points < 0) Demote(content, place, rank);
    return place;
}

}  // namespace Ostrels::Online

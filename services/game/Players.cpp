#include "services/game/Players.h"

#include <stdexcept>

#include "services/game/Season.h"

namespace Ostrels::Online {

using Common::JsonNode;

namespace {

constexpr char Columns[] =
    "SELECT users.id, nickname, created, avatar, COALESCE(items.key, ''), rating, rank, division, points, streak, "
    "protection, placements FROM users LEFT JOIN items ON items.id = users.avatar ";

PlayerRecord ReadRecord(const Row& row) {
    return {TextOf(row[0]),
            TextOf(row[1]),
            NumberOf(row[2]),
            TextOf(row[3]),
            TextOf(row[4]),
            {NumberOf(row[5]), TextOf(row[6]), NumberOf(row[7]), NumberOf(row[8]), NumberOf(row[9]), NumberOf(row[10]),
             NumberOf(row[11])}};
}

}  // namespace

PlayerRecord ReadPlayer(const Backend& backend, const std::string& id) {
    const auto rows = backend.Store.Run(std::string(Columns) + "WHERE users.id = ?", {id});
    if (rows.empty()) throw std::runtime_error("There is no player " + id);
    return ReadRecord(rows[0]);
}

void StorePlace(const Backend& backend, const std::string& id, const LadderPlace& place) {
    backend.Store.Run(
        "UPDATE users SET rating = ?, rank = ?, division = ?, points = ?, streak = ?, protection = ?, placements = ?, "
        "standing = ?, season = ? WHERE id = ?",
        {place.Rating, place.Rank, place.Division, place.Points, place.StreakWins, place.Protection, place.Placements,
         place.Standing(backend.Content), CurrentSeason(backend), id});
}

JsonNode DescribeLeaderboard(const Backend& backend) {
    const int64_t season = CurrentSeason(backend);
    JsonNode answer;
    answer.Add("total_players", NumberOf(backend.Store.Run(
                                    "SELECT COUNT(*) FROM users WHERE standing > 0 AND season = ?", {season})[0][0]));
    JsonNode& players = answer.Add("players", JsonNode(JsonNode::Kind::Array));
    for (const Row& row : backend.Store.Run(
             std::string(Columns) + "WHERE standing > 0 AND season = ? ORDER BY standing DESC, rating DESC LIMIT ?",
             {season, backend.Content.LeaderboardLength})) {
        const PlayerRecord record = ReadRecord(row);
        JsonNode player;
        player.Add("user_id", record.Id);
        player.Add("nickname", record.Nickname);
        player.Add("avatar_key", record.AvatarKey);
        player.Add("score", record.Place.Rating);
        player.Add("rank", record.Place.Rank);
        player.Add("division", record.Place.Division);
        player.Add("division_points", record.Place.Points);
        players.Append(std::move(player));
    }
    JsonNode& rewards = answer.Add("seasonal_rewards", JsonNode(JsonNode::Kind::Array));
    for (const auto& reward : backend.Content.SeasonalRewards) {
        JsonNode described;
        described.Add("id", reward.Id);
        described.Add("rank_id", reward.Rank);
        JsonNode& packages = described.Add("packages", JsonNode(JsonNode::Kind::Array));
        for (const std::string& package : reward.Packages) packages.Append(package);
        rewards.Append(std::move(described));
    }
    return answer;
}

}  // namespace Ostrels::Online

#pragma once
#include <string>
#include <vector>

#include "client/api/BackendService.h"

namespace Ostrels {

class ItemPackageData;

class LeaderboardDataItem : public AnswerRecord<LeaderboardDataItem> {
public:
    std::string UserId;
    std::string Username;
    std::string AvatarId;
    int32_t Points = 0;
    std::string RankString;
    int32_t Division = 0;
    int32_t DivisionPoints = 0;

    void Deserialize(const JsonNode& json) {
        ReadFields(json);
        if (Username.empty()) Username = "Tamer_" + std::to_string(Points);
        if (AvatarId.empty()) AvatarId = "avatar_b_001";
    }

    static constexpr std::tuple Fields{AnswerField{"user_id", &LeaderboardDataItem::UserId},
                                       AnswerField{"nickname", &LeaderboardDataItem::Username},
                                       AnswerField{"avatar_key", &LeaderboardDataItem::AvatarId},
                                       AnswerField{"score", &LeaderboardDataItem::Points},
                                       AnswerField{"rank", &LeaderboardDataItem::RankString},
                                       AnswerField{"division", &LeaderboardDataItem::Division},
                                       AnswerField{"division_points", &LeaderboardDataItem::DivisionPoints}};
};

/// What a rank earns at the end of the season.
class LeaderboardSeasonalReward : public AnswerRecord<LeaderboardSeasonalReward> {
public:
    std::string Id;
    std::string RankId;
    std::vector<std::string> PackageIds;

    /// Those that the game data knows.
    std::vector<const ItemPackageData*> Packages() const;

    static constexpr std::tuple Fields{AnswerField{"id", &LeaderboardSeasonalReward::Id},
                                       AnswerField{"rank_id", &LeaderboardSeasonalReward::RankId},
                                       AnswerField{"packages", &LeaderboardSeasonalReward::PackageIds}};
};

class LeaderboardData : public AnswerRecord<LeaderboardData> {
public:
    int32_t TotalPlayers = 0;
    std::vector<LeaderboardDataItem> Players;
    std::vector<LeaderboardSeasonalReward> SeasonalRewards;

    static constexpr std::tuple Fields{AnswerField{"total_players", &LeaderboardData::TotalPlayers},
                                       AnswerField{"players", &LeaderboardData::Players},
                                       AnswerField{"seasonal_rewards", &LeaderboardData::SeasonalRewards}};
};

class LeaderboardService : public BackendService {
public:
    static Handle<LeaderboardData> GetLeaderboard();
};

}  // namespace Ostrels

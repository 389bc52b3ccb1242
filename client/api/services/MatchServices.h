// Getting into a match, back into it, and what it gave.
#pragma once
#include <string>

#include "client/api/BackendService.h"
#include "client/api/services/ModifyItemsResponse.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

class MatchmakingService : public BackendService {
public:
    enum class QueueType : int32_t { None = 0, QuickPlay = 1, Ranked = 2, Private = 3, Test = 4, Practice = 5 };

    // True when the backend has done it. On failure BackendService::ErrorCodeOf tells why.
    static Handle<bool> QueueMatch(QueueType queueType, const std::string& teamId);
    static Handle<bool> CancelQueueMatch();
    /// Players with the same code meet.
    static Handle<bool> QueuePrivateMatch(const std::string& teamId, const std::string& code);
    static Handle<bool> CancelPrivateMatch(const std::string& code);
};

namespace MatchmakingExt {
/// "quickplay" and the like; empty for None and any other value.
std::string GetName(MatchmakingService::QueueType queueType);
/// None for any other text.
MatchmakingService::QueueType GetQueueType(std::string_view name);
}  // namespace MatchmakingExt

class MatchService : public BackendService {
public:
    struct MmrChange {
        int32_t Current = 0;
        int32_t New = 0;
    };
    struct RankChange {
        std::string Current;
        std::string New;
    };
    struct DivisionChange {
        int32_t CurrentDivision = 0;
        int32_t NewDivision = 0;
        int32_t CurrentDivisionPoints = 0;
        int32_t NewDivisionPoints = 0;
    };
    /// What a finished match gave; also the first value of the socket's event "match_rewards_ready".
    class MatchRewards : public AnswerRecord<MatchRewards> {
    public:
        std::shared_ptr<ModifyItemsResponse> Rewards;  // null when the answer tells of no rewards
        int32_t BattlePassExp = 0;
        MmrChange Mmr;
        RankChange Rank;
        DivisionChange Division;
        bool IsWinner = false;
        int32_t StreakWins = 0;
        int32_t ProtectionLeft = 0;
        int32_t PlacementsPlayed = 0;
        bool Promoted = false;
        bool Demoted = false;

        void Deserialize(const JsonNode& json);

        static constexpr std::tuple Fields{AnswerField{"battlepass_exp", &MatchRewards::BattlePassExp},
                                           AnswerField{"is_winner", &MatchRewards::IsWinner},
                                           AnswerField{"streak_wins", &MatchRewards::StreakWins},
                                           AnswerField{"protection_left", &MatchRewards::ProtectionLeft},
                                           AnswerField{"placements_played", &MatchRewards::PlacementsPlayed},
                                           AnswerField{"promoted", &MatchRewards::Promoted},
                                           AnswerField{"demoted", &MatchRewards::Demoted}};
    };

    /// An empty one when there is none.
    static Handle<BattleSetup> GetLastMatch();
    static Handle<MatchRewards> GetMatchRewards(const std::string& roomId);
};

}  // namespace Ostrels

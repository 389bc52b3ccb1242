#pragma once
#include <deque>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "common/json/JsonNode.h"
#include "services/game/Backend.h"
#include "services/game/Ladder.h"
#include "services/match/MatchTable.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels::Online {

// Brings players together, and settles what a match was worth when its result is known. Refusals are codes that the
// game's matchmaking knows.
class Matchmaking {
public:
    struct Ticket {
        std::string User;
        std::string Team;
        std::string Type;  // "quickplay", "ranked" or "private"
        std::string Name;  // of a private match, which both players give
        std::string GameVersion;
        std::string GameDataVersion;
        // --- Filled in on entering ---
        int64_t Since = 0;
        BattleSetup::SimUser Player;  // with the team as it was then
    };

    // Matches that ran when the server ended can't go on: they are over without a result.
    explicit Matchmaking(const Backend& backend);

    void Enter(Ticket ticket);
    void LeaveQueue(const std::string& user);
    void LeavePrivate(const std::string& user, const std::string& name);
    // Somebody's connection is gone: nobody should wait for them.
    void Forget(const std::string& user);
    // Makes the matches that can be made. To be called again and again.
    void Match();

    // {"room": the running match}, or nothing.
    Common::JsonNode LastMatch(const std::string& user) const;
    // Nothing until the match has ended, which all its players are told.
    Common::JsonNode Rewards(const std::string& user, const std::string& room) const;
    // May be called from any thread.
    void Settle(const Online::Match& match, const MatchResult& result);

private:
    bool FitTogether(const Ticket& one, const Ticket& other) const;
    void Begin(const Ticket& one, const Ticket* other);
    void EndForgotten();
    BattleSetup::SimUser MakeBot(const BattleSetup::SimUser& opponent) const;
    Common::JsonNode SettleFor(const std::string& user, const std::string& type, int64_t opponentRating,
                               Outcome outcome);

    // Tells players what their matches brought.
    void TellRewards();

    struct News {
        std::string User;
        std::string Room;
    };

    const Backend& _backend;
    std::vector<Ticket> _waiting;                        // in order of arrival
    std::deque<std::pair<int64_t, std::string>> _begun;  // when, and the room; the oldest first
    std::mutex _newsMutex;
    std::vector<News> _news;
};

}  // namespace Ostrels::Online

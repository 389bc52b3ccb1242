#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "common/json/JsonNode.h"

namespace Ostrels::Online {

// A match from the moment matchmaking made it until its result is known.
struct Match {
    std::string RoomId;
    Common::JsonNode Descriptor;       // as the players get it; BattleSetup::Deserialize reads it. It names no stages
    std::vector<std::string> Players;  // ids of the users that are people, in the descriptor's order
};

// A match that takes longer was given up by everybody.
constexpr int64_t LongestMatchSeconds = 3 * 60 * 60;

struct MatchResult {
    int WinnerTeam = -1;     // index in the descriptor's teams; -1 is a draw
    bool Abandoned = false;  // it was never played to an end: nobody wins, nobody gets anything
};

// Where matchmaking and the match rooms meet: the one makes matches, the others play them and tell how they ended.
// May be used from any thread.
class MatchTable {
public:
    using Authenticator = std::function<std::string(const std::string& accessToken)>;
    using ResultNotice = std::function<void(const Match&, const MatchResult&)>;

    // Set once, before anybody else uses the table. Both are called on the thread of whoever asks or reports.
    void Connect(Authenticator authenticate, ResultNotice onEnded) {
        _authenticate = std::move(authenticate);
        _onEnded = std::move(onEnded);
    }

    // The id of the user to whom a valid access token belongs; empty for any other text.
    std::string FindUser(const std::string& accessToken) const {
        return _authenticate ? _authenticate(accessToken) : std::string();
    }

    void Add(Match match);
    // None when there is no such match or it has ended.
    std::optional<Match> Find(const std::string& roomId) const;
    // Ends the match, which then waits to be settled. Only the first result of a match counts; false for any other.
    bool End(const std::string& roomId, const MatchResult& result);
    // Has rewards, ranks and last matches brought up to date for whatever has ended. May take long. What fails, as with
    // a busy store, waits for the next call; false then.
    bool Settle();
    bool HasUnsettled() const;
    // Both at once.
    bool Report(const std::string& roomId, const MatchResult& result) {
        return End(roomId, result) && (Settle(), true);
    }

private:
    Authenticator _authenticate;
    ResultNotice _onEnded;
    mutable std::mutex _mutex;
    std::map<std::string, Match> _running;
    std::vector<std::pair<Match, MatchResult>> _ended;
};

}  // namespace Ostrels::Online

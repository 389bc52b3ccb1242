/*
 * Plays a number of matches against a room server in the same process and reports on each of them.
 * PlayTrial sets up the backend, the server and the bad line, then drives up to 16 matches in turn
 * on its own thread. Each match owns its peers, updates them until all have followed the
 * simulation some way past the end and the server has delivered a result, and then compares what
 * they saw. The backend stands between the two sides: matches take tokens from it and read results
 * that the server's match table puts there.
 */
#include "apps/matches/Trial.h"

#include <chrono>
#include <mutex>
#include <random>
#include <thread>

#include "apps/matches/Cheat.h"
#include "apps/matches/HeadlessPlayer.h"
#include "common/RandomId.h"
#include "common/json/JsonNode.h"
#include "services/match/Descriptor.h"
#include "services/match/RoomServer.h"
#include "simulation/rules/setup/BattleSetup.h"

namespace Ostrels {

using Common::JsonNode;
using Online::Match;
using Online::MatchResult;
using Clock = std::chrono::steady_clock;

namespace {

constexpr int AtOnce = 16;
constexpr int MiddleOfMatch = 1500;                 // ticks
constexpr int TicksAfterEnd = 60;                   // that everybody follows for certain
constexpr auto Patience = std::chrono::minutes(5);  // only guards against hanging

// What the rest of the services does in earnest.
class Backend {
public:
    // Both callbacks hold this, so the backend must stay at its address and outlive whoever uses
    // the table. They take the same mutex as MakeToken and ResultOf, which the matches call.
    Backend() {
        Table.Connect([this](const std::string& token) { return UserOf(token); },
                      [this](const Match& match, const MatchResult& result) {
                          const std::lock_guard lock(_mutex);
                          _results[match.RoomId] = result;
                      });
    }
    std::string MakeToken(const std::string& user) {
        const std::lock_guard lock(_mutex);
        std::string token = Common::RandomId();
        _users[token] = user;
        return token;
    }
    std::optional<MatchResult> ResultOf(const std::string& room) {
        const std::lock_guard lock(_mutex);
        const auto found = _results.find(room);
        return found == _results.end() ? std::nullopt : std::optional(found->second);
    }

    Online::MatchTable Table;

private:
    std::string UserOf(const std::string& token) {
        const std::lock_guard lock(_mutex);
        const auto found = _users.find(token);
        return found == _users.end() ? "" : found->second;
    }

    std::mutex _mutex;
    std::map<std::string, std::string> _users;  // by token
    std::map<std::string, MatchResult> _results;
};

// One match with its peers: index 0 and 1 are the players, anything after them watches. Index 0 is
// the measure for all others and is never the cheat.
class TrialMatch {
public:
    TrialMatch(const BattleContent& content, Backend& backend, RealtimeSettings server, const TrialOptions& options,
               int number)
        : _content(content), _backend(backend), _server(std::move(server)), _options(options) {
        _report.Match = number;
        const std::string name = std::to_string(number);
        BattleSetup setup;
        setup.RoomId = _room = "trial-" + name;
        setup.MatchType = "quickplay";
        // Seed 2 and match 7 give 2007, so the teams depend on these two numbers and not on the
        // order in which matches run.
        SimKit::RandomGenerator random{options.Seed * 1000 + static_cast<uint32_t>(number)};
        setup.PopulateWithRandomPlayers(content.GameData(), {{"ada-" + name, "Ada"}, {"ben-" + name, "Ben"}}, &random);
        // The users named here are the ones whose tokens Join asks for below.
        _backend.Table.Add({setup.RoomId, Online::DescribeMatch(setup), {"ada-" + name, "ben-" + name}});
        for (const char* user : {"ada-", "ben-"}) Join(user + name);
        // The cheat keeps a reference to the player. It stays valid when a spectator is added,
        // because the vector holds pointers and the players themselves don't move.
        if (options.Cheat) _cheat = std::make_unique<Cheat>(*_peers[1], _server, options.Seed);
    }

    // False when nothing happened.
    bool Update() {
        bool hasMoved = false;
        // Update stands on the left of ||, so it runs for each peer even after another has moved.
        for (const auto& peer : _peers) hasMoved = peer->Update() || hasMoved;
        if (hasMoved) _lastMove = Clock::now();
        if (_cheat) _cheat->Update();
        // The second player crashes, unless it is the cheat; then it is the first, so that the
        // cheat's cuts and the crash hit different players.
        HeadlessPlayer& unlucky = *_peers[_cheat ? 0 : 1];
        if (_options.Rejoin && !_hasCrashed && unlucky.Tick() > MiddleOfMatch && unlucky.IsInTurn()) {
            _hasCrashed = true;
            unlucky.Crash();
        }
        // The size is 2 only until the spectator has joined, which keeps it to one.
        if (_options.Spectate && _peers.size() == 2 && _peers[0]->Tick() > MiddleOfMatch)
            Join("cleo-" + std::to_string(_report.Match));
        return hasMoved;
    }

    bool IsOver() const {
        // A match that has stood still for five minutes is given up, finished or not, so Conclude
        // can't count on an end or a result.
        if (Clock::now() - _lastMove > Patience) return true;
        const int tick = _peers[0]->Tick();
        // With an end at tick 3000, all peers must stand at the same tick, 3060 or later. A peer
        // that is cut or still catching up has another tick and holds the match open. The equal
        // ticks are also what makes the final checksums comparable.
        for (const auto& peer : _peers)
            if (peer->Result().EndTick == 0 || peer->Tick() != tick || tick < peer->Result().EndTick + TicksAfterEnd)
                return false;
        return _backend.ResultOf(_room).has_value();
    }

    TrialReport Conclude() {
        const HeadlessPlayer& first = *_peers[0];
        _report.Players = 2;
        _report.Spectators = static_cast<int>(_peers.size()) - 2;
        _report.Ticks = first.Result().EndTick;
        _report.Result = first.Result().Text;
        // This is only the starting value; Judge can turn it to false but never back to true.
        _report.AreChecksumsEqual = first.Tick() > 0;
        for (size_t i = 0; i < _peers.size(); ++i) {
            const HeadlessPlayer& peer = *_peers[i];
            if (_cheat && i == 1) {
                // The cheat is not judged, since being thrown out repeatedly is its purpose; only
                // its dismissals are reported.
                _report.Dismissals = peer.TimesDismissed();
                continue;
            }
            _report.Rejoins += peer.Rejoins();
            // The first peer is judged against itself too, which still finds a missing end or
            // checksum errors of its own.
            Judge(peer, first, "peer " + std::to_string(i + 1));
        }
        const std::optional<MatchResult> result = _backend.ResultOf(_room);
        if (!result || result->Abandoned || result->WinnerTeam != first.Result().WinnerTeam)
            Complain("the server knows another result");
        if (_options.Rejoin && !_hasCrashed) Complain("nobody had to rejoin");
        if (_options.Spectate && _report.Spectators == 0) Complain("nobody came to watch");
        if (_cheat && !_cheat->Problem().empty()) Complain(_cheat->Problem());
        return _report;
    }

private:
    void Join(const std::string& user) {
        RealtimeSettings settings = _server;
        settings.UserId = settings.Nickname = user;
        settings.Token = _backend.MakeToken(user);
        _peers.push_back(std::make_unique<HeadlessPlayer>(_content, settings, _room));
    }
    void Judge(const HeadlessPlayer& peer, const HeadlessPlayer& first, const std::string& name) {
        if (peer.Result().EndTick == 0)
            return Complain(name + " did not see the end; tick " + std::to_string(peer.Tick()) + " " +
                            peer.LastProblem());
        if (peer.Result().Text != first.Result().Text || peer.Result().EndTick != first.Result().EndTick)
            Complain(name + " saw another end: " + peer.Result().Text);
        // The ticks are compared before the checksums, because states of different ticks differ
        // even when both peers compute correctly.
        bool isEqual = peer.ChecksumErrors() == 0 && peer.Tick() == first.Tick() && peer.Checksum() == first.Checksum();
        // Only frames that both peers recorded are compared; somebody who joined late may lack the
        // early ones.
        for (const auto& [frame, checksum] : peer.Checksums())
            if (const auto other = first.Checksums().find(frame); other != first.Checksums().end())
                isEqual = isEqual && other->second == checksum;
        if (isEqual) return;
        _report.AreChecksumsEqual = false;
        Complain(name + " computed something else");
    }
    // Problems add up, parted by semicolons, so a later one does not hide the first.
    void Complain(const std::string& problem) { _report.Problem += (_report.Problem.empty() ? "" : "; ") + problem; }

    const BattleContent& _content;
    Backend& _backend;
    const RealtimeSettings _server;
    const TrialOptions& _options;
    std::string _room;
    std::vector<std::unique_ptr<HeadlessPlayer>> _peers;  // players, then spectators
    std::unique_ptr<Cheat> _cheat;                        // plays as the second
    bool _hasCrashed = false;
    // Counts from the creation of the match, so one that never gets going runs out of patience as
    // well.
    Clock::time_point _lastMove = Clock::now();
    TrialReport _report;
};

}  // namespace

std::string TrialReport::ToString() const {
    JsonNode node;
    node.Add("match", Match);
    node.Add("players", Players);
    node.Add("spectators", Spectators);
    node.Add("rejoins", Rejoins);
    node.Add("ticks", Ticks);
    node.Add("checksums", AreChecksumsEqual ? "equal" : "different");
    node.Add("result", Result);
    // Dismissals and problems appear only when there are some; the other fields are always
    // written.
    if (Dismissals > 0) node.Add("dismissals", Dismissals);
    if (!Problem.empty()) node.Add("problem", Problem);
    return node.ToText();
}

bool PlayTrial(const BattleContent& content, const TrialOptions& options,
               const std::function<void(const TrialReport&)>& onPlayed) {
    // The order of declarations matters: the server uses the table and the line leads to the
    // server, so they are destroyed in reverse, the line first and the backend last.
    Backend backend;
    Online::RoomServer server(backend.Table, content, {.FollowsClock = false});
    server.Start();
    LineQuality quality = options.Line;
    quality.Seed = options.Seed;
    const BadLine line(server.Port(), quality);
    RealtimeSettings settings;
    settings.AppId = "trial";
    settings.Server = "127.0.0.1";
    // The players get the port of the line and not that of the server, so all their traffic passes
    // through the delay and loss.
    settings.Port = line.Port();
    settings.Certificate = server.PublicCertificate();

    std::vector<std::unique_ptr<TrialMatch>> running;
    bool isSound = true;
    // With a count of 20, 16 matches start at once and the other 4 as places become free.
    // ++started makes the numbers begin at 1.
    for (int started = 0; started < options.Count || !running.empty();) {
        while (started < options.Count && running.size() < AtOnce)
            running.push_back(std::make_unique<TrialMatch>(content, backend, settings, options, ++started));
        bool hasMoved = false;
        for (auto& match : running) hasMoved = match->Update() || hasMoved;
        // The predicate does work of its own: it concludes the match and reports it. That relies
        // on erase_if asking once for each element. Reports therefore come in the order in which
        // matches are found to be over, not by number.
        std::erase_if(running, [&](const auto& match) {
            if (!match->IsOver()) return false;
            const TrialReport report = match->Conclude();
            isSound = isSound && report.Problem.empty();
            onPlayed(report);
            return true;
        });
        // Sleeps only when no peer of any match has moved, so a busy trial runs without pauses.
        if (!hasMoved) std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return isSound;
}

}  // namespace Ostrels

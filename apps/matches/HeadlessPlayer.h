#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>

#include "client/match/realtime/RealtimeClient.h"
#include "client/match/session/MatchConnection.h"
#include "simulation/rules/setup/BattleContent.h"

namespace Ostrels {

// Somebody who plays or watches a match without a screen: connects, joins, decides by the rules of the bots, and comes
// back when the connection is lost.
class HeadlessPlayer : IRealtimeCallbacks {
public:
    struct Outcome {
        int EndTick = 0;  // 0 until the match is over
        std::string Text;
        int WinnerTeam = -1;
    };

    HeadlessPlayer(const BattleContent& content, RealtimeSettings settings, std::string room);
    ~HeadlessPlayer() override;

    // One pass of its main loop. False when nothing happened.
    bool Update();

    // As a crash would: nobody is told, and everything that the program knew is gone. The next Update starts it anew.
    void Crash();

    // As soon as the rules take it.
    void SurrenderSoon() { _isGivingUp = true; }

    int Tick() const;       // verified; 0 outside of the match
    bool IsInTurn() const;  // actions are being carried out
    const Outcome& Result() const { return _outcome; }
    uint64_t Checksum() const { return _game->VerifiedFrame().CalculateChecksum(); }
    // By frame, as the match itself took them; and those that the server told.
    const std::map<int, uint64_t>& Checksums() const { return _checksums; }
    int ChecksumErrors() const { return _checksumErrors; }
    int ChecksumsCompared() const { return _checksumsCompared; }
    int Rejoins() const { return _rejoins; }
    int TimesDismissed() const { return _timesDismissed; }
    /// Also without a reason, as the server does with what is no message at all.
    int TimesCut() const { return _timesCut; }
    const std::string& LastProblem() const { return _problem; }

    // For those who do not play fair.
    RealtimeClient& Client() { return *_client; }
    SimKit::Session* Game() { return _game.get(); }

private:
    void Connect();
    void Begin();
    void EndSession();
    void Think();

    void OnConnectedToMaster() override;
    void OnJoinedRoom() override;
    void OnJoinRoomFailed(int16_t code, const std::string& message) override;
    void OnDisconnected(DisconnectCause cause) override;
    void OnEvent(const RealtimeEvent& event) override;

    const BattleContent& _content;
    const RealtimeSettings _settings;
    const std::string _room;
    std::shared_ptr<RealtimeClient> _client;
    std::unique_ptr<SimKit::Session> _game;
    std::unique_ptr<MatchConnection> _connection;
    std::vector<SimKit::Subscription> _subscriptions;

    std::deque<SimKit::Input> _choices;
    std::pair<int, int> _decided{-1, -1};  // turn and phase
    Outcome _outcome;
    std::map<int, uint64_t> _checksums;
    int _checksumErrors = 0;
    int _checksumsCompared = 0;
    int _rejoins = 0;
    int _timesDismissed = 0;
    int _timesCut = 0;
    bool _wasInRoom = false;
    bool _isGivingUp = false;
    std::string _problem;
};

}  // namespace Ostrels

#pragma once
#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "services/match/MatchTable.h"
#include "simulation/kit/Session.h"
#include "simulation/rules/setup/BattleContent.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "wire/RoomProtocol.h"

namespace Ostrels::Online {

class MatchRoom;

// Somebody whose connection and account have been checked.
class RoomPeer {
public:
    virtual ~RoomPeer() = default;
    virtual void Send(RoomProtocol::Message kind, std::span<const uint8_t> message) = 0;
    void Send(RoomProtocol::Message kind, const Common::JsonNode& data);
    // Ends the connection. OnPeerGone follows, not from within this call.
    virtual void Dismiss(RoomProtocol::ByeCause cause, const std::string& text) = 0;

    std::string User;
    std::string Nickname;
    std::string AppVersion;
    MatchRoom* Room = nullptr;

    // --- In the match ---
    bool WantsMatch = false;
    bool IsInMatch = false;  // has got the opening and gets what is confirmed
    std::vector<int> Slots;  // that this peer plays; none for a spectator
    int Reached = 0;         // the tick up to which it has followed
    size_t ChecksumsTold = 0;
};

// One match and everybody in it. The room says which input acts in which tick and runs the match itself; of what the
// players send it believes nothing but their own choices.
class MatchRoom {
public:
    using Clock = std::chrono::steady_clock;

    // The player's request. Room options count for the one who makes the room.
    MatchRoom(MatchTable& table, const BattleContent& content, const Match& match, const Common::JsonNode& request);
    ~MatchRoom();
    MatchRoom(const MatchRoom&) = delete;

    const std::string& Name() const { return _setup->RoomId; }
    const std::string& GameVersion() const { return _setup->GameVersion; }
    bool HadUser(const std::string& user) const { return FindMember(user) != nullptr; }

    void Enter(RoomPeer& peer, bool created);
    // An inactive member may come back.
    void Leave(RoomPeer& peer, bool becomeInactive);
    void SetProperties(const Common::JsonNode& changed);

    void StartMatch(RoomPeer& peer);
    void ReceiveInputs(RoomPeer& peer, std::span<const uint8_t> message);
    void ReceiveReached(RoomPeer& peer, std::span<const uint8_t> message);

    // Runs what is due. Without a clock the match runs as fast as those who take part follow; true when it could go on
    // at once.
    bool Advance(Clock::time_point now, bool followsClock);
    bool IsLive() const { return _game && !_hasEnded; }
    // Nobody needs the room any more.
    bool IsDone(Clock::time_point now) const;

private:
    struct Member {
        int Actor;
        std::string User;
        std::string Nickname;
        RoomPeer* Peer;  // null while inactive
    };
    struct Checksum {
        int Frame;
        uint64_t Value;
        Clock::time_point MadeAt;
    };

    const Member* FindMember(const std::string& user) const;
    static Common::JsonNode Describe(const Member& member);
    void TellOthers(const RoomPeer& peer, RoomProtocol::Message kind, const Common::JsonNode& data);
    void BeginMatch();
    void Open(RoomPeer& peer);
    int TicksBehindClock(Clock::time_point now) const;
    int TicksDue(Clock::time_point now, bool followsClock) const;
    void RunTicks(int ticks);
    void Confirm();
    void TellChecksums(Clock::time_point now);
    void End(const MatchResult& result);

    MatchTable& _table;
    const BattleContent& _content;
    std::shared_ptr<const BattleSetup> _setup;
    const std::vector<std::string> _humans;  // by slot
    std::map<std::string, std::string> _properties;
    std::chrono::milliseconds _emptyTtl;

    std::vector<Member> _members;
    int _lastActor = 0;
    Clock::time_point _emptySince = Clock::now();

    RuntimeConfig _config;
    std::unique_ptr<SimKit::Session> _game;
    std::vector<SimKit::Subscription> _subscriptions;
    Clock::time_point _startedAt;  // moved whenever the match did not follow the clock
    int _confirmedTick = 0;        // told to everybody
    std::vector<Checksum> _checksums;
    bool _hasEnded = false;
    Clock::time_point _endedAt;
    int _endTick = 0;

    // Who comes back after the end still wants to see how it ended: an earlier state, and what was confirmed since.
    std::vector<uint8_t> _earlierState;
    std::vector<std::vector<uint8_t>> _confirmedSince;
};

}  // namespace Ostrels::Online

#pragma once
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "simulation/kit/Frame.h"
#include "simulation/kit/Notifications.h"

namespace SimKit {

// What reached one player's slot for one tick. Nothing is repeated: a tick without an entry has no choice.
struct PlayerTickInput {
    Input Choice;
    std::shared_ptr<const Command> Sent;         // may be null
    std::shared_ptr<std::vector<uint8_t>> Data;  // the player's record, in the one tick in which it arrives
    uint32_t Number = 0;                         // counts what this player sent; 0 = not sent by a follower
};

enum class SessionRole {
    Authority,  // says which input acts in which tick: a local battle, or the room of an online one
    Follower    // runs what the authority has confirmed, and predicts ahead of it
};

struct SessionSettings {
    SessionRole Role = SessionRole::Authority;
    std::vector<int> LocalPlayers;  // the slots that are polled, none for a spectator; a follower learns its own from
                                    // the opening
    int PredictionWindow = 0;       // ticks that a follower may simulate ahead of the confirmed ones; 0 = none
    int ChecksumInterval = 300;     // ticks between the checksums that an authority sends along; 0 = none
    bool KeepInputs = true;         // for SerializeInputs
    int64_t StartTimeout = 10'000'000;      // microseconds that a follower waits for the opening before it reports
                                            // Disconnected; 0 = for ever
    std::shared_ptr<Notifications> Notify;  // null: the session makes its own
};

// Makes a match from the configuration that the authority sent. Null when it can't be used.
using MatchFactory = std::function<std::unique_ptr<MatchContext>(std::span<const uint8_t> configuration, int players)>;

// Runs one match. The verified frame advances over ticks whose inputs are all known; the predicted frame runs up to
// the window ahead of it with the inputs known so far, and is computed anew when others arrive. The owner advances it
// and calls everything from one thread.
//
// Online, the room's session is the authority and the players' and spectators' sessions follow it. They exchange four
// kinds of messages, which the transport carries in order and without loss, and never looks into:
//
//     authority.WriteOpening()       ->  follower.Open()                  once for each peer that starts, returns,
//     watches authority.TakeConfirmations()  ->  follower.ReceiveConfirmations()  the same bytes to every peer, from
//     its opening on follower.TakeInputs()          ->  authority.ReceiveInputs()        whenever there are some a
//     reason to end                ->  follower.ReportDisconnect()
class Session {
public:
    Session(std::unique_ptr<MatchContext> context, SessionSettings settings);
    // A follower whose match begins with the authority's opening. Until then it has no frames.
    Session(MatchFactory factory, SessionSettings settings);
    ~Session();
    Session(const Session&) = delete;

    const std::shared_ptr<Notifications> Notify;

    // --- Running ---
    void Advance(int64_t microseconds);  // runs the ticks that have become due; nothing while paused
    void AdvanceTicks(int ticks);
    bool Paused = false;

    // Microseconds from sending an input to its confirmation, as the transport measures it. A follower keeps so far
    // ahead of the authority that its choices come in time.
    void SetRoundTrip(int64_t microseconds) { _roundTrip = microseconds; }

    // --- Frames ---
    // Null before the opening. Both stay where they are until the session ends or is opened anew.
    Frame* FindFrame(bool verified) const { return verified || !_predicted ? _verified.get() : _predicted.get(); }
    Frame& VerifiedFrame() const { return *_verified; }
    Frame& PredictedFrame() const { return *FindFrame(false); }
    MatchContext& Context() const { return *_context; }
    bool IsPredicted() const { return _settings.PredictionWindow > 0; }
    FP Alpha() const;  // the part of the next tick that has passed, for movement between two ticks

    // A copy to which questions may be put that draw random numbers or allocate. Each call makes it anew.
    Frame& ScratchFrame(bool verified);

    // --- Local players ---
    // They are asked for their choices through Notify->InputPolled. What is sent for a slot that isn't local goes
    // nowhere, so a spectator may send, too.
    const std::vector<int>& LocalPlayers() const { return _settings.LocalPlayers; }  // empty: a spectator
    void SendCommand(int player, std::unique_ptr<Command> command);  // goes with the next tick that has none
    void SendPlayerData(int player, std::vector<uint8_t> data);

    // --- The authority's side of an online match ---
    // Everything that a peer needs to join now: configuration, state with its checksum, and the slots that it plays.
    std::vector<uint8_t> WriteOpening(std::span<const int> localPlayers);
    // What was confirmed since the last call, empty when no tick ran. Calling it every few ticks is enough; as soon as
    // HasInputsToConfirm, somebody waits for it.
    std::vector<uint8_t> TakeConfirmations();
    bool HasInputsToConfirm() const;

    enum class Answer {
        Accepted,
        Damaged,  // not what TakeInputs writes: the peer is broken or hostile. None of it is used.
        Refused,  // for a slot that the peer doesn't play, or player data that CheckPlayerData turned down
        TooMany   // more than MaxWaitingInputs wait for their tick; the rest is dropped
    };
    // The peer's slots must be those that its opening named. Inputs act in the tick they were made for, or in the next
    // one when that has passed, one a player and tick.
    Answer ReceiveInputs(std::span<const int> peersPlayers, std::span<const uint8_t> message);
    static constexpr size_t MaxWaitingInputs = 64;  // of one player
    static constexpr int MaxTicksAhead = 180;       // an input made for a later tick acts there at the latest
    // Says whether the data may stand for that player. Without it any data does.
    std::function<bool(int player, std::span<const uint8_t> data)> CheckPlayerData;

    // --- The follower's side ---
    // Also in the middle of a match, in which case Resynchronised follows. False leaves the session as it was.
    bool Open(std::span<const uint8_t> opening);
    // False for damaged bytes or a gap: ask for a new opening.
    bool ReceiveConfirmations(std::span<const uint8_t> message);
    std::vector<uint8_t> TakeInputs();  // empty when there is nothing to send
    void ReportDisconnect(const std::string& reason);

    // --- Scripts and recordings ---
    // An input for a tick that has not run yet; refused otherwise.
    bool AddInput(int player, int tick, PlayerTickInput input);
    void ConfirmTicks(int lastTick);      // no more inputs will come for ticks up to this one
    std::vector<uint8_t> TakeSnapshot();  // of the verified frame, with its checksum
    // False leaves the session as it was. Not from within notifications.
    bool Restore(std::span<const uint8_t> snapshot);
    // All entries since the start or the restored snapshot. A session that reads them and confirms the same ticks
    // reaches the same frame.
    void SerializeInputs(BitStream& stream);

private:
    using TickInputs = std::map<int, PlayerTickInput>;  // by player
    struct PendingInput {                               // made here, not confirmed yet
        int Player;
        int Tick;  // the one it was made for, or a later one
        PlayerTickInput Input;
        int MadeAt = 0;
        bool IsSent = false;
    };
    struct EventKey {
        int Id;
        uint64_t Contents;
        int Occurrence;  // equal events may be raised several times in one tick
        auto operator<=>(const EventKey&) const = default;
    };
    struct LocalPlayer {
        std::deque<std::unique_ptr<Command>> Commands;  // to be sent
        std::optional<std::vector<uint8_t>> Data;       // to be sent
        uint32_t InputsMade = 0;
    };

    bool IsFollower() const { return _settings.Role == SessionRole::Follower; }
    void UseContext(std::unique_ptr<MatchContext> context);
    void UseVerifiedFrame(std::unique_ptr<Frame> frame);
    static std::unique_ptr<Frame> ReadSnapshot(MatchContext& context, std::span<const uint8_t> snapshot);
    bool RunsAlready();
    int TicksFor(int64_t microseconds);
    int LeadTicks() const;
    void MakeLocalInputs(int tick);
    void TakeWaitingInputs(int tick);
    void PlanPendingInputs();
    void SimulateDueTicks();
    void SimulateTick(Frame& frame, int tick);
    void NoteChecksum();
    void CollectEvents(Frame& frame);
    void DropCollectedEvents();
    void TellWhatHappened();
    void SerializeInput(BitStream& stream, PlayerTickInput& input);
    bool SerializeTicks(BitStream& stream, std::map<int, TickInputs>& ticks, int after, int last);

    MatchFactory _factory;
    std::unique_ptr<MatchContext> _context;
    SessionSettings _settings;
    std::unique_ptr<Frame> _verified;
    std::unique_ptr<Frame> _predicted;
    std::unique_ptr<Frame> _scratch;
    bool _predictionIsStale = false;

    int _dueTick = 0;        // the newest tick that time has reached
    int _confirmedTick = 0;  // all inputs up to here are known
    int64_t _passed = 0;     // of the next tick, in microseconds / 65536
    int64_t _waited = 0;     // microseconds without an opening
    int64_t _roundTrip = 0;  // microseconds
    bool _started = false;
    bool _resynchronised = false;  // to be told
    bool _checksumFailed = false;  // to be told

    std::map<int, TickInputs> _inputs;  // by tick
    std::map<int, LocalPlayer> _localPlayers;
    std::vector<PendingInput> _pending;  // a follower's own, in the order in which they were made
    bool _hasFollowers = false;
    int _toldTick = 0;                                 // confirmed to the followers
    std::map<int, std::deque<PendingInput>> _waiting;  // from followers, by player
    std::map<int, uint64_t> _checksums;                // by tick: to be sent, or to be compared

    BitStream _eventForm;                          // kept for its buffer
    int _quietTick = 0;                            // events up to here are left out
    std::map<int, std::set<EventKey>> _delivered;  // by tick not yet verified
    std::vector<Event*> _events;                   // to be told after the view was updated
};

}  // namespace SimKit

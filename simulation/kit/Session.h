#pragma once
#include <map>
#include <set>

#include "simulation/kit/Frame.h"
#include "simulation/kit/Subscriptions.h"

namespace SimKit {

// What reached one player's slot for one tick. Nothing is repeated: a tick without an entry has no choice.
struct PlayerTickInput {
    Input Choice;
    std::shared_ptr<const Command> Sent;         // may be null
    std::shared_ptr<std::vector<uint8_t>> Data;  // the player's record, in the one tick in which it arrives
};

struct SessionSettings {
    int InputDelay = 0;             // ticks between polling a local choice and the tick it acts in
    int PredictionWindow = 0;       // ticks that may be simulated ahead of the inputs of others
    bool AllInputsLocal = true;     // nobody else sends inputs: every tick is verified at once
    std::vector<int> LocalPlayers;  // the slots that are polled
};

// Runs one match. The verified frame advances over ticks whose inputs are all known; the predicted frame runs up to
// the window ahead of it with the inputs known so far, and is computed anew when others arrive. The owner advances it
// and calls everything from one thread.
class Session {
public:
    Session(std::unique_ptr<MatchContext> context, SessionSettings settings);
    ~Session();
    Session(const Session&) = delete;

    // --- Running ---
    void Advance(int64_t microseconds);  // runs the ticks that have become due; nothing while paused
    void AdvanceTicks(int ticks);
    bool Paused = false;

    Frame& VerifiedFrame() const { return *_verified; }
    Frame& PredictedFrame() const { return _settings.PredictionWindow > 0 ? *_predicted : *_verified; }
    MatchContext& Context() const { return *_context; }

    // A copy to which questions may be put that draw random numbers or allocate. Each call makes it anew.
    Frame& ScratchFrame(bool verified);

    // --- Inputs ---
    // Asked once for each local slot and tick. Without it the tick has no choice.
    std::function<Input(int player, int tick)> PollInput;
    void SendCommand(int player, std::unique_ptr<Command> command);  // goes with the next tick that has none
    void SendPlayerData(int player, std::vector<uint8_t> data);

    // What came from others, or an empty entry in place of a local one that they did not accept. Refused for a tick
    // that is confirmed already.
    bool AddInput(int player, int tick, PlayerTickInput input);
    void ConfirmTicks(int lastTick);  // no more inputs will come for ticks up to this one; local ones act later, too
    // Called for each entry that a local player made, to be sent to the others.
    std::function<void(int player, int tick, const PlayerTickInput& input)> LocalInputMade;

    // --- Late joining and restoring ---
    std::vector<uint8_t> TakeSnapshot();  // of the verified frame
    // False leaves the session as it was. Not from within the session's notifications.
    bool Restore(std::span<const uint8_t> snapshot);
    // All entries since the start or the restored snapshot. A session that reads them and confirms the same ticks
    // reaches the same frame.
    void SerializeInputs(BitStream& stream);
    void SerializeInput(BitStream& stream, PlayerTickInput& input);  // one entry, as it travels between peers

    // --- What happened ---
    Publisher<Session&> Started;  // before the first tick
    Publisher<Session&> Destroyed;
    Publisher<Session&> Resynchronised;
    Publisher<Session&> ViewUpdated;  // after each advance, when the events have been delivered
    Publisher<Event&> EventRaised;    // once for each event, also when its tick is computed several times

    template <class E>
    [[nodiscard]] Subscription Subscribe(std::function<void(E&)> call, bool once = false) {
        if (static_cast<size_t>(E::ID) >= _byEvent.size()) _byEvent.resize(E::ID + 1);
        if (!_byEvent[E::ID]) _byEvent[E::ID] = std::make_unique<Publisher<Event&>>();
        return _byEvent[E::ID]->Subscribe([call = std::move(call)](Event& event) { call(static_cast<E&>(event)); },
                                          once);
    }

private:
    using TickInputs = std::map<int, PlayerTickInput>;  // by player
    struct EventKey {
        int Id;
        int32_t Hash;
        int Occurrence;  // equal events may be raised several times in one tick
        auto operator<=>(const EventKey&) const = default;
    };

    void MakeLocalInputs(int tick);
    void SimulateDueTicks();
    void SimulateTick(Frame& frame, int tick);
    void DeliverEvents(Frame& frame);

    std::unique_ptr<MatchContext> _context;
    SessionSettings _settings;
    std::unique_ptr<Frame> _verified;
    std::unique_ptr<Frame> _predicted;
    std::unique_ptr<Frame> _scratch;
    bool _predictionIsStale = false;

    int _dueTick = 0;        // the newest tick that time has reached
    int _confirmedTick = 0;  // all inputs up to here are known
    int64_t _unusedMicroseconds = 0;
    bool _started = false;

    std::map<int, TickInputs> _inputs;  // by tick
    std::map<int, std::vector<std::unique_ptr<Command>>> _commandsToSend;
    std::map<int, std::vector<uint8_t>> _dataToSend;
    std::map<int, std::set<EventKey>> _delivered;  // by tick not yet verified
    std::vector<std::unique_ptr<Publisher<Event&>>> _byEvent;
};

}  // namespace SimKit

/*
 * Turns inputs, ticks, openings and checksums into bytes and back, for both roles of a Session.
 * The authority queues what peers send in _waiting, moves it tick by tick into _inputs, and
 * reports ranges of confirmed ticks from there. A follower keeps its own inputs in _pending until
 * a confirmation settles them, and stores confirmed ones in _inputs. One routine serves reading
 * and writing for inputs and ticks, so both directions share one layout. _checksums has two uses:
 * on the authority it holds values to send, on a follower values to compare.
 */
#include "simulation/kit/Session.h"

// What the sessions of an online match exchange. Whatever is read was sent by somebody else: all of it is checked
// before any of it is used.
namespace SimKit {

namespace {
constexpr uint16_t OpeningForm = 1;             // changes when the messages do
constexpr int MostTicksInMessage = 100'000;     // half an hour at 60 ticks a second
constexpr uint32_t MostPlayerDataBytes = 8192;  // of one player
constexpr int TicksUntilGivenUp = 600;          // an input that was never confirmed: the authority has refused it
}  // namespace

// --- Pieces ---

void Session::SerializeInput(BitStream& stream, PlayerTickInput& input) {
    stream.Serialize(input.Number);
    input.Choice.Serialize(stream);

    // The kind of command: its factory's place plus one.
    const auto& factories = _context->CommandFactories;
    // Kind 0 means that there is no command; a command made by the third factory is written as 3.
    // Both sides must therefore hold the same factories in the same order, or a peer creates a
    // different command from the bytes.
    uint8_t kind = 0;
    if (const Command* sent = input.Sent.get()) {
        for (size_t i = 0; i < factories.size(); ++i) {
            const Command& factory = *factories[i];
            if (typeid(factory) == typeid(*sent)) kind = static_cast<uint8_t>(i + 1);
        }
    }
    if (stream.Writing() && input.Sent && kind == 0) return stream.Fail();  // others could not read it
    stream.Serialize(kind);
    // When reading, this keeps the index below within the factories. It must come before Create is
    // called.
    if (kind > factories.size()) return stream.Fail();
    if (kind > 0) {
        if (stream.Reading()) {
            std::shared_ptr<Command> read = factories[kind - 1]->Create();
            read->Serialize(stream);
            input.Sent = std::move(read);
        } else {
            const_cast<Command&>(*input.Sent).Serialize(stream);  // writing changes nothing
        }
    }

    bool hasData = input.Data != nullptr;
    stream.Serialize(hasData);
    if (!hasData) return;
    // The vector must exist before its size is taken below. Data of zero bytes stays distinct from
    // no data, because the flag is sent apart from the size.
    if (stream.Reading()) input.Data = std::make_shared<std::vector<uint8_t>>();
    uint32_t size = static_cast<uint32_t>(input.Data->size());
    stream.SerializeCount(size);
    // Checked before the resize, so that a size claimed by the message can't make this vector
    // larger than the limit.
    if (size > MostPlayerDataBytes) return stream.Fail();
    input.Data->resize(size);
    stream.SerializeRaw(input.Data->data(), size);
}

// Reading accepts only ticks after the one and up to the other.
bool Session::SerializeTicks(BitStream& stream, std::map<int, TickInputs>& ticks, int after, int last) {
    // With INT32_MAX as last, writing starts at the first entry and after is ignored. When
    // reading, the count worked out here is replaced by the one in the stream.
    const auto begin = stream.Writing() && last != INT32_MAX ? ticks.upper_bound(after) : ticks.begin();
    const auto end = ticks.upper_bound(last);
    uint32_t count = static_cast<uint32_t>(std::distance(begin, end));
    stream.SerializeCount(count, 5);
    auto next = begin;
    for (uint32_t i = 0; i < count && !stream.Failed(); ++i) {
        int32_t tick = stream.Writing() ? next->first : 0;
        // Writing works on copies, since the stream takes references it could change. The copies
        // share the command and data through their pointers.
        TickInputs inputs = stream.Writing() ? (next++)->second : TickInputs{};
        uint8_t players = static_cast<uint8_t>(inputs.size());
        stream.Serialize(tick);
        stream.Serialize(players);
        auto entry = inputs.begin();
        for (int j = 0; j < players && !stream.Failed(); ++j) {
            uint8_t player = stream.Writing() ? static_cast<uint8_t>(entry->first) : 0;
            PlayerTickInput input = stream.Writing() ? (entry++)->second : PlayerTickInput{};
            stream.Serialize(player);
            SerializeInput(stream, input);
            if (stream.Writing()) continue;
            // Fail ends both loops and makes the result false, but this entry still lands in the
            // map. A caller must discard the map on false, as ReceiveConfirmations does with its
            // local one.
            if (player >= Input::MAX_COUNT || tick <= after || tick > last) stream.Fail();
            ticks[tick][player] = std::move(input);
        }
    }
    return !stream.Failed();
}

// --- The authority ---

std::vector<uint8_t> Session::WriteOpening(std::span<const int> localPlayers) {
    // From here on NoteChecksum collects checksums; an authority that never wrote an opening
    // spends no time on them.
    _hasFollowers = true;
    BitStream stream;
    uint16_t form = OpeningForm;
    stream.Serialize(form);
    stream.Serialize(_context->DeltaTime.RawValue);
    int32_t playerCount = _context->PlayerCount;
    stream.Serialize(playerCount);
    uint8_t localCount = static_cast<uint8_t>(localPlayers.size());
    stream.Serialize(localCount);
    for (const int player : localPlayers) {
        uint8_t slot = static_cast<uint8_t>(player);
        stream.Serialize(slot);
    }
    // The configuration goes first because Open needs a context made from it before it can read
    // the snapshot.
    for (std::vector<uint8_t> part : {_context->WriteConfiguration(), TakeSnapshot()}) {
        uint32_t size = static_cast<uint32_t>(part.size());
        stream.SerializeCount(size);
        stream.SerializeRaw(part.data(), size);
    }
    return stream.TakeWritten();
}

Session::Answer Session::ReceiveInputs(std::span<const int> peersPlayers, std::span<const uint8_t> message) {
    BitStream stream(message);
    uint8_t count = 0;
    stream.Serialize(count);
    // The count is one byte, so a message makes room for 255 inputs at most.
    std::vector<PendingInput> read(count);
    for (PendingInput& input : read) {
        uint8_t player = 0;
        stream.Serialize(player);
        stream.Serialize(input.Tick);
        input.Player = player;
        SerializeInput(stream, input.Input);
        if (stream.Failed()) return Answer::Damaged;
    }
    if (stream.BytesLeft() != 0 || count == 0) return Answer::Damaged;
    // All inputs are checked before the first is queued, so one refused input keeps the whole
    // message out.
    for (const PendingInput& input : read) {
        if (!std::ranges::count(peersPlayers, input.Player)) return Answer::Refused;
        if (input.Input.Data && CheckPlayerData && !CheckPlayerData(input.Player, *input.Input.Data))
            return Answer::Refused;
    }
    for (PendingInput& input : read) {
        auto& waiting = _waiting[input.Player];
        // Inputs queued earlier in this loop stay queued when the limit is met, so TooMany may
        // mean that part of the message was taken.
        if (waiting.size() >= MaxWaitingInputs) return Answer::TooMany;
        // With 1000 ticks confirmed, an input made for tick 5000 is moved to 1180. Without the
        // limit it would hold up the player's later inputs, as only the front of the queue is
        // looked at.
        input.Tick = std::min(input.Tick, _confirmedTick + MaxTicksAhead);
        waiting.push_back(std::move(input));
    }
    return Answer::Accepted;
}

void Session::TakeWaitingInputs(int tick) {
    for (auto& [player, waiting] : _waiting) {
        // An input whose tick has passed meets this condition too and acts now. One made for a
        // later tick blocks those behind it, which keeps the order that followers rely on when
        // they drop pending inputs by number.
        if (waiting.empty() || waiting.front().Tick > tick) continue;
        // The player already has an input in this tick, so the waiting one stays at the front for
        // a later tick.
        if (const auto known = _inputs.find(tick); known != _inputs.end() && known->second.contains(player)) continue;
        AddInput(player, tick, std::move(waiting.front().Input));
        waiting.pop_front();
    }
}

bool Session::HasInputsToConfirm() const {
    const auto next = _inputs.upper_bound(_toldTick);
    return next != _inputs.end() && next->first <= _confirmedTick;
}

std::vector<uint8_t> Session::TakeConfirmations() {
    // Ticks without inputs count as well: from 120 to 126 with an entry only at 123, the message
    // names the whole range and carries one tick.
    if (_toldTick == _confirmedTick) return {};
    BitStream stream;
    stream.Serialize(_toldTick);
    stream.Serialize(_confirmedTick);
    SerializeTicks(stream, _inputs, _toldTick, _confirmedTick);
    uint32_t checksums = static_cast<uint32_t>(_checksums.size());
    stream.SerializeCount(checksums);
    for (auto [tick, checksum] : _checksums) {
        int32_t of = tick;
        stream.Serialize(of);
        stream.Serialize(checksum);
    }
    _checksums.clear();
    _toldTick = _confirmedTick;
    // Must follow the writing above, which reads these entries.
    if (!_settings.KeepInputs) _inputs.erase(_inputs.begin(), _inputs.upper_bound(_toldTick));
    return stream.TakeWritten();
}

// --- A follower ---

bool Session::Open(std::span<const uint8_t> opening) {
    BitStream stream(opening);
    uint16_t form = 0;
    stream.Serialize(form);
    if (form != OpeningForm) return false;
    FP deltaTime;
    stream.Serialize(deltaTime.RawValue);
    int32_t playerCount = 0;
    stream.Serialize(playerCount);
    uint8_t localCount = 0;
    stream.Serialize(localCount);
    std::vector<int> localPlayers;
    for (int i = 0; i < localCount; ++i) {
        uint8_t player = 0;
        stream.Serialize(player);
        localPlayers.push_back(player);
        if (player >= Input::MAX_COUNT) return false;
    }
    std::vector<uint8_t> parts[2];  // configuration, snapshot
    for (std::vector<uint8_t>& part : parts) {
        uint32_t size = 0;
        stream.SerializeCount(size);
        part.resize(size);
        stream.SerializeRaw(part.data(), size);
    }
    // The factory and ReadSnapshot get their parts only once the message has been read to its
    // exact end and its values are in range.
    if (stream.Failed() || stream.BytesLeft() != 0 || deltaTime <= 0 || deltaTime > 1 || playerCount < 0 ||
        playerCount > Input::MAX_COUNT)
        return false;

    std::unique_ptr<MatchContext> context;
    if (_factory) {
        context = _factory(parts[0], playerCount);
        if (!context) return false;
        context->DeltaTime = deltaTime;
    }
    // Everything that can be refused is done before any member changes, which is how a false
    // result leaves the running session as it was.
    std::unique_ptr<Frame> frame = ReadSnapshot(context ? *context : *_context, parts[1]);
    if (!frame) return false;
    // Also true for a first opening in the middle of a match, where the frame's number is above 0.
    // It has to be worked out before the frame is moved away.
    const bool again = _started || frame->Number() > 0;
    if (context) UseContext(std::move(context));
    _settings.LocalPlayers = std::move(localPlayers);
    _pending.clear();
    UseVerifiedFrame(std::move(frame));
    _resynchronised = again;
    return true;
}

bool Session::ReceiveConfirmations(std::span<const uint8_t> message) {
    if (!_verified) return false;
    BitStream stream(message);
    int32_t after = 0, last = 0;
    stream.Serialize(after);
    stream.Serialize(last);
    // A range may begin before _confirmedTick, but not after it: with 120 confirmed, a message
    // from 126 to 132 would leave 121 to 126 unknown.
    if (stream.Failed() || after < 0 || last <= after || last - after > MostTicksInMessage || after > _confirmedTick)
        return false;
    std::map<int, TickInputs> confirmed;
    if (!SerializeTicks(stream, confirmed, after, last)) return false;
    uint32_t count = 0;
    stream.SerializeCount(count, 12);
    std::map<int, uint64_t> checksums;
    for (uint32_t i = 0; i < count; ++i) {
        int32_t tick = 0;
        stream.Serialize(tick);
        stream.Serialize(checksums[tick]);
    }
    if (stream.Failed() || stream.BytesLeft() != 0) return false;

    for (auto& [tick, inputs] : confirmed) {
        if (tick <= _confirmedTick) continue;  // the opening held it already
        for (const auto& [player, input] : inputs)
            std::erase_if(_pending, [&](const PendingInput& pending) {
                // Sent in order, so everything up to this number has been dealt with.
                return pending.Player == player && pending.IsSent && pending.Input.Number <= input.Number;
            });
        _inputs[tick] = std::move(inputs);
    }
    // A checksum for a tick that the verified frame has already reached could no longer be
    // compared, so it is left out.
    for (const auto& [tick, checksum] : checksums)
        if (tick > _verified->Number()) _checksums[tick] = checksum;
    // The inputs must be in _inputs by now, since confirming says that no more will come for these
    // ticks. Planning comes last because it starts from _confirmedTick.
    ConfirmTicks(last);
    PlanPendingInputs();
    return true;
}

// What the authority has not put into the tick it was made for comes later, one a player and tick.
void Session::PlanPendingInputs() {
    // An input made at tick 100 is kept while 700 is confirmed and dropped at 701.
    std::erase_if(_pending, [&](const PendingInput& p) { return p.MadeAt + TicksUntilGivenUp < _confirmedTick; });
    std::map<int, int> free;  // next tick by player
    for (PendingInput& pending : _pending) {
        // With 100 confirmed, one player's inputs for ticks 99, 100 and 105 move to 101, 102 and
        // 105.
        int& next = free.try_emplace(pending.Player, _confirmedTick + 1).first->second;
        pending.Tick = std::max(pending.Tick, next);
        next = pending.Tick + 1;
    }
}

std::vector<uint8_t> Session::TakeInputs() {
    uint8_t count = 0;
    BitStream stream;
    // Holds the first byte for the count, which is known only after the loop and is then put into
    // message[0].
    stream.Serialize(count);
    for (PendingInput& pending : _pending) {
        // Inputs beyond 255 stay unsent and go with the next call. Those sent remain in _pending
        // until they are confirmed or given up.
        if (pending.IsSent || count == UINT8_MAX) continue;
        uint8_t player = static_cast<uint8_t>(pending.Player);
        stream.Serialize(player);
        stream.Serialize(pending.Tick);
        SerializeInput(stream, pending.Input);
        pending.IsSent = true;
        ++count;
    }
    if (count == 0) return {};
    std::vector<uint8_t> message = stream.TakeWritten();
    message[0] = count;
    return message;
}

void Session::NoteChecksum() {
    const int tick = _verified->Number();
    if (!IsFollower()) {
        // With an interval of 300, ticks 300, 600 and so on are noted, and TakeConfirmations sends
        // each once.
        if (_hasFollowers && _settings.ChecksumInterval > 0 && tick % _settings.ChecksumInterval == 0)
            _checksums[tick] = _verified->CalculateChecksum();
        return;
    }
    const auto expected = _checksums.find(tick);
    if (expected == _checksums.end()) return;
    // A difference only sets the flag here; the frame is left as it is.
    if (_verified->CalculateChecksum() != expected->second) _checksumFailed = true;
    _checksums.erase(expected);
}

void Session::ReportDisconnect(const std::string& reason) {
    Notify->Disconnected.Publish(*this, reason);
}

}  // namespace SimKit

#include "simulation/kit/Session.h"

namespace SimKit {

Session::Session(std::unique_ptr<MatchContext> context, SessionSettings settings)
    : _context(std::move(context)), _settings(std::move(settings)), _verified(_context->CreateFrame()) {
    if (_settings.PredictionWindow > 0) {
        _predicted = _context->CreateFrame();
        _predicted->SetVerified(false);
    }
}

Session::~Session() {
    Destroyed.Publish(*this);
}

void Session::Advance(int64_t microseconds) {
    if (Paused) return;
    const int64_t tickLength = _context->DeltaTime.RawValue * 1000000;  // in microseconds / 65536
    _unusedMicroseconds += microseconds * 65536;
    const int64_t ticks = _unusedMicroseconds / tickLength;
    _unusedMicroseconds -= ticks * tickLength;
    AdvanceTicks(static_cast<int>(ticks));
}

void Session::AdvanceTicks(int ticks) {
    if (Paused) return;
    if (!_started) {
        _started = true;
        Started.Publish(*this);
    }
    if (_settings.AllInputsLocal) {
        for (; ticks > 0; --ticks) {
            MakeLocalInputs(++_dueTick);
            ConfirmTicks(_dueTick);
            SimulateDueTicks();
        }
    } else {
        for (; ticks > 0; --ticks) MakeLocalInputs(++_dueTick);
        SimulateDueTicks();
    }
    ViewUpdated.Publish(*this);
}

void Session::MakeLocalInputs(int tick) {
    for (const int player : _settings.LocalPlayers) {
        PlayerTickInput made;
        if (PollInput) made.Choice = PollInput(player, tick);
        auto& commands = _commandsToSend[player];
        if (!commands.empty()) {
            made.Sent = std::move(commands.front());
            commands.erase(commands.begin());
        }
        if (const auto data = _dataToSend.find(player); data != _dataToSend.end()) {
            made.Data = std::make_shared<std::vector<uint8_t>>(std::move(data->second));
            _dataToSend.erase(data);
        }
        if (made.Choice == Input{} && !made.Sent && !made.Data) continue;
        const int actsAt = tick + _settings.InputDelay;
        if (LocalInputMade) LocalInputMade(player, actsAt, made);
        AddInput(player, actsAt, std::move(made));
    }
}

void Session::SendCommand(int player, std::unique_ptr<Command> command) {
    _commandsToSend[player].push_back(std::move(command));
}

void Session::SendPlayerData(int player, std::vector<uint8_t> data) {
    _dataToSend[player] = std::move(data);
}

bool Session::AddInput(int player, int tick, PlayerTickInput input) {
    if (player < 0 || player >= Input::MAX_COUNT || tick <= _confirmedTick) return false;
    _inputs[tick][player] = std::move(input);
    if (_predicted && tick <= _predicted->Number()) _predictionIsStale = true;
    return true;
}

void Session::ConfirmTicks(int lastTick) {
    _confirmedTick = std::max(_confirmedTick, lastTick);
    _dueTick = std::max(_dueTick, _confirmedTick);
}

void Session::SimulateDueTicks() {
    const int before = _verified->Number();
    while (_verified->Number() < _confirmedTick) {
        SimulateTick(*_verified, _verified->Number() + 1);
        _delivered.erase(_verified->Number());
    }
    if (!_predicted) return;

    if (_verified->Number() != before || _predictionIsStale) {
        _predicted->CopyFrom(*_verified);
        _predicted->SetVerified(false);
        _predictionIsStale = false;
    }
    const int last = std::min(_dueTick, _verified->Number() + _settings.PredictionWindow);
    while (_predicted->Number() < last) SimulateTick(*_predicted, _predicted->Number() + 1);
}

void Session::SimulateTick(Frame& frame, int tick) {
    const auto inputs = _inputs.find(tick);
    for (int player = 0; player < Input::MAX_COUNT; ++player) {
        frame.SetPlayerInput(player, {});
        frame.SetPlayerCommand(player, nullptr);
    }
    frame.BeginTick(tick);
    if (inputs != _inputs.end()) {
        for (const auto& [player, input] : inputs->second) {
            frame.SetPlayerInput(player, input.Choice);
            frame.SetPlayerCommand(player, input.Sent.get());
            if (input.Data) frame.SetPlayerData(player, *input.Data);
        }
    }
    frame.RunSystems();
    DeliverEvents(frame);
}

void Session::DeliverEvents(Frame& frame) {
    const std::vector<Event*> events = frame.RaisedEvents();
    if (events.empty()) return;
    std::set<EventKey>* delivered = nullptr;
    std::set<EventKey> raised;
    if (_predicted) delivered = &_delivered[frame.Number()];
    for (Event* event : events) {
        if (delivered) {
            EventKey key{event->Id, event->GetHashCode(), 0};
            while (!raised.insert(key).second) ++key.Occurrence;
            if (!delivered->insert(key).second) continue;
        }
        event->Game = this;
        if (static_cast<size_t>(event->Id) < _byEvent.size() && _byEvent[event->Id])
            _byEvent[event->Id]->Publish(*event);
        EventRaised.Publish(*event);
    }
    frame.DropEvents();
}

Frame& Session::ScratchFrame(bool verified) {
    const Frame& source = verified ? VerifiedFrame() : PredictedFrame();
    if (!_scratch) _scratch = _context->CreateFrame();
    _scratch->DropEvents();
    _scratch->CopyFrom(source);
    return *_scratch;
}

std::vector<uint8_t> Session::TakeSnapshot() {
    BitStream stream;
    _verified->Serialize(stream);
    return stream.TakeWritten();
}

bool Session::Restore(std::span<const uint8_t> snapshot) {
    BitStream stream(snapshot);
    std::unique_ptr<Frame> restored = _context->CreateFrame();
    restored->Serialize(stream);
    if (stream.Failed() || stream.BytesLeft() != 0) return false;
    _verified = std::move(restored);
    _dueTick = _confirmedTick = _verified->Number();
    _inputs.erase(_inputs.begin(), _inputs.upper_bound(_dueTick));
    _delivered.clear();
    _predictionIsStale = true;
    SimulateDueTicks();
    Resynchronised.Publish(*this);
    return true;
}

void Session::SerializeInputs(BitStream& stream) {
    uint32_t ticks = static_cast<uint32_t>(_inputs.size());
    stream.SerializeCount(ticks, 5);
    auto next = _inputs.begin();
    std::map<int, TickInputs> read;  // taken over when all of it is sound
    for (uint32_t i = 0; i < ticks && !stream.Failed(); ++i) {
        int32_t tick = stream.Writing() ? next->first : 0;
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
            if (player >= Input::MAX_COUNT || tick <= _confirmedTick) stream.Fail();
            read[tick][player] = std::move(input);
        }
    }
    if (stream.Failed()) return;
    for (auto& [tick, inputs] : read)
        for (auto& [player, input] : inputs) AddInput(player, tick, std::move(input));
}

void Session::SerializeInput(BitStream& stream, PlayerTickInput& input) {
    input.Choice.Serialize(stream);

    // The kind of command: its factory's place plus one.
    const auto& factories = _context->CommandFactories;
    uint8_t kind = 0;
    if (const Command* sent = input.Sent.get()) {
        for (size_t i = 0; i < factories.size(); ++i) {
            const Command& factory = *factories[i];
            if (typeid(factory) == typeid(*sent)) kind = static_cast<uint8_t>(i + 1);
        }
    }
    if (stream.Writing() && input.Sent && kind == 0) return stream.Fail();  // others could not read it
    stream.Serialize(kind);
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
    if (stream.Reading()) input.Data = std::make_shared<std::vector<uint8_t>>();
    uint32_t size = static_cast<uint32_t>(input.Data->size());
    stream.SerializeCount(size);
    input.Data->resize(size);
    stream.SerializeRaw(input.Data->data(), size);
}

}  // namespace SimKit

/*
 * Tells a running match as JSON on standard output, one object a line: log texts, events, phase
 * changes, checksums and the result. Each callback builds a node and hands it to Print. OnTick
 * keeps the number and phase of the last finished frame; OnLog relies on that number to date its
 * lines, and OnTick itself uses the phase to tell changes only.
 */
#include <cstdio>

#include "apps/battle/Teller.h"
#include "common/json/JsonNode.h"

namespace Ostrels {

namespace {

using Common::JsonNode;

// Indexed by the value of BattlePhase, so a new phase must be added at the same position in both.
constexpr const char* PhaseNames[] = {
    "None",      "WaitStart", "Cinematic", "Stage", "Waiting", "BeforeExecuting", "Executing", "WaitingForPlayerSwitch",
    "Switching", "End"};
// Indexed by the value of LogLevel, in the same order.
constexpr const char* LevelNames[] = {"info", "warning", "error", "exception"};

class JsonTeller final : public Teller {
public:
    explicit JsonTeller(int checksumInterval) : _checksumInterval(checksumInterval) {}

    void OnLog(LogLevel level, std::string_view text) override {
        JsonNode line;
        // After OnTick for frame 41, a log text gets tick 42; before the first OnTick it gets 1.
        line.Add("tick", _tick + 1);  // the one that is being computed
        line.Add("log", LevelNames[static_cast<int>(level)]);
        line.Add("text", text);
        Print(line);
    }
    void OnEvent(SimFrame& f, const Event& event) override {
        // Collections stay out: they may be gone by now.
        const Dumper dumper{nullptr, [&](EntityRef entity) { return DumpEntity(f, entity); }};
        JsonNode line;
        line.Add("tick", f.Number());
        line.Add("event", event.Name());
        JsonNode fields = event.Dump(dumper);
        // The event's own fields stand beside "tick" and "event" instead of in an object of their
        // own. Their values are moved out, so the node isn't used afterwards.
        for (size_t i = 0; i < fields.Count(); ++i) line.Add(fields.Keys()[i], std::move(fields.Children()[i]));
        Print(line);
    }
    void OnTick(SimFrame& f) override {
        _tick = f.Number();
        const BattleState* state = f.GetSingleton<BattleState>();
        if (state && state->Phase != _phase) {
            _phase = state->Phase;
            JsonNode line;
            line.Add("tick", _tick);
            line.Add("phase", PhaseNames[static_cast<int>(_phase)]);
            line.Add("turn", state->Turn);
            Print(line);
        }
        // The interval is tested first, since a remainder by 0 is undefined. With 60, ticks 60,
        // 120 and so on get a line.
        if (_checksumInterval > 0 && _tick % _checksumInterval == 0) {
            // 16 hexadecimal digits, padded with zeros, and the terminator. As text, all 64 bits
            // survive readers that keep numbers as doubles.
            char checksum[17];
            std::snprintf(checksum, sizeof checksum, "%016llx", static_cast<unsigned long long>(f.CalculateChecksum()));
            JsonNode line;
            line.Add("tick", _tick);
            line.Add("checksum", checksum);
            Print(line);
        }
    }
    void OnResult(const BattleResult& result) override {
        JsonNode line;
        JsonNode& fields = line.Add("result", JsonNode(JsonNode::Kind::Object));
        // The winner is null both for a draw and for a match that was stopped before it was over.
        fields.Add("winner", result.Over && !result.Draw ? JsonNode(result.WinnerTeam) : JsonNode());
        fields.Add("draw", JsonNode(result.Draw));
        fields.Add("surrender", JsonNode(result.Surrender));
        fields.Add("turns", result.Turns);
        fields.Add("ticks", result.Ticks);
        Print(line);
    }

private:
    // Creatures as {"player":p,"index":i}.
    static JsonNode DumpEntity(SimFrame& f, EntityRef entity) {
        // An entity that is no creature, or whose player isn't found, is written as a plain value
        // instead.
        const BattleMonster* monster = f.Get<BattleMonster>(entity);
        const BattlePlayer* player = monster ? f.Get<BattlePlayer>(monster->BattlePlayerRef) : nullptr;
        if (!player) return DumpValue(Dumper{}, entity);
        JsonNode node;
        node.Add("player", player->Id);
        node.Add("index", monster->Index);
        return node;
    }
    static void Print(const JsonNode& line) { std::puts(line.ToText().c_str()); }

    int _checksumInterval;
    int _tick = 0;
    BattlePhase _phase = BattlePhase::None;
};

}  // namespace

std::unique_ptr<Teller> MakeJsonTeller(int checksumInterval) {
    return std::make_unique<JsonTeller>(checksumInterval);
}

}  // namespace Ostrels

/*
 * Measures what live matches cost the room server in processor time and memory, and how long
 * players wait for confirmations. Server and players share one process: the server works on its
 * own threads, while all players run on the benchmark's thread, and only while serve runs their
 * context. Each LightPlayer signs in, enters its room and then sends choices. The run connects
 * everybody, starts the matches, lets them settle, measures for a fixed time and reports the
 * results as counters.
 */
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <unistd.h>

#include <fstream>

#include "common/json/JsonNode.h"
#include "services/match/Descriptor.h"
#include "services/match/RoomServer.h"
#include "simulation/rules/setup/BattleContent.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/schema/Input.h"
#include "wire/MessageChannel.h"
#include "wire/RoomProtocol.h"

namespace Ostrels {
namespace {

using Clock = std::chrono::steady_clock;
using Common::JsonNode;
using RoomProtocol::Message;

constexpr auto Measured = std::chrono::seconds(10);

// User and system time together, for the whole process or for the calling thread, as the argument
// says.
double CpuSeconds(int who) {
    rusage usage;
    getrusage(who, &usage);
    return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec + (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) * 1e-6;
}

// The second number in statm is the resident memory in pages, so it is multiplied by the page
// size.
double ResidentKilobytes() {
    size_t total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return static_cast<double>(resident) * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1024;
}

/// A player who sends choices and reads confirmations, but leaves the computing to others.
struct LightPlayer {
    // The handlers are set before Connect, so no event is missed. They drive the entry: when the
    // channel is ready it sends Hello, Welcome is answered with Enter, and Entered marks the
    // player as in the room. They hold this, so a player must stay at its address; that is why the
    // benchmark keeps players behind unique_ptr.
    LightPlayer(boost::asio::io_context& context, std::shared_ptr<MessageChannel::Tls> tls, uint16_t port,
                std::string user, std::string room, int slot)
        : Channel(std::make_shared<MessageChannel>(
              context, std::move(tls), MessageChannel::Limits{.MessageSize = 16u << 20, .Unsent = 1u << 20})),
          Slot(static_cast<uint8_t>(slot)) {
        Channel->OnReady = [this, user] {
            JsonNode hello;
            hello.Add("version", RoomProtocol::Version);
            hello.Add("user", user);
            hello.Add("token", user);
            Send(Message::Hello, hello);
        };
        Channel->OnMessage = [this, room](uint8_t kind, std::span<const uint8_t> message) {
            switch (static_cast<Message>(kind)) {
                case Message::Welcome: {
                    JsonNode enter;
                    enter.Add("room", room);
                    return Send(Message::Enter, enter);
                }
                case Message::Entered:
                    IsInRoom = true;
                    return;
                case Message::Confirmations:
                    return ReadConfirmations(message);
                case Message::Bye:
                case Message::Refused:
                    IsLost = true;
                    return;
                // The answer returns the same bytes that came with the ping.
                case Message::Ping:
                    return Channel->Send(static_cast<uint8_t>(Message::Pong), message);
                default:
                    return;
            }
        };
        Channel->OnEnd = [this](ChannelEnd) { IsLost = true; };
        Channel->Connect("127.0.0.1", port, false);
    }
    void Send(Message kind, const JsonNode& data) { Channel->Send(static_cast<uint8_t>(kind), data.ToText()); }

    // The message begins with 12 bytes: two ticks of four bytes and the number of inputs. A
    // shorter one is ignored. The values are copied out because the bytes need not be aligned for
    // integers.
    void ReadConfirmations(std::span<const uint8_t> message) {
        int32_t ticks[2];  // before the first, and the last
        uint32_t inputs = 0;
        if (message.size() < sizeof ticks + sizeof inputs) return;
        std::memcpy(ticks, message.data(), sizeof ticks);
        std::memcpy(&inputs, message.data() + sizeof ticks, sizeof inputs);
        LastTick = ticks[1];
        // Only a message with inputs stops the clock, and only if a choice is under way. One
        // without inputs just moves LastTick on.
        if (inputs == 0 || SentAt == Clock::time_point()) return;
        Latencies.push_back(std::chrono::duration<double, std::milli>(Clock::now() - SentAt).count());
        SentAt = {};
    }
    // What a session writes for one input.
    void SendInput(SimKit::Input choice, std::vector<uint8_t> data = {}) {
        // The order of these fields is the wire format, so it must not change on this side alone.
        // The size is written only if there is data, as hasData tells the reader whether to expect
        // it.
        SimKit::BitStream stream;
        uint8_t count = 1, slot = Slot, command = 0;
        // The input is meant for the tick after the last confirmed one.
        int32_t tick = LastTick + 1;
        bool hasData = !data.empty();
        stream.Serialize(count);
        stream.Serialize(slot);
        stream.Serialize(tick);
        stream.Serialize(++Number);
        choice.Serialize(stream);
        stream.Serialize(command);
        stream.Serialize(hasData);
        uint32_t size = static_cast<uint32_t>(data.size());
        if (hasData) stream.Serialize(size);
        stream.SerializeRaw(data.data(), data.size());
        Channel->Send(static_cast<uint8_t>(Message::Inputs), stream.Written());
    }
    void Arrive(const std::string& user) { SendInput({}, RuntimePlayer::ToByteArray({user})); }
    // One choice at a time: an unset SentAt means that none is under way. While a confirmation is
    // awaited, further calls do nothing, so a slow server also gets fewer choices.
    void Choose() {
        if (SentAt != Clock::time_point()) return;
        SentAt = Clock::now();
        SendInput({.Type = static_cast<uint8_t>(InputType::SelectNextMonster)});
    }

    std::shared_ptr<MessageChannel> Channel;
    const uint8_t Slot;
    bool IsInRoom = false;
    bool IsLost = false;
    int32_t LastTick = 0;
    uint32_t Number = 0;
    Clock::time_point SentAt;
    std::vector<double> Latencies;  // milliseconds
};

/// Live matches of one against one at 60 ticks a second. The server runs on one thread: it should carry 1,000 of them
/// with less than 100% of a core, at full speed. Times are from a player's choice to its confirmation.
void BM_LiveMatches(benchmark::State& state) {
    // Both ends of each connection are open in this process: 1,000 matches have 2,000 players and
    // so 4,000 sockets.
    const rlimit files{65536, 65536};
    setrlimit(RLIMIT_NOFILE, &files);
    BattleContent content;
    std::string problem;
    if (!content.TryLoad(CONTENT_DIR "/gamedata.json", problem)) return state.SkipWithError(problem.c_str());
    SimKit::Log::SetSink([](SimKit::LogLevel, std::string_view) {});

    for (auto _ : state) {
        Online::MatchTable table;
        // A token stands for the user of the same name, which is why Hello sends the name as both.
        table.Connect([](const std::string& token) { return token; }, [](const auto&, const auto&) {});
        Online::RoomServer server(table, content, {});
        server.Start();
        boost::asio::io_context context(1);
        const auto tls = MessageChannel::ClientTls(server.PublicCertificate());
        std::vector<std::unique_ptr<LightPlayer>> players;
        // Runs the players' handlers for the given time in slices of a millisecond. A context that
        // ran out of work stays stopped until restart, so each slice begins with one.
        const auto serve = [&](Clock::duration time) {
            const Clock::time_point end = Clock::now() + time;
            while (Clock::now() < end) {
                context.restart();
                context.run_for(std::chrono::milliseconds(1));
            }
        };
        const auto isLost = [](const auto& player) { return player->IsLost; };
        // Each group before the next: the server drops who takes long to sign in.
        const auto haveEntered = [&] {
            // A lost player no longer counts as waiting, so the loop ends even if somebody was
            // refused; the result then tells of it.
            const auto isWaiting = [](const auto& player) { return !player->IsInRoom && !player->IsLost; };
            while (std::ranges::any_of(players, isWaiting)) serve(std::chrono::milliseconds(1));
            return std::ranges::none_of(players, isLost);
        };
        const double emptyMemory = ResidentKilobytes();
        for (int match = 0; match < state.range(0); ++match) {
            const std::string room = "room-" + std::to_string(match);
            const std::string ada = "ada-" + std::to_string(match), ben = "ben-" + std::to_string(match);
            BattleSetup setup;
            setup.MatchType = "quickplay";
            // The seed is the number of the match, so each run has the same teams.
            SimKit::RandomGenerator random{static_cast<uint32_t>(match)};
            setup.PopulateWithRandomPlayers(content.GameData(), {{ada, ada}, {ben, ben}}, &random);
            table.Add({room, Online::DescribeMatch(setup), {ada, ben}});
            players.push_back(std::make_unique<LightPlayer>(context, tls, server.Port(), ada, room, 0));
            players.push_back(std::make_unique<LightPlayer>(context, tls, server.Port(), ben, room, 1));
            // Waits after matches 49, 99 and so on. The number of matches should be a multiple of
            // 50, or the last group would not be awaited before the start.
            if (match % 50 == 49 && !haveEntered()) return state.SkipWithError("A player did not get into a room");
        }
        const double connectedMemory = ResidentKilobytes();
        // Players were added in pairs, ada before ben, so player 5 is ben-2.
        for (size_t i = 0; i < players.size(); ++i) {
            players[i]->Channel->Send(static_cast<uint8_t>(Message::StartMatch), std::string_view());
            players[i]->Arrive((i % 2 == 0 ? "ada-" : "ben-") + std::to_string(i / 2));
        }
        serve(std::chrono::seconds(5));

        // The time of the process without that of this thread, which plays the players, leaves
        // that of the server.
        const double server0 = CpuSeconds(RUSAGE_SELF) - CpuSeconds(RUSAGE_THREAD);
        const int tick0 = players[0]->LastTick;
        const Clock::time_point begin = Clock::now();
        // Goes around all players. With 2,000 of them, 5 get a turn every 2 ms, so each has one
        // about every 0.8 seconds.
        size_t next = 0;
        while (Clock::now() - begin < Measured) {
            // Everybody chooses about once a second.
            for (size_t i = 0; i < players.size() / 500 + 1; ++i) players[next++ % players.size()]->Choose();
            serve(std::chrono::milliseconds(2));
        }
        if (std::ranges::any_of(players, isLost)) return state.SkipWithError("A player was lost");
        const double seconds = std::chrono::duration<double>(Clock::now() - begin).count();
        const double used = CpuSeconds(RUSAGE_SELF) - CpuSeconds(RUSAGE_THREAD) - server0;

        std::vector<double> latencies;
        for (const auto& player : players)
            latencies.insert(latencies.end(), player->Latencies.begin(), player->Latencies.end());
        std::sort(latencies.begin(), latencies.end());
        // 100 means one core fully busy.
        state.counters["core_percent"] = used / seconds * 100;
        state.counters["ticks_per_s"] = (players[0]->LastTick - tick0) / seconds;
        // Of 1,000 sorted times this takes the one at index 990. The index stays below the size,
        // and an empty list gives 0.
        state.counters["p99_ms"] = latencies.empty() ? 0 : latencies[latencies.size() * 99 / 100];
        state.counters["median_ms"] = latencies.empty() ? 0 : latencies[latencies.size() / 2];
        // The growth since all were connected, so it leaves out the connections, which the next
        // counter covers.
        state.counters["kB_per_match"] = (ResidentKilobytes() - connectedMemory) / static_cast<double>(state.range(0));
        state.counters["kB_per_connection_both_ends"] =
            (connectedMemory - emptyMemory) / static_cast<double>(players.size());
    }
    SimKit::Log::SetSink(nullptr);
}
BENCHMARK(BM_LiveMatches)->Arg(100)->Arg(1000)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Ostrels

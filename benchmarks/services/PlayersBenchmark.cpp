/*
 * Measures how fast the game server answers players over real local connections, with the server
 * running in the same process. Each benchmark starts a Server, signs its Players in directly
 * through the server's game object, and times only the requests that Ask sends and waits for.
 * Start-up, sign-in and the making of items come before the timed loop. The players are declared
 * after the server, so they close their connections before it stops.
 */
#include <benchmark/benchmark.h>

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <filesystem>
#include <memory>
#include <thread>

#include "common/RandomId.h"
#include "services/DevServer.h"

namespace Ostrels::Online {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;

// File is initialized before the constructor's body runs, so the path is ready when the options
// take it. The random name keeps runs at the same time from sharing a database.
struct Server {
    explicit Server() {
        DevServerOptions options;
        options.Content = CONTENT_DIR;
        options.Database = File;
        Running = std::make_unique<DevServer>(options);
    }
    // The server has to let go of its database before the files are deleted, hence the reset
    // first. SQLite may leave the two files with suffixes beside the main one; removing a file
    // that does not exist is no error.
    ~Server() {
        Running.reset();
        for (const char* part : {"", "-wal", "-shm"}) std::filesystem::remove(File + part);
    }

    // On disk, as for people who play.
    const std::string File = std::filesystem::temp_directory_path() / ("benchmark-" + Common::RandomId() + ".db");
    std::unique_ptr<DevServer> Running;
};

// A signed-in player with a connection for requests that stays open, and the socket.
class Player {
public:
    // The members are initialized in the order of their declaration: the token first, then the
    // context that both sockets need.
    Player(DevServer& server, const std::string& name)
        : _token(server.Game()->SignIn(name).Access), _requests(_context), _events(_context) {
        const asio::ip::tcp::endpoint end(asio::ip::make_address("127.0.0.1"), server.Port());
        _requests.connect(end);
        _requests.set_option(asio::ip::tcp::no_delay(true));
        _events.next_layer().connect(end);
        _events.handshake("localhost", "/socket.io/?EIO=4&transport=websocket&token=" + _token);
        _events.write(asio::buffer(std::string("40")));
    }

    // Blocks until the answer is there. The connection carries one request at a time, so a player
    // must not be used by two threads at once.
    std::string Ask(http::verb method, const std::string& path, const std::string& body = {}) {
        http::request<http::string_body> request(method, "/api" + path, 11, body);
        request.set(http::field::authorization, "Bearer " + _token);
        // A new key for each request that changes something, so that equal bodies do not pass for
        // repeats of one request.
        if (method != http::verb::get) request.set("Idempotency-Key", Common::RandomId());
        request.prepare_payload();
        http::write(_requests, request);
        beast::flat_buffer buffer;
        http::response<http::string_body> answer;
        http::read(_requests, buffer, answer);
        if (answer.result_int() >= 300) throw std::runtime_error(path + ": " + answer.body());
        return answer.body();
    }

private:
    const std::string _token;
    asio::io_context _context;
    asio::ip::tcp::socket _requests;
    beast::websocket::stream<asio::ip::tcp::socket> _events;
};

// All that the game asks for when a signed-in player starts it; the argument is how many things the player owns.
void SignedInStart(benchmark::State& state) {
    Server server;
    Player player(*server.Running, "ada");
    // At most 1,000 things in a request: 5,000 take five requests, and 0 takes none.
    for (int64_t left = state.range(0); left > 0; left -= 1000)
        player.Ask(http::verb::post, "/dev/generate-item",
                   R"({"key":"red_ribbon","qty":)" + std::to_string(std::min<int64_t>(left, 1000)) + "}");
    for (auto _ : state) {
        for (const char* path : {"/user", "/training-center", "/inventory", "/battlepass", "/missions", "/team",
                                 "/match/user/last-match", "/shop/game_shop", "/gacha", "/user/config"})
            benchmark::DoNotOptimize(player.Ask(http::verb::get, path));
    }
}
BENCHMARK(SignedInStart)->Arg(0)->Arg(5000)->Unit(benchmark::kMillisecond)->UseRealTime();

// Players who look around and buy, all connected at once: one purchase in four requests.
void ConnectedPlayers(benchmark::State& state) {
    Server server;
    std::vector<std::unique_ptr<Player>> players;
    for (int i = 0; i < state.range(0); ++i)
        players.push_back(std::make_unique<Player>(*server.Running, "player" + std::to_string(i)));
    constexpr int threads = 4, rounds = 5;
    for (auto _ : state) {
        // The threads join when the vector goes out of scope, so an iteration lasts until the
        // slowest is done.
        std::vector<std::jthread> crowd;
        for (int thread = 0; thread < threads; ++thread) {
            crowd.emplace_back([&, thread] {
                for (int round = 0; round < rounds; ++round) {
                    // Every thread has its own players: of 200, thread 1 takes 1, 5, 9 and so on
                    // up to 197.
                    for (size_t i = thread; i < players.size(); i += threads) {
                        players[i]->Ask(http::verb::get, "/user");
                        players[i]->Ask(http::verb::get, "/inventory");
                        players[i]->Ask(http::verb::get, "/missions");
                        players[i]->Ask(http::verb::put, "/user", R"({"nickname":"Ada"})");
                    }
                }
            });
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range(0) * rounds * 4);
}
BENCHMARK(ConnectedPlayers)->Arg(200)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Ostrels::Online

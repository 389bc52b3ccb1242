/*
 * Lets tests act as a client of a running DevServer, over HTTP and over the web socket. Ask sends
 * one request and blocks until it is answered; TestPlayer signs in and sends its requests through
 * it, adding its token and the game data version. TestSocket goes through the opening exchange in
 * its constructor, after which the test reads the messages one by one. TestPlayer keeps a pointer
 * to the server, which must outlive it.
 */
#pragma once
#include <unistd.h>

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <filesystem>
#include <thread>

#include "common/RandomId.h"
#include "framework/services/http/HttpClient.h"
#include "services/DevServer.h"
#include "tests/Waiting.h"

namespace Ostrels::Online {

using Headers = std::vector<std::pair<std::string, std::string>>;

// Sends one request and waits for the answer.
inline HttpAnswer Ask(DevServer& server, const std::string& method, const std::string& path,
                      std::optional<std::string> body = {}, Headers headers = {}) {
    // One client for each thread, kept from call to call. The callback writes to a local variable,
    // which is sound because the function does not return before it has run. The loop has no limit
    // of its own: LongestWait is given to the client.
    thread_local HttpClient client;
    const auto call = std::make_shared<HttpCall>(HttpCall{method, server.Url() + path, std::move(headers), body});
    std::optional<HttpAnswer> answer;
    client.Send(call, std::chrono::milliseconds(LongestWait).count(),
                [&](HttpAnswer received) { answer = std::move(received); });
    while (!answer) {
        client.Deliver();
        std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    return *answer;
}

// A database of its own that goes with it.
struct TestDatabase {
    // The random part keeps tests that run at the same time apart.
    const std::string File = std::filesystem::temp_directory_path() / ("services-" + Common::RandomId() + ".db");
    ~TestDatabase() {
        // Removing a file that does not exist is no error, so each possible companion of the
        // database can be listed here.
        for (const char* part : {"", "-wal", "-shm", ".lock", ".pem"}) std::filesystem::remove(File + part);
    }
};

// Somebody who is signed in and plays.
class TestPlayer {
public:
    // Signs in directly at the game, without the login page.
    TestPlayer(DevServer& server, const std::string& name)
        : Token(server.Game()->SignIn(name).Access), _server(&server) {}

    HttpAnswer Ask(const std::string& method, const std::string& path, std::optional<std::string> body = {},
                   Headers headers = {}) {
        headers.emplace_back("Authorization", "Bearer " + Token);
        headers.emplace_back("x-gamedata", _server->GameDataVersion());
        // Qualified, because the member of the same name hides the free function. Callers leave
        // out "/api".
        return Online::Ask(*_server, method, "/api" + path, std::move(body), std::move(headers));
    }
    Common::JsonNode Get(const std::string& path) { return Ask("GET", path).Json; }
    HttpAnswer Post(const std::string& path, const std::string& body) { return Ask("POST", path, body); }

    // An entry of the inventory with that item; empty when there is none.
    std::string FindItem(const std::string& key, bool equipped = false) {
        // Kept in a variable because Find returns a pointer, and the answer has to live as long as
        // the loop.
        const Common::JsonNode answer = Get("/inventory");
        for (const auto& item : answer.Find("inventory")->Children())
            if (item.GetText("key") == key && item.GetBool("equipped") == equipped) return item.GetText("id");
        return {};
    }
    // Adds up the quantities of all entries with the key, equipped or not; 0 when there is none.
    int64_t Count(const std::string& key) {
        const Common::JsonNode answer = Get("/inventory");
        int64_t count = 0;
        for (const auto& item : answer.Find("inventory")->Children())
            if (item.GetText("key") == key) count += item.GetLong("quantity");
        return count;
    }
    // Needs an account with at least one team.
    std::string FirstTeam() { return Get("/team").Find("teams")->Children()[0].GetText("id"); }

    // Everything that the player can see of the account.
    std::string State() {
        // The bodies are joined in a fixed order, so comparing two of these strings shows whether
        // anything changed between them. An error's body goes in like any other.
        std::string state;
        for (const char* path : {"/user", "/user/config", "/inventory", "/team", "/training-center", "/battlepass",
                                 "/missions", "/gacha", "/shop/game_shop"})
            state += Ask("GET", path).Body + "\n";
        return state;
    }

    // Without "Bearer ", as TestSocket wants it.
    std::string Token;

private:
    DevServer* _server;
};

// The player's socket, as far as the server sees it.
class TestSocket {
public:
    TestSocket(const DevServer& server, const std::string& token) : TestSocket(server.Port(), token) {}
    TestSocket(uint16_t port, const std::string& token) : _socket(_context) {
        const boost::asio::ip::tcp::endpoint end(boost::asio::ip::make_address("127.0.0.1"), port);
        _socket.next_layer().connect(end);
        // The token goes into the address as it is, so it must not contain characters that need
        // escaping.
        _socket.handshake("localhost", "/socket.io/?EIO=4&transport=websocket&token=" + token);
        // The server speaks first; "40" then asks for the connection, and the next message answers
        // that. If the server closes instead, Read throws and so does the constructor.
        Opening = Read();
        _socket.write(boost::asio::buffer(std::string("40")));
        Connection = Read();
    }

    std::string Read() {
        boost::beast::flat_buffer buffer;
        _socket.read(buffer);
        return boost::beast::buffers_to_string(buffer.data());
    }
    // The argument of the next event, which must have that name.
    Common::JsonNode ReadEvent(const std::string& name) {
        // An event looks like 42["news",{}]: behind the prefix stands an array of name and
        // argument. The prefix is checked first, so substr never starts beyond the end. Any other
        // message in between, such as the ping "2", makes this throw.
        const std::string text = Read();
        Common::JsonNode event;
        if (!text.starts_with("42") || !Common::JsonNode::TryParse(std::string_view(text).substr(2), event) ||
            event.Children()[0].Text() != name)
            throw std::runtime_error("Expected " + name + ", got " + text.substr(0, 200));
        return event.Children()[1];
    }

    std::string Opening, Connection;

private:
    // Declared before the socket, which is built on it.
    boost::asio::io_context _context;
    boost::beast::websocket::stream<boost::asio::ip::tcp::socket> _socket;
};

}  // namespace Ostrels::Online

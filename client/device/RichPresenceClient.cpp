/*
 * Talks to a chat program over a local socket, in messages of a small header and a JSON text.
 * UpdateRichPresence() just stores the latest activity; Update() does the work: it connects,
 * greets, reads what has arrived, and sends the activity once the program has reported "READY".
 * Any failure drops the connection and marks the activity as unsent, so that the next connection
 * gets it again. The socket doesn't block, so reading holds up no frame.
 */
#include "client/device/RichPresenceClient.h"

#include <unistd.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/local/stream_protocol.hpp>
#include <boost/asio/write.hpp>
#include <cstdlib>
#include <cstring>

namespace Ostrels {

using Common::JsonNode;

namespace {

constexpr float SecondsBetweenTries = 15;
constexpr size_t LargestMessage = 64 * 1024;

enum Operation : uint32_t { Handshake = 0, Message = 1, Close = 2, Ping = 3, Pong = 4 };

/// Before each text; in the byte order of the machine, as both ends run on it.
struct Header {
    uint32_t Operation = 0;
    uint32_t Length = 0;
};

// The first variable that is set decides, with /tmp as the last resort. With XDG_RUNTIME_DIR at
// /run/user/1000, number 0 gives /run/user/1000/discord-ipc-0.
std::string SocketPath(int number) {
    for (const char* const variable : {"XDG_RUNTIME_DIR", "TMPDIR"}) {
        if (const char* const folder = std::getenv(variable))
            return std::string(folder) + "/discord-ipc-" + std::to_string(number);
    }
    return "/tmp/discord-ipc-" + std::to_string(number);
}

}  // namespace

struct RichPresenceClient::Connection {
    boost::asio::io_context Context;
    boost::asio::local::stream_protocol::socket Socket{Context};
    std::string Received;

    bool TryOpen() {
        // Tries the numbers 0 to 9 and stays with the first that accepts. The socket is closed
        // after each failure, so that the next attempt starts with a fresh one.
        for (int number = 0; number < 10; ++number) {
            boost::system::error_code error;
            Socket.connect(SocketPath(number), error);
            if (!error) Socket.non_blocking(true, error);
            if (!error) return true;
            Socket.close(error);
        }
        return false;
    }
    bool Send(Operation operation, const std::string& text) {
        const Header header{operation, static_cast<uint32_t>(text.size())};
        // Header and text go out in one buffer: a text of 20 bytes makes a message of 28.
        std::string message(reinterpret_cast<const char*>(&header), sizeof header);
        message += text;
        boost::system::error_code error;
        // On a socket set to non-blocking, a full send buffer is an error as well, and the caller
        // then gives the connection up.
        boost::asio::write(Socket, boost::asio::buffer(message), error);
        return !error;
    }
    /// False when the other end is gone.
    bool Read() {
        char piece[4096];
        for (;;) {
            boost::system::error_code error;
            const size_t size = Socket.read_some(boost::asio::buffer(piece), error);
            // Nothing more to read for now, which is the normal way out of this loop.
            if (error == boost::asio::error::would_block) return true;
            // Bounds what may pile up, as the length in a header comes from the other end.
            if (error || Received.size() + size > LargestMessage) return false;
            Received.append(piece, size);
        }
    }
    // Takes one whole message off the front, or leaves everything for a later frame. With a header
    // that announces 100 bytes and 60 of them here, it returns false and Received stays untouched.
    bool TryTake(Header& header, std::string& text) {
        if (Received.size() < sizeof header) return false;
        std::memcpy(&header, Received.data(), sizeof header);
        if (Received.size() - sizeof header < header.Length) return false;
        text = Received.substr(sizeof header, header.Length);
        Received.erase(0, sizeof header + header.Length);
        return true;
    }
};

RichPresenceClient::RichPresenceClient(uint64_t applicationId) : _applicationId(applicationId) {}
RichPresenceClient::~RichPresenceClient() = default;

// An activity not yet sent is replaced, and its callback is dropped without a call.
void RichPresenceClient::UpdateRichPresence(JsonNode activity, std::function<void(bool)> callback) {
    _activity = std::move(activity);
    _callback = std::move(callback);
    _isWaiting = true;
}

void RichPresenceClient::Update(float deltaTime) {
    if (!_connection) {
        // Starts at 0, so the first update tries at once. The countdown rests while connected, so
        // after a loss the full pause passes before the next try.
        _untilNextTry -= deltaTime;
        if (_untilNextTry > 0) return;
        _untilNextTry = SecondsBetweenTries;
        auto connection = std::make_unique<Connection>();
        JsonNode greeting;
        greeting.Add("v", 1);
        greeting.Add("client_id", std::to_string(_applicationId));
        // On failure the local connection is destroyed here, and _connection stays null until the
        // next try.
        if (!connection->TryOpen() || !connection->Send(Handshake, greeting.ToText())) return;
        _connection = std::move(connection);
        _isReady = false;
    }
    bool isAlive = _connection->Read();
    Header header;
    // Messages that came before the other end closed are still handled, even if Read() returned
    // false.
    for (std::string text; _connection->TryTake(header, text);) {
        JsonNode message;
        // A pong returns the text of the ping. With &=, a successful send can't revive a
        // connection already found dead.
        if (header.Operation == Ping) isAlive &= _connection->Send(Pong, text);
        if (header.Operation == Close) isAlive = false;
        if (header.Operation == Message && JsonNode::TryParse(text, message)) Receive(message);
    }
    // Before "READY" the activity waits; _isWaiting stays set and a later frame sends it.
    if (isAlive && _isReady && _isWaiting) {
        _isWaiting = false;
        JsonNode arguments, command;
        arguments.Add("pid", static_cast<int32_t>(getpid()));
        arguments.Add("activity", _activity);
        command.Add("cmd", "SET_ACTIVITY");
        command.Add("args", std::move(arguments));
        command.Add("nonce", std::to_string(++_nonce));
        isAlive = _connection->Send(Message, command.ToText());
    }
    if (isAlive) return;
    // The next program shall hear of the present activity, too.
    _connection.reset();
    _isWaiting = !_activity.IsNull();
}

void RichPresenceClient::Receive(const JsonNode& message) {
    if (message.GetText("evt") == "READY") _isReady = true;
    // With command 2 sent, a late answer to command 1 no longer matches and is passed over.
    if (message.GetText("cmd") != "SET_ACTIVITY" || message.GetText("nonce") != std::to_string(_nonce)) return;
    // Emptied before the call, so that the callback runs once and may itself set a new activity.
    if (const auto callback = std::exchange(_callback, nullptr)) callback(message.GetText("evt") != "ERROR");
}

}  // namespace Ostrels

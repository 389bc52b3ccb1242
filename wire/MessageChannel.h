#pragma once
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl/context.hpp>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

namespace Ostrels {

// Why a channel ended.
enum class ChannelEnd {
    NoSuchHost,
    Unreachable,  // also when the line broke before the channel was there
    Untrusted,    // the other side could not prove who it is, or does not speak our encryption
    Lost,         // the connection broke, or the other side left without a word
    Misused,      // bytes that are no messages, or too large ones
    Overrun       // the other side does not read what it is sent
};

// An encrypted TCP connection that carries whole messages, each with a kind, in order. Lives on the thread that runs
// its context; no callback comes from within one of its functions.
class MessageChannel : public std::enable_shared_from_this<MessageChannel> {
public:
    using Tls = boost::asio::ssl::context;

    struct Limits {
        size_t MessageSize;  // that the other side may send
        size_t Unsent;       // bytes that may wait for a slow reader
    };

    // For servers, with certificate and key as PEM. Throws when they are unusable.
    static std::shared_ptr<Tls> ServerTls(const std::string& certificate, const std::string& key);
    // For clients: trusts the one certificate given as PEM, or without one those that this machine trusts.
    static std::shared_ptr<Tls> ClientTls(const std::string& certificate);

    MessageChannel(boost::asio::io_context& context, std::shared_ptr<Tls> tls, Limits limits);
    ~MessageChannel();

    // Set before the start. OnEnd comes once, unless Close or Drop came first; nothing follows it.
    std::function<void()> OnReady;
    std::function<void(uint8_t kind, std::span<const uint8_t> message)> OnMessage;
    std::function<void(ChannelEnd)> OnEnd;

    // One of them, once.
    void Connect(const std::string& host, uint16_t port, bool checkHostName);
    void Accept(boost::asio::ip::tcp::socket socket);

    void Send(uint8_t kind, std::span<const uint8_t> message);
    void Send(uint8_t kind, std::string_view message) {
        Send(kind, std::span(reinterpret_cast<const uint8_t*>(message.data()), message.size()));
    }
    // Delivers what was sent, then ends. Nothing more is received.
    void Close();
    // Ends at once, as a crash would.
    void Drop();

    std::chrono::steady_clock::time_point LastHeard() const;

private:
    struct Stream;

    void Begin(bool asServer);
    void Read();
    void TakeMessages();
    void Write();
    void Linger();
    void End(ChannelEnd reason);

    std::shared_ptr<Tls> _tls;
    const Limits _limits;
    std::unique_ptr<Stream> _stream;
};

}  // namespace Ostrels

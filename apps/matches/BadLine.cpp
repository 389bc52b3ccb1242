#include "apps/matches/BadLine.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/write.hpp>
#include <deque>
#include <random>
#include <thread>

namespace Ostrels {

namespace asio = boost::asio;
using tcp = asio::ip::tcp;
using Clock = std::chrono::steady_clock;
using Error = boost::system::error_code;

namespace {

constexpr size_t PacketSize = 1400;
constexpr int LeastRetransmissionMs = 200;  // until a sender notices that a packet was lost

struct Packet {
    Clock::time_point Due;
    std::vector<uint8_t> Bytes;  // empty: the end of the stream
};

// Both directions of one connection.
struct Pair : std::enable_shared_from_this<Pair> {
    Pair(asio::io_context& context, tcp::socket player) : Ends{std::move(player), tcp::socket(context)} {}

    tcp::socket Ends[2];
};

// One direction.
struct Flow : std::enable_shared_from_this<Flow> {
    Flow(std::shared_ptr<Pair> pair, int from, const LineQuality& quality, std::mt19937& random)
        : Connection(std::move(pair)),
          Source(Connection->Ends[from]),
          Target(Connection->Ends[1 - from]),
          Timer(Source.get_executor()),
          Quality(quality),
          Random(random) {}

    void Read() {
        Source.async_read_some(asio::buffer(Buffer), [self = shared_from_this()](const Error& error, size_t size) {
            self->Add(error ? 0 : size);
            if (!error) self->Read();
        });
    }
    void Add(size_t size) {
        int delay = Quality.DelayMs;
        if (Quality.JitterMs > 0) delay += std::uniform_int_distribution(-Quality.JitterMs, Quality.JitterMs)(Random);
        while (std::uniform_real_distribution<>(0, 100)(Random) < Quality.LossPercent)
            delay += std::max(LeastRetransmissionMs, 3 * Quality.DelayMs);
        const Clock::time_point due = Clock::now() + std::chrono::milliseconds(std::max(delay, 0));
        const Clock::time_point last = Packets.empty() ? due : Packets.back().Due;
        Packets.push_back({std::max(due, last), {Buffer, Buffer + size}});
        if (Packets.size() == 1) Send();
    }
    void Send() {
        Timer.expires_at(Packets.front().Due);
        Timer.async_wait([self = shared_from_this()](const Error& error) {
            if (error) return;
            if (self->Packets.front().Bytes.empty()) return self->Close();
            asio::async_write(self->Target, asio::buffer(self->Packets.front().Bytes),
                              [self](const Error& error, size_t) {
                                  if (error) return self->Close();
                                  self->Packets.pop_front();
                                  if (!self->Packets.empty()) self->Send();
                              });
        });
    }
    void Close() {
        Error ignored;
        Target.shutdown(tcp::socket::shutdown_send, ignored);
    }

    std::shared_ptr<Pair> Connection;
    tcp::socket& Source;
    tcp::socket& Target;
    asio::steady_timer Timer;
    const LineQuality& Quality;
    std::mt19937& Random;
    std::deque<Packet> Packets;
    uint8_t Buffer[PacketSize];
};

}  // namespace

struct BadLine::Running {
    Running(uint16_t serverPort, LineQuality quality)
        : Quality(quality), Random(quality.Seed), Server(asio::ip::address_v4::loopback(), serverPort) {
        Accept();
        Thread = std::thread([this] { Context.run(); });
    }
    ~Running() {
        Context.stop();
        Thread.join();
    }

    void Accept() {
        Acceptor.async_accept([this](const Error& error, tcp::socket player) {
            if (error) return;
            const auto pair = std::make_shared<Pair>(Context, std::move(player));
            pair->Ends[1].async_connect(Server, [this, pair](const Error& error) {
                if (error) return;
                for (int from : {0, 1}) {
                    Error ignored;
                    pair->Ends[from].set_option(tcp::no_delay(true), ignored);
                    std::make_shared<Flow>(pair, from, Quality, Random)->Read();
                }
            });
            Pairs.push_back(pair);
            Accept();
        });
    }
    void Cut() {
        for (const std::weak_ptr<Pair>& connection : std::exchange(Pairs, {})) {
            const std::shared_ptr<Pair> pair = connection.lock();
            if (!pair) continue;
            Error ignored;
            for (tcp::socket& end : pair->Ends) end.close(ignored);
        }
    }

    const LineQuality Quality;
    std::mt19937 Random;
    const tcp::endpoint Server;
    asio::io_context Context{1};
    tcp::acceptor Acceptor{Context, tcp::endpoint(asio::ip::address_v4::loopback(), 0)};
    std::vector<std::weak_ptr<Pair>> Pairs;
    std::thread Thread;
};

BadLine::BadLine(uint16_t serverPort, LineQuality quality) : _running(std::make_unique<Running>(serverPort, quality)) {}

BadLine::~BadLine() = default;

uint16_t BadLine::Port() const {
    return _running->Acceptor.local_endpoint().port();
}

void BadLine::Cut() {
    asio::post(_running->Context, [this] { _running->Cut(); });
}

}  // namespace Ostrels

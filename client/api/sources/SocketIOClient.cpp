#include "client/api/sources/SocketIOClient.h"

#include <algorithm>
#include <atomic>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <mutex>
#include <random>
#include <thread>

#include "client/api/BackendService.h"

namespace Ostrels {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using Common::JsonNode;

namespace {

constexpr std::chrono::seconds ConnectTimeout(15);
constexpr std::chrono::milliseconds FirstPause(1000);
constexpr std::chrono::milliseconds LongestPause(30000);
constexpr size_t LargestMessage = 8u << 20;

struct Address {
    bool IsSecure = false;
    std::string Host;
    std::string Port;
    std::string Path;

    static Address Parse(std::string_view url) {
        Address address;
        const size_t scheme = url.find("://");
        const std::string_view name = url.substr(0, scheme == std::string_view::npos ? 0 : scheme);
        if (name != "http" && name != "https" && name != "ws" && name != "wss") {
            throw std::runtime_error("The socket has no valid address");
        }
        address.IsSecure = name == "https" || name == "wss";
        url.remove_prefix(scheme + 3);
        const size_t path = std::min(url.find('/'), url.size());
        std::string_view host = url.substr(0, path);
        const size_t port = host.rfind(':');
        const bool hasPort = port != std::string_view::npos && host.find(']', port) == std::string_view::npos;
        address.Port = hasPort ? host.substr(port + 1) : address.IsSecure ? "443" : "80";
        host = host.substr(0, hasPort ? port : host.size());
        if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
        address.Host = host;
        address.Path = url.substr(path);
        while (address.Path.ends_with('/')) address.Path.pop_back();
        return address;
    }
};

/// The game has no use for them; null stands where they were.
void RemoveAttachments(JsonNode& value) {
    if (value.IsObject() && value.GetBool("_placeholder")) value = JsonNode();
    if (!value.IsObject() && !value.IsArray()) return;
    for (JsonNode& child : value.Children()) RemoveAttachments(child);
}

}  // namespace

class SocketIOClient::Worker {
public:
    Worker(std::string_view url, std::string_view token) : _url(url), _token(token) {
        asio::co_spawn(_context, Run(), asio::detached);
        _thread = std::thread([this] { _context.run(); });
    }
    ~Worker() {
        _context.stop();
        _thread.join();
    }

    bool Connected() const { return _isConnected; }
    bool WasEnded() const { return _wasEnded; }
    void SetToken(std::string_view token) {
        asio::post(_context, [this, token = std::string(token)] { _token = token; });
    }
    void Close() {
        asio::post(_context, [this] {
            _isWanted = false;
            _pause.cancel();
            if (_close) _close();
        });
    }
    std::vector<Notice> TakeNotices() {
        std::lock_guard lock(_mutex);
        return std::exchange(_notices, {});
    }
    void Emit(std::string message) {
        asio::post(_context, [this, message = std::move(message)]() mutable {
            if (_isConnected) Send(std::move(message));
        });
    }

private:
    asio::awaitable<void> Run() {
        std::minstd_rand random(std::random_device{}());
        for (int32_t attempt = 1; _isWanted; ++attempt) {
            std::string reason;
            try {
                co_await Talk();
                reason = "transport close";
            } catch (const std::exception& exception) {
                reason = exception.what();
            }
            _close = nullptr;
            _send = nullptr;
            _outgoing.clear();
            if (_isConnected.exchange(false)) {
                attempt = 1;
                Tell({Notice::Kind::Disconnected, _isWanted ? reason : "io client disconnect", 0, {}});
            } else if (_isWanted) {
                Tell({Notice::Kind::Failed, reason, 0, {}});
            }
            if (!_isWanted) co_return;

            // Spread out, so that a server that comes back is not met by everybody at once.
            const auto longest = std::min(LongestPause, FirstPause * (1 << std::min(attempt - 1, 5)));
            const int percent = std::uniform_int_distribution(50, 100)(random);
            _pause.expires_after(longest * percent / 100);
            boost::system::error_code error;
            co_await _pause.async_wait(asio::redirect_error(asio::use_awaitable, error));
            if (_isWanted) Tell({Notice::Kind::Reconnecting, {}, attempt, {}});
        }
    }

    asio::awaitable<void> Talk() {
        const Address address = Address::Parse(_url);
        tcp::resolver resolver(_context);
        const auto endpoints = co_await resolver.async_resolve(address.Host, address.Port, asio::use_awaitable);
        if (!address.IsSecure) {
            websocket::stream<beast::tcp_stream> socket(_context);
            co_await Connect(beast::get_lowest_layer(socket), endpoints);
            co_await Exchange(socket, address);
            co_return;
        }
        asio::ssl::context security(asio::ssl::context::tls_client);
        security.set_default_verify_paths();
        security.set_verify_mode(asio::ssl::verify_peer);
        websocket::stream<beast::ssl_stream<beast::tcp_stream>> socket(_context, security);
        socket.next_layer().set_verify_callback(asio::ssl::host_name_verification(address.Host));
        SSL_set_tlsext_host_name(socket.next_layer().native_handle(), address.Host.c_str());
        co_await Connect(beast::get_lowest_layer(socket), endpoints);
        co_await socket.next_layer().async_handshake(asio::ssl::stream_base::client, asio::use_awaitable);
        co_await Exchange(socket, address);
    }

    asio::awaitable<void> Connect(beast::tcp_stream& stream, const tcp::resolver::results_type& endpoints) {
        _close = [&stream] { stream.close(); };
        stream.expires_after(ConnectTimeout);
        co_await stream.async_connect(endpoints, asio::use_awaitable);
    }

    template <class Socket>
    asio::awaitable<void> Exchange(Socket& socket, const Address& address) {
        beast::get_lowest_layer(socket).expires_never();
        websocket::stream_base::timeout limits{ConnectTimeout, ConnectTimeout, false};
        socket.set_option(limits);
        socket.read_message_max(LargestMessage);
        const std::string path =
            address.Path + "/socket.io/?EIO=4&transport=websocket&token=" + BackendService::Escape(_token);
        co_await socket.async_handshake(address.Host + ":" + address.Port, path, asio::use_awaitable);
        socket.text(true);
        _send = [this, &socket] { asio::co_spawn(_context, WriteAll(socket), asio::detached); };

        beast::flat_buffer buffer;
        while (_isWanted) {
            co_await socket.async_read(buffer, asio::use_awaitable);
            const std::string packet = beast::buffers_to_string(buffer.data());
            buffer.consume(buffer.size());
            if (socket.got_binary()) continue;  // an attachment
            if (packet.starts_with('0')) {
                // A server that stays silent for longer than it promised is gone.
                JsonNode opening;
                JsonNode::TryParse(std::string_view(packet).substr(1), opening);
                const int64_t silence = opening.GetLong("pingInterval", 25000) + opening.GetLong("pingTimeout", 20000);
                limits.idle_timeout = std::chrono::milliseconds(std::clamp<int64_t>(silence, 1000, 3600000));
                socket.set_option(limits);
            }
            if (!Handle(packet)) co_return;
        }
    }

    /// False when the server has ended the channel.
    bool Handle(std::string_view packet) {
        if (packet.starts_with('0')) {
            Send("40");
        } else if (packet.starts_with('2')) {
            Send("3" + std::string(packet.substr(1)));
        } else if (packet.starts_with("40")) {
            _isConnected = true;
            Tell({Notice::Kind::Connected, {}, 0, {}});
        } else if (packet.starts_with("42") || packet.starts_with("45")) {
            HandleEvent(packet.substr(2));
        } else if (packet.starts_with("44")) {
            // Refused, as for a bad token: the game hears of it as of any error.
            JsonNode refusal;
            JsonNode::TryParse(packet.substr(2), refusal);
            JsonNode arguments(JsonNode::Kind::Array);
            arguments.Append(refusal.GetText("message"));
            Tell({Notice::Kind::Event, "error", 0, std::move(arguments)});
            _wasEnded = true;
            return _isWanted = false;
        } else if (packet.starts_with('1')) {
            return false;  // only the transport
        } else if (packet.starts_with("41")) {
            _wasEnded = true;
            _isWanted = false;
            if (_isConnected.exchange(false)) Tell({Notice::Kind::Disconnected, "io server disconnect", 0, {}});
            return false;
        }
        return true;
    }

    void HandleEvent(std::string_view text) {
        // Numbers of attachments and of an acknowledgement may stand before the array.
        text.remove_prefix(std::min(text.find('['), text.size()));
        JsonNode event;
        if (!JsonNode::TryParse(text, event) || !event.IsArray() || event.Count() == 0) return;
        RemoveAttachments(event);
        std::string name = event.Children()[0].Text();
        event.Children().erase(event.Children().begin());
        Tell({Notice::Kind::Event, std::move(name), 0, std::move(event)});
    }

    void Send(std::string message) {
        _outgoing.push_back(std::move(message));
        if (_outgoing.size() == 1 && _send) _send();
    }

    template <class Socket>
    asio::awaitable<void> WriteAll(Socket& socket) {
        while (!_outgoing.empty()) {
            const std::string message = _outgoing.front();
            boost::system::error_code error;
            co_await socket.async_write(asio::buffer(message), asio::redirect_error(asio::use_awaitable, error));
            // The reading side hears of it, too, and cleans up.
            if (error || _outgoing.empty()) co_return;
            _outgoing.pop_front();
        }
    }

    void Tell(Notice notice) {
        std::lock_guard lock(_mutex);
        _notices.push_back(std::move(notice));
    }

    const std::string _url;
    std::string _token;
    asio::io_context _context;
    asio::steady_timer _pause{_context};
    bool _isWanted = true;
    std::atomic<bool> _isConnected = false;
    std::atomic<bool> _wasEnded = false;
    std::function<void()> _close;
    std::function<void()> _send;
    std::deque<std::string> _outgoing;

    std::mutex _mutex;
    std::vector<Notice> _notices;
    std::thread _thread;
};

SocketIOClient::SocketIOClient(std::string_view url, std::string_view token)
    : _worker(std::make_unique<Worker>(url, token)) {}
SocketIOClient::~SocketIOClient() = default;

bool SocketIOClient::Connected() const {
    return _worker->Connected();
}
bool SocketIOClient::WasEnded() const {
    return _worker->WasEnded();
}
void SocketIOClient::SetToken(std::string_view token) {
    _worker->SetToken(token);
}
void SocketIOClient::Close() {
    _worker->Close();
}
std::vector<SocketIOClient::Notice> SocketIOClient::TakeNotices() {
    return _worker->TakeNotices();
}
void SocketIOClient::Emit(std::string_view event, std::string_view arguments) {
    std::string packet = "42[" + JsonNode(event).ToText();
    if (arguments.size() > 2) packet += "," + std::string(arguments.substr(1, arguments.size() - 2));
    _worker->Emit(packet + "]");
}

}  // namespace Ostrels

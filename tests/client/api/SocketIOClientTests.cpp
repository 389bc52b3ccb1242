/*
 * Lets SocketIOClient talk to a blocking WebSocket server on the loopback address. The test plays
 * the server step by step and collects the client's notices by polling, so the client has to work
 * on its own while the test blocks in Accept.
 */
#include "client/api/sources/SocketIOClient.h"

#include <gtest/gtest.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>

#include "tests/Waiting.h"

namespace Ostrels {
namespace {

using boost::asio::ip::tcp;

/// The other end of the channel, which says what a test wants to hear.
struct Server {
    using Socket = boost::beast::websocket::stream<tcp::socket>;

    // Both sides wait for each other, so the order is fixed: the WebSocket handshake, the open
    // packet "0", the client's "40" and at last the confirmation "40{}".
    Socket Accept() {
        Socket socket(Acceptor.accept());
        socket.accept();
        Say(socket, R"(0{"sid":"s"})");
        boost::beast::flat_buffer answer;
        socket.read(answer);
        EXPECT_EQ(boost::beast::buffers_to_string(answer.data()), "40");
        Say(socket, "40{}");
        return socket;
    }
    static void Say(Socket& socket, const std::string& packet, bool isBinary = false) {
        socket.binary(isBinary);
        socket.write(boost::asio::buffer(packet));
    }

    boost::asio::io_context Context;
    // Port 0 lets the system choose a free port, which the test reads back from the acceptor.
    tcp::acceptor Acceptor{Context, {boost::asio::ip::address_v4::loopback(), 0}};
};

// Gathers notices over several polls. It may return fewer than asked for when the wait runs out,
// so callers check the size before indexing.
std::vector<SocketIOClient::Notice> WaitForNotices(SocketIOClient& client, size_t count) {
    std::vector<SocketIOClient::Notice> notices;
    WaitUntil([&] {
        for (auto& notice : client.TakeNotices()) notices.push_back(std::move(notice));
        return notices.size() >= count;
    });
    return notices;
}

TEST(SocketIOClientTest, OutlivesAttachmentsAndTheEndOfTheTransport) {
    using Kind = SocketIOClient::Notice::Kind;
    Server server;
    SocketIOClient client("http://127.0.0.1:" + std::to_string(server.Acceptor.local_endpoint().port()), "t");
    Server::Socket first = server.Accept();
    // In "451-", 4 is a message, 5 an event with binary parts and 1 their number. The next frame
    // is that part, though its first character would mean a close if it were text.
    Server::Say(first, R"(451-["picture",{"name":"a","data":{"_placeholder":true,"num":0}}])");
    Server::Say(first, "1 looks like an end", true);
    Server::Say(first, R"(42["after",1])");
    const auto heard = WaitForNotices(client, 3);
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_EQ(heard[1].Text, "picture");
    EXPECT_EQ(heard[1].Arguments.ToText(), R"([{"name":"a","data":null}])");
    EXPECT_EQ(heard[2].Text, "after");

    // As a text frame, "1" closes the transport. The client has to connect anew by itself, or the
    // second Accept would not return.
    Server::Say(first, "1");
    Server::Socket second = server.Accept();
    const auto again = WaitForNotices(client, 3);
    ASSERT_EQ(again.size(), 3u);
    EXPECT_EQ(again[0].What, Kind::Disconnected);
    EXPECT_EQ(again[2].What, Kind::Connected);
    EXPECT_FALSE(client.WasEnded());
}

}  // namespace
}  // namespace Ostrels

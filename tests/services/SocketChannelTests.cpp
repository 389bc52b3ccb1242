#include <gtest/gtest.h>

#include "tests/Waiting.h"
#include "tests/services/TestPlayer.h"

namespace Ostrels::Online {
namespace {

struct SocketChannelTest : testing::Test {
    void Start(SocketChannel::Authenticator authenticate) {
        Channel.Connect(std::move(authenticate), {});
        Server.Start("127.0.0.1", 0);
    }

    SocketChannel Channel{std::chrono::milliseconds(50)};
    Routes None;
    FaultSwitches Faults;
    HttpServer Server{None, Faults, {}, &Channel};
};

// Only the answer to a ping tells that somebody is still there who has nothing to say.
TEST_F(SocketChannelTest, AsksAlsoThoseWhoHearOfEventsAllTheTime) {
    Start([](const std::string& token) { return token; });
    TestSocket socket(Server.Port(), "ada");
    std::string heard;
    EXPECT_TRUE(WaitUntil([&] { return heard == "2"; },
                          [&] {
                              Channel.Emit("ada", "news", {});
                              heard = socket.Read();
                          }));
}

// The game connects again by itself, but only when it hears that it is not connected.
TEST_F(SocketChannelTest, EndsTheConnectionOfWhomItCannotSignIn) {
    Start([](const std::string&) -> std::string { throw std::runtime_error("database is locked"); });
    EXPECT_THROW(TestSocket(Server.Port(), "ada"), boost::system::system_error);
}

}  // namespace
}  // namespace Ostrels::Online

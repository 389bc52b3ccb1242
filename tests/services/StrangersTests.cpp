/*
 * Checks that callers who are not signed in cannot crowd out the others, whether by guessing
 * passwords, filling a log or piling up stored answers. The first test sends real requests to a
 * whole DevServer. The other two call the storage functions on a database of their own, which
 * needs PrepareSchema first.
 */
#include <gtest/gtest.h>

#include <boost/asio/write.hpp>

#include "services/store/Records.h"
#include "services/store/Repeats.h"
#include "services/store/Schema.h"
#include "services/web/Secrets.h"
#include "tests/Waiting.h"
#include "tests/services/TestPlayer.h"

// Whoever can reach the services can try to keep others from them.
namespace Ostrels::Online {
namespace {

using boost::asio::ip::tcp;

TEST(StrangersTest, GuessingPasswordsHoldsUpNobodyElse) {
    // Counted in the server's callback while the test polls it, hence atomic. It is declared
    // before the server so that it outlives it.
    std::atomic<int> guessed = 0;
    DevServerOptions options;
    options.Content = CONTENT_DIR;
    options.OnAnswered = [&](const Request& request, int) { guessed += request.CallerAddress == "127.0.0.2"; };
    DevServer server(options);
    const std::string login = Ask(server, "POST", "/auth/login/init", "{}").Json.GetText("message");

    constexpr int all = 40;
    boost::asio::io_context context;
    std::vector<tcp::socket> guesses;
    for (int i = 0; i < all; ++i) {
        // Bound before connecting, so that the server sees a second loopback address and
        // OnAnswered can tell guesses from ada's login. The vector keeps the sockets open; their
        // answers are never read.
        tcp::socket& socket =
            guesses.emplace_back(context, tcp::endpoint(boost::asio::ip::make_address("127.0.0.2"), 0));
        socket.connect({boost::asio::ip::make_address("127.0.0.1"), server.Port()});
        const std::string body = "session=" + login + "&name=name" + std::to_string(i) + "&password=a+wrong+one";
        boost::asio::write(socket, boost::asio::buffer("POST /login HTTP/1.0\r\nContent-Length: " +
                                                       std::to_string(body.size()) + "\r\n\r\n" + body));
    }
    // Ada logs in only once guesses are being worked on; otherwise she might simply be first.
    EXPECT_TRUE(WaitUntil([&] { return guessed > 0; }));
    const std::string page =
        Ask(server, "POST", "/login", "session=" + login + "&name=ada&password=correct+horse").Body;
    EXPECT_NE(page.find("YOU'RE LOGGED IN!"), std::string::npos) << page;
    // At most 19 of the 40 may be answered by now, so she did not wait behind them all.
    EXPECT_LT(guessed, all / 2);
    EXPECT_TRUE(WaitUntil([&] { return guessed == all; })) << "each gets an answer in the end";
}

TEST(StrangersTest, WhatAnybodyMaySendFillsNoDisk) {
    Database store("");
    PrepareSchema(store);
    for (int i = 0; i < 6000; ++i) ASSERT_TRUE(TryStoreRecord(store, "log", "{\"n\":" + std::to_string(i) + "}"));
    // Of the numbers 0 to 5999 the oldest 1000 are gone, so the list begins with 1000.
    const auto records = ReadRecords(store, "log");
    ASSERT_EQ(records.Children().size(), 5000u);
    EXPECT_EQ(records.Children()[0].GetInt("n"), 1000);
}

TEST(StrangersTest, NobodysAnswersPushOutThoseOfAPlayer) {
    Database store("");
    PrepareSchema(store);
    store.Run("INSERT INTO sessions (id, user) VALUES (1, 'ada')");
    store.Run("INSERT INTO access_tokens VALUES (?, 1, 0)", {Fingerprint("token")});
    // Numbers each run of the handler, so a repeated number means a stored answer.
    int done = 0;
    const Route route = HandleOnce(store, {"POST", "/deed", [&](const Request&) {
                                               return Reply{200, std::to_string(++done)};
                                           }});
    const auto ask = [&](const std::string& token, int key) {
        Request request{.Method = "POST", .Path = "/deed"};
        request.Headers["idempotency-key"] = std::to_string(key);
        request.Headers["authorization"] = "Bearer " + token;
        return std::stoi(route.Handle(request).Body);
    };
    EXPECT_EQ(ask("token", 0), 1);
    // Ada's run was number 1, so these are 2 to 301: none is a repeat.
    for (int i = 0; i < 300; ++i) EXPECT_EQ(ask("unknown" + std::to_string(i), i), i + 2);
    EXPECT_EQ(ask("token", 0), 1);
    // These are runs 302 to 601; asking for key 300 again gives 601 without another run.
    for (int i = 1; i <= 300; ++i) ask("token", i);
    EXPECT_EQ(ask("token", 300), 601) << "the newest are kept";
    EXPECT_EQ(NumberOf(store.Run("SELECT COUNT(*) FROM answers")[0][0]), 200);
}

}  // namespace
}  // namespace Ostrels::Online

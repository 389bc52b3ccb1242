#include "services/DevServer.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "framework/services/http/HttpClient.h"

namespace Ostrels::Online {
namespace {

using Common::JsonNode;

struct DevServerTest : testing::Test {
    HttpAnswer Ask(DevServer& server, const char* method, const std::string& path, std::optional<std::string> body = {},
                   std::vector<std::pair<std::string, std::string>> headers = {}) {
        const auto call = std::make_shared<HttpCall>(HttpCall{method, server.Url() + path, std::move(headers), body});
        std::optional<HttpAnswer> answer;
        Client.Send(call, 5000, [&](HttpAnswer received) { answer = std::move(received); });
        while (!answer) {
            Client.Deliver();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return *answer;
    }
    HttpClient Client;
};

TEST_F(DevServerTest, KeepsSessionsEventsAndSwitchesWhenItStartsAgain) {
    const std::string file = std::filesystem::temp_directory_path() / ("devserver-" + std::to_string(getpid()) + ".db");
    DevServerOptions options;
    options.Content = CONTENT_DIR;
    options.Database = file;
    std::string token;
    {
        DevServer server(options);
        EXPECT_EQ(Ask(server, "POST", "/analytics/session", "{}").Status, 400);
        EXPECT_EQ(Ask(server, "POST", "/analytics/session", "{}", {{"Idempotency-Key", "k"}}).Status, 400);
        token = Ask(server, "POST", "/analytics/session", R"({"device_id": "d"})", {{"Idempotency-Key", "k"}})
                    .Json.GetText("jwt_token");
        EXPECT_EQ(Ask(server, "PUT", "/dev/maintenance", R"({"Enabled": true})").Status, 200);
    }
    DevServer server(options);
    const HttpAnswer again =
        Ask(server, "POST", "/analytics/session", R"({"device_id": "d"})", {{"Idempotency-Key", "k"}});
    EXPECT_EQ(again.Json.GetText("jwt_token"), token);  // sent a second time, done once
    EXPECT_EQ(Ask(server, "POST", "/analytics/event", "{}").Status, 401);
    EXPECT_EQ(Ask(server, "POST", "/analytics/event", R"({"n": 1})", {{"Authorization", "Bearer " + token}}).Status,
              200);
    EXPECT_EQ(Ask(server, "GET", "/dev/records/analytics").Body, R"([{"n":1}])");
    const HttpAnswer config = Ask(server, "GET", "/config");
    const JsonNode& layers = *config.Json.Find("Configs");
    EXPECT_EQ(layers.Children()[0].Find("Tessik")->GetText("Url"), server.Url() + "/api");
    EXPECT_TRUE(layers.Children().back().Find("Maintenance")->GetBool("Enabled"));
    std::filesystem::remove(file);
}

TEST_F(DevServerTest, RefusesWhatItDoesNotKnow) {
    DevServerOptions options;
    options.GameData = std::filesystem::path(CONTENT_DIR) / "gamedata.json";
    DevServer server(options);
    const struct {
        const char *Method, *Path;
        std::optional<std::string> Body;
        int Status;
    } cases[] = {
        {"GET", "/nothing", {}, 404},
        {"DELETE", "/config", {}, 405},
        {"GET", "/config", {}, 500},  // there is no content folder
        {"GET", "/gamedata", {}, 521},
        {"PUT", "/dev/faults", "[1]", 400},
        {"PUT", "/dev/faults", R"({"Route": "GET /nothing"})", 400},
        {"PUT", "/dev/faults", R"({"Route": "GET /config", "Cut": "maybe"})", 400},
        {"POST", "/logs/inputs/t/tag/x/", "no document", 400},
        {"POST", "/logs/inputs/t", "{}", 404},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Ask(server, test.Method, test.Path, test.Body).Status, test.Status) << test.Path;
    }
    const HttpAnswer data = Ask(server, "GET", "/gamedata", {}, {{"x-gamedata", "1"}});
    EXPECT_TRUE(data.Json.Find("schema"));
}

}  // namespace
}  // namespace Ostrels::Online

#include "framework/services/Logger.h"
#include "framework/services/RemoteConfig.h"
#include "framework/services/http/HttpRequests.h"
#include "framework/services/http/RequestsModule.h"
#include "framework/services/logs/Credentials.h"
#include "tests/framework/services/ServicesApplication.h"

namespace Ostrels {
namespace {

using Json = Common::JsonNode;

Json Parse(std::string_view text) {
    Json node;
    EXPECT_TRUE(Json::TryParse(text, node)) << text;
    return node;
}

/// Sends to a service that answers as the test says.
class TestQueue : public RequestsModule {
public:
    std::vector<int> Sent;
    int Status = 200;
    bool CanSend = true;

    bool CanSendRequest() override { return CanSend; }
    RequestHandlePtr<Json> GetRequest(const Json& body) override {
        Sent.push_back(body.Int());
        return Core::HttpRequests()->MockRequestHandle<Json>(Status, {}, {});
    }
};

class RequestsModuleTest : public testing::Test {
protected:
    RequestsModuleTest() {
        Queue.InitializeQueue();
        Queue.InitializeConfig(Parse(R"({"Send": true, "CooldownInMs": 250})"));
    }
    void Enqueue(int count) {
        for (int i = 0; i < count; ++i) Queue.EnqueueRequest(i, false);
    }
    void Run(float seconds) {
        for (float time = 0; time < seconds; time += 0.05f) {
            Application.World.RunFrame(0.05f);
            Queue.Update(0.05f);
        }
    }

    TestApplication<HttpRequests> Application;
    TestQueue Queue;
};

TEST_F(RequestsModuleTest, SendsInBurstsWithPauses) {
    Enqueue(30);
    Queue.CanSend = false;
    Run(1);
    EXPECT_TRUE(Queue.Sent.empty());
    Queue.CanSend = true;
    Run(0.2f);
    EXPECT_EQ(Queue.Sent.size(), 15u);
    Run(0.4f);
    EXPECT_EQ(Queue.Sent.size(), 30u);

    Queue.InitializeConfig(Json());  // without "Send" nothing leaves
    Enqueue(2000);
    Run(1);
    EXPECT_EQ(Queue.Sent.size(), 30u);
    EXPECT_EQ(Queue.Waiting(), RequestsModule::MaxWaiting);
}

TEST_F(RequestsModuleTest, ABurstWaitsForTheAnswersToTheOneBefore) {
    Core::HttpRequests()->PauseRequestEventsProcessing = true;
    Enqueue(40);
    Run(3);
    EXPECT_EQ(Queue.Sent.size(), 15u);
    Core::HttpRequests()->PauseRequestEventsProcessing = false;
    Run(3);
    EXPECT_EQ(Queue.Sent.size(), 40u);
}

TEST_F(RequestsModuleTest, FailuresAreTriedAgainUntilThereAreTooMany) {
    Queue.Status = 429;
    Enqueue(3);
    Run(1);
    EXPECT_EQ(Queue.Sent.size(), 3u);  // dropped, and not counted

    Queue.Status = 500;
    Enqueue(1);
    Run(20);
    EXPECT_EQ(Queue.Sent.size(), 13u);
    EXPECT_EQ(Application.Log.Count("Max errors reached!"), 1u);
    EXPECT_EQ(Queue.GetState(), RequestsModule::State::ShutDown);
    Enqueue(5);
    Run(2);
    EXPECT_EQ(Queue.Sent.size(), 13u);
    EXPECT_EQ(Queue.Waiting(), 0u);
}

class TestHandler : public ILoggerHandler {
public:
    std::vector<std::string> Received;
    void Log(const SendMessage& message) override { Received.push_back("info " + message.Message); }
    void LogWarning(const SendMessage& message) override {
        Received.push_back("warning " + message.Message);
        throw std::runtime_error("handler");
    }
    void LogError(const SendMessage& message) override { Received.push_back("error " + message.Message); }
    void LogException(const SendMessage& message) override { Received.push_back("exception " + message.Message); }
};

TEST(LoggerTest, HandlersGetEachMessageOnceAFrameAndOnlyWhatIsSwitchedOn) {
    TestApplication<> application;
    application.World.RunFrames(3);
    TestHandler handler;
    Logger::AddLoggerHandler(handler);
    Logger::AddLoggerHandler(handler);
    const auto write = [&] {
        handler.Received.clear();
        Engine::Log::Warning("w");
        std::thread([] { Engine::Log::Error("e"); }).join();
        Engine::Log::Error("e");
        Engine::Log::Info("e");
        Logger::LogException(std::runtime_error("x"));
        application.World.RunFrame();
        return handler.Received;
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(write(), (Texts{"warning w", "error e", "info e", "exception x"}));
    application.World.RunFrame();
    Logger::InitializeConfig(Parse(R"({"Logger": {"Error": true}})"));
    EXPECT_EQ(Core::GetModule<Logger>()->LogLevel(), 24u);
    EXPECT_EQ(write(), (Texts{"error e", "exception x"}));
    Logger::InitializeConfig(Json());
    EXPECT_EQ(write(), Texts());
    application.Log.Messages.clear();
    Logger::LogError("nobody hears this");
    EXPECT_TRUE(application.Log.Messages.empty());
    Logger::RemoveLoggerHandler(handler);
}

TEST(LoggerTest, NamesTheCallerAndHidesCredentials) {
    LogRecorder log;
    Logger::Log("hello");
    EXPECT_EQ(log.Messages.at(0).Text.substr(0, 1), "[");
    EXPECT_NE(log.Messages.at(0).Text.find(".TestBody] hello"), std::string::npos) << log.Messages.at(0).Text;

    Credentials::Hide("hunter2");
    const std::pair<const char*, const char*> cases[] = {
        {"GET /a?token=abc&b=1", "GET /a?token=***&b=1"},
        {R"({"access_token": "abc", "n": 1})", R"({"access_token": "***", "n": 1})"},
        {R"("{\"jwt_token\":\"a.b.c\"}")", R"("{\"jwt_token\":\"***\"}")"},
        {R"({"launcherJwt":"","token":null})", R"({"launcherJwt":"","token":null})"},
        {R"({"refresh_token" : "abc","token":""})", R"({"refresh_token" : "***","token":""})"},
        {"/login?client=game&session=abc", "/login?client=game&session=***"},
        {"Authorization: Bearer abc", "Authorization: Bearer ***"},
        {"/inputs/hunter2/tag/", "/inputs/***/tag/"},
        {"API! token is missing.", "API! token is missing."},
        {R"({"session":"5"})", R"({"session":"5"})"},
    };
    for (const auto& [text, masked] : cases) EXPECT_EQ(Credentials::Mask(text), masked);
}

TEST(RemoteConfigTest, MergesTheLayersThatApply) {
    TestApplication<> application;
    const std::pair<const char*, const char*> cases[] = {
        {R"({"Configs": []})", "{}"},
        {R"({"Other": 1})", "{}"},
        {R"({"Configs": [{"Tags": "Default", "A": 1}, {"A": 2}, {"Tags": ["default"], "A": 3}]})", "{}"},
        {R"({"Configs": [{"Tags": ["Default"], "Weight": 2, "A": {"x": 1}, "B": [1]},
                         {"Tags": ["x", "Default"], "Weight": 1, "Name": "n", "A": {"x": 0, "y": 2}, "B": [2, 3], "C": {}},
                         {"Tags": ["Default"], "Weight": 3, "C": "text"}]})",
         R"({"A":{"y":2,"x":1},"B":[1],"C":"text"})"},
    };
    for (const auto& [document, merged] : cases) {
        EXPECT_EQ(RemoteConfig::RemoteConfigValue::GetFinalConfig(document).ToText(), merged);
    }
    EXPECT_THROW(RemoteConfig::RemoteConfigValue("{"), std::runtime_error);
}

TEST(RemoteConfigTest, SettingsThatAreNoNumbersCountAsMissing) {
    const Json settings = Parse(R"({"text": "5", "object": {}, "fraction": 7.5, "huge": 1e30})");
    EXPECT_EQ(RemoteConfig::ReadInt(settings, "text", 3), 3);
    EXPECT_EQ(RemoteConfig::ReadInt(settings, "object", 3), 3);
    EXPECT_EQ(RemoteConfig::ReadInt(settings, "missing", 3), 3);
    EXPECT_EQ(RemoteConfig::ReadInt(settings, "fraction", 3), 7);
    EXPECT_EQ(RemoteConfig::ReadInt(settings, "huge", 3), INT32_MAX);
}

TEST(LocalizationTest, FillsPlaceholdersAndFallsBackToTheTerm) {
    TestApplication<> application;
    Localization localization;
    EXPECT_TRUE(localization.IsModuleLoading());
    EXPECT_EQ(localization.GetTranslation("a", true), "a");
    EXPECT_EQ(localization.GetTranslation("a", false), "");
    ReflectionHelpers::Register<TestTexts, ILocalizeSource>();
    localization.OnDependenciesReady();
    EXPECT_FALSE(localization.IsModuleLoading());
    const Localization::LocKeyValue values[] = {{"DATE", "{[B]}, {[B]}"}, {"B", "noon"}};
    EXPECT_EQ(localization.GetTranslation("App/maintenance_timestamp_msg", values), "Back at noon, noon");
    EXPECT_EQ(localization.GetTranslation("{[A]} left", {"A", "2"}), "2 left");
    int changes = 0;
    localization.OnLanguageChange.Add([&] { ++changes; });
    localization.ChangeLanguage("Klingon");
    EXPECT_EQ(application.Log.Count("Language Klingon is not supported"), 1u);
    localization.ChangeLanguage("French");
    EXPECT_EQ(changes, 1);
    localization.Dispose();
}

class Recipe : public IGetKey<std::string>, public IConfigurationInitializer {
public:
    explicit Recipe(std::string key) : Key(std::move(key)) {}
    std::string GetKey() const override { return Key; }
    void OnInitialize() override { ++Prepared; }
    std::string Key;
    int Prepared = 0;
};

TEST(ConfigurationsManagerTest, FindsByExactTypeAndKeyAndKeepsTheFirst) {
    TestApplication<> application;
    ConfigurationsManager manager;
    const auto soup = std::make_shared<Recipe>("soup"), otherSoup = std::make_shared<Recipe>("soup");
    manager.AddConfiguration(soup);
    manager.AddConfiguration(otherSoup);
    manager.AddConfiguration(std::make_shared<Recipe>("cake"));
    EXPECT_EQ(application.Log.Count("Configuration with the same key: soup exists"), 1u);
    EXPECT_EQ(otherSoup->Prepared, 1);
    std::shared_ptr<const Recipe> recipe;
    EXPECT_TRUE(manager.TryGetConfiguration("soup", recipe));
    EXPECT_EQ(recipe, soup);
    EXPECT_FALSE(manager.TryGetConfiguration("stew", recipe));
    EXPECT_FALSE(manager.TryGetConfiguration(recipe));
    ConfigurationsManager::Table<Recipe> all;
    EXPECT_TRUE(manager.TryGetConfigurations(all));
    EXPECT_EQ(all.size(), 2u);

    manager.AddConfiguration(std::make_shared<int>(1));
    manager.AddConfiguration(std::make_shared<int>(2));
    std::shared_ptr<const int> number;
    EXPECT_TRUE(manager.TryGetConfiguration(number));
    EXPECT_EQ(*number, 1);
    manager.AddConfiguration(std::make_shared<Engine::TextAsset>(), "notes");
    std::shared_ptr<const Engine::TextAsset> text;
    EXPECT_TRUE(manager.TryGetConfiguration("notes", text));
}

}  // namespace
}  // namespace Ostrels

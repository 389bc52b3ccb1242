/*
 * Checks the language list and the Papertrail log sink of the match client. The language test runs
 * on plain preferences, while the service test needs its configuration in place before Start and
 * then changes it live to reach the other send methods.
 */
#include "client/match/adapters/Languages.h"
#include "client/match/adapters/LocalizationTermSource.h"
#include "client/match/adapters/Papertrail.h"
#include "framework/services/RemoteConfig.h"
#include "tests/framework/services/ServicesApplication.h"

namespace Ostrels {
namespace {

TEST(Languages, KeepsToTheEnabledOnesAndRemembersTheChoice) {
    const char* const texts =
        R"({"languages": [{"name": "English"}, {"name": "French", "enabled": false}, {"name": "German"}],
        "terms": {"hi": {"English": "Hello", "German": "Hallo"}, "bye": {"English": "Bye"}}})";
    Engine::Preferences preferences;
    Languages languages(preferences);
    languages.AddSource(texts);
    // Falls back to English, because French is marked as not enabled; for the same reason Choose
    // refuses it below.
    languages.ChooseFirst("French");
    EXPECT_EQ(languages.Current(), "English");
    EXPECT_EQ(languages.Names(false), (std::vector<std::string>{"English", "German"}));
    EXPECT_EQ(languages.Names(true).size(), 3u);
    EXPECT_FALSE(languages.Choose("French"));
    EXPECT_TRUE(languages.Choose("German"));
    EXPECT_EQ(*languages.Find("hi"), "Hallo");
    EXPECT_EQ(*languages.Find("bye"), "Bye");
    EXPECT_EQ(languages.Find("no"), nullptr);

    // A new object on the same preferences, as after a restart: the remembered German goes before
    // the proposed English.
    Languages next(preferences);
    next.AddSource(texts);
    next.ChooseFirst("English");
    EXPECT_EQ(next.Current(), "German");
    EXPECT_THROW(next.AddSource("[]"), std::runtime_error);

    // Adding a source without languages throws and leaves no terms behind.
    Languages none(preferences);
    EXPECT_THROW(none.AddSource(R"({"languages": [], "terms": {"hi": {"English": "Hello"}}})"), std::runtime_error);
    EXPECT_EQ(none.Find("hi"), nullptr);
}

TEST_F(ServicesTest, TheGamesTextsAndItsFurtherLogServiceWork) {
    Configure("papertrail", R"({"Tags": ["Default"], "Weight": 1, "Papertrail": {"httpsToken": "t0p",
        "udpUrl": "127.0.0.1", "udpPort": 5140,
        "httpsUrl": ")" + Server.Url() +
                                R"(", "singleEndpoint": "/logs/inputs/x/tag/y/", "sendMethod": "https"}})");
    Start();
    ReflectionHelpers::Register<LocalizationTermSource, ILocalizeSource>();
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    EXPECT_NE(LocalizationKeys::GetAppTranslation("terms_acceptance"), "App/terms_acceptance");

    Papertrail sink;
    EXPECT_EQ(sink.GetHeaders().GetText("Authorization"), "Basic OnQwcA==");
    Common::JsonNode record;
    record.Add("message", "m");
    const auto handle = sink.PostAsync<bool>(record, 1);
    // The request finishes while frames run, so its status code is read after the task is done.
    ASSERT_TRUE(RunUntil([&] { return handle->Task.IsDone(); }));
    EXPECT_EQ(handle->StatusCode(), 200);

    Papertrail::OnEndSend(std::make_error_code(std::errc::network_down));
    EXPECT_EQ(Log.Count("Network is down"), 1u);

    // The HTTPS address still works at this point, so a null handle shows that "uDP" was taken as
    // another method in spite of its mixed case.
    Core::RemoteConfig()->Value()->Data.Find("Papertrail")->Set("sendMethod", "uDP");
    EXPECT_EQ(Papertrail().PostAsync<bool>(record, 1), nullptr);
    // With the section removed there is no method to parse, so Https is used and the fallback is
    // logged.
    Core::RemoteConfig()->Value()->Data.Remove("Papertrail");
    EXPECT_EQ(Papertrail().Method(), Papertrail::SendMethod::Https);
    EXPECT_EQ(Log.Count("Failed to parse Papertrail send method. Defaulting to HTTPS."), 1u);
}

}  // namespace
}  // namespace Ostrels

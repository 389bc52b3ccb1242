/*
 * Tests the parts that connect the game to its surroundings: texts, a log service, the web view,
 * audio, asset loading and the presence client. The tests that need services write their
 * configuration or preferences first, then call Start and run frames until Core is initialized,
 * because the modules read those values while starting. The other ends are made within the test: a
 * server of its own, a noting web view, a sound in memory and a local socket. Results are then
 * read from what these recorded and from the log.
 */
#include <sys/socket.h>
#include <sys/un.h>

#include "client/assets/SingleAssetLoader.h"
#include "client/device/AudioEventManager.h"
#include "client/device/DeepLinks.h"
#include "client/device/Languages.h"
#include "client/device/LocalizationTermSource.h"
#include "client/device/Papertrail.h"
#include "client/device/RichPresenceClient.h"
#include "client/device/WebViewModule.h"
#include "engine/audio/SoundMixer.h"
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
    // French is in the list but not enabled, so the choice falls on English, the first enabled
    // language.
    languages.ChooseFirst("French");
    EXPECT_EQ(languages.Current(), "English");
    EXPECT_EQ(languages.Names(false), (std::vector<std::string>{"English", "German"}));
    EXPECT_EQ(languages.Names(true).size(), 3u);
    EXPECT_FALSE(languages.Choose("French"));
    EXPECT_TRUE(languages.Choose("German"));
    EXPECT_EQ(*languages.Find("hi"), "Hallo");
    // "bye" has no German text, so the English one is used; a term that is missing altogether
    // gives null.
    EXPECT_EQ(*languages.Find("bye"), "Bye");
    EXPECT_EQ(languages.Find("no"), nullptr);

    // Shares the preferences of the first object, so the stored German wins over the English
    // proposed by ChooseFirst.
    Languages next(preferences);
    next.AddSource(texts);
    next.ChooseFirst("English");
    EXPECT_EQ(next.Current(), "German");
    EXPECT_THROW(next.AddSource("[]"), std::runtime_error);

    // An empty language list is refused as a whole: the term that came with it is not kept either.
    Languages none(preferences);
    EXPECT_THROW(none.AddSource(R"({"languages": [], "terms": {"hi": {"English": "Hello"}}})"), std::runtime_error);
    EXPECT_EQ(none.Find("hi"), nullptr);
}

TEST_F(ServicesTest, TheGamesTextsAndItsFurtherLogServiceWork) {
    // The address of the test's own server is spliced into the JSON, so the request below gets a
    // real answer.
    Configure("papertrail", R"({"Tags": ["Default"], "Weight": 1, "Papertrail": {"httpsToken": "t0p",
        "udpUrl": "127.0.0.1", "udpPort": 5140,
        "httpsUrl": ")" + Server.Url() +
                                R"(", "singleEndpoint": "/logs/inputs/x/tag/y/", "sendMethod": "https"}})");
    Start();
    // Registered before the wait, so that the source is known while Core is still initializing.
    ReflectionHelpers::Register<LocalizationTermSource, ILocalizeSource>();
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    // Compares with the full key, so a lookup that merely hands the key back would fail.
    EXPECT_NE(LocalizationKeys::GetAppTranslation("terms_acceptance"), "App/terms_acceptance");

    Papertrail sink;
    // The header is built from httpsToken by the HTTP Basic scheme, so a change of the token above
    // changes the expected text too.
    EXPECT_EQ(sink.GetHeaders().GetText("Authorization"), "Basic OnQwcA==");
    Common::JsonNode record;
    record.Add("message", "m");
    const auto handle = sink.PostAsync<bool>(record, 1);
    ASSERT_TRUE(RunUntil([&] { return handle->Task.IsDone(); }));
    EXPECT_EQ(handle->StatusCode(), 200);

    Papertrail::OnEndSend(std::make_error_code(std::errc::network_down));
    EXPECT_EQ(Log.Count("Network is down"), 1u);

    // Changes the live configuration. The fresh Papertrail objects below are expected to follow
    // it, and a null handle means that no request was started.
    Core::RemoteConfig()->Value()->Data.Find("Papertrail")->Set("httpsUrl", "http://logs.example");
    EXPECT_EQ(Papertrail().PostAsync<bool>(record, 1), nullptr) << "the token would travel in the clear";
    Core::RemoteConfig()->Value()->Data.Find("Papertrail")->Set("sendMethod", "uDP");
    EXPECT_EQ(Papertrail().PostAsync<bool>(record, 1), nullptr);
    Core::RemoteConfig()->Value()->Data.Remove("Papertrail");
    // Without its section the method falls back to Https. The notice about that may appear just
    // once in the whole test, so the earlier calls must not have caused it as well.
    EXPECT_EQ(Papertrail().Method(), Papertrail::SendMethod::Https);
    EXPECT_EQ(Log.Count("Failed to parse Papertrail send method. Defaulting to HTTPS."), 1u);
}

/// A browser inside the game that only notes what it is told.
struct NotedWebView : IWebView {
    // The module owns the view through a unique_ptr, so this pointer is how the test reaches it.
    // It is valid as long as the module keeps that view.
    static inline NotedWebView* Last = nullptr;
    std::string Schemes, Script, Html;
    bool IsShown = false;

    NotedWebView() { Last = this; }
    // Keeps the order of the calls and puts a space after each scheme, which is why the expected
    // text ends in one.
    void AddUrlScheme(const std::string& scheme) override { Schemes += scheme + " "; }
    void SetFrame(int, int, int, int) override {}
    void Load(const std::string&) override {}
    void Show() override { IsShown = true; }
    void Hide() override { IsShown = false; }
    // Answers within the call, so Html must be set before the page is reported as finished.
    void GetHtmlContent(std::function<void(const std::string&)> callback) override { callback(Html); }
    void RunScript(const std::string& script) override { Script = script; }
};

class PlatformTest : public ServicesTest {
protected:
    void RegisterMore() override {
        ReflectionHelpers::Register<WebViewModule, IModule>();
        ReflectionHelpers::Register<AudioEventManager, IModule>();
    }
    // The maker outlives the fixture, so it is reset here; otherwise the next test would start
    // with a web view it did not ask for.
    ~PlatformTest() override { WebViewPlatform::MakeWebView = nullptr; }
};

TEST_F(PlatformTest, OnlyTheLoginPageHandsLinksToTheGame) {
    Configure("web", R"({"Tags": ["Default"], "Weight": 1, "Webview": {"Enabled": true, "SafeBrowsing": true},
        "DrovakAuth": {"LoginUrl": "https://login.example/start"}})");
    Start();
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    std::string inBrowser;
    // The comma expression notes the address and then returns true, which reports the page as
    // opened.
    World->Application.UrlOpener = [&](const std::string& url) { return inBrowser = url, true; };
    auto& module = *Core::GetModule<WebViewModule>();
    module.OpenURL("https://login.example/start");
    EXPECT_EQ(inBrowser, "https://login.example/start") << "this machine has no other way";

    // Installed after the first OpenURL, so that call had to use the browser outside and the next
    // ones use the view.
    WebViewPlatform::MakeWebView = [] { return std::make_unique<NotedWebView>(); };
    int links = 0;
    const auto listener = DeepLinkReceiver::OnLinkActivated().Add([&](const DeepLink&) { ++links; });
    module.OpenURL("https://login.example/start");
    NotedWebView& page = *NotedWebView::Last;
    // A second opening has to reuse the same view. If it also subscribed again, the one link
    // further down would be counted twice.
    module.OpenURL("https://login.example/start");
    EXPECT_EQ(NotedWebView::Last, &page);
    page.Html = "<b>You're logged in!</b>";
    // Each address contains the name of the login host without being that host over https: in the
    // query, with plain http, as the start of a longer host, and as the user part before the @.
    // The page text already says that the login worked, so the address alone must decide.
    for (const char* const other : {"https://evil.example/?login.example", "http://login.example/",
                                    "https://login.example.evil.example/", "https://login.example@evil.example/"}) {
        page.OnPageFinished.Raise(other);
        page.OnMessageReceived.Raise(std::string(other) + "#kelmar://token");
    }
    // This scheme was announced to the view too, yet a message with it must not count as a login
    // link.
    page.OnMessageReceived.Raise("ostrels://kelmar://token");
    EXPECT_EQ(page.Script, "");
    EXPECT_EQ(links, 0);
    EXPECT_TRUE(page.IsShown);
    // Host names do not depend on case, so this one is the login page and opens the way for the
    // link that follows.
    page.OnPageFinished.Raise("https://LOGIN.example/done");
    EXPECT_EQ(page.Schemes, "kelmar ostrels http https ");
    page.OnMessageReceived.Raise("kelmar://auth?token=s3cret&name=A%20b");
    EXPECT_EQ(links, 1) << "also after two openings";
    EXPECT_FALSE(page.IsShown);
    EXPECT_EQ(Log.Count("s3cret"), 0u);
    EXPECT_EQ(DeepLink("kelmar://auth?token=1&name=A%20b").Query.at("name"), "A b");
    // The listener refers to the local counter, so it has to go before the test returns.
    DeepLinkReceiver::OnLinkActivated().Remove(listener);
}

TEST_F(PlatformTest, TheAudioManagerPlaysStopsAndKeepsTheChosenVolumes) {
    const auto sound = std::make_shared<Engine::Sound>();
    // Silence at first, since resize fills with zeros. The mixer's loader hands out this same
    // object for any name, so the samples filled in later are the ones played.
    sound->Samples.resize(Engine::Sound::Rate * 4);
    const auto mixer = std::make_shared<Engine::SoundMixer>([&](std::string_view) { return sound; });
    World->Audio = mixer;
    // Set before Start, because the manager takes its volumes over while it initializes: muted
    // music gives 0 and the effects get 0.25.
    World->Preferences.SetInt("MuteMusic", 1);
    World->Preferences.SetFloat("UserVolumeVfx", 0.25f);
    Start();
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    EXPECT_EQ(mixer->BusVolume("bus:/Music"), 0);
    EXPECT_EQ(mixer->BusVolume("bus:/SFX"), 0.25f);
    IAudioManager& audio = *Core::AudioController()->AudioManager();
    audio.SetVolume(AudioChannel::Ambience, 0.5f);
    EXPECT_EQ(mixer->BusVolume("bus:/Ambience"), 1) << "nobody can set this one";

    // The music starts muted, so its volume is raised first; otherwise silence would not prove
    // that nothing plays.
    const auto isHeard = [&] {
        audio.SetVolume(AudioChannel::Music, 1);
        std::vector<float> samples(Engine::Sound::Rate);
        mixer->Advance(3);
        mixer->Render(samples);
        return std::ranges::any_of(samples, [](float sample) { return sample != 0; });
    };
    std::ranges::fill(sound->Samples, int16_t(9000));
    audio.PlayOneShot(std::string("battle/hit"));
    audio.PlayEvent(AudioEventClip("music/lanterns"));
    EXPECT_FALSE(isHeard()) << "each takes one kind of value";
    // Started twice, so the first stop must leave one playing and the second must bring silence.
    audio.PlayEvent(std::string("music/lanterns"));
    audio.PlayEvent(std::string("music/lanterns"));
    EXPECT_TRUE(isHeard());
    audio.StopEvent(std::string("music/lanterns"));
    EXPECT_TRUE(isHeard());
    audio.StopEvent(std::string("music/lanterns"));
    EXPECT_FALSE(isHeard());
}

TEST_F(PlatformTest, ASingleLoaderKeepsWhatIsShownUntilTheNextHasCome) {
    Start();
    ASSERT_TRUE(RunUntil([] { return Core::Initialized(); }));
    SingleAssetLoader loader;
    std::string told;
    // Writes the sprite's name and the state number for each report. A missing sprite gives "-",
    // so "-2" is a dash followed by state 2, not a negative number.
    const auto load = [&](const char* address) {
        loader.LoadAsset<Engine::Sprite>(address, [&told](Engine::SpriteRef sprite, auto state) {
            told += (sprite ? sprite->Name : "-") + std::to_string(static_cast<int>(state)) + " ";
        });
    };
    const auto wait = [&] { return RunUntil([&] { return !loader.IsLoading(); }); };
    // Two requests for one address during loading give a single report with state 0. The third
    // comes when the sprite is already held and is answered within the call with state 1.
    load("icons/flame");
    load("icons/flame");
    ASSERT_TRUE(wait());
    load("icons/flame");
    EXPECT_EQ(told, "icons/flame0 icons/flame1 ");
    told.clear();
    load("icons/none");
    ASSERT_TRUE(wait());
    load("icons/none");
    ASSERT_TRUE(wait());
    EXPECT_EQ(told, "-2 -2 ") << "a failure is no reason not to try again";
    told.clear();
    // The second request replaces the first, so leaf does not report even if it has been loaded.
    load("icons/leaf");
    load("icons/drop");
    ASSERT_TRUE(wait());
    EXPECT_EQ(told, "icons/drop0 ");
    // A cancelled request stays silent through the five frames. After it drop reports 0 again, not
    // the 1 of a sprite already held.
    load("icons/leaf");
    loader.CancelLoading();
    World->RunFrames(5);
    load("icons/drop");
    ASSERT_TRUE(wait());
    EXPECT_EQ(told, "icons/drop0 icons/drop0 ");
}

TEST(RichPresence, TellsTheProgramOnThisMachineAndOutlivesIt) {
    // mkdtemp replaces the X characters in place, so this must be a writable array and not a
    // pointer to a literal.
    char name[] = "/tmp/presence-XXXXXX";
    const std::filesystem::path folder = mkdtemp(name);
    setenv("XDG_RUNTIME_DIR", folder.c_str(), 1);
    RichPresenceClient client(42);
    Common::JsonNode activity;
    activity.Add("state", "Ranked");
    // The activity is given once, before anybody listens. The client has to keep it and send it on
    // both visits below.
    client.UpdateRichPresence(activity, {});
    client.Update(0);  // nobody is there

    const int listener = socket(AF_UNIX, SOCK_STREAM, 0);
    sockaddr_un address{AF_UNIX, {}};
    std::strcpy(address.sun_path, (folder / "discord-ipc-0").c_str());
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    listen(listener, 1);
    for (int visit = 0; visit < 2; ++visit) {
        client.Update(20);
        // accept and recv block on the test's only thread, so the client must have connected and
        // written within the Update before them; otherwise the test would hang.
        const int program = accept(listener, nullptr, nullptr);
        char text[4096] = {};
        const auto read = [&] { return std::string(text, static_cast<size_t>(recv(program, text, sizeof text, 0))); };
        EXPECT_NE(read().find("\"client_id\":\"42\""), std::string::npos);
        const std::string ready = R"({"cmd":"DISPATCH","evt":"READY"})";
        // The frame starts with two 32-bit numbers, the kind and the length of the text, followed
        // by the text itself.
        const uint32_t header[] = {1, static_cast<uint32_t>(ready.size())};
        send(program, header, sizeof header, 0);
        send(program, ready.data(), ready.size(), 0);
        client.Update(0);
        EXPECT_NE(read().find("Ranked"), std::string::npos);
        close(program);
        // Without this step the client would still hold the closed connection when the second
        // visit waits for a new one.
        client.Update(0);  // notices that it has gone
    }
    close(listener);
    // The variable belongs to the whole process, so it is removed for the tests that run later.
    unsetenv("XDG_RUNTIME_DIR");
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Ostrels

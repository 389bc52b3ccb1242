#include "client/GameCore.h"
#include "client/state/session/OnlineSession.h"
#include "engine/ui/Button.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

class LoginScreenTest : public GameStartTest {
protected:
    void Tap(const std::string& path) {
        Engine::Inspector player(*World);
        // The loading screen fades out in front of it.
        EXPECT_TRUE(RunUntil([&] { return player.Tap(path); })) << player.Problem();
    }
    /// What the player is told, by the game's screens or by the loading screen.
    std::string Told() const {
        if (StartPopup()) return StartPopup()->Message;
        const Engine::SceneObject* message = World->Find("message/box/panel/message");
        return message && !Core::LoadingScreen()->IsActive() ? message->Get<Engine::Text>()->GetText() : "";
    }
};

TEST_F(LoginScreenTest, OpensThePageOnceAndTheMenuEverAfter) {
    std::vector<std::string> pages;
    World->Application.UrlOpener = [&](const std::string& url) {
        pages.push_back(url);
        return true;
    };
    Start();
    ASSERT_TRUE(OpensNode("scenes/Login"));
    for (int taps = 0; taps < 2; ++taps) World->Find("login_screen/login")->Get<Engine::Button>()->OnSubmit();
    ASSERT_TRUE(OpensNode("scenes/Menu"));
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_TRUE(pages[0].starts_with(Server.Url() + "/login?client=game&session=")) << pages[0];

    Core::Reset();
    ASSERT_TRUE(RunUntil([] { return Core::IsReInitializing(); }));
    ASSERT_TRUE(RunUntil([] { return !Core::IsReInitializing(); }));
    ASSERT_TRUE(OpensNode("scenes/Menu"));
    EXPECT_EQ(UINavigation::Instance()->GetHistory("default")->size(), 2u);  // the scene and its screen

    GameCore::OnlineSession()->Logout();
    EXPECT_TRUE(OpensNode("scenes/Login"));
    EXPECT_EQ(pages.size(), 1u);
}

TEST_F(LoginScreenTest, ADoubleClickOpensOnePage) {
    int pages = 0;
    World->Application.UrlOpener = [&pages](const std::string&) { return ++pages > 0; };
    Start();
    ASSERT_TRUE(OpensNode("scenes/Login"));
    Tap("login_screen/login");
    ASSERT_TRUE(WaitUntil([&] { return pages == 1; }, [this] { World->RunFrame(0); }));
    Tap("login_screen/login");
    ASSERT_TRUE(OpensNode("scenes/Menu"));
    EXPECT_EQ(pages, 1);
}

TEST_F(LoginScreenTest, TellsWhatWentWrong) {
    Start();
    ASSERT_TRUE(OpensNode("scenes/Login"));
    struct Case {
        const char* Route;
        const char* Told;
    };
    const Case cases[] = {
        {"POST /auth/login/init", "Signing in does not work at the moment. Please try again."},
        {"POST /auth/login/retrieve", "You could not be signed in. Please try again."},
        {"POST /auth/login/refresh-token", "You could not be signed in. Please check your connection and try again."},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Route);
        Server.Faults().Set(test.Route, {.Status = 400, .Times = 1});
        Tap("login_screen/login");
        ASSERT_TRUE(RunUntil([&] { return !Told().empty(); }));
        EXPECT_EQ(Told(), test.Told);
        if (StartPopup()) break;
        World->RunFrames(60);
        Tap("message/box/panel/answers/yes");
        ASSERT_TRUE(RunUntil([&] { return !World->Find("message"); }));
    }
}

}  // namespace
}  // namespace Ostrels

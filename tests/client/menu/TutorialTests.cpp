#include "client/GameCore.h"
#include "client/menu/tutorial/TutorialController.h"
#include "client/menu/tutorial/TutorialModule.h"
#include "engine/ui/Button.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

class TutorialTest : public GameStartTest {
protected:
    /// A device that has never seen the game.
    void StartOnNewDevice() {
        World = std::make_unique<Engine::World>();
        World->Preferences.SetInt("TermsAccepted", 1);
        Start();
    }
    bool SignIn() {
        Engine::Inspector player(*World);
        return OpensNode("scenes/Login") && RunUntil([&] { return player.Tap("login_screen/login"); }) &&
               OpensNode("scenes/Menu");
    }
    bool IsDone() const { return World->Preferences.GetInt(TutorialController::Introduction) == 1; }
};

TEST_F(TutorialTest, ANewPlayerIsShownAroundOnceOnAllDevices) {
    StartOnNewDevice();
    ASSERT_TRUE(SignIn());
    Engine::Inspector player(*World);
    ASSERT_TRUE(RunUntil([&] { return player.Tap("introduction/language/panel/inside/go_on"); })) << player.Problem();
    ASSERT_TRUE(RunUntil([&] { return player.Tap("introduction/film/SafeArea/skip_film"); })) << player.Problem();
    // The friends speak by themselves until they want a name.
    const char* const confirm = "introduction/welcome/SafeArea/name/inside/name_button";
    const char* const input = "introduction/welcome/SafeArea/name/inside/name_input";
    ASSERT_TRUE(RunUntil([&] { return player.Tap(input); })) << player.Problem();
    player.Type("Jö");
    EXPECT_FALSE(World->Find(confirm)->Get<Engine::Button>()->IsInteractable());
    player.Type("landa");
    ASSERT_TRUE(player.Tap(confirm)) << player.Problem();
    for (const char* const step : {"card", "battle", "team", "nest", "missions"}) {
        const std::string touch = "introduction/" + std::string(step) + "/touch";
        EXPECT_FALSE(IsDone());
        ASSERT_TRUE(RunUntil([&] { return player.Tap(touch); })) << player.Problem();
    }
    EXPECT_TRUE(IsDone());
    EXPECT_TRUE(RunUntil([&] { return !World->Find("introduction"); }));
    EXPECT_TRUE(RunUntil([] { return GameCore::Tutorial()->IsTutorialCompleted(TutorialController::Introduction); }));

    StartOnNewDevice();
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(RunUntil([&] { return IsDone(); }));
    EXPECT_EQ(World->Find("introduction"), nullptr);
}

}  // namespace
}  // namespace Ostrels

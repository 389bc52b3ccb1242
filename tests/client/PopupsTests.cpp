#include <gtest/gtest.h>

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "client/PopupNodes.h"
#include "framework/ui/LoadingScreenManager.h"
#include "framework/ui/PopUpCustomData.h"
#include "framework/ui/UINavigation.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

/// A root screen and whatever pop-up is open on it.
class Screens : public UIStateMachine {
public:
    int32_t Node = 0;
    std::any Data;
    bool CanGoBackFromPopup = false;
    bool HasLinks = true;

    bool CanGoBack() const override { return Node != 0 && CanGoBackFromPopup; }
    bool GoBack(const std::any&) override { return Close(); }
    bool GoToNode(int32_t node, const std::any& data) override { return Open(node, data); }
    bool GoToNextNode(int32_t tag, const std::any& data) override { return HasLinks && Open(tag, data); }
    bool GoBackBeforeNode(int32_t) override { return Close(); }
    bool IsCurrentNode(int32_t node) const override { return Node == node; }

private:
    bool Open(int32_t node, const std::any& data) {
        Node = node;
        Data = data;
        return true;
    }
    bool Close() {
        Node = 0;
        return true;
    }
};

class PopupsTest : public testing::Test {
protected:
    void Start() {
        App.World.RunFrame();
        UINavigation::Instance()->AddUIStateMachine("default", Screen);
    }
    void PressBack() {
        App.World.Input.FeedKey(Engine::Key::Escape, true);
        App.World.RunFrame();
        App.World.Input.FeedKey(Engine::Key::Escape, false);
        App.World.RunFrame();
    }
    BasePopUpCustomData Shown() const { return std::any_cast<BasePopUpCustomData>(Screen.Data); }

    TestApplication<AppClose> App;
    Screens Screen;
    GameAppController Controller;
};

TEST_F(PopupsTest, TheBackKeyAsksBeforeItLeavesTheGame) {
    Start();
    for (const bool canGoBack : {false, true}) {
        Screen.CanGoBackFromPopup = canGoBack;
        PressBack();
        EXPECT_EQ(Screen.Node, PopupNodes::ExitQuestion);
        PressBack();
        EXPECT_EQ(Screen.Node, 0);
    }
    Core::GetModule<AppClose>()->BlockEscape(true);
    PressBack();
    EXPECT_EQ(Screen.Node, 0);
    Core::GetModule<AppClose>()->BlockEscape(false);
    PressBack();
    EXPECT_FALSE(App.World.Application.IsQuitting());
    Shown().ConfirmAction();
    EXPECT_TRUE(App.World.Application.IsQuitting());
}

TEST_F(PopupsTest, ErrorsShowOnTheLoadingScreenUntilThereAreScreens) {
    bool cancelled = false;
    App::ErrorPopup error;
    error.Message = "Broken";
    error.OnCancel = [&] { cancelled = true; };
    Controller.ShowErrorPopup(error);
    const LoadingScreenManager::Popup* popup = Core::LoadingScreen()->OpenPopup();
    ASSERT_NE(popup, nullptr);
    EXPECT_EQ(popup->ConfirmText, "Ok");
    EXPECT_EQ(popup->CancelText, std::nullopt);
    popup->CancelAction();
    EXPECT_TRUE(cancelled);

    Start();
    Core::LoadingScreen()->HidePopup();
    Controller.ShowErrorPopup(error);
    EXPECT_EQ(Screen.Node, PopupNodes::ErrorTag);
    EXPECT_EQ(Shown().ConfirmText, "Ok");
    EXPECT_EQ(Shown().CancelText, "Cancel");
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup(), nullptr);

    Screen.HasLinks = false;
    Controller.ShowErrorPopup(error);
    EXPECT_NE(Core::LoadingScreen()->OpenPopup(), nullptr);
}

TEST_F(PopupsTest, AStartUpErrorLeavesOnlyTheRestart) {
    Controller.ShowErrorOnInitializationPopup("");
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup()->Message, "An error occurred. Please restart the game.");
    EXPECT_TRUE(Core::LoadingScreen()->OpenPopup()->HideCancel);
    Start();
    PressBack();
    EXPECT_EQ(Screen.Node, 0);

    Controller.ShowErrorOnInitializationPopup("");
    EXPECT_EQ(Screen.Node, PopupNodes::StartUpError);
    EXPECT_EQ(Shown().Message, "Errors/client_default_reset_message");
    Shown().ConfirmAction();
    App.World.RunFrames(10);
    EXPECT_EQ(App.Log.Count("Start Core"), 2);
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup(), nullptr);
}

TEST_F(PopupsTest, TextIsAskedForOnAScreen) {
    std::string entered;
    App::InputPopup question;
    question.Message = "Name?";
    question.MaxCharacterLimit = 12;
    question.ConfirmAction = [&](const std::string& text) { entered = text; };
    Controller.ShowInputPopup(question);
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup()->ConfirmAction, nullptr);
    Start();
    Controller.ShowInputPopup(question);
    const auto shown = std::any_cast<InputPopUpCustomData>(Screen.Data);
    EXPECT_EQ(shown.CharacterLimit, 12);
    shown.ConfirmAction("Fern");
    EXPECT_EQ(entered, "Fern");
}

}  // namespace

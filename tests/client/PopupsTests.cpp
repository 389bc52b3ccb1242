#include <gtest/gtest.h>

#include "client/AppClose.h"
#include "client/GameAppController.h"
#include "client/NodeIds.h"
#include "framework/services/backend/TessikHttpRequestsModule.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/popups/PopUpCustomData.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

constexpr int32_t Home = 1, ErrorNode = 2, InputNode = 3, AnyNode = 4;

/// Stands for every screen, and keeps what it was given.
class Screen : public Engine::Component, public IUIContent {
public:
    std::any Data;

    void OnUIContentInitialized(const InitializationData&) override {}
    void OnUIContentUpdateCustomData(std::any& data) override { Data = data; }
    void OnUIContentWillUpdateCustomData() override {}
};

UIGraphData MakeGraph(bool hasLinks) {
    UIGraphLayer layer;
    for (const int32_t id : {Home, ErrorNode, InputNode, NodeIds::ExitQuestion, NodeIds::StartUpError}) {
        UINodeData& node = layer.Nodes.emplace_back();
        node.Id = id;
        node.AssetType = NodeAssetType::Reference;
        node.CanGoBack = id != Home;
    }
    UINodeData& any = layer.Nodes.emplace_back();
    any.Id = AnyNode;
    any.Type = NodeType::Any;
    if (hasLinks) {
        layer.Links = {{AnyNode, {NodeIds::ErrorTag}, ErrorNode}, {AnyNode, {NodeIds::InputTag}, InputNode}};
    }
    layer.FindSpecialNodes();
    UIGraphData graph;
    graph.AddLayer(std::move(layer));
    graph.GenerateLinks();
    return graph;
}

class PopupsTest : public testing::Test {
protected:
    void Start(bool hasLinks = true) {
        App.World.RunFrame();
        // Not created by the start, so it waits for no content and has only the machine of the test.
        Core::Modules()->AddModule(std::make_unique<UINavigation>(), true);
        Shown = &App.World.Create("screen").Add<Screen>();
        Graph = MakeGraph(hasLinks);
        Machine.emplace(Graph, "default", 0, [this](const std::string&) { return &Shown->Owner(); });
        Machine->GoToNode(Home, {});
        UINavigation::Instance()->AddUIStateMachine("default", *Machine);
        App.World.RunFrames(3);
    }
    void PressBack() {
        App.World.Input.FeedKey(Engine::Key::Escape, true);
        App.World.RunFrame();
        App.World.Input.FeedKey(Engine::Key::Escape, false);
        App.World.RunFrames(3);
    }
    int32_t Node() const { return Machine->CurrentHandler()->Node().Id; }
    template <class Data = BasePopUpCustomData>
    Data Given() {
        App.World.RunFrames(3);
        return std::any_cast<Data>(Shown->Data);
    }

    TestApplication<AppClose> App;
    UIGraphData Graph;
    std::optional<UIStateMachine> Machine;
    Screen* Shown = nullptr;
    GameAppController Controller;
};

TEST_F(PopupsTest, TheBackKeyAsksBeforeItLeavesTheGame) {
    Start();
    PressBack();
    EXPECT_EQ(Node(), NodeIds::ExitQuestion);
    PressBack();
    EXPECT_EQ(Node(), Home);
    Core::GetModule<AppClose>()->BlockEscape(true);
    PressBack();
    EXPECT_EQ(Node(), Home);
    Core::GetModule<AppClose>()->BlockEscape(false);
    PressBack();
    EXPECT_FALSE(App.World.Application.IsQuitting());
    Given().ConfirmAction();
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
    EXPECT_EQ(Node(), ErrorNode);
    EXPECT_EQ(Given().ConfirmText, "Ok");
    EXPECT_EQ(Given().CancelText, "Cancel");
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup(), nullptr);
}

TEST_F(PopupsTest, ErrorsShowOnTheLoadingScreenWhereNoScreenTakesThem) {
    Start(false);
    App::ErrorPopup error;
    error.Message = "Broken";
    Controller.ShowErrorPopup(error);
    EXPECT_NE(Core::LoadingScreen()->OpenPopup(), nullptr);
}

TEST_F(PopupsTest, AStartUpErrorLeavesOnlyTheRestart) {
    Core::Modules()->AddModule(std::make_unique<TessikHttpRequestsModule>(), false);
    Controller.ShowErrorOnInitializationPopup("");
    EXPECT_TRUE(Core::GetModule<TessikHttpRequestsModule>()->PauseRequestEventsProcessing);
    EXPECT_EQ(Core::LoadingScreen()->OpenPopup()->Message, "An error occurred. Please restart the game.");
    EXPECT_TRUE(Core::LoadingScreen()->OpenPopup()->HideCancel);
    Start();
    PressBack();
    EXPECT_EQ(Node(), Home);

    Controller.ShowErrorOnInitializationPopup("");
    EXPECT_EQ(Node(), NodeIds::StartUpError);
    EXPECT_EQ(Given().Message, "Errors/client_default_reset_message");
    Given().ConfirmAction();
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
    const auto shown = Given<InputPopUpCustomData>();
    EXPECT_EQ(shown.CharacterLimit, 12);
    shown.ConfirmAction("Fern");
    EXPECT_EQ(entered, "Fern");
}

}  // namespace

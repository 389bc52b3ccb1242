// Screens made from templates: containers that hold others, and screens with machines of their own.
#include <gtest/gtest.h>

#include "common/RandomId.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Files.h"
#include "engine/world/Inspector.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/ui/navigation/UIContent.h"
#include "framework/ui/navigation/UINavigation.h"
#include "framework/ui/navigation/UINavigationButtons.h"
#include "framework/ui/navigation/UIStateMachine.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

std::string Told;

/// Lasts until the test ends it.
class Curtain : public Sequence {
    ENGINE_CLASS(Curtain, Sequence) {}

protected:
    void OnRun() override { Told += Owner().Name() + " "; }
};

class Page : public UIContent {
    ENGINE_CLASS(Page, UIContent) {}

public:
    std::string Where;

protected:
    void OnUIInitialized(const InitializationData& data) override {
        Where = data.Container->Name() + "/" + data.Pivot->Name();
    }
};

class TwoPlayers : public Engine::Component, public IUIMachineState {
    ENGINE_CLASS(TwoPlayers, Component) {}

public:
    MachineStateInfo GetUIMachineStateInfo() override { return {{"left", "right"}, {0, 1}}; }
};

constexpr int32_t Book = 1, First = 11, Second = 12, Table = 2, Hand = 21, Card = 22;

class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        Told.clear();
        App.World.RunFrame();
        Core::Modules()->AddModule(std::make_unique<UINavigation>(), true);
        const auto add = [this](int32_t layerId, std::initializer_list<std::tuple<int32_t, const char*>> nodes) {
            UIGraphLayer layer;
            layer.Id = layerId;
            for (const auto& [id, asset] : nodes) {
                UINodeData& node = layer.Nodes.emplace_back();
                node.Id = id;
                node.AssetId = asset;
                node.AssetType = id == Table ? NodeAssetType::StateMachine : NodeAssetType::Content;
                node.ContentMode = NodeContentMode::Replace;
                node.CanGoBack = true;
                if (layerId != 0 && &node == &layer.Nodes.front()) node.Type = NodeType::Entry;
            }
            layer.FindSpecialNodes();
            Graph.AddLayer(std::move(layer));
        };
        add(0, {{Book, "book"}, {Table, "table"}});
        add(Book, {{First, "page"}, {Second, "page"}});
        add(Table, {{Hand, "page"}, {Card, "page"}});
        Graph.GenerateLinks();
        Machine.emplace(Graph, "default", 0, nullptr);
        UINavigation::Instance()->AddUIStateMachine("default", *Machine);
    }
    ~ScreenTest() override { std::filesystem::remove_all(Folder); }

    static inline const std::filesystem::path Folder =
        std::filesystem::path(testing::TempDir()) / ("screen tests " + Common::RandomId());
    TestApplication<> App{[](Engine::World& world) {
        Engine::InstallUserInterface(world);
        world.Classes().Add<Curtain>();
        world.Classes().Add<Page>();
        world.Classes().Add<TwoPlayers>();
        world.Classes().Add<UIBackArrow>();
        world.Classes().Add<UIContainer>();
        Engine::TryWriteFile(Folder / "templates/page.json", R"({"Page": {"_showSequence": "#show"},
            "kids": [{"id": "show", "Curtain": {}}]})");
        Engine::TryWriteFile(Folder / "templates/table.json", R"({"TwoPlayers": {}})");
        Engine::TryWriteFile(Folder / "templates/book.json", R"({"UIContainer": {"_pivot": "#inside",
            "_startContentChangeSequence": "#closing", "_endContentChangeSequence": "#opening"},
            "kids": [{"id": "closing", "Curtain": {}}, {"id": "opening", "Curtain": {}}, {"id": "inside"}]})");
        world.Assets().AddFolder(Folder);
    }};
    UIGraphData Graph;
    std::optional<UIStateMachine> Machine;
};

TEST_F(ScreenTest, AContainerCoversTheChangeOfWhatItHolds) {
    Machine->GoToNode(Book, {});
    App.World.RunFrames(5);
    const Engine::SceneObject& inside = *App.World.Find("book/inside");
    const auto curtain = [this](const char* name) { return App.World.Find("book")->Find(name)->Get<Sequence>(); };
    ASSERT_EQ(inside.Children().size(), 1u);
    EXPECT_EQ(inside.Children()[0]->Get<Page>()->Where, "book/inside");
    EXPECT_EQ(Told, "opening ");  // nothing was there to be closed
    curtain("opening")->Finish();
    EXPECT_EQ(Told, "opening show ");

    Machine->GoToNode(Second, {});
    App.World.RunFrames(5);
    EXPECT_EQ(Told, "opening show closing ");
    const Engine::Ref<Engine::SceneObject> old = inside.Children()[0];
    EXPECT_TRUE(old);  // until the curtain has closed
    curtain("closing")->Finish();
    App.World.RunFrames(5);
    EXPECT_FALSE(old);
    EXPECT_EQ(inside.Children().size(), 1u);
    curtain("opening")->Finish();
    EXPECT_EQ(Told, "opening show closing opening show ");
}

TEST_F(ScreenTest, EachPlayerHasAWayOfHisOwn) {
    UINavigation& navigation = *UINavigation::Instance();
    Machine->GoToNode(Table, {});
    App.World.RunFrames(8);
    ASSERT_TRUE(navigation.IsCurrentNode("left", Hand));
    EXPECT_TRUE(navigation.GoNextNode("left", Card));
    App.World.RunFrames(8);
    EXPECT_TRUE(navigation.IsCurrentNode("left", Card));
    EXPECT_TRUE(navigation.IsCurrentNode("right", Hand));
    EXPECT_EQ(navigation.GetHistory("left")->size(), 2u);
    EXPECT_EQ(ContextObjectUtils::GetContextId(navigation.LastHistorySceneObject("right")->Get<Page>()), "right");
    EXPECT_TRUE(navigation.GoBack("left"));
    EXPECT_TRUE(navigation.IsCurrentNode("left", Hand));

    Machine->GoToNode(Book, {});
    Machine->History().front()->Unload(true);
    App.World.RunFrames(8);
    EXPECT_EQ(navigation.GetHistory("left"), nullptr);
    EXPECT_EQ(App.World.Find("table"), nullptr);
    EXPECT_EQ(App.World.Find("page"), nullptr);
}

TEST_F(ScreenTest, ASimpleScreenIsSeenAndCanBeLeft) {
    Engine::TryWriteFile(Folder / "templates/simple.json", R"({"Page": {}, "rect": "stretch", "kids": [
        {"id": "back", "size": [90, 90], "Image": {}, "Button": {}, "UIBackArrow": {}}]})");
    App.World.Assets().AddFolder(Folder);
    Machine->GoToNode(Book, {});
    UINodeData node;
    node.Id = 99;
    node.AssetType = NodeAssetType::Content;
    node.AssetId = "simple";
    const auto open = [&](bool canGoBack) {
        node.CanGoBack = canGoBack;
        UINavigation::Instance()->Show("default", node);
        App.World.RunFrames(5);
    };
    open(true);
    Engine::Inspector player(App.World);
    ASSERT_TRUE(player.Tap("simple/back")) << player.Problem();
    App.World.RunFrames(5);
    EXPECT_EQ(App.World.Find("simple"), nullptr);
    EXPECT_EQ(Machine->CurrentHandler()->Node().Id, First);
    open(false);
    EXPECT_FALSE(App.World.Find("simple/back")->IsActive());
}

}  // namespace
}  // namespace Ostrels

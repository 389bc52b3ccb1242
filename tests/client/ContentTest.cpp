#include <gtest/gtest.h>

#include "apps/templates/PreviewApplication.h"
#include "client/GameClasses.h"
#include "client/GameCore.h"
#include "client/GameTables.h"
#include "client/GameUINodes.h"
#include "client/NodeIds.h"
#include "client/state/gamedata/Extensions.h"
#include "client/state/gamedata/GameDataModule.h"
#include "common/json/JsonFile.h"
#include "engine/timeline/Timeline.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Authoring.h"
#include "engine/world/Files.h"
#include "engine/world/World.h"
#include "framework/ui/navigation/UIGraphSource.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

TEST(ContentTest, EveryTemplateAndConfigurationOfTheGameIsSound) {
    LogRecorder log;
    PreviewApplication preview({.Content = {CONTENT_DIR}});
    ASSERT_TRUE(preview.TryStart()) << preview.Problem();
    const Engine::ContentReport report = preview.Check();
    EXPECT_GT(report.TemplateCount, 20u);
    EXPECT_GT(report.ConfigurationCount, 0u);
    for (const std::string& problem : report.Problems) ADD_FAILURE() << problem;

    // What has no colour of its own in the texts' table comes out white.
    for (const auto& ability : GameCore::GameData()->Abilities()->Items()) {
        EXPECT_EQ(SkillExt::GetDescription(*ability).find("<color=#FFFFFF>"), std::string::npos) << ability->Id();
    }

    Engine::World& world = preview.World();
    const auto text = world.Assets().Find<Engine::TextAsset>("configurations/uiData");
    Common::JsonNode json;
    ASSERT_TRUE(text && Common::JsonNode::TryParse(text->Text, json));
    UIGraphData graph;
    graph.Load(json);
    const auto nodes = world.Assets().Find<GameUINodes>("GameUINodes");
    ASSERT_NE(nodes, nullptr);
    for (const int32_t first : {nodes->LoginNodeId, nodes->MainMenuNodeId}) {
        ASSERT_NE(graph.FindNode(first), nullptr);
        EXPECT_EQ(graph.FindNode(first)->AssetType, NodeAssetType::Scene);
    }
    // Errors and questions come at any time.
    for (const auto& layer : graph.Layers()) {
        for (const UINodeData& node : layer->Nodes) {
            if (layer->Id == 0 || node.Type == NodeType::Any || node.Type == NodeType::Exit) continue;
            for (const int32_t tag : {NodeIds::ErrorTag, NodeIds::InputTag}) {
                EXPECT_NE(graph.FindNextNode(node, tag), nullptr) << node.Text;
            }
        }
    }
}

TEST(ContentTest, EverySkillHasATimelineThatCanBePlayed) {
    Engine::World world;
    Engine::InstallUserInterface(world);
    RegisterGameConfigurations(world.Classes());
    RegisterGameComponents(world);
    world.Assets().AddFolder(CONTENT_DIR);
    for (const std::string& timeline : world.Assets().List(typeid(Engine::Timeline))) {
        if (timeline.starts_with("pieces/")) continue;
        EXPECT_NE(world.Assets().Find<Engine::Timeline>(timeline), nullptr) << timeline;
    }
    Common::JsonNode gameData;
    std::string problem;
    ASSERT_TRUE(Common::TryReadJsonFile(CONTENT_DIR "/gamedata.json", gameData, problem)) << problem;
    for (const Common::JsonNode& skill : gameData.Find("Skills")->Children())
        EXPECT_TRUE(world.Assets().Has(skill.GetText("id"), typeid(Engine::Timeline))) << skill.GetText("id");
}

TEST(ContentTest, TablesNameTheIdsThatAuthorsPick) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "game tables";
    Engine::TryWriteFile(folder / "configurations/elements.json", R"({"class": "ElementTypes",
        "_collection": {"_list": [{"Name": "fire", "UniqueID": 7}, {"Name": "water"}]}})");
    Engine::World world;
    RegisterGameConfigurations(world.Classes());
    world.Assets().AddFolder(folder);
    const auto authored = world.Assets().Find<ElementTypes>("elements");
    std::filesystem::remove_all(folder);
    ASSERT_NE(authored, nullptr);
    ElementTypes table = *authored;
    table.OnInitialize();
    std::string name;
    EXPECT_TRUE(table.TryGetValue(7, name));
    EXPECT_EQ(name, "fire");
    EXPECT_TRUE(table.TryGetValue(table.List()[1].UniqueID, name));
    EXPECT_EQ(name, "water");
    EXPECT_FALSE(table.TryGetValue(0, name));
}

}  // namespace
}  // namespace Ostrels

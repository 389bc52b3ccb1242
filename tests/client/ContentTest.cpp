#include <gtest/gtest.h>

#include "client/GameClasses.h"
#include "client/GameTables.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Authoring.h"
#include "engine/world/Files.h"
#include "engine/world/World.h"

namespace Ostrels {
namespace {

TEST(ContentTest, EveryTemplateAndConfigurationOfTheGameIsSound) {
    Engine::World world;
    Engine::InstallUserInterface(world);
    RegisterGameConfigurations(world.Classes());
    RegisterGameComponents(world);
    world.Assets().AddFolder(CONTENT_DIR);
    const Engine::ContentReport report = Engine::CheckContent(world);
    EXPECT_GT(report.TemplateCount, 20u);
    EXPECT_GT(report.ConfigurationCount, 0u);
    for (const std::string& problem : report.Problems) ADD_FAILURE() << problem;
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

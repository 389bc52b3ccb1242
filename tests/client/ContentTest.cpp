#include <gtest/gtest.h>

#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Authoring.h"
#include "engine/world/World.h"
#include "framework/FrameworkClasses.h"

namespace Ostrels {
namespace {

TEST(ContentTest, EveryTemplateAndConfigurationOfTheGameIsSound) {
    Engine::World world;
    Engine::InstallUserInterface(world);
    RegisterFrameworkConfigurations(world.Classes());
    world.Assets().AddFolder(CONTENT_DIR);
    const Engine::ContentReport report = Engine::CheckContent(world);
    EXPECT_GT(report.TemplateCount, 20u);
    EXPECT_GT(report.ConfigurationCount, 0u);
    for (const std::string& problem : report.Problems) ADD_FAILURE() << problem;
}

}  // namespace
}  // namespace Ostrels

#include <gtest/gtest.h>

#include "common/RandomId.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Files.h"
#include "framework/ui/loaders/AssetsLoader.h"
#include "framework/ui/loading/LoadingScreenManager.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

class LoadingTest : public testing::Test {
protected:
    LoadingTest() { App.World.RunFrame(); }
    ~LoadingTest() override { std::filesystem::remove_all(Folder); }

    static inline const std::filesystem::path Folder =
        std::filesystem::path(testing::TempDir()) / ("loading tests " + Common::RandomId());
    TestApplication<> App{[](Engine::World& world) {
        for (const char* name : {"wood/Oak", "wood/Elm", "park/oak"}) {
            Engine::TryWriteFile(Folder / "texts" / (std::string(name) + ".txt"), name);
        }
        Engine::TryWriteFile(Folder / "catalogue.json", R"({"labels": {"trees": ["*"]}, "ids": {"5f2c": "wood/Elm"}})");
        world.Assets().AddFolder(Folder);
    }};
    int Finished = 0;
};

TEST_F(LoadingTest, LoadsAGroupAndFindsItByNameAndId) {
    AssetsLoader loader;
    const auto load = [&](AssetsLoader::References references) {
        Finished = 0;
        loader.Load(
            std::move(references), [this] { Finished++; }, "Test");
        App.World.RunFrames(10);
        EXPECT_EQ(Finished, 1);
        EXPECT_FALSE(loader.IsLoading());
    };
    const auto textOf = [&](const char* name) {
        std::shared_ptr<const Engine::TextAsset> text;
        return loader.TryGetAsset(name, text) ? text->Text : "";
    };
    using Kind = CustomAssetReferenceType;
    load({std::make_shared<GUIDReference>("5f2c", "", "", Kind::None),
          std::make_shared<GUIDReference>("wood/Oak", " First ", "Set", Kind::None),
          std::make_shared<GUIDReference>("wood/Oak", "first", "set", Kind::None),  // taken
          std::make_shared<GUIDReference>("nowhere", "", "", Kind::None),
          std::make_shared<GUIDReference>("", "", "", Kind::None)});
    EXPECT_EQ(textOf("ELM "), "wood/Elm");
    EXPECT_EQ(textOf("5f2c"), "wood/Elm");
    EXPECT_EQ(textOf("set/first"), "wood/Oak");
    EXPECT_EQ(textOf("nowhere"), "");
    EXPECT_EQ(App.Log.Count("already exists, in Test"), 1u);

    load({std::make_shared<LabelStringReference>("trees", "all", Kind::None)});
    EXPECT_EQ(textOf("all/elm"), "wood/Elm");
    EXPECT_NE(textOf("all/oak"), "");
    EXPECT_EQ(App.Log.Count("can't be duplicated"), 1u);
    EXPECT_EQ(textOf("set/first"), "");  // went with its group

    load({});
    loader.Load(
        {std::make_shared<GUIDReference>("wood/Oak", "", "", Kind::None)}, [this] { Finished = 100; }, "Late");
    load({std::make_shared<GUIDReference>("wood/Elm", "", "", Kind::None)});
    EXPECT_EQ(textOf("oak"), "");
}

/// Half done.
class Work : public IModule, public ILoadingScreenProgress {
public:
    int32_t Done = 15;
    void OnCreate() override {}
    void Dispose() override {}
    int32_t GetLoadingWeight() override { return 30; }
    int32_t GetLoadingProgress() override { return Done; }
};

TEST_F(LoadingTest, ProgressCountsShareByShareAndNeverFalls) {
    LoadingScreenManager& screens = *Core::LoadingScreen();
    screens.SetCurrentLoadingScreen("game", true);
    Work work;
    screens.AddLoadingObject(&work);
    screens.AddLoadingObject(&work);
    const float half = 0.9f * 15 / 31;
    EXPECT_FLOAT_EQ(screens.Progress(), half);
    screens.AddLoadingObject("something more");
    work.Done = 3;
    EXPECT_FLOAT_EQ(screens.Progress(), half);
    screens.RemoveLoadingObject("something more", 0);
    screens.RemoveLoadingObject("something more", 0);
    screens.RemoveLoadingObjectWithFrameDelay(&work, 2);
    App.World.RunFrame();
    EXPECT_EQ(screens.LoadingObjectCount(), 1u);
    App.World.RunFrames(2);
    EXPECT_EQ(screens.LoadingObjectCount(), 0u);
    EXPECT_FLOAT_EQ(screens.Progress(), 0.9f);

    screens.AddLoadingObject(&work);
    screens.RemoveLoadingObject(&work, 0.5f);
    App.World.RunFrames(2, 0.2f);
    EXPECT_EQ(screens.LoadingObjectCount(), 1u);
    App.World.RunFrames(2, 0.2f);
    EXPECT_EQ(screens.LoadingObjectCount(), 0u);
}

}  // namespace
}  // namespace Ostrels

#include <gtest/gtest.h>

#include "engine/drawing/Sprite.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Scenes.h"
#include "engine/world/Template.h"
#include "tests/Waiting.h"
#include "tests/engine/world/ContentFixture.h"

namespace Engine {
namespace {

struct Settings {
    ENGINE_RECORD(Settings) { FIELD(Speed); }

public:
    float Speed = 1;
};

using AssetsTest = ContentFixture;

TEST_F(AssetsTest, FindsContentByAddressIdAndLabel) {
    Write("catalogue.json", R"({"ids": {"5f2c": "shop/a"}, "labels": {"shop": ["shop/*"], "one": ["intro"]}})");
    Write("texts/shop/a.txt", "A");
    Write("texts/shop/b.txt", "B");
    Write("texts/intro.txt", "I");
    Write("configurations/settings.json", R"({"class": "Settings", "Speed": 2.5})");
    world->Classes().Add<Settings>();
    Load();

    AssetCatalogue& assets = world->Assets();
    EXPECT_EQ(assets.Find<TextAsset>("shop/a")->Text, "A");
    EXPECT_EQ(assets.Find<TextAsset>("text:5f2c")->Text, "A");
    EXPECT_EQ(assets.Find<Template>("shop/a"), nullptr);
    EXPECT_EQ(assets.Find<Settings>("settings")->Speed, 2.5f);

    const AssetHandle located = assets.Locate("shop");
    const AssetHandle missing = assets.Load("nothing");
    AssetHandle all = assets.LoadAll("shop", typeid(TextAsset));
    int calls = 0;
    missing.OnComplete([&calls](const AssetHandle& handle) { calls += handle.Succeeded() ? 100 : 1; });
    all.OnComplete([&calls](const AssetHandle& handle) { calls += static_cast<int>(handle.Results().size()) * 10; });
    EXPECT_FALSE(all.IsDone());
    world->RunFrame();
    EXPECT_EQ(calls, 21);
    EXPECT_TRUE(missing.IsDone());
    EXPECT_EQ(located.Addresses(), (std::vector<std::string>{"shop/a", "shop/b"}));

    // Two loads of one asset share it; it goes with the last of them.
    AssetHandle again = assets.Load("shop/b");
    world->RunFrame();
    std::weak_ptr<const TextAsset> content = again.Result<TextAsset>();
    EXPECT_EQ(content.lock(), all.Results()[1].As<TextAsset>());
    again.Release();
    EXPECT_FALSE(again.IsValid());
    EXPECT_FALSE(content.expired());
    all.Release();
    EXPECT_TRUE(content.expired());
}

TEST_F(AssetsTest, PicturesHaveManyNamesAndComeInTheBackground) {
    constexpr const char* picture = R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)";
    for (const char* name : {"icons/a", "icons/b", "other"}) Write("sprites/" + std::string(name) + ".svg", picture);
    Write("templates/frame.json", R"({"name": "icons/b"})");
    Write("templates/shop.json", R"({"use": "frame", "name": "other"})");
    Load();
    AssetCatalogue& assets = world->Assets();
    EXPECT_EQ(assets.Find<Sprite>("icons/a.png")->Name, "icons/a");
    EXPECT_EQ(assets.Find<Sprite>("sprite:icons/a"), assets.Find<Sprite>("icons/a"));
    EXPECT_FALSE(assets.Has("icons/c.png", typeid(Sprite)));

    const auto waitFor = [this](const AssetHandle& handle) {
        int frames = 0;
        WaitUntil([&] { return handle.IsDone(); },
                  [&] {
                      world->RunFrame();
                      std::this_thread::sleep_for(std::chrono::milliseconds(1));
                      ++frames;
                  });
        return frames;
    };
    const AssetHandle icons = assets.LoadAll("icons/*", typeid(Sprite));
    EXPECT_GT(waitFor(icons), 1) << "it was drawn in the middle of a frame";
    EXPECT_EQ(icons.Results().size(), 2u);
    // The pictures that a template refers to are drawn before it is read.
    const AssetHandle shop = assets.Load("shop", typeid(Template));
    EXPECT_GT(waitFor(shop), 1);
    EXPECT_TRUE(shop.Succeeded());
}

TEST_F(AssetsTest, AScenesObjectsMakeRoomForTheNext) {
    Write("catalogue.json", R"({"scenes": ["scenes/boot", "scenes/menu"]})");
    Write("templates/scenes/boot.json", R"({"plain": true, "kids": [{"id": "logo"}]})");
    Write("templates/scenes/menu.json", R"({"plain": true, "kids": [{"id": "play"}]})");
    Load();
    std::string loaded;
    world->Scenes().OnLoaded.Add([&loaded](const Scene& scene) { loaded += scene.Name + " "; });
    world->Scenes().Load(0);
    world->RunFrames(3);
    ASSERT_NE(world->Find("boot/logo"), nullptr);
    world->Create("Music").SurviveSceneLoads();
    world->Create("Spark");

    const SceneLoad failing = world->Scenes().Load("scenes/nowhere");
    SceneLoad menu = world->Scenes().Load("scenes/menu", false);
    world->RunFrames(5);
    EXPECT_TRUE(failing.IsDone());
    EXPECT_FALSE(failing.Succeeded());
    EXPECT_FALSE(menu.IsDone());
    EXPECT_NE(world->Find("boot"), nullptr);

    menu.Activate();
    world->RunFrames(2);
    EXPECT_TRUE(menu.Succeeded());
    EXPECT_EQ(world->Find("boot"), nullptr);
    EXPECT_EQ(world->Find("Spark"), nullptr);
    EXPECT_NE(world->Find("Music"), nullptr);
    EXPECT_NE(world->Find("menu/play"), nullptr);
    EXPECT_EQ(world->Scenes().Active()->BuildIndex, 1);
    EXPECT_EQ(loaded, "scenes/boot scenes/menu ");
}

}  // namespace
}  // namespace Engine

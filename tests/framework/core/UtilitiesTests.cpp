/*
 * Checks the small helpers of the framework that need no fixture of their own: ids and hashes,
 * tags, settings, build configuration, cameras, canvases, pools and scene objects. Tests that need
 * frames, a log or modules build a TestApplication and give its world the required content before
 * the start, whereas the others call the helpers directly. Some write folders below the temporary
 * directory and remove them at their end.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "engine/ui/Canvas.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "framework/core/assets/AssetReferences.h"
#include "framework/core/build/AppConfig.h"
#include "framework/core/build/BuildPipelinePath.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/build/BundleIdProcessor.h"
#include "framework/core/build/SupportedPlatforms.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/modules/PreloadShaders.h"
#include "framework/core/objects/CameraExt.h"
#include "framework/core/objects/FollowTransform.h"
#include "framework/core/objects/ObjectsUtils.h"
#include "framework/core/objects/Tags.h"
#include "framework/core/objects/TextLinkHandler.h"
#include "framework/core/time/DateTimeUtils.h"
#include "framework/core/values/IntUtils.h"
#include "framework/core/values/Pool.h"
#include "framework/core/values/WeightHandlers.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

TEST(IntUtils, HashesAndFlagsAreTheSameEverywhere) {
    // From the published MD5 digests d41d8cd9… and 900150983cd2…
    EXPECT_EQ(IntUtils::GetDeterministicHashCode(""), static_cast<int32_t>(0xd98c1dd4));
    // The first four bytes of the digest with the lowest first: 90 01 50 98 becomes 0x98500190.
    EXPECT_EQ(IntUtils::GetDeterministicHashCode("abc"), static_cast<int32_t>(0x98500190));

    EXPECT_TRUE(EnumUtils::HasFlag(6, 2));
    // All bits of the flag must be set: 6 & 3 is 2, not 3. A flag of 0 is found in any value here
    // but 0 itself.
    EXPECT_FALSE(EnumUtils::HasFlag(6, 3));
    EXPECT_FALSE(EnumUtils::HasFlag(0, 0));
    EXPECT_TRUE(EnumUtils::HasFlag(5, 0));

    const int64_t binary = DateTimeUtils::GetUtcBinary();
    // The top two bits hold 01 and the rest is a count of ten-millionths of a second. Subtracting
    // the seconds between its start and 1970 makes it comparable with the timestamp, and the
    // tolerance of 1 covers a second that ends between the two calls.
    EXPECT_EQ(binary >> 62, 1);
    EXPECT_NEAR(static_cast<double>((binary & ~(int64_t{1} << 62)) / 10'000'000 - 62'135'596'800),
                static_cast<double>(DateTimeUtils::GetUtcTimestamp() / 1000), 1);
}

TEST(NamedIds, EveryItemGetsAnIdOfItsOwn) {
    NamedIds ids({{"a", 5}, {"b", 5}, {"c", 0}});
    LogRecorder log;
    ids.Init();
    // The first item keeps the id that both ask for. The second gets another, which the log
    // reports.
    EXPECT_EQ(log.Count("The id 5 of \"b\" is taken already"), 1);
    const auto& list = ids.List();
    EXPECT_EQ(list[0].UniqueID, 5);
    EXPECT_NE(list[1].UniqueID, 5);
    EXPECT_NE(list[1].UniqueID, list[2].UniqueID);
    // An id of 0 means that none was chosen, so it is derived from the name. Looking up 0 itself
    // finds nothing.
    EXPECT_EQ(list[2].UniqueID, IntUtils::GetDeterministicHashCode("c"));
    std::string name;
    EXPECT_TRUE(ids.TryGetName(list[2].UniqueID, name));
    EXPECT_EQ(name, "c");
    EXPECT_FALSE(ids.TryGetName(0, name));
    EXPECT_TRUE(ids.TryGetName(ids.Add("new"), name));
    EXPECT_EQ(name, "new");
    // An added name gets an id that can be looked up, but it does not join the list of configured
    // items.
    EXPECT_EQ(ids.List().size(), 3);
}

TEST(Tags, AreReadFromTemplatesAndFoundOnObjects) {
    TestApplication<> app;
    RegisterFrameworkComponents(app.World);
    const auto tagged =
        app.World.Assets().ParseTemplate("tagged", R"({"class": "TagComponent", "set": {"_tags": ["tag:shop", 7]}})");
    ASSERT_NE(tagged, nullptr);
    const Engine::SceneObject& object = *app.World.Instantiate(tagged);
    // The template may give a tag as text after "tag:", which becomes the hash of the rest, or
    // directly as a number like 7.
    const int32_t shop = IntUtils::GetDeterministicHashCode("shop");
    EXPECT_TRUE(TagExt::HasTag(object, shop));
    EXPECT_FALSE(TagExt::HasTag(object, 8));
    // A list asks for any of its tags, not for all: 8 is missing and 7 suffices. An empty list
    // therefore matches nothing.
    EXPECT_TRUE(TagExt::HasTag(object, std::vector{8, 7}));
    EXPECT_FALSE(TagExt::HasTag(object, std::vector<int32_t>()));
    EXPECT_FALSE(TagExt::HasTag(app.World.Create("plain"), shop));
    EXPECT_EQ(TagExt::Print(std::vector{3, 1, 2}), "[3,1,2]");
    EXPECT_EQ(TagExt::Print({}), "[]");
}

TEST(SupportedPlatforms, NamesAreReadStrictlyOrLoosely) {
    using enum SupportedPlatforms::Platform;
    EXPECT_EQ(SupportedPlatforms::GetName(iOS), "ios");
    EXPECT_EQ(SupportedPlatforms::GetName(None), "");
    // 3 is a combination of platforms and has no name of its own, although TryParse below produces
    // it from two names.
    EXPECT_EQ(SupportedPlatforms::GetName(static_cast<SupportedPlatforms::Platform>(3)), "");
    EXPECT_EQ(SupportedPlatforms::GetPlatform("linux"), Linux);
    // GetPlatform compares letters exactly and falls back to None. TryParse ignores case, accepts
    // a list with commas and reports failure in its result.
    EXPECT_EQ(SupportedPlatforms::GetPlatform("Linux"), None);
    SupportedPlatforms::Platform platform{};
    EXPECT_TRUE(SupportedPlatforms::TryParse("ANDROID, ios", platform));
    EXPECT_EQ(static_cast<int32_t>(platform), 3);
    EXPECT_FALSE(SupportedPlatforms::TryParse("Playstation", platform));
    EXPECT_FALSE(SupportedPlatforms::TryParse("", platform));
}

TEST(BuildPipelineSettings, TagsAndCustomFieldsKeepTheirText) {
    const std::vector<CustomField> fields{{"a", "1"}, {"a", "2"}, {"b", ""}};
    std::string value = "x";
    // Names may occur twice, and then the first field wins.
    EXPECT_EQ(CustomFieldExtensions::GetValue(fields, "a"), "1");
    EXPECT_TRUE(CustomFieldExtensions::TryGetValue(fields, "b", value));
    EXPECT_FALSE(CustomFieldExtensions::TryGetValue(fields, "c", value));
    EXPECT_EQ(value, "");
    EXPECT_EQ(fields[0].ToJson().ToText(), R"({"a":"1"})");
}

TEST(CoreSettings, ThePlayersChoicesAreCheckedAndWin) {
    TestApplication<> app;
    using Options = CoreSettings::OptionsPerPlatform;
    const Options options;
    EXPECT_EQ(options.FrameRate(), -1);
    EXPECT_EQ(options.VSyncCount(), 1);
    // The setters are static and store the player's choice. The options object, made before, reads
    // it at each call and prefers it to its own defaults.
    Options::SetFrameRate(60);
    // Values out of range are logged and leave the earlier choice alone: 60 survives -2, and 0
    // survives both 5 and -1.
    Options::SetFrameRate(-2);
    Options::SetVSyncCount(0);
    Options::SetVSyncCount(5);
    Options::SetVSyncCount(-1);
    Options::SetNeverSleep(true);
    EXPECT_EQ(options.FrameRate(), 60);
    EXPECT_EQ(options.VSyncCount(), 0);
    EXPECT_TRUE(options.NeverSleep());
    app.World.Preferences.SetInt(CoreSettings::CORE_SETTINGS_NEVER_SLEEP, 2);
    // The preference is a number, and not everything but zero counts as yes: 2 reads as false.
    EXPECT_FALSE(options.NeverSleep());
    EXPECT_EQ(app.Log.Count("Value must be between 0 and 4"), 2);
    EXPECT_EQ(app.Log.Count("Value must be equal or greater than -1"), 1);
}

TEST(AssetReferences, ALabelBecomesATidyId) {
    LabelReference reference;
    reference.Reference = " Status Portraits\t";
    // Spaces and tabs go at both ends, while the space between the words stays.
    EXPECT_EQ(reference.GetId(), "status portraits");
    reference.Reference = "  ";
    EXPECT_EQ(reference.GetId(), "");
}

TEST(AppConfig, JoinsVersionAndCounter) {
    // Each part of the version has two digits below the one before it: 1 * 1000000 + 2 * 10000 + 3
    // * 100 + 45.
    EXPECT_EQ(AppConfig::GetBuildNumber("1.2.3", 45), 1020345);
    // A fourth part is ignored. A counter above 99 is neither cut nor refused but carries into the
    // third part: 1020300 + 145.
    EXPECT_EQ(AppConfig::GetBuildNumber("1.2.3.9", 145), 1020445);
    for (const char* broken : {"", "1.2", "1.2.", "1.x.3", "1.2.3x"}) {
        EXPECT_THROW(AppConfig::GetBuildNumber(broken, 0), std::invalid_argument) << broken;
    }
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "app config";
    const std::filesystem::path project = folder / "project";
    AppConfig config;
    EXPECT_FALSE(BuildPipelineHelpers::TryGetAppConfig(project, config));
    std::filesystem::create_directories(project);
    // The configuration is looked for beside the project folder, not inside it.
    std::filesystem::create_directories(folder / "tuberon-build-pipeline-config" / "config");
    // The text begins with a UTF-8 byte order mark, which the reader has to skip. The stream is a
    // temporary, so the file is closed before it is read.
    std::ofstream(folder / "tuberon-build-pipeline-config" / "config" / "app.json")
        << "\xEF\xBB\xBF{\"Version\": \"0.1.2\", \"ProductName\": \"Game\"}";
    EXPECT_TRUE(BuildPipelineHelpers::TryGetAppConfig(project, config));
    // The number follows from the version alone, as the file gives no counter: 1 * 10000 + 2 *
    // 100.
    EXPECT_EQ(config.BuildNumber, 10200);
    EXPECT_EQ(config.ProductName, "Game");
    std::filesystem::remove_all(folder);
}

TEST(PreloadShaders, CompilesAFewShadersAFrameWhileTheGameLoads) {
    // Declared before the application, whose shader compiler writes into it.
    std::string compiled;
    TestApplication<ConfigurationsManager, PreloadShaders> app([&](Engine::World& world) {
        world.Application.ShaderCompiler = [&](const std::string& shader) { compiled += shader[0]; };
    });
    auto& module = *Core::GetModule<PreloadShaders>();
    Core::Configurations()->AddConfiguration(std::make_shared<ShaderVariantCollection>(
        std::vector<std::string>{"Sprite", "Grayscale", "Creature", "Outline", "unknown"}));
    app.World.RunFrame();
    module.OnDependenciesReady();
    std::vector<int32_t> progress;
    // The limit of 100 frames lets the test fail rather than hang if loading does not end.
    for (int i = 0; i < 100 && module.IsModuleLoading(); i++) {
        app.World.RunFrame(0.1f);
        if (progress.empty() || progress.back() != module.GetLoadingProgress()) {
            progress.push_back(module.GetLoadingProgress());
        }
    }
    // Two of the five shaders are compiled a frame, so the shares are 2/5, 4/5 and 5/5 of a full
    // progress of 10. The unknown shader is logged but counts like the others, or loading would
    // stick at 8.
    EXPECT_EQ(progress, (std::vector{0, 4, 8, 10}));
    EXPECT_EQ(compiled, "SGCOu");
    EXPECT_EQ(app.Log.Count("There is no shader unknown"), 1);
}

TEST(CameraExt, FindsWhatShakesTheActiveCamera) {
    TestApplication<> app([](Engine::World& world) { Engine::InstallUserInterface(world); });
    Engine::SceneObject& eye = app.World.Create("eye");
    const auto& camera = eye.Add<Engine::SceneCamera>();
    Engine::SceneObject& plain = app.World.Create("plain");
    plain.SetPosition({1, 2, 3});
    auto& lens = plain.Add<Engine::VirtualCamera>();
    lens.SetFieldOfView(40);
    // A virtual camera has no effect on a real one without a brain beside it, even when it is the
    // sole one in the world.
    EXPECT_EQ(CameraExt::TryGetActiveVirtualCamera(camera), nullptr);
    eye.Add<Engine::CameraBrain>();
    EXPECT_EQ(CameraExt::TryGetActiveVirtualCamera(camera), &lens);
    EXPECT_EQ(CameraExt::TryGetNoise(camera), nullptr);
    auto& noise = plain.Add<Engine::CameraNoise>();
    EXPECT_EQ(CameraExt::TryGetNoise(camera), &noise);
    app.World.RunFrame();
    // The eye takes over position and field of view in a frame. The noise is already there but
    // leaves the position exact until its gains are set.
    EXPECT_EQ(eye.Position(), glm::vec3(1, 2, 3));
    EXPECT_EQ(camera.FieldOfView(), 40);
    noise.AmplitudeGain = noise.FrequencyGain = 1;
    app.World.RunFrame();
    const glm::vec3 shaken = eye.Position();
    EXPECT_NE(shaken, glm::vec3(1, 2, 3));
    EXPECT_LT(glm::length(shaken - glm::vec3(1, 2, 3)), 2);

    // Any camera of a higher priority takes over, and gives way again when it is switched off.
    Engine::SceneObject& close = app.World.Create("close");
    close.Add<Engine::VirtualCamera>().Priority = 100;
    // The new camera has no noise, and that of the defeated one must not be found in its place.
    // Both changes take effect without a frame in between.
    EXPECT_EQ(CameraExt::TryGetNoise(camera), nullptr);
    close.SetActive(false);
    EXPECT_EQ(CameraExt::TryGetNoise(camera), &noise);
}

TEST(SortingLayerSetter, PutsCanvasesIntoTheirLayer) {
    TestApplication<> app([](Engine::World& world) {
        Engine::InstallUserInterface(world);
        RegisterFrameworkComponents(world);
        // Templates name layers by text, and this turns the text into a number: Front lies above
        // all other names.
        world.Assets().AddSymbols("sortingLayer", [](std::string_view name, Common::JsonNode& place) {
            place = name == "Front" ? 1 : 0;
            return true;
        });
    });
    const auto open = [&](const char* json) {
        return app.World.Instantiate(app.World.Assets().ParseTemplate("c", json));
    };
    const Engine::SceneObject* front = open(R"({"plain": true, "kids": [{"Canvas": {"_space": "World"}}],
        "SortingLayerSetter": {"_sortingLayerName": "Front", "_sortingOrder": -3}})");
    const Engine::SceneObject* high = open(R"({"Canvas": {"_space": "World", "_sortingOrder": 900}})");
    ASSERT_TRUE(front && high);
    app.World.RunFrame();
    const auto* canvas = front->GetInChildren<Engine::Canvas>();
    EXPECT_EQ(canvas->SortingOrder(), -3);
    // The layer counts before the order within it, so -3 in layer 1 is drawn above 900 in layer 0.
    // The setter sits on the parent and has to reach the canvas of its child.
    EXPECT_GT(canvas->DrawingOrder(), high->Get<Engine::Canvas>()->DrawingOrder());
}

TEST(BundleIdProcessor, ReadsBundlesThatTheBuildBringsAlong) {
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "bundle ids";
    const std::string remote = (folder / "remote").string();
    const auto write = [&](const char* file, const char* text) {
        std::filesystem::create_directories((folder / file).parent_path());
        std::ofstream(folder / file) << text;
    };
    // The text tells where an asset was read from. File a is a bundle in both places, b is a
    // bundle missing from the build, and c is in both but no bundle.
    write("remote/texts/a.bundle.txt", "far");
    write("remote/texts/b.bundle.txt", "far");
    write("remote/texts/c.txt", "far");
    write("build/bundles/texts/a.bundle.txt", "near");
    write("build/bundles/texts/c.txt", "near");
    LogRecorder log;
    Engine::World world;
    world.Assets().AddFolder(remote);
    BundleIdProcessor::SetBundleIdProcessor(world.Assets(), folder / "build");
    const auto read = [&](const char* address) { return world.Assets().Find<Engine::TextAsset>(address)->Text; };
    // As long as no remote path is known, the processor cannot tell which addresses are remote,
    // and the build is not consulted.
    EXPECT_EQ(read("a.bundle"), "far");
    BuildPipelinePath::GetRemoteLoadPath = [&] { return remote; };
    EXPECT_EQ(read("a.bundle"), "near");
    EXPECT_EQ(read("b.bundle"), "far");
    EXPECT_EQ(read("c"), "far");
    EXPECT_EQ(log.Count("Bundle found in build: bundles/texts/a.bundle.txt, skip download"), 1);
    // The function is global and refers to a local string, so it has to be taken back before the
    // test ends.
    BuildPipelinePath::GetRemoteLoadPath = nullptr;
    std::filesystem::remove_all(folder);
}

// A handler whose weight can be changed after it was added, which shows whether totals are
// computed afresh.
struct Request : IWeightHandler {
    Request(uint16_t weight, float value) : Amount(weight), Value(value) {}
    uint16_t Weight() const override { return Amount; }
    uint16_t Amount;
    float Value;
};

TEST(WeightHandlers, EveryHandlerCountsOnceWithItsPresentWeight) {
    WeightHandlers<Request> handlers;
    EXPECT_EQ(handlers.GetTotalWeight(), 0);
    Request a(65535, 1), b(65535, 0);
    handlers.Add(&a);
    handlers.Add(&a);
    handlers.Add(&b);
    // The handler added twice counts once, and the sum of two 16-bit weights does not wrap: 65535
    // * 2 = 131070.
    EXPECT_EQ(handlers.GetTotalWeight(), 131070);
    b.Amount = 0;
    EXPECT_EQ(handlers.GetTotalWeight(), 65535);
    handlers.Remove(&a);
    // One removal suffices for the handler that was added twice.
    EXPECT_EQ(handlers.Handlers(), std::vector<Request*>{&b});
}

struct Bullet : Poolable {};
struct Shell : Bullet {};

TEST(Pool, MakesNewObjectsOnlyWhenNoneIsIdle) {
    int made = 0, returned = 0;
    const auto make = [&] {
        made++;
        return std::make_unique<Bullet>();
    };
    Pool<Bullet> pool(
        make, [&](Bullet&) { returned++; }, 3);
    EXPECT_EQ(made, 3);
    // Objects made in advance pass through the return action too, so they lie in the pool in the
    // same state as returned ones.
    EXPECT_EQ(returned, 3);
    auto object = pool.Get();
    EXPECT_EQ(made, 3);
    pool.Clear();
    // The pool is empty after Clear, so this makes a fourth object. The result is dropped and not
    // returned, which leaves the pool empty again.
    pool.Get();
    EXPECT_EQ(made, 4);
    EXPECT_THROW(Pool<Bullet>(nullptr), std::invalid_argument);

    pool.Return(pool.Get());
    made = 0;
    // The visited object is out of reach during the visit, so Get has to make another. Afterwards
    // it is idle again, and the next Get takes it without making one.
    pool.ForEach([&](Bullet& idle) { EXPECT_NE(pool.Get().get(), &idle) << "somebody gets what is being visited"; });
    EXPECT_EQ(made, 1);
    pool.Get();
    EXPECT_EQ(made, 1) << "the visited one did not come back";
    made = 4;

    IPool& any = pool;
    // Through the untyped interface anything poolable can be handed in, but what is not a Bullet
    // must not get into this pool.
    any.Return(std::make_unique<Poolable>());
    any.Return(std::make_unique<Shell>());
    EXPECT_NE(any.GetObject<Shell>(), nullptr);
    any.Return(std::make_unique<Bullet>());
    // The idle object is taken out before its type is compared. A plain Bullet is no Shell, so the
    // caller gets null and the object is lost to the pool, and the next request makes a fifth.
    EXPECT_EQ(any.GetObject<Shell>(), nullptr);
    EXPECT_EQ(made, 4);
    EXPECT_NE(any.GetObject<Bullet>(), nullptr);
    EXPECT_EQ(made, 5) << "the one that was no shell has gone";
}

TEST(FollowTransform, FollowsTheChosenAxesUntilTheTargetGoes) {
    TestApplication<> app;
    Engine::SceneObject& target = app.World.Create("target");
    auto& follower = app.World.Create("follower").Add<FollowTransform>();
    follower.SetTarget(&target);
    follower.SetFollowed({.X = true, .Z = true}, {true, true, true}, {.Y = true});
    target.SetPosition({1, 2, 3});
    target.SetLocalScale({2, 2, 2});
    app.World.RunFrame();
    // The first set of axes governs the position and the third the scale. Axes left out keep the
    // follower's own values, here 0 and 1.
    EXPECT_EQ(follower.Owner().Position(), glm::vec3(1, 0, 3));
    EXPECT_EQ(follower.Owner().LocalScale(), glm::vec3(1, 2, 1));
    target.SetPosition({5, 6, 7});
    // Destroy does not end the target before the frame, so its last move still arrives. The frames
    // after that must cope without a target.
    target.Destroy();
    app.World.RunFrames(3);
    EXPECT_EQ(follower.Owner().Position(), glm::vec3(5, 0, 7));
    EXPECT_EQ(app.Log.Count("xception"), 0);
}

TEST(TextLinkHandler, TellsWhichLinkIsPressed) {
    TestApplication<> app([](Engine::World& world) {
        Engine::InstallUserInterface(world);
        RegisterFrameworkComponents(world);
    });
    Engine::SceneObject* terms = app.World.Instantiate(app.World.Assets().ParseTemplate("terms", R"({
        "id": "terms", "rect": [0, 0, 400, 100], "Canvas": {},
        "Text": {"_text": "Read <link=terms>the terms</link>", "_wrap": false},
        "TextLinkHandler": {"_text": "#terms"}})"));
    ASSERT_NE(terms, nullptr);
    std::string pressed;
    terms->Get<TextLinkHandler>()->OnLinkClicked.Add([&](const std::string& link) { pressed += link; });
    app.World.RunFrame();

    Engine::Text& text = *terms->Get<Engine::Text>();
    ASSERT_EQ(text.Lines().Links().size(), 1);
    const glm::vec2 onLink = text.Lines().Links()[0].Areas[0].Center();
    // The first point is the middle of the link, the second lies at the left end of the same line,
    // on plain text. Wrapping is off to keep both on one line.
    for (const glm::vec2 point : {onLink, glm::vec2(2, onLink.y)}) {
        Engine::PointerEvent event;
        // Link areas are measured from the corner of the rectangle, whereas the event wants
        // coordinates of the object itself, hence the shift by its minimum.
        event.Over = {terms, point + terms->LocalRect().Min()};
        terms->Get<TextLinkHandler>()->OnPointerDown(event);
    }
    EXPECT_EQ(pressed, "terms");
    EXPECT_EQ(app.Log.Count("Link clicked: terms"), 1);
}

TEST(ObjectsUtils, ChildrenGoWhenTheyAreTold) {
    TestApplication<> app;
    Engine::SceneObject& parent = app.World.Create("parent");
    const auto addTwo = [&] {
        app.World.Create("a", &parent);
        app.World.Create("b", &parent);
    };
    addTwo();
    ObjectsUtils::DestroyAllChildren(parent);
    // The children are merely marked here and leave in the next frame. The immediate variant below
    // needs no frame.
    EXPECT_EQ(parent.Children().size(), 2);
    app.World.RunFrame();
    EXPECT_EQ(parent.Children().size(), 0);
    addTwo();
    ObjectsUtils::DestroyAllChildrenImmediate(parent);
    EXPECT_EQ(parent.Children().size(), 0);
    addTwo();
    ObjectsUtils::DestroyAllChildrenDelayed(parent, 0.15f);
    app.World.RunFrames(2, 0.1f);
    // The delay of 0.15 has passed after 0.2 seconds, but the children are still there, so code
    // must not count on the exact frame. Two frames later they have gone.
    EXPECT_EQ(parent.Children().size(), 2);
    app.World.RunFrames(2, 0.1f);
    EXPECT_EQ(parent.Children().size(), 0);
}

}  // namespace

/*
 * Plays short timelines, cameras, texts and beams in a small test world and steps time by hand.
 * The fixture's Play compiles JSON tracks and attaches a Director and a CustomClipUpdater.
 * ManualUpdate then moves the playhead, while Surroundings answers the questions about sources,
 * targets, waits and loops. Blending, tweens and removals go on with the frames of the world, so
 * tests of these run frames after moving the playhead. The last three tests need no fixture and
 * check the preview, loop markers and repeated events directly.
 */
#include <gtest/gtest.h>

#include "client/GameClasses.h"
#include "client/battle/cameras/AdjustCameraToTargetBounds.h"
#include "client/battle/cameras/BattleCameras.h"
#include "client/battle/timeline/CustomClipBehaviour.h"
#include "client/battle/timeline/CustomClipUpdater.h"
#include "client/battle/timeline/EditorVFXContextProvider.h"
#include "client/battle/timeline/MarkerClips.h"
#include "client/battle/timeline/RepeatedEvents.h"
#include "client/battle/timeline/VFXSource.h"
#include "client/battle/vfx/BattleBlackOverlay.h"
#include "client/battle/vfx/BattlePostProcessingModule.h"
#include "client/battle/vfx/TextParticle.h"
#include "client/battle/vfx/VFXTrajectory.h"
#include "client/battle/vfx/VfxTrackController.h"
#include "engine/stage/Stage.h"
#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Files.h"
#include "framework/ui/camera/CameraComponents.h"
#include "framework/ui/sequences/TweenManager.h"
#include "simulation/schema/Events.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

/// Stands somewhere on one side.
class Creature : public Engine::Component,
                 public ITransformReferenceProvider,
                 public ITeamProvider,
                 public ICameraBoundsProvider {
    ENGINE_CLASS(Creature, Component) {}

public:
    bool IsRight = false;
    // Fills in the reference for every name but reports success only for an empty one. The 2 is
    // the scale that effects placed at this creature multiply into their own.
    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override {
        reference = {Owner().Position(), {1, 0, 0, 0}, 2, IsRight};
        return name.empty();
    }
    bool IsOnLocalTeam() const override { return !IsRight; }
    Info GetBoundsForVirtualCamera(float) const override { return {{0, 4, 0}, 20}; }
};

/// The battle as the timeline sees it.
class Surroundings : public IVFXContextProvider {
public:
    const Objects& GetSources() override { return Sources; }
    const Objects& GetTargets() override { return Targets; }
    Ostrels::SkillInfo GetSkillInfo() override { return {"", "fire", 3}; }
    Ostrels::LoopInfo GetLoopInfo() override { return {}; }
    // Asks for a stop when this step would reach WaitsAt. At time 0 with a step of 0.5 and a wait
    // at 0.3 it returns true, and the playhead is to stop at 0.3.
    bool Pause(double time, double step, double& pauseTime) override {
        pauseTime = WaitsAt;
        return WaitsAt >= 0 && time + step >= WaitsAt;
    }
    // At the end of the loop the playhead either jumps back to 0.1 or is held, depending on Jumps.
    bool CheckLoop(double time, double step, double& end, double& start, bool& pause) override {
        end = LoopEnd;
        start = 0.1;
        pause = !Jumps;
        const bool isAtEnd = LoopEnd >= 0 && time + step >= LoopEnd;
        // The jump is granted once. Without clearing the end, the playhead would be sent back
        // every time it came by and the timeline could not finish.
        if (isAtEnd && Jumps) LoopEnd = -1;
        return isAtEnd;
    }
    void ContextReset() override { ++Resets; }
    void Dispose() override {}
    bool CanPlayAnimations() override { return false; }
    void BeforePlay() override {}

    Objects Sources, Targets;
    double WaitsAt = -1, LoopEnd = -1;  // seconds; below 0: no more
    bool Jumps = false;
    int Resets = 0;
};

/// Tells when the playhead comes and goes.
class NoteClip : public CustomClipBehaviour {
    ENGINE_CLASS(NoteClip, CustomClipBehaviour) { FIELD(_name); }

public:
    // Shared by all clips, so that the order of events across clips can be read from one string.
    // The fixture clears it before each test.
    static inline std::string Told;

protected:
    void OnClipEnter(const Engine::ClipFrame&, Engine::Object*) override { Told += "+" + _name; }
    void OnClipExit(const Engine::ClipFrame& frame) override {
        // Exits that come without IsPaused are left out of the record.
        if (frame.IsPaused) Told += "-" + _name;
    }

private:
    std::string _name;
};

class TimelineTest : public testing::Test {
protected:
    TimelineTest() {
        // The template has to be on disk before its folder is added to the catalogue.
        Write("templates/puff.json", R"({"plain": true, "kids": [{"ParticleEmitter": {"_rate": 5}}]})");
        NoteClip::Told.clear();
        World().Assets().AddFolder(_folder);
        World().RunFrames(3);
    }
    ~TimelineTest() override { std::filesystem::remove_all(_folder); }

    Engine::World& World() { return Application.World; }
    void Write(const std::string& file, const std::string& text) { Engine::TryWriteFile(_folder / file, text); }
    Creature& AddCreature(glm::vec3 place) {
        auto& creature = World().Create("creature").Add<Creature>();
        creature.Owner().SetPosition(place);
        // The side follows from the place: a positive x is the right side and thus not the local
        // team, while 0 still counts as left.
        creature.IsRight = place.x > 0;
        return creature;
    }
    /// A player of a timeline with these tracks, one second long.
    CustomClipUpdater& Play(const std::string& tracks) {
        Common::JsonNode text;
        std::vector<std::string> problems;
        // The times in the tracks are milliseconds, so a length of 1000 is one second, whereas
        // ManualUpdate takes seconds.
        EXPECT_TRUE(Common::JsonNode::TryParse(R"({"length": 1000, "tracks": [)" + tracks + "]}", text));
        auto timeline = Engine::CompileTimeline("test", text, World().Stage->Tracks, World().Assets(), problems);
        // A problem found while compiling fails the test by itself, so a misspelt clip or field
        // does not pass unnoticed.
        for (const std::string& problem : problems) ADD_FAILURE() << problem;
        Engine::SceneObject& object = World().Create("player");
        // Refers to the latest player; a second call of Play moves Director, and with it Track, to
        // the new one.
        Director = &object.Add<Engine::Director>();
        Director->SetAsset(std::move(timeline));
        auto& updater = object.Add<CustomClipUpdater>();
        // The surroundings are shared with the updater and not copied, so a test can change waits
        // and loops while the timeline plays.
        updater.Initialize(*Director, Around, false, true, 0);
        return updater;
    }
    // Needs a player whose timeline has created a VfxTrackController, as the result is
    // dereferenced unchecked.
    const VfxTrackController& Track() { return *Director->Owner().Get<VfxTrackController>(); }

    TestApplication<CameraManager, TweenManager> Application{[](Engine::World& world) {
        Engine::InstallUserInterface(world);
        RegisterGameConfigurations(world.Classes());
        RegisterGameComponents(world);
        // Play resolves track and clip names through this table, so the test's own clip has to be
        // registered before any timeline is compiled.
        world.Stage->Tracks.Add<NoteClip>("NoteTrack");
    }};
    std::shared_ptr<Surroundings> Around = std::make_shared<Surroundings>();
    Engine::Ref<Engine::Director> Director;

private:
    // The process id keeps test processes that run at the same time out of each other's folder.
    std::filesystem::path _folder =
        std::filesystem::path(testing::TempDir()) / ("timelines" + std::to_string(getpid()));
};

TEST_F(TimelineTest, ThePlayheadWaitsJumpsAndEndsWithTheMatch) {
    CustomClipUpdater& updater = Play(R"({"track": "NoteTrack", "clips": [
        {"clip": "NoteClip", "at": 100, "for": 50, "_name": "a"}, {"clip": "NoteClip", "at": 400, "for": 50, "_name": "b"}]})");
    int ends = 0;
    updater.OnEnd.Add([&] { ++ends; });
    // A slow frame leaves nothing out on the way to where the match waits, and what is left of it is dropped.
    Around->WaitsAt = 0.3;
    updater.ManualUpdate(0.5f);
    EXPECT_NEAR(Director->Time(), 0.3, 1e-9);
    // Clip "a" lies between 0.1 and 0.15 and is both entered and left within the single step of
    // 0.5. Clip "b" at 0.4 lies behind the wait and is not touched.
    EXPECT_EQ(NoteClip::Told, "+a-a");
    Around->WaitsAt = -1;
    Around->LoopEnd = 0.5;
    // 0.3 + 0.25 would pass the loop's end at 0.5. As Jumps is still false, the playhead is held
    // there, and the next update does not move it either.
    updater.ManualUpdate(0.25f);
    EXPECT_NEAR(Director->Time(), 0.5, 1e-9);
    updater.ManualUpdate(0.25f);
    EXPECT_NEAR(Director->Time(), 0.5, 1e-9);
    Around->Jumps = true;
    // Now the loop may jump. The playhead lands on 0.1, which is the start of "a", so that clip is
    // entered a second time.
    updater.ManualUpdate(0.01f);
    EXPECT_NEAR(Director->Time(), 0.1, 1e-9);
    EXPECT_EQ(NoteClip::Told, "+a-a+b-b+a");
    updater.ManualUpdate(0);
    EXPECT_EQ(ends, 0);
    // 0.1 + 0.95 passes the length of one second. The end is told once and the surroundings are
    // reset once; the same update repeated afterwards tells nothing more.
    updater.ManualUpdate(0.95f);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(Around->Resets, 1);
    EXPECT_FALSE(Director->IsPlaying());
    updater.ManualUpdate(0.95f);
    EXPECT_EQ(ends, 1);
}

TEST_F(TimelineTest, ClipsFindTheirTargetsByThePartThatTheyPlay) {
    Around->Sources = {&AddCreature({-5, 0, 0})};
    Around->Targets = {&AddCreature({5, 0, 0}), &AddCreature({9, 0, 0}), &AddCreature({12, 0, 0})};
    VFXSource first(VFXSource::Type::FirstTargetOfVFX), all(VFXSource::Type::TargetOfVFX);
    // Two copies are asked for but there is one first target, so both entries have target index 0
    // and differ in their transform index. The other source type gives all three targets even when
    // 0 copies are asked for.
    ASSERT_EQ(first.Get(*Around, 2).size(), 2u);
    EXPECT_EQ(first.Get(*Around, 2)[1].Index, 0);
    EXPECT_EQ(first.Get(*Around, 2)[1].TransformIndex, 1);
    EXPECT_EQ(all.Get(*Around, 0).size(), 3u);
    using Type = VFXSource::TargetType;
    EXPECT_EQ(first.GetTargetType(*Around), Type::Single);
    EXPECT_EQ(all.GetTargetType(*Around), Type::Team);
    // One of the three targets now stands on the left, so they no longer make up one side and
    // count as Multiple instead of Team.
    Around->Targets[1] = Around->Sources[0];
    EXPECT_EQ(all.GetTargetType(*Around), Type::Multiple);

    struct Setting : ISourceTargetType {
        explicit Setting(Type type) : Serves(type) {}
        Type TargetType() const override { return Serves; }
        Type Serves;
    };
    const std::vector<Setting> forMany{Setting(Type::Multiple)}, forOne{Setting(Type::Single)};
    // A setting for many also serves a single target when nothing closer is there, but one for a
    // single target does not serve many.
    EXPECT_EQ(SourceTargetTypeUtils::TryGetItem(forMany, first, *Around), &forMany[0]);
    EXPECT_EQ(SourceTargetTypeUtils::TryGetItem(forOne, first, *Around), &forOne[0]);
    EXPECT_EQ(SourceTargetTypeUtils::TryGetItem(forOne, all, *Around), nullptr);
    Around->Targets.clear();
    // With no targets at all the type is Multiple, not Single.
    EXPECT_EQ(all.GetTargetType(*Around), Type::Multiple);
}

TEST_F(TimelineTest, EffectsFlyFromTheirSourceToEachTargetAndLeave) {
    Around->Sources = {&AddCreature({-10, 0, 0})};
    Around->Targets = {&AddCreature({10, 0, 0}), &AddCreature({10, 0, 8})};
    CustomClipUpdater& updater = Play(R"({"track": "VfxTrack", "clips": [
        {"clip": "SpawnVfxClipBehaviour", "at": 0, "for": 400, "VfxTemplate": "puff", "CopiesPerSource": "Opponents", "ScaleMultiplier": 3},
        {"clip": "MoveVfxClipBehaviour", "at": 0, "for": 400, "Target": {"_type": "TargetOfVFX"}, "SimulateTrajectory": true, "TrajectoryHeight": 2},
        {"clip": "DestroyVfxClipBehaviour", "at": 600, "for": 50}]})");
    // A frame of 1/60 second brings the time to about 0.2, half of the 400 milliseconds of the
    // flight.
    updater.ManualUpdate(0.1835f);  // one frame later it is half-way
    ASSERT_EQ(Track().Instances().size(), 2u);
    // The key is the source and then the copy. The second copy flies to the second target at (10,
    // 0, 8), so half-way it is at x 0 and z 4, and at the peak of its trajectory at y 2.
    const auto copy = Track().Instances().at({0, 1}).Instance;
    EXPECT_NEAR(copy->Position().x, 0, 0.1f);
    EXPECT_NEAR(copy->Position().y, 2, 0.01f);
    EXPECT_NEAR(copy->Position().z, 4, 0.1f);
    // The clip's multiplier 3 times the scale 2 that the creature gives with its transform.
    EXPECT_FLOAT_EQ(copy->Parent()->LocalScale().x, 6);
    // The time is now about 0.43, after the end of the spawn and move clips at 0.4 but before the
    // destroying clip at 0.6.
    updater.ManualUpdate(0.25f);
    EXPECT_NEAR(copy->Position().x, 10, 0.01f);
    EXPECT_FALSE(Track().Instances().contains({0, 0}));
    EXPECT_TRUE(Track().Instances().contains({0, 1})) << "the end of the clip ends only the first of a source";
    updater.ManualUpdate(0.25f);
    EXPECT_TRUE(Track().Instances().empty());
    // The track has already forgotten its copies; the object itself gets up to 10 seconds, 200
    // frames of 0.05, to disappear.
    World().RunFrames(200, 0.05f);
    EXPECT_FALSE(copy);

    // Nothing is left of a timeline that is broken off.
    Play(
        R"({"track": "VfxTrack", "clips": [{"clip": "SpawnVfxClipBehaviour", "at": 0, "for": 900, "VfxTemplate": "puff"}]})")
        .ManualUpdate(0.1f);
    // The reference does not keep the holder alive, so it turns false once the object is
    // destroyed.
    const auto left = Track().Instances().begin()->second.Holder;
    ASSERT_TRUE(left);
    Director->Owner().Destroy();
    World().RunFrames(2);
    EXPECT_FALSE(left);
}

TEST_F(TimelineTest, TheLookOfThePictureIsBlendedAndComesBack) {
    const auto authored = World().Assets().ParseTemplate("module", R"({"plain": true,
        "PostProcessingVolume": {"Profile": {"Vignette": {"Intensity": 0.2}, "Bloom": {"Intensity": 2}}},
        "BattlePostProcessingModule": {"_volume": "#"},
        "kids": [{"id": "veil", "active": false, "SpriteRenderer": {}}],
        "BattleBlackOverlay": {"_overlay": "#veil", "_initialAlpha": 0.8}})");
    const Engine::SceneObject* const made = World().Instantiate(authored);
    const Engine::PostProcessingProfile& shown = *made->Get<Engine::PostProcessingVolume>()->Profile;
    CustomClipUpdater& updater = Play(R"(
        {"track": "PostProcessingTrack", "clips": [
            {"clip": "PostProcessingVignetteBehaviour", "at": 0, "for": 500, "TargetVignetteIntensity": 0.6},
            {"clip": "PostProcessingBloomBehaviour", "at": 0, "for": 500, "TargetIntensity": 4, "TargetWeight": 10}]},
        {"track": "OverlayTrack", "clips": [{"clip": "OverlayBehaviour", "at": 0, "for": 500, "Alpha": 0.5}]})");
    // Stops just before the clips end at 0.5, where they are still in full effect.
    updater.ManualUpdate(0.4999f);
    World().RunFrame();
    // The picture is a weighted mean: the clip's 0.6 counts 100 times and the volume's own 0.2
    // once, which gives about 0.596.
    EXPECT_NEAR(shown.Vignette->Intensity, (100 * 0.6f + 0.2f) / 101, 1e-4f);
    EXPECT_NEAR(shown.Bloom->Intensity, 3, 1e-4f);
    const auto* const overlay = made->Get<BattleBlackOverlay>();
    EXPECT_NEAR(overlay->GetAlpha(), 0.5f, 1e-3f);
    // The overlay's alpha is relative to the one authored for the sprite: 0.5 * 0.8 = 0.4.
    EXPECT_NEAR(made->Find("veil")->Get<Engine::SpriteRenderer>()->Alpha(), 0.4f, 1e-3f);
    EXPECT_TRUE(made->Find("veil")->IsActive());
    // Goes past the end of the clips at 0.5. The profile must return to the authored values, or
    // each timeline would leave its look to the next.
    updater.ManualUpdate(0.1f);
    World().RunFrame();
    EXPECT_NEAR(shown.Vignette->Intensity, 0.2f, 1e-5f);
    EXPECT_NEAR(shown.Bloom->Intensity, 2, 1e-5f);
    Director->Owner().Destroy();
    World().RunFrame();
    EXPECT_FALSE(made->Find("veil")->IsActive()) << "a timeline that is broken off leaves no darkness";
}

TEST_F(TimelineTest, CamerasAreCopiedForWhomTheyFollow) {
    const auto scene = World().Assets().ParseTemplate("cameras", R"({"plain": true, "kids": [
        {"id": "close", "active": false, "rotation": [0, 10, 0], "VirtualCamera": {}, "FramingBody": {},
         "AdjustCameraToTargetBounds": {"_virtualCamera": "#close", "_distanceFactor": 0.5, "_offset": [3, 1]}},
        {"id": "normal", "VirtualCamera": {}}, {"id": "battle", "VirtualCamera": {}}, {"id": "switch", "VirtualCamera": {}}],
        "BattleCameras": {"_cameras": [{"Name": "close", "VirtualCamera": "#close"}],
            "_normalCamera": "#normal", "_battleCamera": "#battle", "_switchCamera": "#switch"}})");
    const Engine::SceneObject* const made = World().Instantiate(scene);
    auto& cameras = *made->Get<BattleCameras>();
    BattleCameras::CameraInfo left, again, right, none;
    Creature &a = AddCreature({-6, 0, 0}), &b = AddCreature({6, 0, 0});
    ASSERT_TRUE(cameras.ActivateCamera("close", &a.Owner(), left, 100));
    const auto* const body = left.VirtualCamera->Get<Engine::FramingBody>();
    // The creature's bounds have a size of 20, and the distance factor 0.5 turns that into a
    // distance of 10.
    EXPECT_FLOAT_EQ(body->CameraDistance, 10);
    EXPECT_EQ(body->TrackedObjectOffset, glm::vec3(3, 3, 0));
    // The same name and target give the same copy again, with the new priority and no second
    // camera.
    ASSERT_TRUE(cameras.ActivateCamera("close", &a.Owner(), again, 90));
    EXPECT_EQ(again.VirtualCamera, left.VirtualCamera);
    EXPECT_EQ(left.VirtualCamera->Priority, 90);

    ASSERT_TRUE(cameras.ActivateCamera("close", &b.Owner(), right, 100));
    EXPECT_NE(right.VirtualCamera, left.VirtualCamera);
    // The second creature stands on the right, so the authored turn of 10 degrees is mirrored to
    // -10, which reads as 350.
    EXPECT_NEAR(right.VirtualCamera->Owner().LocalEulerAngles().y, 350, 0.01f);
    EXPECT_EQ(left.VirtualCamera->Priority, 0);
    // After 1.5 seconds the replaced copy must still exist, and after 2.25 seconds it must be
    // gone.
    World().RunFrames(30, 0.05f);
    EXPECT_TRUE(left.VirtualCamera) << "the picture still blends away from it";
    World().RunFrames(15, 0.05f);
    EXPECT_FALSE(left.VirtualCamera);

    // The camera is let go after a delay of 0.33 seconds: it still has its priority after 0.25
    // seconds and has lost it after 0.5.
    cameras.DeactivateCamera("close", 0.33f);
    World().RunFrames(5, 0.05f);
    EXPECT_EQ(right.VirtualCamera->Priority, 100);
    World().RunFrames(5, 0.05f);
    EXPECT_EQ(right.VirtualCamera->Priority, 0);
    EXPECT_EQ(made->Find("normal")->Get<Engine::VirtualCamera>()->Priority, 1);
    ASSERT_TRUE(cameras.ActivateCamera("close", &b.Owner(), right, 100));
    // No camera is found here, yet the request still takes the priority from the one that was
    // active.
    EXPECT_FALSE(cameras.ActivateCamera("", nullptr, none, 100));
    EXPECT_EQ(right.VirtualCamera->Priority, 0) << "whoever asks for a camera lets go of all others";
}

TEST_F(TimelineTest, TextsRiseFadeAndLeave) {
    const auto source = World().Assets().ParseTemplate("text", R"({"plain": true, "WorldText": {},
        "TextParticle": {"_text": "#", "_duration": 1, "_moveDistance": 4}})");
    const Engine::Ref<Engine::SceneObject> text = World().Instantiate(source);
    text->Get<TextParticle>()->Initialize(12, {1, 2, 3});
    // Refers into the text's object, so it must not be used after the last frames below, when the
    // object is gone.
    const Engine::WorldText& shown = *text->Get<Engine::WorldText>();
    EXPECT_EQ(shown.GetText(), "+12");
    EXPECT_EQ(shown.Alpha(), 0);
    World().RunFrames(50, 0.01f);
    EXPECT_FLOAT_EQ(shown.Alpha(), 1);
    // These frames take the time to 1.05 seconds, past the duration of 1. The text has risen by
    // its full distance of 4, from y 2 to 6.
    World().RunFrames(55, 0.01f);
    EXPECT_NEAR(text->Position().y, 6, 0.01f);
    // At about 1.7 seconds the text has faded but still exists; it is removed within the next 0.12
    // seconds.
    World().RunFrames(65, 0.01f);
    ASSERT_TRUE(text);
    EXPECT_EQ(shown.Alpha(), 0);
    World().RunFrames(12, 0.01f);
    EXPECT_FALSE(text);
    EXPECT_EQ(TextParticle::WithSign(0), "0");
    EXPECT_EQ(TextParticle::WithSign(-5), "-5");
}

TEST_F(TimelineTest, BeamsReachTheirTarget) {
    const auto source = World().Assets().ParseTemplate("beam", R"({"plain": true, "kids": [{"id": "line"}],
        "VFXTrajectoryController": {"_scaleSetTransforms": [{"Transform": "#line"}]}})");
    const Engine::SceneObject& beam = *World().Instantiate(source);
    beam.Get<IVFXTrajectory>()->InitializeVFXTrajectory({0, 0, 0}, {29, 0, 0});
    EXPECT_FLOAT_EQ(beam.Find("line")->LocalScale().x, 1.5f);
    beam.Get<IVFXTrajectory>()->InitializeVFXTrajectory({1, 0, 0}, {1, 0, -9});
    // The beam's own x axis must point along the path. The distance is 9, so the point 9 units
    // along that axis has to meet the target.
    const glm::vec3 end = beam.PointToWorld({9, 0, 0});
    EXPECT_NEAR(glm::distance(end, glm::vec3(1, 0, -9)), 0, 0.001f);
}

TEST(PreviewTest, WaitsForEventsAndCountsLoops) {
    // Times are in steps of 1/100000 second, so the wait is at 0.2 and lasts 0.5 seconds, and the
    // loop goes from 0.1 to 0.4.
    const SimTimelineAsset::Waiter waiter{"impact", 20000, 50000};
    const SimTimelineAsset::Loop loop{"again", 10000, 40000};
    EditorVFXContextProvider preview({}, {}, nullptr, {}, {waiter}, {loop}, {{"again", 3}});
    double pauseTime = 0, end = 0, start = 0;
    bool pause = false;
    EXPECT_FALSE(preview.Pause(0.1, 0.05, pauseTime));
    // Each call holds the playhead for one step of 0.05, so a wait of 0.5 seconds takes about 10
    // calls; the upper bound leaves room for rounding.
    int held = 0;
    while (preview.Pause(0.2, 0.05, pauseTime)) ++held;
    EXPECT_NEAR(pauseTime, 0.2, 1e-4);
    EXPECT_GE(held, 10);
    EXPECT_LE(held, 12);
    EXPECT_FALSE(preview.CheckLoop(0.3, 0.05, end, start, pause));
    // A loop that plays 3 times jumps back twice; the third time its end is passed.
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(preview.CheckLoop(0.4, 0.05, end, start, pause));
        EXPECT_NEAR(start, 0.1, 1e-4);
        EXPECT_TRUE(preview.Pause(0.2, 0.05, pauseTime)) << "what lies in the loop is waited for again";
        // Uses up the wait of this round, so that the next round can show that jumping back has
        // renewed it.
        while (preview.Pause(0.2, 0.05, pauseTime)) {
        }
    }
    EXPECT_FALSE(preview.CheckLoop(0.4, 0.05, end, start, pause));
}

TEST(TimelineMarkersTest, TwoMarkersMakeALoop) {
    Engine::TrackTable tracks;
    tracks.Add<LoopClipBehaviour>("LoopTrack");
    Engine::TimelineTrack track;
    // Markers are taken in pairs of start and end: 1.0 with 2.5 and 4.0 with 6.0. The one at 7.0
    // has no partner and makes no loop.
    for (const double start : {1.0, 2.5, 4.0, 6.0, 7.0}) {
        track.Clips.emplace_back();
        track.Clips.back().Class = tracks.Find("LoopTrack", "LoopClipBehaviour");
        track.Clips.back().Start = start;
    }
    const auto loops = LoopTrack::GetLoops(track);
    ASSERT_EQ(loops.size(), 2u);
    EXPECT_EQ(loops[0].IntStartTime, 100000);
    EXPECT_EQ(loops[0].IntEndTime, 250000);
    EXPECT_EQ(loops[1].IntEndTime, 600000);
}

TEST(RepeatedEventsTest, WhatAWrongPredictionToldIsNotShownTwice) {
    RepeatedEvents events;
    // Stands for a heal raised at one tick while the simulation has computed up to lastTick; the
    // events object remembers earlier calls, so the order of the checks below matters.
    const auto raise = [&events](int amount, int tick, int lastTick) {
        EventOnHeal heal;
        heal.Amount = amount;
        heal.Tick = tick;
        return events.IsRepeated(heal, lastTick);
    };
    EXPECT_FALSE(raise(5, 100, 110));
    EXPECT_FALSE(raise(6, 104, 110));
    EXPECT_TRUE(raise(5, 103, 112)) << "the ticks up to 110 were computed anew";
    // Tick 104 was told before with an amount of 6. The new computation gives 7, which is another
    // event and has to be shown.
    EXPECT_FALSE(raise(7, 104, 112));
    // Tick 113 lies beyond 112, the last tick computed before, so it cannot be a repetition.
    EXPECT_FALSE(raise(5, 113, 114)) << "that really happened again";
    EXPECT_FALSE(raise(5, 300, 310));
    // The last tick falls from 310 to 5, so what was remembered of later ticks no longer counts.
    EXPECT_FALSE(raise(5, 3, 5)) << "another match";
}

}  // namespace
}  // namespace Ostrels

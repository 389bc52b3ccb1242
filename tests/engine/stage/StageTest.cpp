/*
 * Loads small scenes written as JSON and checks what the stage makes of them: ray hits, drawing
 * order, materials, particle lifetimes, picture effects and camera moves. The tests open a scene
 * through the fixture, fetch components by name or id, change them, and then either ask the stage
 * directly or run frames first. Drawing and picking need no frame here, while particles and
 * virtual cameras move on only as the world runs. The expected numbers follow from the positions,
 * rates and times in the JSON, so the two have to be changed together.
 */
#include "engine/stage/Stage.h"

#include "engine/particles/ParticleEmitter.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/stage/BoxCollider.h"
#include "engine/stage/OutlineRenderer.h"
#include "engine/stage/PostProcessingVolume.h"
#include "engine/stage/SpriteRenderer.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"
#include "tests/engine/ui/UiFixture.h"

namespace Engine {
namespace {

class StageTest : public UiFixture {
protected:
    // The pixel positions used for picking rest on this size: the middle is (100, 50), and half
    // the height is 50 pixels.
    StageTest() { world.Screen.Size = {200, 100}; }
};

TEST_F(StageTest, ARayFindsTheNearestColliderHoweverItIsTurned) {
    // With a field of view of 90 degrees the view reaches as far up as it is deep, so 50 pixels
    // from the middle mean one unit sideways per unit of depth. "behind" lies on the axis at the
    // camera's back and must not be hit.
    Open(R"({"plain": true, "kids": [
        {"name": "eye", "pos": [0, 0, -10], "SceneCamera": {"_fieldOfView": 90}},
        {"name": "far", "pos": [0, 0, 5], "scale": [-4, 4, 1], "BoxCollider": {}},
        {"name": "near", "pos": [0, 0, 0], "rotation": [0, 180, 0], "BoxCollider": {"Center": [-3, 0, 0], "Size": [2, 2, 0.1]}},
        {"name": "behind", "pos": [0, 0, -20], "BoxCollider": {"Size": [9, 9, 1]}}]})");
    const auto& eye = Get<SceneCamera>("eye");
    const auto at = [&](float x, float y) {
        const SceneObject* const hit = world.Stage->ObjectAt(eye, {x, y});
        return hit ? hit->Name() : "";
    };
    // The ray down the middle misses "near", whose box is off to one side, and meets "far", whose
    // negative scale must not make it unhittable.
    EXPECT_EQ(at(100, 50), "far");
    // 15 pixels to the right are 15 / 50 = 0.3 units per unit of depth, which is x = 3 at the
    // depth of 10 where "near" stands. The half turn takes its centre from x = -3 to 3, so the box
    // covers x from 2 to 4. The mirrored pixel 85 would hit only if the turn were ignored.
    EXPECT_EQ(at(115, 50), "near") << "turned about, its box lies to the right";
    EXPECT_EQ(at(85, 50), "");
    // A disabled collider drops out at once, with no frame run in between.
    Get<BoxCollider>("far").SetEnabled(false);
    EXPECT_EQ(at(100, 50), "");
}

TEST_F(StageTest, EverythingInTheWorldIsSortedByOneRule) {
    // The sorting order counts first and depth second: "front" is the farthest away, but its order
    // of 1 puts it over the others. "far" is mirrored by its scale and must still be drawn.
    Open(R"({"plain": true, "kids": [
        {"name": "eye", "pos": [0, 0, -10], "SceneCamera": {}},
        {"name": "close", "pos": [0, 0, -2], "SpriteRenderer": {"_size": [1, 1], "_color": "#FF0000"}},
        {"name": "front", "pos": [0, 0, 9], "SpriteRenderer": {"_size": [1, 1], "_color": "#00FF00", "_sortingOrder": 1}},
        {"name": "hidden", "SpriteRenderer": {"_size": [1, 1], "_color": "#0000FF"}},
        {"name": "far", "pos": [0, 0, 5], "scale": [-1, 1, 1], "SpriteRenderer": {"_size": [1, 1], "_color": "#FFFFFF"}}]})");
    Get<SpriteRenderer>("hidden").SetEnabled(false);
    DrawList list;
    world.Stage->Draw(list, Get<SceneCamera>("eye"));
    list.Finish();
    std::vector<std::array<uint8_t, 4>> colors;
    // Walks the indices in drawing order and keeps a colour only where it changes, so the several
    // corners of one sprite give a single entry.
    for (const uint32_t index : list.Indices()) {
        if (colors.empty() || colors.back() != list.Vertices()[index].Color)
            colors.push_back(list.Vertices()[index].Color);
    }
    // White at z = 5 comes before red at z = -2, as farther sprites are drawn first. Green follows
    // because of its order, and the disabled blue one is missing.
    const std::vector<std::array<uint8_t, 4>> wanted{{255, 255, 255, 255}, {255, 0, 0, 255}, {0, 255, 0, 255}};
    EXPECT_EQ(colors, wanted);
}

TEST_F(StageTest, CreaturesHaveMaterialsOfTheirOwnAndAnOutlineBehindThem) {
    Open(R"({"plain": true, "kids": [{"name": "eye", "pos": [0, 5, -30], "SceneCamera": {}},
        {"id": "one", "SkeletonAnimation": {"_skeleton": "kilnox"}},
        {"id": "two", "SkeletonAnimation": {"_skeleton": "kilnox"}},
        {"id": "line", "active": false, "OutlineRenderer": {"_source": "#one"}}]})");
    auto& one = Get<SkeletonAnimation>("one");
    auto& two = Get<SkeletonAnimation>("two");
    // Both creatures start out with the very same material object, so a change to it would show on
    // both until one of them copies it.
    EXPECT_EQ(one.GetMaterial(), two.GetMaterial());
    one.CopyMaterials();
    const PropertyId alpha("_Alpha");
    one.GetMaterial()->SetFloat(alpha, 0.5f);
    // The copy took the value of 0.5, while the shared material keeps its 1. The copy must also
    // have brought its texture along.
    EXPECT_EQ(two.GetMaterial()->GetFloat(alpha), 1);
    EXPECT_TRUE(one.GetMaterial()->MainTexture);

    DrawList list;
    // Refills the shared list on each call, so a later look at its batches sees the drawing made
    // by the latest count.
    const auto count = [&] {
        list.Clear();
        world.Stage->Draw(list, Get<SceneCamera>("eye"));
        list.Finish();
        return list.Batches().size();
    };
    EXPECT_EQ(count(), 2u);
    const auto outline = std::make_shared<Material>("Outline");
    outline->MainTexture = one.GetMaterial()->MainTexture;
    // The replacement is keyed by the creature's present material. It has to be set after
    // CopyMaterials, or it would name the material that only the other creature still uses.
    Get<OutlineRenderer>("line").Replacements = {{one.GetMaterial(), outline}};
    Named("line").SetActive(true);
    // The inactive outline added nothing to the two batches before. Once active it adds one, and
    // that one comes first, behind both creatures.
    ASSERT_EQ(count(), 3u);
    EXPECT_EQ(list.Batches()[0].Shading, outline.get()) << "the creature hides the lines between its parts";
}

TEST_F(StageTest, AStoppedEffectGoesOnceTheLastParticleIsGone) {
    Open(R"({"plain": true, "kids": [{"id": "holder", "ParticleEmitter": {"_stopAction": "Destroy"}, "kids": [
        {"id": "sparks", "ParticleEmitter": {"_sprites": ["particles/dot"], "_rate": 0, "_burst": 5, "_loop": false,
            "_lifetime": [0.5, 0.5], "_duration": 0.1}}]}]})");
    // The reference turns false once the object is destroyed, which is how the test sees the end
    // of the effect.
    const Ref<SceneObject> holder = &Named("holder");
    auto& root = Get<ParticleEmitter>("holder");
    // The holder gives off nothing itself, so its life depends on the particles of the emitter
    // below it.
    root.EmissionEnabled = root.IsVisible = false;
    auto& sparks = Get<ParticleEmitter>("sparks");
    EXPECT_EQ(sparks.Count(), 5u);
    root.Stop(ParticleEmitter::StopMode::LetFinish);
    world.RunFrames(12);
    EXPECT_TRUE(holder) << "particles below it still live";
    sparks.Pause();
    // These 60 paused frames outnumber the 40 that finish the effect afterwards. The holder
    // outliving them shows that paused particles do not age.
    world.RunFrames(60);
    EXPECT_TRUE(holder);
    sparks.Play();
    world.RunFrames(40);
    EXPECT_FALSE(holder);
}

TEST_F(StageTest, AnEmitterCanBePutAtAnyTime) {
    Open(R"({"plain": true, "kids": [{"id": "stream", "ParticleEmitter": {"_sprites": ["particles/dot"], "_rate": 10,
        "_lifetime": [1, 1], "_speed": [2, 2], "_playOnStart": false}}]})");
    auto& stream = Get<ParticleEmitter>("stream");
    world.RunFrames(30);
    EXPECT_EQ(stream.Count(), 0u);
    // Ten particles a second for 0.55 seconds make 5.5, of which 5 are whole, and none has reached
    // its lifetime of 1 second.
    stream.Simulate(0.55f);
    EXPECT_EQ(stream.Count(), 5u);
    EXPECT_NEAR(stream.Time(), 0.55f, 0.001f);
    world.RunFrames(30);
    EXPECT_EQ(stream.Count(), 5u) << "it stands still until it is played";
    stream.Play();
    world.RunFrames(120);
    // In the steady state the count is rate times lifetime, 10 * 1 = 10, give or take one being
    // born or dying. The topmost has risen at 2 units a second for about a second, hence a height
    // near 2.
    EXPECT_NEAR(static_cast<double>(stream.Count()), 10, 1);
    EXPECT_NEAR(stream.GetBounds().Max.y, 2, 0.7f);
    stream.Stop(ParticleEmitter::StopMode::Clear);
    EXPECT_EQ(stream.Count(), 0u);
}

TEST_F(StageTest, EffectsFollowTheProfileAtOnce) {
    Open(
        R"({"plain": true, "kids": [{"id": "volume", "PostProcessingVolume": {"Profile": {"Bloom": {"Intensity": 2}}}}]})");
    auto& volume = Get<PostProcessingVolume>("volume");
    EXPECT_FALSE(volume.Profile->Vignette);
    EXPECT_EQ(world.Stage->Effects().Bloom, 2);
    // No frame runs between this change and the next check, so the stage has to follow the profile
    // itself and not a copy made when the volume was loaded.
    volume.Profile->Bloom->Intensity = 3;
    EXPECT_EQ(world.Stage->Effects().Bloom, 3);
    volume.SetEnabled(false);
    EXPECT_EQ(world.Stage->Effects(), PictureEffects());
}

TEST_F(StageTest, CamerasBlendAlsoAwayFromOneThatIsGone) {
    Open(R"({"plain": true, "kids": [
        {"name": "eye", "SceneCamera": {}, "CameraBrain": {"DefaultBlend": {"Style": "Linear", "Time": 1}}},
        {"name": "hero", "pos": [100, 0, 0]},
        {"name": "a", "VirtualCamera": {"Priority": 10, "_fieldOfView": 40}},
        {"id": "b", "VirtualCamera": {"Priority": 0, "_fieldOfView": 60}, "FramingBody": {"CameraDistance": 20, "TrackedObjectOffset": [0, 3, 0]}}]})");
    auto& brain = Get<CameraBrain>("eye");
    auto& eye = Get<SceneCamera>("eye");
    auto& b = Get<VirtualCamera>("b");
    int cuts = 0;
    // OnCut comes while the brain still counts as blending, though the blend is over by the end of
    // the frame. Blends that take time never raise it here.
    brain.OnCut.Add([&cuts](CameraBrain& which) {
        ++cuts;
        EXPECT_TRUE(which.IsBlending());
    });
    EXPECT_EQ(eye.FieldOfView(), 40);
    EXPECT_FALSE(brain.IsBlending());

    b.SetFollow(&Named("hero"));
    b.Priority = 100;
    // The first frame notices the new priority and starts the blend at time 0, and the second
    // moves it on to 0.25. A quarter of the way gives x = 25 of 100 and a field of view of 40 + 20
    // / 4 = 45.
    world.RunFrame(0.25f);
    world.RunFrame(0.25f);
    EXPECT_TRUE(brain.IsBlending());
    EXPECT_NEAR(brain.BlendTime(), 0.25f, 1e-5f);
    EXPECT_NEAR(eye.Owner().Position().x, 25, 1e-3f);
    EXPECT_NEAR(eye.FieldOfView(), 45, 1e-3f);
    // The camera being left is destroyed halfway. At 0.75 the picture must still be at x = 75, so
    // the blend cannot depend on that object staying alive.
    Named("a").Destroy();
    world.RunFrame(0.25f);
    world.RunFrame(0.25f);
    EXPECT_NEAR(eye.Owner().Position().x, 75, 1e-3f);
    world.RunFrame(0.3f);
    EXPECT_FALSE(brain.IsBlending());
    // The hero's position plus the offset, 20 units back along z: (100, 0, 0) + (0, 3, 0) - (0, 0,
    // 20).
    EXPECT_EQ(eye.Owner().Position(), glm::vec3(100, 3, -20));
    EXPECT_EQ(cuts, 0);

    // An empty blend takes no time, so the next change of camera is a cut within one frame.
    brain.DefaultBlend = {};
    SceneObject& other = world.Create("c");
    other.Add<VirtualCamera>().Priority = 200;
    world.RunFrame(0.01f);
    EXPECT_EQ(cuts, 1);
    EXPECT_FALSE(brain.IsBlending());
    EXPECT_EQ(eye.Owner().Position(), glm::vec3(0));
}

TEST_F(StageTest, ADollyPassesThroughItsPoints) {
    Open(R"({"plain": true, "kids": [{"name": "eye", "SceneCamera": {}, "CameraBrain": {}},
        {"id": "dolly", "VirtualCamera": {}, "DollyBody": {"_path": [[0, 0, 0], [10, 0, 0], [10, 10, 0]]}}]})");
    auto& dolly = Get<DollyBody>("dolly");
    // Both legs of the path are 10 units long, so the position 0.5 falls exactly on the corner
    // between them. A frame has to run before the camera stands there.
    for (const auto& [position, place] :
         {std::pair(0.0f, glm::vec3(0)), std::pair(0.5f, glm::vec3(10, 0, 0)), std::pair(1.0f, glm::vec3(10, 10, 0))}) {
        dolly.PathPosition = position;
        world.RunFrame();
        EXPECT_EQ(Named("eye").Position(), place);
    }
}

}  // namespace
}  // namespace Engine

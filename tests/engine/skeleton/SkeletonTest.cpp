/*
 * Builds a small creature from three files, a body, a model that changes it and a picture, and
 * checks how it is read, posed, bent and blended. Time goes through AnimationState: Update moves
 * the tracks and tells events, Apply writes the result into the skeleton's poses, and UpdatePlaces
 * turns poses into places in the world. Reading a wrong file must give no data but a reason that
 * names the spot. The last tests read the creatures that the game ships and compare the battle's
 * stored records with what the present content yields.
 */
#include <gtest/gtest.h>

#include <set>

#include "common/json/JsonFile.h"
#include "engine/skeleton/AnimationState.h"
#include "engine/timeline/BattleRecords.h"
#include "engine/world/Files.h"
#include "tests/engine/world/ContentFixture.h"

namespace Engine {
namespace {

/// A stick with an arm and a tail, 100 high, on the ground at y = 100.
class SkeletonTest : public ContentFixture {
protected:
    // The id of each shape names a part, and what follows a dot is another look of it: "eyes.shut"
    // belongs to "eyes". It is hidden in the picture itself but can still be shown as a look.
    static constexpr const char* Picture = R"(<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100">
        <rect id="tail" x="10" y="70" width="40" height="8"/>
        <rect id="body" x="45" y="20" width="10" height="80"/>
        <rect id="eyes" x="46" y="24" width="8" height="4"/>
        <rect id="eyes.shut" display="none" x="46" y="27" width="8" height="1"/></svg>)";
    // Places are in the picture's coordinates with y downwards, so 100 is the ground, and times
    // are in milliseconds. The tail hangs on two bones and therefore bends. An empty look brings
    // back the plain one.
    static constexpr const char* Body = R"({
        "bones": {"body": [50, 100], "arm": {"at": [50, 50], "parent": "body"},
                  "tail": {"at": [50, 74], "parent": "body"}, "tip": {"at": [10, 74], "parent": "tail"}},
        "parts": {"eyes": "arm", "tail": ["tail", "tip"]},
        "movements": {
            "idle": {"length": 1000, "bones": {"body": {"turn": [[0, 0], [1000, 0]]}}},
            "wave": {"length": 400, "events": {"start": 0, "up": 200},
                     "bones": {"arm": {"turn": [[0, 0], [200, 90, "Linear"], [400, 0, "Linear"]],
                                       "move": [[0, 0, 0], [200, 10, 20]]}},
                     "looks": {"eyes": [[100, "shut"], [300, ""]]}}}})";

    // Writes all three files anew and reads them. Problems are added to the list and data is null
    // if reading fails, so tests that go on must check it first.
    void Make(std::string_view model, const char* picture = Picture) {
        Write("bodies/stick.json", Body);
        Write("skeletons/sticky.json", model);
        Write("skeletons/sticky.svg", picture);
        data = ReadSkeleton(folder / "skeletons/sticky.json", 1, problems);
    }
    std::string Problems() const {
        std::string all;
        for (const std::string& problem : problems) all += problem + "\n";
        return all;
    }
    std::shared_ptr<const SkeletonData> data;
    std::vector<std::string> problems;
};

TEST_F(SkeletonTest, AModelChangesItsBodyAndKeepsItsMovements) {
    Make(R"({"body": "stick", "tempo": 2, "size": 2, "vigour": 0.5, "bones": {"arm": [50, 40]}})");
    ASSERT_TRUE(data) << Problems();
    // A tempo of 2 makes everything last twice as long: 400 ms become 0.8 seconds, and the event
    // at 200 ms comes at 0.4.
    EXPECT_EQ(data->FindMovement("wave")->Duration, 0.8f);
    EXPECT_EQ(data->FindMovement("wave")->Events[1].Time, 0.4f);

    Skeleton skeleton(data);
    AnimationState state(data);
    state.Set(0, "wave", false);
    state.Update(0.4f);
    state.Apply(skeleton);
    skeleton.UpdatePlaces();
    const SkeletonBone& arm = *skeleton.FindBone("arm");
    // 60 above the ground at 0.05 and twice the size; half of the authored 20 and 90 degrees.
    EXPECT_NEAR(arm.WorldY, 6 + 1, 1e-4f);
    // One pixel is 0.05 * 2 = 0.1 units. The arm stands right above the body, so only its movement
    // remains: 10 pixels * 0.5 * 0.1 = 0.5. In height, 60 pixels make 6 and half of 20 adds 1.
    EXPECT_NEAR(arm.WorldX, 0.5f, 1e-4f);
    EXPECT_NEAR(arm.WorldRotationX(), 45, 1e-3f);
    // The eyes are the last part. The state stands at 200 ms of the authored time, between the key
    // at 100 that shuts them and the one at 300 that opens them.
    EXPECT_EQ(data->Parts[skeleton.Data().Parts.size() - 1].Looks[skeleton.Looks.back()].Name, "shut");

    skeleton.ScaleX = -1;
    // Places don't follow a change by themselves. The mirrored arm points to 180 - 45 = 135
    // degrees.
    skeleton.UpdatePlaces();
    EXPECT_NEAR(arm.WorldX, -0.5f, 1e-4f);
    EXPECT_NEAR(arm.WorldRotationX(), 135, 1e-3f);
}

TEST_F(SkeletonTest, ABendingPartFollowsItsBonesSmoothly) {
    Make(R"({"body": "stick"})");
    ASSERT_TRUE(data) << Problems();
    Skeleton skeleton(data);
    const auto tailHeights = [&skeleton] {
        skeleton.UpdatePlaces();
        std::vector<MeshVertex> vertices;
        std::vector<uint16_t> indices;
        skeleton.BuildMesh(vertices, indices, -0.1f);
        EXPECT_NEAR(vertices.back().Position.z, -0.2f, 1e-5f);  // body, then eyes, in front of the tail
        float nearBody = 0, atTip = 0;
        // The tail is the first part, so its vertices open the mesh, and the count keeps body and
        // eyes out of the search.
        const size_t count = skeleton.Data().Parts[0].Looks[0].Vertices.size();
        for (size_t i = 0; i < count; ++i) {
            // The tail runs from pixel 10 to 50, which is -2 to 0 units from the middle. These two
            // limits pick vertices at its ends.
            if (vertices[i].Position.x > -0.1f) nearBody = vertices[i].Position.y;
            if (vertices[i].Position.x < -2) atTip = vertices[i].Position.y;
        }
        return glm::vec2(nearBody, atTip);
    };
    const glm::vec2 still = tailHeights();
    // FindBone gives a negative number for a missing bone, so the cast needs "tip" to exist. Near
    // the body the tail must stay, at the tip it must follow by the full unit, and the vertices
    // between share both bones.
    skeleton.Poses[static_cast<size_t>(data->FindBone("tip"))].Shift.y = 1;
    const glm::vec2 lifted = tailHeights();
    EXPECT_NEAR(lifted.x, still.x, 0.02f);
    EXPECT_NEAR(lifted.y, still.y + 1, 0.02f);
}

TEST_F(SkeletonTest, BrokenModelsAreRefusedWithFileAndReason) {
    // Each model with a piece of the message it must cause. Most messages give the path to the
    // wrong entry, so that an author finds it in the file.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"body": "stick", "colour": 1})", "colour: nobody reads this"},
        {R"({"body": "snake"})", "bodies/snake.json: can't be read"},
        {R"({"body": "stick", "bones": {"horn": {"at": [1, 2], "parent": "hat"}}})", "there is no bone \"hat\""},
        {R"({"body": "stick", "bones": {"horn": "top"}})", "bones/horn: needs its place"},
        {R"({"body": "stick", "parts": {"wings": "body"}})", "parts/wings: the picture has no such part"},
        {R"({"body": "stick", "parts": {"eyes": "nose"}})", "parts/eyes: there is no bone \"nose\""},
        {R"({"body": "stick", "movements": {"hop": {"bones": {}}}})", "movements/hop: needs a length"},
        {R"({"body": "stick", "movements": {"hop": {"length": 9, "bones": {"leg": {}}}}})",
         "leg: there is no such bone"},
        {R"({"body": "stick", "movements": {"hop": {"length": 9, "bones": {"arm": {"turn": [[5, 1], [5, 2]]}}}}})",
         "arm/turn: the keys must go forward in time"},
        {R"({"body": "stick", "movements": {"hop": {"length": 9, "bones": {"arm": {"turn": [[5, 1, "Boing"]]}}}}})",
         "there is no ease \"Boing\""},
        {R"({"body": "stick", "movements": {"hop": {"length": 9, "looks": {"eyes": [[0, "angry"]]}}}})",
         "the picture has no \"eyes.angry\""},
        {R"({"body": "stick", "movements": {"hop": {"length": 9, "events": {"end": 10}}}})", "end: lies after the end"},
        {"[1, 2", "sticky.json: line 1"},
        {"[1, 2]", "sticky.json: expected an object"},
    };
    for (const auto& [model, reason] : cases) {
        // Reasons add up in the list, and one left from an earlier case could match by mistake.
        problems.clear();
        Make(model);
        EXPECT_FALSE(data) << model;
        EXPECT_NE(Problems().find(reason), std::string::npos) << model << "\n" << Problems();
    }
    problems.clear();
    // The model is fine here, so the blame must fall on the picture's file.
    Make(R"({"body": "stick"})", "<svg xmlns=");
    EXPECT_FALSE(data);
    EXPECT_NE(Problems().find("sticky.svg"), std::string::npos) << Problems();
}

TEST_F(SkeletonTest, TracksHandOverAndTellWhatHappens) {
    Make(R"({"body": "stick"})");
    ASSERT_TRUE(data) << Problems();
    AnimationState state(data);
    std::string told;
    // Both listeners write into one string, so it shows not only what was told but also in which
    // order.
    state.OnStart.Add([&told](const TrackEntry& entry) { told += "[" + entry.Name() + "]"; });
    state.OnEvent.Add([&told](const TrackEntry&, const std::string& name) { told += name + " "; });

    state.Set(0, "wave", false);
    state.Add(0, "idle", true);
    state.Update(0.1f);
    EXPECT_EQ(told, "[wave]start ");
    // From 0.1 to 0.5 seconds: "up" at 0.2, the end of the wave at 0.4, and 0.1 left over for
    // "idle".
    state.Update(0.4f);
    EXPECT_EQ(told, "[wave]start up [idle]");
    EXPECT_NEAR(state.Current()->TrackTime, 0.1f, 1e-5f) << "what was left of the step belongs to the next movement";

    // A looping movement hands over at the end of its pass, not at once.
    told.clear();
    state.Add(0, "wave", true);
    // Idle lasts one second and stands at 0.1. This brings it to 0.9, still within its pass. The
    // next 0.2 cross the end, and the wave starts with 0.1 already gone.
    state.Update(0.8f);
    EXPECT_EQ(told, "");
    state.Update(0.2f);
    EXPECT_EQ(told, "[wave]start ");
    // The wave repeats every 0.4 seconds and stands at about 0.1, so this one step passes "up" at
    // 0.2, "start" at 0.4, "up" at 0.6 and "start" at 0.8.
    state.Update(0.9f);
    EXPECT_EQ(told, "[wave]start up start up start ") << "each pass tells its events once, also in one long step";

    told.clear();
    // An unknown movement gives null and leaves the running one alone.
    EXPECT_EQ(state.Set(0, "moonwalk", true), nullptr);
    EXPECT_EQ(state.Add(0, "moonwalk", true), nullptr);
    EXPECT_EQ(state.Current()->Name(), "wave");
    // Asked for twice but reported once, so a creature that lacks a movement doesn't flood the
    // log.
    EXPECT_EQ(std::ranges::count_if(messages, [](const auto& m) { return m.Text.find("moonwalk") != m.Text.npos; }), 1);

    state.TimeScale = 0;
    const float before = state.Current()->TrackTime;
    state.Update(5);
    EXPECT_EQ(state.Current()->TrackTime, before);

    // Jumping into a movement skips what lies before.
    state.TimeScale = 1;
    told.clear();
    // Starts at 0.3, past both events at 0 and 0.2. Only the start of the movement itself is told.
    state.Set(0, "wave", false)->TrackTime = 0.3f;
    state.Update(0.05f);
    EXPECT_EQ(told, "[wave]");
}

TEST_F(SkeletonTest, AChangeOfMovementIsBlended) {
    Make(R"({"body": "stick"})");
    ASSERT_TRUE(data) << Problems();
    Skeleton skeleton(data);
    AnimationState state(data);
    // Update must come before Apply, or the pose would lag one step behind. Pose 1 is the arm.
    const auto turn = [&](float seconds) {
        state.Update(seconds);
        state.Apply(skeleton);
        return skeleton.Poses[1].Rotation;
    };
    state.Set(0, "wave", false);
    EXPECT_NEAR(turn(0.2f), 90, 1e-3f);
    state.Set(0, "idle", true);
    // The change takes more than 0.06 seconds, so here the arm is on its way from 90 to 0 degrees.
    // At 0.16 it must have arrived.
    const float halfway = turn(0.06f);
    EXPECT_GT(halfway, 30);
    EXPECT_LT(halfway, 60);
    EXPECT_NEAR(turn(0.1f), 0, 1e-3f);
    // A higher track moves only what it keys.
    state.Set(1, "wave", false);
    EXPECT_NEAR(turn(0.2f), 90, 1e-3f);
    // Clearing gives the arm back to the lower track, which is checked once there has been time to
    // blend.
    state.Clear(1);
    turn(0.2f);
    EXPECT_NEAR(turn(0.01f), 0, 1e-3f);
}

/// What the battle asks of every creature that the game ships.
TEST(ShippedCreatures, AreWholeAndMoveAsTheBattleExpects) {
    namespace fs = std::filesystem;
    std::vector<std::string> problems;
    size_t count = 0;
    for (const auto& entry : fs::directory_iterator(fs::path(CONTENT_DIR) / "skeletons")) {
        // The folder also holds the pictures that belong to the models.
        if (entry.path().extension() != ".json") continue;
        ++count;
        const auto data = ReadSkeleton(entry.path(), 0.25f, problems);
        ASSERT_TRUE(data) << problems.front();
        for (const char* const name : {"idle", "idle_break", "attack", "cast", "hit", "cheer", "rest", "enter", "leave",
                                       "faint", "win", "lose"}) {
            EXPECT_TRUE(data->FindMovement(name)) << data->Name << " " << name;
        }
        // The bones that the battle looks up by name. A missing one would have a negative index.
        for (const char* const name : {"shadow", "spine_center", "center_point", "muzzle", "overhead"}) {
            EXPECT_GE(data->FindBone(name), 0) << data->Name << " " << name;
        }
        EXPECT_GT(data->High.y, 4) << data->Name;
        EXPECT_LT(data->High.y, 20) << data->Name;
    }
    EXPECT_GE(count, 3u);
}

// The battle counts with stored times. Whoever changes a movement or timeline without storing the
// times again makes this test fail.
TEST(ShippedCreatures, TheBattleCountsWithTheirPresentTimes) {
    const std::filesystem::path content = CONTENT_DIR;
    std::vector<std::string> problems;
    Common::JsonNode timelines, movements;
    std::string problem;
    ASSERT_TRUE(Common::TryReadJsonFile((content / "battle/timelines.json").string(), timelines, problem)) << problem;
    ASSERT_TRUE(Common::TryReadJsonFile((content / "battle/animations.json").string(), movements, problem)) << problem;
    EXPECT_TRUE(MakeTimelineRecords(content, problems) == timelines) << "run ./run bake";
    // The stored records go in as well and must come out unchanged.
    EXPECT_TRUE(MakeMovementRecords(content, movements, problems) == movements) << "run ./run bake";
    // The message is evaluated only if the check fails, so front is never called on an empty list.
    EXPECT_TRUE(problems.empty()) << problems.front();
}

}  // namespace
}  // namespace Engine

/*
 * Checks the world's frame: the order of component hooks, destruction at the end of the frame,
 * errors in components, fixed steps, and stored preferences. Recorder writes each hook into a
 * shared history, which TakeHistory empties, so each check sees only what happened since the one
 * before.
 */
#include "engine/world/World.h"

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <stdexcept>

#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"

namespace Engine {
namespace {

// Shared by all Recorders, so that the order between different objects shows up as well.
std::string history;

class Recorder : public Component {
public:
    void OnCreate() override { Note("create"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnUpdate(float) override { Note("update"); }
    void OnLateUpdate(float) override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

private:
    void Note(const char* what) { history += Owner().Name() + "." + what + " "; }
};

std::string TakeHistory() {
    // exchange returns the old text and leaves an empty one in a single step.
    return std::exchange(history, {});
}

TEST(WorldTest, RunsHooksInOrderAndDestroysAtTheEndOfTheFrame) {
    World world;
    SceneObject& parent = world.Create("P");
    SceneObject& child = world.Create("C", &parent);
    parent.SetActive(false);
    parent.Add<Recorder>();
    child.Add<Recorder>();
    // Components on an inactive object get no hooks at all, not even OnCreate.
    EXPECT_EQ(TakeHistory(), "");

    parent.SetActive(true);
    // Activation calls create and enable at once, the parent's before the child's. OnStart waits
    // for the next frame.
    EXPECT_EQ(TakeHistory(), "P.create P.enable C.create C.enable ");
    world.RunFrame();
    // Each phase runs through all objects before the next one begins.
    EXPECT_EQ(TakeHistory(), "P.start C.start P.update C.update P.late C.late ");
    child.SetActive(false);
    world.RunFrame();
    // The disable comes at once from SetActive, and the inactive child is left out of the frame.
    // P.start does not come again.
    EXPECT_EQ(TakeHistory(), "C.disable P.update P.late ");
    child.SetActive(true);

    const Ref<SceneObject> heldChild = &child;
    const Ref<Recorder> heldPart = child.Get<Recorder>();
    parent.Destroy();
    // Destroy only marks the object: it lives on through the coming frame.
    EXPECT_TRUE(heldChild);
    world.RunFrame();
    // Both objects still get their updates before they go. They are disabled from the parent down
    // but destroyed from the child up, so a child can still reach its parent in OnDestroy. Being
    // activated again gave the child neither a second create nor a second start.
    EXPECT_EQ(TakeHistory(), "C.enable P.update C.update P.late C.late P.disable C.disable C.destroy P.destroy ");
    EXPECT_FALSE(heldChild);
    EXPECT_FALSE(heldPart);
    EXPECT_EQ(world.ObjectCount(), 0u);
    // The freed slot is used again; the old reference must not see the new object.
    world.Create("New");
    EXPECT_FALSE(heldChild);
}

class Thrower : public Component {
public:
    void OnUpdate(float) override { throw std::runtime_error("broken"); }
};

TEST(WorldTest, OneBrokenComponentDoesNotStopTheFrame) {
    World world;
    std::vector<LogMessage> messages;
    Log::SetEcho(false);
    const uint32_t listener = Log::Subscribe([&messages](const LogMessage& message) { messages.push_back(message); });
    world.Create("A").Add<Thrower>();
    world.Create("B").Add<Recorder>();
    world.RunFrame();
    Log::Unsubscribe(listener);
    Log::SetEcho(true);
    // B comes after A in the frame, so its update shows that the exception was caught at the
    // component and did not end the phase.
    EXPECT_NE(TakeHistory().find("B.update"), std::string::npos);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].Text, "broken");
    EXPECT_EQ(messages[0].Context, "A (Thrower)");
}

TEST(WorldTest, ScaledTimeDrivesTheFixedSteps) {
    class Steps : public Component {
    public:
        void OnFixedUpdate(float) override { ++Count; }
        int Count = 0;
    };
    World world;
    const Steps& steps = world.Create("A").Add<Steps>();
    world.Clock.SetFixedDeltaTime(0.25f);
    for (int i = 0; i < 4; ++i) world.RunFrame(0.25f);
    // Each frame of 0.25 seconds holds exactly one step of 0.25.
    EXPECT_EQ(steps.Count, 4);
    world.Clock.SetTimeScale(0);
    world.RunFrame(0.25f);
    // At scale 0 no scaled time passes, so no step falls due. The unscaled time still runs.
    EXPECT_EQ(steps.Count, 4);
    EXPECT_EQ(world.Clock.DeltaTime(), 0);
    EXPECT_EQ(world.Clock.UnscaledDeltaTime(), 0.25f);
    // A step of 0 would never use up the time, so it is raised to a small minimum. The 0.01
    // seconds below must give at least 96 more steps, which means about 0.0001 seconds each or
    // less.
    world.Clock.SetFixedDeltaTime(0);
    world.Clock.SetTimeScale(1);
    world.RunFrame(0.01f);
    EXPECT_GE(steps.Count, 100);
}

TEST(WorldTest, PreferencesOutliveTheWorld) {
    std::string name = (std::filesystem::temp_directory_path() / "data-XXXXXX").string();
    const std::filesystem::path folder = mkdtemp(name.data());
    std::string id;
    {
        World world({.DataFolder = folder, .ContentFolders = {}});
        id = world.Application.Device.UniqueId;
        world.Preferences.SetInt("frames", 60);
        world.Preferences.SetFloat("volume", 0.5f);
        world.Preferences.SetString("name", "Zoë \"Z\"");
        EXPECT_TRUE(world.Preferences.Save());
        // Set after Save and not saved again: the world's end must not write it, so the second
        // world does not know it.
        world.Preferences.SetInt("lost", 1);
        world.ProtectedStore.SetString("token", "secret");
        EXPECT_TRUE(world.ProtectedStore.Save());
    }
    World world({.DataFolder = folder, .ContentFolders = {}});
    // The device's id is made once and kept in the data folder, so a second world over the same
    // folder has the same one.
    EXPECT_EQ(world.Application.Device.UniqueId, id);
    EXPECT_EQ(world.Preferences.GetInt("frames"), 60);
    EXPECT_EQ(world.Preferences.GetFloat("volume"), 0.5f);
    EXPECT_EQ(world.Preferences.GetString("name"), "Zoë \"Z\"");
    // "volume" was stored as a float, so asking for an int gives the default 7 and not a converted
    // value.
    EXPECT_EQ(world.Preferences.GetInt("volume", 7), 7);
    EXPECT_FALSE(world.Preferences.Has("lost"));
    EXPECT_EQ(world.ProtectedStore.GetString("token"), "secret");
    // The mask 0077 covers the rights of the group and of all others, so only the owner may have
    // access to this file.
    EXPECT_EQ(std::filesystem::status(folder / "protected.json").permissions() & std::filesystem::perms(0077),
              std::filesystem::perms::none);
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace Engine

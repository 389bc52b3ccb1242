#include "engine/world/World.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/world/ClassTable.h"
#include "engine/world/Log.h"

namespace Engine {
namespace {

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

std::string TakeHistory() { return std::exchange(history, {}); }

TEST(WorldTest, RunsHooksInOrderAndDestroysAtTheEndOfTheFrame) {
    World world;
    SceneObject& parent = world.Create("P");
    SceneObject& child = world.Create("C", &parent);
    parent.SetActive(false);
    parent.Add<Recorder>();
    child.Add<Recorder>();
    EXPECT_EQ(TakeHistory(), "");

    parent.SetActive(true);
    EXPECT_EQ(TakeHistory(), "P.create P.enable C.create C.enable ");
    world.RunFrame();
    EXPECT_EQ(TakeHistory(), "P.start C.start P.update C.update P.late C.late ");
    child.SetActive(false);
    world.RunFrame();
    EXPECT_EQ(TakeHistory(), "C.disable P.update P.late ");
    child.SetActive(true);

    const Ref<SceneObject> heldChild = &child;
    const Ref<Recorder> heldPart = child.Get<Recorder>();
    parent.Destroy();
    EXPECT_TRUE(heldChild);
    world.RunFrame();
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
    EXPECT_NE(TakeHistory().find("B.update"), std::string::npos);
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0].Text, "broken");
    EXPECT_EQ(messages[0].Context, "A (Thrower)");
}

}  // namespace
}  // namespace Engine

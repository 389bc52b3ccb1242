/*
 * Follows scene components and plain objects through the update passes of the framework. A witness
 * component notes each hook and can run a reaction inside it, which lets the cases throw, destroy,
 * create or switch off objects at awkward moments. New objects are queued and come alive in a
 * later phase, so much of what is checked is the exact order of hooks over a few frames. Other
 * cases check which clock an object follows, objects that register themselves, and modules that
 * are scene components.
 */
#include "framework/core/objects/MonoObjects.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/MonoModule.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/core/objects/MonoObject.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

std::vector<std::string> calls;

class MonoObjectsTest : public testing::Test {
protected:
    MonoObjectsTest() { calls.clear(); }
    // Empties the list as it returns it, so each comparison covers only what happened since the
    // previous one.
    static std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }
};
using Calls = std::vector<std::string>;

/// Notes every hook; `React` may do something inside each.
class Witness : public MonoObject, public IUpdate, public ILateUpdate {
    ENGINE_CLASS(Witness, MonoObject) {}

public:
    std::function<void(const std::string& hook)> React = [](const std::string&) {};
    // No real frame time is negative, so -1 means that there has been no update since it was set.
    float Delta = -1;

    void InitialSetup() override { Note("setup"); }
    void MonoAwake() override { Note("awake"); }
    void MonoOnEnable() override { Note("enable"); }
    void MonoStart() override { Note("start"); }
    void MonoUpdate(float deltaTime) override {
        // Stored before the hook is noted, because the reaction may throw or destroy this
        // component.
        Delta = deltaTime;
        Note("update");
    }
    void MonoLateUpdate(float) override { Note("late"); }
    void MonoOnDisable() override { Note("disable"); }
    void MonoDestroy() override { Note("destroy"); }

private:
    void Note(const char* hook) {
        calls.push_back(Owner().Name() + " " + hook);
        // Must stay the last step: the entry is already in the list if the reaction throws, and no
        // member is touched after it.
        React(hook);
    }
};

class LoadingModule : public IModule {
public:
    bool IsModuleLoading() override { return Core::World()->Clock.Frame() < 3; }
    void OnCreate() override {}
    void Dispose() override {}
};

TEST_F(MonoObjectsTest, HooksComeInOrderAndWaitForTheStartUp) {
    TestApplication<LoadingModule> app;
    app.World.Create("a").Add<Witness>();
    // Setup runs within Add itself, while the other hooks wait until the core has finished loading
    // in frame 3.
    EXPECT_EQ(TakeCalls(), (Calls{"a setup"}));
    app.World.RunFrames(2);
    EXPECT_EQ(TakeCalls(), Calls{});

    Engine::SceneObject& b = app.World.Create("b");
    b.Add<Witness>();
    app.World.RunFrame();
    // Awake and enable come in pairs, object by object, but start waits until both objects have
    // been through them. Update and late update then follow as separate passes.
    EXPECT_EQ(TakeCalls(), (Calls{"b setup", "a awake", "a enable", "b awake", "b enable", "a start", "b start",
                                  "a update", "b update", "a late", "b late"}));

    b.SetActive(false);
    app.World.RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"b disable", "a update", "a late"}));
    b.SetActive(true);
    // Destruction waits for the end of the frame: b is enabled, updated and late updated once more
    // before its disable and destroy hooks.
    b.Destroy();
    app.World.RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"b enable", "a update", "b update", "a late", "b late", "b disable", "b destroy"}));
    EXPECT_EQ(app.Log.Count("Exception"), 0);
}

TEST_F(MonoObjectsTest, ObjectsMadeInACallbackAreCreatedOnePhaseLater) {
    TestApplication<> app;
    Witness& first = app.World.Create("a").Add<Witness>();
    first.React = [&](const std::string& hook) {
        if (hook == "awake") app.World.Create("b").Add<Witness>();
    };
    app.World.RunFrame();
    // b gets its setup at once but is made live only after the update pass, so in this frame it
    // misses update and still takes part in late update.
    EXPECT_EQ(TakeCalls(), (Calls{"a setup", "a awake", "b setup", "a enable", "a start", "a update",  //
                                  "b awake", "b enable", "b start", "a late", "b late"}));
}

TEST_F(MonoObjectsTest, DestroyingWhileQueuedCallsOnlyMonoDestroy) {
    TestApplication<> app;
    // No frame has run yet, so the object has had its setup but not its awake. MonoDestroy must
    // still come exactly once.
    app.World.Create("a").Add<Witness>().Owner().Destroy();
    int removed = 0;
    Core::MonoObjects()->OnRemoveObject.Add([&](IContextObject&) { removed++; });
    app.World.RunFrame(0);
    app.World.RunFrame();
    EXPECT_EQ(std::count(calls.begin(), calls.end(), "a destroy"), 1);
}

TEST_F(MonoObjectsTest, AnyHookMayThrowOrDestroyEverything) {
    // Eight hooks times five deeds give forty runs, each with an application of its own so that
    // damage from one can't leak into the next.
    for (const std::string hook : {"setup", "awake", "enable", "start", "update", "late", "disable", "destroy"}) {
        for (const std::string deed : {"throw", "itself", "parent", "component", "off"}) {
            SCOPED_TRACE(hook + ": " + deed);
            TestApplication<> app;
            calls.clear();
            Engine::SceneObject& parent = app.World.Create("parent");
            app.World.Create("other", &parent).Add<Witness>();
            Engine::SceneObject& object = app.World.Create("x", &parent);
            // Kept inactive until the reaction is in place; otherwise setup would run inside Add
            // and the "setup" runs would have nothing to react with.
            object.SetActive(false);
            Witness& witness = object.Add<Witness>();
            witness.React = [&](const std::string& called) {
                if (called != hook) return;
                if (deed == "throw") throw std::runtime_error("broken hook");
                if (deed == "itself") object.Destroy();
                if (deed == "parent") parent.Destroy();
                if (deed == "component") app.World.Destroy(witness);
                if (deed == "off") object.SetActive(false);
            };
            Witness& bystander = app.World.Create("bystander").Add<Witness>();
            // Turns false once the object is destroyed, which several deeds cause, so the call
            // after the frames is made only on a living object.
            const Engine::Ref<Engine::SceneObject> survivor(&object);
            object.SetActive(true);
            app.World.RunFrames(2);
            // Brings about the disable hook in those runs that haven't switched the object off
            // themselves.
            if (survivor) survivor->SetActive(false);
            app.World.RunFrame();
            // Cleared so that the next frame must update the bystander again, which shows that the
            // passes still reach the others.
            bystander.Delta = -1;
            app.World.RunFrame();
            EXPECT_GT(bystander.Delta, 0);
            // Throwing in "destroy" leaves no entry yet, because in those runs nothing has
            // destroyed the object by this point.
            EXPECT_EQ(app.Log.Count("broken hook") > 0, deed == "throw" && hook != "destroy");
            // None is fine too, as the object may still be alive here; twice is not.
            EXPECT_LE(std::count(calls.begin(), calls.end(), "x destroy"), 1);
        }
    }
}

TEST_F(MonoObjectsTest, EveryObjectFollowsTheClockOfItsContext) {
    TestApplication<> app;
    MonoObjects& objects = *Core::MonoObjects();
    Engine::SceneObject& parent = app.World.Create("parent");
    Witness& inDefault = parent.Add<Witness>();
    Witness& inVfx = app.World.Create("vfx", &parent).Add<Witness>();
    Witness& inUnscaled = app.World.Create("unscaled").Add<Witness>();
    objects.SetContext(inVfx, "vfx");
    objects.SetContext(inUnscaled.Owner(), "unscaled");  // while it is queued
    static_cast<VFXContext*>(objects.TryGetContext("vfx"))->SetSpeed(2);
    // Makes the queued objects live before the pause, so that the next frame compares only the
    // clocks.
    app.World.RunFrame(0.1f);
    Core::PauseManager()->Pause();
    app.World.RunFrame(0.1f);
    EXPECT_FLOAT_EQ(inDefault.Delta, 0);
    // The vfx clock ignores the pause and applies its speed: 0.1 times 2. The default clock stands
    // still, and the unscaled one gives the plain 0.1.
    EXPECT_FLOAT_EQ(inVfx.Delta, 0.2f);
    EXPECT_FLOAT_EQ(inUnscaled.Delta, 0.1f);
    EXPECT_EQ(inUnscaled.GetInitialContextId(), "unscaled");

    struct OwnContext : Context {
        float GetDeltaTime() const override { return 7; }
        float GetFixedDeltaTime() const override { return 7; }
    };
    objects.AddContext<OwnContext>("own");
    EXPECT_THROW(objects.AddContext<OwnContext>("own"), std::invalid_argument);
    // Given a scene object, the call also covers its children, so the component that was on "vfx"
    // now gets 7 as well.
    objects.SetContext(parent, "own");
    app.World.RunFrame(0.1f);
    EXPECT_FLOAT_EQ(inDefault.Delta, 7);
    EXPECT_FLOAT_EQ(inVfx.Delta, 7);
    objects.RemoveContext("own");
    app.World.RunFrame(0.1f);
    // Objects of a removed context are still updated, with a step of 0, and the lookup gives null
    // instead of falling back to another context.
    EXPECT_FLOAT_EQ(inVfx.Delta, 0);
    EXPECT_EQ(objects.TryGetContext(&inVfx), nullptr);
    EXPECT_EQ(objects.TryGetContext(static_cast<IContextObject*>(nullptr)), nullptr);
    EXPECT_EQ(app.Log.Count("No context found for object"), 0);
}

/// No component: registers by itself, and may leave and end in the middle of a pass.
struct PlainObject : IUpdate {
    std::function<void()> Update;
    void MonoUpdate(float) override { Update(); }
    // Leaves the registry on its own, so the object has to be freed while the application still
    // exists.
    ~PlainObject() override { Core::MonoObjects()->RemoveObject(*this); }
};

TEST_F(MonoObjectsTest, PlainObjectsMayBeFreedDuringThePass) {
    TestApplication<> app;
    int updates = 0;
    auto first = std::make_unique<PlainObject>();
    auto second = std::make_unique<PlainObject>();
    first->Update = [&] {
        updates++;
        // Frees an object whose turn in the same pass is still to come. In the second frame the
        // pointer is empty and this does nothing.
        second.reset();
    };
    second->Update = [&] { updates += 100; };
    EXPECT_TRUE(Core::MonoObjects()->AddObject(*first));
    EXPECT_TRUE(Core::MonoObjects()->AddObject(*second));
    EXPECT_FALSE(Core::MonoObjects()->AddObject(*first));
    app.World.RunFrames(2);
    // One per frame from the first object; a single call on the second would have added 100.
    EXPECT_EQ(updates, 2);
    first.reset();
}

TEST_F(MonoObjectsTest, EnablingAQueuedObjectMakesItLive) {
    TestApplication<> app;
    Witness& witness = app.World.Create("a").Add<Witness>();
    // Both switches happen while the object is still queued. They must not cancel its place, so
    // the next frame has to update it.
    witness.SetEnabled(false);
    witness.SetEnabled(true);
    app.World.RunFrame();
    EXPECT_GT(witness.Delta, 0);
}

TEST_F(MonoObjectsTest, AComponentThatIsAuthoredAsDisabledWaitsToBeEnabled) {
    // The template names the component by its class, which has to be registered before an object
    // can be made from it.
    TestApplication<> app([](Engine::World& world) { world.Classes().Add<Witness>(); });
    Engine::SceneObject* const object =
        app.World.Instantiate(app.World.Assets().ParseTemplate("t", R"({"name": "a", "Witness": {"enabled": false}})"));
    ASSERT_NE(object, nullptr);
    app.World.RunFrames(2);
    // Being disabled holds back enable and the updates but not awake or start. Enabling it later
    // therefore doesn't bring a second start.
    EXPECT_EQ(TakeCalls(), (Calls{"a setup", "a awake", "a start"}));
    object->Get<Witness>()->SetEnabled(true);
    app.World.RunFrame();
    EXPECT_EQ(TakeCalls(), (Calls{"a enable", "a update", "a late"}));
}

class SceneBoundModule : public MonoModule, public IUpdate {
    ENGINE_CLASS(SceneBoundModule, MonoModule) {}

public:
    void OnModuleCreate() override { calls.push_back("module created"); }
    void Dispose() override { calls.push_back("module disposed"); }
    void ModuleUpdate(float) override { calls.push_back("module update"); }
    void MonoUpdate(float) override {
        calls.push_back("object update");
        // Ends the object from its own update, which has to take the module along although the
        // module list still refers to it.
        Owner().Destroy();
    }
};

TEST_F(MonoObjectsTest, AModuleOnASceneObjectLivesAsLongAsTheObject) {
    TestApplication<> app;
    Engine::SceneObject& object = app.World.Create("module");
    auto& module = object.Add<SceneBoundModule>();
    EXPECT_EQ(TakeCalls(), (Calls{"module created"}));
    // The registered module is the component itself and not a copy, so its life is tied to the
    // scene object.
    EXPECT_EQ(Core::GetModule<SceneBoundModule>(), &module);
    app.World.RunFrames(2);
    // Sorted because only the set of calls matters here, not how the module and object passes are
    // interleaved. Each appears once, so nothing is updated after the destruction.
    std::sort(calls.begin(), calls.end());
    EXPECT_EQ(TakeCalls(), (Calls{"module disposed", "module update", "object update"}));
    EXPECT_EQ(Core::GetModule<SceneBoundModule>(), nullptr);
}

}  // namespace

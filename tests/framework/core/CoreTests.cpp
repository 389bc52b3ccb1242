/*
 * Drives the life of the framework from start through soft restarts to the end of the application.
 * The first case resets a running and a paused core and checks that the old modules, routines and
 * surviving objects are gone while the new core works with fresh time values. The second starts
 * with real configuration assets, compares the applied settings and restarts by way of a boot
 * scene. Log counts serve as the record of how often the core was started and disposed.
 */
#include "framework/core/modules/Core.h"

#include <gtest/gtest.h>

#include "engine/world/AssetCatalogue.h"
#include "framework/core/build/BuildPipelineSettings.h"
#include "framework/core/modules/CoreSettings.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/services/ConfigurationsManager.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

// Counts across objects and outlives the application, so it can still be read after the world is
// gone.
int destroyed = 0;

class Persistent : public MonoObject, public IUpdate {
    ENGINE_CLASS(Persistent, MonoObject) {}

public:
    int Updates = 0;
    void MonoUpdate(float) override { Updates++; }
    void MonoDestroy() override { destroyed++; }
};

TEST(Core, RestartsSoftlyAlsoWhilePausedAndQuitsClean) {
    destroyed = 0;
    {
        TestApplication<> app;
        app.World.RunFrames(3);
        const float fixedStep = Core::Time()->FixedDeltaTime();
        for (const bool paused : {false, true}) {
            Persistent& object = app.World.Create("persistent").Add<Persistent>();
            // Without this a scene load could remove the object, and its end would say nothing
            // about the reset.
            object.Owner().SurviveSceneLoads();
            app.World.RunFrame();
            EXPECT_EQ(object.Updates, 1);

            const CoreTime* const before = Core::Time();
            if (paused) Core::PauseManager()->Pause();
            int steps = 0;
            RoutineRef old = ContextObjectUtils::AddRoutine(
                "", 100, [&] { steps++; }, UpdateMode::Update);
            Core::Reset();
            // A second request before the next frame must merge with the first: four calls over
            // two rounds give only two restarts, hence three starts and two disposals in the log.
            Core::Reset();
            app.World.RunFrames(10);
            EXPECT_NE(Core::Time(), before);
            EXPECT_TRUE(Core::Initialized());
            EXPECT_FALSE(Core::IsReInitializing() || Core::IsDisposing());
            EXPECT_FALSE(old.IsRunning());
            EXPECT_FALSE(Core::PauseManager()->IsPaused());
            EXPECT_EQ(Core::Time()->TimeScale(), 1);
            EXPECT_EQ(Core::Time()->FixedDeltaTime(), fixedStep);
            bool ran = false;
            // The new core has to accept and finish routines too, even when the old one was paused
            // at the time of the reset.
            ContextObjectUtils::AddRoutine(
                "default", 0.1f, [&] { ran = true; }, UpdateMode::Update);
            app.World.RunFrames(10);
            EXPECT_TRUE(ran);
            EXPECT_LT(object.Updates, 10);  // the old framework took it along
        }
        EXPECT_EQ(destroyed, 2);
        EXPECT_EQ(app.Log.Count("Start Core"), 3);
        EXPECT_EQ(app.Log.Count("Dispose Core"), 2);
        EXPECT_EQ(app.Log.Count("Core initialized in"), 3);
    }
    // Still 2, so closing the application doesn't destroy the persistent objects a second time.
    EXPECT_EQ(destroyed, 2);
    EXPECT_TRUE(Core::IsNull());
    EXPECT_EQ(Core::Modules(), nullptr);
    EXPECT_EQ(Core::PauseManager(), nullptr);
    EXPECT_EQ(Core::CurrentUpdateMode(), UpdateMode::Update);
}

TEST(Core, AppliesTheSettingsOfThePlatformAndRestartsThroughTheBootScene) {
    // The callback supplies classes, assets and the preference that the start-up relies on. The
    // stored 30 comes back below as the target frame rate.
    TestApplication<ConfigurationsManager> app([](Engine::World& world) {
        RegisterFrameworkConfigurations(world.Classes());
        world.Assets().AddFolder(CONTENT_DIR);
        world.Preferences.SetInt(CoreSettings::CORE_SETTINGS_FRAMERATE, 30);
    });
    ASSERT_NE(Core::Settings(), nullptr);
    EXPECT_EQ(app.Log.Count("CoreSettings not found"), 0);
    EXPECT_EQ(app.World.Application.TargetFrameRate, 30);
    EXPECT_TRUE(app.World.Application.RunInBackground);
    EXPECT_EQ(BaseBuildPipelineSettings::GetSettings()->GetCustomField("GameplayVersion"), "1");
    EXPECT_EQ(BaseBuildPipelineSettings::GetSettings()->TagsList(), std::vector<std::string>{"Default"});
    EXPECT_EQ(Core::Settings()->TryGetOptions("Playstation"), nullptr);

    Core::Reset();
    app.World.RunFrames(10);
    EXPECT_EQ(app.World.Scenes().Active()->Name, "BootScene");
    EXPECT_EQ(app.Log.Count("Start Core"), 2);
    ASSERT_NE(Core::Settings(), nullptr);
}

}  // namespace

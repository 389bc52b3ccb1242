/*
 * Checks the clocks of the framework and the manager that pauses them. Frames of a given length go
 * in, and the tests compare what the scaled, unscaled and custom clocks make of them, and which
 * pause events come in which order while blockers hold a change back.
 */
#include <gtest/gtest.h>

#include "engine/world/FrameClock.h"
#include "framework/core/modules/PauseManager.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

TEST(CoreTime, KeepsScaledUnscaledAndCustomTimeApart) {
    TestApplication<> app;
    CoreTime& time = *Core::Time();
    const float fixedStep = time.FixedDeltaTime();
    time.SetTimeScale(0.5f);
    time.SetCustomTimeScale(2);
    app.World.RunFrames(2, 0.1f);
    EXPECT_FLOAT_EQ(time.DeltaTime(), 0.05f);
    EXPECT_FLOAT_EQ(time.UnscaledDeltaTime(), 0.1f);
    // Custom time has a scale of its own and ignores the normal one: 0.1 * 2 = 0.2 and not 0.1 *
    // 0.5 * 2. Two frames add up to 0.4.
    EXPECT_FLOAT_EQ(time.CustomDeltaTime(), 0.2f);
    EXPECT_FLOAT_EQ(time.CustomTime(), 0.4f);
    EXPECT_FLOAT_EQ(time.FixedDeltaTime(), fixedStep / 2);
    EXPECT_FLOAT_EQ(time.UnscaledFixedDeltaTime(), fixedStep);
    EXPECT_FALSE(time.IsTimeScaleZero());
    time.SetTimeScale(0);
    EXPECT_TRUE(time.IsTimeScaleZero());
    time.SetTimeScale(1);
    // The step has to come from the unscaled one. Scaling the previous value back would not
    // recover it from 0.
    EXPECT_EQ(time.FixedDeltaTime(), fixedStep);
}

TEST(CoreTime, MeasuresTheFrameRateInRealTime) {
    TestApplication<> app;
    EXPECT_EQ(Core::Time()->FPS(), 0);
    app.World.RunFrames(70, 1.0f / 60);
    EXPECT_EQ(Core::Time()->FPS(), 60);
    Core::Time()->SetTimeScale(2);
    app.World.RunFrames(70, 1.0f / 30);
    EXPECT_EQ(Core::Time()->FPS(), 30);
    Core::Time()->SetTimeScale(0);
    // These are 20 seconds of real time, but with a time scale of zero the last measured rate
    // stays.
    app.World.RunFrames(200, 1.0f / 10);
    EXPECT_EQ(Core::Time()->FPS(), 30);
}

class PauseTest : public testing::Test {
protected:
    PauseTest() {
        App.World.RunFrame();
        Pause.OnGamePaused.Add([this] { Events += "paused "; });
        Pause.OnGameStartResume.Add([this] { Events += "resuming "; });
        Pause.OnGameResumed.Add([this] { Events += "resumed "; });
    }
    TestApplication<> App;
    // Has to follow App, which creates the module in its constructor.
    PauseManager& Pause = *Core::PauseManager();
    std::string Events;
};

TEST_F(PauseTest, WaitsForWhoeverHoldsItBack) {
    int blocker = 0;
    Pause.AddPauseBlocker(&blocker);
    Pause.Pause();
    // A refused pause is dropped, not kept for later. Otherwise the toggle below would resume
    // instead of pausing.
    Pause.RemovePauseBlocker(&blocker);
    EXPECT_EQ(Events, "");

    Pause.TogglePause();
    Pause.Pause();
    EXPECT_EQ(Core::Time()->TimeScale(), 0);
    Pause.AddResumeBlocker(&blocker);
    Pause.TogglePause();
    Pause.Resume();
    // A resume that is held back is remembered, unlike a pause: it has begun, further calls
    // neither repeat nor cancel it, and it ends in a frame after the blocker has gone. The game
    // counts as paused until then.
    Pause.Pause();
    App.World.RunFrames(3);
    EXPECT_EQ(Events, "paused resuming ");
    EXPECT_TRUE(Pause.IsPaused());
    Pause.RemoveResumeBlocker(&blocker);
    App.World.RunFrame();
    EXPECT_EQ(Events, "paused resuming resumed ");
    EXPECT_EQ(Core::Time()->TimeScale(), 1);

    Events.clear();
    Pause.Pause();
    Pause.Resume();
    EXPECT_EQ(Events, "paused resuming resumed ");
}

}  // namespace

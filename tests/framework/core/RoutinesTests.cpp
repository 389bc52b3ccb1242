/*
 * Checks routines, which are actions and coroutines that the frames of the world drive, bound to a
 * context and to a phase of the frame. The tests add a routine, run frames of a known length and
 * count them until something holds, so the expected numbers are frames and not real time. Counters
 * such as Steps show how far a body came, also after a kill, an exception or the end of its owner.
 */
#include "framework/core/routines/Routines.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "framework/core/modules/PauseManager.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/objects/MonoObjects.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;

namespace {

class RoutinesTest : public testing::Test {
protected:
    RoutinesTest() { App.World.RunFrame(0.25f); }
    /// Frames until the condition holds; 100 means never.
    template <class Condition>
    int FramesUntil(Condition condition) {
        // The condition is asked before each frame, so one that holds already gives 0.
        int frames = 0;
        while (!condition() && frames < 100) {
            App.World.RunFrame(0.25f);
            frames++;
        }
        return frames;
    }

    TestApplication<> App;
    int Steps = 0;
};

class Widget : public MonoObject {
    ENGINE_CLASS(Widget, MonoObject) {}
};

TEST_F(RoutinesTest, ADelayRunsOnTheClockOfTheContext) {
    bool unscaled = false, normal = false;
    // The pause stops the scaled clock. The unscaled routine gets on regardless, while the normal
    // one gains nothing and needs its full three frames after Resume.
    Core::PauseManager()->Pause();
    ContextObjectUtils::AddRoutine(
        "unscaled", 0.5f, [&] { unscaled = true; }, UpdateMode::Update);
    ContextObjectUtils::AddRoutine(
        "", 0.5f, [&] { normal = true; }, UpdateMode::Update);
    EXPECT_EQ(FramesUntil([&] { return unscaled; }), 3);
    EXPECT_FALSE(normal);
    Core::PauseManager()->Resume();
    EXPECT_EQ(FramesUntil([&] { return normal; }), 3);
}

TEST_F(RoutinesTest, EveryModeStepsInItsPhase) {
    std::vector<UpdateMode> phases;
    const auto note = [&] { phases.push_back(Core::CurrentUpdateMode()); };
    // Any has no phase to wait for: without a delay the action has run before AddRoutine returns.
    EXPECT_FALSE(ContextObjectUtils::AddRoutine("", 0, note, UpdateMode::Any).IsRunning());
    EXPECT_EQ(phases.size(), 1);
    phases.clear();
    for (int mode = 1; mode <= 7; mode++) {
        RoutineRef routine = ContextObjectUtils::AddRoutine("", 0, note, static_cast<UpdateMode>(mode));
        // Numbers above 4 name no phase that gets stepped. Such a routine is not running from the
        // start, and killing it must change nothing.
        if (mode > 4) {
            EXPECT_FALSE(routine.IsRunning());
            routine.Kill();
        }
    }
    App.World.RunFrame(0.25f);
    App.World.RunFrame(0.25f);
    // The end-of-frame routine came at once: its phase was the last to run.
    EXPECT_EQ(phases, (std::vector{UpdateMode::EndOfFrameUpdate, UpdateMode::FixedUpdate, UpdateMode::Update,
                                   UpdateMode::LateUpdate}));
}

// Counts once before each yield and once after the last, so 3 yields make 4 steps. The counter is
// held by reference and must outlive the routine.
Enumerator Count(int& steps, int yields) {
    for (int i = 0; i < yields; i++) {
        steps++;
        co_yield NextStep;
    }
    steps++;
}

TEST_F(RoutinesTest, AnEnumeratorTakesOneStepAFrameAndWaitsForThoseItYields) {
    bool done = false;
    RoutineRef counting = ContextObjectUtils::AddRoutine("", 0, Count(Steps, 3), UpdateMode::Update);
    EXPECT_EQ(FramesUntil([&] { return !counting.IsRunning(); }), 4);
    EXPECT_EQ(Steps, 4);

    Steps = 0;
    // A coroutine made from a lambda reaches its captures through the closure object, so the
    // closure is a named local that lives until the last step.
    const auto parent = [&]() -> Enumerator {
        ParallelCoroutines both;
        both.AddCoroutine(Count(Steps, 1));
        both.AddCoroutine(Count(Steps, 4));
        co_yield both;
        // The short one makes 2 steps and the long one 5. The parent goes on when both have ended,
        // not after the first.
        EXPECT_EQ(Steps, 7);
        co_yield ParallelCoroutines();
        co_yield RoutinesUtils::Wait(1);
        done = true;
    };
    ContextObjectUtils::AddRoutine("", 0, parent, UpdateMode::Update);
    // It goes on in the frame in which the longer one ends, then one frame later, then after the four that the wait
    // takes.
    EXPECT_EQ(FramesUntil([&] { return done; }), 5 + 1 + 4);
}

TEST_F(RoutinesTest, AWaitThatBeginsWhilePausedStillEnds) {
    Core::PauseManager()->Pause();
    App.World.RunFrame(0.25f);
    RoutineRef wait = ContextObjectUtils::AddRoutine("", 0, RoutinesUtils::Wait(1), UpdateMode::Update);
    App.World.RunFrames(5, 0.25f);
    EXPECT_TRUE(wait.IsRunning());
    Core::PauseManager()->Resume();
    // None of the paused frames has counted towards the second, yet the wait has not lost its
    // start either: it ends once the clock moves again.
    EXPECT_EQ(FramesUntil([&] { return !wait.IsRunning(); }), 5);
}

TEST_F(RoutinesTest, KillingStopsARoutineAndAllThatItWaitsFor) {
    int ended = 0;
    RoutineRef self;
    const auto suicidal = [&]() -> Enumerator {
        // The body first runs in a frame, after AddRoutine has returned, so self already refers to
        // this routine here.
        self.OnKill.Add([&](const Routine&) { ended++; });
        Steps++;
        co_yield NextStep;
        Steps++;
        // The call returns into the body, which runs on to the next yield and is not resumed from
        // there. Steps therefore stays at 2.
        self.Kill();
        co_yield NextStep;
        Steps = 1000;
    };
    self = ContextObjectUtils::AddRoutine("", 0, suicidal, UpdateMode::Update);
    App.World.RunFrames(5);
    EXPECT_EQ(Steps, 2);
    EXPECT_EQ(ended, 1);

    Steps = 0;
    const auto parent = [&]() -> Enumerator { co_yield Count(Steps, 1000); };
    RoutineRef routine = ContextObjectUtils::AddRoutine("", 0, parent, UpdateMode::Update);
    App.World.RunFrames(3);
    EXPECT_EQ(Steps, 3);
    // The parent and the child that it waits for are both in the list, so killing the parent has
    // to clear two entries.
    EXPECT_EQ(Core::Routines()->Update().Count(), 2);
    routine.Kill();
    App.World.RunFrames(2);
    EXPECT_EQ(Steps, 3);
    EXPECT_EQ(Core::Routines()->Update().Count(), 0);
}

TEST_F(RoutinesTest, EndWithTheComponentThatTheyBelongTo) {
    Widget& owner = App.World.Create("owner").Add<Widget>();
    std::vector<RoutineRef> routines;
    for (int mode = 1; mode <= 4; mode++) {
        routines.push_back(
            ContextObjectUtils::AddRoutine(&owner, 0, Count(Steps, 1000), static_cast<UpdateMode>(mode)));
    }
    const auto destroying = [&]() -> Enumerator {
        // This happens during the Update phase, while routines of the same owner are being
        // stepped.
        owner.Owner().Destroy();
        co_yield NextStep;
        co_yield NextStep;
        ADD_FAILURE() << "stepped after its owner's end";
    };
    routines.push_back(ContextObjectUtils::AddRoutine(&owner, 0, destroying, UpdateMode::Update));
    App.World.RunFrame();
    for (const RoutineRef& routine : routines) EXPECT_FALSE(routine.IsRunning());
    // How many steps were made depends on the phases that came before the destruction, so the
    // number is noted and merely has to stay the same.
    const int steps = Steps;
    App.World.RunFrames(3);
    EXPECT_EQ(Steps, steps);
}

TEST_F(RoutinesTest, EndWithAnOwnerThatNeverLivedOrIsDyingAlready) {
    // A panel that is filled while hidden and never opened: none of its hooks ever runs.
    Engine::SceneObject& hidden = App.World.Create("hidden");
    hidden.SetActive(false);
    Widget& panel = App.World.Create("panel", &hidden).Add<Widget>();
    RoutineRef filling = ContextObjectUtils::AddRoutine(&panel, 0, Count(Steps, 1000), UpdateMode::Update);
    Core::MonoObjects()->SetContext(panel, "unscaled");
    const IContextObject* const address = &panel;
    App.World.RunFrame();
    EXPECT_TRUE(filling.IsRunning());
    hidden.Destroy();

    class Parting : public Widget {
    public:
        int* Steps;
        RoutineRef Last;
        // The routine is born while its owner is dying. Step is a member coroutine that reaches
        // the counter through this, so a step after the owner's end would touch a destroyed
        // object.
        void MonoDestroy() override { Last = ContextObjectUtils::AddRoutine(this, 0, Step(), UpdateMode::Update); }
        Enumerator Step() {
            for (;; ++*Steps) co_yield NextStep;
        }
    };
    Parting& parting = App.World.Create("parting").Add<Parting>();
    parting.Steps = &Steps;
    App.World.RunFrame();
    parting.Owner().Destroy();
    App.World.RunFrame();
    const int steps = Steps;
    App.World.RunFrames(3);
    EXPECT_FALSE(filling.IsRunning());
    EXPECT_EQ(Steps, steps);
    // The next object at that address starts afresh.
    EXPECT_EQ(Core::MonoObjects()->FindContext(*address), nullptr);
}

TEST_F(RoutinesTest, AFailureEndsOnlyTheRoutineThatFails) {
    const auto failing = []() -> Enumerator {
        // The exception comes in the second step, out of a resumed coroutine, and not while the
        // routine is being added.
        co_yield NextStep;
        throw std::runtime_error("broken step");
    };
    RoutineRef routine = ContextObjectUtils::AddRoutine("", 0, failing, UpdateMode::Update);
    ContextObjectUtils::AddRoutine(
        "", 0, [] { throw std::runtime_error("broken action"); }, UpdateMode::Update);
    ContextObjectUtils::AddRoutine("", 0, Count(Steps, 3), UpdateMode::Update);
    App.World.RunFrames(5);
    EXPECT_FALSE(routine.IsRunning());
    // The third routine makes all its 3 + 1 steps beside the two that fail, and each failure is
    // logged once instead of in every frame.
    EXPECT_EQ(Steps, 4);
    EXPECT_EQ(App.Log.Count("broken step"), 1);
    EXPECT_EQ(App.Log.Count("broken action"), 1);
}

}  // namespace

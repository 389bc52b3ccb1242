/*
 * Checks when tasks run, end and fail. Work begins at once when its coroutine is called, and goes
 * on inside World.RunFrame, between Update and LateUpdate. The task object owns the work, so
 * dropping it ends the coroutine, while errors travel to whoever awaits the task. Results from
 * background threads take the same way back to the main thread.
 */
#include "engine/world/Tasks.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/world/Log.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

struct TasksTest : testing::Test {
    Engine::World World;

    // Waits for the given number of frames, then returns the value, or throws if it is negative.
    // The notice lives in the coroutine's frame, so its destructor sets the flag when the work
    // finishes and also when it is dropped halfway.
    Task<int> Later(int value, int turns, bool* gone = nullptr) {
        struct Notice {
            bool* Flag;
            ~Notice() {
                if (Flag) *Flag = true;
            }
        } notice{gone};
        for (int i = 0; i < turns; ++i) co_await World.Tasks().NextFrame();
        if (value < 0) throw std::runtime_error("negative");
        co_return value;
    }
};

TEST_F(TasksTest, WorkGoesOnBetweenUpdateAndLateUpdate) {
    std::vector<std::string> order;
    World.AddSystem(Phase::Update, [&] { order.push_back("update"); });
    World.AddSystem(Phase::LateUpdate, [&] { order.push_back("late"); });
    TaskSource<int> answer;
    // The lambda has a name because a coroutine reads its captures through the lambda object,
    // which must therefore live as long as the work does.
    const auto work = [&]() -> Task<int> {
        order.push_back("start");
        const int value = co_await answer.GetTask();
        order.push_back("answer");
        co_return value + co_await Later(1, 1);
    };
    const Task<int> task = work();
    answer.SetResult(41);
    World.RunFrames(2);
    // SetResult alone does not resume the work: "answer" comes after the first "update". Later
    // then waits one frame, so the sum 41 + 1 is ready in the second.
    EXPECT_EQ(order, (std::vector<std::string>{"start", "update", "answer", "late", "update", "late"}));
    ASSERT_TRUE(task.IsDone());
    EXPECT_EQ(task.Result(), 42);
}

TEST_F(TasksTest, WorkEndsWithItsLastTask) {
    bool gone = false;
    const auto outer = [&]() -> Task<int> { co_return co_await Later(1, 100, &gone); };
    Task<int> task = outer();
    World.RunFrame();
    EXPECT_FALSE(gone);
    // Dropping the outer task also destroys the inner one it awaits, which sets the flag. The
    // frame that follows must not resume either of them, although Later was still waiting for it.
    task = {};
    EXPECT_TRUE(gone);
    World.RunFrame();

    // The work itself may drop it, too.
    Task<> self;
    bool wentOn = false;
    const auto dropping = [&]() -> Task<> {
        co_await World.Tasks().NextFrame();
        // The coroutine drops its own task while it is running. It may go on to its next co_await
        // but is not resumed from there, so wentOn stays false.
        self = {};
        co_await World.Tasks().NextFrame();
        wentOn = true;
    };
    self = dropping();
    World.RunFrames(3);
    EXPECT_FALSE(wentOn);
}

TEST_F(TasksTest, ExceptionsComeOutWhereTheWorkIsAwaited) {
    std::vector<std::string> logged;
    const uint32_t id = Log::Subscribe([&](const LogMessage& m) { logged.push_back(m.Text); });
    const auto outer = [this]() -> Task<std::string> {
        try {
            co_await Later(-1, 1);
        } catch (const std::exception& error) {
            co_return error.what();
        }
        co_return "nothing";
    };
    const auto task = outer();
    World.RunFrame();
    EXPECT_EQ(task.Result(), "negative");
    // The error was caught where Later was awaited, so it counts as seen and is not logged.
    EXPECT_TRUE(logged.empty());
    { const auto unseen = Later(-1, 0); }
    Log::Unsubscribe(id);
    // The unseen task failed at once, and nobody awaited it or asked for its result before it was
    // dropped. Its error goes to the log instead of getting lost.
    EXPECT_EQ(logged, std::vector<std::string>{"negative"});
}

TEST_F(TasksTest, WaitsForAllForAnyAndForTime) {
    CancellationSource stop;
    const auto slow = World.Tasks().Delay(10), stopped = World.Tasks().Delay(10, stop.Token());
    const auto quick = Later(5, 2);
    const auto any = World.Tasks().WhenAny({slow, quick});
    const auto all = World.Tasks().WhenAll({slow, stopped, quick});
    World.RunFrames(4, 0.1f);
    ASSERT_TRUE(any.IsDone());
    // The result is the place in the list: quick is the second, so 1. It needs two frames, while
    // the delays need ten seconds.
    EXPECT_EQ(any.Result(), 1u);
    stop.Cancel();
    World.RunFrame(0.1f);
    EXPECT_TRUE(stopped.HasFailed());
    EXPECT_FALSE(slow.IsDone());
    // Twelve more seconds take slow past its ten.
    World.RunFrames(12, 1);
    EXPECT_TRUE(slow.IsDone());
    ASSERT_TRUE(all.IsDone());
    // WhenAll passes on the failure of one of its tasks, here the cancelled delay.
    EXPECT_THROW(all.Result(), TaskCancelled);
}

TEST_F(TasksTest, ThreadsHandTheirResultsToTheMainThread) {
    const auto work = [this]() -> Task<bool> {
        const auto worker = co_await World.Tasks().InBackground([] { return std::this_thread::get_id(); });
        try {
            co_await World.Tasks().InBackground([] { throw std::runtime_error("broken"); });
        } catch (const std::runtime_error&) {
            // After both awaits the code must be on the main thread again, so this thread's id has
            // to differ from the worker's. The error thrown on the worker is caught here like any
            // other.
            co_return worker != std::this_thread::get_id();
        }
        co_return false;
    };
    // The threads finish in their own time, so frames run until the task is done and not for a
    // fixed number.
    const Task<bool> task = work();
    while (!task.IsDone()) World.RunFrame();
    EXPECT_TRUE(task.Result());
}

}  // namespace
}  // namespace Engine

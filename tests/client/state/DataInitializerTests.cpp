#include <gtest/gtest.h>

#include "client/state/DataInitializer.h"
#include "engine/world/World.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

/// Loads for as many frames as it is told, and fails with a text if there is one.
class Container : public DataInitializer {
public:
    int Frames = 1;
    std::string Failure;
    int Loads = 0;
    int Told = 0;

private:
    Engine::Task<> InternalInitialize(Engine::CancellationToken token) override {
        ++Loads;
        for (int i = 0; i < Frames; ++i) {
            co_await Core::World()->Tasks().NextFrame();
            token.ThrowIfCancelled();
        }
        if (!Failure.empty()) throw std::runtime_error(Failure);
        InvokeActionOnMainThread([this] { ++Told; });
        EXPECT_EQ(Told, 0);
    }
};

TEST(DataInitializer, TheLastLoadCountsAndAFailureIsLoggedOnce) {
    TestApplication<> application;
    application.World.RunFrames(3);
    application.Log.Messages.clear();
    Container container;
    container.Frames = 3;
    const Engine::Task<bool> first = container.Initialize();
    const Engine::Task<bool> second = container.Initialize();
    EXPECT_FALSE(container.Initialized());
    application.World.RunFrames(5);
    EXPECT_TRUE(first.Result());
    EXPECT_TRUE(second.Result());
    EXPECT_TRUE(container.Initialized());
    EXPECT_EQ(container.Told, 1);
    EXPECT_TRUE(application.Log.Messages.empty());

    container.Failure = "Failed to get teams ";
    const Engine::Task<bool> failed = container.Initialize();
    application.World.RunFrames(5);
    EXPECT_FALSE(failed.Result());
    EXPECT_FALSE(container.Initialized());
    EXPECT_TRUE(container.IntitError());
    EXPECT_EQ(application.Log.Count("Failed to get teams "), 1u);

    container.Dispose();
    EXPECT_TRUE(container.Initialize().Result());
    EXPECT_FALSE(container.Initialized());
    EXPECT_EQ(container.Loads, 3);
}

/// Whoever waits for a container that goes away is told, not forgotten.
TEST(DataInitializer, MayBeDestroyedWhileItLoads) {
    TestApplication<> application;
    auto container = std::make_unique<Container>();
    container->Frames = 10;
    const Engine::Task<bool> load = container->Initialize();
    application.World.RunFrames(2);
    container.reset();
    application.World.RunFrames(2);
    ASSERT_TRUE(load.IsDone());
    EXPECT_THROW(load.Result(), Engine::TaskCancelled);
}

}  // namespace
}  // namespace Ostrels

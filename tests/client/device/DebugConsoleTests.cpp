/*
 * Runs the whole preview application and uses its debug console as a tester would: open it by key,
 * look through its entries, make an item and close it again. The options act on the same user
 * state that the game reads, so the coin count proves the effect.
 */
#include <gtest/gtest.h>

#include "apps/templates/PreviewApplication.h"
#include "client/GameCore.h"
#include "client/device/DebugConsoleModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "framework/core/modules/Core.h"
#include "tests/Waiting.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

TEST(DebugConsoleTest, TestersOpenItReadItAndGetItems) {
    LogRecorder log;
    PreviewApplication preview({.Content = {CONTENT_DIR}});
    ASSERT_TRUE(preview.TryStart()) << preview.Problem();
    const auto press = [&] {
        for (const bool down : {true, false}) {
            preview.World().Input.FeedKey(Engine::Key::Tab, down, false, true);
            preview.World().RunFrames(2);
        }
    };
    press();
    const auto isOpen = [&] { return preview.World().Find("console") != nullptr; };
    ASSERT_TRUE(isOpen());
    auto& module = *Core::GetModule<DebugConsoleModule>();
    const size_t count = module.Console().Options().size(), infos = module.Console().Infos().size();
    EXPECT_GE(infos, 28u);
    // Both updates rebuild their lists, so a repeat must not add entries twice.
    module.UpdateOptions();
    module.UpdateSettings();
    EXPECT_EQ(module.Console().Options().size(), count);
    EXPECT_EQ(module.Console().Infos().size(), infos);

    // The name must exist, since the result of find is dereferenced unchecked. Effect is a
    // variant, and std::get throws if the caller names another type than the one held.
    const auto option = [&](const char* name) -> const auto& {
        return std::ranges::find(module.Console().Options(), name, &DebugConsole::Option::Name)->Effect;
    };
    const auto coins = [] { return GameCore::User()->Items().GetTotalItemQuantity("coins"); };
    const int64_t before = coins();
    const auto& generate = std::get<std::function<void()>>(option("Generate Item"));
    // The key is still empty, so this call has to log a refusal.
    generate();
    EXPECT_EQ(log.Count("Item Key cannot be empty"), 1u);
    std::get<DebugConsole::Value<std::string>>(option("Item Key")).Set("coins");
    std::get<DebugConsole::Value<int32_t>>(option("Item Qty")).Set(7);
    generate();
    // Waits for any change, so that a wrong amount shows up in the exact comparison below.
    WaitUntil([&] { return coins() != before; }, [&] { preview.Settle(); });
    EXPECT_EQ(coins(), before + 7);
    press();
    EXPECT_FALSE(isOpen());
}

}  // namespace
}  // namespace Ostrels

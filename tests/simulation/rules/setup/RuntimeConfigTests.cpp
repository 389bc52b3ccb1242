/*
 * Sends a RuntimeConfig and a RuntimePlayer through their byte arrays and back, and checks that
 * cut-off bytes are refused.
 */
#include <gtest/gtest.h>

#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/rules/setup/RuntimeConfig.h"

namespace Ostrels {
namespace {

TEST(RuntimeConfig, TravelsAsBytes) {
    BattleSetup setup;
    setup.MatchType = "ranked";
    setup.Teams.resize(2);
    // Only the second team gets a user, so an empty team makes the trip as well.
    setup.Teams[1].Users.resize(1);
    setup.Teams[1].Users[0].Nickname = "Ann";
    RuntimeConfig config;
    EXPECT_EQ(config.TimelineSpeed.RawValue, 65536);
    EXPECT_TRUE(RuntimeConfig::ToByteArray(config).empty());  // there is no battle to tell of

    // The four values differ from each other, so swapped fields would show; the negative seed also
    // tests the sign.
    config.Seed = -5;
    config.Map = 6;
    config.SimulationConfig = 7;
    config.TimelineSpeed = 2;
    config.BattleSetup = std::make_shared<BattleSetup>(setup);
    const std::vector<uint8_t> bytes = RuntimeConfig::ToByteArray(config);
    const std::optional<RuntimeConfig> read = RuntimeConfig::FromByteArray(bytes);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Seed, -5);
    EXPECT_EQ(read->Map, 6);
    EXPECT_EQ(read->SimulationConfig, 7);
    EXPECT_EQ(read->TimelineSpeed, SimKit::FP(2));
    // Compares the setups behind the pointers, not the pointers.
    EXPECT_EQ(*read->BattleSetup, setup);

    // No proper prefix may yield a config, not even one that lacks just the last byte.
    for (size_t length = 0; length < bytes.size(); ++length)
        EXPECT_FALSE(RuntimeConfig::FromByteArray(std::span(bytes).first(length))) << length;
}

TEST(RuntimePlayer, TravelsAsBytes) {
    const std::vector<uint8_t> bytes = RuntimePlayer::ToByteArray({"user-1"});
    EXPECT_EQ(RuntimePlayer::FromByteArray(bytes)->Id, "user-1");
    EXPECT_FALSE(RuntimePlayer::FromByteArray(std::span(bytes).first(5)));
}

}  // namespace
}  // namespace Ostrels

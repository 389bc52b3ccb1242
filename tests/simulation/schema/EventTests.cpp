#include <gtest/gtest.h>

#include "simulation/battle/BattleSetup.h"
#include "simulation/schema/Events.h"
#include "simulation/schema/RuntimeConfig.h"

namespace Ostrels {
namespace {

TEST(Events, CarryTheirFieldsAndForgetThemForAnotherUse) {
    EventOnModifyMonsterHealth event;
    const int32_t empty = event.GetHashCode();
    event.Set(EntityRef{1, 2}, 70000, BattleStepSourceData::Of<BattleStepSourceData::MONSTERREF>({3, 4}));
    EXPECT_EQ(event.Amount, 70000 - 65536);  // the low 16 bits
    EXPECT_EQ(event.SourceData.GetHashCode(),
              BattleStepSourceData::Of<BattleStepSourceData::MONSTERREF>({3, 4}).GetHashCode());
    EXPECT_NE(event.GetHashCode(), empty);
    event.Reset();
    EXPECT_EQ(event.GetHashCode(), empty);
}

TEST(Events, HashTheirFieldsInOrderFromTheirOwnSeed) {
    EXPECT_EQ(EventOnFinishUseSkill().GetHashCode(), 157);
    EventOnShowText event;
    event.Set(EntityRef{1, 2}, "ab");
    EXPECT_EQ(event.GetHashCode(), (EventHashSeed(30) * 31 + 59209 + 2) * 31 + 'a' * 31 + 'b');
    EXPECT_EQ(EventHashSeed(0), 37u);
    EXPECT_EQ(EventHashSeed(37), 227u);
}

TEST(Events, AreKnownByTheirIds) {
    EXPECT_EQ(EventTypeCount, 38);
    const EventOnGameEnd end;
    EXPECT_EQ(end.Id, 22);
    EXPECT_EQ(end.Flags, 7u);
    EXPECT_STREQ(end.Name(), "OnGameEnd");
    EXPECT_EQ(EventOnDealDamage().Flags, 6u);
    EXPECT_STREQ(EventOnDealDamage().Name(), "OnDealDamage");
    EXPECT_STREQ(EventOnDestroyTimeline().Name(), "OnDestroyTimeline");
    EXPECT_THROW(GetEventType(38), std::out_of_range);
    EXPECT_THROW(GetEventType(-1), std::out_of_range);
}

TEST(RuntimeConfig, TravelsAsBytes) {
    BattleSetup setup;
    setup.MatchType = "ranked";
    setup.Teams.resize(2);
    setup.Teams[1].Users.resize(1);
    setup.Teams[1].Users[0].Nickname = "Ann";
    RuntimeConfig config;
    EXPECT_EQ(config.TimelineSpeed.RawValue, 65536);
    EXPECT_TRUE(RuntimeConfig::ToByteArray(config).empty());  // there is no battle to tell of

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
    EXPECT_EQ(read->TimelineSpeed, FP(2));
    EXPECT_EQ(*read->BattleSetup, setup);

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

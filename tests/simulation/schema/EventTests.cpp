#include <gtest/gtest.h>

#include "simulation/schema/Events.h"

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

}  // namespace
}  // namespace Ostrels

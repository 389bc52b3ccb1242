#include "client/GameCore.h"
#include "client/menu/gacha/GachaHelper.h"
#include "client/menu/gacha/GachaModule.h"
#include "client/state/user/User.h"
#include "client/state/user/UserItems.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

TEST(GachaHelperTest, KnowsWhatCanBeClaimedAndWhatComesNext) {
    Gacha gacha;
    EXPECT_FALSE(GachaHelper::HasClaimableMilestones(&gacha));
    EXPECT_EQ(GachaHelper::GetNextMilestoneToProgress(&gacha), nullptr);
    GachaMilestone& track = gacha.Milestones.emplace_back();
    for (const int32_t draws : {30, 10, 50}) track.Milestones.emplace_back().Quantity = draws;
    track.UpdateCount(35);
    track.UpdateLastClaimedCount(10);
    EXPECT_TRUE(GachaHelper::HasClaimableMilestones(&gacha));
    EXPECT_EQ(GachaHelper::GetNextMilestoneToProgress(&gacha)->Quantity, 30);
    track.UpdateLastClaimedCount(30);
    EXPECT_FALSE(GachaHelper::HasClaimableMilestones(&gacha));
}

class DrawTest : public GameStartTest {};

TEST_F(DrawTest, PaysOnceHoweverOftenTheButtonIsTapped) {
    ASSERT_TRUE(StartsInMenu());
    Common::JsonNode node;
    World->Assets().ReadSymbol("node:gacha", node);
    UINavigation::Instance()->GoNextNode("default", static_cast<int32_t>(node.Long()));
    Engine::Inspector player(*World);
    ASSERT_TRUE(RunUntil([&] { return player.Tap("gacha/safe/inside/RowLayout/one/button"); })) << player.Problem();
    for (int i = 0; i < 3; ++i) player.Tap("gacha/safe/inside/RowLayout/one/button");
    ASSERT_TRUE(RunUntil([&] { return World->Find("rewards/close") != nullptr; }));
    // The nest costs a ticket, and a new player has one.
    EXPECT_EQ(GameCore::User()->Items().GetTotalItemQuantity("nest_ticket"), 0);
    EXPECT_EQ(GameCore::Gachas()->FindMilestone("nest_track")->Count, 1);
}

}  // namespace
}  // namespace Ostrels

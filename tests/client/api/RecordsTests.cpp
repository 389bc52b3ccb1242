/*
 * Feeds small JSON texts to the client's record types and to the game data, and checks what they
 * make of complete, partial and malformed input. The record tests parse a text, through the shared
 * Read helper or by hand, and then call the record's own calculations: limits, mission progress,
 * battle pass steps and milestones. The package test loads a whole game data text instead, turns
 * the parsed groups into short strings for comparison, and looks for complaints in the log. For
 * that it swaps the log sink and puts the former one back at its end.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "client/api/services/GachaService.h"
#include "client/api/services/LeaderboardService.h"
#include "client/api/services/MatchServices.h"
#include "client/api/services/ShopService.h"
#include "client/state/gamedata/ItemPackages.h"
#include "client/state/user/Mission.h"
#include "client/state/user/UserBattlePass.h"
#include "client/state/user/UserConfig.h"
#include "client/state/user/UserInfo.h"
#include "simulation/data/GameData.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

// Parses the text and lets a default-constructed T fill itself from the result. A parse error is
// reported with the parser's message but does not stop the test, so the record is then filled from
// whatever the node holds and later checks may fail as well.
template <class T>
T Read(std::string_view text) {
    JsonNode json;
    Common::JsonError error;
    EXPECT_TRUE(JsonNode::TryParse(text, json, &error)) << error.ToString();
    T record;
    record.Deserialize(json);
    return record;
}

TEST(Records, TakeTheirDefaultsFromWhatAnAnswerLacks) {
    // The text "soon" is no date, so CreatedAt has to equal a default DateTime while the other
    // fields are still read.
    const auto info = Read<UserInfo>(R"({"id": "u1", "created_at": "soon", "division": 2})");
    EXPECT_EQ(info.Name, "Invalid User");
    EXPECT_EQ(info.Level, 1);
    EXPECT_EQ(info.Division, 2);
    EXPECT_EQ(info.CreatedAt, DateTime());
    // A record that was never deserialized has level 0, so the 1 above comes from Deserialize and
    // not from the member's initial value.
    EXPECT_EQ(UserInfo().Level, 0);

    // Without a name in the answer, the row makes one up from its score.
    const auto row = Read<LeaderboardDataItem>(R"({"score": 1200})");
    EXPECT_EQ(row.Username, "Tamer_1200");
    EXPECT_EQ(row.AvatarId, "avatar_b_001");

    // The two values are read independently: the missing current one becomes 0 and does not take
    // over the 7 of the new one.
    const auto rewards = Read<MatchService::MatchRewards>(R"({"rewards": [], "mmr": {"new_mmr": 7}})");
    EXPECT_EQ(rewards.Mmr.Current, 0);
    EXPECT_EQ(rewards.Mmr.New, 7);

    // One thing in place of a list is a list of one.
    const auto shop = Read<StoreShop>(R"({"shop_packages": {"id": "a", "daily_count": 7}})");
    ASSERT_EQ(shop.ShopPackages.size(), 1u);
    // A daily count of 7 with no daily limit beside it reaches no limit, whereas a count equal to
    // its limit, 1 of 1, does.
    EXPECT_FALSE(shop.ShopPackages[0]->IsLimitReached());
    EXPECT_TRUE(Read<ShopPackage>(R"({"account_limit": 1, "account_count": 1})").IsLimitReached());

    // Three entries go in and one is kept; the entry whose value is null is among those dropped.
    const auto config = Read<UserConfig>(R"({"metadata": {"": {}, "intro": {"completed": true}, "x": null}})");
    EXPECT_EQ(config.Metadata.size(), 1u);
    EXPECT_TRUE(config.GetConfigJson("intro")->GetBool("completed"));
}

TEST(Records, MissionsCountOnlyWhileTheirConditionsHold) {
    struct Case {
        const char* Conditions;
        const char* Current;
        const char* Target;
        std::pair<int32_t, int32_t> Progress;
    };
    // The count in the conditions does not have to be met: with count=3 asked and 2 reached, the
    // progress is still 2 of 3 as long as the rest holds. Otherwise it is 0 of the target. A text
    // value matches only when the condition quotes it, and an object matches nothing, not even {}.
    // Parts that are no single key=value pair are ignored. A total goes before a count, and
    // progress is capped at the target, so 7 of 5 becomes 5 of 5.
    const Case cases[] = {
        {"and:(count=3; won=true)", R"({"count": 2, "won": true})", R"({"count": 3})", {2, 3}},
        {"and:(count=3;won=true)", R"({"count": 2, "won": false})", R"({"count": 3})", {0, 3}},
        {"or:(won=true;element=fire)", R"({"count": 2, "won": false})", R"({"count": 3})", {0, 3}},
        {"or:(won=true;lost=true)", R"({"count": 2, "lost": true})", R"({"count": 3})", {2, 3}},
        {"element=\"fire\"", R"({"count": 2, "element": "fire"})", R"({"count": 3})", {2, 3}},
        {"element=fire", R"({"count": 2, "element": "fire"})", R"({"count": 3})", {0, 3}},
        {"", R"({"total": 7})", R"({"total": 5, "count": 1})", {5, 5}},
        {"a=b=c;nonsense", R"({"count": 1})", R"({"count": 3})", {1, 3}},
        {"done={}", R"({"count": 1, "done": {}})", R"({"count": 3})", {0, 3}},
    };
    for (const Case& test : cases) {
        // Adds the conditions to the failure messages of this round, as all cases fail on the same
        // lines.
        SCOPED_TRACE(test.Conditions);
        Mission mission;
        mission.Conditions = test.Conditions;
        ASSERT_TRUE(JsonNode::TryParse(test.Current, mission.Current));
        ASSERT_TRUE(JsonNode::TryParse(test.Target, mission.Target));
        EXPECT_EQ(mission.CalculateProgress(), test.Progress);
    }
}

TEST(Records, ABattlePassClimbsItsStepsAndThenTheRepeatableOnes) {
    UserBattlePass pass;
    JsonNode json;
    // The exp values are cumulative ends of steps, not lengths: the three steps end at 100, 250
    // and 450. After the last one, every repeatable round takes another 50.
    ASSERT_TRUE(JsonNode::TryParse(R"({"id": "p", "level": 2, "current_exp": 450, "exp": [100, 250, 450],
        "packages": [{"id": "a"}, {"id": "b"}, {"id": "c", "premium": true}],
        "repeatables": [{"id": "r", "reward_number": 4}], "repeatables_exp": 50})",
                                   json));
    pass.Deserialize(json);
    const auto range = [&] {
        const Range found = pass.GetExpRange();
        return std::pair(found.Min, found.Max);
    };
    EXPECT_EQ(range(), std::pair(250, 450));
    // 560 lies past the 450 of the last step, so the range is a repeatable round: 450 + 2 * 50 =
    // 550 up to 600.
    pass.CurrentExp = 560;
    EXPECT_EQ(range(), std::pair(550, 600));
    pass.CurrentExp = 137;
    // The second step runs from 100 to 250, so 137 is 37 of 150, or 24.67 percent, rounded to 25.
    // A step already passed stays at 100 and one not yet begun at 0.
    EXPECT_EQ(pass.Steps[1].GetProgress(), 25);
    EXPECT_EQ(pass.Steps[0].GetProgress(), 100);
    EXPECT_EQ(pass.Steps[2].GetProgress(), 0);
    EXPECT_EQ(pass.TryGetStepByRewardNumber(4), &pass.Repeatables[0]);
    EXPECT_EQ(pass.TryGetStepByRewardNumber(5), nullptr);

    pass.CurrentExp = 450;
    pass.SetIsPremium(true);
    // Turning premium opens the premium step c; the free step b still reads Locked, although 450
    // lies past its end at 250.
    EXPECT_EQ(pass.Steps[2].State, UserBattlePassStep::StepState::Unlocked);
    EXPECT_EQ(pass.Steps[1].State, UserBattlePassStep::StepState::Locked);

    pass.Level = 0;
    pass.CurrentExp = 80;
    // The result tells whether the addition reached the end of a step. 80 + 10 stays below 100,
    // and 90 + 20 passes it. The final 110 also shows that the negative amount was not applied.
    EXPECT_FALSE(pass.AddExp(-5));
    EXPECT_FALSE(pass.AddExp(10));
    EXPECT_TRUE(pass.AddExp(20));  // only the backend knows what the step opens
    EXPECT_EQ(pass.CurrentExp, 110);
    pass.Level = 2;
    pass.CurrentExp = 440;
    EXPECT_TRUE(pass.AddExp(15)) << "the last step is complete, although its followers are not";
}

TEST(Records, DrawsOpenTheStepsOfAMilestone) {
    auto track = Read<GachaMilestone>(
        R"({"count": 12, "milestones": [{"id": "a", "qty": 10, "claimed": true}, {"id": "b", "qty": 25}, {"id": "c", "qty": 50}]})");
    EXPECT_EQ(track.Milestones[0].GetProgress(), 100);
    // Progress counts from the milestone before: 12 is 2 of the 15 draws between 10 and 25, or 13
    // percent.
    EXPECT_EQ(track.Milestones[1].GetProgress(), 13);
    EXPECT_EQ(track.Milestones[2].GetProgress(), 0);
    // The first milestone is reached but claimed, and the second still lacks 13 draws.
    EXPECT_EQ(track.GetNextClaimableMilestone(), nullptr);
    // The argument is added to the count and does not replace it: 12 + 13 = 25, exactly what the
    // second milestone asks for.
    track.UpdateCount(13);
    EXPECT_EQ(track.GetNextClaimableMilestone(), &track.Milestones[1]);
    // Marks what is reached up to 25 as claimed; the milestone at 50 is still out of reach, so
    // nothing is left to claim.
    track.UpdateLastClaimedCount(25);
    EXPECT_EQ(track.GetNextClaimableMilestone(), nullptr);
    track.ResetMilestone();
    EXPECT_FALSE(track.Milestones[0].Claimed);

    // Halves go to the even number.
    EXPECT_EQ(PercentageOfRange({0, 8}, 1), 12);
    // 3 of 8 is 37.5 and goes up to 38, while 1 of 8 is 12.5 and goes down to 12. Rounding every
    // half up would give 13 there.
    EXPECT_EQ(PercentageOfRange({0, 8}, 3), 38);
}

TEST(Packages, TellWhatIsInThemAndWithWhichOdds) {
    LogRecorder log;
    std::string logged;
    // The sink lambda captures nothing, so it reaches the local string through this static
    // pointer.
    static std::string* sink;
    sink = &logged;
    const auto previous = SimKit::Log::SetSink([](SimKit::LogLevel level, std::string_view text) {
        if (level == SimKit::LogLevel::Error) *sink += std::string(text) + "\n";
    });
    DataTypeClasses classes;
    classes.Initialize({&AddClientDataClasses});
    GameData gameData;
    // Of the group "cards" only "card" can be drawn, because "old" is disabled and "gone" is no
    // item. A qty may be a number, a text with a number or a text with a range; "many" is none of
    // these.
    ASSERT_TRUE(gameData.Initialize(std::string_view(R"({
        "Items": [{"id": "coin", "category": "Currencies", "consumable": true, "unique": false},
                  {"id": "card", "category": "Skills", "consumable": false, "unique": false},
                  {"id": "old", "category": "Skills", "consumable": false, "unique": false, "enabled": false},
                  {"id": "gem", "category": "Currencies", "consumable": true, "unique": false, "tier": 3}],
        "ItemGroups": [{"id": "cards", "item": ["card", "old", "gone"]}],
        "MonstersSkins": [{"id": "a", "skins": ["red", "blue"]}, {"id": "b", "skins": ["red"]}],
        "ItemPackages": [
            {"id": "purse", "items": [{"id": "coin", "weight": 100, "qty": 50}]},
            {"id": "odds", "items": [{"id": "coin", "group": "g", "weight": 30, "qty": "[1, 3]"},
                                     {"id": "gem", "group": "g", "weight": 10, "qty": "2"}]},
            {"id": "queries", "items": [{"id": "ItemGroups_cards", "weight": 40, "qty": 1},
                                        {"id": "Items_category_Currencies", "weight": 60, "qty": 1},
                                        {"id": "Items_tier_3", "weight": 5, "qty": 1}]},
            {"id": "broken", "items": [{"id": "coin", "weight": 1, "qty": "many"}]},
            {"id": "odd", "items": [{"id": "coin", "qty": 1}, {"id": "coin", "weight": 1}, {"id": "ItemGroups_x", "weight": 1, "qty": 1},
                                    {"id": "Items_x", "weight": 1, "qty": 1}, {"id": "", "weight": 1, "qty": 1}]}]})")));

    // Writes each group as its id, its quantities and its items with rounded probabilities. The
    // package is used without a null check, so the id must be one that was loaded.
    const auto tell = [&](const char* id) {
        std::string text;
        for (const ItemPackageData::Group& group : gameData.FindItem<ItemPackagesData>(id)->Groups) {
            text += group.Id + " " + std::to_string(group.MinQty) + "-" + std::to_string(group.MaxQty) + ":";
            for (const ItemPackageData::Content& content : group.Contents) {
                text += " " + content.ItemId + " " + std::to_string(std::lround(content.Probability()));
            }
            text += "; ";
        }
        return text;
    };
    EXPECT_EQ(tell("purse"), "0 50-50: coin 100; ");
    // Weights within a named group are shares of their sum: 30 of 40 is 75 percent and 10 of 40 is
    // 25.
    EXPECT_EQ(tell("odds"), "g 2-0: coin 75 gem 25; ");
    // An entry without a group gets its index as group id and keeps its weight as the probability.
    // A query shares that weight evenly among the items found: 60 over coin and gem makes 30 each.
    EXPECT_EQ(tell("queries"), "0 1-1: card 40; 1 1-1: coin 30 gem 30; 2 1-1: gem 5; ");
    // A quantity that cannot be read discards the whole package, unlike the faults in "odd", which
    // leave empty groups behind.
    EXPECT_EQ(gameData.FindItem<ItemPackagesData>("broken"), nullptr);
    EXPECT_EQ(tell("odd"), "0 0-0:; 1 0-0:; 2 1-1:; 3 1-1:; 4 0-0:; ");
    for (const char* complaint : {"Group with id 0 has no weight", "Group with id 1 has no qty",
                                  "Group with id x not found", "Invalid fragment item id Items_x"}) {
        EXPECT_NE(logged.find(complaint), std::string::npos) << complaint;
    }

    const auto* skins = gameData.GetDataFragment<MonstersSkinsData>();
    const MonsterSkinData* owner = nullptr;
    EXPECT_TRUE(skins->GetMonsterBySkinId("red", owner));
    EXPECT_EQ(owner->Id(), "a");
    EXPECT_FALSE(skins->GetMonsterBySkinId("green", owner));
    // Ids are not made unique: two skins of "a" and one of "b" make 3, although "red" occurs
    // twice.
    EXPECT_EQ(skins->AllSkinsIds().size(), 3u);
    // The sink writes into a string of this scope, so it has to be replaced before the string is
    // gone.
    SimKit::Log::SetSink(previous);
}

}  // namespace
}  // namespace Ostrels

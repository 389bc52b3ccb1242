/*
 * Follows a match description from JSON through BattleSetup to bytes and on into a running battle.
 * ReadContent and ReadMatch supply most of the setups; the tests then check the byte round trip,
 * the reading of sparse or odd JSON, the refusals of FindProblem, the random filling of teams and
 * the nicknames found in a frame. LocalBattleTests serves the tests that need GameData, which
 * FindProblem and the populate methods take as an argument.
 */
#include "simulation/rules/setup/BattleSetup.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "simulation/data/ContentData.h"
#include "simulation/data/GameData.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "simulation/rules/setup/BattleContent.h"
#include "tests/simulation/LogCapture.h"

namespace Ostrels {
namespace {

// Copies the whole file through its stream buffer; the temporary stream lives until the statement
// ends. A file that can't be opened gives an empty string, not an error.
std::string ReadContent(const std::string& name) {
    std::ostringstream text;
    text << std::ifstream(CONTENT_DIR "/" + name).rdbuf();
    return text.str();
}

// A parse failure is recorded, but the reading goes on, because a fatal assertion can't be used in
// a function that returns a value.
BattleSetup ReadMatch(std::string_view text) {
    Common::JsonNode data;
    EXPECT_TRUE(Common::JsonNode::TryParse(text, data));
    BattleSetup setup;
    setup.Deserialize(data);
    return setup;
}

TEST(BattleSetupTests, ComesBackEqualFromItsBytes) {
    BattleSetup setup = ReadMatch(ReadContent("battle/match.json"));
    ASSERT_EQ(setup.Teams.size(), 2u);
    EXPECT_EQ(setup.Teams[1].Users[0].Monsters[3].Skills.back(), "last_gift");
    setup.Stages = {"quiet_snow", "upside_hill"};

    SimKit::BitStream writer;
    // Serialize works both ways: a default-constructed stream takes the fields in, one built from
    // bytes gives them back.
    setup.Serialize(writer);
    const std::vector<uint8_t> bytes = writer.TakeWritten();
    SimKit::BitStream reader(bytes);
    BattleSetup copy;
    copy.Serialize(reader);
    EXPECT_FALSE(reader.Failed());
    EXPECT_EQ(copy, setup);

    // Each proper prefix, from no bytes to one byte short, must mark the stream as failed, so even
    // the last byte counts.
    for (size_t size = 0; size < bytes.size(); ++size) {
        SimKit::BitStream truncated(std::span<const uint8_t>(bytes).first(size));
        BattleSetup partial;
        partial.Serialize(truncated);
        ASSERT_TRUE(truncated.Failed()) << size;
    }
}

TEST(BattleSetupTests, ReadsWhatIsThere) {
    EXPECT_TRUE(ReadMatch("{}").Teams.empty());
    EXPECT_TRUE(ReadMatch(R"({"battle":{}})").Teams.empty());
    const BattleSetup setup = ReadMatch(
        R"({"match_status":"started","start_time":"2031-05-04T12:30:00Z","battle":{"teams":[{"users":[{"id":"a"},{"id":"b"}]},
            {"users":[{"id":"c","monster_order":[2,0,7,-1],"monsters":[{"id":"x"},{"id":"y"},{"id":"z"}]}]}]}})");
    EXPECT_TRUE(setup.CanCreateOrJoinToBattle());
    // Ten seconds before the start 40 are left, so the time runs out 30 seconds after StartTime.
    EXPECT_EQ(setup.GetTimeLeft({setup.StartTime.Ticks - 10 * Common::DateTime::TicksPerSecond}),
              40 * Common::DateTime::TicksPerSecond);
    int index = -1;
    // The index counts users across teams: a is 0, b is 1 and c, the first of the second team, is
    // 2.
    const BattleSetup::SimUser* user = setup.FindUser("c", &index);
    ASSERT_NE(user, nullptr);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(setup.FindUserByIndex(2), user);
    EXPECT_EQ(setup.FindUserByIndex(3), nullptr);
    EXPECT_EQ(setup.FindUserTeam("c"), &setup.Teams[1]);
    // Of the order 2, 0, 7, -1 the first two pick z and x; 7 and -1 name no creature and are
    // dropped, and y, which the order leaves out, is not added.
    const auto ordered = user->OrderedMonsters();
    ASSERT_EQ(ordered.size(), 2u);
    EXPECT_EQ(ordered[0].Id + ordered[1].Id, "zx");
}

TEST(BattleSetupTests, ReadsWholeNumbersHoweverTheyAreWritten) {
    const BattleSetup setup = ReadMatch(
        R"({"battle":{"teams":[{"monster_slots":2.0,"users":[{"monsters":[{"hp":120.0,"sp":1.1e1,"attack":95.9}]}]}]}})");
    EXPECT_EQ(setup.Teams[0].BattleSlotsCount, 2);
    const BattleSetup::SimMonster& monster = setup.Teams[0].Users[0].Monsters[0];
    EXPECT_EQ(monster.HP, 120);
    EXPECT_EQ(monster.SP, 11);
    // Fractions are cut, not rounded: 95.9 becomes 95.
    EXPECT_EQ(monster.Attack, 95);
}

class LocalBattleTests : public testing::Test {
protected:
    // The type classes are initialised before GameData parses. gtest builds a new fixture for each
    // test, so changes to Data don't carry over.
    void SetUp() override {
        _classes.Initialize();
        Data.Initialize(ReadContent("gamedata.json"));
    }
    GameData Data;

private:
    DataTypeClasses _classes;
};

TEST_F(LocalBattleTests, RefusesMatchesThatCouldNotBePlayed) {
    BattleSetup sound = ReadMatch(ReadContent("battle/match.json"));
    // The match must be playable as it stands, or the cases below would not show that their one
    // change caused the problem.
    ASSERT_EQ(sound.FindProblem(Data), "");
    const std::pair<const char*, std::function<void(BattleSetup&)>> cases[] = {
        {"there are fewer than two teams", [](BattleSetup& s) { s.Teams.pop_back(); }},
        {"a team has no battle slots", [](BattleSetup& s) { s.Teams[0].BattleSlotsCount = 0; }},
        {"a team has no living creature",
         [](BattleSetup& s) {
             for (auto& monster : s.Teams[1].Users[0].Monsters) monster.HP = 0;
         }},
    };
    for (const auto& [problem, spoil] : cases) {
        BattleSetup setup = sound;
        spoil(setup);
        EXPECT_EQ(setup.FindProblem(Data), problem);
    }
}

TEST_F(LocalBattleTests, DrawsTheSameRandomBattleFromTheSameSeed) {
    // A new generator for each call makes the seed the sole difference between two draws.
    const auto draw = [&](uint64_t seed) {
        SimKit::RandomGenerator random{seed};
        BattleSetup setup;
        setup.MatchType = "default";
        setup.PopulateWithRandomPlayers(Data, {{"me", "Me", false}, {"bot", "Bot", true}}, &random);
        return setup;
    };
    const LogCapture log;
    const auto* learnSets = Data.GetDataFragment<MonstersLearnSetData>();
    for (uint64_t seed = 0; seed < 50; ++seed) {
        const BattleSetup setup = draw(seed);
        EXPECT_EQ(setup, draw(seed));
        // Neighbouring seeds must differ, or a draw that ignored its generator would pass.
        EXPECT_NE(setup, draw(seed + 1));
        EXPECT_EQ(setup.FindProblem(Data), "");
        EXPECT_EQ(setup.Stages.size(), 3u);
        ASSERT_EQ(setup.Teams.size(), 2u);
        for (const BattleSetup::SimTeam& team : setup.Teams) {
            EXPECT_EQ(team.BattleSlotsCount, 2);
            ASSERT_EQ(team.Users[0].Monsters.size(), 6u);
            for (const BattleSetup::SimMonster& monster : team.Users[0].Monsters) {
                EXPECT_GE(monster.Skills.size(), 3u);
                for (const std::string& skill : monster.Skills)
                    EXPECT_TRUE(learnSets->MonsterCanLearnSkill(monster.Id, skill, Data)) << monster.Id << " " << skill;
            }
        }
    }
}

TEST_F(LocalBattleTests, TurnsBotUsersIntoPracticeOpponents) {
    LogCapture log;
    SimKit::RandomGenerator random{3};
    BattleSetup setup;
    setup.MatchType = "practice";
    // The comma expression resizes the teams before the loop binds to them, so both teams get one
    // user.
    for (BattleSetup::SimTeam& team : (setup.Teams.resize(2), setup.Teams)) team.Users.resize(1);
    setup.Teams[1].Users[0].IsBot = true;
    int told = 0;
    setup.PopulateBotsPlayers(
        Data, [&](BattleSetup::SimUser&) { ++told; }, &random);
    EXPECT_EQ(told, 1);
    // The user who is not marked as a bot keeps an empty list.
    EXPECT_TRUE(setup.Teams[0].Users[0].Monsters.empty());
    EXPECT_EQ(setup.Teams[1].Users[0].Monsters.size(), 4u);
    EXPECT_FALSE(setup.Teams[1].Users[0].Tamer.Id.empty());
    EXPECT_EQ(log.Take(), std::vector<std::string>{});
}

TEST(BattleSetupTests, KnowsWhatPlayersCallTheirCreatures) {
    LogCapture log;
    BattleContent content;
    std::string name;
    // On failure name holds the error text; further down the same string takes the nicknames.
    ASSERT_TRUE(content.TryLoad(CONTENT_DIR "/gamedata.json", name)) << name;
    auto setup = std::make_shared<BattleSetup>(ReadMatch(ReadContent("battle/match.json")));
    setup->Teams[0].Users[0].Monsters[1].Nickname = "Kiki";
    RuntimeConfig config;
    config.BattleSetup = setup;
    const auto context = content.CreateContext(config, 1);
    SimFrame f(*context);
    f.SetPlayerData(0, RuntimePlayer::ToByteArray({setup->Teams[0].Users[0].Id}));
    f.BeginTick(1);
    f.RunSystems();

    std::vector<std::string> names;
    // The quotes tell a creature with an empty nickname from one for which TryGetMonsterName
    // returns false.
    for (auto [entity, monster] : f.Each<BattleMonster>())
        names.push_back(setup->TryGetMonsterName(f, entity, name) ? "\"" + name + "\"" : "none");
    EXPECT_EQ(names, (std::vector<std::string>{"\"\"", "\"Kiki\"", "\"\"", "\"\"", "none", "none", "none", "none"}));
}

TEST_F(LocalBattleTests, RefusesWhatABattleCannotHold) {
    const auto problem = [&](auto&& change) {
        // The match is read anew for each change, so the changes don't add up.
        BattleSetup setup = ReadMatch(ReadContent("battle/match.json"));
        change(setup);
        return setup.FindProblem(Data);
    };
    EXPECT_EQ(problem([](BattleSetup&) {}), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.MatchType = "chess"; }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].BattleSlotsCount = 15; }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].Users[0].Monsters.resize(17); }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].Users[0].Monsters[0].HP = -5; }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].Users[0].Monsters[0].Speed = 70'000; }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].Users.resize(7); }), "");
    EXPECT_NE(problem([](BattleSetup& setup) { setup.Teams[0].Users[0].Monsters[0].Skin.assign(63, 'x'); }), "");
}

}  // namespace
}  // namespace Ostrels

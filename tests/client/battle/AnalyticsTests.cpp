/*
 * Runs whole battles between bots in the started game and checks what they leave behind: event
 * reports in the store of the test server, and entries in the asset caches. The first test counts
 * events of the simulation while the battle runs and compares them with the reports. The second
 * plays ten battles in a row and measures the caches during each and in the menu between them.
 */
#include "client/assets/MenuAssetsLoader.h"
#include "client/battle/assets/BattleSceneAssetsLoader.h"
#include "services/store/Records.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "tests/client/battle/BattleApplication.h"

namespace Ostrels {
namespace {

using Common::JsonNode;

class MatchReportsTest : public BattleSceneTest {
protected:
    /// What the service has got of battles, oldest first.
    std::vector<JsonNode> Reports() {
        std::vector<JsonNode> reports;
        const JsonNode records = Online::ReadRecords(Server.Store(), "analytics");
        for (const JsonNode& record : records.Children())
            if (record.ToText().find("gameplay_event") != std::string::npos) reports.push_back(record);
        return reports;
    }
};

TEST_F(MatchReportsTest, OneWholeBattleIsReportedFromItsStartToItsEnd) {
    ASSERT_TRUE(StartBattle(false));
    int defeated = 0, started = 0;
    SimKit::Notifications& told = GameCore::Simulation()->Callbacks();
    const auto faints = told.Subscribe<EventAnalyticsOnMonsterFaint>([&](auto&) { ++defeated; });
    // Each event type other than Launched counts as one use, so the launch of a skill is not added
    // to the number that the reports must match.
    const auto skills = told.Subscribe<EventAnalyticsOnSkillEvent>(
        [&](auto& event) { started += event.EventType != SkillEventType::Launched; });
    const auto isOver = [] { return GameCore::BattleSimulation()->CurrentState() == BattleSimulation::State::End; };
    ASSERT_TRUE(WaitUntil(isOver, [this] { World->RunFrame(0.05f); }));
    std::map<std::string, int> counts;
    std::vector<JsonNode> reports;
    // The last reports may reach the store after the simulation has ended, so the game keeps
    // running until the newest one is the end of the battle.
    ASSERT_TRUE(RunUntil([&] {
        reports = Reports();
        return !reports.empty() && reports.back().ToText().find("\"battle_end\"") != std::string::npos;
    })) << reports.size();
    for (const JsonNode& report : reports) ++counts[report.GetText("event_name")];
    EXPECT_EQ(reports.front().GetText("event_name"), "battle_start");
    EXPECT_EQ(counts["battle_start"], 1);
    EXPECT_EQ(counts["battle_end"], 1);
    EXPECT_EQ(counts["battle_monster_defeated"], defeated);
    EXPECT_EQ(counts["battle_use_skill"], started);
    EXPECT_GT(started, 0);

    const JsonNode& end = *reports.back().Find("event_data");
    EXPECT_EQ(end.GetText("battle_mode"), "Local");
    EXPECT_GT(end.GetInt("turn"), 1);
    ASSERT_EQ(end.Find("teams")->Count(), 2u);
    // A draw has no winner to compare with. Otherwise the winning team must have somebody alive
    // and the other team nobody.
    if (!end.GetBool("draw")) {
        for (const JsonNode& team : end.Find("teams")->Children()) {
            bool isAlive = false;
            for (const JsonNode& monster : team.Find("monsters")->Children()) {
                isAlive |= monster.GetBool("alive");
                EXPECT_GT(monster.Find("skills")->Count(), 0u);
            }
            EXPECT_EQ(isAlive, team.GetInt("index") == end.GetInt("winner_team_index"));
        }
    }
}

TEST_F(MatchReportsTest, TheCachesHoldNothingOfTenBattlesAfterThem) {
    ASSERT_TRUE(StartBattle(false));
    const auto held = [] {
        size_t count = 0;
        // Sums the entries over the tables of all asset types, so a leftover of any type shows in
        // the number.
        for (const auto& [type, table] : Core::GetModule<BattleSceneAssetsLoader>()->AssetsLoader().Assets())
            count += table.Dictionary().size();
        return count;
    };
    const size_t first = held();
    // Makes sure that the caches are really in use; otherwise the zeros checked below would prove
    // nothing.
    EXPECT_GT(first, 50u);
    for (int battle = 1; battle < 10; ++battle) {
        GameCore::BattleSimulation()->Exit();
        ASSERT_TRUE(OpensNode("scenes/Menu"));
        EXPECT_EQ(held(), 0u) << battle;
        ASSERT_TRUE(PlayBattle(false));
        // Teams are drawn at random and need different assets, so the number may differ from the
        // first battle, but by less than half of it. Entries piling up over the battles would
        // exceed that.
        EXPECT_LT(held(), first * 3 / 2) << battle;
    }
}

}  // namespace
}  // namespace Ostrels

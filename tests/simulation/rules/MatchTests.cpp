/*
 * Runs battles with the real game content and checks that bots reach an end without log messages
 * or leaked allocations, that a match gives the same checksums when it is restored or predicted,
 * and that odd input or incomplete game data don't stop it. MakeScript draws the players' inputs
 * from a seed, AddAll hands them to a session before their ticks are played, and Play advances the
 * session and collects checksums to compare.
 */
#include <gtest/gtest.h>

#include <random>

#include "common/json/JsonFile.h"
#include "common/json/JsonNode.h"
#include "simulation/rules/setup/BattleAssets.h"
#include "simulation/rules/turns/Commands.h"
#include "tests/simulation/LogCapture.h"
#include "tests/simulation/rules/SampleMatch.h"

// Whole matches of the shipped content, from the first tick to the end.
namespace Ostrels {
namespace {

using Script = std::map<int, std::map<int, PlayerTickInput>>;  // by tick and player

// Two players who join at once. With wild bytes they send anything at any time; otherwise records that make sense now
// and then, so that creatures do act.
Script MakeScript(int seed, int ticks, bool wild) {
    std::mt19937 random(seed);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    Script script;
    for (int player = 0; player < 2; ++player)
        script[1][player].Data =
            std::make_shared<std::vector<uint8_t>>(RuntimePlayer::ToByteArray({std::to_string(player)}));
    for (int tick = 2; tick <= ticks; ++tick)
        for (int player = 0; player < 2; ++player) {
            // A tame script has an input in about one of 12 ticks per player, a wild one in each
            // tick from 2 on.
            if (!wild && below(12) != 0) continue;
            PlayerTickInput& input = script[tick][player];
            const int range = wild && below(2) ? 256 : 6;
            // Braces evaluate from left to right, which keeps the order of the draws. The last
            // value is a mask with one of 16 bits set, such as 1 << 3 = 8; a wild script replaces
            // it with 16 random bits.
            input.Choice = {static_cast<uint8_t>(below(range)), static_cast<uint8_t>(below(range)),
                            static_cast<uint8_t>(below(range == 256 ? 256 : 13)),
                            static_cast<uint16_t>(1 << below(16))};
            if (wild) input.Choice.Targets = static_cast<uint16_t>(random());
            if (below(500) == 0) input.Sent = std::make_shared<EmoteCommand>(static_cast<int>(random()));
            if (wild && below(2000) == 0) input.Data = std::make_shared<std::vector<uint8_t>>(below(40), below(256));
        }
    return script;
}

// Checksums every 50 ticks.
std::vector<uint64_t> Play(Session& session, int ticks) {
    std::vector<uint64_t> checksums;
    // Needs a session that verifies ticks by itself; a follower without confirmations would loop
    // forever. A restored session gives the sums after its snapshot: from tick 3000 to 6000 these
    // are 60.
    while (session.VerifiedFrame().Number() < ticks) {
        session.AdvanceTicks(1);
        if (session.VerifiedFrame().Number() % 50 == 0)
            checksums.push_back(session.VerifiedFrame().CalculateChecksum());
    }
    return checksums;
}

// Inputs of afterTick itself are left out, as a snapshot of that tick already contains their
// effect.
void AddAll(Session& session, const Script& script, int afterTick = 0) {
    for (auto inputs = script.upper_bound(afterTick); inputs != script.end(); ++inputs)
        for (const auto& [player, input] : inputs->second) ASSERT_TRUE(session.AddInput(player, inputs->first, input));
}

TEST(MatchTests, BotsPlayToTheEndWithoutErrorsOrLeaks) {
    for (int seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        LogCapture log;
        Session session(MakeContext(seed), {});
        int ends = 0;
        // The session runs 60 ticks at a time and may pass the end by up to 59, yet the event must
        // come once. The limit of 100'000 ticks turns an endless battle into a failed check
        // instead of a hang.
        const auto onEnd = session.Notify->Subscribe<EventOnGameEnd>([&](EventOnGameEnd&) { ++ends; });
        while (!IsOver(session) && session.VerifiedFrame().Number() < 100'000) session.AdvanceTicks(60);
        EXPECT_TRUE(IsOver(session));
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(log.Take(), std::vector<std::string>());

        // A restored frame holds exactly what something refers to.
        Session restored(MakeContext(seed), {});
        ASSERT_TRUE(restored.Restore(session.TakeSnapshot()));
        EXPECT_EQ(session.VerifiedFrame().LiveAllocations(), restored.VerifiedFrame().LiveAllocations());
        EXPECT_LT(session.VerifiedFrame().UsedBytes(), 200'000u);
    }
}

TEST(MatchTests, TeamsThatOnlyHealComeToAnEnd) {
    for (int seed = 1; seed <= 5; ++seed) {
        RuntimeConfig config = MakeContext(seed)->Config;
        // The copied config still points to the same setup, so the setup is copied as well before
        // its skills are replaced.
        const auto setup = std::make_shared<BattleSetup>(*config.BattleSetup);
        for (BattleSetup::SimTeam& team : setup->Teams)
            for (BattleSetup::SimMonster& monster : team.Users.front().Monsters)
                monster.Skills = {"tidal_hymn", "last_gift", "regrowth_song"};
        config.BattleSetup = setup;
        config.TimelineSpeed = 10;
        Session session(Content().CreateContext(config, 0), {});
        // The first 60 ticks run before the condition looks at BattleState, which it uses without
        // a null check. Turn 100 ends the loop if the healing goes on without end.
        do session.AdvanceTicks(60);
        while (!IsOver(session) && FrameOf(session).GetSingleton<BattleState>()->Turn < 100);
        EXPECT_TRUE(IsOver(session)) << "seed " << seed;
    }
}

// Whoever plays while the game data are updated joins with the old ones. Its battle goes wrong, but it goes on.
TEST(MatchTests, APeerBearsWhatItsGameDataLack) {
    LogCapture log;
    Common::JsonNode everything;
    std::string problem;
    ASSERT_TRUE(Common::TryReadJsonFile(CONTENT_DIR "/gamedata.json", everything, problem)) << problem;
    DataTypeClasses classes;
    Content();
    classes.Initialize();
    Session room(MakeContext(4), {});
    for (int joined = 0; joined < 4; ++joined) {
        // The same room plays on between the rounds, so peers join at ticks 1, 902, 2703 and 5404.
        room.AdvanceTicks(joined * 900 + 1);
        for (const std::string& fragment : everything.Keys()) {
            SCOPED_TRACE(fragment + " joined " + std::to_string(joined));
            Common::JsonNode rest = everything;
            // One fragment at a time is replaced by an empty array, and the peer's assets are
            // built from what is left.
            rest.Set(fragment, Common::JsonNode(Common::JsonNode::Kind::Array));
            GameData data;
            ASSERT_TRUE(data.Initialize(rest.ToText()));
            const auto assets = std::make_shared<AssetDatabase>();
            BattleAssets::CreateDynamicAssets(*assets, data);
            Session peer(
                [&](std::span<const uint8_t> bytes, int count) {
                    auto context = Content().CreateContext(*RuntimeConfig::FromByteArray(bytes), count);
                    context->InitialAssets = assets;
                    return context;
                },
                {});
            ASSERT_TRUE(peer.Open(room.WriteOpening({})));
            // The room's confirmations are not passed on here, so the peer is told that these
            // ticks are complete and plays them alone. Its checksums are not compared, as other
            // data may lead to another battle.
            peer.ConfirmTicks(room.VerifiedFrame().Number() + 2000);
            peer.AdvanceTicks(2000);
            EXPECT_GT(peer.VerifiedFrame().Number(), 1900);
        }
    }
}

TEST(MatchTests, EveryPeerComputesTheSameWhateverTheRoad) {
    constexpr int ticks = 6000;
    const Script script = MakeScript(3, ticks, false);
    LogCapture log;  // the players try much that isn't allowed

    Session plain(MakeContext(3, 2), {});
    AddAll(plain, script);
    const std::vector<uint64_t> expected = Play(plain, ticks);
    EXPECT_GT(FrameOf(plain).GetSingleton<BattleState>()->Turn, 1) << "nothing happened";

    // Restored on the way, in a match that was started otherwise.
    Session before(MakeContext(3, 2), {});
    AddAll(before, script);
    std::vector<uint64_t> restoredSums = Play(before, ticks / 2);
    Session after(MakeContext(3, 2), {});
    ASSERT_TRUE(after.Restore(before.TakeSnapshot()));
    AddAll(after, script, ticks / 2);
    for (const uint64_t sum : Play(after, ticks)) restoredSums.push_back(sum);
    EXPECT_EQ(restoredSums, expected);

    // Inputs arrive late, while the ticks are predicted without them.
    SessionSettings settings;
    settings.PredictionWindow = 10;
    settings.Role = SessionRole::Follower;
    Session predicting(MakeContext(3, 2), settings);
    std::vector<uint64_t> lateSums;
    for (int due = 1; due <= ticks + 7; ++due) {
        // Inputs come 7 ticks late, within the window of 10: at due 57, tick 50 is confirmed and
        // gives the first checksum. The loop runs 7 rounds past the last tick so that tick 6000 is
        // verified too.
        if (const int arrived = due - 7; arrived > 0) {
            if (const auto inputs = script.find(arrived); inputs != script.end()) {
                for (const auto& [player, input] : inputs->second)
                    ASSERT_TRUE(predicting.AddInput(player, arrived, input));
            }
            predicting.ConfirmTicks(arrived);
        }
        predicting.AdvanceTicks(1);
        const Frame& verified = predicting.VerifiedFrame();
        // In the first 7 rounds the verified frame is still 0, which is a multiple of 50 as well.
        // Play doesn't record it, so it is left out here.
        if (verified.Number() > 0 && verified.Number() % 50 == 0)
            lateSums.push_back(predicting.VerifiedFrame().CalculateChecksum());
    }
    EXPECT_EQ(lateSums, expected);
}

TEST(MatchTests, WildInputNeitherStopsNorSplitsAMatch) {
    for (int seed = 1; seed <= 4; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        constexpr int ticks = 8000;
        const Script script = MakeScript(seed, ticks, true);
        LogCapture log;
        Session one(MakeContext(seed, 2), {}), other(MakeContext(seed, 2), {});
        AddAll(one, script);
        AddAll(other, script);
        EXPECT_EQ(Play(one, ticks), Play(other, ticks));
        EXPECT_GT(FrameOf(one).GetSingleton<BattleState>()->Turn, 0);
        // Other messages are fine, since wild input asks for much that the rules refuse.
        for (const std::string& line : log.Take()) ASSERT_FALSE(line.starts_with("exception")) << line;
    }
}

TEST(MatchTests, QuestionsFromOutsideChangeNothing) {
    Session session(MakeContext(8), {});
    for (int i = 0; i < 60; ++i) {
        session.AdvanceTicks(50);
        const uint64_t before = session.VerifiedFrame().CalculateChecksum();
        auto& f = static_cast<SimFrame&>(session.ScratchFrame(true));
        for (auto [monsterRef, monster] : f.Each<BattleMonster>()) {
            monster->CanSwitch(f, true);
            monster->GetStatsFiltered(f, StatType::Attack, false, AbilityFilter::All);
            BattleStepSourceData reason;
            for (int slot = 0; slot < f.Resolve(monster->Skills).Count(); ++slot)
                monster->CanUseSkill(f, slot, false, reason);
        }
        // Resetting the cursors is meant to change the scratch frame, and the verified one must
        // still keep its checksum.
        for (auto [playerRef, cursor] : f.Each<MonsterSelectionInfo>()) cursor->Reset(f);
        EXPECT_EQ(session.VerifiedFrame().CalculateChecksum(), before);
    }
}

}  // namespace
}  // namespace Ostrels

/*
 * Plays matches made from a seed on a room and on a peer that predicts, and checks that both come
 * to the same state. The seed decides the content, the teams, the inputs and how long messages
 * wait in the two queues between the sessions, so a failing seed can be played again. During a
 * match the room's frame is checked for broken rules, an old turn order and a battle that stands
 * still; afterwards come its allocations and the captured log.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <deque>
#include <random>

#include "simulation/data/ContentData.h"
#include "simulation/rules/abilities/AbilitySystem.h"
#include "simulation/rules/battlefield/BattleMonsterSystem.h"
#include "simulation/rules/setup/BattleAssets.h"
#include "simulation/rules/steps/BattleStepAsset.h"
#include "simulation/rules/turns/Commands.h"
#include "simulation/rules/turns/FlowSteps.h"
#include "tests/simulation/LogCapture.h"
#include "tests/simulation/rules/SampleMatch.h"
#include "tests/simulation/rules/ShuffledContent.h"

// Matches of any abilities, several players a team and inputs that come late, played by a room and a peer that
// predicts. RANDOM_MATCHES=count RANDOM_SEED=first plays more of them.
namespace Ostrels {
namespace {

// Random is drawn from again during play, for inputs and delays, so one draw more or less in the
// constructor changes all that follows for the same seed.
struct RandomMatch {
    std::mt19937 Random;
    GameData Data;
    std::shared_ptr<AssetDatabase> Assets = std::make_shared<AssetDatabase>();
    std::shared_ptr<BattleSetup> Setup = std::make_shared<BattleSetup>();
    std::vector<std::string> Humans;

    // The limit must be above 0; the result runs from 0 to limit - 1, so Below(3) gives 0, 1 or 2.
    int Below(int limit) { return static_cast<int>(Random() % static_cast<unsigned>(limit)); }

    explicit RandomMatch(int seed) : Random(static_cast<unsigned>(seed)) {
        EXPECT_TRUE(Data.Initialize(ShuffledContent(seed, AllTriggers)));
        BattleAssets::CreateDynamicAssets(*Assets, Data);
        RandomGenerator draws{static_cast<uint32_t>(seed)};
        Setup->MatchType = "default";
        Setup->SetStages(Data, &draws);
        for (int team = 0; team < 2; ++team) {
            BattleSetup::SimTeam& side = Setup->Teams.emplace_back();
            side.BattleSlotsCount = 1 + Below(3);
            for (int user = 1 + Below(2); user > 0; --user) {
                BattleSetup::SimUser& player = side.Users.emplace_back();
                player.Id = std::to_string(team) + std::to_string(user);
                // Both 1 and 2 make a bot, so about one user in three is a person, and a match can
                // have no person at all.
                player.IsBot = Below(3) != 0;
                const auto& tamerSkills = Data.GetDataFragment<TamerSkillsData>()->Items();
                player.SkillId = tamerSkills[Below(static_cast<int>(tamerSkills.size()))]->Id();
                for (int i = 1 + Below(4); i > 0; --i)
                    player.Monsters.push_back(BattleSetup::GetRandomMonster(Data, draws));
                // The position in this list becomes the player's number in the sessions.
                if (!player.IsBot) Humans.push_back(player.Id);
            }
        }
        EXPECT_EQ(Setup->FindProblem(Data), "");
    }

    std::unique_ptr<BattleContext> MakeContext(RuntimeConfig config, int players) const {
        auto context = Content().CreateContext(std::move(config), players);
        context->InitialAssets = Assets;
        context->DeltaTime = FP::FromRatio(1, 10);  // a whole match takes some 2000 ticks
        return context;
    }
};

void CheckField(SimFrame& f) {
    for (auto [teamRef, team] : f.Each<BattleTeam>()) {
        int free = 0, bench;
        for (const BattleSlot& slot : f.Resolve(team->Slots)) {
            const BattleMonster* monster = f.Get<BattleMonster>(slot.MonsterRef);
            free += !monster;
            EXPECT_FALSE(monster && monster->Faint()) << "a fainted creature stands in slot " << int{slot.Id};
        }
        // A free slot is wrong only while the bench could fill it: three slots and a single
        // creature leave two free and pass. The index written to bench is not used.
        EXPECT_FALSE(free > 0 && BattleTeam::HasValidMonsterInBench(f, teamRef, bench)) << "a place was left empty";
    }
    for (auto [monsterRef, monster, cache] : f.Each<BattleMonster, BattleMonsterCache>()) {
        EXPECT_GE(cache->HpMax, 1);
        // In 16 unsigned bits -1 reads 65535 and -5536 reads 60000, so values from there up count
        // as wrapped negatives.
        EXPECT_LT(cache->AttackCurrent, 60000) << "a stat went below 0";
    }
}

// A tick keeps the turn order that is shown while nothing can have changed it; asking anew must give the same.
void CheckTurnOrder(SimFrame& copy) {
    if (!copy.GetSingleton<AbilitiesCache>()) return;
    AbilitySystem().Update(copy);
    BattleMonsterSystem().Update(copy);
    const List<TurnAction> shown = copy.Resolve(copy.GetSingleton<BattleTurnOrder>()->TurnActions);
    // ReOrderList rewrites the memory that shown looks into, so the old order has to be copied out
    // first.
    const std::vector kept(shown.Data(), shown.Data() + shown.Count());
    const uint64_t drawn = copy.RNG().State;
    StepCalculateAndProcessSkillOrder::ReOrderList(copy, copy.AllocateList<TurnAction>());
    if (copy.RNG().State != drawn) return;  // each question draws another order
    EXPECT_EQ(kept, std::vector(shown.Data(), shown.Data() + shown.Count())) << "the order that is shown is an old one";
}

std::string Steps(SimFrame& f) {
    std::string text;
    for (auto [stepRef, step] : f.Each<BattleStep>())
        text += " " + f.FindAsset(step->Asset)->Path + ":" + std::to_string(step->Phase);
    return text;
}

void PlayRandomMatch(int seed) {
    LogCapture log;  // shuffled abilities are often asked about what they don't know, and people try what isn't allowed
    RandomMatch match(seed);
    RuntimeConfig config;
    config.Seed = seed;
    config.TimelineSpeed = 10;
    config.BattleSetup = match.Setup;
    const int players = static_cast<int>(match.Humans.size());

    Session room(match.MakeContext(config, players), {});
    SessionSettings settings;
    settings.PredictionWindow = 40;
    // The peer gets a factory instead of a context, because the config reaches it as bytes from
    // the room; bytes that can't be read give null.
    Session peer(
        [&](std::span<const uint8_t> bytes, int count) -> std::unique_ptr<MatchContext> {
            auto received = RuntimeConfig::FromByteArray(bytes);
            return received ? match.MakeContext(std::move(*received), count) : nullptr;
        },
        settings);
    std::vector<int> slots;
    for (int player = 0; player < players; ++player) slots.push_back(player);
    ASSERT_TRUE(peer.Open(room.WriteOpening(slots)));
    for (int player = 0; player < players; ++player)
        peer.SendPlayerData(player, RuntimePlayer::ToByteArray({match.Humans[player]}));
    const auto polls = peer.Notify->InputPolled.Subscribe([&](InputPoll& poll) {
        if (match.Below(6) != 0) return;
        const auto byte = [&](int limit) { return static_cast<uint8_t>(match.Below(limit)); };
        // Braces evaluate from left to right, which keeps the draws in a fixed order. The last
        // value has a single bit set, from 1 to 32.
        poll.Choice = {byte(6), byte(6), byte(13), static_cast<uint16_t>(1 << match.Below(6))};
    });
    int ends = 0, failures = 0;
    const auto onEnd = peer.Notify->Subscribe<EventOnGameEnd>([&](EventOnGameEnd&) { ++ends; });
    const auto onFailure = peer.Notify->ChecksumFailed.Subscribe([&](Session&) { ++failures; });

    std::deque<std::vector<uint8_t>> up, down;
    auto& f = static_cast<SimFrame&>(room.VerifiedFrame());
    BattlePhase before = BattlePhase::None;
    std::pair<BattlePhase, int> reached;
    // Some abilities heal more than anybody strikes: after a while a player gives up, or the match is left alone.
    for (int ticks = 0; ticks < 4000 && !(IsOver(room) && ends > 0); ++ticks) {
        // The surrender waits in the queue like other inputs; 1000 ticks remain for it to reach
        // the room and for the end to reach the peer.
        if (ticks == 3000) peer.SendCommand(0, std::make_unique<SurrenderCommand>());
        room.AdvanceTicks(1);
        if (ticks % 8 == 0) CheckTurnOrder(static_cast<SimFrame&>(room.ScratchFrame(true)));
        // Compares at ticks 999, 1999 and so on: the same phase and turn twice running means that
        // 1000 ticks got the battle nowhere.
        if (ticks % 1000 == 999) {
            const BattleState& state = *f.GetSingleton<BattleState>();
            const auto now = std::pair(state.Phase, state.Turn);
            EXPECT_NE(std::exchange(reached, now), now)
                << "the battle hangs in phase " << static_cast<int>(now.first) << Steps(f);
        }
        const BattlePhase phase = f.GetSingleton<BattleState>()->Phase;
        if (phase == BattlePhase::Waiting && before != phase) CheckField(f);
        before = phase;
        if (auto confirmations = room.TakeConfirmations(); !confirmations.empty()) down.push_back(confirmations);
        // The bound is drawn anew for each tick, from 0 to 11. With 7 waiting and a bound of 4,
        // the three oldest are delivered, so confirmations come in bursts but in order.
        for (int late = match.Below(12); static_cast<int>(down.size()) > late; down.pop_front())
            ASSERT_TRUE(peer.ReceiveConfirmations(down.front()));
        peer.AdvanceTicks(1);
        if (auto inputs = peer.TakeInputs(); !inputs.empty()) up.push_back(inputs);
        // Inputs pile up until a draw of 0, one tick in four on average, and then go out together,
        // oldest first.
        if (match.Below(4) == 0)
            for (; !up.empty(); up.pop_front()) room.ReceiveInputs(slots, up.front());
        // The peer lags while confirmations wait, so checksums can be compared only when both have
        // verified the same tick.
        if (peer.VerifiedFrame().Number() == room.VerifiedFrame().Number() && ticks % 10 == 0) {
            ASSERT_EQ(peer.VerifiedFrame().CalculateChecksum(), f.CalculateChecksum()) << "tick " << f.Number();
        }
    }
    EXPECT_TRUE(IsOver(room) || players == 0) << "nobody could give up";
    // IsOver counts as 1 or 0: the peer must report the end exactly once, although it predicts,
    // and not at all for an unfinished match.
    EXPECT_EQ(ends, IsOver(room));
    EXPECT_EQ(failures, 0);

    // A fresh session holds what the snapshot brings back, so blocks that the played match left
    // behind show as a higher count in the room.
    Session restored(match.MakeContext(config, players), {});
    ASSERT_TRUE(restored.Restore(room.TakeSnapshot()));
    EXPECT_EQ(f.LiveAllocations(), restored.VerifiedFrame().LiveAllocations()) << "something is never freed";
    for (const std::string& line : log.Take())
        for (const char* wrong : {"exception", "already used", "not in the same team", "bench index",
                                  "more monsters than", "Not found enough", "does not have", "Failed to find"})
            EXPECT_EQ(line.find(wrong), std::string::npos) << line;
}

// Text that is not a number gives 0 from atoi, not the fallback, and a count of 0 plays no match.
int FromEnvironment(const char* name, int fallback) {
    const char* text = std::getenv(name);
    return text ? std::atoi(text) : fallback;
}

TEST(RandomMatchTests, AreTheSameForRoomAndPeerAndComeToAnEnd) {
    DataTypeClasses classes;
    Content();
    classes.Initialize();
    const int first = FromEnvironment("RANDOM_SEED", 1), count = FromEnvironment("RANDOM_MATCHES", 36);
    // A failed EXPECT lets the next seeds run, a failed ASSERT stops the loop. RANDOM_SEED=17 with
    // RANDOM_MATCHES=1 plays seed 17 alone.
    for (int seed = first; seed < first + count && !testing::Test::HasFatalFailure(); ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        PlayRandomMatch(seed);
    }
}

}  // namespace
}  // namespace Ostrels

/*
 * Runs whole battles with all their systems and checks what state they are in when a phase begins.
 * FlowBattle builds the game data, setup and frame; Reach ticks until a phase starts, and the
 * tests act in between by queueing actions, defeating creatures or ending turns. Field shows who
 * stands where, and Ended collects the results announced by events. Some tests change the setup or
 * add game data first, to get shared teams, stages, bots or abilities that strike at awkward
 * moments.
 */
#include "simulation/rules/turns/ActionsUtils.h"
#include "simulation/rules/turns/FlowSteps.h"
#include "tests/simulation/rules/RulesBattle.h"

// The course of a battle from phase to phase.
namespace Ostrels {
namespace {

// Two teams of three equal creatures that nobody plays for; each test acts for them. Ten ticks a second.
struct FlowBattle {
    // Declared first, so it catches messages from the whole construction and outlives the frame.
    LogCapture Log;
    DataTypeClasses Classes;
    std::unique_ptr<BattleContext> Context;
    std::unique_ptr<SimFrame> Frame;
    std::string Ended;  // "winner 1", "draw", with "surrendered"

    explicit FlowBattle(const std::function<void(BattleSetup&)>& change = {}, const RulesBattle::Items& items = {}) {
        Classes.Initialize();
        GameData data;
        EXPECT_TRUE(data.Initialize(RulesBattle::MakeDocument(items)));
        const auto assets = std::make_shared<AssetDatabase>();
        BattleAssets::CreateDynamicAssets(*assets, data);
        RuntimeConfig config;
        const auto setup = std::make_shared<BattleSetup>(RulesBattle::MakeSetup());
        // The change is made before the context is built, since the battle starts from this setup.
        if (change) change(*setup);
        config.BattleSetup = setup;
        Context = std::make_unique<BattleContext>(config, 0, RulesBattle::MakeTimelines(), assets);
        // Eight ticks make a second, so the 30 seconds of a choice are 240 ticks.
        Context->DeltaTime = FP::FromRatio(1, 8);
        Frame = std::make_unique<SimFrame>(*Context);
    }

    SimFrame& F() { return *Frame; }
    BattleState& State() { return *F().GetSingleton<BattleState>(); }
    void Tick() {
        // Leaves only the events of this tick to be read below; otherwise one end of the game
        // would be told again and again.
        F().DropEvents();
        F().BeginTick(F().Number() + 1);
        F().RunSystems();
        for (const Event* event : F().RaisedEvents())
            if (event->Id == EventOnGameEnd::ID) {
                const auto& end = static_cast<const EventOnGameEnd&>(*event);
                // Appended and not assigned, so a second end would show as "drawdraw" and fail the
                // comparison.
                Ended += end.Draw ? "draw" : "winner " + std::to_string(end.WinnerTeam);
                if (end.Surrender) Ended += " surrendered";
            }
    }
    // Seconds until that phase begins.
    FP Reach(BattlePhase phase) {
        for (int ticks = 0; ticks < 2000; ++ticks) {
            // At least one tick runs before the phase is looked at. If the battle is already in
            // the phase and stays there, this returns after one tick, so a test that wants the
            // next turn must first go through another phase. The limit of 2000 ticks is 250
            // seconds.
            if (ticks > 0 && State().Phase == phase) return FP(ticks) * F().DeltaTime();
            Tick();
        }
        ADD_FAILURE() << "the battle never reaches phase " << static_cast<int>(phase) << " from "
                      << static_cast<int>(State().Phase);
        // No real waiting time is negative, so comparisons with the result fail as well.
        return -1;
    }
    void EndTurns() {
        // Players who are all ready cut the choice short, which spares a test the full 30 seconds.
        for (auto [playerRef, player] : F().Each<BattlePlayer>()) player->EndOfTurnSelected = true;
    }
    void Surrender(int playerId) {
        for (auto [playerRef, player] : F().Each<BattlePlayer>())
            if (player->Id == playerId) F().Add<SurrenderQueued>(F().Create(), {playerRef});
    }
    EntityRef InSlot(uint8_t slot) {
        const BattleSlot* found = BattleSlotsUtils::FindSlot(F(), slot);
        // A free slot and a slot that doesn't exist both give an empty reference.
        return found ? found->MonsterRef : EntityRef{};
    }
    // Only for slots that are taken, because the component is used without a check.
    BattleMonster& Monster(uint8_t slot) { return *F().Get<BattleMonster>(InSlot(slot)); }
    // The places in their players' lists of the creatures in the battle slots: "0101", "-" for a free slot.
    std::string Field() {
        std::string text;
        // Slots are numbered from 0 without gaps, so the first number not found is the end.
        for (uint8_t slot = 0; BattleSlotsUtils::FindSlot(F(), slot); ++slot)
            text += InSlot(slot) ? std::to_string(Monster(slot).Index) : "-";
        return text;
    }
};

TEST(FlowTests, TheChoiceLastsUntilAllAreReadyOrTimeIsUp) {
    FlowBattle battle;
    battle.Reach(BattlePhase::Waiting);
    EXPECT_EQ(battle.Field(), "0101");
    EXPECT_EQ(battle.State().Turn, 0);
    EXPECT_EQ(battle.Reach(BattlePhase::BeforeExecuting), FP(30));
    battle.Reach(BattlePhase::Waiting);
    EXPECT_EQ(battle.State().Turn, 1);
    battle.EndTurns();
    // Although everybody is ready at once, the choice still lasts eight ticks.
    EXPECT_EQ(battle.Reach(BattlePhase::BeforeExecuting), FP(1)) << "the least that a choice lasts";
    EXPECT_GE(battle.Reach(BattlePhase::Executing), FP(1));
}

TEST(FlowTests, AMatchEndsWhenATeamIsBeatenOrGivesUp) {
    struct Case {
        std::vector<int> Surrenders;  // player ids
        std::vector<int> Beaten;      // team ids
        const char* Ended;
    };
    const Case cases[] = {{{0}, {}, "winner 1 surrendered"},
                          {{1}, {}, "winner 0 surrendered"},
                          {{0, 1}, {}, "draw surrendered"},
                          {{}, {0}, "winner 1"},
                          {{}, {0, 1}, "draw"}};
    for (const Case& c : cases) {
        SCOPED_TRACE(c.Ended);
        FlowBattle battle;
        battle.Reach(BattlePhase::Waiting);
        for (const int player : c.Surrenders) battle.Surrender(player);
        for (auto [monsterRef, monster] : battle.F().Each<BattleMonster>())
            for (const int team : c.Beaten)
                if (battle.F().Get<BattleTeam>(monster->BattleTeamRef)->Id == team) monster->Defeat(battle.F());
        battle.EndTurns();
        battle.Reach(BattlePhase::End);
        // Goes on for over twelve seconds after the end, so that a second announcement would be
        // noticed.
        for (int i = 0; i < 100; ++i) battle.Tick();
        EXPECT_EQ(battle.Ended, c.Ended) << "and only once";
    }
}

TEST(FlowTests, FaintedCreaturesAreReplacedByThePlayerOrByTheClock) {
    FlowBattle battle;
    battle.Reach(BattlePhase::Waiting);
    // Slots 0 and 1 belong to the first team, 2 and 3 to the second. Only the first creature of
    // the second team stays, and each team has its third on the bench.
    for (const uint8_t slot : {0, 1, 3}) battle.Monster(slot).Defeat(battle.F());
    BattleStepAsset::CheckMonstersFaint(battle.F(), {}, {}, true);
    battle.EndTurns();
    battle.Reach(BattlePhase::WaitingForPlayerSwitch);
    EXPECT_EQ(battle.Field(), "--0-");
    // The first player has one creature left for two places; the second player chooses at once, the first never.
    const auto& requests = *battle.F().GetSingleton<PlayersSwitchRequests>();
    std::string owed;
    // The first player has two free places but one creature to send, so the request is for 1 and
    // not 2; otherwise the battle would wait for a creature that doesn't exist.
    for (const auto& request : battle.F().Resolve(requests.Requests)) owed += std::to_string(request.Value);
    EXPECT_EQ(owed, "11");
    for (auto [monsterRef, monster] : battle.F().Each<BattleMonster>())
        if (monster->Index == 2 && monster->BattleTeamRef == battle.Monster(2).BattleTeamRef) {
            // The creature in slot 2 still stands and so tells which team is the second. Its third
            // creature goes into slot 3.
            EXPECT_TRUE(ActionsUtils::QueueSwitch(battle.F(), monsterRef, 3, 255));
        }
    // The second player's early choice must not cut short the time of the first, who never
    // answers.
    EXPECT_GE(battle.Reach(BattlePhase::Switching), FP(20));
    battle.Reach(BattlePhase::Waiting);
    // The clock put the first player's third creature into slot 0, and slot 1 stays empty for want
    // of another. Slot 3 got the creature that was chosen.
    EXPECT_EQ(battle.Field(), "2-02");
}

// Whatever happens before the players choose, they find the places filled, the second team's by its third creature.
TEST(FlowTests, NobodyChoosesBeforeAnEmptyPlace) {
    const std::pair<const char*, const char*> cases[] = {{"DefeatMonster", "on_first_turn"},
                                                         {"DefeatMonster", "on_monster_starts_on_battle"},
                                                         {"SwitchMonster", "on_first_turn"},
                                                         {"DefeatMonster", "on_stage_start"},
                                                         {"DefeatMonster", "on_monster_enter_battle"}};
    for (const auto& [ability, trigger] : cases) {
        SCOPED_TRACE(std::string(ability) + " " + trigger);
        FlowBattle battle(
            [](BattleSetup& setup) {
                setup.Stages = {"last"};
                setup.Teams[0].Users[0].Monsters[0].Accessories = {"x"};
            },
            {{"Conditionals", R"({"id":"self","type":"HasRelation","arg1":"self"})"},
             {"AbilityTargets",
              R"({"id":"one","type":"MonsterTarget","arg1":"container","arg2":1,"arg3":"other","arg4":"on_battle"})"},
             {"Abilities", R"({"id":"x","type":")" + std::string(ability) + R"(","slot":{"targets":"one",)" +
                               (std::string_view(trigger).starts_with("on_monster") ? R"("invoker":"self",)" : "") +
                               R"("trigger":")" + trigger + "\"}}"}});
        // No stage runs in the first turn, so only "on_stage_start" needs a second one to be
        // triggered. The other triggers have done their work by the first choice.
        for (int turn = 0; turn < 2 && battle.Ended.empty(); ++turn) {
            battle.Reach(BattlePhase::Waiting);
            EXPECT_EQ(battle.State().Turn, turn) << "replacements take no turn";
            EXPECT_EQ(battle.Field().find('-'), std::string::npos) << battle.Field();
            for (uint8_t slot = 0; slot < 4; ++slot)
                if (battle.InSlot(slot)) {
                    EXPECT_FALSE(battle.Monster(slot).Faint());
                }
            if (std::string_view(trigger) != "on_stage_start") break;
            battle.EndTurns();
            battle.Reach(BattlePhase::Executing);
        }
        // Complaints about things not found are expected with this data. Any other message fails
        // the test.
        for (const std::string& line : battle.Log.Take())
            EXPECT_NE(line.find("Could not find"), std::string::npos) << line;  // some timelines and all animations
    }
}

TEST(FlowTests, APlayerCantSendATeammatesCreatureAway) {
    FlowBattle battle([](BattleSetup& setup) {
        // Copies the first user into the same team, so two players share its two slots. The copy
        // needs an id of its own to be told apart.
        setup.Teams[0].Users.push_back(setup.Teams[0].Users[0]);
        setup.Teams[0].Users[1].Id = "c";
    });
    battle.Reach(BattlePhase::Waiting);
    SimFrame& f = battle.F();
    const BattleMonster& first = battle.Monster(0);
    const BattlePlayer& owner = *f.Get<BattlePlayer>(first.BattlePlayerRef);
    EntityRef benchRef;
    // Place 1 is the owner's second creature, which is not in battle since each of the two players
    // has just the first one there.
    ASSERT_TRUE(owner.TryGetMonsterInBenchIndex(f, 1, benchRef));
    const SlotIds slots = ActionsUtils::GetValidSlotsForSwitch(f, first.BattlePlayerRef, true);
    // The team holds slots 0 and 1, but slot 1 belongs to the teammate, so 0 is the only choice.
    EXPECT_EQ(slots.Count(), 1);
    EXPECT_TRUE(slots.Contains(0));
    EXPECT_FALSE(ActionsUtils::QueueSwitch(f, benchRef, 1, 0));
    EXPECT_TRUE(ActionsUtils::QueueSwitch(f, benchRef, 0, 0));
}

TEST(FlowTests, TwoPlayersOfATeamShareItsSlots) {
    FlowBattle battle([](BattleSetup& setup) {
        setup.Teams[0].Users.push_back(setup.Teams[0].Users[0]);
        setup.Teams[0].Users[1].Id = "c";
    });
    battle.Reach(BattlePhase::Waiting);
    // With two players in the first team, slots 0 and 1 each hold the first creature of one of
    // them.
    EXPECT_EQ(battle.Field(), "0001");
    for (const uint8_t slot : {0, 1}) battle.Monster(slot).Defeat(battle.F());
    BattleStepAsset::CheckMonstersFaint(battle.F(), {}, {}, false);
    battle.EndTurns();
    battle.Reach(BattlePhase::WaitingForPlayerSwitch);
    // The second player tries to take both places. The clock chooses for both.
    EntityRef monsterRef;
    for (auto [playerRef, player] : battle.F().Each<BattlePlayer>())
        for (uint8_t slot = 0; slot < 2 && player->Id == 1; ++slot) {
            EXPECT_TRUE(player->TryGetMonsterInBenchIndex(battle.F(), slot + 1, monsterRef));
            // Both wishes are accepted into the queue. What counts is the result: in the end the
            // two places must still belong to different players.
            EXPECT_TRUE(ActionsUtils::QueueSwitch(battle.F(), monsterRef, slot, 255));
        }
    battle.Reach(BattlePhase::Waiting);
    EXPECT_NE(battle.Monster(0).BattlePlayerRef, battle.Monster(1).BattlePlayerRef);
    for (auto [playerRef, player] : battle.F().Each<BattlePlayer>())
        for (int place = 0; place < 3; ++place)
            EXPECT_TRUE(player->TryGetMonsterInBenchIndex(battle.F(), place, monsterRef)) << "each bench is whole";
}

TEST(FlowTests, PriorityThenSpeedThenTheLastChoiceDecideTheOrder) {
    FlowBattle battle;
    battle.Reach(BattlePhase::Waiting);
    SimFrame& f = battle.F();
    battle.Monster(2).Speed = 70;
    // The speed was written directly, so the stats are marked as not settled and a tick runs
    // before the order is asked for.
    f.GetSingleton<AbilitiesCache>()->StatsSettled = false;
    battle.Tick();
    // "strike" in slot 1 has priority 1, "flurry" in slot 2 has none.
    const std::pair<uint8_t, uint8_t> choices[] = {{0, 2}, {1, 1}, {2, 2}, {3, 2}};
    const uint8_t target[] = {0};
    for (const auto& [slot, skill] : choices) ActionsUtils::QueueAttack(f, battle.InSlot(slot), skill, target);

    // The list lives in the frame's memory and must be given back with Free below.
    const ListPtr<TurnAction> order = f.AllocateList<TurnAction>();
    StepCalculateAndProcessSkillOrder::ReOrderList(f, order);
    std::string told;
    for (const TurnAction& action : f.Resolve(order))
        told += std::to_string(f.Get<OnBattle>(action.MonsterEntityRef)->SlotId) + ":" +
                std::to_string(static_cast<int>(action.SelectionReason)) + " ";
    EXPECT_EQ(told, "1:0 2:1 3:2 0:3 ");  // the reasons: priority, speed, both equal, nobody left
    f.Free(order);
}

TEST(FlowTests, StagesFollowEachOtherWhenTheirTurnsAreOver) {
    FlowBattle battle([](BattleSetup& setup) { setup.Stages = {"last"}; });
    std::string stages;
    for (int turn = 0; turn < 6; ++turn) {
        battle.Reach(BattlePhase::Waiting);
        stages += std::to_string(battle.F().GetSingleton<BattleStage>()->CurrentStageIndex) + " ";
        battle.EndTurns();
        // Needed before the next round: a choice lasts at least a second, so waiting for it again
        // right away would return in the same turn.
        battle.Reach(BattlePhase::Executing);
    }
    EXPECT_EQ(stages, "255 0 0 0 1 1 ") << "none in the first turn, then each for three turns, the last for good";
}

// With a free place at its side, a bot hits the other team only and helps nobody who isn't there.
TEST(FlowTests, BotsAimWhereItMakesSense) {
    const std::pair<const char*, int> cases[] = {{"team", 2}, {"monster_ally", -1}};  // the first slot aimed at
    for (const auto& [target, slot] : cases) {
        SCOPED_TRACE(target);
        FlowBattle battle(
            [](BattleSetup& setup) {
                setup.Teams[0].Users[0].IsBot = true;
                // With "quake" as the only skill, whatever attack the bot makes shows how it aims
                // with this kind of target.
                for (BattleSetup::SimMonster& monster : setup.Teams[0].Users[0].Monsters) monster.Skills = {"quake"};
            },
            {{"Skills",
              R"({"id":"quake","element":"earth","category":"damage","rarity":"b","numberOfHits":1,"target":")" +
                  std::string(target) + R"(","basePower":1,"spCost":1,"cooldown":0,"priority":0})"}});
        battle.Reach(BattlePhase::Waiting);
        SimFrame& f = battle.F();
        BattleSlotsUtils::FreeSlot(f, 1);
        for (auto [playerRef, bot] : f.Each<Bot>()) {
            // The bot may have planned while its ally was still there. Its stored inputs are
            // dropped so that it sees the free place.
            f.Resolve(bot->Inputs).Clear();
            bot->Phase = 0;  // decides anew
        }
        while (f.ComponentCount<AttackQueued>() == 0 && battle.State().Phase == BattlePhase::Waiting) battle.Tick();
        // Stays -1 if the choice ends without an attack, which is what "monster_ally" expects once
        // slot 1 is empty. With "team" the first slot aimed at is 2, the other team's.
        int aimed = -1;
        for (auto [entity, attack] : f.Each<AttackQueued>()) aimed = f.Resolve(attack->TargetSlots)[0];
        EXPECT_EQ(aimed, slot);
    }
}

}  // namespace
}  // namespace Ostrels

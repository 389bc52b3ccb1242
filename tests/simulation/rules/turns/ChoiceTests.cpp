/*
 * Checks the rules for attacks and switches twice: by calling ActionsUtils directly, and by
 * sending inputs and commands as a player would. The fixture puts a battle into the waiting phase,
 * ties each player to an input slot and resets the cursors. Send then updates a single system, so
 * the battle does not move on by itself and tests set the phase and the time by hand. Queued turns
 * the waiting actions into text, which most checks compare. The last test stands apart and checks
 * how sets of slots are packed into an input.
 */
#include "simulation/rules/turns/ActionsUtils.h"
#include "simulation/rules/turns/Commands.h"
#include "simulation/rules/turns/Inputs.h"
#include "tests/simulation/rules/RulesBattle.h"

// What players may choose for their creatures, and how their inputs are taken.
namespace Ostrels {
namespace {

struct ChoiceTests : ::testing::Test {
    // The order of these members matters: F refers into Battle, and State is looked up through F.
    RulesBattle Battle{AimedSkills()};
    SimFrame& F = Battle.F();
    BattleState& State = *F.GetSingleton<BattleState>();
    std::vector<EntityRef> Players;

    ChoiceTests() {
        State.Phase = BattlePhase::Waiting;
        for (auto [playerRef, player] : F.Each<BattlePlayer>()) {
            Players.push_back(playerRef);
            // Ties the player to the input slot with the number of its Id, so that Send(0, ...)
            // speaks for the player with Id 0.
            player->SimPlayerRef = PlayerRef::FromSlot(player->Id);
        }
        for (auto [playerRef, cursor] : F.Each<MonsterSelectionInfo>()) cursor->Reset(F);
        // Drops what the preparation logged, so that a test sees only its own messages.
        Battle.TakeLog();
    }

    // A skill "at_…" for each word that names a kind of target.
    static RulesBattle::Items AimedSkills() {
        RulesBattle::Items items;
        for (const char* target : {"monster", "monster_other", "monster_self", "team", "team_other", "team_self", "all",
                                   "all_other", "monster_team_self", "monster_team_other", "monster_ally"})
            items.emplace_back(
                "Skills", R"({"id":"at_)" + std::string(target) +
                              R"(","element":"fire","category":"damage","rarity":"b","numberOfHits":1,"target":")" +
                              target + R"(","basePower":10,"spCost":1,"cooldown":0,"priority":0})");
        return items;
    }

    // One digit is one slot, so "27" means slots 2 and 7, and an empty text gives an empty list.
    static SlotIds Slots(const std::string& digits) {
        SlotIds slots;
        for (const char digit : digits) slots.Add(static_cast<uint8_t>(digit - '0'));
        return slots;
    }
    static std::string Text(const SlotIds& slots) {
        std::string text;
        for (const uint8_t slot : slots) text += std::to_string(slot);
        return text;
    }

    // One tick in which a player sends this.
    std::vector<std::string> Send(int player, Input input, const Command* command = nullptr) {
        F.Context().PlayerCount = 2;
        F.SetPlayerInput(player, input);
        F.SetPlayerCommand(player, command);
        // Only this system is updated, not the whole frame, so phases, steps and the clock of the
        // battle stay where the test put them.
        F.Context().Systems[11]->Update(F);
        // The command is handed over as a pointer to the caller's object, so it is taken back
        // before that object can go away or be read again by the next call.
        F.SetPlayerCommand(player, nullptr);
        EXPECT_EQ(F.GetPlayerInput(player), Input{}) << "an input must act once";
        return Battle.TakeLog();
    }
    // "0 strikes 2" for attacks, "2 into 0" for switches, in the order queued.
    std::string Queued() {
        // A creature is named by its place in Battle.Monsters: 0 to 2 belong to the first player,
        // and 3 is the second player's first.
        const auto index = [&](EntityRef monster) {
            return std::to_string(std::find(Battle.Monsters.begin(), Battle.Monsters.end(), monster) -
                                  Battle.Monsters.begin());
        };
        std::string text;
        // Attacks are listed before switches, so the text does not tell whether an attack was
        // queued before or after a switch.
        for (auto [entity, attack] : F.Each<AttackQueued>()) {
            text += index(attack->MonsterRef) + " strikes ";
            for (const uint8_t slot : F.Resolve(attack->TargetSlots)) text += std::to_string(slot);
            text += "; ";
        }
        for (auto [entity, queued] : F.Each<SwitchQueued>())
            text += index(queued->MonsterRef) + " into " + std::to_string(queued->TargetSlotId) + "; ";
        return text;
    }
};

TEST_F(ChoiceTests, SkillsAimAtSlotsAndReachOthers) {
    // Creature 0 stands in slot 0, its ally in slot 1; slot 2 holds an enemy and slot 3 is free.
    BattleSlotsUtils::FreeSlot(F, 3);
    // Valid lists the slots that may be aimed at, Requested what the player chose, and Reached
    // what is hit in the end. A single target keeps one slot: "20" reaches 2. A team target
    // spreads: "2" reaches 2 and 3, although 3 is free. An empty choice reaches nobody with "team"
    // but everybody with "all", and a choice outside the valid slots, such as 0 for "team_other",
    // reaches nobody.
    struct Case {
        const char* Target;
        const char* Valid;
        const char* Requested;
        const char* Reached;
    };
    const Case cases[] = {
        {"monster", "012", "20", "2"},         {"monster_other", "12", "1", "1"}, {"monster_self", "0", "0", "0"},
        {"team", "0123", "2", "23"},           {"team", "0123", "31", "0123"},    {"team", "0123", "", ""},
        {"team_other", "23", "3", "23"},       {"team_other", "23", "0", ""},     {"team_self", "01", "1", "01"},
        {"all", "0123", "", "0123"},           {"all_other", "123", "2", "123"},  {"monster_team_self", "01", "1", "1"},
        {"monster_team_other", "2", "2", "2"}, {"monster_ally", "1", "1", "1"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.Target) + " at " + c.Requested);
        // Lends the skill in slot 1 another asset, so that one creature can try each kind of
        // target.
        Battle.Skill(0, "strike").Asset = F.FindAssetByPath<SkillAsset>("skill_at_" + std::string(c.Target));
        SkillTarget kind;
        // This call also fills in kind, which the next line needs, so the two can't change places.
        EXPECT_EQ(Text(ActionsUtils::GetValidTargetSlots(F, Battle.Monsters[0], 1, kind, true)), c.Valid);
        EXPECT_EQ(Text(ActionsUtils::ProcessSkillTargets(F, Battle.Monsters[0], Slots(c.Requested), kind)), c.Reached);
        // The skill now goes by the id of the lent asset, so it is looked up under that name to
        // get "strike" back for the next case.
        Battle.Skill(0, "at_" + std::string(c.Target)).Asset = F.FindAssetByPath<SkillAsset>("skill_strike");
    }
}

TEST_F(ChoiceTests, AttacksAreRefusedWithAReasonOrReplaceTheLast) {
    struct Case {
        int Monster;
        uint8_t SkillSlot;
        const char* Slots;
        const char* Log;  // empty: queued
    };
    // The cases share one battle and build on each other. The second replaces the first, as both
    // are for creature 0; the refused ones leave the queue alone. In "27" slot 2 would do, but
    // slot 7 spoils the whole attack.
    const Case cases[] = {
        {0, 1, "2", ""},
        {0, 2, "3", ""},
        {1, 1, "2", ""},
        {0, 0, "2", "error: Can't execute skill, selected skill is a switch skill"},
        {0, 9, "2", "error: Can't execute skill, the monster can't attack"},
        {0, 1, "27", "error: Can't execute skill, invalid target slot 7"},
        {2, 1, "2", "error: Can't get targets for skill in slot 1, monster is not in battle"},
        {2, 1, "", "error: Can't get targets for skill in slot 1, monster is not in battle"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(ActionsUtils::QueueAttack(F, Battle.Monsters[c.Monster], c.SkillSlot, Slots(c.Slots)), *c.Log == 0);
        const std::vector<std::string> log = Battle.TakeLog();
        EXPECT_EQ(log.empty() ? "" : log[0], c.Log);
    }
    EXPECT_EQ(Queued(), "0 strikes 3; 1 strikes 2; ");
}

TEST_F(ChoiceTests, SwitchesReplaceWhatStandsInTheirWay) {
    // With three creatures for two slots a switch is possible.
    const auto queue = [&](int monster, uint8_t slot) {
        return ActionsUtils::QueueSwitch(F, Battle.Monsters[monster], slot, 0);
    };
    ActionsUtils::QueueAttack(F, Battle.Monsters[0], 1, Slots("2"));
    ActionsUtils::QueueAttack(F, Battle.Monsters[1], 1, Slots("2"));
    // Creature 0 stands in slot 0 and is to leave it, so its attack goes while that of creature 1
    // stays.
    EXPECT_TRUE(queue(2, 0));
    EXPECT_EQ(Queued(), "1 strikes 2; 2 into 0; ");
    // A creature has one switch at a time: the one into slot 0 is replaced, and now creature 1
    // loses its attack. The attack of creature 0 does not come back.
    EXPECT_TRUE(queue(2, 1));
    EXPECT_EQ(Queued(), "2 into 1; ");

    EXPECT_FALSE(queue(1, 0)) << "in battle";
    EXPECT_FALSE(queue(2, 2)) << "a slot of the other team";
    State.Phase = BattlePhase::WaitingForPlayerSwitch;
    EXPECT_FALSE(queue(2, 0)) << "only free slots";
    BattleSlotsUtils::FreeSlot(F, 0);
    EXPECT_TRUE(queue(2, 0));
    State.Phase = BattlePhase::Executing;
    EXPECT_FALSE(queue(2, 0));
    Battle.Monster(2).Defeat(F);
    // Back to a phase that allows switches, with slot 0 still free, so that only the fainting can
    // be the reason for the refusal.
    State.Phase = BattlePhase::WaitingForPlayerSwitch;
    EXPECT_FALSE(queue(2, 0)) << "fainted";
    // Five calls were refused but four messages are expected, so a refusal is not always logged.
    EXPECT_EQ(Battle.TakeLog(), (std::vector<std::string>{
                                    "error: Can't switch monster, selected monster is in battle or is faint",
                                    "error: The slot 2 is not valid", "error: There is no valid slots for the switch",
                                    "error: Can't switch monster, selected monster is in battle or is faint"}));
}

TEST_F(ChoiceTests, InputsMoveTheCursorAndQueueActions) {
    // A reference to the component itself, so it shows what each Send has changed.
    const MonsterSelectionInfo& cursor = *F.Get<MonsterSelectionInfo>(Players[0]);
    EXPECT_EQ(cursor.GetSelectedMonster(F), Battle.Monsters[0]);

    Input input;
    const uint8_t target = 2;
    Inputs::SelectSkillTargets(input, F, Battle.Monsters[1], 1, {&target, 1});
    EXPECT_EQ(Send(0, input), std::vector<std::string>());
    EXPECT_EQ(Queued(), "1 strikes 2; ");
    EXPECT_EQ(cursor.GetSelectedMonster(F), Battle.Monsters[0]) << "only a cursor on that creature follows";

    // Emptied before each new input, so that nothing of the last one is sent along.
    input = {};
    Inputs::SelectNextMonster(input);
    Send(0, input);
    EXPECT_EQ(cursor.GetSelectedMonster(F), Battle.Monsters[1]);
    EXPECT_TRUE(cursor.HasSelectedAction);
    EXPECT_EQ(cursor.SelectedSkillSlot, 1) << "the slot of the queued action shows";

    input = {};
    Inputs::CancelAction(input, F, Battle.Monsters[1]);
    Send(0, input);
    EXPECT_EQ(Queued(), "");
    EXPECT_FALSE(cursor.HasSelectedAction);

    // A switch: who goes out, who comes in, and then it is sure.
    input = {};
    Inputs::SelectSwitch(input, F, Battle.Monsters[1], 0);
    Send(0, input);
    EXPECT_EQ(cursor.SwitchMonster, Battle.Monsters[1]);
    input = {};
    Inputs::SelectSwitchBenchMonster(input, F, Battle.Monsters[1], Battle.Monsters[2]);
    Send(0, input);
    EXPECT_EQ(cursor.SelectedBenchMonster, Battle.Monsters[2]);
    input = {};
    // The two inputs before this one only moved the cursor. This one queues the switch, into slot
    // 1 where creature 1 stands.
    Inputs::Switch(input, F, Battle.Monsters[2], 1, 0);
    Send(0, input);
    EXPECT_EQ(Queued(), "2 into 1; ");
    EXPECT_TRUE(cursor.HasPendingSwitch);

    // Creatures are named by their owner's numbers, so nobody reaches another player's.
    input = {};
    // Creature 0 is the first of its owner. Sent by the second player, the same number means that
    // player's first creature, which is 3.
    Inputs::SelectMonster(input, F, Battle.Monsters[0]);
    Send(1, input);
    EXPECT_EQ(F.Get<MonsterSelectionInfo>(Players[1])->GetSelectedMonster(F), Battle.Monsters[3]);
}

TEST_F(ChoiceTests, AfterTheEndOfTheTurnOnlyReplacementsAndCommandsCount) {
    Input end, attack, replace;
    Inputs::EndOfTurn(end);
    Send(0, end);
    const uint8_t target = 2;
    Inputs::SelectSkillTargets(attack, F, Battle.Monsters[0], 1, {&target, 1});
    Send(0, attack);
    EXPECT_EQ(Queued(), "");

    const EmoteCommand emote(4);
    const SurrenderCommand surrender;
    // Each command is sent twice, yet one of each may be queued.
    for (int i = 0; i < 2; ++i) {
        Send(0, {}, &emote);
        Send(0, {}, &surrender);
    }
    EXPECT_EQ(F.ComponentCount<EmoteQueued>(), 1);
    EXPECT_EQ(F.ComponentCount<SurrenderQueued>(), 1);
    // Three seconds later the emote is gone after one more update, even though the player sends
    // nothing.
    State.Time += FP(3);
    Send(0, {});
    EXPECT_EQ(F.ComponentCount<EmoteQueued>(), 0);

    // The player has ended the turn, but a place that became free must still be filled. The input
    // names only the creature, and the switch goes to slot 1, the free one.
    State.Phase = BattlePhase::WaitingForPlayerSwitch;
    BattleSlotsUtils::FreeSlot(F, 1);
    Inputs::ForceSwitch(replace, F, {&Battle.Monsters[2], 1});
    EXPECT_EQ(Send(0, replace), std::vector<std::string>());
    EXPECT_EQ(Queued(), "2 into 1; ");
}

TEST(InputTests, SetsKeepWhatSixteenBitsHold) {
    // Each value is one bit, so duplicates merge and reading goes upward: 3, 1, 3 comes back as 1,
    // 3. The position counts modulo 32, which turns 33 into 1, while 16 and 20 lie above the
    // sixteen bits kept and vanish.
    const std::pair<std::vector<uint8_t>, std::vector<uint8_t>> cases[] = {
        {{3, 1, 3}, {1, 3}}, {{16, 20}, {}}, {{33}, {1}}, {{0, 15}, {0, 15}}};
    for (const auto& [given, read] : cases) {
        Input input;
        Inputs::EncodeValue(input.Targets, given);
        const SlotIds targets = Inputs::GetTargets(input);
        EXPECT_TRUE(std::ranges::equal(targets, read));
    }
}

}  // namespace
}  // namespace Ostrels

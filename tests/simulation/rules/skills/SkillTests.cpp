/*
 * Plays skills in a RulesBattle and compares damage, creature state and raised events with fixed
 * numbers. The damage tests call the skill definition directly, while the UseSkillTests put a
 * use-skill step into the frame and tick until no step is left. Creatures are looked up by index
 * but aimed at by slot: here slot 2 holds creature 3 and slot 3 holds creature 4.
 */
#include "simulation/rules/steps/BattleStepAsset.h"
#include "tests/simulation/rules/RulesBattle.h"

namespace Ostrels {

// Declared outside the unnamed namespace, so that it names the Ostrels class; inside, it would be
// a different type local to this file.
class StepUseSkill;

namespace {

constexpr AbilityFilter All = AbilityFilter::All;

// 20 power against one creature, with one thing different from the plain case.
TEST(DamageTests, FollowsTheTable) {
    struct Case {
        const char* Name;
        std::vector<const char*> Elements;  // of the target
        int Attack, Defense;
        bool Critical;
        AbilityFilter Filter;
        int Damage;
        AttackEffectiveness Effectiveness;
    };
    using enum AttackEffectiveness;
    // Percentages can be read off against the plain 20: attack 130 gives 26, or 30 % more, while
    // 400 stops at 30, or 50 % more. Earth in third place is ignored and still gives 20. With the
    // filter None the damage stays 20 despite earth, attack 400 and a critical hit, yet the
    // effectiveness is still reported.
    const Case cases[] = {
        {"plain", {"plain"}, 100, 100, false, All, 20, Normal},
        {"only default elements", {"default", "default"}, 100, 100, false, All, 20, Normal},
        {"super effective", {"earth"}, 100, 100, false, All, 30, SuperEffective},
        {"not very effective", {"water"}, 100, 100, false, All, 9, NotVeryEffective},
        {"super and normal", {"plain", "earth"}, 100, 100, false, All, 25, SuperNeutral},
        {"super and not very", {"earth", "water"}, 100, 100, false, All, 21, SuperNotVery},
        {"third element", {"plain", "plain", "earth"}, 100, 100, false, All, 20, Normal},
        {"strong attack", {"plain"}, 130, 100, false, All, 26, Normal},
        {"attack beyond the range", {"plain"}, 400, 100, false, All, 30, Normal},
        {"weak attack, rounded down", {"plain"}, 100, 130, false, All, 15, Normal},  // -24 % of 20 is -4.8
        {"no defense", {"plain"}, 100, 0, false, All, 10, Normal},
        {"critical", {"plain"}, 100, 100, true, All, 30, Normal},
        {"no parts", {"earth"}, 400, 100, true, AbilityFilter::None, 20, SuperEffective},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        RulesBattle battle;
        SimFrame& f = battle.F();
        battle.Monster(0).Attack = static_cast<uint16_t>(test.Attack);
        battle.Monster(3).Defense = static_cast<uint16_t>(test.Defense);
        f.Resolve(battle.Monster(3).Elements).Clear();
        for (const char* element : test.Elements)
            f.Resolve(battle.Monster(3).Elements)
                .Add(f.FindAssetByPath<ElementAsset>(std::string("element_") + element));
        battle.Tick();
        const SkillInstance& strike = battle.Skill(0, "strike");
        DamageResult result;
        // Computing damage must draw no random number; whether the hit is critical is passed in,
        // not rolled.
        EXPECT_EQ(battle.CountDraws([&] {
            result = strike.GetSkillDefinition(f)->GetDamage(f, strike, battle.Monsters[0], battle.Monsters[3],
                                                             test.Critical, true, test.Filter);
        }),
                  0);
        EXPECT_EQ(result.Damage, test.Damage);
        EXPECT_EQ(result.Effectiveness, test.Effectiveness);
    }
}

// Damage outside 16 bits must neither wrap to a kill nor to a scratch.
TEST(DamageTests, StaysWithinItsWidth) {
    // The first range would push the damage below 0, the second above 65535, the most that sixteen
    // bits hold. The range text is spliced into the configuration's JSON.
    for (const auto& [range, damage] : {std::pair{R"("globalModifierMin":-400,"globalModifierMax":-300)", 0},
                                        {R"("globalModifierMin":900000,"globalModifierMax":900000)", 65535}}) {
        RulesBattle battle({{"DamageConfigurations", R"({"id":"wild","baseDamage":10,)" + std::string(range) + "}"}});
        SimFrame& f = battle.F();
        f.GetSingleton<BattleConfig>()->DamageConfigAsset =
            f.FindAssetByPath<DamageConfigurationAsset>("damageConfiguration_wild");
        const SkillInstance& strike = battle.Skill(0, "strike");
        strike.GetSkillDefinition(f)->OnDealDamage(f, {}, battle.Monsters[0], battle.Monsters[3], strike, 1);
        // Damage held at 0 leaves the 100 HP whole, and damage held at 65535 takes them all.
        EXPECT_EQ(battle.Monster(3).GetHP(f), damage == 0 ? 100 : 0);
    }
}

TEST(DamageTests, BaseDamageIsCutBeforeThePower) {
    RulesBattle battle(
        {{"DamageConfigurations", R"({"id":"thirds","baseDamage":3,"globalModifierMin":0,"globalModifierMax":0})"},
         {"Abilities", R"({"id":"x","type":"SkillBasePower","arg1":80})"}});
    SimFrame& f = battle.F();
    f.GetSingleton<BattleConfig>()->DamageConfigAsset =
        f.FindAssetByPath<DamageConfigurationAsset>("damageConfiguration_thirds");
    battle.Wear(0, "x");
    const SkillInstance& strike = battle.Skill(0, "strike");
    // With both ends of the modifier range at 0, base damage and power are left to decide. The 29
    // holds while the base is rounded down before the power is applied; moving that rounding to
    // the end could change it.
    EXPECT_EQ(strike.GetSkillDefinition(f)
                  ->GetDamage(f, strike, battle.Monsters[0], battle.Monsters[3], false, true, All)
                  .Damage,
              29);
}

// --- Using skills ---

class UseSkillTests : public testing::Test {
protected:
    // Queues the skill as a step and ticks until it is worked off, collecting event names on the
    // way. A hung battle fails after 3000 ticks, but the fatal assertion leaves just this helper,
    // so the calling test goes on.
    void Use(RulesBattle& battle, int user, const char* skill, std::vector<uint8_t> slots) {
        BattleStepUseSkill state;
        state.SkillSlot = battle.Skill(user, skill).SkillSlot;
        state.Skill = battle.Skill(user, skill).Asset;
        state.SkillSource = battle.Monsters[user];
        state.TargetSlots = battle.F().AllocateList<uint8_t>();
        for (const uint8_t slot : slots) battle.F().Resolve(state.TargetSlots).Add(slot);
        BattleStepUtils::AddBattleStep<StepUseSkill>(battle.F(), {}, state);
        // Reset for each use, so Count and Timelines speak of the latest use alone.
        Timelines = 0;
        Events.clear();
        for (int ticks = 0; battle.F().ComponentCount<BattleStep>() > 0; ++ticks) {
            ASSERT_LT(ticks, 3000) << "the battle hangs";
            battle.Tick();
            for (const Event* event : battle.F().RaisedEvents()) {
                Events.push_back(event->Name());
                Timelines += event->Name() == std::string_view("OnSpawnTimeline");
            }
        }
        // One more tick follows after the last step is gone; events it raises are not recorded.
        battle.Tick();
    }
    int Count(std::string_view event) const {
        int count = 0;
        for (const std::string& name : Events) count += name == event;
        return count;
    }
    int Timelines = 0;
    std::vector<std::string> Events;
};

TEST_F(UseSkillTests, PaysHitsAndCoolsDown) {
    RulesBattle battle;
    Use(battle, 0, "strike", {2});
    EXPECT_EQ(battle.Describe(0), "hp 100 sp 3");
    EXPECT_EQ(battle.Describe(3), "hp 80 sp 5");
    EXPECT_EQ(battle.Skill(0, "strike").CooldownTurns, 2);
    EXPECT_TRUE(battle.F().Has<AttackTaken>(battle.Monsters[3]));
    EXPECT_EQ(Count("OnAttackHit"), 1);

    Use(battle, 0, "strike", {2});  // not yet
    // A skill on cooldown does nothing: neither the user's SP nor the target's HP moves.
    EXPECT_EQ(battle.Describe(0), "hp 100 sp 3");
    EXPECT_EQ(battle.Describe(3), "hp 80 sp 5");

    // The countdown skips the turn of the use.
    for (const int left : {2, 1, 0, 0}) {
        SkillInstance& strike = battle.Skill(0, "strike");
        strike.GetSkillDefinition(battle.F())->OnEndOfTurn(battle.F(), strike);
        // The fourth call finds 0 and must leave it there.
        EXPECT_EQ(strike.CooldownTurns, left);
    }
}

TEST_F(UseSkillTests, PlaysATimelineForEachHitWhileSomebodyStands) {
    RulesBattle battle;
    Use(battle, 0, "flurry", {2});
    EXPECT_EQ(battle.Describe(3), "hp 70 sp 5");
    EXPECT_EQ(Count("OnAttackHit"), 3);
    EXPECT_EQ(Timelines, 3);

    // Leaves 15 HP. A hit of flurry does 10, as three took 100 to 70 above, so the second one, 15
    // to 5 to 0, fells the creature and the third is not played.
    battle.Monster(4).ModifyHealth(battle.F(), -85, {}, false);
    Use(battle, 0, "flurry", {3});
    EXPECT_EQ(battle.Describe(4), "hp 0 sp 0 bench");
    EXPECT_EQ(Count("OnAttackHit"), 2);
}

TEST_F(UseSkillTests, AreTurnedAsideByAbilities) {
    struct Case {
        const char* Ability;
        int Wearer;
        std::vector<uint8_t> Slots;
        const char *User, *Target, *Neighbour;
    };
    // The user's SP tell how far the use got: 5 means that it was stopped before paying, 3 that it
    // was paid for, even where the target stayed unharmed. Reflecting returns 50 % of 20, which
    // takes the user to 90; recoil costs 25 % of 100, which takes it to 75. In the interception
    // row the strike aims at creature 3, but the wearer, creature 4, loses the 20.
    const Case cases[] = {
        {R"("type":"Stagger")", 0, {2}, "hp 100 sp 5", "hp 100 sp 5", "hp 100 sp 5"},
        {R"("type":"SkillDisabled","arg1":"damage")", 0, {2}, "hp 100 sp 5", "hp 100 sp 5", "hp 100 sp 5"},
        {R"("type":"MonsterPreventSkillHit")", 3, {2, 3}, "hp 100 sp 3", "hp 100 sp 5", "hp 80 sp 5"},
        {R"("type":"InterceptSkill")", 4, {2}, "hp 100 sp 3", "hp 100 sp 5", "hp 80 sp 5"},
        {R"("type":"MonsterSkillReflectDamage","arg1":50)", 3, {2}, "hp 90 sp 3", "hp 80 sp 5", "hp 100 sp 5"},
        {R"("type":"Recoil","arg1":0,"arg2":"percentage","arg3":25)",
         0,
         {2},
         "hp 75 sp 3",
         "hp 80 sp 5",
         "hp 100 sp 5"},
        {R"("type":"DefenseStrike")", 0, {9}, "hp 100 sp 5", "hp 100 sp 5", "hp 100 sp 5"},  // nobody there
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Ability);
        // Interception looks at the skill's aim itself; the others work for their wearer.
        const bool intercepts = std::string_view(test.Ability).find("Intercept") != std::string_view::npos;
        // For Stagger the pieces join to an ability x with the invoker self and the type Stagger;
        // for interception the invoker text stays empty.
        RulesBattle battle({{"Conditionals", R"({"id":"self","type":"HasRelation","arg1":"self"})"},
                            {"Abilities", std::string(R"({"id":"x","slot":{"invoker":")") + (intercepts ? "" : "self") +
                                              "\"}," + test.Ability + "}"}});
        battle.Wear(test.Wearer, "x");
        Use(battle, 0, "strike", test.Slots);
        EXPECT_EQ(battle.Describe(0), test.User);
        EXPECT_EQ(battle.Describe(3), test.Target);
        EXPECT_EQ(battle.Describe(4), test.Neighbour);
    }
}

// A rescued creature keeps 1 HP. What heals by damage done counts the damage as computed.
TEST_F(UseSkillTests, CountTheWholeDamageOfARescuedCreature) {
    RulesBattle battle(
        {{"Conditionals", R"({"id":"self","type":"HasRelation","arg1":"self"})"},
         {"Abilities", R"({"id":"x","type":"MonsterPreventFaint","arg1":"skill","slot":{"invoker":"self"}})"},
         {"Abilities", R"({"id":"y","type":"Vampirism","arg1":50,"slot":{"invoker":"self"}})"}});
    battle.Wear(3, "x");
    battle.Wear(0, "y");
    battle.Monster(0).ModifyHealth(battle.F(), -50, {}, false);
    battle.Monster(3).ModifyHealth(battle.F(), -95, {}, false);
    Use(battle, 0, "strike", {2});
    EXPECT_EQ(battle.Describe(3), "hp 1 sp 5");
    // Half of the computed 20 heals 50 to 60. Counting the 4 HP really lost, from 5 to 1, would
    // heal just 2.
    EXPECT_EQ(battle.Describe(0), "hp 60 sp 3");
}

}  // namespace
}  // namespace Ostrels

#include "common/json/JsonFile.h"
#include "simulation/rules/setup/BattleContent.h"
#include "tests/simulation/rules/RulesBattle.h"
#include "tests/simulation/rules/ShuffledContent.h"

namespace Ostrels {
namespace {

constexpr AbilityFilter All = AbilityFilter::All;

// What the hooks answer when creature 0 wears one ability. Every ability class with a number or a permission has a row.
// However far abilities push a stat, it stays a stat; and a maximum that grows wakes nobody up.
TEST(PassiveAbilityTests, StatsStayWithinTheirRange) {
    const RulesBattle::Items items = {
        {"Abilities", R"({"id":"weak","type":"MonsterStat","arg1":"attack","arg2":"value","arg3":-150})"},
        {"Abilities", R"({"id":"frail","type":"MonsterStat","arg1":"hp","arg2":"value","arg3":-150})"},
        {"Abilities", R"({"id":"hale","type":"MonsterStat","arg1":"hp","arg2":"value","arg3":400})"}};
    RulesBattle battle(items);
    for (const char* ability : {"weak", "frail"}) battle.Wear(0, ability);
    EXPECT_EQ(battle.Monster(0).GetAttack(battle.F()), 0);
    EXPECT_EQ(battle.Monster(0).GetMaxHP(battle.F()), 1);
    battle.Monster(0).Defeat(battle.F());
    battle.Wear(0, "hale");
    EXPECT_GT(battle.Monster(0).GetMaxHP(battle.F()), 300);
    EXPECT_EQ(battle.Monster(0).GetHP(battle.F()), 0);
}

// Creature 0 aims at 3; 4 stands at its side and 5 sits on the bench.
TEST(PassiveAbilityTests, TheFirstWhoCanStepsIn) {
    struct Case {
        std::vector<int> Wearers;
        bool Fainted;
        int NewTarget;  // -1: nobody
    };
    for (const Case& test :
         {Case{{5}, false, -1}, Case{{4}, true, -1}, Case{{4}, false, 4}, Case{{5, 4, 4}, false, 4}}) {
        const RulesBattle::Items items = {{"Abilities", R"({"id":"x","type":"InterceptSkill"})"}};
        RulesBattle battle(items);
        for (const int wearer : test.Wearers) battle.Wear(wearer, "x");
        if (test.Fainted) battle.Monster(4).Defeat(battle.F());
        EntityRef newTarget;
        AbilityUtils::AtMonsterSkillTargeted(battle.F(), {}, battle.Monsters[3], battle.Skill(0, "strike"), false,
                                             newTarget, AbilityFilter::All);
        EXPECT_EQ(newTarget, test.NewTarget < 0 ? EntityRef{} : battle.Monsters[test.NewTarget]);
        EXPECT_EQ(battle.F().ComponentCount<BattleStepRedirectAttackState>(), test.NewTarget < 0 ? 0 : 1)
            << "only a rescue that happens is shown";
    }
}

TEST(PassiveAbilityTests, AnswerTheirHooks) {
    using Ask = int (*)(RulesBattle&);
    BattleStepSourceData static decidedBy;
    const Ask attack = [](RulesBattle& b) {
        return b.Monster(0).GetStatsFiltered(b.F(), StatType::Attack, false, All);
    };
    const Ask speed = [](RulesBattle& b) { return b.Monster(0).GetStatsFiltered(b.F(), StatType::Speed, false, All); };
    const Ask power = [](RulesBattle& b) { return b.Skill(0, "strike").GetBasePower(b.F(), All); };
    const Ask cost = [](RulesBattle& b) { return b.Skill(0, "strike").GetSPCost(b.F(), All); };
    const Ask priority = [](RulesBattle& b) { return b.Skill(0, "strike").GetPriority(b.F(), All); };
    const Ask critical = [](RulesBattle& b) {
        const SkillInstance& skill = b.Skill(0, "strike");
        return skill.GetSkillDefinition(b.F())->GetCriticalChance(b.F(), skill, true, All);
    };
    const Ask combat = [](RulesBattle& b) {
        const SkillInstance& skill = b.Skill(0, "strike");
        return skill.GetSkillDefinition(b.F())->GetCombatModifier(b.F(), skill, b.Monsters[0], b.Monsters[3], true,
                                                                  All);
    };
    const Ask damage = [](RulesBattle& b) {
        return AbilityUtils::OnSkillModifyDamage(b.F(), 40, b.Skill(0, "strike"), b.Monsters[0], b.Monsters[3], true,
                                                 All);
    };
    const Ask canStrike = [](RulesBattle& b) -> int {
        return AbilityUtils::OnCanUseSkill(b.F(), b.Skill(0, "strike"), b.Monsters[0], decidedBy, true, All);
    };
    const Ask order = [](RulesBattle& b) {
        return AbilityUtils::OnSkillOrderCalculateBaseSpeed(b.F(), 50, b.Monsters[0], true, All);
    };
    const Ask spRecovery = [](RulesBattle& b) {
        return AbilityUtils::AtSkillAbilityModifySpRecovery(b.F(), 5, {}, b.Monsters[0], {}, true, All);
    };
    const Ask heal = [](RulesBattle& b) {
        return AbilityUtils::OnMonsterModifyHp(b.F(), {}, 40, b.Monsters[0], true, All);
    };
    const Ask miss = [](RulesBattle& b) -> int {
        return AbilityUtils::AtMonsterSkillUsedMiss(b.F(), b.Skill(0, "strike"), b.Monsters[0], decidedBy, true, All);
    };

    struct Case {
        const char* Ability;
        Ask Question;
        int Without, With;
    };
    const Case cases[] = {
        {R"("type":"MonsterStat","arg1":"attack","arg2":"percentage","arg3":-33)", attack, 100, 67},
        {R"("type":"MonsterStat","arg1":"attack","arg2":"value","arg3":7)", speed, 50, 50},
        {R"("type":"MonsterBaseStat","arg1":"speed","arg2":"value","arg3":1)", speed, 50, 1},
        {R"("type":"SkillBasePower","arg1":-30)", power, 20, 0},
        {R"("type":"Recoil","arg1":15,"arg2":"value","arg3":5)", power, 20, 35},
        {R"("type":"RevengeRush","arg1":1)", power, 20, 20},
        {R"("type":"SkillSpCost","arg1":-5)", cost, 2, 0},
        {R"("type":"SkillPriority","arg1":"add","arg2":2)", priority, 1, 3},
        {R"("type":"SkillPriority","arg1":"set","arg2":-4)", priority, 1, -4},
        {R"("type":"TwinkleToes")", priority, 1, 0},
        {R"("type":"SkillCriticalChance","arg1":"set","arg2":150)", critical, 0, 100},
        {R"("type":"TrickstersBlow","arg1":30,"arg2":0)", critical, 0, 30},
        {R"("type":"Blitz")", combat, 0, 50},
        {R"("type":"Piercing","arg1":20)", combat, 0, 25},
        {R"("type":"SkillDamageCaused","arg1":"percentage","arg2":20)", damage, 0, 8},
        {R"("type":"SkillDamageCaused","arg1":"value","arg2":300)", damage, 0, 20},
        {R"("type":"Avenger","arg1":10)", damage, 0, 0},
        {R"("type":"SkillDisabled")", canStrike, 1, 0},
        {R"("type":"SkillDisabled","arg1":"rest")", canStrike, 1, 1},
        {R"("type":"InvertSpeedSkillOrder")", order, 50, -50},
        {R"("type":"SkillAbilityModifySpRecovery","arg1":"set","arg2":0)", spRecovery, 5, 0},
        {R"("type":"MonsterHpRecovery","arg1":"percentage","arg2":-50)", heal, 0, -20},
        {R"("type":"Stagger")", miss, 0, 1},
        {R"("type":"TrickstersBlow","arg1":0,"arg2":100)", miss, 0, 1},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Ability);
        RulesBattle battle({{"Abilities", R"({"id":"x",)" + std::string(test.Ability) + "}"}});
        EXPECT_EQ(test.Question(battle), test.Without);
        battle.Wear(0, "x");
        EXPECT_EQ(test.Question(battle), test.With);
        EXPECT_EQ(battle.TakeLog(), std::vector<std::string>{});
    }
}

// Which of several answers counts.
TEST(PassiveAbilityTests, FoldTheAnswersOfSeveral) {
    struct Case {
        std::vector<int> Values;  // that replace a speed of 50
        int Result;
    };
    for (const Case& test : {Case{{50, 80, 60}, 80}, {{0, -20}, -20}, {{-20, 0}, 0}, {{0}, 0}, {{50}, 50}}) {
        RulesBattle::Items items;
        for (size_t i = 0; i < test.Values.size(); ++i)
            items.push_back({"Abilities", R"({"id":"x)" + std::to_string(i) +
                                              R"(","type":"MonsterBaseStat","arg1":"speed","arg2":"value","arg3":)" +
                                              std::to_string(test.Values[i]) + "}"});
        RulesBattle battle(items);
        for (size_t i = 0; i < test.Values.size(); ++i) battle.Wear(0, "x" + std::to_string(i));
        EXPECT_EQ(battle.Monster(0).GetStatsFiltered(battle.F(), StatType::Speed, true, All), test.Result);
    }
}

// The first ability that says yes decides. The others are not asked, but their conditions still draw.
TEST(PassiveAbilityTests, StopAskingOnceDecided) {
    RulesBattle battle(
        {{"Conditionals", R"({"id":"fastest","type":"MonsterHasStat","arg1":"speed_current","arg2":"greater"})"},
         {"Abilities", R"({"id":"first","type":"Stagger"})"},
         {"Abilities", R"({"id":"second","type":"Stagger","slot":{"container":"fastest"}})"}});
    battle.Wear(0, "first");
    battle.Wear(1, "second");
    BattleStepSourceData decidedBy;
    const auto misses = [&](bool readOnly) {
        return AbilityUtils::AtMonsterSkillUsedMiss(battle.F(), battle.Skill(0, "strike"), battle.Monsters[0],
                                                    decidedBy, readOnly, All);
    };
    const auto uses = [&](int monster) {
        const AccessoryInstance& accessory =
            battle.F().Resolve(battle.F().Get<Accessories>(battle.Monsters[monster])->List)[0];
        return accessory.Abilities.GetAbilityInstance(battle.F(), 0)
            .GetEntityUses(battle.F(), battle.Monsters[0], AbilityEntityParticipant::Invoker);
    };
    EXPECT_EQ(battle.CountDraws([&] { EXPECT_TRUE(misses(true)); }), 3);  // four creatures are shuffled
    EXPECT_EQ(decidedBy.GetOwnerEntityRef(), battle.Monsters[0]);
    EXPECT_EQ(uses(0), 0);
    misses(false);
    misses(false);
    EXPECT_EQ(uses(0), 2);
    EXPECT_EQ(uses(1), 0);
}

TEST(PassiveAbilityTests, ImmunityFollowsStatusOrCategory) {
    RulesBattle battle(
        {{"Abilities", R"({"id":"any_volatile","type":"MonsterStatusImmunity","arg1":"volatile"})"},
         {"Abilities", R"({"id":"no_chill","type":"MonsterStatusImmunity","arg1":"all","arg2":"chill"})"}});
    const auto immune = [&](const char* id) {
        StatusInstance status;
        IStatusDefinition* definition = nullptr;
        status.StatusAsset = StatusUtils::ToAsset(StatusDataReference(id));
        EXPECT_TRUE(status.TryGetDefinition(battle.F(), definition));
        status.Category = definition->GetCategory();
        return battle.Monster(0).IsImmuneToStatus(battle.F(), status, true, All);
    };
    battle.Wear(0, "any_volatile");
    EXPECT_TRUE(immune("dizzy"));
    EXPECT_FALSE(immune("burn"));
    battle.Wear(0, "no_chill");
    EXPECT_TRUE(immune("chill"));
    EXPECT_FALSE(immune("burn"));
}

// The index is made anew only when something changed; it must always be what a fresh one would be.
TEST(PassiveAbilityTests, IndexAlwaysEqualsAFreshOne) {
    RulesBattle battle(
        {{"Abilities", R"({"id":"x","type":"MonsterStat","arg1":"attack","arg2":"value","arg3":1})"},
         {"Abilities", R"({"id":"y","type":"RecoverMaxHp","slot":{"trigger":"on_start_turn","targets":"holder"}})"}});
    SimFrame& f = battle.F();
    const BattleStepSourceData source = battle.Source(3);
    const std::function<void()> changes[] = {
        [&] { battle.Wear(0, "x"); },
        [&] { battle.Wear(4, "y"); },
        [&] { f.Resolve(f.Get<Accessories>(battle.Monsters[0])->List)[0].Enabled = false; },
        [&] {
            int applied = 0;
            BoostInstance boost;
            f.Get<Boost>(battle.Monsters[1])->AddBoost(f, source, StatType::Attack, 2, applied, boost);
        },
        [&] {
            IStatusDefinition* definition = nullptr;
            StatusUtils::TryGetStatusDefinition(f, StatusUtils::ToAsset(StatusDataReference("dizzy")), definition);
            definition->AddStatus(f, battle.Monsters[5], source, 3);
        },
        [&] { ++battle.Status(5, "dizzy")->TurnsActive; },
        [&] { f.Get<Boost>(battle.Monsters[1])->Reset(f); },
    };
    for (const auto& change : changes) {
        change();
        battle.Tick();
        battle.Tick();  // until stats have settled
        const uint64_t kept = f.CalculateChecksum();
        f.Resolve(f.GetSingleton<AbilitiesCache>()->Sources).Clear();
        const int number = f.Number();
        for (const int system : {3, 4}) f.Context().Systems[system]->Update(f);  // abilities, then stats
        EXPECT_EQ(f.CalculateChecksum(), kept) << "after tick " << number;
    }
}

// The trigger of a skill's passive ability does nothing but ask its conditions, which may draw.
TEST(PassiveAbilityTests, OfASkillAskTheirConditionsWhenItIsUsed) {
    RulesBattle battle(
        {{"Abilities", R"({"id":"x","type":"Stagger"})"},
         {"Conditionals", R"({"id":"fastest","type":"MonsterHasStat","arg1":"speed_current","arg2":"greater"})"},
         {"Skills", R"({"id":"lucky","element":"","category":"status","rarity":"b","numberOfHits":1,
                            "target":"monster","spCost":0,"cooldown":0,"priority":0,"ab":[{"id":"x","invoker":"fastest"}]})"}});
    const auto* skill = battle.F().FindAssetByPath<SkillAsset>("skill_lucky");
    ASSERT_TRUE(skill);
    const BattleStepSourceData user = battle.Source(0);
    const auto use = [&] {
        skill->ApplyAbilities(battle.F(), {}, user, {user, user, {}, AbilityTrigger::OnMonsterUseSkillAbility});
    };
    EXPECT_EQ(battle.CountDraws(use), 3);  // for the order of the four creatures in battle
    EXPECT_EQ(battle.F().ComponentCount<BattleStep>(), 0);
}

// Stats and index are kept while nothing changes. A match in which both are made anew every tick must go the same way.
TEST(PassiveAbilityTests, WhatIsKeptIsWhatWouldBeMade) {
    BattleContent content;
    std::string problem;
    ASSERT_TRUE(content.TryLoad(CONTENT_DIR "/gamedata.json", problem)) << problem;
    DataTypeClasses classes;
    classes.Initialize();
    for (int seed = 1; seed <= 5; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        LogCapture log;  // shuffled abilities are often asked about what they don't know
        GameData shuffled;
        ASSERT_TRUE(shuffled.Initialize(ShuffledContent(seed)));
        RuntimeConfig config;
        config.Seed = seed;
        config.TimelineSpeed = 10;
        RandomGenerator random{static_cast<uint32_t>(seed)};
        auto setup = std::make_shared<BattleSetup>();
        setup->MatchType = "default";
        setup->PopulateWithRandomPlayers(shuffled, {{"a", "A", true}, {"b", "B", true}}, &random);
        config.BattleSetup = setup;
        const auto context = content.CreateContext(config, 0);
        const auto assets = std::make_shared<AssetDatabase>();
        BattleAssets::CreateDynamicAssets(*assets, shuffled);
        context->InitialAssets = assets;
        context->DeltaTime = FP::FromRatio(1, 10);  // a whole match takes some 2000 ticks
        const auto kept = context->CreateFrame(), fresh = context->CreateFrame();
        for (int tick = 0; tick < 2500; ++tick) {
            if (auto* index = fresh->GetSingleton<AbilitiesCache>()) {
                index->StatsSettled = false;
                fresh->Resolve(index->Sources).Clear();
            }
            for (const auto& frame : {kept.get(), fresh.get()}) {
                frame->DropEvents();
                frame->BeginTick(tick);
                frame->RunSystems();
            }
            if (tick % 100 == 0) {
                ASSERT_EQ(kept->CalculateChecksum(), fresh->CalculateChecksum()) << "tick " << tick;
            }
        }
        EXPECT_GT(kept->GetSingleton<BattleState>()->Turn, 0);
        BitStream out;
        kept->Serialize(out);
        const std::vector<uint8_t> bytes = out.TakeWritten();
        BitStream in(bytes);
        const auto restored = context->CreateFrame();
        restored->Serialize(in);
        EXPECT_EQ(kept->LiveAllocations(), restored->LiveAllocations()) << "something is never freed";
    }
}

}  // namespace
}  // namespace Ostrels

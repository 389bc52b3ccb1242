#include "simulation/rules/effects/Effects.h"
#include "tests/simulation/rules/RulesBattle.h"

namespace Ostrels {
namespace {

// Each conditional is asked about something creature 0 did or has; the ability that asks is held by creature 1, its
// ally.
TEST(ConditionalTests, SayWhetherTheyHold) {
    using MakeSource = BattleStepSourceData (*)(RulesBattle&);
    const MakeSource creature = [](RulesBattle& b) { return b.Source(0); };
    const MakeSource enemy = [](RulesBattle& b) { return b.Source(3); };
    const MakeSource skill = [](RulesBattle& b) { return b.Skill(0, "strike").GetSourceData(); };
    const MakeSource burn = [](RulesBattle& b) { return b.Status(0, "burn")->GetSourceData(); };
    const MakeSource boost = [](RulesBattle& b) {
        return b.F().Resolve(b.F().Get<Boost>(b.Monsters[0])->List)[0].GetSourceData();
    };
    const MakeSource nobody = [](RulesBattle&) { return BattleStepSourceData(); };

    struct Case {
        MakeSource Source;
        const char* Conditional;
        bool Holds;
        const char* Error;
    };
    const Case cases[] = {
        {creature, R"("type":"HasRelation","arg1":"ally")", true, ""},
        {creature, R"("type":"HasRelation","arg1":"self")", false, ""},
        {creature, R"("type":"HasRelation","arg1":"any")", true, ""},
        {enemy, R"("type":"HasRelation","arg1":"enemy")", true, ""},
        {enemy, R"("type":"HasRelation","arg1":"ally")", false, ""},
        {burn, R"("type":"HasCausedByRelation","arg1":"enemy")", true, ""},
        {creature, R"("type":"HasCausedToRelation","arg1":"self")", true, ""},
        {creature,
         R"("type":"MonsterStatIs","arg1":"hp_current","arg2":"less_or_equal","arg3":45,"arg4":"percentage","arg5":"hp_max")",
         true, ""},
        {creature, R"("type":"MonsterStatIs","arg1":"hp_current","arg2":"less","arg3":45,"arg4":"value")", false, ""},
        {creature, R"("type":"MonsterHasBoost","arg1":"attack","arg2":"greater","arg3":1)", true, ""},
        {creature, R"("type":"MonsterHasStatus","arg1":"equal","arg2":"burn")", true, ""},
        {creature, R"("type":"MonsterHasStatus","arg1":"not_equal","arg2":"unknown")", true, ""},
        {creature, R"("type":"MonsterHasStatusCategory","arg2":"volatile")", false, ""},
        {creature, R"("type":"MonsterHasElement","arg1":"equal","arg2":"plain","arg3":"primary")", true, ""},
        {creature, R"("type":"MonsterHasElement","arg1":"equal","arg2":"plain","arg3":"secondary")", false, ""},
        {creature, R"("type":"MonsterHasElement","arg1":"equal","arg2":"plain")", true, ""},
        {creature, R"("type":"InvokerCount","arg1":"less","arg2":1,"arg3":"battle")", true, ""},
        {skill, R"("type":"SkillIsCategory","arg1":"equal","arg2":"damage")", true, ""},
        {skill, R"("type":"SkillIsElement","arg1":"not_equal","arg2":"fire")", false, ""},
        {skill, R"("type":"SkillTargetNumber","arg1":"equal","arg2":"single")", true, ""},
        {burn, R"("type":"StatusIs","arg1":"equal","arg2":"burn")", true, ""},
        {burn, R"("type":"StatusIsCategory","arg1":"equal","arg2":"volatile")", false, ""},
        {boost, R"("type":"BoostIsType","arg1":"attack","arg2":"positive")", true, ""},
        {boost, R"("type":"BoostIsType","arg2":"negative")", false, ""},
        {boost, R"("type":"StatusIs","arg1":"equal","arg2":"burn")", false, "Invalid trigger source for StatusType x"},
        {creature, R"("type":"SkillIsElement","arg1":"equal","arg2":"fire")", false,
         "SkillElement conditional of id x used in a trigger that is not a skill trigger"},
        {nobody, R"("type":"MonsterHasStatus","arg1":"equal","arg2":"burn")", false,
         "Invalid source type for Conditional x"},
        {creature, R"("type":"CombinedType","arg1":"yes","arg2":"or","arg3":"no")", true, ""},
        {creature, R"("type":"CombinedType","arg1":"yes","arg2":"and","arg3":"no","arg4":"or","arg5":"yes")", true, ""},
        {creature, R"("type":"CombinedType","arg1":"yes","arg2":"and","arg3":"x")", false,
         "Combined conditionals are not supported in CombinedType x"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Conditional);
        RulesBattle battle({{"Conditionals", R"({"id":"yes","type":"HasRelation","arg1":"any"})"},
                            {"Conditionals", R"({"id":"no","type":"HasRelation","arg1":"self"})"},
                            {"Conditionals", R"({"id":"x",)" + std::string(test.Conditional) + "}"}});
        SimFrame& f = battle.F();
        battle.Monster(0).ModifyHealth(f, -55, {}, false);
        Effects::AddStatus(f, {}, battle.Monsters[0], StatusUtils::ToAsset(StatusDataReference("burn")), 2,
                           battle.Source(3));
        int applied = 0;
        BoostInstance added;
        f.Get<Boost>(battle.Monsters[0])->AddBoost(f, battle.Source(3), StatType::Attack, 2, applied, added);
        battle.TakeLog();

        const BattleStepSourceData source = test.Source(battle), holder = battle.Source(1);
        const EntityRef target = battle.Monsters[1];
        const TriggerEvent event{source, source, {&target, 1}};
        EXPECT_EQ(f.Conditionals()->Find("x")->IsValid(f, {source, holder, {}, event}), test.Holds);
        const std::vector<std::string> log = battle.TakeLog();
        EXPECT_EQ(log.empty() ? "" : log[0], *test.Error ? "error: " + std::string(test.Error) : "");
    }
}

// Whom an ability acts on, as indexes of creatures. Creature 0 holds it, 4 has fainted.
TEST(AbilityTargetTests, FindTheirCreatures) {
    struct Case {
        const char* Target;
        std::vector<int> Found;
        int Draws;
    };
    const Case cases[] = {
        {R"("arg1":"container","arg2":0,"arg3":"self","arg4":"on_battle")", {0, 1}, 0},
        {R"("arg1":"container","arg2":0,"arg3":"self","arg4":"on_battle","arg5":"exclude_reference")", {1}, 0},
        {R"("arg1":"container","arg2":0,"arg3":"other","arg4":"any")", {3, 5}, 0},
        {R"("arg1":"container","arg2":0,"arg3":"any","arg4":"on_bench")", {2, 5}, 0},
        {R"("arg1":"invoker","arg2":0,"arg3":"self","arg4":"on_battle","arg5":"only_reference")",
         {4},
         0},  // though fainted
        {R"("arg1":"invoker","arg2":0,"arg3":"self","arg4":"on_bench","arg5":"only_reference")", {}, 0},
        {R"("arg1":"target","arg2":0,"arg3":"self","arg4":"on_battle","arg5":"only_reference")", {}, 0},
        {R"("arg1":"container","arg2":9,"arg3":"self","arg4":"any","arg5":"exclude_reference")", {1, 2}, 1},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Target);
        RulesBattle battle(
            {{"AbilityTargets", R"({"id":"x","type":"MonsterTarget",)" + std::string(test.Target) + "}"}});
        SimFrame& f = battle.F();
        battle.Monster(4).Defeat(f);
        const BattleStepSourceData holder = battle.Source(0), invoker = battle.Source(4);
        const ListPtr<EntityRef> targets = f.AllocateList<EntityRef>();
        const int draws = battle.CountDraws([&] {
            f.AbilityTargets()->Find("x")->TryGetValidTargets(f, holder, {invoker, holder, {}}, targets);
        });
        std::vector<int> found;
        for (const EntityRef target : f.Resolve(targets))
            found.push_back(static_cast<int>(std::ranges::find(battle.Monsters, target) - battle.Monsters.begin()));
        std::ranges::sort(found);
        EXPECT_EQ(found, test.Found);
        EXPECT_EQ(draws, test.Draws);
    }
}

}  // namespace
}  // namespace Ostrels

#pragma once
#include <gtest/gtest.h>

#include "simulation/data/GameData.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/abilities/AbilityUtils.h"
#include "simulation/rules/abilities/DataUtils.h"
#include "simulation/rules/battlefield/BattleSlotsUtils.h"
#include "simulation/rules/effects/StatusUtils.h"
#include "simulation/rules/setup/BattleAssets.h"
#include "simulation/rules/setup/BattleSetup.h"
#include "simulation/rules/timelines/TimelinesAsset.h"
#include "tests/simulation/LogCapture.h"

namespace Ostrels {

// Two teams of three equal creatures, two of each in battle, and rules small enough to reckon with: 100 HP, 10 SP, 100
// attack and defense, speed 50. Nothing happens but what a test starts.
//
// The items of a test join the game data by fragment: {{"Abilities", R"({"id":"x","type":"Stagger"})"}}. An ability "x"
// can be worn: there is an accessory "x" for each, whose slot says what Slot(…) gives.
class RulesBattle {
public:
    using Items = std::vector<std::pair<std::string, std::string>>;

    RulesBattle() : RulesBattle(Items()) {}
    RulesBattle(const RulesBattle&) = delete;
    explicit RulesBattle(const Items& items) {
        _classes.Initialize();
        GameData data;
        EXPECT_TRUE(data.Initialize(MakeDocument(items)));
        auto assets = std::make_shared<AssetDatabase>();
        BattleAssets::CreateDynamicAssets(*assets, data);

        RuntimeConfig config;
        config.BattleSetup = std::make_shared<BattleSetup>(MakeSetup());
        _context = std::make_unique<BattleContext>(config, 0, MakeTimelines(), assets);
        _frame = std::make_unique<SimFrame>(*_context);
        for (int system = 8; system < 14; ++system) F().SetSystemEnabled(system, system == 9);  // only the steps
        Tick();
        for (auto [entity, monster] : F().Each<BattleMonster>()) Monsters.push_back(entity);
        for (const auto& [slot, monster] : {std::pair{0, 0}, {1, 1}, {2, 3}, {3, 4}})
            BattleSlotsUtils::UseSlot(F(), static_cast<uint8_t>(slot), Monsters[monster]);
        F().GetSingleton<BattleState>()->Turn = 5;
        Tick();
    }

    SimFrame& F() { return *_frame; }
    std::vector<std::string> TakeLog() { return _log.Take(); }
    void Tick() {
        F().DropEvents();
        F().BeginTick(F().Number() + 1);
        if (auto* index = F().GetSingleton<AbilitiesCache>()) index->StatsSettled = false;  // tests write to base stats
        F().RunSystems();
    }
    // Until every step is done.
    void Finish() {
        for (int ticks = 0; F().ComponentCount<BattleStep>() > 0; ++ticks) {
            ASSERT_LT(ticks, 3000) << "the battle hangs";
            Tick();
        }
        Tick();
    }

    void EndTurn() {
        Tick();
        const BattleStepSourceData nobody;
        AbilityUtils::OnTrigger(F(), {}, nobody, nobody, {}, AbilityTrigger::OnEndOfTurn);
        Finish();
    }

    BattleMonster& Monster(int index) { return *F().Get<BattleMonster>(Monsters[index]); }
    BattleStepSourceData Source(int index) { return DataUtils::MonsterSource(Monsters[index]); }
    SkillInstance& Skill(int monster, std::string_view id) {
        for (SkillInstance& skill : F().Resolve(Monster(monster).Skills))
            if (skill.GetSkillDefinition(F())->Id() == id) return skill;
        throw std::runtime_error("no such skill");
    }
    StatusInstance* Status(int monster, const std::string& id) {
        StatusInstance* status = nullptr;
        StatusUtils::TryGetStatus(F(), StatusUtils::ToAsset(StatusDataReference(id)), Monsters[monster], status);
        return status;
    }

    void Wear(int monster, const std::string& ability) {
        AccessoryInstance accessory;
        accessory.Enabled = true;
        accessory.Asset = F().FindAssetByPath<AccessoryAsset>("accessory_" + ability);
        accessory.OwnerRef = Monsters[monster];
        ASSERT_TRUE(accessory.Asset) << ability;
        F().Get<Accessories>(Monsters[monster])->AddAccessory(F(), accessory);
        Tick();
    }
    // Fires the trigger that worn effects wait for, invoked by a creature.
    void Fire(int invoker, std::vector<int> contextTargets = {}) {
        const ListPtr<EntityRef> targets = F().AllocateList<EntityRef>();
        for (const int target : contextTargets) F().Resolve(targets).Add(Monsters[target]);
        AbilityUtils::OnTrigger(F(), {}, Source(invoker), Source(invoker), targets, AbilityTrigger::OnStartTurn);
        F().Free(targets);
    }

    // How many random numbers the call draws.
    template <class Call>
    int CountDraws(Call call) {
        RandomGenerator counted = F().RNG();
        call();
        for (int draws = 0; draws < 100; ++draws, counted.Next(0, 2))
            if (counted.State == F().RNG().State) return draws;
        return -1;
    }

    // "hp 70 sp 5 attack+1 burn" for what differs from a fresh creature.
    std::string Describe(int index) {
        const BattleMonster& monster = Monster(index);
        std::string text = "hp " + std::to_string(monster.GetHP(F())) + " sp " + std::to_string(monster.GetSP(F()));
        static const std::pair<StatType, const char*> stats[] = {{StatType::Attack, " attack"},
                                                                 {StatType::Defense, " defense"},
                                                                 {StatType::Speed, " speed"},
                                                                 {StatType::HP, " HP"}};
        for (const auto& [stat, name] : stats)
            if (const int boost = monster.GetBoost(F(), stat))
                text += name + std::string(boost > 0 ? "+" : "") + std::to_string(boost);
        StatusUtils::Iterate(
            F(), Monsters[index], [&](const StatusInstance& status, const IStatusDefinition& definition) {
                text += " " + definition.Id() + (status.TurnDuration ? ":" + std::to_string(status.TurnDuration) : "");
            });
        if (!F().Has<OnBattle>(Monsters[index])) text += " bench";
        return text;
    }

    std::vector<EntityRef> Monsters;  // 0, 1 in battle, 2 on the bench; 3, 4 and 5 of the other team

    static std::string MakeDocument(const Items& items);
    static BattleSetup MakeSetup();
    static std::shared_ptr<AssetDatabase> MakeTimelines();

private:
    LogCapture _log;
    DataTypeClasses _classes;
    std::unique_ptr<BattleContext> _context;
    std::unique_ptr<SimFrame> _frame;
};

}  // namespace Ostrels

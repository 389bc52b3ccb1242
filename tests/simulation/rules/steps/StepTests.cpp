/*
 * Drives battle steps through a probe that records each update, then compares the record with one
 * expected line of text. A test adds steps with Add, may replace the probe's Act to decide when a
 * step is done, and lets Run tick the battle. Letters follow the order of the Add calls, and ticks
 * count from the making of the fixture. The last two tests need no probe: one asks for an unknown
 * step class, the other lets fainted creatures leave the battle.
 */
#include "simulation/rules/steps/BattleStepAsset.h"
#include "tests/simulation/rules/RulesBattle.h"

namespace Ostrels {
namespace {

// Writes down when it is updated: "name:phase@tick". A step is named by its place in the list of steps made.
struct Probe : BattleStepAsset {
    std::vector<EntityRef> Steps;
    std::string Seen;
    // True ends the step. After false it is updated again with the next phase.
    std::function<bool(EntityRef stepRef, BattleStep& step)> Act = [](EntityRef, BattleStep&) { return true; };

    bool OnUpdate(SimFrame& f, EntityRef stepRef, BattleStep& step) override {
        const auto name = static_cast<char>('A' + (std::find(Steps.begin(), Steps.end(), stepRef) - Steps.begin()));
        Seen += std::string(Seen.empty() ? "" : " ") + name + std::to_string(step.Phase) + "@" +
                std::to_string(f.Number() - Start);
        return Act(stepRef, step);
    }
    int Start = 0;
};

struct StepTests : ::testing::Test {
    RulesBattle Battle;
    SimFrame& F = Battle.F();
    std::shared_ptr<Probe> Steps = std::make_shared<Probe>();

    StepTests() {
        Steps->Path = "Probe";
        F.AddAsset(Steps);
        Steps->Start = F.Number();
    }
    EntityRef Add(EntityRef parent = {}) {
        return Steps->Steps.emplace_back(BattleStepUtils::AddBattleStep<Probe>(F, parent));
    }
    std::string Run(int ticks = 12) {
        while (ticks-- > 0) Battle.Tick();
        return Steps->Seen;
    }
};

TEST_F(StepTests, AParentGoesOnThreeTicksAfterItStartedASubStep) {
    const EntityRef parent = Add();
    Steps->Act = [&](EntityRef stepRef, BattleStep& step) {
        if (stepRef != parent) return true;
        // B is made in phase 0 at tick 1 and ends at tick 2, yet the parent's phase 1 comes only
        // at tick 4.
        if (step.Phase == 0) Add(parent);
        return step.Phase == 1;
    };
    EXPECT_EQ(Run(), "A0@1 B0@2 A1@4");
    EXPECT_EQ(F.ComponentCount<BattlePhaseBlocker>(), 0);
}

TEST_F(StepTests, SiblingsRunInTurnUnlessTheyAreParallel) {
    const EntityRef parent = Add();
    for (int i = 0; i < 3; ++i) Add(parent);
    // Index 1 is B, the first child. Being parallel, it lets C run in the same tick. C is not
    // parallel, so D waits until tick 4, and the parent comes last.
    F.Add<BattleStepParallel>(Steps->Steps[1]);
    EXPECT_EQ(Run(), "B0@1 C0@1 D0@4 A0@6") << "a parallel step that is destroyed ends the tick's turn";
}

TEST_F(StepTests, SubStepsAreHeldWhileTheirParentBlocksThem) {
    const EntityRef parent = Add();
    Steps->Act = [&](EntityRef stepRef, BattleStep& step) {
        if (stepRef != parent) return true;
        if (step.Phase == 0) Add(parent);
        // The block is set anew in each update: on in phases 0 and 1, off in phase 2. So B, added
        // at tick 1, first runs at tick 4.
        step.BlockChildSteps = step.Phase < 2;
        return step.Phase == 2;
    };
    EXPECT_EQ(Run(), "A0@1 A1@2 A2@3 B0@4");
}

TEST_F(StepTests, StoppingAllStepsInTheMiddleOfOneEndsThemAll) {
    const EntityRef parent = Add();
    Add(parent);
    Add();
    Steps->Act = [&](EntityRef, BattleStep&) {
        // B comes first because its parent waits for it. Neither A nor the separate step C may be
        // updated after this.
        BattleStepUtils::StopAllSteps(F);
        return true;
    };
    EXPECT_EQ(Run(), "B0@1");
    EXPECT_EQ(F.ComponentCount<BattleStep>(), 0);
}

TEST_F(StepTests, AnOrphanGoesWithoutAnUpdate) {
    const EntityRef parent = Add();
    Add(parent);
    BattleStepUtils::DestroyStep(F, parent);
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(F.ComponentCount<BattleStep>(), 0);
}

TEST_F(StepTests, AnUnknownClassMakesNoStep) {
    EXPECT_FALSE(BattleStepUtils::AddBattleStep(F, "NoSuchStep"));
    EXPECT_EQ(Battle.TakeLog(), std::vector<std::string>{"error: Failed to find Battle Step asset NoSuchStep"});
}

// One faint step takes everybody who fainted in battle, in the order given.
TEST_F(StepTests, FaintedCreaturesLeaveTogether) {
    for (const int monster : {0, 2, 4}) Battle.Monster(monster).Defeat(F);
    EXPECT_TRUE(BattleStepAsset::CheckMonstersFaint(F, {}, {}, true));
    EXPECT_EQ(F.ComponentCount<BattleStep>(), 1);
    Battle.Finish();
    EXPECT_EQ(Battle.Describe(0), "hp 0 sp 0 bench");
    EXPECT_EQ(Battle.Describe(4), "hp 0 sp 0 bench");
    // The creatures are still down, but a second check must find nobody new, or they would be sent
    // away twice.
    EXPECT_FALSE(BattleStepAsset::CheckMonstersFaint(F, {}, {}, true));
}

}  // namespace
}  // namespace Ostrels

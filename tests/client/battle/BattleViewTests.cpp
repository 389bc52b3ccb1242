/*
 * Plays battles in the running game and checks that the views follow the simulation, that being
 * shown does not change the simulation, and that a player's choices reach it. Each test starts its
 * own battle through the base fixture and runs frames until the view's state, the selector or a
 * model gets to the awaited point. Bots fight each other in all tests but the one about choices,
 * where the test itself plays "me".
 */
#include "client/battle/creatures/MonsterModel.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/view/BattleScenario.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/BattleAssetsUtils.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/Template.h"
#include "framework/services/ConfigurationsManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "tests/client/battle/BattleApplication.h"

namespace Ostrels {
namespace {

class BattleViewTest : public BattleSceneTest {
protected:
    // Returns null for a creature that has no view, which is the normal case for those waiting
    // outside the battle.
    MonsterView* ViewOf(SimKit::EntityRef monster) {
        MonsterView* view = nullptr;
        Core::GetModule<EntityViewModule>()->TryGetEntityView(monster, view);
        return view;
    }
};

TEST_F(BattleViewTest, CreaturesStandOnTheirSidesAndTheMatchDoesNotNoticeThatItIsSeen) {
    ASSERT_TRUE(StartBattle(false));
    ASSERT_TRUE(RunUntilPhase(BattlePhase::Waiting));
    World->RunFrames(2);
    EXPECT_TRUE(View().IsSpectating());
    ASSERT_EQ(View().State().Teams.size(), 2u);
    int seen = 0;
    for (const BattleTeamStatePtr& team : View().State().Teams) {
        for (const BattleMonsterStatePtr& monster : team->Monsters) {
            MonsterView* const view = ViewOf(monster->EntityRef);
            // A view must exist exactly for the creatures on the battlefield: a missing view fails
            // here, and so does one left over from a creature that has gone.
            EXPECT_EQ(view != nullptr, monster->IsOnBattle) << monster->Name;
            if (!view) continue;
            ASSERT_TRUE(view->MonsterModel()) << monster->Key;
            ++seen;
            EXPECT_EQ(view->Owner().Position().x < 0, team->IsLocalTeam);
            EXPECT_EQ(view->IsOnLocalTeam(), team->IsLocalTeam);
            ITransformReferenceProvider::TransformReference spine;
            EXPECT_TRUE(view->TryGetTransformReference("spine_center", spine));
            EXPECT_NEAR(spine.Position.x, view->Owner().Position().x, 4);
            EXPECT_GT(spine.Position.y, 1);
            EXPECT_TRUE(view->TryGetTransformReference("team_center", spine)) << "places of the stage count, too";
        }
    }
    // The checks above are skipped for creatures without a view, so this makes sure that they ran
    // at least twice.
    EXPECT_GE(seen, 2);

    // Replaced creatures leave, new ones come.
    ASSERT_TRUE(RunUntil([&] { return View().State().CurrentState.Turn >= 2; }));
    const SimFrame& shown = Frame();
    BattleContext::Assets authored = BattleAssetsUtils::GetAuthoredAssets();
    BattleContext::Assets data = BattleAssetsUtils::GetInitialAssets(SimulationParameters::GameMode::Local);
    // Computes the same match a second time without any views, from the same configuration, player
    // count and assets, and advances it to the tick that is on screen. No input is handed to it,
    // which suits a battle of bots. Equal checksums then show that the views changed nothing in
    // the simulation.
    SimKit::Session unseen(std::make_unique<BattleContext>(shown.Config(), shown.PlayerCount(), authored, data), {});
    unseen.AdvanceTicks(shown.Number());
    EXPECT_EQ(unseen.VerifiedFrame().Number(), shown.Number());
    EXPECT_EQ(unseen.VerifiedFrame().CalculateChecksum(), Frame().CalculateChecksum());
    for (const Engine::LogMessage& message : Log.Messages)
        EXPECT_LT(message.Level, Engine::LogLevel::Error) << message.Text;
}

TEST_F(BattleViewTest, DefeatedFlyersLieOnTheGroundUntilTheyMoveAgain) {
    ASSERT_TRUE(StartBattle(false));
    // The model is created on its own, without a creature of the match behind it, so that only the
    // animations set here move it.
    Engine::SceneObject* const object =
        World->Instantiate(World->Assets().Find<Engine::Template>("battle/models/kitewisp"));
    ASSERT_TRUE(object);
    World->RunFrames(2);
    const MonsterModel& model = *object->Get<MonsterModel>();
    const auto height = [&model] { return model.Model()->LocalPosition().y; };
    model.SkeletonAnimation()->State().Set(0, "faint", false);
    EXPECT_TRUE(RunUntil([&] { return height() < -1; }));
    model.SkeletonAnimation()->State().Set(0, "idle", true);
    // The comparison is exact: the model has to settle at its original height and not just come
    // near it.
    EXPECT_TRUE(RunUntil([&] { return height() == 0; }));
}

TEST_F(BattleViewTest, ThePlayersChoicesReachTheMatch) {
    ASSERT_TRUE(StartBattle(true));
    ASSERT_TRUE(RunUntilPhase(BattlePhase::Waiting));
    BattleMonsterSelector& selector = View().MonsterSelector();
    EXPECT_FALSE(View().IsSpectating());
    // The battle being in the waiting phase is not enough; the selector has to ask for a skill
    // before SelectedMonster is read.
    ASSERT_TRUE(RunUntil([&] { return selector.Mode == SelectorMode::SelectSkill; }));
    const SimKit::EntityRef own = selector.SelectedMonster;
    BattleMonsterState* state = nullptr;
    ASSERT_TRUE(View().State().TryGetMonster(own, state));
    EXPECT_TRUE(state->IsLocalTeam);

    // Not of creatures of the other side.
    for (const BattleTeamStatePtr& team : View().State().Teams) {
        if (team->IsLocalTeam) continue;
        // A skill for a creature of the other team must be turned down, which shows in the pending
        // input keeping type 0.
        View().Input().SelectSkill(Frame(), team->Monsters.front()->EntityRef, 0);
        EXPECT_EQ(View().Input().Pending().Type, 0);
    }

    // The first skill that can hit somebody else.
    std::vector<InputType> sent;
    // Subscribed after the refused attempts, so that the list starts with the player's own choice.
    View().OnSendInput.Add([&](InputType type) { sent.push_back(type); });
    const BattleMonster& record = *Frame().Get<BattleMonster>(own);
    uint8_t slot = 0;
    // The loop ends at the first damage skill aimed at the other team, with its slot number in
    // slot. TryGetSkill returning false ends it after the last skill.
    for (SkillAsset* skill = nullptr; record.TryGetSkill(Frame(), slot, skill); ++slot)
        if (skill->Category() == SkillCategory::Damage && skill->Target() == SkillTarget::MonsterTeamOther) break;
    View().Input().SelectSkill(Frame(), own, slot);
    // Choosing a skill with a target does not finish the choice; the selector first moves on to
    // the targets and lists the valid slots.
    ASSERT_TRUE(RunUntil([&] { return selector.Mode == SelectorMode::SelectSkillTarget; }));
    ASSERT_FALSE(selector.ValidSlotTargets.empty());
    const uint8_t target = *selector.ValidSlotTargets.begin();
    ASSERT_TRUE(selector.SelectSkillTargets(std::vector<uint8_t>{target}));
    // Exactly two inputs are due, first the skill and then its targets.
    ASSERT_TRUE(RunUntil([&] { return sent.size() == 2; }));
    EXPECT_EQ(sent, (std::vector<InputType>{InputType::SelectSkill, InputType::SelectSkillTargets}));
    // Looks the creature up anew on each call, and turns true when the simulation's answer has
    // come back into the view's state.
    const auto isQueued = [&] {
        BattleMonsterState* monster = nullptr;
        return View().State().TryGetMonster(own, monster) && monster->HasQueuedAction;
    };
    EXPECT_TRUE(RunUntil(isQueued));
}

TEST_F(BattleViewTest, AMissingModelIsToldOnceAndTheBattleGoesOn) {
    // The templates must be broken before the game starts, as they could otherwise already be
    // loaded intact.
    for (const char* creature : {"kilnox", "emberwick", "puddlum", "brinejack", "thistlop", "bramblehog", "gravelisk"})
        Replace(std::string("templates/battle/models/") + creature + ".json", "{ broken");
    ASSERT_TRUE(StartBattle(false));
    ASSERT_TRUE(RunUntil([&] { return View().State().CurrentState.Turn >= 1; }));
    std::map<std::string, int> told;
    // Counts equal messages by their full text, so that each missing asset has its own number.
    for (const Engine::LogMessage& message : Log.Messages)
        if (message.Text.find("Can't find monster asset") != std::string::npos) ++told[message.Text];
    EXPECT_FALSE(told.empty());
    for (const auto& [text, count] : told) EXPECT_LE(count, 2) << text;  // once for each time that it comes in
}

}  // namespace
}  // namespace Ostrels

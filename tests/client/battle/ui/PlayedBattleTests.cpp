// Battles as a person fights them: from the menu, by taps and drags, and back.
#include "client/GameCore.h"
#include "client/battle/creatures/MonsterView.h"
#include "client/battle/ui/BattleActionController.h"
#include "client/battle/ui/BattleSkillCardUI.h"
#include "client/battle/ui/BattleSwitchMenuUI.h"
#include "client/battle/ui/BattleUIController.h"
#include "client/battle/view/BattleViewController.h"
#include "client/battle/view/EntityViewModule.h"
#include "client/match/session/BattleSimulation.h"
#include "client/match/session/LocalBattleController.h"
#include "client/state/user/Teams.h"
#include "client/state/user/User.h"
#include "framework/ui/camera/CameraManager.h"
#include "simulation/rules/abilities/AbilityAssets.h"
#include "simulation/rules/battlefield/SimFrame.h"
#include "tests/client/GameApplication.h"

namespace Ostrels {
namespace {

using Engine::TouchPhase;
using CardState = IActionButton::State;

// The fixture drives the real client through touches and scene paths and reads results back from
// the battle controllers. StartPractice must succeed before the other helpers are used, since the
// accessors dereference the battle controller without a check.
class PlayedBattleTest : public GameStartTest {
protected:
    static constexpr const char* EndTurn = "hud/safe/turn/end_turn_pivot/end_turn";
    static constexpr const char* Glossary = "hud/safe/words/glossary";

    // Goes through login to the menu by taps, but starts the battle itself through
    // LocalBattleController, with the first team in the user's list. That list must not be empty,
    // because front() is taken unchecked. Returns false at the first stage that does not come
    // about.
    bool StartPractice() {
        Start();
        if (!OpensNode("scenes/Login") || !Tap("login_screen/login") || !OpensNode("scenes/Menu")) return false;
        const std::string& team = GameCore::User()->Teams().List().front()->Id;
        if (!Core::GetModule<LocalBattleController>()->StartPracticeBattle(team, false)) return false;
        // The controller is tested before BattleStarted, because that dereferences it and the
        // controller need not exist yet in the first frames.
        return RunUntil([&] { return GameCore::BattleViewController() && BattleStarted(); });
    }
    bool BattleStarted() { return View().State().Initialized && Selector().Mode == SelectorMode::SelectSkill; }

    BattleViewController& View() { return *GameCore::BattleViewController(); }
    BattleMonsterSelector& Selector() { return View().MonsterSelector(); }
    BattlePhase Phase() { return View().State().CurrentState.Phase; }
    // The cast must match the controller's real type: with another type it gives null, and the
    // dereference here is undefined.
    BattleActionController& Actions() { return *dynamic_cast<BattleActionController*>(View().ActionController()); }
    BattleUIController::State Screen() {
        return dynamic_cast<BattleUIController*>(View().UIController())->CurrentState();
    }

    // Repeats the tap until the inspector accepts it, so a button that becomes available some
    // frames later is still hit. Code that expects a tap to be refused calls the inspector
    // directly instead, as Play does.
    bool Tap(const std::string& path) {
        return RunUntil([&] { return Engine::Inspector(*World).Tap(path); });
    }
    // Each touch event gets a frame of its own, so a Began and an Ended at the same pixel are not
    // fed within one frame.
    void Touch(int finger, TouchPhase phase, glm::vec2 pixel) {
        World->Input.FeedTouch(finger, phase, pixel);
        World->RunFrame(0.02f);
    }
    // Finds a pixel where the selector's own hit test answers with this creature. It tries the
    // middle first, then offsets around it: 5 values of x times 4 of y, 20 points in all. If none
    // hits, the middle is returned; without a view or a main camera the result is {0, 0}.
    glm::vec2 PixelOf(SimKit::EntityRef monster) {
        MonsterView* view = nullptr;
        CameraManager::CameraObject* camera = nullptr;
        if (!Core::GetModule<EntityViewModule>()->TryGetEntityView(monster, view) ||
            !Core::CameraManager()->TryGetCameraObject("main", camera))
            return {0, 0};
        const glm::vec2 middle =
            camera->Camera()->View().WorldToScreen(view->GetMiddlePoint(), glm::vec2(World->Screen.Size));
        // Another creature may stand in front of it.
        SimKit::EntityRef touched;
        for (const int x : {0, -40, 40, -80, 80}) {
            for (const int y : {0, 50, -50, 90})
                if (Selector().CheckTouchMonster(middle + glm::vec2(x, y), touched) && touched == monster)
                    return middle + glm::vec2(x, y);
        }
        return middle;
    }
    // Gives null for a card that is absent or inactive, so callers must check it or know that the
    // slot is in use.
    BattleSkillCardUI* Card(int slot) {
        const Engine::SceneObject* card = World->Find("hud/safe/user/cards/strip/card_" + std::to_string(slot));
        return card && card->IsActive() ? card->Get<BattleSkillCardUI>() : nullptr;
    }
    glm::vec2 PixelOf(const BattleSkillCardUI& card) { return glm::vec2(card.Owner().PointToWorld({0, 0, 0})); }
    /// The first that can be used; skills of that kind first.
    int FindCard(SkillCategory wanted) {
        // Slots are counted down from 5 to 1, and the first one of the wanted kind is returned at
        // once. Otherwise "other" is overwritten on each usable card and ends as the lowest: with
        // 4 and 2 usable and neither of the wanted kind, the answer is 2. Without a usable card it
        // is -1, and slot 0 is not considered, hence the "> 0" tests in the callers.
        SimFrame* frame = nullptr;
        GameCore::BattleSimulation()->TryGetFrame(frame, false);
        const BattleMonster* monster = frame->Get<BattleMonster>(Selector().SelectedMonster);
        int other = -1;
        for (int slot = 5; slot > 0; --slot) {
            SkillAsset* skill = nullptr;
            // The null check has to come first, because an inactive slot has no card to ask for
            // its state.
            if (!Card(slot) || Card(slot)->CurrentState() != CardState::Enabled ||
                !monster->TryGetSkill(*frame, slot, skill))
                continue;
            if (skill->Category() == wanted) return slot;
            other = slot;
        }
        return other;
    }
    bool WaitForMode(SelectorMode mode) {
        return RunUntil([&] { return Selector().Mode == mode; });
    }
    // With no valid targets this is a default EntityRef, which does not stand for a creature of
    // the battle.
    SimKit::EntityRef FirstTarget() {
        return Selector().ValidMonstersTargets.empty() ? SimKit::EntityRef() : *Selector().ValidMonstersTargets.begin();
    }

    void DragCard(int slot, glm::vec2 to) {
        const glm::vec2 from = PixelOf(*Card(slot));
        Touch(1, TouchPhase::Began, from);
        // Dividing by 12.0f keeps the fraction; an integer division would leave the finger at the
        // start until step 12 and then jump.
        for (int step = 1; step <= 12; ++step) Touch(1, TouchPhase::Moved, from + (to - from) * (step / 12.0f));
        // Holds the finger at the goal for six more frames, shifting x by 0 and 1 pixel in turn,
        // so that Moved events keep arriving before the release.
        for (int step = 0; step < 6; ++step) Touch(1, TouchPhase::Moved, to + glm::vec2(step % 2, 0));
        Touch(1, TouchPhase::Ended, to);
    }
    /// Aims a card at somebody: by two taps or by a drag.
    bool Act(int slot, bool byDrag) {
        // Both ways start from an active card in SelectSkill mode and count as done once the
        // selector reports ActionQueued. The turn is not ended here; Play taps EndTurn afterwards.
        if (!byDrag) {
            Touch(1, TouchPhase::Began, PixelOf(*Card(slot)));
            Touch(1, TouchPhase::Ended, PixelOf(*Card(slot)));
            if (!WaitForMode(SelectorMode::SelectSkillTarget)) return false;
            const glm::vec2 target = PixelOf(FirstTarget());
            Touch(1, TouchPhase::Began, target);
            Touch(1, TouchPhase::Ended, target);
        } else {
            const glm::vec2 from = PixelOf(*Card(slot));
            Touch(1, TouchPhase::Began, from);
            // Nine steps of 12 pixels raise the card by 108 pixels, which has to be enough for the
            // selector to start asking for a target.
            for (int step = 1; step <= 9; ++step) Touch(1, TouchPhase::Moved, from + glm::vec2(0, 12 * step));
            if (!WaitForMode(SelectorMode::SelectSkillTarget)) return false;
            // The target's pixel is worked out after the mode has changed, because the camera
            // moves once a card is chosen and an earlier pixel could be out of date.
            const glm::vec2 target = PixelOf(FirstTarget());
            Touch(1, TouchPhase::Moved, target);
            Touch(1, TouchPhase::Ended, target);
        }
        return RunUntil([&] { return Selector().Mode == SelectorMode::ActionQueued; });
    }
    bool IsGlossaryOpen() { return World->Find(Glossary)->IsActive(); }
    // The ASSERT macros need a void function and leave just this helper when they fail. The
    // calling test therefore wraps the call in ASSERT_NO_FATAL_FAILURE to stop as well.
    void ReadGlossary() {
        ASSERT_TRUE(Tap("hud/safe/read"));
        World->RunFrames(15, 0.02f);
        ASSERT_TRUE(IsGlossaryOpen());
        // Taps card 0 while the glossary covers it. If the touch got through, the mode could
        // change to SelectSkillTarget.
        Touch(1, TouchPhase::Began, PixelOf(*Card(0)));
        Touch(1, TouchPhase::Ended, PixelOf(*Card(0)));
        World->RunFrames(15, 0.02f);
        EXPECT_EQ(Selector().Mode, SelectorMode::SelectSkill) << "the cards behind it are out of reach";
        ASSERT_TRUE(Tap(std::string(Glossary) + "/close"));
        EXPECT_FALSE(IsGlossaryOpen());
    }
    // Covers the switch that a player asks for from the hand, as opposed to the forced one that
    // Play answers when a creature has to be replaced.
    void SwitchWithoutACard() {
        ASSERT_TRUE(Tap("hud/safe/user/cards/swap/button"));
        ASSERT_TRUE(Tap("switch/safe/team/item_2"));
        ASSERT_TRUE(Tap("switch/safe/manual/swap"));
        // The pending switch must be registered before the turn is ended, or the turn could close
        // without it.
        ASSERT_TRUE(RunUntil([&] { return Selector().SelectedMonsterHasPendingSwitch; }));
        ASSERT_TRUE(Tap(EndTurn));
    }
    /// Whatever the battle asks for now.
    void Play() {
        // Play is one step of a loop: it answers the present screen, runs at least one frame and
        // returns, and the caller decides when the battle is over.
        if (Screen() == BattleUIController::State::Switch) {
            // Taps all four items without knowing which creature can still come in. A refused tap
            // is normal here, so the inspector is called directly rather than through the waiting
            // Tap. A switch counts when the confirm button accepts.
            for (int i = 0; i < 4; ++i) Engine::Inspector(*World).Tap("switch/safe/team/item_" + std::to_string(i));
            if (Engine::Inspector(*World).Tap("switch/safe/forced/confirm")) ++Switches;
        } else if (Selector().Mode == SelectorMode::SelectSkill) {
            World->RunFrames(25, 0.02f);  // the cards come in
            // Whoever only strikes may win before anybody has to be replaced.
            const SkillCategory wanted = Switches > 0 ? SkillCategory::Damage : SkillCategory::Status;
            // The mode is read again because the battle ran on for 25 frames, half a second, and
            // may have left SelectSkill meanwhile.
            const int slot = Selector().Mode == SelectorMode::SelectSkill ? FindCard(wanted) : -1;
            // With no usable card a frame still has to pass, otherwise the loop around Play would
            // spin without the battle moving on.
            if (slot < 0) return World->RunFrame(0.05f);
            // Choices is raised before the test, so the first choice is made by taps, the second
            // by a drag, and so on in turn. EXPECT lets the battle continue after a failed action.
            EXPECT_TRUE(Act(slot, ++Choices % 2 == 0));
            EXPECT_TRUE(Tap(EndTurn));
        }
        World->RunFrame(0.05f);
    }

    // Choices counts the actions tried and picks tap or drag. Switches counts the confirmed forced
    // replacements and turns Play from Status skills to Damage skills once it is above zero.
    int Choices = 0, Switches = 0;
};

TEST_F(PlayedBattleTest, APracticeBattleIsFoughtToItsEndAndLeadsBackToTheMenu) {
    ASSERT_TRUE(StartPractice());
    ASSERT_NO_FATAL_FAILURE(ReadGlossary());
    ASSERT_NO_FATAL_FAILURE(SwitchWithoutACard());
    // The loop runs Play between checks until the end screen shows; the number of choices is
    // printed if that does not happen.
    ASSERT_TRUE(WaitUntil([&] { return Screen() == BattleUIController::State::End; }, [&] { Play(); }))
        << Choices << " choices";
    EXPECT_GT(Choices, 4);
    EXPECT_GT(Switches, 0) << "creatures that faint are replaced";
    ASSERT_TRUE(Tap("end/summary/continue"));
    ASSERT_TRUE(Tap("end/post/leave"));
    EXPECT_TRUE(OpensNode("scenes/Menu"));
    // Checks the log of the whole run, from login back to the menu: a single message at Error
    // level or above fails the test.
    for (const Engine::LogMessage& message : Log.Messages)
        EXPECT_LT(message.Level, Engine::LogLevel::Error) << message.Text;
}

TEST_F(PlayedBattleTest, NothingLiesOverACreatureThatCanBeATarget) {
    ASSERT_TRUE(StartPractice());
    CameraManager::CameraObject* camera = nullptr;
    ASSERT_TRUE(Core::CameraManager()->TryGetCameraObject("main", camera));
    // The three sizes have the proportions 16:9, 4:3 and 20:9, so both a narrow and a wide view
    // are covered.
    for (const glm::ivec2 size : {glm::ivec2(1280, 720), glm::ivec2(1024, 768), glm::ivec2(2400, 1080)}) {
        SCOPED_TRACE(size.x);
        World->Screen.Resize(size);
        ASSERT_TRUE(RunUntil([&] { return FindCard(SkillCategory::Damage) > 0; }));
        World->RunFrames(30, 0.02f);
        // The card is looked up again after the 30 frames, since the hand may have changed after
        // the wait saw a usable one.
        const int slot = FindCard(SkillCategory::Damage);
        const glm::vec2 card = PixelOf(*Card(slot));
        Touch(1, TouchPhase::Began, card);
        Touch(1, TouchPhase::Ended, card);
        ASSERT_TRUE(WaitForMode(SelectorMode::SelectSkillTarget));
        World->RunFrames(50, 0.02f);  // the camera moves

        // Gives the screen height of a part's upper or lower edge. Heights grow upwards, so
        // Max().y is the top.
        const auto height = [](const Engine::SceneObject& part, bool isTop) {
            const Engine::Rect area = part.LocalRect();
            return part.PointToWorld({0, isTop ? area.Max().y : area.Min().y, 0}).y;
        };
        const float cardTop = height(Card(slot)->Owner().GetInChildren<SkillCardFrame>()->Owner(), true);
        // Starts at the top of the screen, so without a visible description there is nothing for
        // the creatures to stay below. Descriptions with alpha 0 are skipped, and the lowest
        // bottom edge among the others counts.
        float wordsEnd = size.y;
        for (const auto* words : World->Find("hud")->GetAllInChildren<SkillCardAbilityDescription>())
            if (words->Owner().Get<Engine::CanvasGroup>()->Alpha() > 0)
                wordsEnd = std::min(wordsEnd, height(words->Owner(), false));
        for (const SimKit::EntityRef target : Selector().ValidMonstersTargets) {
            MonsterView* view = nullptr;
            ASSERT_TRUE(Core::GetModule<EntityViewModule>()->TryGetEntityView(target, view));
            const auto pixel = [&](glm::vec3 place) {
                return camera->Camera()->View().WorldToScreen(place, glm::vec2(size)).y;
            };
            // The creature's position may lie below the card's top by 2% of the screen height,
            // which is 14.4 pixels at 720. Its middle gets no such allowance against the words
            // above.
            EXPECT_GT(pixel(view->Owner().Position()), cardTop - 0.02f * size.y);
            EXPECT_LT(pixel(view->GetMiddlePoint()), wordsEnd);
        }
        // A second tap on the chosen card takes the choice back, so the next size starts from
        // SelectSkill again.
        Touch(1, TouchPhase::Began, card);
        Touch(1, TouchPhase::Ended, card);
        ASSERT_TRUE(WaitForMode(SelectorMode::SelectSkill));
    }
}

TEST_F(PlayedBattleTest, WhoCanComeInShowsAlsoWhenTheBattleStandsStillAtThatMoment) {
    ASSERT_TRUE(StartPractice());
    SimKit::Runner* runner = nullptr;
    ASSERT_TRUE(GameCore::BattleSimulation()->TryGetRunner(runner));
    SimFrame* frame = nullptr;
    ASSERT_TRUE(GameCore::BattleSimulation()->TryGetFrame(frame, false));
    // Asks for the switch straight through the battle input, with NoSkill in place of a card, so
    // that the menu opens without a tap on the hand.
    View().Input().SelectSwitch(*frame, Selector().SelectedMonster, BattleMonsterSelector::NoSkill);
    ASSERT_TRUE(RunUntil([&] { return Screen() == BattleUIController::State::Switch; }));
    // Paused after the menu has opened and before the tap, so the items must keep their creatures
    // without any further progress of the simulation.
    runner->Game->Paused = true;  // as without a line
    ASSERT_TRUE(Tap("switch/safe/team/item_2"));
    for (const auto* item : World->Find("switch")->GetAllInChildren<BattleSwitchMenuItemUI>(false))
        EXPECT_TRUE(item->MonsterRef()) << "a blank card";
}

TEST_F(PlayedBattleTest, NoFingerLeavesACardOrATurnBehind) {
    ASSERT_TRUE(StartPractice());
    const glm::vec2 nowhere{640, 500};
    // The check shared by all the scenes below: back in SelectSkill, and after 60 frames no
    // current action, no dragging finger and each visible card at rest in its place. A failed
    // ASSERT leaves just this lambda, so the later scenes still run.
    const auto settles = [&](const char* what) {
        SCOPED_TRACE(what);
        ASSERT_TRUE(WaitForMode(SelectorMode::SelectSkill));
        World->RunFrames(60, 0.02f);
        EXPECT_FALSE(Actions().Current());
        EXPECT_EQ(Actions().CurrentDragFingerId(), -1);
        for (int slot = 0; slot < 6; ++slot) {
            if (!Card(slot)) continue;
            EXPECT_FALSE(Card(slot)->DragButton()->IsBeingDragged());
            // An anchored position of zero is the card's resting place; any other value means that
            // a drag left it displaced.
            EXPECT_EQ(Card(slot)->DragButton()->RectTransform()->AnchoredPosition(), glm::vec2(0)) << slot;
            EXPECT_TRUE(Card(slot)->CurrentState() == CardState::Enabled ||
                        Card(slot)->CurrentState() == CardState::Disabled)
                << slot;
        }
    };
    ASSERT_TRUE(RunUntil([&] { return FindCard(SkillCategory::Damage) > 0; }));
    World->RunFrames(30, 0.02f);  // the cards come in
    const int slot = FindCard(SkillCategory::Damage);
    const glm::vec2 card = PixelOf(*Card(slot));

    // Three full taps on one card, with Began on even i and Ended on odd i.
    for (int i = 0; i < 6; ++i) Touch(1, i % 2 == 0 ? TouchPhase::Began : TouchPhase::Ended, card);
    // The taps may leave the card chosen or not, and both are allowed. If something is still
    // active, a tap on empty ground has to clear it.
    if (Selector().Mode != SelectorMode::SelectSkill || Actions().Active().ButtonType != IActionButton::Type::None) {
        World->RunFrames(20, 0.02f);
        Touch(1, TouchPhase::Began, nowhere);
        Touch(1, TouchPhase::Ended, nowhere);
    }
    settles("quick taps");

    // A button that is pressed while a card waits for its target does what it says.
    const SimKit::EntityRef first = Selector().SelectedMonster;
    Touch(1, TouchPhase::Began, card);
    Touch(1, TouchPhase::Ended, card);
    ASSERT_TRUE(WaitForMode(SelectorMode::SelectSkillTarget));
    ASSERT_TRUE(Tap(EndTurn));
    // EndTurn leads on to another creature here, and the back button then has to return to the
    // first one with no trace of the waiting card.
    ASSERT_TRUE(RunUntil([&] { return Selector().SelectedMonster != first; }));
    ASSERT_TRUE(Tap("hud/safe/previous/back_pivot/back"));
    ASSERT_TRUE(RunUntil([&] { return Selector().SelectedMonster == first; }));
    World->RunFrames(30, 0.02f);
    settles("another creature and back");

    DragCard(slot, nowhere);
    World->RunFrames(20, 0.02f);
    Touch(1, TouchPhase::Began, nowhere);
    Touch(1, TouchPhase::Ended, nowhere);
    settles("dropped on nobody");

    Touch(1, TouchPhase::Began, card);
    for (int step = 1; step < 10; ++step) Touch(1, TouchPhase::Moved, card + glm::vec2(0, 15 * step));
    // The second finger takes another card, slot 5 or else slot 0, while the first still holds its
    // own 135 pixels up.
    const glm::vec2 second = PixelOf(Card(5) ? *Card(5) : *Card(0));
    Touch(2, TouchPhase::Began, second);
    Touch(2, TouchPhase::Moved, second + glm::vec2(0, 100));
    Touch(2, TouchPhase::Ended, second + glm::vec2(0, 100));
    // Cancelled comes in place of Ended, so the drag has to be undone without counting as a drop.
    Touch(1, TouchPhase::Cancelled, card);
    World->RunFrames(20, 0.02f);
    Touch(1, TouchPhase::Began, nowhere);
    Touch(1, TouchPhase::Ended, nowhere);
    settles("two fingers, and the system takes one away");

    // The time to choose ends in the middle of a drag.
    const int turn = View().State().CurrentState.Turn;
    Touch(1, TouchPhase::Began, card);
    for (int step = 1; step < 10; ++step) Touch(1, TouchPhase::Moved, card + glm::vec2(0, 15 * step));
    // Makes sure the drag is really under way; otherwise the checks after the time runs out would
    // prove nothing.
    ASSERT_TRUE(Card(slot)->DragButton()->IsBeingDragged());
    ASSERT_TRUE(Tap("hud/safe/read"));
    ASSERT_TRUE(IsGlossaryOpen());
    // Nothing is played here: the test waits until the phase leaves Waiting by itself, with the
    // finger still down.
    ASSERT_TRUE(RunUntil([&] { return Phase() != BattlePhase::Waiting; }));
    World->RunFrames(3);
    // The card may be gone by now, hence the null check before its button is asked.
    EXPECT_FALSE(Card(slot) && Card(slot)->DragButton()->IsBeingDragged());
    Touch(1, TouchPhase::Ended, nowhere);
    ASSERT_TRUE(RunUntil([&] { return !IsGlossaryOpen(); }));
    EXPECT_EQ(View().State().CurrentState.Turn, turn) << "nobody misses the turn over the glossary";
    // A creature may have to be replaced before the next turn comes, so Play answers that screen
    // during the wait.
    ASSERT_TRUE(RunUntil([&] {
        if (Screen() == BattleUIController::State::Switch) Play();
        return View().State().CurrentState.Turn > turn && Phase() == BattlePhase::Waiting;
    }));
    settles("the time ran out");
    ASSERT_TRUE(RunUntil([&] { return FindCard(SkillCategory::Damage) > 0; }));
    EXPECT_TRUE(Act(FindCard(SkillCategory::Damage), true)) << "the next turn is played as ever";
}

}  // namespace
}  // namespace Ostrels

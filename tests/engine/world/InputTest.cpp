/*
 * Feeds raw touches, mouse events and text into a world and reads back what each frame shows of
 * them. One frame can't show everything that was fed, so events that would hide each other are
 * spread over several frames, and IsBehind tells that some still wait. The last test goes the
 * whole way, from an inspector command through the input to a component in the scene.
 */
#include "engine/world/Input.h"

#include <gtest/gtest.h>

#include "engine/world/Inspector.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

// Runs the frames and writes one character for each: the number of the first touch's phase, or "-"
// when there is no touch.
std::string Phases(World& world, int frames) {
    std::string seen;
    for (int i = 0; i < frames; ++i) {
        world.RunFrame();
        seen += world.Input.Touches().empty() ? "-" : std::to_string(static_cast<int>(world.Input.Touches()[0].Phase));
    }
    return seen;
}

TEST(InputTest, AFastTouchIsStillSeenToBeginAndToEnd) {
    World world;
    world.Input.FeedTouch(3, TouchPhase::Began, {1, 1});
    world.Input.FeedTouch(3, TouchPhase::Moved, {5, 1});
    world.Input.FeedTouch(3, TouchPhase::Moved, {9, 1});
    world.Input.FeedTouch(3, TouchPhase::Ended, {9, 1});
    // Four events give two frames, 0 for the beginning and 3 for the end. The moves between them
    // get no frame of their own, and in the third frame the touch is gone.
    EXPECT_EQ(Phases(world, 3), "03-");

    world.Input.FeedTouch(4, TouchPhase::Began, {0, 0});
    EXPECT_EQ(Phases(world, 2), "02");
    world.Input.FeedTouch(4, TouchPhase::Moved, {2, 0});
    world.Input.FeedTouch(4, TouchPhase::Moved, {3, 0});
    world.RunFrame();
    // Both moves fall into one frame and add up: from 0 to 2 and on to 3 makes 3.
    EXPECT_EQ(world.Input.Touches()[0].DeltaPosition, glm::vec2(3, 0));
    world.Input.FeedReleaseAll();
    EXPECT_EQ(Phases(world, 2), "4-");
}

TEST(InputTest, AClickWithinOneFrameIsDownAndUp) {
    World world;
    world.Input.FeedMouseButton(MouseButton::Left, true);
    world.Input.FeedMouseButton(MouseButton::Left, false);
    world.RunFrame();
    EXPECT_TRUE(world.Input.WentDown(MouseButton::Left));
    EXPECT_TRUE(world.Input.WentUp(MouseButton::Left));
    // The press and the release are both reported for this frame, while the held state is that at
    // its end.
    EXPECT_FALSE(world.Input.IsHeld(MouseButton::Left));
    world.RunFrame();
    EXPECT_FALSE(world.Input.WentDown(MouseButton::Left));
}

TEST(InputTest, WhatComesBetweenTwoClicksStaysThere) {
    World world;
    Input& input = world.Input;
    const auto click = [&input](float x) {
        input.FeedMouseMove({x, 0});
        input.FeedMouseButton(MouseButton::Left, true);
        input.FeedMouseButton(MouseButton::Left, false);
    };
    const auto frames = [&] {
        std::string seen;
        // The body runs at least once, because fed events show up only after a frame has run. It
        // then goes on until nothing waits.
        do {
            world.RunFrame();
            seen += std::to_string(static_cast<int>(input.MousePosition().x));
            if (input.WentDown(MouseButton::Left)) seen += " down";
            if (input.WentUp(MouseButton::Left)) seen += " up";
            if (input.WasCancelled(MouseButton::Left)) seen += " cancelled";
            if (input.MouseScroll().y != 0) seen += " scroll";
            seen += (input.TypedText().empty() ? "" : " ") + input.TypedText() + ", ";
        } while (input.IsBehind());
        return seen;
    };
    click(1);
    click(1);
    input.FeedMouseMove({5, 0});
    input.FeedMouseMove({2, 0});
    input.FeedText("a");
    input.FeedScroll({0, 1});
    input.FeedText("b");
    click(2);
    input.FeedMouseMove({3, 0});
    // The second press needs a frame of its own, since one frame reports a button's press once.
    // The moves to 5 and 2 fold into the last place, and "a" and "b" join around the scroll. The
    // third click does not share their frame, and the move to 3 waits until that click is over.
    EXPECT_EQ(frames(), "1 down up, 1 down up, 2 scroll ab, 2 down up, 3, ");

    input.FeedMouseButton(MouseButton::Left, true);
    input.FeedMouseMove({4, 0});
    input.FeedReleaseAll();
    input.FeedMouseButton(MouseButton::Left, false);
    // FeedReleaseAll ends the press as cancelled, one frame after it was seen to go down. The
    // release fed afterwards finds no held button and adds neither an "up" nor another frame.
    EXPECT_EQ(frames(), "3 down, 4 cancelled, ");
}

class Touched : public Component {
public:
    void OnUpdate(float) override {
        for (const Touch& touch : GetWorld().Input.Touches()) {
            const glm::vec3 local = Owner().PointFromWorld({touch.Position, 0});
            // The touch is taken into the object's own space, where LocalRect is given. Counting
            // only the Began phase makes a tap count once, however many frames it lasts.
            if (touch.Phase == TouchPhase::Began && Owner().LocalRect().Contains(local)) ++Count;
        }
    }
    std::string Summary() const override { return "touched " + std::to_string(Count); }
    int Count = 0;
};

TEST(InputTest, TheInspectorUsesTheTreeByPath) {
    World world;
    SceneObject& menu = world.CreateRect("Menu");
    for (float x : {100.0f, 300.0f}) {
        SceneObject& button = world.CreateRect("Button", &menu);
        button.SetAnchoredPosition({x, 100});
        button.Add<Touched>();
    }
    // The first button is switched off but keeps its place, so "Button[1]" still means the second
    // one. A path without an index means the first.
    menu.Children()[0]->SetActive(false);
    Inspector inspector(world);
    EXPECT_EQ(inspector.Execute("tap Menu/Button[1]"), "done");
    EXPECT_EQ(inspector.Execute("tap Menu/Button"), "Menu/Button is not active");
    EXPECT_EQ(inspector.Execute("tap Menu/Nothing"), "there is no Menu/Nothing");
    EXPECT_EQ(inspector.Execute("jump"), "not understood: jump");
    // The test runs no frame itself, so the tap has already run those in which the component
    // counted it.
    EXPECT_EQ(inspector.Execute("tree"), "Menu\n  Button (Touched) touched 0 off\n  Button (Touched) touched 1\n");
}

}  // namespace
}  // namespace Engine

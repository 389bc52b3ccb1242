// Fingers and the mouse, from the device to the widgets that are dragged.
#include <random>

#include "engine/ui/ScrollArea.h"
#include "framework/ui/widgets/SwipeDetector.h"
#include "framework/ui/widgets/UIButton.h"
#include "framework/ui/widgets/UIDragButton.h"
#include "tests/framework/ui/WidgetFixture.h"

namespace Ostrels {
namespace {

using Engine::MouseButton;
using Engine::TouchPhase;

class Hand : public Engine::Component, public IDragManager {
    ENGINE_CLASS(Hand, Component) {}

public:
    UIDragButton* Current() const override { return _current.Get(); }
    void SetCurrent(UIDragButton* button) override { _current = button; }
    float DragThreshold() const override { return 10; }

private:
    Engine::Ref<UIDragButton> _current;
};

class TouchesTests : public WidgetFixture {
protected:
    TouchesTests() { world.Classes().Add<Hand>(); }

    UIDragButton& Listen(std::string_view name) {
        auto& card = Get<UIDragButton>(name);
        const auto add = [this, name = std::string(name)](UIDragButton::TouchEvent& event, const char* word) {
            event.Add([this, text = name + word](const Engine::Touch&) { told += text + " "; });
        };
        add(card.OnPointerDownEvent, ".down");
        add(card.OnDragStartEvent, ".start");
        add(card.OnDragEndEvent, ".end");
        add(card.OnClickEvent, ".click");
        add(card.OnTryDragWhenDisabledEvent, ".refused");
        card.OnCancelDragEvent.Add([this, name = std::string(name)] { told += name + ".cancel "; });
        return card;
    }
    void OpenCards() {
        Open(R"({"name": "screen", "Canvas": {}, "Hand": {}, "kids": [
            {"name": "a", "pos": [-300, 0], "size": [300, 300], "Image": {}, "UIDragButton": {}},
            {"name": "b", "pos": [300, 0], "size": [300, 300], "Image": {}, "UIDragButton": {}}]})");
        for (const char* name : {"a", "b"}) Listen(name).SetManager(&Get<Hand>("screen"));
    }
    std::string Take() { return std::exchange(told, {}); }

    std::string told;
};

TEST_F(TouchesTests, TheMouseIsAFingerWhereThereIsNone) {
    InputModule& input = *Core::Input();
    Engine::Touch touch;
    EXPECT_TRUE(input.Touches().empty());
    EXPECT_EQ(input.TouchCount(), 0);
    const auto phaseIn = [&](const std::function<void()>& feed) {
        feed();
        world.RunFrame();
        return input.TryGetTouch(-1, touch) ? static_cast<int>(touch.Phase) : -1;
    };
    const auto press = [&](bool down) { return [=, this] { world.Input.FeedMouseButton(MouseButton::Left, down); }; };
    EXPECT_EQ(phaseIn([this] { world.Input.FeedMouseMove({500, 500}); }), -1);
    EXPECT_EQ(phaseIn(press(true)), 0);
    EXPECT_EQ(phaseIn([] {}), 2);
    EXPECT_EQ(phaseIn([this] { world.Input.FeedMouseMove({510, 500}); }), 1);
    EXPECT_EQ(touch.DeltaPosition, glm::vec2(10, 0));
    EXPECT_EQ(phaseIn(press(false)), 3);
    EXPECT_EQ(phaseIn([] {}), -1);
    EXPECT_EQ(phaseIn([&] { press(true)(), press(false)(); }), 3) << "a click between two frames";
    EXPECT_EQ(input.Touches().size(), 1u);
    EXPECT_FALSE(input.TryGetTouch(-2, touch));
    world.Input.FeedMouseButton(MouseButton::Right, true);
    world.RunFrame();
    EXPECT_TRUE(input.TryGetTouch(1, touch));
    EXPECT_FALSE(input.TryGetTouch(7, touch));
}

TEST_F(TouchesTests, ACardIsTappedOrDragged) {
    OpenCards();
    const glm::vec2 place = PixelOf("a");
    Tap("a");
    EXPECT_EQ(Take(), "a.down a.click ");

    Touch(0, TouchPhase::Began, place);
    Touch(0, TouchPhase::Moved, place + glm::vec2(5, 0));
    Touch(0, TouchPhase::Moved, place + glm::vec2(15, 0));
    EXPECT_EQ(Take(), "a.down ") << "exactly the threshold is no drag yet";
    Touch(0, TouchPhase::Moved, place + glm::vec2(16, 0));
    EXPECT_EQ(Take(), "a.start ");
    Touch(0, TouchPhase::Moved, place + glm::vec2(36, 30));
    EXPECT_EQ(PixelOf("a"), place + glm::vec2(21, 30)) << "from where the drag began, it moves with the finger";
    Touch(0, TouchPhase::Ended, place + glm::vec2(36, 30));
    EXPECT_EQ(Take(), "a.end ") << "and no tap";

    Get<UIDragButton>("b").SetCanDrag(false);
    Touch(0, TouchPhase::Began, PixelOf("b"));
    Touch(0, TouchPhase::Moved, PixelOf("b") + glm::vec2(20, 0));
    Touch(0, TouchPhase::Moved, PixelOf("b") + glm::vec2(40, 0));
    Touch(0, TouchPhase::Ended, PixelOf("b"));
    EXPECT_EQ(Take(), "b.down b.refused b.refused b.click ");
}

TEST_F(TouchesTests, FingersAreLiftedInAnyOrder) {
    OpenCards();
    const glm::vec2 a = PixelOf("a"), b = PixelOf("b");
    Touch(0, TouchPhase::Began, {960, 900});
    Touch(1, TouchPhase::Began, a);
    Touch(2, TouchPhase::Began, b);
    EXPECT_EQ(Take(), "a.down ") << "one card at a time";
    Touch(1, TouchPhase::Moved, a + glm::vec2(1, 0));
    Touch(1, TouchPhase::Moved, a + glm::vec2(50, 0));
    Touch(0, TouchPhase::Ended, {960, 900});
    Touch(2, TouchPhase::Ended, b);
    Touch(1, TouchPhase::Moved, a + glm::vec2(90, 0));
    EXPECT_EQ(PixelOf("a").x, a.x + 89) << "the other fingers are gone, this one goes on";
    Touch(1, TouchPhase::Ended, a + glm::vec2(90, 0));
    EXPECT_EQ(Take(), "a.start a.end ");
    Tap("b");
    EXPECT_EQ(Take(), "b.down b.click ");
}

TEST_F(TouchesTests, ACardThatGoesUnderTheFingerLetsTheOthersBe) {
    for (const bool isDestroyed : {true, false}) {
        OpenCards();
        const glm::vec2 a = PixelOf("a");
        Touch(0, TouchPhase::Began, a);
        Touch(0, TouchPhase::Moved, a + glm::vec2(1, 0));
        Touch(0, TouchPhase::Moved, a + glm::vec2(50, 0));
        Take();
        if (isDestroyed) {
            Named("a").Destroy();
        } else {
            Named("a").SetActive(false);
        }
        Touch(0, TouchPhase::Moved, a + glm::vec2(90, 0));
        Touch(0, TouchPhase::Ended, a + glm::vec2(90, 0));
        Take();
        Tap("b");
        EXPECT_EQ(Take(), "b.down b.click ");
        Named("screen").Destroy();
        world.RunFrame();
    }
}

TEST_F(TouchesTests, ASecondFingerDoesNotClickAgain) {
    Open(R"({"Canvas": {}, "kids": [{"name": "buy", "size": [400, 200], "Image": {}, "UIButton": {}}]})");
    int clicks = 0;
    Get<UIButton>("buy").Setup([&clicks] { ++clicks; });
    const glm::vec2 place = PixelOf("buy");
    Touch(0, TouchPhase::Began, place);
    Touch(1, TouchPhase::Began, place + glm::vec2(50, 0));
    Touch(0, TouchPhase::Ended, place);
    Touch(1, TouchPhase::Ended, place + glm::vec2(50, 0));
    EXPECT_EQ(clicks, 1);
    Tap("buy");
    EXPECT_EQ(clicks, 2);
}

TEST_F(TouchesTests, Swipes) {
    Open(R"({"name": "swipes", "SwipeDetector": {}})");
    auto& swipes = Get<SwipeDetector>("swipes");
    swipes.OnSwipeLeft.Add([this] { told += "left"; });
    swipes.OnSwipeRight.Add([this] { told += "right"; });
    swipes.OnSwipeUp.Add([this] { told += "up"; });
    swipes.OnSwipeDown.Add([this] { told += "down"; });
    struct Case {
        glm::vec2 Way;
        int Tenths;
        const char* Told;
    };
    for (const Case& c : {Case{{100, 0}, 2, "right"}, Case{{-50, 20}, 2, "left"}, Case{{0, 200}, 2, "up"},
                          Case{{10, -90}, 2, "down"}, Case{{49, 0}, 2, ""}, Case{{100, 0}, 8, ""}}) {
        Touch(0, TouchPhase::Began, {500, 500});
        Wait(c.Tenths);
        Touch(0, TouchPhase::Ended, glm::vec2(500) + c.Way);
        EXPECT_EQ(Take(), c.Told) << c.Way.x << " " << c.Way.y;
    }
    Touch(0, TouchPhase::Began, {500, 500});
    Touch(1, TouchPhase::Began, {900, 500});
    Touch(0, TouchPhase::Ended, {500, 500});
    Touch(1, TouchPhase::Ended, {900, 500});
    EXPECT_EQ(Take(), "") << "two fingers do not swipe";
}

/// Many fingers do what they like on a screen whose widgets come, go and are locked. Afterwards everything works, and
/// no widget was pressed without being let go.
TEST_F(TouchesTests, WhateverTheFingersDo) {
    for (unsigned seed = 0; seed < 60; ++seed) {
        SCOPED_TRACE(seed);
        Open(R"({"name": "screen", "Canvas": {}, "Hand": {}, "kids": [
            {"name": "list", "rect": "stretch", "ScrollArea": {"_content": "#content"}, "Image": {}, "kids": [
                {"id": "content", "anchor": "stretch-top", "size": [0, 3000], "kids": [
                    {"name": "grouped", "pos": [0, 600], "size": [900, 300], "Image": {}, "UIButton": {"_group": 5, "_clickActionDelay": 0.1}},
                    {"name": "plain", "pos": [0, 900], "size": [900, 300], "Image": {}, "UIButton": {"_group": 5}}]}]},
            {"name": "a", "pos": [-500, -300], "size": [300, 300], "Image": {}, "UIDragButton": {}},
            {"name": "b", "pos": [500, -300], "size": [300, 300], "Image": {}, "UIDragButton": {"_useFingerPosition": true}}]})");
        // These are destroyed one by one, whoever may hold them.
        for (int i = 0; i < 8; ++i) {
            Engine::SceneObject& passing = world.CreateRect("passing", &Named("content"));
            passing.SetAnchoredPosition({i * 200 - 800, 1300});
            passing.SetSize({300, 300});
            passing.Add<Engine::Image>();
            passing.Add<UIButton>().OnClick.Add([&passing] { passing.Destroy(); });
        }
        auto& hand = Get<Hand>("screen");
        int dragging = 0;
        for (const char* name : {"a", "b"}) {
            auto& card = Get<UIDragButton>(name);
            card.SetManager(&hand);
            card.OnDragStartEvent.Add([&dragging](const Engine::Touch&) { EXPECT_EQ(++dragging, 1); });
            card.OnDragEndEvent.Add([&dragging](const Engine::Touch&) { --dragging; });
            card.OnCancelDragEvent.Add([&dragging] { --dragging; });
        }
        std::mt19937 random(seed);
        const auto roll = [&random](unsigned sides) { return random() % sides; };
        const auto somewhere = [&] { return glm::vec2(roll(1920), roll(1080)); };
        std::array<bool, 4> isDown{};
        for (int step = 0; step < 250; ++step) {
            for (int i = 0; i < 3; ++i) {
                const auto finger = roll(isDown.size());
                const TouchPhase phase = !isDown[finger] ? TouchPhase::Began
                                         : roll(4) == 0  ? TouchPhase::Ended
                                                         : TouchPhase::Moved;
                isDown[finger] = phase != TouchPhase::Ended;
                world.Input.FeedTouch(static_cast<int32_t>(finger), phase, somewhere());
            }
            constexpr const char* names[] = {"a", "b", "grouped", "plain", "list"};
            Engine::SceneObject& chosen = Named(names[roll(5)]);
            Engine::SceneObject* const passing = Named("content").Find("passing");
            if (passing && roll(40) == 0) passing->Destroy();
            if (roll(12) == 0) chosen.SetActive(!chosen.IsActiveSelf());
            world.RunFrame(0.02f);
        }
        if (roll(2) == 0) Named("a").Get<UIDragButton>()->CancelDrag();
        for (size_t finger = 0; finger < isDown.size(); ++finger) {
            if (isDown[finger]) world.Input.FeedTouch(static_cast<int32_t>(finger), TouchPhase::Ended, somewhere());
        }
        for (const char* name : {"a", "grouped", "plain", "list"}) Named(name).SetActive(true);
        world.RunFrames(30);

        EXPECT_FALSE(hand.Current());
        int taps = 0;
        Named("b").SetActive(false);
        Named("a").SetAnchoredPosition({0, 0});
        Get<UIDragButton>("a").OnClickEvent.Add([&taps](const Engine::Touch&) { ++taps; });
        Tap("a");
        Named("a").SetActive(false);
        Get<Engine::ScrollArea>("list").SetPosition({0, 0});
        for (const char* name : {"grouped", "plain"}) {
            Get<UIButton>(name).Setup([&taps] { ++taps; });
            Named(name).SetAnchoredPosition({0, 1000});
            Named(name).SetAsLastSibling();
            Tap(name);
            world.RunFrames(20);
        }
        EXPECT_EQ(taps, 3);
        Named("screen").Destroy();
        world.RunFrame();
    }
}

}  // namespace
}  // namespace Ostrels

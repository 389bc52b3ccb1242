/*
 * Drives UI buttons, toggles and state listeners through simulated touches on small scenes written
 * as JSON. Callbacks append to one shared string, which a test empties and compares after each
 * step, so both what was called and in which order can be checked. Time passes only where a test
 * asks for it, so what is expected at once and what is expected after a delay stay apart.
 */
#include <map>

#include "framework/ui/widgets/UIButton.h"
#include "framework/ui/widgets/UIListeners.h"
#include "framework/ui/widgets/UIToggle.h"
#include "tests/framework/ui/WidgetFixture.h"

namespace Ostrels {
namespace {

using Engine::TouchPhase;

class ButtonsTests : public WidgetFixture {
protected:
    // Hooks up both ways a button can tell of a click, so the log shows which fired and in what
    // order: "first (click) " means the Setup action ran before OnClick. The name is copied into
    // the callback because a string_view need not live as long as the button.
    UIButton& Button(std::string_view name) {
        auto& button = Get<UIButton>(name);
        button.Setup([this, name = std::string(name)] { told += name + " "; });
        button.OnClick.Add([this] { told += "(click) "; });
        return button;
    }
    // Reading also empties the log, so each expectation covers just what happened since the
    // previous Take.
    std::string Take() { return std::exchange(told, {}); }

    std::string told;
};

TEST_F(ButtonsTests, OneClickOfAGroupIsPendingAtATime) {
    // The first two share group 3 and only "first" has a delay; "free" names no group, so it shows
    // the delay by itself.
    Open(R"({"Canvas": {}, "kids": [
        {"name": "first", "pos": [-300, 0], "Image": {}, "UIButton": {"_group": 3, "_clickActionDelay": 0.35}},
        {"name": "second", "pos": [0, 0], "Image": {}, "UIButton": {"_group": 3}},
        {"name": "free", "pos": [300, 0], "Image": {}, "UIButton": {"_clickActionDelay": 0.35}}]})");
    Button("first");
    UIButton& second = Button("second");
    Button("free");
    int hovers = 0;
    second.OnPointerEnterEvent.Add([&hovers](const Engine::PointerEvent&) { ++hovers; });

    // The tap on "second" falls into the 0.35 delay of "first" and is dropped, not queued: after
    // the wait the log holds "first (click) " alone.
    Tap("first");
    Tap("second");
    EXPECT_EQ(Take(), "");
    EXPECT_EQ(hovers, 0) << "a locked group does not light up either";
    EXPECT_EQ(second.Owner().LocalScale().x, 1) << "nor move";
    Wait(4);
    EXPECT_EQ(Take(), "first (click) ");
    Tap("second");
    EXPECT_EQ(Take(), "second (click) ") << "without a delay all of it happens at once";
    Tap("second");
    EXPECT_EQ(Take(), "second (click) ") << "and the group is free again";

    // Four waits were enough for "first" with the same delay. Here they are split by another tap,
    // and the log is still empty, so the second tap started the delay anew; the click comes within
    // five waits of that tap.
    Tap("free");
    Wait(2);
    Tap("free");
    Wait(2);
    EXPECT_EQ(Take(), "") << "the second click took the place of the first";
    Wait(3);
    EXPECT_EQ(Take(), "free (click) ");

    // The button goes away while its click is still pending and the group is still held.
    Tap("first");
    Named("first").Destroy();
    world.RunFrame();
    Tap("second");
    EXPECT_EQ(Take(), "second (click) ") << "a group must not stay locked by a button that is gone";
}

TEST_F(ButtonsTests, AListenerThatThrowsDoesNotLockTheGroup) {
    Open(R"({"Canvas": {}, "kids": [{"name": "a", "Image": {}, "UIButton": {"_group": 1}}]})");
    int clicks = 0;
    // Counts before it throws, so a count of 2 shows that the second tap reached the callback too.
    Get<UIButton>("a").Setup([&clicks] {
        ++clicks;
        throw std::runtime_error("broken");
    });
    Tap("a");
    Tap("a");
    EXPECT_EQ(clicks, 2);
}

TEST_F(ButtonsTests, AButtonMovesUnderTheFinger) {
    Open(R"({"Canvas": {}, "kids": [
        {"name": "button", "Image": {}, "UIButton": {"_collider": "#hit"}, "kids": [{"id": "hit", "size": [50, 50]}]}]})");
    const Engine::SceneObject &button = Named("button"), &hit = Named("hit");
    Touch(0, TouchPhase::Began, PixelOf("button"));
    Wait(4);
    // The collider child is scaled by the inverse, 0.9 * (1 / 0.9) = 1, so the area that takes the
    // touch keeps its size while the picture shrinks.
    EXPECT_NEAR(button.LocalScale().x, 0.9, 1e-5);
    EXPECT_NEAR(hit.LocalScale().x, 1 / 0.9, 1e-5);
    Touch(0, TouchPhase::Ended, PixelOf("button"));
    Wait(1);
    // The new press arrives while the button is still growing back. It is ignored, and so the
    // scale reaches 1 although the finger stays down.
    Touch(0, TouchPhase::Began, PixelOf("button"));
    EXPECT_GT(button.LocalScale().x, 0.95) << "a press does not cut the click";
    Wait(5);
    EXPECT_EQ(button.LocalScale().x, 1);
    Touch(0, TouchPhase::Ended, PixelOf("button"));
    Wait(5);

    Touch(0, TouchPhase::Began, PixelOf("button"));
    Wait(4);
    Named("button").SetActive(false);
    EXPECT_EQ(button.LocalScale().x, 1) << "one that disappears under the finger does not come back small";
}

TEST_F(ButtonsTests, WhatIsNotInteractable) {
    Open(R"({"Canvas": {}, "kids": [
        {"name": "button", "pos": [-300, 0], "Image": {}, "UIButton": {"_interactable": false, "_text": "#label"},
         "kids": [{"id": "label", "text": "Buy"}]},
        {"name": "toggle", "Image": {}, "UIToggle": {"_interactable": false}}]})");
    // Not interactable silences the Setup action and the movement, but OnClick still fires. The
    // toggle below differs: it moves and tells of the click, yet does not switch.
    UIButton& button = Button("button");
    Touch(0, TouchPhase::Began, PixelOf("button"));
    Wait(3);
    EXPECT_EQ(button.Owner().LocalScale().x, 1);
    Touch(0, TouchPhase::Ended, PixelOf("button"));
    EXPECT_EQ(Take(), "(click) ") << "only the plain event tells";
    button.Setup(nullptr, "");
    EXPECT_EQ(Get<Engine::Text>("label").GetText(), "Buy") << "an empty text keeps the label";

    UIToggle& toggle = Get<UIToggle>("toggle");
    toggle.OnClick.Add([this] { told += "toggle "; });
    Touch(0, TouchPhase::Began, PixelOf("toggle"));
    Wait(3);
    EXPECT_NEAR(toggle.Owner().LocalScale().x, 0.9, 1e-5) << "a toggle moves all the same";
    Touch(0, TouchPhase::Ended, PixelOf("toggle"));
    EXPECT_EQ(Take(), "toggle ");
    EXPECT_FALSE(toggle.IsOn());
}

// Carries a UIListeners field, so that the test can fill one from JSON and send events through it.
class Widget : public Engine::Component {
    ENGINE_CLASS(Widget, Component) { FIELD(_listeners); }

public:
    UIListeners _listeners;
};

TEST_F(ButtonsTests, ListenersShowTheStatesThatTheyAnswer) {
    // Has to come before Open, because the JSON names the class.
    world.Classes().Add<Widget>();
    Open(R"({"Canvas": {}, "kids": [
        {"name": "widget", "Widget": {"_listeners": {"_list": ["#fade", "#color", "#scale", "#order"]}}},
        {"name": "box", "kids": [
          {"id": "fade", "CanvasGroup": {}, "UIListenerCanvasGroup": {"_eventType": "Normal|Disabled", "_component": "#fade",
            "_normal": {"value": 1}, "_disabled": {"value": 0.25, "duration": 0.2}}},
          {"id": "color", "Image": {}, "UIListenerColor": {"_eventType": "Disabled", "_component": ["#color"], "_disabled": {"value": "#FF0000"}}},
          {"id": "scale", "UIListenerScale": {"_eventType": "Highlighted", "_component": "#scale", "_normal": {"value": [3, 3, 3]}, "_highlighted": {"value": [2, 2, 2]}}},
          {"id": "order", "UIListenerSetSiblingOrder": {"_eventType": "Highlighted|Normal|Pressed", "_component": "#fade",
            "_highlighted": {"value": "LastSibling"}, "_pressed": {"value": "FirstSibling"}, "_normal": {"value": "InitialIndex"}}}]}]})");
    const UIListeners& listeners = Get<Widget>("widget")._listeners;
    // Looks at "fade" and not at "order", since the order listener names #fade as the component it
    // moves among the four siblings.
    const auto orderOf = [this] { return Named("fade").SiblingIndex(); };
    listeners.OnUIListenerEvent(ListenerEventType::Disabled);
    Wait(3);
    EXPECT_EQ(Get<Engine::CanvasGroup>("fade").Alpha(), 0.25f);
    EXPECT_EQ(Get<Engine::Image>("color").GetColor(), Engine::Color(1, 0, 0));
    // "scale" has a value of 3 for Normal but lists only Highlighted in its event types, so its
    // scale stays 1.
    listeners.OnUIListenerEvent(ListenerEventType::Normal);
    Wait(1);
    EXPECT_EQ(Get<Engine::CanvasGroup>("fade").Alpha(), 1);
    EXPECT_EQ(Named("scale").LocalScale().x, 1) << "it does not answer that event";

    InFrame([&] {
        listeners.OnUIListenerEvent(ListenerEventType::Highlighted);
        EXPECT_EQ(orderOf(), 0u) << "only when the frame ends";
    });
    EXPECT_EQ(orderOf(), 3u);
    // "fade" stands last, at index 3, when this frame begins. Highlighted asks for last and
    // Pressed for first; one move is carried out at the end of the frame, the later one, giving 0.
    InFrame([&] {
        listeners.OnUIListenerEvent(ListenerEventType::Highlighted);
        listeners.OnUIListenerEvent(ListenerEventType::Pressed);
    });
    EXPECT_EQ(orderOf(), 0u) << "the later wish takes back the pending one";
}

}  // namespace
}  // namespace Ostrels

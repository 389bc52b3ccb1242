// The parts of the battle's screens that need no battle.
#include "client/battle/ui/BattleUIClasses.h"
#include "client/widgets/Bars.h"
#include "client/widgets/HideSequence.h"
#include "engine/ui/Button.h"
#include "tests/framework/ui/WidgetFixture.h"

namespace Ostrels {
namespace {

class HudTests : public WidgetFixture {
protected:
    HudTests() : WidgetFixture([](Engine::World& made) { AddBattleUIComponents(made.Classes()); }) {}
};

TEST_F(HudTests, BarsShowWhatIsLeftAndWhatWillBeLost) {
    Open(R"({ "Canvas": {}, "anchor": "stretch", "kids": [
        { "id": "bar", "name": "bar", "BarUI": { "text": "#text", "_fillRenderer": "#fill", "_previewFillRenderer": "#preview", "_textMode": "Percentage",
          "_colorsByPercentages": [{ "Color": "#FF0000", "Range": [0, 20] }, { "Color": "#00FF00", "Range": [20, 100] }] }, "kids": [
            { "id": "text", "name": "text", "Text": {} },
            { "id": "fill", "name": "fill", "Image": { "_type": "Filled" } }, { "id": "preview", "name": "preview", "Image": { "_type": "Filled" } } ] },
        { "id": "plain", "name": "plain", "BarUI": { "text": "#value", "_textMode": "Value" }, "kids": [{ "id": "value", "name": "value", "Text": {} }] } ] })");
    auto& bar = Get<BarUI>("bar");
    const auto fill = [this](const char* name) { return Get<Engine::Image>(name).FillAmount(); };

    bar.Initialize(30, 10, 100);
    EXPECT_NEAR(fill("fill"), 0.2f, 1e-5);
    EXPECT_NEAR(fill("preview"), 0.3f, 1e-5);
    EXPECT_EQ(Get<Engine::Text>("text").GetText(), "20%");
    Wait(4);
    EXPECT_EQ(Get<Engine::Image>("fill").GetColor(), Engine::Color(1, 0, 0)) << "the first range that fits counts";

    bar.Initialize(0, 0, 0);
    EXPECT_EQ(fill("fill"), 0) << "nothing of nothing";
    EXPECT_EQ(Get<Engine::Text>("text").GetText(), "0%");

    // Only the preview changes: that is quicker.
    bar.SetValue(100, 100, 0, 0.1f, 0.1f);
    Wait(3);
    bar.SetValue(100, 100, 50, 10, 0.2f);
    Wait(4);
    EXPECT_NEAR(fill("fill"), 0.5f, 1e-5);
    bar.SetValue(50, 100, 0, 1, 0.1f);
    Wait(3);
    EXPECT_GT(bar.CurrentValue(), 50);
    EXPECT_LT(bar.CurrentValue(), 100);

    for (const auto& [value, shown] : {std::pair{6.5f, "6"}, {7.5f, "8"}}) {
        Get<BarUI>("plain").Initialize(value, 0, 10);
        EXPECT_EQ(Get<Engine::Text>("value").GetText(), shown);
    }
}

class Pip : public Engine::Component, public IBarDiscreteItemUI {
    ENGINE_CLASS(Pip, Component) {}

public:
    void SetBarItemState(State state) override { Now = state; }
    void DestroyBarItem() override { Owner().Destroy(); }
    State Now = State::None;
};

TEST_F(HudTests, PipsTellWhatIsSpentAndWhatIsLocked) {
    world.Classes().Add<Pip>();
    Open(R"({ "Canvas": {}, "anchor": "stretch", "kids": [
        { "name": "pips", "BarDiscreteUI": { "_container": "#row", "_itemTemplate": "#pip", "_textSpirit": "#text" }, "kids": [
            { "id": "row", "name": "row", "kids": [{ "name": "of the author" }] }, { "id": "text", "name": "text", "Text": {} },
            { "id": "pip", "prototype": true, "Pip": {} } ] } ] })");
    auto& bar = Get<BarDiscreteUI>("pips");
    const struct {
        int Value, Max, Limit, Preview;
        bool Animate;
        const char* States;  // a digit for each: IBarDiscreteItemUI::State
    } cases[] = {
        {3, 5, 4, -2, false, "15527"}, {3, 5, 4, -2, true, "16627"}, {2, 4, 4, 1, false, "1132"},
        {2, 4, 4, -9, false, "5522"},  {0, 0, 0, 0, false, ""},      {9, 3, 3, 0, false, "111"},
    };
    for (const auto& c : cases) {
        bar.SetValue(c.Value, c.Max, c.Limit, c.Preview, c.Animate);
        world.RunFrame();
        std::string states;
        for (const Engine::SceneObject* pip : Named("row").Children())
            states += static_cast<char>('0' + static_cast<int>(pip->Get<Pip>()->Now));
        EXPECT_EQ(states, c.States) << c.Value << " of " << c.Max;
        EXPECT_EQ(Get<Engine::Text>("text").GetText(), std::to_string(c.Value) + "/" + std::to_string(c.Limit));
    }
    EXPECT_EQ(Named("row").Children()[1]->LocalScale().x, -1) << "every second one is mirrored";
}

TEST_F(HudTests, APartThatSlidesAwayTellsItsEndOnlyWhenItMoved) {
    Open(R"({ "Canvas": {}, "anchor": "stretch", "kids": [
        { "id": "part", "name": "part", "pos": [10, 0], "CanvasGroup": {}, "HideSequence": { "_hidePosition": [0, -50], "_canvasGroup": "#part", "_duration": 0.2 } } ] })");
    auto& slide = Get<HideSequence>("part");
    int told = 0;
    const auto tell = [&told] { ++told; };
    slide.Set(false, HideSequence::OwnDuration, tell);
    Wait(4);
    EXPECT_EQ(told, 0);
    slide.Set(true);
    Wait(4);
    EXPECT_EQ(Named("part").AnchoredPosition(), glm::vec2(10, -50));
    EXPECT_EQ(Get<Engine::CanvasGroup>("part").Alpha(), 1) << "nobody waited";
    slide.Set(false);
    Wait(1);
    slide.Set(true, 0.1f, tell);  // in the middle of the way back
    Wait(4);
    EXPECT_EQ(told, 1);
    EXPECT_EQ(Get<Engine::CanvasGroup>("part").Alpha(), 0);
}

TEST_F(HudTests, WhatIsHiddenTakesNoTouchesWhereverItIs) {
    Open(R"({ "Canvas": {}, "anchor": "stretch", "kids": [
        { "id": "part", "name": "part", "size": [100, 100], "HideSequence": { "_hidePosition": [0, -50], "_duration": 0.2 }, "kids": [
          { "name": "button", "rect": "stretch", "Button": {}, "Image": {} } ] },
        { "id": "sign", "name": "sign", "pos": [400, 0], "CanvasGroup": { "_blocksRaycasts": false }, "HideSequence": {} } ] })");
    int taps = 0;
    Get<Engine::Button>("button").OnClick().Add([&taps] { ++taps; });
    for (const bool hidden : {true, false, true, false}) {
        taps = 0;
        Get<HideSequence>("part").Set(hidden);
        Wait(4);
        Tap("button");
        EXPECT_EQ(taps, hidden ? 0 : 1);
    }
    Get<HideSequence>("sign").Set(true);
    Get<HideSequence>("sign").Set(false);
    EXPECT_FALSE(Get<Engine::CanvasGroup>("sign").BlocksRaycasts()) << "it never did";
}

}  // namespace
}  // namespace Ostrels

#include <gtest/gtest.h>

#include "engine/world/AssetCatalogue.h"
#include "engine/world/ClassTable.h"
#include "framework/core/modules/PauseManager.h"
#include "framework/ui/sequences/CanvasGroupFadeSequence.h"
#include "framework/ui/sequences/Sequence.h"
#include "framework/ui/sequences/TweenManager.h"
#include "tests/framework/core/TestApplication.h"

namespace Ostrels {
namespace {

std::string Told;

/// Ends when the test says so.
class Step : public Sequence {
    ENGINE_CLASS(Step, Sequence) {}

protected:
    void OnRun() override { Told += "+" + Owner().Name(); }
    void OnFinish() override { Told += "-" + Owner().Name(); }
};

void TellContext(Sequence&, Engine::Object* context) {
    Told += "!" + static_cast<Engine::SceneObject*>(context)->Name();
}

class SequenceTest : public testing::Test {
protected:
    SequenceTest() {
        Told.clear();
        App.World.Classes().Add<Step>();
        App.World.Classes().Add<SequenceList>();
        App.World.Classes().Add<CanvasGroupFadeSequence>();
        App.World.RunFrame();
    }
    Engine::SceneObject& Make(const char* text) {
        return *App.World.Instantiate(App.World.Assets().ParseTemplate("test", text));
    }

    TestApplication<> App{[](Engine::World& world) { world.Classes().Add<Engine::CanvasGroup>(); }};
};

TEST_F(SequenceTest, OneAfterTheOtherOrAllAtOnce) {
    struct Case {
        const char* Mode;
        const char* Told;
    };
    for (const Case& test : {Case{"Sequential", "+a-a+b-b"}, Case{"Simultaneous", "+a+b-a-b"}}) {
        Told.clear();
        Engine::SceneObject& object =
            Make((std::string(R"({"plain": true, "SequenceList": {"_mode": ")") + test.Mode +
                  R"(", "_sequences": ["#a", "#b"]}, "kids": [{"id": "a", "Step": {}}, {"id": "b", "Step": {}}]})")
                     .c_str());
        App.World.RunFrame();
        auto& list = *object.Get<SequenceList>();
        list.Run();
        list.Run();
        for (const char* name : {"a", "b"}) {
            object.Find(name)->Get<Sequence>()->Finish();
            EXPECT_TRUE(list.IsActive() || *name == 'b');
            App.World.RunFrame();
        }
        EXPECT_EQ(Told, test.Told);
        EXPECT_FALSE(list.IsActive());

        Told.clear();
        list.Run();
        list.Finish();  // early: all of them end
        EXPECT_FALSE(object.Find("b")->Get<Sequence>()->IsActive());
    }
}

TEST_F(SequenceTest, TellsEachFunctionOnceAndNobodyWhoIsGone) {
    Sequence& step = *Make(R"({"name": "s", "plain": true, "Step": {}})").Get<Sequence>();
    Engine::SceneObject& first = App.World.Create("first");
    Engine::SceneObject& gone = App.World.Create("gone");
    step.Run();
    step.SubscribeToOnFinish(&first, &TellContext);
    step.SubscribeToOnFinish(&gone, &TellContext);
    step.SubscribeToOnFinish(&gone, [](Sequence&, Engine::Object*) { Told += "gone?"; });
    gone.Destroy();
    App.World.RunFrame();
    step.Finish();
    step.Finish();
    EXPECT_EQ(Told, "+s-s!first");
}

TEST_F(SequenceTest, TweensFollowTheClockOfTheirOwner) {
    Engine::SceneObject& object =
        Make(R"({"plain": true, "CanvasGroup": {}, "CanvasGroupFadeSequence": {"_duration": 0.1, "_finalAlpha": 1,
             "_setInitialAlpha": true, "_initialAlpha": 0}})");
    const auto alpha = [&object] { return object.Get<Engine::CanvasGroup>()->Alpha(); };
    auto& fade = *object.Get<CanvasGroupFadeSequence>();
    EXPECT_EQ(alpha(), 0);
    App.World.RunFrame();
    fade.Run();
    App.World.RunFrame(0.05f);
    const float half = alpha();
    EXPECT_GT(half, 0);
    Core::PauseManager()->Pause();
    App.World.RunFrames(5, 0.05f);
    EXPECT_EQ(alpha(), half);
    Core::PauseManager()->Resume();
    App.World.RunFrames(5, 0.05f);
    EXPECT_EQ(alpha(), 1);
    EXPECT_FALSE(fade.IsActive());

    // One that loses its owner stays where it is, and one that breaks stops no other.
    float value = 0, other = 0;
    const auto count = [](float& counted) {
        return Engine::Tween::Of<float>([&counted] { return counted; }, [&counted](const float& v) { counted = v; }, 1,
                                        0.25f);
    };
    TweenExt::Run(count(value), &fade, UpdateMode::LateUpdate);
    TweenExt::Run(
        Engine::Tween::Of<float>([]() -> float { throw std::runtime_error("broken"); }, [](const float&) {}, 1, 1),
        nullptr, UpdateMode::Update);
    TweenExt::Run(count(other), nullptr, UpdateMode::Update);
    App.World.RunFrame(0.05f);
    object.Destroy();
    App.World.RunFrames(5, 0.05f);
    EXPECT_GT(value, 0);
    EXPECT_LT(value, 1);
    EXPECT_EQ(other, 1);
    EXPECT_EQ(App.Log.Count("broken"), 1u);
}

}  // namespace
}  // namespace Ostrels

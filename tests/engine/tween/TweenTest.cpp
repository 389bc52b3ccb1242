#include "engine/tween/Tween.h"

#include <gtest/gtest.h>

#include "engine/world/World.h"

namespace Engine {
namespace {

TweenRef Change(float& value, float end, float duration) {
    return Tween::Of<float>([&value] { return value; }, [&value](const float& v) { value = v; }, end, duration)
        ->SetEase(Ease::Linear);
}

TEST(TweenTest, ReadsTheStartWhenItBeginsAndEndsInAStep) {
    float value = 1;
    int completions = 0;
    const TweenRef instant = Change(value, 5, 0)->OnComplete([&completions] { ++completions; });
    EXPECT_EQ(value, 1);
    instant->Advance(0);
    EXPECT_EQ(value, 5);

    const TweenRef delayed =
        Change(value, 10, 1)->SetDelay(1)->SetRelative()->OnComplete([&completions] { ++completions; });
    delayed->Advance(0.5f);
    value = 100;
    delayed->Advance(1);
    EXPECT_FLOAT_EQ(value, 105);
    delayed->Kill();
    delayed->Advance(1);
    EXPECT_FLOAT_EQ(value, 105);
    delayed->Complete();
    EXPECT_EQ(completions, 1);
    EXPECT_FALSE(delayed->IsActive());
    EXPECT_FALSE(delayed->IsComplete());
}

TEST(TweenTest, LoopsInThreeWays) {
    const struct {
        Loop Kind;
        float After[4];  // at 0.5, 1.5, 2.5 and at the end
    } cases[] = {{Loop::Restart, {5, 5, 5, 10}}, {Loop::YoYo, {5, 5, 5, 10}}, {Loop::Incremental, {5, 15, 25, 30}}};
    for (const auto& entry : cases) {
        float value = 0;
        const TweenRef tween = Change(value, 10, 1)->SetLoops(3, entry.Kind);
        tween->Advance(0.5f);
        EXPECT_FLOAT_EQ(value, entry.After[0]);
        for (int i = 1; i < 4; ++i) {
            tween->Advance(1);
            EXPECT_FLOAT_EQ(value, entry.After[i]);
        }
        EXPECT_TRUE(tween->IsComplete());
    }
    float value = 0;
    const TweenRef endless = Change(value, 10, 1)->SetLoops(2147483647, Loop::YoYo);
    endless->Advance(1.25f);
    EXPECT_FLOAT_EQ(value, 7.5f);
    for (int i = 0; i < 1000; ++i) endless->Advance(1);
    EXPECT_TRUE(endless->IsPlaying());
}

TEST(TweenTest, SequencePlaysPartsInOrderHoweverLongTheStepIs) {
    for (const float step : {0.05f, 0.4f, 10.0f}) {
        float size = 1, alpha = 0;
        std::string calls;
        const auto sequence = Sequence::Make();
        sequence->Append(Change(size, 2, 0.5f)->OnComplete([&calls] { calls += "grown "; }))
            .Join(Change(alpha, 1, 0.25f))
            .AppendCallback([&calls] { calls += "call "; })
            .AppendInterval(0.5f)
            .Append(Change(size, 1, 0.5f)->SetRelative())
            .OnComplete([&calls] { calls += "done"; });
        for (int i = 0; i < 100; ++i) sequence->Advance(step);
        EXPECT_FLOAT_EQ(size, 3);
        EXPECT_FLOAT_EQ(alpha, 1);
        EXPECT_EQ(calls, "grown call done");
        EXPECT_FLOAT_EQ(sequence->Duration(), 1.5f);
    }
}

TEST(TweenTest, SequenceRunsBackAndStartsAgain) {
    float value = 0;
    int calls = 0;
    const auto sequence = Sequence::Make();
    sequence->Append(Change(value, 10, 1)).Append(Change(value, 20, 1)).AppendCallback([&calls] { ++calls; });
    sequence->SetLoops(Tween::Endless, Loop::YoYo);
    sequence->Advance(2.5f);
    EXPECT_FLOAT_EQ(value, 15);
    sequence->Advance(1);
    EXPECT_FLOAT_EQ(value, 5);
    sequence->Advance(1);
    EXPECT_FLOAT_EQ(value, 5);
    sequence->Advance(1.5f);
    EXPECT_EQ(calls, 2);
}

TEST(TweenTest, StandsStillOnceItsTargetIsGone) {
    World world;
    SceneObject& object = world.CreateRect("A");
    bool completed = false;
    const TweenRef move =
        Tween::AnchoredPosition(&object, {10.4f, 0}, 1, true)->OnComplete([&completed] { completed = true; });
    move->Advance(0.9f);
    EXPECT_EQ(object.AnchoredPosition(), glm::vec2(10, 0));
    object.Destroy();
    world.RunFrame();
    move->Advance(1);
    EXPECT_TRUE(completed);
}

}  // namespace
}  // namespace Engine

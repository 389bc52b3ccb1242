/*
 * Checks how modifiers change a base value, for single numbers and for vectors. A plain modifier
 * counts at once, while one over time advances with the frames of the world that the fixture runs.
 * Listeners report the changes, and the references returned by the adding calls take modifiers
 * back, also when the value itself has gone.
 */
#include "framework/core/values/ObjectWithModifiers.h"

#include <gtest/gtest.h>

#include "framework/core/objects/MonoObjects.h"
#include "tests/framework/core/TestApplication.h"

using namespace Ostrels;
using enum ModifierType;

namespace {

class ModifiersTest : public testing::Test {
protected:
    ModifiersTest() { App.World.RunFrame(); }
    TestApplication<> App;
};

TEST_F(ModifiersTest, MultipliersAreFractionsOfTheBaseValue) {
    FloatWithModifiers value("", 10, 0, 25);
    int told = 0;
    value.ContextObject = &App.World.Create("context");
    value.OnObjectModifiedWithContext.Add([&](float now, Engine::Object* context) {
        told += now == value.CurrentValue() && context == value.ContextObject;
    });
    const ModifierReference additive = value.AddModifier(5, Additive);
    // A multiplier adds its share of the base value: 10 + 5 + 0.5 * 10 = 20, where multiplying the
    // sum would give 22.5.
    const ModifierReference half = value.AddModifier(0.5f, Multiplier);
    value.AddModifier(1000, static_cast<ModifierType>(7));
    EXPECT_EQ(value.CurrentValue(), 20);
    value.AddModifier(0.5f, Multiplier);
    EXPECT_EQ(value.CurrentValue(), 25);
    additive.Remove();
    EXPECT_EQ(value.CurrentValue(), 20);
    half.Remove();
    half.Remove();
    ModifierReference().Remove();
    EXPECT_EQ(value.CurrentValue(), 15);
    // Four additions and three removals through references to this value. The repeated removal is
    // told as well; the empty reference has nobody to tell.
    EXPECT_EQ(told, 7);
    // With the remaining half this comes to -150, which the lower limit turns into 0. Listeners
    // hear nothing of a new base value.
    value.SetBaseValue(-100);
    EXPECT_EQ(value.CurrentValue(), 0);
    EXPECT_EQ(told, 7);
}

TEST_F(ModifiersTest, ChangesOverTimeArriveExactlyAndLeaveTheUpdates) {
    FloatWithModifiers value("", 0, -100, 100);
    std::vector<float> told;
    value.OnObjectModified.Add([&](float now) { told.push_back(now); });
    const ModifierReference up = value.AddModifierOverTime(0, -10, Additive, 2);
    App.World.RunFrames(6, 0.25f);
    EXPECT_FLOAT_EQ(value.CurrentValue(), -7.5f);
    up.RemoveOverTime(2);  // in the middle: at the rate of the full amount
    up.RemoveOverTime(100);
    App.World.RunFrames(6, 0.25f);
    EXPECT_FLOAT_EQ(value.CurrentValue(), 0);
    // One call for the addition, then one a frame: six down to -7.5 and six back, at 10 / 2 * 0.25
    // = 1.25 a frame. The second removal, over 100 seconds, does not slow this down.
    EXPECT_EQ(told.size(), 1 + 6 + 6);
    EXPECT_TRUE(Core::MonoObjects()->ObjectIsValid(value));
    // The value leaves the updates one frame after its last change.
    App.World.RunFrame();
    EXPECT_FALSE(Core::MonoObjects()->ObjectIsValid(value));

    Vector2WithModifiers vector({1, 1});
    vector.AddModifierOverTime({0, 0}, {4, 0}, Additive, 1);
    App.World.RunFrames(4, 0.25f);
    EXPECT_EQ(vector.CurrentValue(), glm::vec2(5, 1));
    vector.RemoveAllModifiersOverTime(0);
    vector.AddModifierOverTime({0, 0}, {2, 2}, Additive, 0);
    App.World.RunFrame();
    EXPECT_EQ(vector.CurrentValue(), glm::vec2(3, 3));
}

TEST_F(ModifiersTest, ListenersMayChangeTheValueOrOutliveIt) {
    auto value = std::make_unique<FloatWithModifiers>("", 0, -100, 100);
    const ModifierReference first = value->AddModifierOverTime(0, 10, Additive, 1);
    value->OnObjectModified.Add([&](float now) {
        // At 2.5 a frame this is the second frame, so the modifiers change while the value is
        // still telling its listeners about them.
        if (now == 5) {
            first.Remove();
            value->AddModifierOverTime(0, 1, Additive, 0);
        }
    });
    App.World.RunFrames(5, 0.25f);
    EXPECT_EQ(value->CurrentValue(), 1);
    value->AddModifierOverTime(0, 10, Additive, 100);
    // The value dies with a change under way. Neither the next frame nor the old reference may
    // reach it afterwards.
    value.reset();
    App.World.RunFrame();
    first.Remove();
    first.RemoveOverTime(1);
    EXPECT_EQ(App.Log.Count("xception"), 0);
}

}  // namespace

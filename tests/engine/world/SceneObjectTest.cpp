/*
 * Checks where objects end up when their parents, anchors or angles change. Rectangles get their
 * size from the parent's size, the anchors and the offsets. Changes of parent keep either the
 * local values or the place in the world, and angles are compared by the rotation they make.
 */
#include "engine/world/SceneObject.h"

#include <gtest/gtest.h>

#include <glm/gtc/epsilon.hpp>

#include "engine/world/World.h"

namespace Engine {
namespace {

// Compares each axis with a tolerance of 0.01, since rotations and divisions by a scale leave
// rounding errors.
void ExpectNear(glm::vec3 actual, glm::vec3 expected) {
    EXPECT_TRUE(glm::all(glm::epsilonEqual(actual, expected, 0.01f)))
        << actual.x << " " << actual.y << " " << actual.z << " instead of " << expected.x << " " << expected.y << " "
        << expected.z;
}

TEST(SceneObjectTest, ARectangleFollowsItsParent) {
    World world;
    SceneObject& parent = world.CreateRect("Parent");
    SceneObject& child = world.CreateRect("Child", &parent);
    parent.SetSize({400, 200});
    child.SetAnchors({0, 1}, {1, 1});
    child.SetPivot({0.5f, 1});
    child.SetOffsets({10, -50}, {-10, 0});
    // The anchors span the parent's full width at its top edge. The width is 400 - 10 - 10 = 380
    // and the height 0 - (-50) = 50. The pivot in the middle of the top edge then lies 100 above
    // the parent's centre.
    EXPECT_EQ(child.Size(), glm::vec2(380, 50));
    ExpectNear(child.Position(), {0, 100, 0});
    const uint32_t version = child.GeometryVersion();
    parent.SetSize({600, 200});
    EXPECT_EQ(child.Size(), glm::vec2(580, 50));
    EXPECT_NE(child.GeometryVersion(), version);

    child.SetSize({100, 30});
    // SizeDelta is what the size adds to the span of the anchors: 100 - 600 = -500 across, and 30
    // - 0 = 30 upwards, where both anchors are equal.
    EXPECT_EQ(child.SizeDelta(), glm::vec2(-500, 30));
    child.SetLocalPosition({5, 6, 7});
    ExpectNear(child.LocalPosition(), {5, 6, 7});
    child.Stretch();
    EXPECT_EQ(child.Size(), parent.Size());
}

TEST(SceneObjectTest, ChangesItsParentWithOrWithoutItsPlaceInTheWorld) {
    World world;
    SceneObject& a = world.Create("A");
    SceneObject& b = world.Create("B");
    SceneObject& child = world.Create("Child", &a);
    a.SetPosition({10, 0, 0});
    b.SetPosition({0, 20, 0});
    b.SetLocalScale({2, 2, 2});
    b.SetLocalEulerAngles({0, 0, 90});
    child.SetLocalPosition({1, 0, 0});

    child.SetParent(&b, Keep::World);
    // The child was at 10 + 1 = 11. B is moved, turned by 90 degrees and doubled in scale, so the
    // child's local values must change to make up for all three.
    ExpectNear(child.Position(), {11, 0, 0});
    ExpectNear(child.LossyScale(), {1, 1, 1});
    ExpectNear(child.Rotation() * glm::vec3(1, 0, 0), {1, 0, 0});
    child.SetLocalPosition({1, 0, 0});
    // Without Keep::World the local values stay, so the child moves with its new parent: 10 + 1 =
    // 11 again.
    child.SetParent(&a);
    ExpectNear(child.Position(), {11, 0, 0});

    a.SetParent(&child);  // refused: it would hang on itself
    EXPECT_EQ(a.Parent(), nullptr);
    child.SetParent(nullptr);
    EXPECT_EQ(world.Roots().size(), 3u);
    child.SetAsFirstSibling();
    EXPECT_EQ(world.Roots()[0], &child);
}

TEST(SceneObjectTest, TurnsInDegreesFromZeroUp) {
    World world;
    SceneObject& object = world.Create("Object");
    for (const glm::vec3 angles :
         {glm::vec3{0, 0, 0}, {10, 20, 30}, {350, 200, 5}, {0, 359, 0}, {90, 40, 0}, {0, 0, 270}}) {
        object.SetLocalEulerAngles(angles);
        const glm::vec3 read = object.LocalEulerAngles();
        const glm::quat again = EulerRotation(read);
        // Different angles can describe the same rotation, above all at 90 degrees about x, so a
        // turned vector is compared and not the angles.
        ExpectNear(again * glm::vec3(1, 2, 3), EulerRotation(angles) * glm::vec3(1, 2, 3));
        for (int axis = 0; axis < 3; ++axis) EXPECT_TRUE(read[axis] >= 0 && read[axis] < 360);
    }
    object.SetForward({1, 0, 0});
    ExpectNear(object.LocalEulerAngles(), {0, 90, 0});
    ExpectNear(object.Forward(), {1, 0, 0});
}

}  // namespace
}  // namespace Engine

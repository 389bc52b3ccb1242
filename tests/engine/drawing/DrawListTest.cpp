/*
 * Draws rectangles, images and glyphs into a list and examines the vertices, indices and batches
 * that come out, with no graphics device involved. Vertices and indices can be read right after
 * drawing, while batches are asked for only after Finish, which also puts the elements in their
 * order. The helpers reduce a list to an area, a bounding rectangle or a row of colours, so that
 * the tests need not know how a shape is split into triangles. Clear lets a test use the same list
 * again.
 */
#include "engine/drawing/DrawList.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

std::shared_ptr<Texture> MakeTexture(Bitmap::Format format = Bitmap::Format::Rgba) {
    return std::make_shared<Texture>(Bitmap(64, 64, format));
}

// The area that all triangles of a list cover, overlaps counted twice.
float AreaOf(const DrawList& list) {
    float area = 0;
    const auto vertices = list.Vertices();
    const auto indices = list.Indices();
    for (size_t i = 0; i < indices.size(); i += 3) {
        // The cross product of two sides is twice the area of the triangle. Its sign depends on
        // the winding, so it is dropped to let mirrored shapes count as well.
        const glm::vec3 a = vertices[indices[i]].Position;
        const glm::vec3 b = vertices[indices[i + 1]].Position - a, c = vertices[indices[i + 2]].Position - a;
        area += std::abs(b.x * c.y - b.y * c.x) / 2;
    }
    return area;
}

// Goes through the indices, so a vertex that no triangle uses doesn't widen the result. An empty
// list gives a rectangle of negative size.
Rect BoundsOf(const DrawList& list) {
    glm::vec2 low(1e9f), high(-1e9f);
    for (const uint32_t index : list.Indices()) {
        const glm::vec2 at(list.Vertices()[index].Position);
        low = {std::min(low.x, at.x), std::min(low.y, at.y)};
        high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Which colours come in which order, named by their red channel.
std::vector<int> RedsInOrder(DrawList& list) {
    list.Finish();
    std::vector<int> reds;
    // An uncut rectangle takes six indices, so each step of six reaches the first vertex of the
    // next one. Clipped or sliced shapes would break this count.
    for (const DrawBatch& batch : list.Batches())
        for (uint32_t i = 0; i < batch.IndexCount; i += 6)
            reds.push_back(list.Vertices()[list.Indices()[batch.FirstIndex + i]].Color[0]);
    return reds;
}

TEST(DrawList, AScreenOfSpritesTextAndPlainColoursIsOneBatch) {
    const auto sprite = Sprite::FromTexture("a", MakeTexture());
    const auto glyphs = MakeTexture(Bitmap::Format::Distance);
    const Material gray("Grayscale");
    DrawList list;
    for (int i = 0; i < 50; i++) {
        list.Plain({}, {0, 0, 5, 5}, Color());
        list.Image({}, {0, 0, 5, 5}, *sprite, Color());
        list.Glyph({}, {0, 0, 5, 5}, *glyphs, {0, 0}, {1, 1}, Color());
    }
    list.Finish();
    ASSERT_EQ(list.Batches().size(), 1u);
    // Each round adds three rectangles of six indices, so 18.
    EXPECT_EQ(list.Batches()[0].IndexCount, 50u * 18);

    list.Clear();
    list.Image({}, {0, 0, 5, 5}, *sprite, Color());
    // The gray material stands between two elements with the default shading. Those two could
    // share a batch, but joining them would move the last one past the gray one.
    list.Image({}, {0, 0, 5, 5}, *sprite, {Color(), &gray});
    list.Plain({}, {0, 0, 5, 5}, Color());
    list.Finish();
    EXPECT_EQ(list.Batches().size(), 3u) << "another shading needs its own call, and order must hold";
}

TEST(DrawList, SortsByOrderThenFarthestFirstThenAsAdded) {
    DrawList list;
    const auto add = [&](int red, int order, float distance) {
        list.SetSorting(order, distance);
        // Dividing by 255 makes the red byte of the vertex equal to the number, so RedsInOrder can
        // name the element.
        list.Plain({}, {0, 0, 1, 1}, Color(float(red) / 255, 0, 0));
    };
    add(1, 0, 5);
    add(2, 0, 9);
    add(3, -1, 1);
    add(4, 0, 5);
    add(5, 1, 100);
    // Order -1 puts 3 first. Within order 0 the distance 9 goes before both at 5, where 1 was
    // added before 4. Order 1 puts 5 last, although it is the farthest.
    EXPECT_EQ(RedsInOrder(list), (std::vector{3, 2, 1, 4, 5}));
    EXPECT_EQ(list.Batches().size(), 1u) << "what stands side by side after sorting is drawn together";
}

TEST(DrawList, ClipsCutGeometryAndTexture) {
    const auto sprite = Sprite::FromTexture("a", MakeTexture());
    DrawList list;
    list.PushClip({}, {10, 10, 100, 100});
    list.PushClip(Placement({50, 0}), {0, 0, 100, 60});  // both together: 50..110, 10..60
    list.Image({}, {0, 0, 200, 200}, *sprite, Color());
    EXPECT_EQ(BoundsOf(list), (Rect{50, 10, 60, 50}));
    for (const DrawVertex& vertex : list.Vertices()) {
        // The texture must be cut along with the shape instead of being squeezed into the rest:
        // the left edge at x = 50 shows u = 0.25. Positions run upwards and v downwards, so y = 10
        // has v = 0.95.
        EXPECT_NEAR(vertex.Uv.x, vertex.Position.x / 200, 1e-4f);
        EXPECT_NEAR(vertex.Uv.y, 1 - vertex.Position.y / 200, 1e-4f);
    }
    const size_t before = list.Indices().size();
    // The first lies above the common clip, which ends at y = 60, the second to the right of it,
    // where it ends at x = 110.
    list.Plain({}, {0, 70, 500, 20}, Color());
    list.Plain({}, {120, 0, 20, 500}, Color());
    EXPECT_EQ(list.Indices().size(), before) << "nothing of these can be seen";

    list.Clear();
    list.PushClip({}, {0, 0, 10, 10});
    // The turned square reaches at least 100 from its centre at 5, 0 in each direction, so it
    // covers the whole clip and exactly 10 * 10 must remain.
    list.Plain(Placement({5, 0}, 45, {-1, 1}), {-100, -100, 200, 200}, Color());  // turned, mirrored, and far larger
    EXPECT_NEAR(AreaOf(list), 100, 0.01f);
    list.PopClip();
    // One clip was pushed since Clear and is popped again, so this also shows that Clear dropped
    // the two from before.
    Rect clip;
    EXPECT_FALSE(list.TryGetClip(clip));
}

TEST(DrawList, SoftClipsFadeTowardsTheirUpperAndLowerEdge) {
    DrawList list;
    list.PushClip({}, {0, 0, 100, 100}, 20);
    list.Plain({}, {10, -50, 20, 200}, Color());
    // The clip leaves a strip 20 wide and 100 high.
    EXPECT_NEAR(AreaOf(list), 2000, 0.01f) << "soft edges take nothing away";
    for (const DrawVertex& vertex : list.Vertices()) {
        const float y = vertex.Position.y;
        // The fade is carried by the alpha of the vertices: zero on the lower and upper edge, full
        // at those in between, and the device blends along the way.
        EXPECT_EQ(vertex.Color[3], y <= 0 || y >= 100 ? 0 : 255) << y;
    }
    const size_t before = list.Vertices().size();
    // From 40 to 60 it stays clear of both fading strips, which take 0 to 20 and 80 to 100, so no
    // cuts are needed and four vertices do.
    list.Plain({}, {10, 40, 20, 20}, Color());
    EXPECT_EQ(list.Vertices().size(), before + 4) << "what lies away from the edges stays whole";
}

TEST(DrawList, FilledImagesShowTheirShare) {
    const auto sprite = Sprite::FromTexture("a", MakeTexture());
    struct Case {
        FillMethod Method;
        bool IsReversed;
        Rect Quarter;  // what a quarter covers of 0, 0, 100, 100
    };
    // A radial fill starts at the top and goes clockwise, so its first quarter is the upper right.
    // Reversed, it goes the other way and takes the upper left.
    for (const Case& c :
         {Case{FillMethod::Horizontal, false, {0, 0, 25, 100}}, Case{FillMethod::Horizontal, true, {75, 0, 25, 100}},
          Case{FillMethod::Vertical, false, {0, 0, 100, 25}}, Case{FillMethod::Vertical, true, {0, 75, 100, 25}},
          Case{FillMethod::Radial, false, {50, 50, 50, 50}}, Case{FillMethod::Radial, true, {0, 50, 50, 50}}}) {
        // Shares below 0 or above 1 must act like 0 and 1. The area is checked for each amount,
        // the place only for a quarter.
        for (const float amount : {-1.f, 0.f, 0.25f, 0.5f, 0.75f, 1.f, 2.f}) {
            DrawList list;
            list.Image({}, {0, 0, 100, 100}, *sprite, Color(), {ImageKind::Filled, c.Method, amount, c.IsReversed, 1});
            EXPECT_NEAR(AreaOf(list), std::clamp(amount, 0.f, 1.f) * 10000, 1) << int(c.Method) << " " << amount;
            if (amount != 0.25f) continue;
            const Rect covered = BoundsOf(list);
            EXPECT_NEAR(covered.X, c.Quarter.X, 0.01f) << int(c.Method) << c.IsReversed;
            EXPECT_NEAR(covered.Y, c.Quarter.Y, 0.01f) << int(c.Method) << c.IsReversed;
            EXPECT_NEAR(covered.Width, c.Quarter.Width, 0.01f);
        }
    }
}

TEST(DrawList, SlicedImagesKeepTheirCorners) {
    // A copy, since the edges are set by hand here.
    Sprite sprite = *Sprite::FromTexture("a", MakeTexture());
    sprite.Edges = {10, 20, 10, 20};
    const ImageStyle sliced{.Kind = ImageKind::Sliced};
    // Relies on the lower left patch coming first and on its third vertex being the corner that
    // points to the middle of the image.
    const auto lowerLeftCorner = [](const DrawList& list) {  // the first patch
        return glm::vec2(list.Vertices()[2].Position);
    };
    DrawList list;
    list.Image({}, {0, 0, 300, 100}, sprite, Color(), sliced);
    EXPECT_EQ(lowerLeftCorner(list), glm::vec2(10, 20));
    EXPECT_NEAR(AreaOf(list), 30000, 1) << "no gaps, no overlaps";

    list.Clear();
    list.Image({}, {0, 0, 300, 20}, sprite, Color(), sliced);  // half as high as both edges together
    // Both edges need 20 + 20 = 40 but find only 20, so they shrink by half. The sides shrink
    // along, from 10 to 5, although the width has room, and the corners keep their shape.
    EXPECT_EQ(lowerLeftCorner(list), glm::vec2(5, 10));
    EXPECT_NEAR(AreaOf(list), 6000, 1);
}

}  // namespace
}  // namespace Engine

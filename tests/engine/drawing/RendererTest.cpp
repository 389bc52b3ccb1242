/*
 * Draws small pictures on an offscreen device and compares single pixels with colours that can be
 * worked out by hand. Each picture is made between Begin and End and then captured. World drawing
 * goes through a camera and comes first, then effects if there are any, then the screen, which
 * lies on top. The fixture's one list serves all of these steps, so it has to be cleared before it
 * is filled for the next. Two of the checks concern the camera's calculations alone and need no
 * pixels.
 */
#include "engine/drawing/Renderer.h"

#include <gtest/gtest.h>

#include "engine/drawing/Window.h"
#include "engine/text/TextLayout.h"

namespace Engine {
namespace {

constexpr Color black(0, 0, 0), white(1, 1, 1), red(1, 0, 0), green(0, 1, 0), blue(0, 0, 1);

// Draws into memory with the machine's software device.
class Rendering : public testing::Test {
protected:
    // A failed ASSERT here keeps the test itself from running, so tests may use Screen and Device
    // without asking.
    void SetUp() override {
        std::string error;
        Screen = Window::TryOpen({.Width = 64, .Height = 64, .IsOffscreen = true}, error);
        ASSERT_TRUE(Screen) << error;
        Device = Renderer::TryCreate(error);
        ASSERT_TRUE(Device) << error;
    }
    // Position from the lower-left corner.
    static Color At(const Bitmap& picture, int x, int y) { return picture.ColorAt(x, picture.Height() - 1 - y); }
    // Capture comes after End, when the picture is finished. The background is black, so a pixel
    // that nothing covers can be told from the test colours.
    Bitmap Draw(const std::function<void()>& draw, glm::ivec2 size = {64, 64}) {
        Device->Begin(size, black);
        draw();
        Device->End();
        return Device->Capture();
    }
    // Left half red, right half green.
    static std::shared_ptr<Texture> TwoColours() {
        Bitmap pixels(2, 1);
        const uint8_t colors[] = {255, 0, 0, 255, 0, 255, 0, 255};
        std::memcpy(pixels.Pixel(0, 0), colors, sizeof colors);
        // Pixelated, so that the two pixels don't blend into each other when stretched and colours
        // can be compared exactly.
        return std::make_shared<Texture>(std::move(pixels), Texture::Filter::Pixelated);
    }
    // Members are destroyed in reverse order, so the renderer goes before the window. Keep them in
    // this order.
    std::unique_ptr<Window> Screen;
    std::unique_ptr<Renderer> Device;
    DrawList List;
};

TEST_F(Rendering, ScreenCoordinatesMirroringAndTextureUpdates) {
    const auto texture = TwoColours();
    const auto sprite = Sprite::FromTexture("two", texture);
    const auto draw = [&] {
        List.Clear();
        List.Image({}, {0, 0, 20, 20}, *sprite, Color());
        // Mirrored around x = 60, so pixel 55 is 5 into the sprite and red, and pixel 45 is 15
        // into it and green.
        List.Image(Placement({60, 0}, 0, {-1, 1}), {0, 0, 20, 20}, *sprite, Color());  // covers 40..60
        List.Plain({}, {0, 40, 64, 24}, blue);
        Device->DrawScreen(List);
    };
    Bitmap picture = Draw(draw);
    EXPECT_EQ(At(picture, 5, 5), red);
    EXPECT_EQ(At(picture, 15, 5), green);
    EXPECT_EQ(At(picture, 45, 5), green) << "a mirrored sprite must show, the other way round";
    EXPECT_EQ(At(picture, 55, 5), red);
    EXPECT_EQ(At(picture, 30, 50), blue);
    EXPECT_EQ(At(picture, 30, 30), black);

    // Changes only the left pixel after the texture has been drawn once, so the change must reach
    // a texture already in use. The second picture also has another size, and 5, 5 must still mean
    // the same place.
    Bitmap patch(1, 1);
    std::memset(patch.Pixel(0, 0), 255, 4);
    texture->Update(patch, 0, 0);
    picture = Draw(draw, {128, 80});
    EXPECT_EQ(picture.Width(), 128);
    EXPECT_EQ(At(picture, 5, 5), white);
    EXPECT_EQ(At(picture, 15, 5), green);
}

TEST_F(Rendering, MaterialsShade) {
    const auto sprite = Sprite::FromTexture("two", TwoColours());
    const PropertyId effect("_EffectAmount"), fill("_FillColor"), phase("_FillPhase");
    Material gray("Grayscale"), creature("Creature");
    gray.SetFloat(effect, 1);
    creature.SetColor(fill, blue);
    creature.SetFloat(phase, 1);
    PropertyBlock unfilled;
    // An empty value for the phase, which switches off the fill that the creature material sets to
    // 1.
    unfilled.Set(phase, {});
    Material light;
    light.Blend = BlendMode::Additive;
    const Bitmap picture = Draw([&] {
        List.Image({}, {0, 0, 20, 20}, *sprite, {Color(), &gray});
        List.Image({}, {20, 0, 20, 20}, *sprite, {Color(), &creature});
        List.Image({}, {40, 0, 20, 20}, *sprite, {Color(), &creature, &unfilled});
        List.Plain({}, {0, 40, 20, 20}, red);
        List.Plain({}, {0, 40, 20, 20}, {blue, &light});
        Device->DrawScreen(List);
    });
    const Color grayRed = At(picture, 5, 5);
    // Pure red keeps 0.299 in the usual weights for brightness, and gray means that all channels
    // are equal.
    EXPECT_NEAR(grayRed.R, 0.299f, 0.01f);
    EXPECT_EQ(grayRed.R, grayRed.G);
    EXPECT_EQ(At(picture, 25, 5), blue);
    EXPECT_EQ(At(picture, 45, 5), red) << "an element's own values win over the material's";
    // Additive blending adds blue to the red below it instead of covering it.
    EXPECT_EQ(At(picture, 5, 50), Color(1, 0, 1));
}

TEST_F(Rendering, WorldHasDepthAndTheScreenLiesOnTop) {
    Camera camera;
    camera.LookAt({0, 0, 10}, {0, 0, 0});
    Material solid;
    solid.WritesDepth = true;
    const auto square = [&](float size, float z, const Color& color, const Material* shading, int order = 0) {
        List.SetCanvas(glm::mat4(1));
        // The distance decides the order of drawing: red at z = 2 is 8 away, green at 0 is 10
        // away, so green is drawn first and red lands on top of it.
        List.SetSorting(order, camera.DistanceTo({0, 0, z}));
        Placement place;
        place.Origin.z = z;
        List.Plain(place, {-size, -size, 2 * size, 2 * size}, {color, shading});
    };
    const Bitmap picture = Draw([&] {
        square(1, 2, red, nullptr);       // added first, yet nearest
        square(3, 0, green, &solid);      // scenery
        // Only green writes depth. Red is protected from blue as well, because the green square
        // behind it already holds a nearer depth than blue.
        square(9, -5, blue, nullptr, 1);  // drawn last, hidden where the scenery stands
        Device->DrawWorld(List, camera);
        // Without this the world's squares would be drawn a second time, in screen coordinates.
        List.Clear();
        List.Plain({}, {0, 0, 64, 4}, white);
        Device->DrawScreen(List);
    });
    EXPECT_EQ(At(picture, 32, 32), red);
    EXPECT_EQ(At(picture, 32, 42), green);
    EXPECT_EQ(At(picture, 32, 60), blue);
    EXPECT_EQ(At(picture, 32, 1), white);

    const glm::vec2 size(64, 64);
    const glm::vec3 seen = camera.WorldToScreen({1, 2, 3}, size);
    // The third value is the distance along the view: from 10 down to 3 makes 7.
    EXPECT_NEAR(seen.z, 7, 1e-4f);
    const Camera::Ray ray = camera.ScreenRay(glm::vec2(seen), size);
    // Follows the ray to the plane z = 3, where it must meet the point it started from.
    const glm::vec3 back = ray.Origin + ray.Direction * ((3 - ray.Origin.z) / ray.Direction.z);
    EXPECT_NEAR(back.x, 1, 1e-3f);
    EXPECT_NEAR(back.y, 2, 1e-3f);
}

TEST(CameraTest, NarrowScreensCutNothingOffAtTheSides) {
    Camera camera;
    camera.LeastAspect = 2;
    // The right edge of a picture twice as wide as high. The direction is used as a point below,
    // which works because the camera has not been moved from its default place.
    const glm::vec3 edge = camera.ScreenRay({200, 50}, {200, 100}).Direction;
    // On a square screen the view is shrunk until that edge just fits, at 100. On the wide one the
    // height decides, so the edge lies 100 from the middle at 200.
    EXPECT_NEAR(camera.WorldToScreen(edge, {100, 100}).x, 100, 1e-2f);
    EXPECT_NEAR(camera.WorldToScreen(edge, {400, 100}).x, 300, 1e-2f);  // wider ones show more
}

TEST_F(Rendering, PartsThatLieOverEachOtherFadeAsOne) {
    const auto square = [](float z, const Color& tint) {
        return std::array<MeshVertex, 4>{
            {{{-1, -1, z}, {}, tint}, {{1, -1, z}, {}, tint}, {{1, 1, z}, {}, tint}, {{-1, 1, z}, {}, tint}}};
    };
    std::vector<MeshVertex> vertices;
    for (const auto& part : {square(0, green), square(0.05f, red)})  // the later one lies nearer to the camera
        vertices.insert(vertices.end(), part.begin(), part.end());
    // Two squares of two triangles each. The second uses vertices 4 to 7, and drawing follows this
    // order, so red comes after green.
    const std::vector<uint16_t> indices{0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7};
    Camera camera;
    camera.LookAt({0, 0, 3}, {0, 0, 0});
    for (const bool isOneLayer : {false, true}) {
        const Color middle = At(Draw([&] {
                                    Paint paint(Color(1, 1, 1, 0.6f));
                                    paint.IsOneLayer = isOneLayer;
                                    List.Clear();
                                    List.Mesh(vertices, indices, nullptr, paint);
                                    Device->DrawWorld(List, camera);
                                }),
                                32, 32);
        // Drawn one by one, red at 0.6 leaves 0.4 of the green below it, which was 0.6, so 0.24.
        // As one layer only the nearest part counts, and no green shines through.
        EXPECT_NEAR(middle.R, 0.6f, 0.01f);
        EXPECT_NEAR(middle.G, isOneLayer ? 0 : 0.24f, 0.01f);
    }
}

TEST_F(Rendering, EffectsChangeTheWorldAndNotTheScreen) {
    // Each call draws the same scene with other effects. They are applied between the world and
    // the screen, so they can't touch the green corner that is drawn last.
    const auto with = [&](const PictureEffects& effects) {
        return Draw([&] {
            List.Clear();
            List.Plain({}, {0, 0, 64, 64}, Color(0.8f, 0.2f, 0.2f));
            List.Plain({}, {28, 28, 8, 8}, white);
            Camera camera;
            // With a view 64 high, centred on 32, 32, one unit of the world is one pixel, and the
            // samples below can use world positions.
            camera.IsOrthographic = true;
            camera.OrthographicHeight = 64;
            camera.LookAt({32, 32, 10}, {32, 32, 0});
            Device->DrawWorld(List, camera);
            Device->ApplyEffects(effects);
            List.Clear();
            List.Plain({}, {0, 0, 4, 4}, green);
            Device->DrawScreen(List);
        });
    };
    // This pixel lies on the reddish ground, well left of the white square that begins at 28.
    const Color before = At(with({}), 10, 32);
    const Color gray = At(with({.Saturation = -100}), 10, 32);
    EXPECT_NEAR(gray.R, gray.G, 0.01f);
    // A third of the colour circle turns red into green, so the two channels change places.
    const Color turned = At(with({.HueShift = 120}), 10, 32);
    EXPECT_NEAR(turned.G, before.R, 0.02f);
    EXPECT_NEAR(turned.R, before.G, 0.02f);
    EXPECT_GT(At(with({.Contrast = 50}), 10, 32).R, before.R);
    EXPECT_NEAR(At(with({.ColorFilter = blue}), 10, 32).R, 0, 0.01f);
    // Four pixels outside the white square, near enough for its glow.
    EXPECT_GT(At(with({.Bloom = 2}), 24, 32).G, before.G + 0.05f) << "light spills over from the white square";
    const Bitmap vignette = with({.VignetteIntensity = 1});
    // Corners darken strongly and the middle barely. The lower left corner stays plain green
    // because it belongs to the screen.
    EXPECT_LT(At(vignette, 62, 62).R, before.R / 2);
    EXPECT_NEAR(At(vignette, 32, 26).R, before.R, 0.1f);
    EXPECT_EQ(At(vignette, 1, 1), green);
}

TEST_F(Rendering, TextIsSolidInsideAndSharpAtItsEdge) {
    const Fonts fonts;
    ASSERT_TRUE(fonts.IsUsable());
    TextLayout layout(fonts);
    layout.Set(
        "I", {.Family = "Title", .Size = 60, .Horizontal = HorizontalAlign::Center, .Vertical = VerticalAlign::Middle},
        {64, 64});
    const Bitmap picture = Draw([&] {
        layout.Draw(List, {}, {0, 0}, {.Fill = white});
        Device->DrawScreen(List);
    });
    int between = 0, solid = 0;
    // One row through the middle crosses the upright stem of the letter. Each comparison adds 0 or
    // 1, so this counts full pixels and partly covered ones.
    for (int x = 0; x < 64; x++) {
        const float value = At(picture, x, 32).R;
        solid += value > 0.99f;
        between += value > 0.01f && value < 0.99f;
    }
    EXPECT_GT(solid, 5);
    EXPECT_LE(between, 4) << "at most two soft pixels on each side";
}

}  // namespace
}  // namespace Engine

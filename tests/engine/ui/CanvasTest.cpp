#include "engine/ui/Canvas.h"

#include "engine/ui/Image.h"
#include "tests/engine/ui/UiFixture.h"

namespace Engine {
namespace {

class CanvasTest : public UiFixture {
protected:
    std::string Under(glm::vec2 pixel) {
        std::vector<PointerHit> hits;
        world.Ui->HitAllAt(pixel, hits);
        std::string names;
        for (const PointerHit& hit : hits) names += hit.Object->Name() + " ";
        return names;
    }
};

TEST_F(CanvasTest, FitsTheReferenceFrameToEveryScreen) {
    struct Case {
        glm::ivec2 Screen;
        float Match;
        float Scale;
        glm::vec2 Size;
    };
    SceneObject& canvas = Open(
        R"({"Canvas": {}, "CanvasScaler": {}, "kids": [{"id": "corner", "anchor": "top-right", "size": [10, 10]}]})");
    for (const Case& c :
         {Case{{1920, 1080}, 0.5f, 1, {1920, 1080}}, Case{{960, 1080}, 0, 0.5f, {1920, 2160}},
          Case{{2400, 1080}, -1, 1, {2400, 1080}}, Case{{1080, 1920}, -1, 0.5625f, {1920, 1080 * 3.1604939f}},
          Case{{2400, 540}, 1, 0.5f, {4800, 1080}}}) {
        world.Screen.Resize(c.Screen);
        canvas.Get<CanvasScaler>()->SetMatchWidthOrHeight(c.Match);
        world.RunFrame();
        EXPECT_FLOAT_EQ(canvas.Get<Canvas>()->ScaleFactor(), c.Scale);
        EXPECT_EQ(canvas.Size(), c.Size);
        EXPECT_EQ(Named("corner").Position(), glm::vec3(c.Screen, 0)) << "world positions are pixels";
    }
}

TEST_F(CanvasTest, WhatIsDestroyedIsNeitherSeenNorTouchedAnyMore) {
    Open(R"({"name": "ui", "Canvas": {}, "kids": [{"name": "old", "rect": [0, 0, 50, 50], "Image": {}, "kids": [
        {"name": "inner", "rect": "stretch", "Image": {}}]}, {"name": "bare", "rect": [0, 0, 50, 50], "Image": {}}]})");
    ASSERT_EQ(Under({960, 540}), "bare inner old ");
    // Screens replace their icons in an update, which comes before the drawing of the same frame.
    bool wasDrawn = true;
    world.AddSystem(Phase::Update, [this] {
        Named("old").Destroy();
        world.Destroy(Get<Image>("bare"));
    });
    world.AddSystem(Phase::Draw, [&] {
        DrawList list;
        world.Ui->DrawScreen(list);
        wasDrawn = !list.Vertices().empty() || !Under({960, 540}).empty();
    });
    world.RunFrame();
    EXPECT_FALSE(wasDrawn);
}

TEST_F(CanvasTest, TouchesFindWhatIsSeenInFront) {
    Open(R"({"name": "ui", "Canvas": {}, "kids": [
        {"name": "front", "rect": "stretch", "Canvas": {"_overrideSorting": true, "_sortingOrder": 2}, "kids": [
            {"name": "sign", "rect": [0, 0, 50, 50], "Image": {}}]},
        {"name": "back", "rect": "stretch", "Image": {}},
        {"name": "window", "rect": [0, 0, 200, 200], "ClipMask": {}, "kids": [
            {"name": "wide", "rect": [0, 0, 900, 100], "Image": {}},
            {"name": "turned", "rect": [0, 0, 400, 10], "rotation": 90, "Image": {}}]},
        {"name": "ghost", "rect": "stretch", "CanvasGroup": {"_blocksRaycasts": false}, "Image": {}}]})");
    const glm::vec2 center(960, 540);
    EXPECT_EQ(Under(center), "sign turned wide back ");
    EXPECT_EQ(Under(center + glm::vec2(60, 0)), "wide back ");
    EXPECT_EQ(Under(center + glm::vec2(150, 0)), "back ") << "cut off by the window";
    EXPECT_EQ(Under(center + glm::vec2(0, 90)), "turned back ");

    Get<Canvas>("front").SetSortingOrder(-1);
    EXPECT_EQ(Under(center), "turned wide back sign ");
    Named("window").SetActive(false);
    EXPECT_EQ(Under(center), "back sign ") << "at once, not with the next frame";
}

TEST_F(CanvasTest, AScreenHidesWhatLiesBehindIt) {
    Open(R"({"kids": [
        {"name": "home", "rect": "stretch", "Canvas": {}, "kids": [{"rect": "stretch", "Image": {}}]},
        {"name": "screen", "rect": "stretch", "Canvas": {}, "CanvasGroup": {}, "kids": [
            {"name": "back", "rect": "stretch", "Image": {}}]}]})");
    const auto drawn = [this] {
        DrawList list;
        world.Ui->DrawScreen(list);
        return list.Vertices().size();
    };
    const size_t one = drawn();
    Get<CanvasGroup>("screen").SetAlpha(0.9f);
    EXPECT_EQ(drawn(), 2 * one) << "it fades in";
    Get<CanvasGroup>("screen").SetAlpha(1);
    Named("back").SetSizeDelta({-20, 0});
    EXPECT_EQ(drawn(), 2 * one) << "a pop-up";
}

TEST_F(CanvasTest, GroupsFadeWhatIsDrawn) {
    Open(R"({"Canvas": {}, "kids": [{"name": "outer", "rect": "stretch", "CanvasGroup": {"_alpha": 0.5}, "kids": [
        {"name": "inner", "rect": "stretch", "Image": {}, "CanvasGroup": {"_alpha": 0.5}}]}]})");
    const auto alpha = [this] {
        DrawList list;
        world.Ui->DrawScreen(list);
        return list.Vertices().empty() ? 0 : list.Vertices()[0].Color[3];
    };
    EXPECT_EQ(alpha(), 64);
    Get<CanvasGroup>("outer").SetAlpha(0);
    EXPECT_EQ(alpha(), 0);
}

TEST_F(CanvasTest, CanvasesInTheWorldAreTouchedThroughTheirCamera) {
    Open(R"({"plain": true, "kids": [
        {"name": "eye", "id": "eye", "pos": [0, 0, -10], "SceneCamera": {}},
        {"name": "sign", "size": [400, 200], "pos": [2, 1, 0], "scale": [0.01, 0.01], "Canvas": {"_space": "World", "_camera": "#eye"}, "kids": [
            {"name": "left", "anchor": [0, 0, 0.5, 1], "Image": {}}, {"name": "right", "anchor": [0.5, 0, 1, 1], "Image": {}}]}]})");
    for (const char* name : {"left", "right"}) {
        glm::vec2 pixel;
        const SceneObject& half = Named(name);
        ASSERT_TRUE(world.Ui->TryFindPixel(half, half.PointToWorld({half.LocalRect().Center(), 0}), pixel));
        EXPECT_EQ(Under(pixel), std::string(name) + " ");
        EXPECT_GT(pixel.x, 960) << "the sign stands to the right of the middle";
        EXPECT_GT(pixel.y, 540);
    }
    DrawList list;
    world.Ui->DrawWorld(list, Get<SceneCamera>("eye"));
    EXPECT_EQ(list.Indices().size(), 12u);
}

}  // namespace
}  // namespace Engine

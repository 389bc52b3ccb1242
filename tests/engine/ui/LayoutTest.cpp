#include "engine/ui/LayoutGroup.h"

#include "engine/ui/Text.h"
#include "tests/engine/ui/UiFixture.h"

namespace Engine {
namespace {

class LayoutTest : public UiFixture {
protected:
    /// "x width" of each child, in whole units from the left edge of the parent.
    static std::string Across(const SceneObject& parent) {
        std::string text;
        for (const SceneObject* child : parent.Children()) {
            const float left = child->LocalPosition().x + child->LocalRect().X - parent.LocalRect().X;
            text += std::to_string(std::lround(left)) + " " + std::to_string(std::lround(child->Size().x)) + ", ";
        }
        return text;
    }
};

TEST_F(LayoutTest, RowsShareTheirRoom) {
    struct Case {
        const char* Row;
        const char* Kids;
        const char* Expected;
    };
    for (
        const Case& c : {
            Case{R"("_spacing": 10)", R"({"size": [50, 9]}, {"size": [70, 9]})", "0 50, 60 70, "},
            Case{R"("_spacing": 10, "_horizontal": "End", "_padding": [0, 0, 20, 0])",
                 R"({"size": [50, 9]}, {"size": [70, 9]})", "150 50, 210 70, "},
            Case{R"("_expand": true)", R"({"size": [50, 9]}, {"size": [70, 9]})", "0 140, 140 160, "},
            Case{R"("_spacing": 0)",
                 R"({"size": [60, 9]}, {"size": [1, 9], "layout": {"_flexible": [1, -1]}}, {"size": [40, 9]})",
                 "0 60, 60 200, 260 40, "},
            Case{R"("_spacing": 0)",
                 R"({"layout": {"_preferred": [400, 9], "_min": [100, 9]}}, {"layout": {"_preferred": [200, 9]}})",
                 "0 220, 220 80, "},
            Case{
                R"("_spacing": 5)",
                R"({"size": [50, 9], "active": false}, {"size": [70, 9]}, {"size": [9, 9], "anchor": "left", "layout": {"_ignore": true}})",
                "125 50, 0 70, 0 9, "},
        }) {
        SceneObject& canvas = Open(std::string(R"({"Canvas": {}, "kids": [{"size": [300, 100], "row": {)") + c.Row +
                                   R"(}, "kids": [)" + c.Kids + "]}]}");
        EXPECT_EQ(Across(*canvas.Children()[0]), c.Expected) << c.Row << c.Kids;
    }
}

TEST_F(LayoutTest, FollowsChangesOrStandsStillWhenSwitchedOff) {
    SceneObject& canvas = Open(
        R"({"Canvas": {}, "kids": [{"size": [300, 100], "row": {}, "kids": [{"size": [50, 9]}, {"size": [70, 9]}, {"size": [30, 9]}]}]})");
    SceneObject& row = *canvas.Children()[0];
    row.Children()[0]->SetActive(false);
    RebuildLayout(row);
    EXPECT_EQ(row.Children()[1]->OffsetMin().x, 0) << "right after the call, without waiting for the frame";
    row.Children()[1]->SetSize({100, 9});
    world.RunFrame();
    EXPECT_EQ(row.Children()[2]->OffsetMin().x, 100);
    row.Get<LayoutGroup>()->SetEnabled(false);
    row.Children()[1]->SetAnchoredPosition({200, 0});
    row.Children()[1]->SetSize({20, 9});
    world.RunFrame();
    EXPECT_EQ(row.Children()[1]->AnchoredPosition().x, 200);
    EXPECT_EQ(row.Children()[2]->OffsetMin().x, 100);
}

TEST_F(LayoutTest, BoxesGrowWithTheirText) {
    Open(
        R"({"Canvas": {}, "kids": [{"name": "box", "size": [300, 10], "column": {"_padding": [10, 10, 10, 10], "_stretch": true}, "ContentSizeFitter": {"_height": "Preferred"}, "kids": [
        {"name": "message", "text": "Short"}, {"size": [10, 20]}]}]})");
    SceneObject& box = Named("box");
    Text& message = Get<Text>("message");
    const float line = message.Owner().Size().y;
    EXPECT_GT(line, 20);
    EXPECT_FLOAT_EQ(box.Size().y, line + 40);
    message.SetText("Long enough to need two lines");
    world.RunFrame();
    EXPECT_FLOAT_EQ(message.Owner().Size().y, 2 * line);
    EXPECT_FLOAT_EQ(box.Size().y, 2 * line + 40);
}

TEST_F(LayoutTest, GridsFillRowAfterRow) {
    SceneObject& canvas = Open(
        R"({"Canvas": {}, "kids": [{"size": [230, 300], "grid": {"_cellSize": [100, 40], "_spacing": [10, 5], "_horizontal": "Center"}, "kids": [{}, {}, {}]}]})");
    SceneObject& grid = *canvas.Children()[0];
    EXPECT_EQ(Across(grid), "10 100, 120 100, 10 100, ");
    EXPECT_EQ(grid.Children()[2]->OffsetMax().y, -45);
}

}  // namespace
}  // namespace Engine

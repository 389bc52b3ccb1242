/*
 * Tests the scrolling grid and list that show many items with few cells, and the layout that packs
 * children of different sizes. The fixture opens one screen with a grid, a list and a prototype
 * cell for each; tests hand over content and compare scroll positions, cells and reported
 * selections. Requests made within a frame take effect when it ends, so the tests separate what
 * holds inside a frame from what holds after it.
 */
#include "framework/ui/widgets/FlexibleGridLayoutGroup.h"
#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/ScrollView.h"
#include "framework/ui/widgets/SelectableUIElement.h"
#include "tests/framework/ui/WidgetFixture.h"

namespace Ostrels {
namespace {

class NumberCell : public SelectableUIElement {
    ENGINE_CLASS(NumberCell, SelectableUIElement) {}

public:
    // Stays -1 until the cell is given its first item.
    int Number = -1;
    bool LooksSelected = false;

protected:
    // The grid hands out items without their type. As<int> fits because the tests fill the grid
    // with int.
    void OnUpdateContent(const GridViewItemData& item) override { Number = *item.As<int>(); }
    void OnSelected(bool selected) override { LooksSelected = selected; }
};

class Row : public ScrollViewCell {
    ENGINE_CLASS(Row, ScrollViewCell) {}

public:
    std::string Shown;
    void OnUpdateContent(const ScrollViewItemData& item) override {
        // The star is decided when the content is updated, so a row shows a change of selection
        // only once it is updated again.
        Shown = *item.As<std::string>() + (item.Index == Context()->SelectedIndex ? "*" : "");
    }
};

// Lets the JSON name the two prototypes by id and gives the tests typed access to them.
class Owner : public Engine::Component {
    ENGINE_CLASS(Owner, Component) {
        FIELD(_cell);
        FIELD(_row);
    }

public:
    Engine::Prototype<NumberCell> _cell;
    Engine::Prototype<Row> _row;
};

class GridsTests : public WidgetFixture {
protected:
    GridView& OpenGrid() {
        // All three classes must be known before Open, because the JSON uses them.
        world.Classes().Add<NumberCell>();
        world.Classes().Add<Row>();
        world.Classes().Add<Owner>();
        // Four columns; four and a half rows show.
        Open(
            R"({"name": "screen", "Canvas": {}, "ToggleGroup": {}, "Owner": {"_cell": "#cell", "_row": "#row"}, "kids": [
            {"id": "grid", "size": [400, 450], "ScrollArea": {"_content": "#content"}, "GridView": {"_columns": 4}, "ClipMask": {},
             "Image": {}, "kids": [{"id": "content", "anchor": "stretch-top", "size": [0, 0]}]},
            {"id": "list", "pos": [600, 0], "size": [300, 250], "ScrollArea": {"_content": "#rows"}, "ScrollView": {"_cellHeight": 50},
             "kids": [{"id": "rows", "anchor": "stretch-top", "size": [0, 0]}]},
            {"id": "cell", "prototype": true, "Image": {}, "UIToggle": {}, "NumberCell": {"_toggle": "#cell"}},
            {"id": "row", "prototype": true, "Row": {}}]})");
        return Get<GridView>("grid");
    }
    // Item i holds the number i, so a cell's Number can be compared with its index as long as
    // nothing sorts or filters. Cells join the screen's toggle group, and each report of a
    // selection goes into the log.
    GridViewInitConfig<int, NumberCell> Numbers(int count) {
        GridViewInitConfig<int, NumberCell> config;
        for (int i = 0; i < count; ++i) config.Elements.push_back(i);
        config.CellTemplate = Get<Owner>("screen")._cell;
        config.OnCellInitialized = [this](NumberCell& cell) {
            ++made;
            cell.Initialize<NumberCell>({}, Get<Engine::ToggleGroup>("screen").Get<Engine::ToggleGroup>());
        };
        config.OnCellSelected = [this](NumberCell& cell) { told += std::to_string(cell.Number) + " "; };
        return config;
    }
    // Null when no cell shows the item at present, which is the normal case for items out of view.
    NumberCell* CellOf(size_t index) {
        Engine::SceneObject* const cell = grid.CellOf(index);
        return cell ? cell->Get<NumberCell>() : nullptr;
    }
    std::string Take() { return std::exchange(told, {}); }

    // Opens the screen while the fixture is being built, before told and made are initialised,
    // since members are set up in the order of declaration. OpenGrid must therefore not use those
    // two.
    GridView& grid = OpenGrid();
    std::string told;
    int made = 0;
};

TEST_F(GridsTests, TheLastRequestOfAFrameComesAfterItsLayout) {
    EXPECT_FALSE(grid.IsEnabled());
    struct Case {
        const char* Name;
        std::function<void()> Requests;
        float Position;
        const char* Told;
    };
    for (const Case& c : {
             // The jump: item 400 is in row 400 / 4 = 100, which begins at 10000. To centre a row
             // of 100 in a view of 450, the position lies (450 - 100) / 2 = 175 before it, at
             // 9825.
             Case{"nothing", [] {}, 0, ""},
             Case{"jump", [this] { grid.JumpTo(400, true, GridView::Alignment::Middle); }, 10000 - 175, "400 "},
             Case{"jump, then select",
                  [this] {
                      // Replaced by the request after it, so neither the jump nor the selection of
                      // 300 happens.
                      grid.JumpTo(300, true);
                      grid.SelectGridElement(5);
                  },
                  0, "5 "},
             Case{"out of range",
                  [this] {
                      // 1000 is one past the last item and -1 lies before the first. Both are
                      // ignored, and the grid starts at 0 as if nothing had been asked.
                      grid.JumpTo(1000, true);
                      grid.SelectGridElement(-1);
                  },
                  0, ""},
         }) {
        SCOPED_TRACE(c.Name);
        InFrame([&] {
            grid.SetContent(Numbers(1000));
            // A place other than 0, so that a grid that keeps its place can be told from one that
            // starts anew.
            grid.SetScrollPosition(77);
            c.Requests();
            EXPECT_EQ(Take(), "");
        });
        EXPECT_EQ(Take(), c.Told);
        // Selecting alone leaves the place; everything else starts anew.
        EXPECT_EQ(grid.ScrollPosition(), c.Told == std::string("5 ") ? 77 : c.Position);
    }
    // Counted over all four rounds. At most six rows of four, 24 cells, can touch the view, so the
    // rounds have to share their cells.
    EXPECT_LT(made, 30) << "cells only for what is in view";
}

TEST_F(GridsTests, AChoiceBelongsToTheItem) {
    grid.SetContent(Numbers(1000));
    world.RunFrames(2);
    const auto tap = [this](size_t index) {
        // The item must be in view, as CellOf gives null otherwise.
        const glm::vec2 pixel(CellOf(index)->Owner().Position());
        Touch(0, Engine::TouchPhase::Began, pixel);
        Touch(0, Engine::TouchPhase::Ended, pixel);
    };
    tap(2);
    EXPECT_EQ(Take(), "2 ");
    tap(2);
    EXPECT_EQ(Take(), "") << "chosen already";
    tap(3);
    EXPECT_EQ(Take(), "3 ");
    EXPECT_FALSE(CellOf(2)->LooksSelected);
    EXPECT_EQ(*grid.GetSelectedElement<int>(), 3);
    // Asking for a type that the items do not have gives null.
    EXPECT_FALSE(grid.GetSelectedElement<std::string>());

    // Scrolled by odd steps, other objects come to show the item.
    for (const float position : {5000.0f, 1300.0f, 20000.0f, 250.0f, 0.0f}) {
        // At 5000 item 3 is out of view and its cell may serve another item; at 0 its row is back.
        // Each visible cell is checked, both for what it was told and for its toggle.
        grid.SetScrollPosition(position);
        world.RunFrame();
        for (size_t i = 0; i < 1000; ++i) {
            const NumberCell* const cell = CellOf(i);
            if (!cell) continue;
            EXPECT_EQ(cell->LooksSelected, i == 3) << i;
            EXPECT_EQ(cell->Get<Engine::Toggle>()->IsOn(), i == 3) << i;
        }
    }
    grid.SetScrollPosition(5000);
    world.RunFrame();
    // Row 204 / 4 = 51 begins at 5100, inside the view from 5000 to 5450.
    tap(204);
    EXPECT_EQ(Take(), "204 ") << "also on an object that showed the chosen one before";

    auto again = Numbers(1000);
    // With this set, tapping the chosen item reports it again, unlike the second tap at the start
    // of this test.
    again.CallSelectedOnSelectedCells = true;
    grid.SetContent(again);
    world.RunFrames(2);
    tap(2);
    tap(2);
    EXPECT_EQ(Take(), "2 2 ");
}

TEST_F(GridsTests, ScrollingSelectsOnArrival) {
    grid.SetContent(Numbers(1000));
    world.RunFrames(2);
    grid.ScrollTo(2, true, 0.3f);
    world.RunFrames(3);
    EXPECT_EQ(Take(), "2 ") << "in view already";
    grid.ScrollTo(400, true, 0.3f);
    Wait(2);
    // The scroll of 0.3 is still under way, and the selection waits for its end.
    EXPECT_EQ(Take(), "");
    Wait(4);
    EXPECT_EQ(Take(), "400 ");
    grid.ScrollTo(800, true, 0.5f);
    Wait(3);
    // Finds its target by a condition and interrupts the scroll to 800. The wait is long enough
    // for both, so a missing "800 " means that it was dropped.
    grid.ScrollTo<int>([](const int& number) { return number == 600; }, true, 0.3f);
    Wait(8);
    EXPECT_EQ(Take(), "600 ") << "a newer scroll takes back the wish of the last";
}

TEST_F(GridsTests, ItemsAreSortedFilteredAndReplaced) {
    auto config = Numbers(20);
    // Odd numbers get a key and even ones an empty key, which sorts first; equal keys keep their
    // order. The filter leaves 15 to 19, hence 16 18 and then 15 17 19.
    config.Sort = [](const int& number) {
        return number % 2 ? GridSortKey("b" + std::to_string(number)) : GridSortKey();
    };
    config.Filter = [](const int& number) { return number > 14; };
    grid.SetContent(config);
    world.RunFrames(2);
    std::string order;
    for (const GridViewItemData& item : grid.CurrentItems()) order += std::to_string(*item.As<int>()) + " ";
    EXPECT_EQ(order, "16 18 15 17 19 ");
    // The index counts in the sorted and filtered list, so this replaces 18. The cell shows it at
    // once, without a frame in between.
    grid.UpdateItem(1, 99);
    EXPECT_EQ(CellOf(1)->Number, 99);
    // Five items are left, so -1 and 5 are both out of range and change nothing.
    grid.UpdateItem(-1, 5);
    grid.UpdateItem(5, 5);
    EXPECT_EQ(grid.CurrentItems().size(), 5u);

    GridViewInitConfig<int, NumberCell> broken = Numbers(3);
    // The row prototype has no NumberCell. The content is refused as a whole with one log entry,
    // and the five earlier items stay.
    broken.CellTemplate = Get<Owner>("screen")._row;
    grid.SetContent(broken);
    world.RunFrames(2);
    EXPECT_EQ(application.Log.Count("does not have the required component of type NumberCell"), 1u);
    EXPECT_EQ(grid.CurrentItems().size(), 5u);
}

TEST_F(GridsTests, Lists) {
    auto& list = Get<ScrollView>("list");
    std::vector<std::string> names;
    for (int i = 0; i < 100; ++i) names.push_back("n" + std::to_string(i));
    InFrame([&] {
        list.SetContent<std::string, Row>(names, Get<Owner>("screen")._row);
        // Row 50 at a height of 50 begins at 2500, and Upper puts it at the top edge. The jump
        // also selects the row, hence the star.
        list.JumpTo<std::string>([](const std::string& name) { return name == "n50"; }, ScrollView::Alignment::Upper);
    });
    EXPECT_EQ(list.ScrollPosition(), 2500);
    EXPECT_EQ(list.CellOf(50)->Get<Row>()->Shown, "n50*");
    EXPECT_EQ(list.CellOf(50)->Size(), glm::vec2(300, 50));
    // Updates both the row that loses the selection and the one that gains it, without waiting for
    // a frame.
    list.UpdateSelection(51);
    EXPECT_EQ(list.CellOf(50)->Get<Row>()->Shown, "n50");
    EXPECT_EQ(list.CellOf(51)->Get<Row>()->Shown, "n51*");
}

TEST_F(GridsTests, FlexibleGridsPackTheirChildren) {
    Open(R"({"Canvas": {}, "kids": [{"name": "bag", "size": [500, 100], "ContentSizeFitter": {"_height": "Preferred"},
        "FlexibleGridLayoutGroup": {"_columns": 4, "_spacing": [5, 5]}, "kids": [
        {"name": "square", "FlexibleGridLayoutElement": {"_size": [2, 2]}}, {"name": "one"},
        {"name": "tooWide", "pos": [7, 7], "FlexibleGridLayoutElement": {"_size": [5, 1]}},
        {"name": "bar", "FlexibleGridLayoutElement": {"_size": [3, 1]}}]}]})");
    // Four columns of 100 leave 100 of the 500 free, 50 on each side. The square covers x from 50
    // to 250, so its centre is at 150; its width of 190 leaves 5 free at either edge.
    EXPECT_EQ(Named("square").AnchoredPosition(), glm::vec2(150, -100)) << "centred: half a cell to each side";
    EXPECT_EQ(Named("square").SizeDelta(), glm::vec2(190, 190));
    EXPECT_EQ(Named("one").AnchoredPosition(), glm::vec2(300, -50));
    // Beside the square just two columns are free, too few for three, so the bar goes to the third
    // row: y from -200 to -300, centre -250.
    EXPECT_EQ(Named("bar").AnchoredPosition(), glm::vec2(200, -250));
    // Five columns do not fit into four, so the child is left where the JSON put it.
    EXPECT_EQ(Named("tooWide").AnchoredPosition(), glm::vec2(7, 7));
    EXPECT_EQ(Named("bag").Size().y, 310);
}

}  // namespace
}  // namespace Ostrels

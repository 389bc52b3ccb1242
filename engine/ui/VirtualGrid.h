#pragma once
#include <functional>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/ScrollArea.h"
#include "engine/world/Prototype.h"

namespace Engine {

/// Shows any number of equal cells, row by row, with objects only for the rows in view: those that scroll out are used
/// again. It fills the content of a scroll area. One column makes it a list.
///
///     grid.OnCellCreated = [](SceneObject& cell) { ... once for each object ... };
///     grid.OnCellShown = [&](SceneObject& cell, size_t index) { ... show item `index` on it ... };
///     grid.SetCell(_cell);
///     grid.Show(items.size());
class VirtualGrid : public Component {
    ENGINE_CLASS(VirtualGrid, Component) {
        FIELD(_area);
        FIELD(_cell);
        FIELD(_cellSize);
        FIELD(_spacing);
        FIELD(_padding);
        FIELD(_columns);
    }

public:
    void OnCreate() override;
    void OnLateUpdate(float deltaTime) override;

    std::function<void(SceneObject& cell)> OnCellCreated;
    std::function<void(SceneObject& cell, size_t index)> OnCellShown;
    /// The cell is put aside until it shows another item.
    std::function<void(SceneObject& cell)> OnCellHidden;

    void SetCell(const PrototypeSource& cell);
    /// Counts from the next Show on.
    void SetCellSize(glm::vec2 size) { _cellSize = size; }
    void SetColumnCount(int columns) { _columns = columns; }
    /// Lays out this many cells and shows all that are in view anew.
    void Show(size_t count);
    /// Shows the cells in view anew; the items behind them have changed.
    void Refresh();
    size_t Count() const { return _count; }

    /// The object that shows an item now; null when it is out of view.
    SceneObject* CellOf(size_t index) const;
    size_t ColumnCount() const;

    /// Units from the start.
    float ScrollPosition() const;
    void SetScrollPosition(float position);
    /// `alignment`: the cell comes to the start (0), the middle (0.5) or the end (1) of what is visible.
    void JumpTo(size_t index, float alignment = 0.5f);
    /// A touch of the player ends the movement; `onComplete` is then not told.
    void ScrollTo(size_t index, float duration, Ease ease = DefaultEase, float alignment = 0.5f,
                  std::function<void()> onComplete = {});

private:
    struct Cell {
        Ref<SceneObject> Object;
        size_t Index;
    };
    static constexpr size_t Hidden = SIZE_MAX;

    /// Gives every row in view its cells.
    void Update();
    void Place(Cell& cell, size_t index);
    SceneObject* Take(size_t index);
    float Room() const;
    glm::vec2 CellSize() const;
    glm::vec2 Step() const { return CellSize() + _spacing; }
    float PositionOf(size_t index, float alignment) const;

    Ref<ScrollArea> _area;  // by default the one on the same object
    Prototype<Component> _cell;
    glm::vec2 _cellSize{100};  // a width of 0 fills the column, when their number is given
    glm::vec2 _spacing{0};
    glm::vec4 _padding{0};  // left, bottom, right, top
    int _columns = 0;       // 0: as many as fit

    size_t _count = 0, _shownColumns = 0;
    std::vector<Cell> _cells;
    TweenRef _movement;
};

}  // namespace Engine

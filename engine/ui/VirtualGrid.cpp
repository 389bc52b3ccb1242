/*
 * Shows a long run of items with a small pool of cell objects in a scroll area. Show fixes the
 * column count and content height, then Refresh and Update match _cells to the items in view:
 * Update frees cells that left it, Take reuses or makes one for each missing item, and Place
 * positions it and calls OnCellShown. Late updates and the area's OnMoved both lead to Update.
 * Items appear only once SetCell and Show have both been called.
 */
#include "engine/ui/VirtualGrid.h"

#include <algorithm>
#include <cmath>

#include "engine/world/World.h"

namespace Engine {

void VirtualGrid::OnCreate() {
    if (!_area) _area = Get<ScrollArea>();
    if (!_area) return;
    _area->OnMoved.AddAuthored([self = Ref<VirtualGrid>(this)] {
        if (self) self->Update();
    });
}

void VirtualGrid::SetCell(const PrototypeSource& cell) {
    // The pool holds copies of the former prototype, so it goes with it; Update makes new ones.
    for (const Cell& old : _cells) {
        if (old.Object) old.Object->Destroy();
    }
    _cells.clear();
    static_cast<PrototypeSource&>(_cell) = cell;
}

float VirtualGrid::Room() const {
    return _area->Content().Size().x - _padding.x - _padding.z;
}

glm::vec2 VirtualGrid::CellSize() const {
    // A room of 320, 3 columns and a spacing of 10 give (320 - 20) / 3 = 100.
    if (_cellSize.x > 0 || _columns <= 0) return _cellSize;
    const auto columns = static_cast<float>(_columns);
    return {(Room() - _spacing.x * (columns - 1)) / columns, _cellSize.y};
}

size_t VirtualGrid::ColumnCount() const {
    if (_columns > 0) return static_cast<size_t>(_columns);
    // One spacing is added because the last column has no gap after it: a width of 320 with steps
    // of 110 and a spacing of 10 gives 330 / 110 = 3. The 0.001 makes up for a quotient rounded to
    // just below a whole number.
    const float room = _area->Viewport().Size().x - _padding.x - _padding.z + _spacing.x;
    return static_cast<size_t>(std::max(std::floor(room / std::max(Step().x, 1.0f) + 0.001f), 1.0f));
}

void VirtualGrid::Show(size_t count) {
    if (!_area) _area = Get<ScrollArea>();
    if (!_area) return;
    _count = count;
    _shownColumns = ColumnCount();
    const size_t rows = (count + _shownColumns - 1) / _shownColumns;
    const float height = static_cast<float>(rows) * Step().y - (rows > 0 ? _spacing.y : 0) + _padding.y + _padding.w;
    SceneObject& content = _area->Content();
    content.SetSize({content.Size().x, height});
    // Fewer items can leave the old position past the new end.
    if (_area->Position().y > _area->Range().y) _area->SetPosition(_area->Range());
    Refresh();
}

void VirtualGrid::Refresh() {
    for (Cell& cell : _cells) {
        if (cell.Index == Hidden || !cell.Object) continue;
        // Cells beyond the new count are left to Update, which puts them aside.
        if (cell.Index < _count) {
            Place(cell, cell.Index);
        }
    }
    Update();
}

void VirtualGrid::OnLateUpdate(float) {
    if (!_area || !_cell) return;
    if (_movement) {
        if (_area->IsDragged()) _movement->Kill();
        _movement->Advance(GetWorld().Clock.UnscaledDeltaTime());
        if (_movement && !_movement->IsActive()) _movement = nullptr;
    }
    // Also true before the first Show, while _shownColumns is still 0.
    if (ColumnCount() != _shownColumns) {
        Show(_count);
    } else {
        Update();
    }
}

void VirtualGrid::Update() {
    if (!_cell || Step().y <= 0) return;
    // Measured from the top of row 0, so it is negative while the top padding is in view.
    const float top = _area->Position().y - _padding.w, height = _area->Viewport().Size().y;
    const auto rowAt = [this](float y) { return static_cast<size_t>(std::max(std::floor(y / Step().y), 0.0f)); };
    const size_t columns = std::max<size_t>(_shownColumns, 1);
    // Adding the spacing passes over a row of which only the gap below is left: with steps of 110
    // and a spacing of 10, a top of 100 already starts at row 1.
    const size_t first = std::min(rowAt(top + _spacing.y) * columns, _count);
    const size_t end = top + height < 0 ? first : std::min((rowAt(top + height) + 1) * columns, _count);

    std::erase_if(_cells, [](const Cell& cell) { return !cell.Object; });
    std::vector<bool> isShown(end - first);
    for (Cell& cell : _cells) {
        if (cell.Index == Hidden) continue;
        if (cell.Index >= first && cell.Index < end) {
            isShown[cell.Index - first] = true;
        } else {
            // The object stays active, so that Take can give it another item without switching it
            // off and on.
            cell.Index = Hidden;
        }
    }
    for (size_t index = first; index < end; ++index) {
        if (!isShown[index - first]) Take(index);
    }
    // Only now: most cells that left the view show another item already.
    for (const Cell& cell : _cells) {
        if (cell.Index != Hidden || !cell.Object->IsActiveSelf()) continue;
        cell.Object->SetActive(false);
        if (OnCellHidden) OnCellHidden(*cell.Object);
    }
}

SceneObject* VirtualGrid::Take(size_t index) {
    auto free = std::find_if(_cells.begin(), _cells.end(), [](const Cell& cell) { return cell.Index == Hidden; });
    if (free == _cells.end()) {
        const Component* const made = GetWorld().Instantiate(_cell, &_area->Content());
        if (!made) return nullptr;
        free = _cells.insert(_cells.end(), {&made->Owner(), Hidden});
        if (OnCellCreated) OnCellCreated(*free->Object);
    }
    SceneObject* const object = free->Object.Get();
    Place(*free, index);
    return object;
}

void VirtualGrid::Place(Cell& cell, size_t index) {
    cell.Index = index;
    SceneObject& object = *cell.Object;
    const size_t columns = std::max<size_t>(_shownColumns, 1);
    const glm::vec2 place(static_cast<float>(index % columns), static_cast<float>(index / columns));
    // The whole span of columns stands in the middle.
    const glm::vec2 size = CellSize();
    // A room of 360 with 3 columns, steps of 110 and a spacing of 10 leaves (360 - 330 + 10) / 2 =
    // 20 on either side.
    const float indent = std::max((Room() - static_cast<float>(columns) * Step().x + _spacing.x) / 2, 0.0f);
    const glm::vec2 corner = place * Step() + glm::vec2(_padding.x + indent, _padding.w);
    const glm::vec2 pivot = object.Pivot();
    if (object.AnchorMin() != glm::vec2(0, 1) || object.AnchorMax() != glm::vec2(0, 1))
        object.SetAnchors({0, 1}, {0, 1});
    object.SetSizeDelta(size);
    // Rows run down from the top left anchor, hence the negative y. The position is that of the
    // pivot, so its share of the size is added to the corner.
    object.SetAnchoredPosition({corner.x + size.x * pivot.x, -corner.y - size.y * (1 - pivot.y)});
    object.SetActive(true);
    if (OnCellShown) OnCellShown(object, index);
}

SceneObject* VirtualGrid::CellOf(size_t index) const {
    const auto found = std::find_if(_cells.begin(), _cells.end(), [index](const Cell& c) { return c.Index == index; });
    return found == _cells.end() ? nullptr : found->Object.Get();
}

// --- Scrolling

float VirtualGrid::ScrollPosition() const {
    return _area->Position().y;
}

void VirtualGrid::SetScrollPosition(float position) {
    // A running movement would overwrite this position in the next late update.
    if (_movement) _movement->Kill();
    _area->SetPosition({_area->Position().x, position});
    Update();
}

float VirtualGrid::PositionOf(size_t index, float alignment) const {
    const size_t row = index / std::max<size_t>(_shownColumns, 1);
    // The padding belongs to the cell: at the very edge of the view it would look cut off.
    const float start = static_cast<float>(row) * Step().y;
    // In a view of 500, a cell of 100 without padding leaves 400 free; a row starting at 1100 with
    // alignment 0.5 scrolls to 900, so the cell stands 200 below the top.
    const float free = _area->Viewport().Size().y - _cellSize.y - _padding.y - _padding.w;
    return std::clamp(start - free * alignment, 0.0f, _area->Range().y);
}

void VirtualGrid::JumpTo(size_t index, float alignment) {
    SetScrollPosition(PositionOf(index, alignment));
}

void VirtualGrid::ScrollTo(size_t index, float duration, Ease ease, float alignment, std::function<void()> onComplete) {
    if (_movement) _movement->Kill();
    _movement = Tween::Of<float>([this] { return ScrollPosition(); },
                                 [this](const float& position) {
                                     // Not through SetScrollPosition, which would kill this very
                                     // movement.
                                     _area->SetPosition({_area->Position().x, position});
                                 },
                                 PositionOf(index, alignment), duration);
    _movement->SetEase(ease)->OnComplete(std::move(onComplete));
}

}  // namespace Engine

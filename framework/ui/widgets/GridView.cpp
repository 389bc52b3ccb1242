/*
 * Connects selection and scrolling with cells that are reused for different items. The view and
 * its cells share one GridContext: a cell asks it for a selection, the view stores the index there
 * and raises OnCellSelectedIndex, and subscribed cells compare it with their own. Cells also enter
 * and remove their indices in VisibleIndices, which tells the view what is on screen.
 */
#include "framework/ui/widgets/GridView.h"

#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {

void GridContext::UpdateSelection(int32_t index) const {
    if (GridView) GridView->SelectGridElement(index, false);
}

// --- View

GridView::GridView() {
    _context->GridView = this;
}

void GridView::UpdateItem(int32_t index, std::any newData) {
    if (!IsIndex(index)) return;
    ReplaceItem(index, std::move(newData));
    // An item out of sight needs no layout; its cell reads the new data when it is shown.
    if (_context->IsIndexVisible(index)) ShowItems();
}

void GridView::SelectGridElement(int32_t index, bool force) {
    if (IsIndex(index)) RunAfterLayout([this, index, force] { InternalSelectGridElement(index, force); });
}

void GridView::InternalSelectGridElement(int32_t index, bool force) {
    if (!IsIndex(index)) return;  // the content may have changed since
    if (index == _context->SelectedIndex && !force && !_callSelectedOnSelectedCells) return;
    // Stored before the event, so that listeners who read the context find the new index.
    _context->SelectedIndex = index;
    _context->OnCellSelectedIndex.Raise(index);
}

void GridView::ScrollTo(int32_t index, bool select, float duration, Engine::Ease easing, Alignment alignment) {
    if (!IsIndex(index)) return;
    _scrollRef.Kill();
    const auto start = [this, index, select, duration, easing, alignment] {
        RunAfterLayout([this, index, select, duration, easing, alignment] {
            StartScroll(index, select, duration, easing, alignment);
        });
    };
    // In the next frame, when a content that was set in this one has been laid out.
    _scrollRef =
        ContextObjectUtils::AddRoutine(this, ContextObjectUtils::GetDeltaTime(this), start, UpdateMode::Update);
}

// An item in sight is selected as the scroll starts, another one when it ends. Each start raises
// _scrollId: if a scroll with id 4 completes when the counter is at 5, it selects nothing.
void GridView::StartScroll(int32_t index, bool select, float duration, Engine::Ease easing, Alignment alignment) {
    if (!IsIndex(index)) return;
    const bool isVisible = _context->IsIndexVisible(index);
    const int32_t scrollId = ++_scrollId;
    const auto complete = [this, index, select, scrollId, isVisible] {
        if (select && scrollId == _scrollId && !isVisible) InternalSelectGridElement(index, false);
    };
    VirtualGrid::ScrollTo(static_cast<size_t>(index), duration, easing, GetAlignment(alignment), complete);
    if (select && isVisible) InternalSelectGridElement(index, false);
}

void GridView::JumpTo(int32_t index, bool select, Alignment alignment) {
    if (!IsIndex(index)) return;
    // Jump and selection share one request, because a second one would displace the first while a
    // layout is pending.
    RunAfterLayout([this, index, select, alignment] {
        if (!IsIndex(index)) return;
        VirtualGrid::JumpTo(static_cast<size_t>(index), GetAlignment(alignment));
        if (select) InternalSelectGridElement(index, false);
    });
}

void GridView::InitializeCell(Engine::SceneObject& cell) {
    if (auto* const part = cell.Get<GridViewCell>()) part->SetContext(_context);
}

void GridView::ShowCell(Engine::SceneObject& cell, const GridViewItemData& item) {
    auto* const part = cell.Get<GridViewCell>();
    if (!part) return;
    part->SetVisible(true);
    part->UpdateContent(item.Index, item);
}

void GridView::HideCell(Engine::SceneObject& cell) {
    if (auto* const part = cell.Get<GridViewCell>()) part->SetVisible(false);
}

// --- Cells

void GridViewCell::SetContext(std::shared_ptr<GridContext> context) {
    _selectionListener.Disconnect();
    _context = std::move(context);
    if (!_context) return;
    if (_context->OnCellInitialized) _context->OnCellInitialized(*this);
    _selectionListener = _context->OnCellSelectedIndex.Subscribe([this](int32_t index) { OnSelectedInContext(index); });
}

void GridViewCell::OnDestroy() {
    // Otherwise the index of a destroyed cell would still count as visible.
    LeaveVisible();
    _selectionListener.Disconnect();
    MonoObjectOn<Engine::Component>::OnDestroy();
}

// Showing is left to UpdateContent, which knows the index. Hiding sets both indices to -1, so the
// same item counts as a change when it returns.
void GridViewCell::SetVisible(bool visible) {
    if (visible) return;
    LeaveVisible();
    _index = _previousIndex = -1;
}

void GridViewCell::LeaveVisible() {
    // Another cell may show the item by now; only what this one has entered is taken out.
    if (_context && std::exchange(_isVisible, false)) _context->VisibleIndices.erase(_previousIndex);
}

// A cell that goes from item 3 to 8 takes its selected state from the context, reports the change,
// removes 3 and enters 8. LeaveVisible needs the old _previousIndex, so that is updated
// afterwards. With the same index only the content is refreshed.
void GridViewCell::UpdateContent(int32_t index, const GridViewItemData& itemData) {
    _index = index;
    if (_previousIndex != _index) {
        const int32_t selected = _context ? _context->SelectedIndex : -1;
        _selected = _index == selected;
        OnIndexChange(_previousIndex, _index, selected);
        LeaveVisible();
    }
    if (_context) _context->VisibleIndices.insert(_index);
    _isVisible = true;
    _previousIndex = _index;
    OnUpdateContent(itemData);
}

void GridViewCell::OnSelectedInContext(int32_t index) {
    const bool isChosen = index == _index;
    // Comes before the cell's own state changes, so the callback still finds the former _selected.
    if (isChosen) _context->InvokeOnCellSelected(*this);
    _selected = isChosen;
    OnCellSelected(isChosen);
}

// With a context, selecting goes through the view so that the other cells hear of it, and false
// does nothing. Without one the cell keeps its state itself.
void GridViewCell::SetSelected(bool selected) {
    if (!_context) {
        _selected = selected;
        OnCellSelected(selected);
    } else if (selected) {
        _context->UpdateSelection(_index);
    }
}

}  // namespace Ostrels

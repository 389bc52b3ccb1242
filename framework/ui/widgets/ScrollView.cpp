/*
 * Runs a list as a one-column virtual grid. Cells receive the shared context when they are made
 * and an item each time they are shown. Jumps and scrolls are queued until after layout, then
 * select the index and move to it.
 */
#include "framework/ui/widgets/ScrollView.h"

#include <algorithm>

namespace Ostrels {

void ScrollView::ScrollTo(int32_t index, float duration, Engine::Ease easing, Alignment alignment) {
    RunAfterLayout([this, index, duration, easing, alignment] {
        UpdateSelection(index);
        // A negative index is stored as the selection as it stands, but the position is held at 0,
        // because the cast to size_t would turn -1 into a huge number.
        VirtualGrid::ScrollTo(static_cast<size_t>(std::max(index, 0)), duration, easing, GetAlignment(alignment));
    });
}

void ScrollView::JumpTo(int32_t index, Alignment alignment) {
    RunAfterLayout([this, index, alignment] {
        UpdateSelection(index);
        VirtualGrid::JumpTo(static_cast<size_t>(std::max(index, 0)), GetAlignment(alignment));
    });
}

void ScrollView::UpdateSelection(int32_t index) {
    if (index == _context->SelectedIndex) return;
    _context->SelectedIndex = index;
    // Cells see the selection only through the shared context, so they need a refresh to take up
    // the new index.
    VirtualGrid::Refresh();
}

void ScrollView::BeforeLayout() {
    SetColumnCount(1);
    SetCellSize({0, _cellHeight});
}

void ScrollView::InitializeCell(Engine::SceneObject& cell) {
    if (auto* const part = cell.Get<ScrollViewCell>()) part->SetContext(_context);
}

void ScrollView::ShowCell(Engine::SceneObject& cell, const GridViewItemData& item) {
    if (auto* const part = cell.Get<ScrollViewCell>()) part->UpdateContent(item);
}

void ScrollViewCell::SetContext(std::shared_ptr<ScrollViewContext> context) {
    _context = std::move(context);
    // The context is stored first, so the callback gets a cell that already has it.
    if (_context && _context->OnCellInitialized) _context->OnCellInitialized(*this);
}

}  // namespace Ostrels

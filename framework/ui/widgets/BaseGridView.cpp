/*
 * Keeps a view's items apart from those its cells show and brings the two together at the end of
 * the frame. A refresh stores the items and schedules a layout; another one in the same frame
 * replaces that routine, so many changes cost one layout. ShowItems then applies a changed
 * template, makes the stored items the shown ones and fills the cells. After it comes the waiting
 * scroll request or, for new content without one, the return to the start.
 */
#include "framework/ui/widgets/BaseGridView.h"

#include <algorithm>
#include <numeric>

#include "engine/text/Collation.h"
#include "engine/world/ClassTable.h"
#include "engine/world/Template.h"
#include "engine/world/World.h"
#include "framework/core/modules/Core.h"
#include "framework/core/objects/ContextObjectUtils.h"
#include "framework/services/Logger.h"
#include "framework/ui/Localization.h"

namespace Ostrels {
namespace {

// Any key that is no number counts as 0, which makes two empty keys equal.
double NumberOf(const GridSortKey& key) {
    if (const auto* whole = std::get_if<int64_t>(&key)) return static_cast<double>(*whole);
    const auto* broken = std::get_if<double>(&key);
    return broken ? *broken : 0;
}

bool IsBefore(const GridSortKey& a, const GridSortKey& b, const Engine::Collation& readers) {
    // Index 2 is double and is counted with int64_t, index 1, so that numbers mix by value: 2,
    // 2.5, 3.
    const auto kindOf = [](const GridSortKey& key) { return key.index() == 2 ? 1 : key.index(); };
    if (kindOf(a) != kindOf(b)) return kindOf(a) < kindOf(b);
    // Whole numbers are compared as they are, since a double cannot tell all neighbours beyond
    // 2^53 apart.
    if (a.index() == 1 && b.index() == 1) return std::get<int64_t>(a) < std::get<int64_t>(b);
    const auto* text = std::get_if<std::string>(&a);
    return text ? readers(*text, std::get<std::string>(b)) : NumberOf(a) < NumberOf(b);
}

}  // namespace

// --- Life

BaseGridView::BaseGridView() {
    OnCellCreated = [this](Engine::SceneObject& cell) { InitializeCell(cell); };
    // Cells read the shown items, since new and perhaps fewer ones may already wait for their
    // layout.
    OnCellShown = [this](Engine::SceneObject& cell, size_t index) { ShowCell(cell, (*_shownItems)[index]); };
    OnCellHidden = [this](Engine::SceneObject& cell) { HideCell(cell); };
}

void BaseGridView::MonoAwake() {
    // Content may come before Awake; the view has then been enabled and must stay so.
    if (!_initialized) SetEnabled(false);
    if (ScreenModule* const screen = ScreenModule::Instance()) {
        _safeAreaListener =
            screen->SubscribeToSafeAreaChanged([this](const Engine::Rect&) { RefreshContent(); }, false);
    }
}

void BaseGridView::Initialize() {
    _initialized = true;
    SetEnabled(true);
}

// --- Content

bool BaseGridView::TrySetTemplate(const Engine::PrototypeSource& source, bool (*matches)(const Engine::Component&),
                                  const char* className) {
    // Looks only at the parts of the node itself, not at those of its children.
    const bool fits = source && std::ranges::any_of(source.Source->Nodes()[source.Node].Parts, [&](const auto& part) {
                          return matches(GetWorld().Classes().Sample(*part.Class));
                      });
    if (!fits) {
        Logger::LogError(std::string("Cell prefab does not have the required component of type ") + className, this);
        return false;
    }
    const bool isSame = _template.Source == source.Source && _template.Node == source.Node &&
                        _template.Within.lock() == source.Within.lock();
    // Stays set until the next layout: choosing a new template twice in one frame must still count
    // as a change.
    _isTemplateNew |= !isSame;
    _template = source;
    return true;
}

// Sorts places instead of keys: the keys 3, 1, 2 give 1, 2, 0.
std::vector<size_t> BaseGridView::OrderOf(const std::vector<GridSortKey>& keys) {
    const auto* const localization = Core::Localization();
    const Engine::Collation readers(localization ? localization->GetCurrentLanguage() : "");
    std::vector<size_t> order(keys.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(),
                     [&](size_t a, size_t b) { return IsBefore(keys[a], keys[b], readers); });
    return order;
}

void BaseGridView::RefreshContent(Items items) {
    // Makes a new list instead of changing the old one, which the cells still use through
    // _shownItems.
    _items = std::make_shared<Items>(std::move(items));
    Relayout(true);
}

void BaseGridView::Relayout(bool setScrollPosition) {
    if (!_template) return;
    _relayoutRef.Kill();
    _relayoutRef = ContextObjectUtils::AddRoutine(
        this, 0, [this, setScrollPosition] { RefreshContentDelayed(setScrollPosition); }, UpdateMode::EndOfFrameUpdate);
}

void BaseGridView::RefreshContentDelayed(bool setScrollPosition) {
    _relayoutRef = {};
    ShowItems();
    // Taken out before the call, so that it runs once and may leave a new request behind.
    if (const auto request = std::exchange(_scrollToAction, {})) {
        request();
    } else if (setScrollPosition) {
        SetScrollPosition(0);
    }
}

void BaseGridView::ShowItems() {
    if (std::exchange(_isTemplateNew, false)) SetCell(_template);
    _shownItems = _items;
    BeforeLayout();
    Show(_items->size());
}

void BaseGridView::RunAfterLayout(std::function<void()> request) {
    if (_relayoutRef.IsRunning()) {
        _scrollToAction = std::move(request);
    } else {
        request();
    }
}

void BaseGridView::KeepScrollPosition() {
    // Reads the position before the new layout and takes the place of the return to 0. Call it
    // after RefreshContent(items): with no layout pending it is carried out at once and holds
    // nothing back.
    RunAfterLayout([this, position = ScrollPosition()] { SetScrollPosition(position); });
}

float BaseGridView::GetAlignment(Alignment alignment) {
    return alignment == Alignment::Upper ? 0 : alignment == Alignment::Lower ? 1 : 0.5f;
}

}  // namespace Ostrels

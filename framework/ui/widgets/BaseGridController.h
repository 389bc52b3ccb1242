/*
 * Turns what a derived class supplies, its elements, sort keys and filter, into a configuration
 * for a GridView, and passes requests to select and scroll on to that grid. InitializeGrid
 * collects the elements and gives the grid callbacks that lead back to this object. A chosen cell
 * comes back through InvokeOnSelected to the one action held in OnSelected.
 */
#pragma once
#include <any>
#include <functional>
#include <optional>
#include <vector>

#include "framework/ui/widgets/GridView.h"
#include "framework/ui/widgets/SelectableUIElement.h"

namespace Ostrels {

/// Base of the game's pickers: says what a grid shows, in which order, and hears what the player chooses. T is the
/// cell, a SelectableUIElement.
template <class T>
class BaseGridController : public MonoObject {
    ENGINE_CLASS(BaseGridController, MonoObject) {
        FIELD(_gridView, Engine::Required);
        FIELD(_gridCellTemplate, Engine::Required);
        FIELD(_toggleGroup);
        FIELD(_initializeOnAwake);
    }

public:
    using Alignment = GridView::Alignment;
    template <class TData>
    using Predicate = std::function<bool(const TData&)>;

    /// Lists, sorts and filters the elements anew.
    void InitializeGrid() {
        std::optional<std::vector<std::any>> elements = GetGridElements();
        // An empty vector is not the same as no vector: it passes this test and reaches the grid
        // as content without elements.
        if (!elements) return;
        GridViewInitConfig<std::any, T> config;
        config.Elements = std::move(*elements);
        config.CellTemplate = _gridCellTemplate;
        // The toggle group is not marked as required, so a cell may be given null here.
        config.OnCellInitialized = [this](T& cell) { cell.template Initialize<T>({}, _toggleGroup.Get()); };
        // OnSelected is looked up when a cell is chosen, so an action set after InitializeGrid is
        // heard as well.
        config.OnCellSelected = [this](T& cell) { InvokeOnSelected(cell); };
        config.Sort = [this](const std::any& item) { return Sort(item); };
        config.Filter = [this](const std::any& item) { return Filter(item); };
        // Asked once for each InitializeGrid; a changed answer counts only after the next call.
        config.CallSelectedOnSelectedCells = CallSelectedOnSelectedCells();
        _gridView->SetContent(std::move(config));
    }
    /// Shows the present elements anew.
    void RefreshGrid() { _gridView->RefreshContent(); }
    // The index counts the arranged items, not those of GetGridElements. The new data keeps that
    // place, as it is neither sorted nor filtered again.
    void UpdateGridItem(int32_t index, std::any newData) { _gridView->UpdateItem(index, std::move(newData)); }

    // As GridView's.

    void SelectGridElement(int32_t index, bool force = false) { _gridView->SelectGridElement(index, force); }
    template <class TData>
    void SelectGridElement(const Predicate<TData>& predicate, bool force = false) {
        _gridView->SelectGridElement<TData>(predicate, force);
    }
    void ScrollTo(int32_t index, bool select, float duration, Engine::Ease easing = Engine::DefaultEase,
                  Alignment alignment = Alignment::Middle) {
        _gridView->ScrollTo(index, select, duration, easing, alignment);
    }
    template <class TData>
    void ScrollTo(const Predicate<TData>& predicate, bool select, float duration,
                  Engine::Ease easing = Engine::DefaultEase, Alignment alignment = Alignment::Middle) {
        _gridView->ScrollTo<TData>(predicate, select, duration, easing, alignment);
    }
    void JumpTo(int32_t index, bool select, Alignment alignment = Alignment::Middle) {
        _gridView->JumpTo(index, select, alignment);
    }
    template <class TData>
    void JumpTo(const Predicate<TData>& predicate, bool select, Alignment alignment = Alignment::Middle) {
        _gridView->JumpTo<TData>(predicate, select, alignment);
    }
    template <class TData>
    const TData* GetSelectedElement() const {
        return _gridView->GetSelectedElement<TData>();
    }
    // Without a type argument GetSelectedElement gives the index, with one the element.
    int32_t GetSelectedIndex() const { return _gridView->GetSelectedElement(); }

    /// Takes the place of the one before.
    void SetOnSelectAction(std::function<void(T&)> action) { OnSelected = std::move(action); }
    void InvokeOnSelected(T& element) {
        if (OnSelected) OnSelected(element);
    }

    void MonoAwake() override {
        // With the flag set, GetGridElements must have its answer during Awake. A picker whose
        // data comes later returns nothing, or clears the flag, and calls InitializeGrid itself.
        if (_initializeOnAwake) InitializeGrid();
    }
    // Lets go of all that the action has captured; a later InvokeOnSelected then does nothing.
    void MonoDestroy() override { OnSelected = nullptr; }

protected:
    /// Nothing at all leaves the grid as it is.
    virtual std::optional<std::vector<std::any>> GetGridElements() = 0;
    // Gives the key of one item and compares nothing; keys of different kinds are ordered by kind
    // first.
    virtual GridSortKey Sort(const std::any& item) = 0;
    /// False leaves the item out.
    virtual bool Filter(const std::any& item) = 0;
    virtual bool CallSelectedOnSelectedCells() { return false; }

    GridView& Grid() const { return *_gridView; }
    bool InitializesOnAwake() const { return _initializeOnAwake; }

    std::function<void(T&)> OnSelected;

private:
    Engine::Ref<GridView> _gridView;
    Engine::Prototype<T> _gridCellTemplate;
    Engine::Ref<Engine::ToggleGroup> _toggleGroup;
    bool _initializeOnAwake = true;
};

}  // namespace Ostrels

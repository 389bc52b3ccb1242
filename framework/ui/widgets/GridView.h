#pragma once
#include <optional>
#include <unordered_set>

#include "framework/ui/widgets/BaseGridView.h"

namespace Ostrels {

class GridView;
class GridViewCell;

template <class TData, class TCell>
struct GridViewInitConfig {
    std::vector<TData> Elements;
    /// Must carry a TCell. An authored field Engine::Prototype<TCell> fits.
    Engine::PrototypeSource CellTemplate;
    /// Once for each cell that the view makes; cells are used again for other elements.
    std::function<void(TCell&)> OnCellInitialized;
    std::function<void(TCell&)> OnCellSelected;
    std::function<GridSortKey(const TData&)> Sort;
    std::function<bool(const TData&)> Filter;
    /// Selecting what is selected tells again.
    bool CallSelectedOnSelectedCells = false;
};

/// What a grid and its cells share.
struct GridContext {
    Engine::Ref<Ostrels::GridView> GridView;
    int32_t SelectedIndex = -1;
    std::function<void(GridViewCell&)> OnCellInitialized;
    Engine::Event<int32_t> OnCellSelectedIndex;
    std::unordered_set<int32_t> VisibleIndices;
    std::function<void(GridViewCell&)> OnCellSelected;

    bool IsIndexVisible(int32_t index) const { return VisibleIndices.contains(index); }
    void InvokeOnCellSelected(GridViewCell& cell) const {
        if (OnCellSelected) OnCellSelected(cell);
    }
    void UpdateSelection(int32_t index) const;
};

/// Any number of equal cells of which one can be selected. Content shows at the end of the frame; selecting, jumping
/// and scrolling wait for that, and of several such requests in one frame the last one counts.
class GridView : public BaseGridView {
    ENGINE_CLASS(GridView, BaseGridView) {}

public:
    GridView();

    template <class TData, class TCell>
    void SetContent(GridViewInitConfig<TData, TCell> config) {
        GridInitialize();
        if (!TrySetTemplate<TCell>(config.CellTemplate)) return;
        _callSelectedOnSelectedCells = config.CallSelectedOnSelectedCells;
        _context->OnCellInitialized = Call(std::move(config.OnCellInitialized));
        _context->OnCellSelected = Call(std::move(config.OnCellSelected));
        RefreshContent(Arrange<TData>(config.Elements, config.Sort, config.Filter));
    }
    /// Enables the view.
    void GridInitialize() { Initialize(); }
    /// Shows another element in a place.
    void UpdateItem(int32_t index, std::any newData);

    // Places that do not exist are ignored.

    void SelectGridElement(int32_t index, bool force = false);
    void ScrollTo(int32_t index, bool select, float duration, Engine::Ease easing = Engine::DefaultEase,
                  Alignment alignment = Alignment::Middle);
    void JumpTo(int32_t index, bool select, Alignment alignment = Alignment::Middle);

    // The same for the first element that is a TData and for which the predicate holds.

    template <class TData>
    int32_t GetGridElementIndex(const std::function<bool(const TData&)>& predicate) const {
        return FindIndex(predicate);
    }
    template <class TData>
    void SelectGridElement(const std::function<bool(const TData&)>& predicate, bool force = false) {
        SelectGridElement(FindIndex(predicate), force);
    }
    template <class TData>
    void ScrollTo(const std::function<bool(const TData&)>& predicate, bool select, float duration,
                  Engine::Ease easing = Engine::DefaultEase, Alignment alignment = Alignment::Middle) {
        ScrollTo(FindIndex(predicate), select, duration, easing, alignment);
    }
    template <class TData>
    void JumpTo(const std::function<bool(const TData&)>& predicate, bool select,
                Alignment alignment = Alignment::Middle) {
        JumpTo(FindIndex(predicate), select, alignment);
    }

    /// -1: none.
    int32_t GetSelectedElement() const { return _context->SelectedIndex; }
    /// Null when nothing is selected, or something that is no TData.
    template <class TData>
    const TData* GetSelectedElement() const {
        const int32_t index = _context->SelectedIndex;
        return IsIndex(index) ? CurrentItems()[static_cast<size_t>(index)].template As<TData>() : nullptr;
    }

protected:
    void InitializeCell(Engine::SceneObject& cell) override;
    void ShowCell(Engine::SceneObject& cell, const GridViewItemData& item) override;
    void HideCell(Engine::SceneObject& cell) override;

private:
    template <class TCell>
    static std::function<void(GridViewCell&)> Call(std::function<void(TCell&)> action) {
        if (!action) return {};
        return [action = std::move(action)](GridViewCell& cell) {
            if (auto* const match = dynamic_cast<TCell*>(&cell)) action(*match);
        };
    }
    void InternalSelectGridElement(int32_t index, bool force);
    void StartScroll(int32_t index, bool select, float duration, Engine::Ease easing, Alignment alignment);

    std::shared_ptr<GridContext> _context = std::make_shared<GridContext>();
    RoutineRef _scrollRef;
    int32_t _scrollId = 0;
    bool _callSelectedOnSelectedCells = false;
};

/// One object of a grid, which shows one item after the other.
class GridViewCell : public MonoObjectOn<Engine::Component> {
    ENGINE_CLASS(GridViewCell, MonoObjectOn<Engine::Component>) {}

public:
    /// The place that it shows; -1 while it shows none.
    int32_t Index() const { return _index; }
    bool Selected() const { return _selected; }
    /// The cell's own wish. In a grid it can select itself, and stays selected until another cell is.
    void SetSelected(bool selected);

    // The grid calls these.
    virtual void SetContext(std::shared_ptr<GridContext> context);
    virtual void SetVisible(bool visible);
    virtual void UpdateContent(int32_t index, const GridViewItemData& itemData);
    void OnDestroy() override;

protected:
    virtual void OnUpdateContent(const GridViewItemData& itemData) = 0;
    virtual void OnCellSelected(bool /*selected*/) {}
    /// The cell comes to show another item; `previousIndex` is -1 when it showed none.
    virtual void OnIndexChange(int32_t /*previousIndex*/, int32_t /*currentIndex*/, int32_t /*gridSelectedIndex*/) {}

    GridContext* Context() const { return _context.get(); }

private:
    void OnSelectedInContext(int32_t index);
    void LeaveVisible();

    std::shared_ptr<GridContext> _context;
    Engine::Subscription _selectionListener;
    int32_t _index = -1, _previousIndex = -1;
    bool _isVisible = false;
    bool _selected = false;
};

}  // namespace Ostrels

// What the grid and the list share: items of any kind, sorted and filtered, laid out once at the end of the frame, and
// requests that wait for that.
#pragma once
#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/ui/VirtualGrid.h"
#include "framework/core/objects/MonoObject.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/widgets/ScreenModule.h"

namespace Ostrels {

/// An element and its place among those that are shown.
struct GridViewItemData {
    std::any Data;
    int32_t Index = 0;

    /// The element when it is a T, else null. Everything is a std::any.
    template <class T>
    const T* As() const {
        if constexpr (std::is_same_v<T, std::any>) {
            return &Data;
        } else {
            return std::any_cast<T>(&Data);
        }
    }
};

/// Where an item comes to stand in what is visible.
enum class GridAlignment : int32_t { Upper = 0, Middle = 1, Lower = 2 };

/// By what elements are ordered: nothing first, then numbers, then texts as readers of the player's language expect.
using GridSortKey = std::variant<std::monostate, int64_t, double, std::string>;

class BaseGridView : public MonoObjectOn<Engine::VirtualGrid> {
    ENGINE_CLASS(BaseGridView, MonoObjectOn<Engine::VirtualGrid>) {}

public:
    BaseGridView();

    using Alignment = GridAlignment;
    using Items = std::vector<GridViewItemData>;

    /// The items that were set last; they show from the end of the frame on.
    const Items& CurrentItems() const { return *_items; }
    /// Shows the present items anew, at the end of the frame.
    void RefreshContent() { Relayout(false); }
    /// New ones are shown from their start, unless something else is asked for in the same frame.
    void RefreshContent(Items items);
    using VirtualGrid::SetScrollPosition;
    /// New content that was set in this frame is not shown from its start.
    void KeepScrollPosition();

    void MonoAwake() override;

protected:
    /// Shows the view. It is disabled until its first content.
    void Initialize();
    /// Takes the template for the next layout. False, and an error in the log, when it has no component of that class.
    bool TrySetTemplate(const Engine::PrototypeSource& source, bool (*matches)(const Engine::Component&),
                        const char* className);
    template <class TCell>
    bool TrySetTemplate(const Engine::PrototypeSource& source) {
        return TrySetTemplate(
            source, [](const Engine::Component& part) { return dynamic_cast<const TCell*>(&part) != nullptr; },
            TCell::ClassName);
    }

    /// The elements that pass the filter, in the order of their keys.
    template <class TData, class Elements>
    static Items Arrange(const Elements& elements, const std::function<GridSortKey(const TData&)>& sort,
                         const std::function<bool(const TData&)>& filter) {
        std::vector<const TData*> known;
        std::vector<GridSortKey> keys;
        for (const TData& element : elements) {
            known.push_back(&element);
            if (sort) keys.push_back(sort(element));
        }
        Items items;
        const auto add = [&](const TData& element) {
            if (!filter || filter(element)) items.push_back({element, static_cast<int32_t>(items.size())});
        };
        if (sort) {
            for (const size_t place : OrderOf(keys)) add(*known[place]);
        } else {
            for (const TData* element : known) add(*element);
        }
        return items;
    }

    bool IsIndex(int32_t index) const { return index >= 0 && static_cast<size_t>(index) < _items->size(); }
    /// Now, or after the layout that is pending; of several requests only the last one counts.
    void RunAfterLayout(std::function<void()> request);
    /// Gives the cells their items now.
    void ShowItems();
    void ReplaceItem(int32_t index, std::any data) { (*_items)[static_cast<size_t>(index)].Data = std::move(data); }

    template <class TData>
    int32_t FindIndex(const std::function<bool(const TData&)>& predicate) const {
        for (const GridViewItemData& item : *_items) {
            const TData* const data = item.As<TData>();
            if (data && predicate(*data)) return item.Index;
        }
        return -1;
    }

    // For the cells.
    virtual void InitializeCell(Engine::SceneObject& cell) = 0;
    virtual void ShowCell(Engine::SceneObject& cell, const GridViewItemData& item) = 0;
    virtual void HideCell(Engine::SceneObject& /*cell*/) {}
    virtual void BeforeLayout() {}

    static float GetAlignment(Alignment alignment);

private:
    /// Places of the keys in ascending order; equal ones stay as they are.
    static std::vector<size_t> OrderOf(const std::vector<GridSortKey>& keys);
    void Relayout(bool setScrollPosition);
    void RefreshContentDelayed(bool setScrollPosition);

    std::shared_ptr<Items> _items = std::make_shared<Items>();
    std::shared_ptr<Items> _shownItems = _items;  // those that the cells show
    Engine::PrototypeSource _template;
    bool _isTemplateNew = false;
    RoutineRef _relayoutRef;
    std::function<void()> _scrollToAction;
    bool _initialized = false;
    Engine::Subscription _safeAreaListener;
};

}  // namespace Ostrels

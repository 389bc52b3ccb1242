#pragma once
#include "framework/ui/widgets/BaseGridView.h"

namespace Ostrels {

class ScrollViewCell;
using ScrollViewItemData = GridViewItemData;

/// What a list and its cells share.
struct ScrollViewContext {
    int32_t SelectedIndex = -1;
    std::function<void(ScrollViewCell&)> OnCellInitialized;
};

/// One column of equally high cells, as wide as what they show through. Content shows at the end of the frame; jumping
/// and scrolling wait for that.
class ScrollView : public BaseGridView {
    ENGINE_CLASS(ScrollView, BaseGridView) {
        FIELD(_cellHeight);
        FIELD(_cellTemplate);
    }

public:
    /// `cellTemplate` must carry a TCell; an empty one stands for the authored template.
    template <class TData, class TCell>
    void SetContent(const std::vector<TData>& elements, const Engine::PrototypeSource& cellTemplate,
                    std::function<void(TCell&)> onCellInitialized = {},
                    const std::function<GridSortKey(const TData&)>& sort = {},
                    const std::function<bool(const TData&)>& filter = {}) {
        Initialize();
        if (!TrySetTemplate<TCell>(cellTemplate ? cellTemplate : _cellTemplate)) return;
        _context->OnCellInitialized = [action = std::move(onCellInitialized)](ScrollViewCell& cell) {
            auto* const match = dynamic_cast<TCell*>(&cell);
            if (action && match) action(*match);
        };
        RefreshContent(Arrange<TData>(elements, sort, filter));
    }

    // Both select the item first.

    void ScrollTo(int32_t index, float duration, Engine::Ease easing = Engine::DefaultEase,
                  Alignment alignment = Alignment::Middle);
    void JumpTo(int32_t index, Alignment alignment = Alignment::Middle);

    // The same for the first element that is a TData and for which the condition holds.

    template <class TData>
    void ScrollTo(const std::function<bool(const TData&)>& condition, float duration,
                  Engine::Ease easing = Engine::DefaultEase, Alignment alignment = Alignment::Middle) {
        const int32_t index = FindIndex(condition);
        if (index >= 0) ScrollTo(index, duration, easing, alignment);
    }
    template <class TData>
    void JumpTo(const std::function<bool(const TData&)>& condition, Alignment alignment = Alignment::Middle) {
        const int32_t index = FindIndex(condition);
        if (index >= 0) JumpTo(index, alignment);
    }

    void UpdateSelection(int32_t index);

protected:
    void InitializeCell(Engine::SceneObject& cell) override;
    void ShowCell(Engine::SceneObject& cell, const GridViewItemData& item) override;
    void BeforeLayout() override;

private:
    float _cellHeight = 100;
    Engine::Prototype<Engine::Component> _cellTemplate;
    std::shared_ptr<ScrollViewContext> _context = std::make_shared<ScrollViewContext>();
};

class ScrollViewCell : public MonoObjectOn<Engine::Component> {
    ENGINE_CLASS(ScrollViewCell, MonoObjectOn<Engine::Component>) {}

public:
    // The list calls these.
    virtual void SetContext(std::shared_ptr<ScrollViewContext> context);
    virtual void UpdateContent(const ScrollViewItemData& itemData) { OnUpdateContent(itemData); }

protected:
    virtual void OnUpdateContent(const ScrollViewItemData& itemData) = 0;
    const ScrollViewContext* Context() const { return _context.get(); }

private:
    std::shared_ptr<ScrollViewContext> _context;
};

}  // namespace Ostrels

#pragma once
#include <vector>

#include "engine/ui/Layout.h"

namespace Engine {

/// Left, middle and right, or top, middle and bottom.
enum class LayoutAlign { Start, Center, End };
constexpr std::pair<const char*, LayoutAlign> LayoutAlignNames[] = {
    {"Start", LayoutAlign::Start}, {"Center", LayoutAlign::Center}, {"End", LayoutAlign::End}};
constexpr auto& NamesOf(LayoutAlign) {
    return LayoutAlignNames;
}

/// Places the children of its object in their order. Disabled, it leaves them where they are.
class LayoutGroup : public Component, public ILayoutElement, public ILayoutController {
    ENGINE_CLASS(LayoutGroup, Component) {
        FIELD(_padding);
        FIELD(_horizontal);
        FIELD(_vertical);
    }

public:
    void OnEnable() override;
    void OnDisable() override;

    /// Whether its size or its children are no longer those that it arranged. The toolkit asks each frame.
    bool IsStale() const { return _arranged != Fingerprint(); }
    void Remember() { _arranged = Fingerprint(); }

protected:
    /// The children that want a place.
    std::vector<SceneObject*> Members() const;
    float PaddingOf(Axis axis) const;
    /// Where content of this size begins, counted from the left or the top edge.
    float StartOf(Axis axis, float contentSize) const;
    /// Puts a child so far from the left or the top edge.
    static void PlaceChild(SceneObject& child, Axis axis, float start, float size);

    glm::vec4 _padding{0};  // left, bottom, right, top
    LayoutAlign _horizontal = LayoutAlign::Start;
    LayoutAlign _vertical = LayoutAlign::Start;

private:
    size_t Fingerprint() const;
    size_t _arranged = 0;
};

/// One after the other. Each child gets the size that it wants; flexible ones share what is left.
class LinearLayout : public LayoutGroup {
    ENGINE_CLASS(LinearLayout, LayoutGroup) {
        FIELD(_spacing);
        FIELD(_stretch);
        FIELD(_expand);
    }

public:
    LayoutSizes LayoutInput(Axis axis) override;
    void ArrangeLayout(Axis axis) override;

protected:
    explicit LinearLayout(Axis along) : _along(along) {}

private:
    const Axis _along;
    float _spacing = 0;
    bool _stretch = false;  // children are as wide as the column, or as high as the row
    bool _expand = false;   // all children share what is left
};

class RowLayout final : public LinearLayout {
    ENGINE_CLASS(RowLayout, LinearLayout) {}

public:
    RowLayout() : LinearLayout(Axis::Horizontal) {}
};

class ColumnLayout final : public LinearLayout {
    ENGINE_CLASS(ColumnLayout, LinearLayout) {}

public:
    ColumnLayout() : LinearLayout(Axis::Vertical) {}
};

/// Cells of one size, row by row.
class GridLayout final : public LayoutGroup {
    ENGINE_CLASS(GridLayout, LayoutGroup) {
        FIELD(_cellSize);
        FIELD(_spacing);
        FIELD(_columns);
    }

public:
    LayoutSizes LayoutInput(Axis axis) override;
    void ArrangeLayout(Axis axis) override;

private:
    size_t ColumnCount() const;

    glm::vec2 _cellSize{100};
    glm::vec2 _spacing{0};
    int _columns = 0;  // 0: as many as fit
};

}  // namespace Engine

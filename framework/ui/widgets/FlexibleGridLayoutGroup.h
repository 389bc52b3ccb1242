#pragma once
#include "engine/ui/LayoutGroup.h"

namespace Ostrels {

/// Says how many columns and rows of a flexible grid an object covers.
class IFlexibleGridLayoutElement {
public:
    virtual ~IFlexibleGridLayoutElement() = default;
    virtual glm::ivec2 Size() const = 0;
};

class FlexibleGridLayoutElement : public Engine::Component, public IFlexibleGridLayoutElement {
    ENGINE_CLASS(FlexibleGridLayoutElement, Component) { FIELD(_size); }

public:
    glm::ivec2 Size() const override { return _size; }

private:
    glm::ivec2 _size{1, 1};
};

/// Packs children of different sizes into a fixed number of columns: each goes to the first place, row by row, that is
/// large enough.
class FlexibleGridLayoutGroup : public Engine::LayoutGroup {
    ENGINE_CLASS(FlexibleGridLayoutGroup, LayoutGroup) {
        FIELD(_cellSize);
        FIELD(_spacing);
        FIELD(_columns);
    }

public:
    Engine::LayoutSizes LayoutInput(Engine::Axis axis) override;
    void ArrangeLayout(Engine::Axis axis) override {
        if (axis == Engine::Axis::Vertical) PlaceChildren();
    }

private:
    /// Returns how many rows are in use.
    int PlaceChildren();

    glm::vec2 _cellSize{100}, _spacing{10};
    int _columns = 0;
};

}  // namespace Ostrels

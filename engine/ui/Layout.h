// How rectangles get their sizes from what is in them, and their places from the group that they are in.
#pragma once
#include <glm/vec2.hpp>
#include <glm/vec4.hpp>

#include "engine/world/SceneObject.h"

namespace Engine {

enum class Axis { Horizontal = 0, Vertical = 1 };

/// What an element would like along one axis. Below 0: it has no opinion.
struct LayoutSizes {
    float Min = -1;
    float Preferred = -1;
    float Flexible = -1;  // its share of room that is left over
};

/// Says how much room an object wants.
class ILayoutElement {
public:
    virtual ~ILayoutElement() = default;
    /// Its children have answered already; the width is final when the height is asked.
    virtual LayoutSizes LayoutInput(Axis axis) = 0;
    /// Where two on one object have an opinion, the higher counts.
    virtual int LayoutPriority() const { return 0; }
    virtual bool IgnoresLayout() const { return false; }
};

/// Sets sizes and places: of its children, or of its own object.
class ILayoutController {
public:
    virtual ~ILayoutController() = default;
    /// Parents come before children; all widths before all heights.
    virtual void ArrangeLayout(Axis axis) = 0;
    virtual bool ArrangesChildren() const { return true; }
};

/// Lays out anew before this frame is drawn, from the outermost group that the object can influence.
void MarkForLayout(SceneObject& object);
/// Lays out an object and what is below it now; sizes and places are final when this returns.
void RebuildLayout(SceneObject& object);
/// What the elements on an object want together. Where nobody has an opinion, it is the present size, to which the
/// object also holds on unless `canShrink`.
LayoutSizes LayoutSizesOf(const SceneObject& object, Axis axis, bool canShrink = false);

/// Overrides what an object wants from the group that it is in.
class LayoutElement final : public Component, public ILayoutElement {
    ENGINE_CLASS(LayoutElement, Component) {
        FIELD(_min);
        FIELD(_preferred);
        FIELD(_flexible);
        FIELD(_ignore);
    }

public:
    void OnEnable() override { MarkForLayout(Owner()); }
    void OnDisable() override { MarkForLayout(Owner()); }
    void SetPreferred(glm::vec2 size);
    LayoutSizes LayoutInput(Axis axis) override;
    int LayoutPriority() const override { return 1; }
    bool IgnoresLayout() const override { return _ignore; }

private:
    glm::vec2 _min{-1}, _preferred{-1}, _flexible{-1};
    bool _ignore = false;
};

enum class FitMode { Keep, Min, Preferred };
constexpr std::pair<const char*, FitMode> FitModeNames[] = {
    {"Keep", FitMode::Keep}, {"Min", FitMode::Min}, {"Preferred", FitMode::Preferred}};
constexpr auto& NamesOf(FitMode) {
    return FitModeNames;
}

/// Gives its object the size that its content wants.
class ContentSizeFitter final : public Component, public ILayoutController {
    ENGINE_CLASS(ContentSizeFitter, Component) {
        FIELD(_width);
        FIELD(_height);
    }

public:
    void OnEnable() override { MarkForLayout(Owner()); }
    void ArrangeLayout(Axis axis) override;
    bool ArrangesChildren() const override { return false; }

private:
    FitMode _width = FitMode::Keep, _height = FitMode::Keep;
};

}  // namespace Engine

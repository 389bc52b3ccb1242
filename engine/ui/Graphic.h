#pragma once
#include <memory>

#include "engine/drawing/DrawList.h"
#include "engine/ui/CanvasElement.h"

namespace Engine {

/// Something visible on a canvas.
class Graphic : public CanvasElement {
    ENGINE_CLASS(Graphic, CanvasElement) {
        FIELD(_color);
        FIELD(_raycastTarget);
    }

public:
    Role ElementRole() const final { return Role::Graphic; }

    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    float Alpha() const { return _color.A; }
    void SetAlpha(float alpha) { _color.A = alpha; }

    /// Null: the plain, fastest way of drawing. Graphics that share a material are drawn together.
    const std::shared_ptr<Material>& GetMaterial() const { return _material; }
    void SetMaterial(std::shared_ptr<Material> material) { _material = std::move(material); }

    /// Whether it stops touches.
    virtual bool IsRaycastTarget() const { return _raycastTarget; }
    void SetRaycastTarget(bool isTarget) { _raycastTarget = isTarget; }

    /// How a widget shows its state on top of the own colour: that colour times `Multiply`, blended towards `Replace`.
    struct Shade {
        Color Multiply;
        Color Replace;
        float Amount = 0;
        bool operator==(const Shade&) const = default;
    };
    const Shade& StateShade() const { return _shade; }
    void SetStateShade(const Shade& shade) { _shade = shade; }

    /// `alpha` is that of the groups around it.
    virtual void Draw(DrawList& list, const Placement& placement, float alpha) = 0;

protected:
    /// The colour to draw with.
    Color ShownColor(float alpha) const {
        Color color = _color * _shade.Multiply;
        if (_shade.Amount > 0) color = Color::Mix(color, _shade.Replace, _shade.Amount);
        color.A *= alpha;
        return color;
    }

    Color _color;
    bool _raycastTarget = true;
    std::shared_ptr<Material> _material;

private:
    Shade _shade;
};

}  // namespace Engine

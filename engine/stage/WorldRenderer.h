#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/drawing/Camera.h"
#include "engine/drawing/DrawList.h"
#include "engine/world/SceneObject.h"

namespace Engine {

/// World units for one unit of a picture (a pixel at density 1): a creature drawn 256 high stands 12.8 tall.
inline constexpr float PictureScale = 0.05f;

/// An upright box in the world.
struct Bounds {
    glm::vec3 Min{0}, Max{0};
    glm::vec3 Center() const { return (Min + Max) * 0.5f; }
    glm::vec3 Size() const { return Max - Min; }
    /// The box around the corners of a flat rectangle.
    static Bounds Of(const glm::mat4& place, const Rect& rect);
};

/// Something visible that stands in the world and not on a canvas. Disabled, it stays and is not drawn.
///
/// Everything in the world is drawn in one order: lower sorting order first, then what is farther from the camera. What
/// is mirrored or seen from behind shows, too.
class WorldRenderer : public Component {
    ENGINE_CLASS(WorldRenderer, Component) {
        FIELD(_color);
        FIELD(_sortingOrder);
        FIELD(_depthOffset);
        FIELD(_material);
    }

public:
    void OnEnable() override;
    void OnDisable() override;

    const Color& GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    float Alpha() const { return _color.A; }
    void SetAlpha(float alpha) { _color.A = alpha; }
    int SortingOrder() const { return _sortingOrder; }
    void SetSortingOrder(int order) { _sortingOrder = order; }

    /// What it is drawn with; an entry may be null for the plain way of drawing. They are this renderer's own, unless
    /// SetMaterials gave it some that others use as well.
    virtual std::vector<std::shared_ptr<Material>> Materials() const;
    virtual void SetMaterials(std::vector<std::shared_ptr<Material>> materials);
    /// The first of them.
    std::shared_ptr<Material> GetMaterial() const;
    void SetMaterial(std::shared_ptr<Material> material) { SetMaterials({std::move(material)}); }
    /// Puts a copy in the place of each, for this renderer alone.
    void CopyMaterials();

    /// Values for this renderer alone, on top of those of its materials; nothing takes them away again.
    void SetPropertyBlock(std::optional<PropertyBlock> block) { _block = std::move(block); }
    const PropertyBlock* GetPropertyBlock() const { return _block ? &*_block : nullptr; }

    /// What it covers in the world now.
    virtual Bounds GetBounds() const = 0;
    /// The canvas of the list is the world, and its sorting is that of this renderer.
    virtual void Draw(DrawList& list, const Camera& view) = 0;
    /// From the camera along its view, for sorting.
    virtual float DistanceFrom(const Camera& view) const { return view.DistanceTo(Owner().Position()) + _depthOffset; }

protected:
    Paint OwnPaint() const {
        const Material* const own = _own && !_own->empty() ? _own->front().get() : _material.get();
        return {_color, own, GetPropertyBlock()};
    }

    Color _color;
    int _sortingOrder = 0;
    /// Added to the distance when sorting: what is a little above 0 lies behind its neighbours.
    float _depthOffset = 0;
    std::shared_ptr<const Material> _material;  // as authored

private:
    /// Made from the authored one when somebody first asks for it.
    mutable std::optional<std::vector<std::shared_ptr<Material>>> _own;
    std::optional<PropertyBlock> _block;
};

}  // namespace Engine

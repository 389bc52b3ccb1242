#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include <glm/mat4x3.hpp>
#include "engine/drawing/Color.h"
#include "engine/drawing/Geometry.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"

namespace Engine {

enum class ImageKind : uint8_t { Simple, Sliced, Filled };
enum class FillMethod : uint8_t { Horizontal, Vertical, Radial };

struct ImageStyle {
    ImageKind Kind = ImageKind::Simple;
    FillMethod Fill = FillMethod::Horizontal;
    float FillAmount = 1;  // 0..1
    /// Horizontal: from the right. Vertical: from the top. Radial (starts at the top): counter-clockwise.
    bool FillReversed = false;
    /// Sliced: larger values make the unstretched edges smaller.
    float PixelsPerUnitMultiplier = 1;
};

/// Colour and shading of one element. `Shading` and `Overrides` must live until the list has been drawn.
struct Paint {
    Color Tint;
    const Material* Shading = nullptr;
    const PropertyBlock* Overrides = nullptr;  // this element's own values on top of the material's
    /// In the world: what lies behind a nearer part of the same element stays hidden, also while all of it is faded.
    bool IsOneLayer = false;

    Paint() = default;
    Paint(const Color& tint, const Material* shading = nullptr, const PropertyBlock* overrides = nullptr)
        : Tint(tint), Shading(shading), Overrides(overrides) {}
};

struct MeshVertex {
    glm::vec3 Position;
    glm::vec2 Uv;  // v = 0 is the texture's first row
    Color Tint;
};

/// How the device reads the texture at a vertex.
enum class VertexKind : uint8_t {
    Picture,
    Glyph,  // a distance field, whose edge is moved outwards by `Grow` and softened by `Soften` sixteenths of a pixel
    Plain,
};

struct DrawVertex {
    glm::vec3 Position;
    glm::vec2 Uv;
    std::array<uint8_t, 4> Color;  // premultiplied
    VertexKind Kind;
    uint8_t Grow, Soften, Unused;
};
static_assert(sizeof(DrawVertex) == 28);

/// A run of triangles that the device draws in one call.
struct DrawBatch {
    const Texture* Picture;  // null: plain colour only
    const Texture* Glyphs;   // null: no text in it
    const Material* Shading;
    const PropertyBlock* Overrides;
    int Order;
    float Distance;
    uint32_t FirstIndex, IndexCount;
    bool IsOneLayer = false;
};

/// Collects everything visible in one canvas or one camera and packs it into as few batches as its order allows. Needs
/// no graphics device. Reuse the list from frame to frame: it keeps its memory.
///
/// One rule sorts everything, in the world and on the screen: lower sorting order first, then farther from the camera
/// first, then as added. Nothing is ever culled for facing away.
class DrawList {
public:
    void Clear();

    /// All following elements are placed on this canvas. Screen canvases: the scale from canvas units to pixels. World
    /// canvases: their place in the world.
    void SetCanvas(const glm::mat4& canvas);
    /// `distance` from the camera, for things in the world; 0 on the screen.
    void SetSorting(int order, float distance = 0);

    /// Cuts all following elements to the rectangle and to those already on the stack. The edge is upright on the
    /// canvas; a turned rectangle cuts at its bounds. Within `softness` of the upper and lower edge, elements fade.
    void PushClip(const Placement& placement, const Rect& rect, float softness = 0);
    void PopClip();
    /// In canvas units; false when nothing is clipped.
    bool TryGetClip(Rect& clip) const;

    void Plain(const Placement& placement, const Rect& rect, const Paint& paint);
    void Image(const Placement& placement, const Rect& rect, const Sprite& sprite, const Paint& paint,
               const ImageStyle& style = {});
    /// Vertices lie in the canvas's space; three indices make a triangle. `texture` null: the material's, or plain.
    void Mesh(std::span<const MeshVertex> vertices, std::span<const uint16_t> indices, const Texture* texture,
              const Paint& paint);
    /// One letter's picture from a distance field. `grow` and `soften` in texture pixels: outlines and shadows.
    void Glyph(const Placement& placement, const Rect& rect, const Texture& texture, glm::vec2 uvTopLeft,
               glm::vec2 uvBottomRight, const Paint& paint, float grow = 0, float soften = 0);

    /// Puts everything into its final order and joins neighbours. The renderer calls it; calling it again is free.
    void Finish();
    std::span<const DrawVertex> Vertices() const { return _vertices; }
    std::span<const uint32_t> Indices() const { return _indices; }
    std::span<const DrawBatch> Batches() const { return _batches; }

private:
    struct Patch;
    void AddPatch(const Placement& placement, const Patch& patch);
    void AddSliced(const Placement& placement, const Rect& rect, const Sprite& sprite, float edgeScale,
                   const DrawVertex& look);
    void AddRadial(const Placement& placement, const Rect& rect, const Sprite& sprite, const ImageStyle& style,
                   const DrawVertex& look);
    /// A convex polygon on the canvas: cut by the clip, placed in space, split into triangles.
    void AddPolygon(std::span<const DrawVertex> corners);
    /// The same for one that reaches into the soft edges of the clip but not beyond.
    void AddFading(std::span<const DrawVertex> corners);
    void AddUncut(std::span<const DrawVertex> corners);
    void UseBatch(const Texture* picture, const Texture* glyphs, const Paint& paint);

    std::vector<DrawVertex> _vertices;
    std::vector<uint32_t> _indices, _sorted;
    std::vector<DrawBatch> _batches;
    struct Clip {
        Rect Area;
        float Softness;
    };
    std::vector<Clip> _clips;
    std::vector<DrawVertex> _cut, _cutNext, _band;
    glm::mat4x3 _canvas{1};
    int _order = 0;
    float _distance = 0;
    bool _isFinished = false;
};

}  // namespace Engine

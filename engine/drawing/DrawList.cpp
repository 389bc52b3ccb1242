/*
 * Collects shapes as triangles in shared vertex and index lists, split into batches that can be
 * drawn in one go. A drawing call first picks its batch with UseBatch and then sends its corners
 * through clipping and fading to AddUncut, which applies the canvas and stores them; an unclipped
 * mesh is stored directly. Canvas, sorting and clips are state that holds for the calls that
 * follow. Finish sorts and merges the batches, after which nothing may be added until Clear.
 */
#include "engine/drawing/DrawList.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <numbers>

namespace Engine {
namespace {

// Limits alpha first, then rounds: red at alpha 0.5 becomes 128, 0, 0, 128.
std::array<uint8_t, 4> Premultiplied(const Color& color) {
    const float alpha = std::clamp(color.A, 0.f, 1.f);
    const auto byte = [](float value) { return uint8_t(std::clamp(value, 0.f, 1.f) * 255 + 0.5f); };
    return {byte(color.R * alpha), byte(color.G * alpha), byte(color.B * alpha), byte(alpha)};
}

// The point at share t of the way from a to b. What is not blended here, such as the kind, comes
// from a, so both must belong to the same shape.
DrawVertex Between(const DrawVertex& a, const DrawVertex& b, float t) {
    DrawVertex between = a;
    between.Position += (b.Position - a.Position) * t;
    between.Uv += (b.Uv - a.Uv) * t;
    for (size_t i = 0; i < 4; i++)
        between.Color[i] = uint8_t(float(a.Color[i]) + float(b.Color[i] - a.Color[i]) * t + 0.5f);
    return between;
}

// A missing texture fits any other, so plain areas, pictures and text can share a batch. Whoever
// merges must take over the texture that was missing: after picture A and a plain area, picture B
// must not fit any more. One-layer batches are never joined.
bool IsSameBatch(const DrawBatch& a, const DrawBatch& b) {
    return a.Shading == b.Shading && a.Overrides == b.Overrides && !a.IsOneLayer && !b.IsOneLayer &&
           (!a.Picture || !b.Picture || a.Picture == b.Picture) && (!a.Glyphs || !b.Glyphs || a.Glyphs == b.Glyphs);
}

/// Whether a must be drawn before b.
bool IsBehind(const DrawBatch& a, const DrawBatch& b) {
    // Lower orders come first and, within one order, what is farther away. Batches equal in both
    // count as neither behind, which leaves them in the order of the calls when sorted stably.
    return a.Order != b.Order ? a.Order < b.Order : a.Distance > b.Distance;
}

DrawVertex LookOf(VertexKind kind, const Color& tint) {
    return {{}, {}, Premultiplied(tint), kind, 0, 0, 0};
}

}  // namespace

// A rectangle with its part of the texture. Look is a reference, so a patch must not outlive the
// vertex it was made with.
struct DrawList::Patch {
    Rect Area;
    glm::vec2 UvTopLeft, UvBottomRight;
    const DrawVertex& Look;
};

// Starts a new picture. The vectors keep their memory, so that the next one of similar size need
// not allocate again.
void DrawList::Clear() {
    _vertices.clear();
    _indices.clear();
    _batches.clear();
    _clips.clear();
    SetCanvas(glm::mat4(1));
    SetSorting(0);
    _isFinished = false;
}

void DrawList::SetCanvas(const glm::mat4& canvas) {
    // Drops the bottom row of the matrix, so a canvas can move, turn and scale but not add
    // perspective.
    _canvas = glm::mat4x3(canvas);
}

void DrawList::SetSorting(int order, float distance) {
    _order = order;
    _distance = distance;
}

void DrawList::PushClip(const Placement& placement, const Rect& rect, float softness) {
    // The clip is the upright bounding rectangle, so a turned placement cuts by its bounds and not
    // by its own edges. It is in coordinates before the canvas, as are the corners that AddPolygon
    // compares with it.
    const Rect bounds = BoundsOf(placement, rect);
    // The enclosing clip already holds all those around it, so one intersection is enough. The
    // softness is the new clip's own and is not combined.
    _clips.push_back({_clips.empty() ? bounds : bounds.Intersect(_clips.back().Area), softness});
}

void DrawList::PopClip() {
    assert(!_clips.empty());
    _clips.pop_back();
}

bool DrawList::TryGetClip(Rect& clip) const {
    if (_clips.empty()) return false;
    clip = _clips.back().Area;
    return true;
}

// Makes the last batch one that fits the coming shape. Must run before its corners are added,
// because AddUncut counts them towards the last batch.
void DrawList::UseBatch(const Texture* picture, const Texture* glyphs, const Paint& paint) {
    assert(!_isFinished);
    const DrawBatch wanted{
        picture, glyphs,          paint.Shading, paint.Overrides, _order, _distance, uint32_t(_indices.size()),
        0,       paint.IsOneLayer};
    if (!_batches.empty()) {
        DrawBatch& last = _batches.back();
        // Sorting must match as well, since Finish moves whole batches.
        if (last.Order == _order && last.Distance == _distance && IsSameBatch(last, wanted)) {
            if (picture) last.Picture = picture;
            if (glyphs) last.Glyphs = glyphs;
            return;
        }
        // Nothing was added to the last batch, for instance because its shape was clipped away.
        // Replacing it keeps empty batches from piling up, so at most the last one is empty.
        if (last.IndexCount == 0) {
            last = wanted;
            return;
        }
    }
    _batches.push_back(wanted);
}

// Stores a convex polygon as a fan around its first corner: five corners give the triangles 0 1 2,
// 0 2 3 and 0 3 4. The canvas is applied here, after all cutting.
void DrawList::AddUncut(std::span<const DrawVertex> corners) {
    const auto first = uint32_t(_vertices.size());
    for (const DrawVertex& corner : corners) {
        _vertices.push_back(corner);
        _vertices.back().Position = _canvas * glm::vec4(corner.Position, 1);
    }
    for (uint32_t i = 2; i < corners.size(); i++) _indices.insert(_indices.end(), {first, first + i - 1, first + i});
    // The last batch reaches to the end of the indices, so its count follows from where it began.
    _batches.back().IndexCount = uint32_t(_indices.size()) - _batches.back().FirstIndex;
}

namespace {

/// What remains of a convex polygon where `inside` is not negative.
template <class Inside>
void CutAt(std::span<const DrawVertex> corners, const Inside& inside, std::vector<DrawVertex>& rest) {
    // Walks the edges of the polygon, keeps corners that are inside and adds a point where an edge
    // crosses the line. The result must not share storage with the corners, as it is emptied
    // first.
    rest.clear();
    for (size_t i = 0; i < corners.size(); i++) {
        const DrawVertex &from = corners[i], &to = corners[(i + 1) % corners.size()];
        const float a = inside(from), b = inside(to);
        if (a >= 0) rest.push_back(from);
        // The signs differ, so the divisor is not zero. From 3 inside to 1 outside the crossing
        // lies at 3 / (3 + 1) = 0.75 of the way.
        if ((a >= 0) != (b >= 0)) rest.push_back(Between(from, to, a / (a - b)));
    }
}

}  // namespace

// Cuts a convex polygon to the current clip and passes on what is left. Without a clip it goes
// straight to AddUncut.
void DrawList::AddPolygon(std::span<const DrawVertex> corners) {
    if (_clips.empty()) return AddUncut(corners);
    const Rect& clip = _clips.back().Area;
    if (clip.IsEmpty()) return;

    // How far a corner lies inside each of the four edges.
    const auto inside = [&clip](const DrawVertex& corner, int edge) {
        switch (edge) {
            case 0:
                return corner.Position.x - clip.X;
            case 1:
                return clip.Right() - corner.Position.x;
            case 2:
                return corner.Position.y - clip.Y;
            default:
                return clip.Top() - corner.Position.y;
        }
    };
    // A first pass without copying: if all corners lie beyond the same edge, nothing can be seen;
    // if none lies beyond any edge, there is nothing to cut.
    bool isCut = false;
    for (int edge = 0; edge < 4; edge++) {
        size_t outside = 0;
        for (const DrawVertex& corner : corners) outside += inside(corner, edge) < 0;
        if (outside == corners.size()) return;
        isCut |= outside > 0;
    }
    if (!isCut) return AddFading(corners);

    _cut.assign(corners.begin(), corners.end());
    // Cuts by one edge after another, each time working on what the last cut left. Fewer than
    // three corners are no area any more.
    for (int edge = 0; edge < 4; edge++) {
        CutAt(
            _cut, [&](const DrawVertex& corner) { return inside(corner, edge); }, _cutNext);
        _cut.swap(_cutNext);
        if (_cut.size() < 3) return;
    }
    AddFading(_cut);
}

// Fades a polygon towards the lower and upper edge of the clip; the sides stay sharp. Needs a clip
// on the stack.
void DrawList::AddFading(std::span<const DrawVertex> corners) {
    const auto& [area, wanted] = _clips.back();
    // At most half the height, so that the two fading bands do not overlap.
    const float softness = std::min(wanted, area.Height / 2);
    const float low = area.Y + softness, high = area.Top() - softness;
    if (softness <= 0 || std::ranges::all_of(corners, [&](const DrawVertex& corner) {
            return corner.Position.y >= low && corner.Position.y <= high;
        }))
        return AddUncut(corners);

    // Three bands; colours change evenly within each.
    const auto add = [&](float from, float to) {
        // The corners may lie in _cut, so these steps write to the two other buffers alone.
        CutAt(
            corners, [&](const DrawVertex& corner) { return corner.Position.y - from; }, _cutNext);
        CutAt(
            _cutNext, [&](const DrawVertex& corner) { return to - corner.Position.y; }, _band);
        if (_band.size() < 3) return;
        for (DrawVertex& corner : _band) {
            const float y = corner.Position.y;
            // In a clip from 0 to 100 with softness 10, a corner at 95 gets min(95, 5) / 10 = 0.5.
            // Colours are premultiplied, so all four channels shrink by the same share.
            const float shown = std::clamp(std::min(y - area.Y, area.Top() - y) / softness, 0.f, 1.f);
            for (uint8_t& part : corner.Color) part = uint8_t(float(part) * shown + 0.5f);
        }
        AddUncut(_band);
    };
    // The fade changes its slope at low and high. Without corners there, a tall shape reaching
    // from edge to edge would be faded out all over.
    add(area.Y, low);
    add(low, high);
    add(high, area.Top());
}

void DrawList::AddPatch(const Placement& placement, const Patch& patch) {
    std::array<DrawVertex, 4> corners;
    corners.fill(patch.Look);
    const Rect& area = patch.Area;
    // Corners run from lower left to lower right, upper right and upper left. Positions grow
    // upwards but the texture's v grows downwards, so the lower corners take v from UvBottomRight.
    corners[0].Position = placement.Apply(area.Min());
    corners[1].Position = corners[0].Position + placement.Right * area.Width;
    corners[3].Position = corners[0].Position + placement.Up * area.Height;
    corners[2].Position = corners[1].Position + placement.Up * area.Height;
    corners[0].Uv = {patch.UvTopLeft.x, patch.UvBottomRight.y};
    corners[1].Uv = patch.UvBottomRight;
    corners[2].Uv = {patch.UvBottomRight.x, patch.UvTopLeft.y};
    corners[3].Uv = patch.UvTopLeft;
    AddPolygon(corners);
}

void DrawList::Plain(const Placement& placement, const Rect& rect, const Paint& paint) {
    // Returns before UseBatch, so that something invisible does not break up a batch.
    if (paint.Tint.A <= 0 || rect.IsEmpty()) return;
    UseBatch(nullptr, nullptr, paint);
    AddPatch(placement, {rect, {}, {}, LookOf(VertexKind::Plain, paint.Tint)});
}

void DrawList::Image(const Placement& placement, const Rect& rect, const Sprite& sprite, const Paint& paint,
                     const ImageStyle& style) {
    if (paint.Tint.A <= 0 || rect.IsEmpty()) return;
    UseBatch(sprite.Source.get(), nullptr, paint);
    const DrawVertex look = LookOf(VertexKind::Picture, paint.Tint);
    // A sprite without edges has nothing to slice and is drawn whole below.
    if (style.Kind == ImageKind::Sliced && sprite.Edges != Border{})
        return AddSliced(placement, rect, sprite, 1 / std::max(style.PixelsPerUnitMultiplier, 0.01f), look);

    Patch patch{rect, sprite.UvTopLeft, sprite.UvBottomRight, look};
    const float amount = std::clamp(style.FillAmount, 0.f, 1.f);
    if (style.Kind == ImageKind::Filled && amount < 1) {
        if (amount == 0) return;
        if (style.Fill == FillMethod::Radial) return AddRadial(placement, rect, sprite, style, look);
        const glm::vec2 uvSize = sprite.UvBottomRight - sprite.UvTopLeft;
        if (style.Fill == FillMethod::Horizontal) {
            // Area and texture shrink by the same share, so the picture is cut and not squeezed.
            // At 0.25 a width of 100 becomes 25 and shows the left quarter, or reversed, the right
            // quarter at the right edge.
            patch.Area.Width *= amount;
            if (style.FillReversed) {
                patch.Area.X = rect.Right() - patch.Area.Width;
                patch.UvTopLeft.x = sprite.UvBottomRight.x - uvSize.x * amount;
            } else {
                patch.UvBottomRight.x = sprite.UvTopLeft.x + uvSize.x * amount;
            }
        } else {
            // Fills from the bottom, reversed from the top. As v grows downwards, the usual case
            // moves the upper v and the reversed one the lower.
            patch.Area.Height *= amount;
            if (style.FillReversed) {
                patch.Area.Y = rect.Top() - patch.Area.Height;
                patch.UvBottomRight.y = sprite.UvTopLeft.y + uvSize.y * amount;
            } else {
                patch.UvTopLeft.y = sprite.UvBottomRight.y - uvSize.y * amount;
            }
        }
    }
    AddPatch(placement, patch);
}

void DrawList::AddSliced(const Placement& placement, const Rect& rect, const Sprite& sprite, float edgeScale,
                         const DrawVertex& look) {
    const Border& edges = sprite.Edges;
    // Edges that are too wide for the rectangle shrink together, so that corners keep their shape.
    const float scale = std::min({edgeScale, rect.Width / std::max(edges.Left + edges.Right, 1e-6f),
                                  rect.Height / std::max(edges.Bottom + edges.Top, 1e-6f)});
    // The four lines across each direction that bound the nine patches. At width 30 with edges of
    // 20 and 20, the scale is at most 0.75: both edges get 15 and the middle has no width.
    const std::array<float, 4> x{rect.X, rect.X + edges.Left * scale, rect.Right() - edges.Right * scale, rect.Right()};
    const std::array<float, 4> y{rect.Y, rect.Y + edges.Bottom * scale, rect.Top() - edges.Top * scale, rect.Top()};
    // Texture coordinates per unit of the sprite's size. They use the unscaled edges, since
    // scaling changes how large an edge is drawn and not which part of the picture it shows.
    const glm::vec2 uvUnit = (sprite.UvBottomRight - sprite.UvTopLeft) / sprite.Size;
    const std::array<float, 4> u{sprite.UvTopLeft.x, sprite.UvTopLeft.x + edges.Left * uvUnit.x,
                                 sprite.UvBottomRight.x - edges.Right * uvUnit.x, sprite.UvBottomRight.x};
    // Runs from bottom to top like y, so the values start at the lower v.
    const std::array<float, 4> v{sprite.UvBottomRight.y, sprite.UvBottomRight.y - edges.Bottom * uvUnit.y,
                                 sprite.UvTopLeft.y + edges.Top * uvUnit.y, sprite.UvTopLeft.y};
    // Skips patches that have shrunk to nothing, also where rounding leaves a trace of width or
    // height.
    constexpr float nothing = 1e-4f;
    for (size_t row = 0; row < 3; row++)
        for (size_t column = 0; column < 3; column++) {
            const Rect area{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            if (area.Width > nothing && area.Height > nothing)
                AddPatch(placement, {area, {u[column], v[row + 1]}, {u[column + 1], v[row]}, look});
        }
}

// Draws a filled sector as triangles from the centre. Image calls this with an amount above 0 and
// below 1.
void DrawList::AddRadial(const Placement& placement, const Rect& rect, const Sprite& sprite, const ImageStyle& style,
                         const DrawVertex& look) {
    const auto corner = [&](glm::vec2 point) {  // -1..1 from the centre
        DrawVertex vertex = look;
        const glm::vec2 share = point * 0.5f + 0.5f;
        vertex.Position = placement.Apply(rect.Min() + share * rect.Size());
        vertex.Uv = {sprite.UvTopLeft.x + (sprite.UvBottomRight.x - sprite.UvTopLeft.x) * share.x,
                     sprite.UvBottomRight.y + (sprite.UvTopLeft.y - sprite.UvBottomRight.y) * share.y};
        return vertex;
    };
    // The hand of a clock, drawn out to the edge of the square.
    const auto onEdge = [&](float turn) {
        // Turn 0 points straight up and grows clockwise; reversed mirrors it.
        const float angle = turn * 2 * std::numbers::pi_v<float>;
        const glm::vec2 hand{(style.FillReversed ? -1.f : 1.f) * std::sin(angle), std::cos(angle)};
        // Dividing by the longer part puts the point on the edge of the square: at turn 0.125 both
        // parts are about 0.707, which gives the corner 1, 1.
        return hand / std::max(std::abs(hand.x), std::abs(hand.y));
    };
    const float amount = std::clamp(style.FillAmount, 0.f, 1.f);
    float from = 0;
    // Stopping at the corners keeps the outer side of a triangle on one edge of the square. An
    // amount of 0.5 gives three triangles: 0 to 0.125, on to 0.375, and on to 0.5, where the loop
    // ends.
    for (const float stop : {0.125f, 0.375f, 0.625f, 0.875f, 1.f}) {  // the square's corners
        const float to = std::min(stop, amount);
        const std::array<DrawVertex, 3> triangle{corner({0, 0}), corner(onEdge(from)), corner(onEdge(to))};
        AddPolygon(triangle);
        if (to == amount) break;
        from = to;
    }
}

void DrawList::Glyph(const Placement& placement, const Rect& rect, const Texture& texture, glm::vec2 uvTopLeft,
                     glm::vec2 uvBottomRight, const Paint& paint, float grow, float soften) {
    if (paint.Tint.A <= 0) return;
    UseBatch(nullptr, &texture, paint);
    DrawVertex look = LookOf(VertexKind::Glyph, paint.Tint);
    constexpr float widest = 7.5f;  // the field reaches no farther
    // Both values are kept in sixteenths to fit a byte: 1.5 is stored as 24, and the limits become
    // 120 and 240.
    look.Grow = uint8_t(std::clamp(grow, 0.f, widest) * 16);
    look.Soften = uint8_t(std::clamp(soften, 0.f, 15.f) * 16);
    AddPatch(placement, {rect, uvTopLeft, uvBottomRight, look});
}

void DrawList::Mesh(std::span<const MeshVertex> vertices, std::span<const uint16_t> indices, const Texture* texture,
                    const Paint& paint) {
    if (paint.Tint.A <= 0 || indices.size() < 3) return;
    // Without a texture of its own the mesh takes that of the shading; if there is none either,
    // its vertices become plain.
    if (!texture && paint.Shading) texture = paint.Shading->MainTexture.get();
    UseBatch(texture, nullptr, paint);
    const auto convert = [&](const MeshVertex& vertex) {
        DrawVertex converted = LookOf(texture ? VertexKind::Picture : VertexKind::Plain, vertex.Tint * paint.Tint);
        converted.Position = vertex.Position;
        converted.Uv = vertex.Uv;
        return converted;
    };
    // Cutting changes corners, so under a clip the triangles go one by one and shared vertices are
    // stored again for each use.
    if (!_clips.empty()) {
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            const std::array<DrawVertex, 3> triangle{convert(vertices[indices[i]]), convert(vertices[indices[i + 1]]),
                                                     convert(vertices[indices[i + 2]])};
            AddPolygon(triangle);
        }
        return;
    }
    // Without a clip the vertices are stored once and the indices moved along: with 100 vertices
    // before it, index 2 becomes 102. The indices are taken over as they are and so must come in
    // threes.
    const auto first = uint32_t(_vertices.size());
    for (const MeshVertex& vertex : vertices) {
        _vertices.push_back(convert(vertex));
        _vertices.back().Position = _canvas * glm::vec4(vertex.Position, 1);
    }
    for (const uint16_t index : indices) {
        assert(index < vertices.size());
        _indices.push_back(first + index);
    }
    _batches.back().IndexCount = uint32_t(_indices.size()) - _batches.back().FirstIndex;
}

// Brings the batches into drawing order and joins neighbours. A second call does nothing.
void DrawList::Finish() {
    if (_isFinished) return;
    _isFinished = true;
    // UseBatch leaves no other batch empty, so a look at the last is enough.
    if (!_batches.empty() && _batches.back().IndexCount == 0) _batches.pop_back();

    if (!std::ranges::is_sorted(_batches, IsBehind)) {
        std::ranges::stable_sort(_batches, IsBehind);
        _sorted.clear();
        _sorted.reserve(_indices.size());
        // Copies the indices in the new order of the batches, so that neighbours lie behind each
        // other again; the joining below relies on that. Vertices stay where they are, since
        // indices name them by position.
        for (DrawBatch& batch : _batches) {
            const auto begin = _indices.begin() + batch.FirstIndex;
            batch.FirstIndex = uint32_t(_sorted.size());
            _sorted.insert(_sorted.end(), begin, begin + batch.IndexCount);
        }
        _indices.swap(_sorted);
    }
    // Joins in place; kept is the last batch that stays. Order and distance no longer matter here,
    // as the sequence is settled. Of the batches A, A, B the second is added to the first, B moves
    // to place 1 and two remain.
    size_t kept = 0;
    for (size_t i = 1; i < _batches.size(); i++) {
        DrawBatch& last = _batches[kept];
        const DrawBatch& next = _batches[i];
        if (!IsSameBatch(last, next)) {
            _batches[++kept] = next;
            continue;
        }
        if (next.Picture) last.Picture = next.Picture;
        if (next.Glyphs) last.Glyphs = next.Glyphs;
        last.IndexCount += next.IndexCount;
    }
    // With no batches, kept + 1 would create one.
    if (!_batches.empty()) _batches.resize(kept + 1);
}

}  // namespace Engine

/*
 * Turns an outline into a picture of distances in two steps. First each row is scanned to learn
 * which pixel centres lie inside; then each edge lowers the distance of the pixels near it, and
 * the two are joined into one signed value. Where parts of the shape overlap, edges buried inside
 * it are taken out between the steps.
 */
#include "engine/text/DistanceField.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <vector>

namespace Engine {
namespace {

// At 16 steps a pixel this makes 128, so a pixel this far outside comes to exactly 0.
constexpr float reach = 8;  // pixels; farther is all the same

struct Crossing {
    float X;
    int Turn;
};

/// Marks the pixels of a row whose centres the outline winds around. Returns whether parts of the shape overlap there.
bool MarkInside(std::span<const OutlineEdge> outline, float x0, float y, std::vector<Crossing>& crossings,
                std::span<uint8_t> isInside) {
    crossings.clear();
    for (const OutlineEdge& edge : outline) {
        // An end exactly on the row counts as below it, so a corner shared by two edges is not
        // counted twice. Level edges are skipped too, which keeps the division below from meeting
        // zero.
        if ((edge.From.y <= y) == (edge.To.y <= y)) continue;
        const float share = (y - edge.From.y) / (edge.To.y - edge.From.y);
        crossings.push_back({edge.From.x + share * (edge.To.x - edge.From.x), edge.To.y > edge.From.y ? 1 : -1});
    }
    std::ranges::sort(crossings, {}, &Crossing::X);
    int winding = 0;
    bool overlaps = false;
    auto next = crossings.begin();
    for (size_t x = 0; x < isInside.size(); x++) {
        // Crossings are sorted, so one walk serves the whole row and the winding carries over from
        // pixel to pixel.
        for (; next != crossings.end() && next->X <= x0 + float(x); ++next) winding += next->Turn;
        isInside[x] = winding != 0;
        // Two parts running the same way around add up to 2 or -2 where they cover each other.
        overlaps |= std::abs(winding) > 1;
    }
    return overlaps;
}

// The same rule as in MarkInside for a single point, at the cost of a look at every edge.
bool IsInside(std::span<const OutlineEdge> outline, glm::vec2 point) {
    int winding = 0;
    for (const OutlineEdge& edge : outline) {
        const glm::vec2 &from = edge.From, &to = edge.To;
        if ((from.y <= point.y) == (to.y <= point.y)) continue;
        const float x = from.x + (point.y - from.y) / (to.y - from.y) * (to.x - from.x);
        if (x <= point.x) winding += to.y > from.y ? 1 : -1;
    }
    return winding != 0;
}

/// The edges that can be seen: where parts of a shape overlap, each part's edge inside the other is none.
std::vector<OutlineEdge> WithoutHidden(std::span<const OutlineEdge> outline) {
    std::vector<OutlineEdge> visible;
    constexpr float longest = 2, beside = 0.05f;
    for (const OutlineEdge& edge : outline) {
        const glm::vec2 along = edge.To - edge.From;
        const float length = glm::length(along);
        // An edge may be hidden for a part of its way only, so it is judged in pieces: one of
        // length 7 gives int(3.5) = 3 pieces.
        const int pieces = std::max(1, int(length / longest));
        const glm::vec2 normal = glm::vec2(-along.y, along.x) / length * beside;
        for (int i = 0; i < pieces; i++) {
            const OutlineEdge piece{edge.From + along * (float(i) / float(pieces)),
                                    edge.From + along * (float(i + 1) / float(pieces))};
            const glm::vec2 middle = (piece.From + piece.To) / 2.f;
            // A visible edge has the inside on one side only; a buried one has it on both.
            if (IsInside(outline, middle + normal) != IsInside(outline, middle - normal)) visible.push_back(piece);
        }
    }
    return visible;
}

}  // namespace

Bitmap DistanceField(std::span<const OutlineEdge> outline, glm::vec2 corner, int width, int height) {
    const glm::vec2 firstCentre = corner + 0.5f;
    std::vector<uint8_t> isInside(size_t(width) * height);
    std::vector<Crossing> crossings;
    bool overlaps = false;
    for (int y = 0; y < height; y++)
        overlaps |= MarkInside(outline, firstCentre.x, firstCentre.y + float(y), crossings,
                               std::span(isInside).subspan(size_t(y) * width, size_t(width)));
    std::vector<OutlineEdge> visible;
    // Done only on overlap, because each piece is tested against the whole outline. The vector is
    // declared outside the condition, as the span goes on pointing into it.
    if (overlaps) outline = visible = WithoutHidden(outline);

    // Each edge reaches only the pixels around it.
    std::vector<float> squares(size_t(width) * height, reach * reach);
    for (const OutlineEdge& edge : outline) {
        // Measured from the first centre, pixel centres have whole coordinates.
        const glm::vec2 from = edge.From - firstCentre, along = edge.To - edge.From;
        const float length = glm::dot(along, along);
        const glm::vec2 low = glm::min(from, from + along) - reach, high = glm::max(from, from + along) + reach;
        const int x0 = std::max(0, int(std::ceil(low.x))), x1 = std::min(width - 1, int(high.x));
        const int y0 = std::max(0, int(std::ceil(low.y))), y1 = std::min(height - 1, int(high.y));
        for (int y = y0; y <= y1; y++)
            for (int x = x0; x <= x1; x++) {
                const glm::vec2 offset = glm::vec2(x, y) - from;
                // Clamping keeps the nearest point on the edge, so beyond an end the distance is
                // to that end.
                const float share = length > 0 ? std::clamp(glm::dot(offset, along) / length, 0.f, 1.f) : 0;
                const glm::vec2 away = offset - along * share;
                float& square = squares[size_t(y) * width + x];
                square = std::min(square, glm::dot(away, away));
            }
    }
    Bitmap field(width, height, Bitmap::Format::Distance);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const size_t at = size_t(y) * width + x;
            // One pixel outside gives 128 - 16 = 112, one inside 144. Rows are flipped on writing,
            // since the outline has y up and the bitmap starts at the top.
            const float distance = 16 * std::sqrt(squares[at]);
            *field.Pixel(x, height - 1 - y) =
                uint8_t(std::clamp(128 + (isInside[at] ? distance : -distance), 0.f, 255.f));
        }
    return field;
}

}  // namespace Engine

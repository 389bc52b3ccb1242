/*
 * Packs children into a fixed number of columns and centres the grid in the owner's width.
 * PlaceChildren serves both passes, the row count for the height and the positions for the
 * arrangement; it starts with empty slots each time, so nothing carries over.
 */
#include "framework/ui/widgets/FlexibleGridLayoutGroup.h"

#include <algorithm>
#include <set>

namespace Ostrels {
namespace {

// Ends the search for a child that is wider than the grid and would never fit.
constexpr int MostRows = 200;

/// The columns and rows that are taken.
class Slots {
public:
    explicit Slots(int columns) : _columns(columns) {}

    // Later children can fill earlier gaps: in 3 columns, sizes 2x1, 2x1 and 1x1 go to (0, 0), (0,
    // 1) and (2, 0).
    bool TryTake(glm::ivec2 size, glm::ivec2& place) {
        for (place.y = 0; place.y < MostRows; ++place.y) {
            for (place.x = 0; place.x + size.x <= _columns; ++place.x) {
                if (!IsFree(place, size)) continue;
                ForEach(place, size, [this](std::pair<int, int> slot) { return _taken.insert(slot).second; });
                return true;
            }
        }
        return false;
    }

private:
    template <class Action>
    static bool ForEach(glm::ivec2 place, glm::ivec2 size, Action&& action) {
        for (int y = 0; y < size.y; ++y) {
            for (int x = 0; x < size.x; ++x) {
                if (!action(std::pair(place.x + x, place.y + y))) return false;
            }
        }
        return true;
    }
    bool IsFree(glm::ivec2 place, glm::ivec2 size) const {
        return ForEach(place, size, [this](std::pair<int, int> slot) { return !_taken.contains(slot); });
    }

    int _columns;
    std::set<std::pair<int, int>> _taken;
};

}  // namespace

Engine::LayoutSizes FlexibleGridLayoutGroup::LayoutInput(Engine::Axis axis) {
    if (axis == Engine::Axis::Horizontal) return {};
    const float height = _cellSize.y * static_cast<float>(PlaceChildren()) + 2 * _spacing.y;
    return {height, height, -1};
}

int FlexibleGridLayoutGroup::PlaceChildren() {
    Slots slots(_columns);
    int rows = 0;
    const float indent = (Owner().Size().x - _cellSize.x * static_cast<float>(_columns)) / 2;
    for (Engine::SceneObject* child : Members()) {
        const auto* const element = child->Get<IFlexibleGridLayoutElement>();
        const glm::ivec2 wanted = element ? element->Size() : glm::ivec2(1), size = glm::max(wanted, 1);
        glm::ivec2 place;
        // A child without a place is passed over and adds no rows.
        if (!slots.TryTake(size, place)) continue;
        rows = std::max(rows, place.y + size.y);
        // With cells of 100, a 2x1 child at (0, 1) has its centre at (100, 150); y is negated
        // because rows run down from the upper left anchor.
        const glm::vec2 center = (glm::vec2(place) + glm::vec2(size) / 2.0f) * _cellSize;
        child->SetAnchors({0, 1}, {0, 1});
        child->SetAnchoredPosition({center.x + indent, -center.y});
        child->SetSizeDelta(_cellSize * glm::vec2(wanted) - 2.0f * _spacing);
    }
    return rows;
}

}  // namespace Ostrels

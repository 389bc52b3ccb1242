#include "engine/ui/LayoutGroup.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {

void LayoutGroup::OnEnable() {
    if (UserInterface* const ui = GetWorld().Ui.get()) ui->AddLayoutGroup(*this);
    MarkForLayout(Owner());
}

void LayoutGroup::OnDisable() {
    if (UserInterface* const ui = GetWorld().Ui.get()) ui->RemoveLayoutGroup(*this);
    MarkForLayout(Owner());
}

size_t LayoutGroup::Fingerprint() const {
    size_t print = 1;
    const auto add = [&print](uint64_t value) { print = (print ^ value) * 0x9E3779B97F4A7C15u + (print >> 29); };
    const auto addSize = [&add](glm::vec2 size) {
        add(std::bit_cast<uint32_t>(size.x) | static_cast<uint64_t>(std::bit_cast<uint32_t>(size.y)) << 32);
    };
    addSize(Owner().Size());
    for (const SceneObject* child : Owner().Children()) {
        if (!child->IsActive()) continue;
        add(reinterpret_cast<uintptr_t>(child));
        addSize(child->Size());
    }
    return print;
}

std::vector<SceneObject*> LayoutGroup::Members() const {
    std::vector<SceneObject*> members;
    for (SceneObject* child : Owner().Children()) {
        if (!child->IsActiveSelf() || !child->IsRect() || child->IsDestroying()) continue;
        const auto elements = child->GetAll<ILayoutElement>();
        if (std::none_of(elements.begin(), elements.end(),
                         [](const ILayoutElement* e) { return e->IgnoresLayout(); })) {
            members.push_back(child);
        }
    }
    return members;
}

float LayoutGroup::PaddingOf(Axis axis) const {
    return axis == Axis::Horizontal ? _padding.x + _padding.z : _padding.y + _padding.w;
}

float LayoutGroup::StartOf(Axis axis, float contentSize) const {
    const float free = Owner().Size()[static_cast<int>(axis)] - PaddingOf(axis) - contentSize;
    const LayoutAlign align = axis == Axis::Horizontal ? _horizontal : _vertical;
    return (axis == Axis::Horizontal ? _padding.x : _padding.w) + free * static_cast<float>(align) / 2;
}

void LayoutGroup::PlaceChild(SceneObject& child, Axis axis, float start, float size) {
    const int i = static_cast<int>(axis);
    const float edge = axis == Axis::Horizontal ? 0 : 1, pivot = child.Pivot()[i];
    glm::vec2 low = child.AnchorMin(), high = child.AnchorMax();
    if (low[i] != edge || high[i] != edge) {
        low[i] = high[i] = edge;
        child.SetAnchors(low, high);
    }
    glm::vec2 delta = child.SizeDelta(), position = child.AnchoredPosition();
    delta[i] = size;
    position[i] = axis == Axis::Horizontal ? start + size * pivot : -start - size * (1 - pivot);
    child.SetSizeDelta(delta);
    child.SetAnchoredPosition(position);
}

// --- Rows and columns

LayoutSizes LinearLayout::LayoutInput(Axis axis) {
    const std::vector<SceneObject*> members = Members();
    LayoutSizes sum{0, 0, 0};
    for (const SceneObject* member : members) {
        const LayoutSizes sizes = LayoutSizesOf(*member, axis);
        if (axis == _along) {
            sum = {sum.Min + sizes.Min, sum.Preferred + sizes.Preferred, sum.Flexible + sizes.Flexible};
        } else {
            sum = {std::max(sum.Min, sizes.Min), std::max(sum.Preferred, sizes.Preferred),
                   std::max(sum.Flexible, sizes.Flexible)};
        }
    }
    float fixed = PaddingOf(axis);
    if (axis == _along && !members.empty()) fixed += _spacing * static_cast<float>(members.size() - 1);
    return {sum.Min + fixed, sum.Preferred + fixed, sum.Flexible};
}

void LinearLayout::ArrangeLayout(Axis axis) {
    const std::vector<SceneObject*> members = Members();
    const float room = Owner().Size()[static_cast<int>(axis)] - PaddingOf(axis);
    if (axis != _along) {
        for (SceneObject* member : members) {
            const LayoutSizes sizes = LayoutSizesOf(*member, axis, _stretch);
            const bool fills = _stretch || sizes.Flexible > 0;
            const float size = fills ? std::max(room, sizes.Min) : std::clamp(room, sizes.Min, sizes.Preferred);
            PlaceChild(*member, axis, StartOf(axis, size), size);
        }
    } else if (!members.empty()) {
        std::vector<LayoutSizes> sizes;
        const float gaps = _spacing * static_cast<float>(members.size() - 1);
        LayoutSizes sum{0, 0, 0};
        for (const SceneObject* member : members) {
            LayoutSizes own = LayoutSizesOf(*member, axis);
            if (_expand) own.Flexible = std::max(own.Flexible, 1.0f);
            sum = {sum.Min + own.Min, sum.Preferred + own.Preferred, sum.Flexible + own.Flexible};
            sizes.push_back(own);
        }
        const float left = room - gaps - sum.Preferred;
        const float share = left > 0 && sum.Flexible > 0 ? left / sum.Flexible : 0;
        // Where it is too narrow, all give way in the same proportion, down to their least size.
        const float slack = sum.Preferred - sum.Min;
        const float squeeze = left < 0 && slack > 0 ? std::min(-left / slack, 1.0f) : 0;
        float used = gaps;
        for (LayoutSizes& own : sizes) {
            own.Preferred += own.Flexible * share - (own.Preferred - own.Min) * squeeze;
            used += own.Preferred;
        }
        float start = StartOf(axis, used);
        for (size_t i = 0; i < members.size(); ++i) {
            PlaceChild(*members[i], axis, start, sizes[i].Preferred);
            start += sizes[i].Preferred + _spacing;
        }
    }
    if (axis == Axis::Vertical) Remember();
}

// --- Grid

size_t GridLayout::ColumnCount() const {
    if (_columns > 0) return static_cast<size_t>(_columns);
    const float room = Owner().Size().x - PaddingOf(Axis::Horizontal) + _spacing.x;
    return static_cast<size_t>(std::max(std::floor(room / std::max(_cellSize.x + _spacing.x, 1.0f) + 0.001f), 1.0f));
}

LayoutSizes GridLayout::LayoutInput(Axis axis) {
    if (axis == Axis::Horizontal && _columns <= 0) return {.Min = _cellSize.x + PaddingOf(axis)};
    const size_t members = Members().size(), columns = ColumnCount();
    const size_t cells = axis == Axis::Horizontal ? std::min(columns, members) : (members + columns - 1) / columns;
    const int i = static_cast<int>(axis);
    const float gaps = cells > 0 ? static_cast<float>(cells - 1) * _spacing[i] : 0;
    const float size = static_cast<float>(cells) * _cellSize[i] + gaps + PaddingOf(axis);
    return {size, size, -1};
}

void GridLayout::ArrangeLayout(Axis axis) {
    const std::vector<SceneObject*> members = Members();
    const size_t columns = ColumnCount(), rows = (members.size() + columns - 1) / columns;
    const int i = static_cast<int>(axis);
    const size_t lines = axis == Axis::Horizontal ? std::min(columns, members.size()) : rows;
    const float step = _cellSize[i] + _spacing[i];
    const float start = StartOf(axis, static_cast<float>(lines) * step - _spacing[i]);
    for (size_t member = 0; member < members.size(); ++member) {
        const size_t line = axis == Axis::Horizontal ? member % columns : member / columns;
        PlaceChild(*members[member], axis, start + static_cast<float>(line) * step, _cellSize[i]);
    }
    if (axis == Axis::Vertical) Remember();
}

}  // namespace Engine

#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/ui/UserInterface.h"
#include "engine/world/World.h"

namespace Engine {
namespace {

bool HasController(const SceneObject& object, bool ofChildren) {
    for (const ILayoutController* controller : object.GetAll<ILayoutController>()) {
        if (!ofChildren || controller->ArrangesChildren()) return true;
    }
    return false;
}

/// Outer ones first; on one object the size comes before what is inside it.
void CollectControllers(const SceneObject& object, std::vector<ILayoutController*>& controllers) {
    if (!object.IsActive()) return;
    const size_t first = controllers.size();
    for (const auto& component : object.Components()) {
        auto* const controller = dynamic_cast<ILayoutController*>(component.get());
        if (!controller || !component->IsActiveAndEnabled()) continue;
        const auto place = controller->ArrangesChildren() ? controllers.end()
                                                          : controllers.begin() + static_cast<std::ptrdiff_t>(first);
        controllers.insert(place, controller);
    }
    for (const SceneObject* child : object.Children()) CollectControllers(*child, controllers);
}

}  // namespace

void MarkForLayout(SceneObject& object) {
    UserInterface* const ui = object.GetWorld().Ui.get();
    if (!ui) return;
    SceneObject* outermost = HasController(object, false) ? &object : nullptr;
    for (SceneObject* above = object.Parent(); above && HasController(*above, true); above = above->Parent()) {
        outermost = above;
    }
    if (outermost) ui->MarkForLayout(*outermost);
}

void RebuildLayout(SceneObject& object) {
    std::vector<ILayoutController*> controllers;
    CollectControllers(object, controllers);
    for (const Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        for (ILayoutController* controller : controllers) controller->ArrangeLayout(axis);
    }
}

LayoutSizes LayoutSizesOf(const SceneObject& object, Axis axis, bool canShrink) {
    LayoutSizes sizes;
    int minPriority = INT32_MIN, preferredPriority = INT32_MIN, flexiblePriority = INT32_MIN;
    const auto take = [](float& value, int& known, float offered, int priority) {
        if (offered < 0 || priority < known) return;
        value = priority > known ? offered : std::max(value, offered);
        known = priority;
    };
    for (const auto& component : object.Components()) {
        auto* const element = dynamic_cast<ILayoutElement*>(component.get());
        if (!element || !component->IsEnabled()) continue;
        const LayoutSizes offered = element->LayoutInput(axis);
        const int priority = element->LayoutPriority();
        take(sizes.Min, minPriority, offered.Min, priority);
        take(sizes.Preferred, preferredPriority, offered.Preferred, priority);
        take(sizes.Flexible, flexiblePriority, offered.Flexible, priority);
    }
    if (sizes.Preferred < 0 && sizes.Flexible <= 0) {
        sizes.Preferred = std::max(object.Size()[static_cast<int>(axis)], sizes.Min);
        if (sizes.Min < 0 && !canShrink) sizes.Min = sizes.Preferred;
    }
    sizes.Min = std::max(sizes.Min, 0.0f);
    sizes.Preferred = std::max(sizes.Preferred, sizes.Min);
    sizes.Flexible = std::max(sizes.Flexible, 0.0f);
    return sizes;
}

void LayoutElement::SetPreferred(glm::vec2 size) {
    if (size == _preferred) return;
    _preferred = size;
    MarkForLayout(Owner());
}

LayoutSizes LayoutElement::LayoutInput(Axis axis) {
    const int i = static_cast<int>(axis);
    return {_min[i], _preferred[i], _flexible[i]};
}

void ContentSizeFitter::ArrangeLayout(Axis axis) {
    const FitMode mode = axis == Axis::Horizontal ? _width : _height;
    if (mode == FitMode::Keep) return;
    const LayoutSizes sizes = LayoutSizesOf(Owner(), axis);
    glm::vec2 size = Owner().Size();
    size[static_cast<int>(axis)] = mode == FitMode::Min ? sizes.Min : sizes.Preferred;
    if (size != Owner().Size()) Owner().SetSize(size);
}

}  // namespace Engine

#include "engine/ui/CanvasElement.h"

#include "engine/ui/Selectable.h"

namespace Engine {

void CanvasGroup::SetInteractable(bool interactable) {
    if (interactable == _interactable) return;
    _interactable = interactable;
    for (Selectable* selectable : Owner().GetAllInChildren<Selectable>()) selectable->RefreshState();
}

std::string CanvasGroup::Summary() const {
    std::string text;
    if (_alpha < 1) text = "alpha " + std::to_string(_alpha).substr(0, 4);
    if (!_interactable) text += text.empty() ? "locked" : " locked";
    return text;
}

Rect ClipMask::Area() const {
    const Rect rect = Owner().LocalRect();
    return {rect.X - _margin.x, rect.Y - _margin.y, rect.Width + _margin.x + _margin.z,
            rect.Height + _margin.y + _margin.w};
}

}  // namespace Engine

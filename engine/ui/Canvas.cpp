#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/UserInterface.h"
#include "engine/world/AssetCatalogue.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {

void Canvas::OnCreate() {
    const SceneObject& owner = Owner();
    if (_space == CanvasSpace::Screen && !ParentCanvas() && owner.AnchorMin() == owner.AnchorMax()) {
        Owner().MakeRect();
        Owner().SetAnchors({0, 0}, {1, 1});
    }
    FitToScreen();
}

void Canvas::OnEnable() {
    TellStructure();
}
void Canvas::OnDisable() {
    TellStructure();
}

void Canvas::TellStructure() const {
    if (UserInterface* const ui = GetWorld().Ui.get()) ui->MarkStructure();
}

float Canvas::ScaleFactor() const {
    const Canvas* const parent = ParentCanvas();
    return parent ? parent->ScaleFactor() : _scaleFactor;
}

void Canvas::SetScaleFactor(float scale) {
    _scaleFactor = scale > 0 ? scale : 1;
    FitToScreen();
}

void Canvas::SetSortingOrder(int order) {
    _sortingOrder = order;
    TellStructure();
}

void Canvas::SetSortingLayer(std::string layer) {
    _sortingLayer = std::move(layer);
    TellStructure();
}

int Canvas::DrawingOrder() const {
    constexpr int ordersOfLayer = 1 << 16;
    Common::JsonNode place;
    GetWorld().Assets().ReadSymbol("sortingLayer:" + _sortingLayer, place);
    const int order = std::clamp(_sortingOrder, -ordersOfLayer / 2, ordersOfLayer / 2 - 1);
    return std::clamp(place.Int(), -1000, 1000) * ordersOfLayer + order;
}

void Canvas::SetOverrideSorting(bool overrides) {
    _overrideSorting = overrides;
    TellStructure();
}

Canvas* Canvas::ParentCanvas() const {
    const SceneObject* const parent = Owner().Parent();
    return parent ? parent->GetInParents<Canvas>() : nullptr;
}

Canvas* Canvas::TopmostOf(const SceneObject& object) {
    Canvas* canvas = object.GetInParents<Canvas>();
    while (Canvas* const above = canvas ? canvas->ParentCanvas() : nullptr) canvas = above;
    return canvas;
}

void Canvas::FitToScreen() {
    if (_space != CanvasSpace::Screen || ParentCanvas()) return;
    SceneObject& owner = Owner();
    const Screen& screen = GetWorld().Screen;
    if (screen.Size.x <= 0 || screen.Size.y <= 0) return;  // the window is put away
    const glm::vec2 pixels(screen.Size);
    const auto* const scaler = owner.Get<CanvasScaler>();
    const glm::vec2 low = owner.AnchorMin() * pixels, size = owner.AnchorMax() * pixels - low;
    if (scaler) _scaleFactor = scaler->ScaleFor(size);
    const glm::vec2 wanted = size / _scaleFactor;
    const glm::vec3 scale(_scaleFactor, _scaleFactor, 1), position(low + size * owner.Pivot(), 0);
    if (owner.Size() != wanted) owner.SetSize(wanted);
    if (owner.LocalScale() != scale) owner.SetLocalScale(scale);
    if (owner.Position() != position) owner.SetPosition(position);
}

float CanvasScaler::ScaleFor(glm::vec2 pixels) const {
    const glm::vec2 scales = pixels / _referenceResolution;
    if (!(scales.x > 0 && scales.y > 0)) return 1;
    if (_match < 0) return std::min(scales.x, scales.y);
    return std::exp2(std::log2(scales.x) * (1 - _match) + std::log2(scales.y) * _match);
}

}  // namespace Engine

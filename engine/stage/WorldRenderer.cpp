/*
 * Ties a renderer to its world's stage while it is enabled, and gives it materials of its own in
 * place of the authored one. The own list is made on the first call of Materials, so renderers
 * that nobody asks keep using the authored material.
 */
#include "engine/stage/WorldRenderer.h"

#include "engine/stage/Stage.h"
#include "engine/world/World.h"

namespace Engine {

Bounds Bounds::Of(const glm::mat4& place, const Rect& rect) {
    // Starts inside out, so that the first corner replaces both ends. All four corners count
    // because a turned rectangle's extremes may lie at any of them.
    Bounds bounds{glm::vec3(1e30f), glm::vec3(-1e30f)};
    for (const glm::vec2 corner :
         {rect.Min(), glm::vec2(rect.Right(), rect.Y), glm::vec2(rect.X, rect.Top()), rect.Max()}) {
        const glm::vec3 point(place * glm::vec4(corner, 0, 1));
        bounds.Min = glm::min(bounds.Min, point);
        bounds.Max = glm::max(bounds.Max, point);
    }
    return bounds;
}

void WorldRenderer::OnEnable() {
    if (GetWorld().Stage) GetWorld().Stage->Add(*this);
}

void WorldRenderer::OnDisable() {
    if (GetWorld().Stage) GetWorld().Stage->Remove(*this);
}

std::vector<std::shared_ptr<Material>> WorldRenderer::Materials() const {
    // The list gets one entry even without an authored material; that entry is null then.
    if (!_own) _own.emplace(1, _material ? _material->Copy() : nullptr);
    return *_own;
}

void WorldRenderer::SetMaterials(std::vector<std::shared_ptr<Material>> materials) {
    _own = std::move(materials);
}

std::shared_ptr<Material> WorldRenderer::GetMaterial() const {
    const auto materials = Materials();
    return materials.empty() ? nullptr : materials.front();
}

void WorldRenderer::CopyMaterials() {
    auto materials = Materials();
    for (auto& material : materials) {
        if (material) material = material->Copy();
    }
    SetMaterials(std::move(materials));
}

}  // namespace Engine

/*
 * Owns no mesh: bounds, distance and drawing all come from the source skeleton, with its materials
 * swapped on the way.
 */
#include "engine/stage/OutlineRenderer.h"

namespace Engine {

Bounds OutlineRenderer::GetBounds() const {
    return _source ? _source->GetBounds() : Bounds{Owner().Position(), Owner().Position()};
}

float OutlineRenderer::DistanceFrom(const Camera& view) const {
    // Just behind the skeleton, which hides the lines that run between its parts.
    constexpr float behind = 0.02f;
    // A skeleton 5 away puts its outline at 5.02.
    return _source ? _source->DistanceFrom(view) + behind : 0;
}

void OutlineRenderer::Draw(DrawList& list, const Camera&) {
    if (!_source || !_source->IsValid() || !_source->Owner().IsActive()) return;
    // Materials are compared by identity, not content, and the first match wins.
    _source->DrawMesh(
        list,
        [this](const Material* shown) -> const Material* {
            for (const Replacement& replacement : Replacements) {
                if (replacement.Source.get() == shown) return replacement.Outline.get();
            }
            return nullptr;
        },
        OwnPaint());
}

}  // namespace Engine

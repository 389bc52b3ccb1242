#pragma once
#include "engine/skeleton/SkeletonAnimation.h"

namespace Engine {

/// Draws what a skeleton shows right now once more behind it, with other materials: an outline. Switch its object on
/// only while the outline is wanted.
class OutlineRenderer final : public WorldRenderer {
    ENGINE_CLASS(OutlineRenderer, WorldRenderer) { FIELD(_source, Required); }

public:
    struct Replacement {
        std::shared_ptr<Material> Source;  // one of the skeleton's materials
        std::shared_ptr<Material> Outline;
    };
    /// Parts whose material is not named here are left out.
    std::vector<Replacement> Replacements;

    void SetSource(SkeletonAnimation* source) { _source = source; }
    Bounds GetBounds() const override;
    void Draw(DrawList& list, const Camera& view) override;
    float DistanceFrom(const Camera& view) const override;

private:
    Ref<SkeletonAnimation> _source;
};

}  // namespace Engine

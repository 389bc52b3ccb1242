/*
 * Plays a skeleton in the world: it joins the data with a live pose and an animation state, steps
 * both and draws the resulting mesh. _live exists only while there is data. Advance runs the
 * state, writes the pose, places the bones and marks the mesh stale; the mesh itself is rebuilt
 * when it is next drawn. Overrides are tied to the atlas materials of the present data and go when
 * new data comes.
 */
#include "engine/skeleton/SkeletonAnimation.h"

#include <algorithm>

#include "engine/world/World.h"

namespace Engine {

SkeletonAnimation::SkeletonAnimation() = default;

// Data that came in through the field is brought to life here; if SetSkeletonData has already done
// so, the running state is kept.
void SkeletonAnimation::OnCreate() {
    if (!_live) SetSkeletonData(std::move(_skeleton));
}

void SkeletonAnimation::SetSkeletonData(std::shared_ptr<const SkeletonData> data) {
    _skeleton = std::move(data);
    _live.reset();
    CustomMaterialOverride.clear();
    if (_skeleton) {
        _live.emplace(_skeleton);
        _live->State.TimeScale = _timeScale;
        if (!_startAnimation.empty()) _live->State.Set(0, _startAnimation, _loop);
        // Zero seconds put the bones into the first pose before listeners of OnRebuild look at
        // them.
        Advance(0);
    }
    OnRebuild.Raise(*this);
}

void SkeletonAnimation::OnUpdate(float deltaTime) {
    if (UpdatesByItself) Advance(deltaTime);
}

void SkeletonAnimation::Advance(float seconds) {
    if (!_live) return;
    _live->State.Update(seconds);
    if (!_live) return;  // a listener took the data away
    _live->State.Apply(_live->Pose);
    // Swinging and flickering follow the time scale too, so at 0.5 they slow down along with the
    // movement.
    _live->Pose.UpdatePlaces(seconds * _live->State.TimeScale);
    _isMeshStale = true;
}

std::vector<std::shared_ptr<Material>> SkeletonAnimation::Materials() const {
    std::vector<std::shared_ptr<Material>> materials;
    if (!_skeleton) return materials;
    for (const SkeletonData::Atlas& atlas : _skeleton->Atlases) {
        for (const auto& source : atlas.Materials) {
            const auto found = std::ranges::find(CustomMaterialOverride, source, &MaterialOverride::Source);
            materials.push_back(found == CustomMaterialOverride.end() ? source : found->Copy);
        }
    }
    return materials;
}

// Matches by position, in the same order in which Materials lists them. A shorter list leaves the
// remaining materials without an override, and surplus entries are ignored.
void SkeletonAnimation::SetMaterials(std::vector<std::shared_ptr<Material>> materials) {
    CustomMaterialOverride.clear();
    if (!_skeleton) return;
    size_t next = 0;
    for (const SkeletonData::Atlas& atlas : _skeleton->Atlases) {
        for (const auto& source : atlas.Materials) {
            if (next < materials.size()) CustomMaterialOverride.push_back({source, materials[next]});
            ++next;
        }
    }
}

void SkeletonAnimation::RefreshMesh(float zSpacing) {
    // The spacing counts as well, since its sign changes with the side the skeleton is seen from.
    if (!_isMeshStale && zSpacing == _meshSpacing) return;
    _isMeshStale = false;
    _meshSpacing = zSpacing;
    _live->Pose.BuildMesh(_vertices, _indices, zSpacing);
}

// Measured from the rest pose, so the bounds don't follow the animation. Without data they shrink
// to the owner's position.
Bounds SkeletonAnimation::GetBounds() const {
    if (!_skeleton) return {Owner().Position(), Owner().Position()};
    const glm::vec2 low = _skeleton->Low, size = _skeleton->High - low;
    return Bounds::Of(Owner().LocalToWorld(), {low.x, low.y, size.x, size.y});
}

void SkeletonAnimation::DrawMesh(DrawList& list, const std::function<const Material*(const Material*)>& replace,
                                 const Paint& paint) {
    if (!_live) return;
    // The front stays in front when the creature is turned about.
    RefreshMesh(_isSeenFromBehind ? -_zSpacing : _zSpacing);
    const auto materials = Materials();
    // The whole mesh goes out in one call, so only the first material is put to `replace`.
    const Material* const material = materials.empty() ? nullptr : replace(materials.front().get());
    if (!material) return;
    list.SetCanvas(Owner().LocalToWorld());
    Paint own(paint.Tint, material, paint.Overrides);
    own.IsOneLayer = paint.IsOneLayer;
    list.Mesh(_vertices, _indices, material->MainTexture.get(), own);
}

void SkeletonAnimation::Draw(DrawList& list, const Camera& view) {
    if (!_live) return;
    static const PropertyId alphaProperty("_Alpha");
    // Column 2 is the local z axis in the world; when it points against the view, the parts must
    // be stacked the other way.
    _isSeenFromBehind = glm::dot(glm::vec3(Owner().LocalToWorld()[2]), view.Forward()) < 0;
    Paint paint(_color, nullptr, GetPropertyBlock());
    const glm::vec4* const own = paint.Overrides ? paint.Overrides->Find(alphaProperty) : nullptr;
    const std::shared_ptr<Material> material = GetMaterial();
    // The renderer's own property block wins over the material, and without either alpha is 1.
    const float alpha = own                                                ? own->x
                        : material && material->HasProperty(alphaProperty) ? material->GetFloat(alphaProperty)
                                                                           : 1;
    if (alpha <= 0) return;
    paint.IsOneLayer = alpha * _color.A < 1;
    DrawMesh(
        list, [](const Material* shown) { return shown; }, paint);
}

std::string SkeletonAnimation::Summary() const {
    const TrackEntryRef entry = _live ? _live->State.Current() : nullptr;
    return entry ? _skeleton->Name + " " + entry->Name() : "empty";
}

}  // namespace Engine

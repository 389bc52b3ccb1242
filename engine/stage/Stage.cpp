/*
 * Walks the lists that components fill when they are switched on, and holds them only as plain
 * pointers. Drawing passes every renderer on with its sorting values, the effects come from one
 * volume, and picking turns a pixel into a ray that is tried on the colliders. ObjectAt builds on
 * ColliderAt.
 */
#include "engine/stage/Stage.h"

#include <limits>

#include "engine/stage/BoxCollider.h"
#include "engine/stage/PostProcessingVolume.h"
#include "engine/stage/WorldRenderer.h"
#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {

void Stage::Draw(DrawList& list, const SceneCamera& camera) const {
    const Camera view = camera.View();
    for (WorldRenderer* renderer : _renderers) {
        const float distance = renderer->DistanceFrom(view);
        list.SetCanvas(glm::mat4(1));
        list.SetSorting(renderer->SortingOrder(), distance);
        renderer->Draw(list, view);
    }
}

PictureEffects Stage::Effects() const {
    // The volume added last wins, and one without a profile is passed over. With three volumes
    // this tries 2, 1, 0; with none it tries nothing.
    for (size_t i = _volumes.size(); i-- > 0;) {
        if (_volumes[i]->Profile) return _volumes[i]->Profile->ToEffects();
    }
    return {};
}

BoxCollider* Stage::ColliderAt(const SceneCamera& camera, glm::vec2 pixel) const {
    const Camera::Ray ray = camera.View().ScreenRay(pixel, glm::vec2(_world.Screen.Size));
    BoxCollider* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (BoxCollider* collider : _colliders) {
        float distance;
        // On equal distances the collider added first stays.
        if (!collider->IsHitBy(ray, distance) || distance >= least) continue;
        least = distance;
        nearest = collider;
    }
    return nearest;
}

SceneObject* Stage::ObjectAt(const SceneCamera& camera, glm::vec2 pixel) const {
    BoxCollider* const collider = ColliderAt(camera, pixel);
    return collider ? &collider->Owner() : nullptr;
}

}  // namespace Engine

// What a world shows besides its canvases: everything with a place in space, the colliders in it and the effects over
// the whole picture.
#pragma once
#include <vector>

#include "engine/drawing/DrawList.h"
#include "engine/drawing/PictureEffects.h"
#include "engine/timeline/TrackTable.h"

namespace Engine {

class BoxCollider;
class PostProcessingVolume;
class SceneCamera;
class SceneObject;
class World;
class WorldRenderer;

/// Adds the stage to a world, with its classes and the kinds of assets that it reads. InstallUserInterface does it by
/// itself.
class Stage;
Stage& InstallStage(World& world);

class Stage {
public:
    explicit Stage(World& world) : _world(world) {}

    /// The clips that timelines may hold.
    TrackTable Tracks;

    void Draw(DrawList& list, const SceneCamera& camera) const;
    PictureEffects Effects() const;

    /// The object of the nearest collider under a pixel, at any distance; null when there is none.
    SceneObject* ObjectAt(const SceneCamera& camera, glm::vec2 pixel) const;
    BoxCollider* ColliderAt(const SceneCamera& camera, glm::vec2 pixel) const;

    // What the components tell when they are switched on and off.
    void Add(WorldRenderer& renderer) { _renderers.push_back(&renderer); }
    void Remove(WorldRenderer& renderer) { std::erase(_renderers, &renderer); }
    void Add(BoxCollider& collider) { _colliders.push_back(&collider); }
    void Remove(BoxCollider& collider) { std::erase(_colliders, &collider); }
    void Add(PostProcessingVolume& volume) { _volumes.push_back(&volume); }
    void Remove(PostProcessingVolume& volume) { std::erase(_volumes, &volume); }

private:
    World& _world;
    std::vector<WorldRenderer*> _renderers;
    std::vector<BoxCollider*> _colliders;
    std::vector<PostProcessingVolume*> _volumes;
};

}  // namespace Engine

/*
 * Plays a skeleton on a canvas: each update runs the state, writes the pose and places the bones,
 * and each draw builds the mesh anew and moves its corners onto the canvas. _live exists only
 * while there is data.
 */
#include "engine/skeleton/SkeletonGraphic.h"

namespace Engine {

void SkeletonGraphic::OnCreate() {
    if (!_live) SetSkeletonData(std::move(_skeleton));
}

void SkeletonGraphic::SetSkeletonData(std::shared_ptr<const SkeletonData> data) {
    _skeleton = std::move(data);
    _live.reset();
    if (!_skeleton) return;
    _live.emplace(_skeleton);
    if (!_startAnimation.empty()) _live->State.Set(0, _startAnimation, _loop);
    // Zero seconds put the bones into the first pose, so that it can be drawn before the first
    // frame's update.
    OnUpdate(0);
}

void SkeletonGraphic::OnUpdate(float deltaTime) {
    if (!_live) return;
    _live->State.Update(deltaTime);
    if (!_live) return;  // a listener took the data away
    _live->State.Apply(_live->Pose);
    _live->Pose.UpdatePlaces(deltaTime * _live->State.TimeScale);
}

void SkeletonGraphic::Draw(DrawList& list, const Placement& placement, float alpha) {
    if (!_live || _skeleton->Atlases.empty()) return;
    const Material& own = *_skeleton->Atlases.front().Materials.front();
    _live->Pose.BuildMesh(_vertices, _indices, 0);
    const Rect area = Owner().LocalRect();
    // A rectangle 300 high and a picture 2 units high give 150 canvas units for each unit of the
    // skeleton.
    const float scale = area.Height / _skeleton->PictureHeight;
    const glm::vec2 foot(area.Center().x, area.Y);
    for (MeshVertex& vertex : _vertices) {
        const glm::vec2 place = glm::vec2(vertex.Position) * scale;
        vertex.Position = placement.Apply(foot + glm::vec2(_flipX ? -place.x : place.x, place.y));
    }
    const Material* const material = _material ? _material.get() : &own;
    // Another material changes how it is drawn, but the texture stays the atlas's own, since the
    // mesh's Uv belong to that page.
    list.Mesh(_vertices, _indices, own.MainTexture.get(), {ShownColor(alpha), material});
}

std::string SkeletonGraphic::Summary() const {
    const TrackEntryRef entry = _live ? _live->State.Current() : nullptr;
    return entry ? _skeleton->Name + " " + entry->Name() : "empty";
}

}  // namespace Engine

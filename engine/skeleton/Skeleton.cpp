/*
 * Turns one pose per bone into places in the skeleton's own space, and those into a mesh.
 * UpdatePlaces copies Poses into the bones, adds flicker, multiplies each bone onto its parent's
 * matrix and lets swaying bones trail behind on a spring. BuildMesh reads the matrices this leaves
 * behind, so a change to Poses shows only after the next UpdatePlaces. One pass is enough because
 * a parent comes before its children.
 */
#include "engine/skeleton/Skeleton.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace Engine {

float SkeletonBone::WorldRotationX() const {
    return glm::degrees(std::atan2(C, A));
}

float SkeletonBone::WorldRotationY() const {
    return glm::degrees(std::atan2(D, B));
}

float SkeletonBone::WorldScaleX() const {
    return std::sqrt(A * A + C * C);
}

float SkeletonBone::WorldScaleY() const {
    return std::sqrt(B * B + D * D);
}

Skeleton::Skeleton(std::shared_ptr<const SkeletonData> data) : _data(std::move(data)) {
    const size_t count = _data->Bones.size();
    Poses.resize(count);
    Looks.resize(_data->Parts.size());
    _bones.resize(count);
    _swings.resize(count);
    // The bones point at each other, so _bones must keep the size it got above: growing it would
    // move its elements and leave Parent dangling.
    for (size_t i = 0; i < count; ++i) {
        const SkeletonData::Bone& bone = _data->Bones[i];
        _bones[i].Data = &bone;
        if (bone.Parent >= 0) _bones[i].Parent = &_bones[static_cast<size_t>(bone.Parent)];
    }
    UpdatePlaces();
}

const SkeletonBone* Skeleton::FindBone(std::string_view name) const {
    const int index = _data->FindBone(name);
    return index < 0 ? nullptr : &_bones[static_cast<size_t>(index)];
}

// The local matrix is a rotation times a scale: at 90 degrees and scale 1 the x axis lands on (0,
// 1) and the y axis on (-1, 0).
void Skeleton::Place(SkeletonBone& bone, float turn) const {
    const BonePose& pose = bone.Pose;
    const float angle = glm::radians(pose.Rotation + turn), c = std::cos(angle), s = std::sin(angle);
    const float a = c * pose.Scale.x, b = -s * pose.Scale.y, cc = s * pose.Scale.x, d = c * pose.Scale.y;
    const glm::vec2 at = bone.Data->At + pose.Shift;
    // Mirroring and stretching go into a root alone; its children inherit them through the
    // parent's matrix.
    if (!bone.Parent) {
        bone.A = a * ScaleX;
        bone.B = b * ScaleX;
        bone.C = cc * ScaleY;
        bone.D = d * ScaleY;
        bone.WorldX = at.x * ScaleX;
        bone.WorldY = at.y * ScaleY;
        return;
    }
    const SkeletonBone& parent = *bone.Parent;
    const glm::vec2 place = parent.Apply(at);
    bone.A = parent.A * a + parent.B * cc;
    bone.B = parent.A * b + parent.B * d;
    bone.C = parent.C * a + parent.D * cc;
    bone.D = parent.C * b + parent.D * d;
    bone.WorldX = place.x;
    bone.WorldY = place.y;
}

void Skeleton::Advance(Swing& swing, SkeletonBone& bone, float seconds) const {
    const float looseness = bone.Data->Sway;
    const glm::vec2 origin(bone.WorldX, bone.WorldY), goal = bone.Apply(bone.Data->Tip);
    if (_isSettled) {
        swing = {goal, glm::vec2(0), 0};
        return;
    }
    // A spring pulls the tip to where the stiff bone would hold it.
    const float pull = 420 - 330 * looseness, brake = 2 * 0.38f * std::sqrt(pull);
    // Long frames are cut up to keep the spring stable: 0.025 s becomes two steps of 1/90 s and
    // one of about 0.003 s.
    constexpr float longestStep = 1.0f / 90;
    for (float left = seconds; left > 0; left -= longestStep) {
        const float step = std::min(left, longestStep);
        swing.Speed += ((goal - swing.Tip) * pull - swing.Speed * brake) * step;
        swing.Tip += swing.Speed * step;
    }
    // It swings about the bone and never towards it, however the bone is squashed.
    const glm::vec2 stiff = goal - origin;
    const float length = glm::length(stiff), reached = glm::length(swing.Tip - origin);
    // Without a length there is no direction to swing in, and the division below would fail.
    if (length < 1e-4f || reached < 1e-4f) {
        swing = {goal, glm::vec2(0), 0};
        return;
    }
    const glm::vec2 away = (swing.Tip - origin) / reached, loose = away * length;
    swing.Tip = origin + loose;
    swing.Speed -= away * glm::dot(swing.Speed, away);
    // Cross and dot product give the signed angle from stiff to loose. The clamp limits the turn,
    // not the stored tip.
    const float across = stiff.x * loose.y - stiff.y * loose.x;
    constexpr float widest = 55;
    swing.Turn = std::clamp(glm::degrees(std::atan2(across, glm::dot(stiff, loose))), -widest, widest);
    // In a mirrored skeleton a positive turn shows the other way round.
    if (bone.A * bone.D - bone.B * bone.C < 0) swing.Turn = -swing.Turn;
}

void Skeleton::UpdatePlaces(float seconds) {
    _time += seconds;
    for (size_t i = 0; i < _bones.size(); ++i) {
        SkeletonBone& bone = _bones[i];
        bone.Pose = Poses[i];
        // The index shifts the phase so that bones flicker out of step. A Flicker of 0.1 keeps the
        // height within 0.9 to 1.1, the width within 0.96 to 1.04 and the turn within 3 degrees.
        if (bone.Data->Flicker > 0) {
            const float phase = _time * 11 + static_cast<float>(i) * 1.7f;
            const float flare = (std::sin(phase) + std::sin(phase * 1.618f + 1)) * 0.5f * bone.Data->Flicker;
            bone.Pose.Scale *= glm::vec2(1 - flare * 0.4f, 1 + flare);
            bone.Pose.Rotation += std::sin(phase * 0.55f) * bone.Data->Flicker * 30;
        }
        // Placed stiff first, since Advance reads its goal from this matrix, then again with the
        // turn, before a child builds on it.
        Place(bone, 0);
        if (bone.Data->Sway <= 0) continue;
        Advance(_swings[i], bone, seconds);
        Place(bone, _swings[i].Turn);
    }
    // Settling lasts for one pass; from the next one on the springs run again.
    _isSettled = false;
}

void Skeleton::BuildMesh(std::vector<MeshVertex>& vertices, std::vector<uint16_t>& indices, float zSpacing) const {
    vertices.clear();
    indices.clear();
    float z = 0;
    for (size_t i = 0; i < _data->Parts.size(); ++i, z += zSpacing) {
        const SkeletonData::Look& look = _data->Parts[i].Looks[Looks[i]];
        const auto first = static_cast<uint16_t>(vertices.size());
        for (const SkeletonData::Vertex& corner : look.Vertices) {
            glm::vec2 place = _bones[corner.First].Apply(corner.FromFirst);
            // Share weighs the first bone: at 0.75 the corner lies three quarters of the way from
            // the second bone's place to the first's.
            if (corner.Share < 1) place = glm::mix(_bones[corner.Second].Apply(corner.FromSecond), place, corner.Share);
            vertices.push_back({glm::vec3(place, z), corner.Uv, Color()});
        }
        for (const uint16_t index : look.Indices) indices.push_back(static_cast<uint16_t>(first + index));
    }
}

}  // namespace Engine

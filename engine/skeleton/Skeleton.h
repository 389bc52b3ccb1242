#pragma once
#include <span>

#include "engine/drawing/DrawList.h"
#include "engine/skeleton/SkeletonData.h"

namespace Engine {

/// How a bone differs from its place at rest.
struct BonePose {
    float Rotation = 0;  // degrees, counter-clockwise
    glm::vec2 Shift{0};
    glm::vec2 Scale{1};
};

/// A bone as it stands now. Places are in the skeleton's own space.
struct SkeletonBone {
    const SkeletonData::Bone* Data = nullptr;
    const SkeletonBone* Parent = nullptr;
    BonePose Pose;

    // The images of the bone's axes, x (A, C) and y (B, D), and of its origin.
    float A = 1, B = 0, C = 0, D = 1, WorldX = 0, WorldY = 0;

    const std::string& Name() const { return Data->Name; }
    /// Degrees; directions of the x and y axis.
    float WorldRotationX() const;
    float WorldRotationY() const;
    float ScaleX() const { return Pose.Scale.x; }
    float ScaleY() const { return Pose.Scale.y; }
    float WorldScaleX() const;
    float WorldScaleY() const;
    glm::vec2 Apply(glm::vec2 local) const {
        return {A * local.x + B * local.y + WorldX, C * local.x + D * local.y + WorldY};
    }
};

/// One live copy of a skeleton: a pose.
class Skeleton {
public:
    explicit Skeleton(std::shared_ptr<const SkeletonData> data);

    const SkeletonData& Data() const { return *_data; }
    const std::shared_ptr<const SkeletonData>& SharedData() const { return _data; }
    /// In the order of the data.
    std::span<const SkeletonBone> Bones() const { return _bones; }
    const SkeletonBone* FindBone(std::string_view name) const;

    /// Mirrors and stretches everything.
    float ScaleX = 1, ScaleY = 1;

    // Animation writes these; UpdatePlaces makes the bones follow.
    std::vector<BonePose> Poses;
    std::vector<uint16_t> Looks;  // by part

    /// Places all bones. `seconds` since the last time lets loose parts swing; 0 leaves them where they are.
    void UpdatePlaces(float seconds = 0);
    /// Forgets all swinging, after a jump.
    void Settle() { _isSettled = true; }

    /// All that shows, back to front, in the skeleton's own space; `zSpacing` lies between one part and the next.
    void BuildMesh(std::vector<MeshVertex>& vertices, std::vector<uint16_t>& indices, float zSpacing) const;

private:
    struct Swing {
        glm::vec2 Tip{0}, Speed{0};
        float Turn = 0;  // degrees
    };
    void Place(SkeletonBone& bone, float turn) const;
    void Advance(Swing& swing, SkeletonBone& bone, float seconds) const;

    std::shared_ptr<const SkeletonData> _data;
    std::vector<SkeletonBone> _bones;
    std::vector<Swing> _swings;
    float _time = 0;
    bool _isSettled = true;
};

}  // namespace Engine

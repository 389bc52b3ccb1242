#pragma once
#include <optional>

#include "engine/skeleton/AnimationState.h"
#include "engine/ui/Graphic.h"

namespace Engine {

/// A skeleton on a canvas. It stands on the lower edge of its rectangle, and its picture is as high as the rectangle.
class SkeletonGraphic final : public Graphic {
    ENGINE_CLASS(SkeletonGraphic, Graphic) {
        FIELD(_skeleton);
        FIELD(_startAnimation);
        FIELD(_loop);
        FIELD(_flipX);
    }

public:
    void OnCreate() override;
    void OnUpdate(float deltaTime) override;

    bool IsValid() const { return _live.has_value(); }
    void SetSkeletonData(std::shared_ptr<const SkeletonData> data);
    Engine::Skeleton& Skeleton() { return _live->Pose; }
    AnimationState& State() { return _live->State; }
    void SetFlipX(bool isFlipped) { _flipX = isFlipped; }

    void Draw(DrawList& list, const Placement& placement, float alpha) override;
    std::string Summary() const override;

private:
    struct Live {
        explicit Live(const std::shared_ptr<const SkeletonData>& data) : Pose(data), State(data) {}
        Engine::Skeleton Pose;
        AnimationState State;
    };
    std::shared_ptr<const SkeletonData> _skeleton;
    std::string _startAnimation = "idle";
    bool _loop = true;
    bool _flipX = false;
    std::optional<Live> _live;
    std::vector<MeshVertex> _vertices;
    std::vector<uint16_t> _indices;
};

}  // namespace Engine

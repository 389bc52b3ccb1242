#pragma once
#include <functional>
#include <optional>

#include "engine/skeleton/AnimationState.h"
#include "engine/stage/WorldRenderer.h"

namespace Engine {

/// A skeleton that stands and moves in the world.
class SkeletonAnimation final : public WorldRenderer {
    ENGINE_CLASS(SkeletonAnimation, WorldRenderer) {
        FIELD(_skeleton);
        FIELD(_startAnimation);
        FIELD(_loop);
        FIELD(_zSpacing);
        FIELD(_timeScale);
    }

public:
    SkeletonAnimation();
    void OnCreate() override;
    void OnUpdate(float deltaTime) override;

    /// False without data; then there is neither a skeleton nor a state.
    bool IsValid() const { return _live.has_value(); }
    void SetSkeletonData(std::shared_ptr<const SkeletonData> data);
    const std::shared_ptr<const SkeletonData>& GetSkeletonData() const { return _skeleton; }
    Engine::Skeleton& Skeleton() { return _live->Pose; }
    AnimationState& State() { return _live->State; }
    /// New data came: all that was taken from the old skeleton is gone.
    Event<SkeletonAnimation&> OnRebuild;

    /// Moves it by hand, on top of what each frame does while UpdatesByItself.
    void Advance(float seconds);
    bool UpdatesByItself = true;

    /// Between one part and the next in front of it, world units.
    float ZSpacing() const { return _zSpacing; }
    void SetZSpacing(float spacing) { _zSpacing = spacing; }

    /// A material of the skeleton's atlases and what this one is drawn with in its place.
    struct MaterialOverride {
        std::shared_ptr<Material> Source, Copy;
    };
    std::vector<MaterialOverride> CustomMaterialOverride;
    /// Those of the atlases, after the overrides.
    std::vector<std::shared_ptr<Material>> Materials() const override;
    void SetMaterials(std::vector<std::shared_ptr<Material>> materials) override;

    Bounds GetBounds() const override;
    void Draw(DrawList& list, const Camera& view) override;
    /// Its present mesh with another material in place of each that it shows; null leaves those parts out.
    void DrawMesh(DrawList& list, const std::function<const Material*(const Material* shown)>& replace,
                  const Paint& paint);
    std::string Summary() const override;

private:
    struct Live {
        explicit Live(const std::shared_ptr<const SkeletonData>& data) : Pose(data), State(data) {}
        Engine::Skeleton Pose;
        AnimationState State;
    };
    void RefreshMesh(float zSpacing);

    std::shared_ptr<const SkeletonData> _skeleton;
    std::string _startAnimation = "idle";
    bool _loop = true;
    float _zSpacing = -0.005f;
    float _timeScale = 1;
    std::optional<Live> _live;
    std::vector<MeshVertex> _vertices;
    std::vector<uint16_t> _indices;
    float _meshSpacing = 0;
    bool _isMeshStale = true;
    bool _isSeenFromBehind = false;
};

}  // namespace Engine

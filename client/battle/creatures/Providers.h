// What timelines, effects and cameras may ask of whatever stands on the battlefield. A creature's model answers all of
// these, its view and the stage some.
#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>
#include <string_view>

#include "framework/core/values/WeightHandlers.h"
#include "simulation/kit/References.h"

namespace Engine {
class SkeletonAnimation;
struct Color;
}  // namespace Engine

namespace Ostrels {

class MonsterMaterial;

/// Knows places by name: bones of a skeleton, points that an author marked.
class ITransformReferenceProvider {
public:
    /// In the world.
    struct TransformReference {
        glm::vec3 Position{0};
        glm::quat Rotation{0, 0, 0, 0};
        float UniformScale = 0;
        bool FlipX = false;
    };

    virtual ~ITransformReferenceProvider() = default;
    /// False, and a reference of zeros, for an unknown name.
    virtual bool TryGetTransformReference(std::string_view name, TransformReference& reference) = 0;
};

class ISkeletonAnimationProvider {
public:
    virtual ~ISkeletonAnimationProvider() = default;
    /// False and null when it has none.
    virtual bool TryGetSkeletonAnimation(Engine::SkeletonAnimation*& skeleton) = 0;
};

class IMonsterMaterialProvider {
public:
    virtual ~IMonsterMaterialProvider() = default;
    virtual bool TryGetMonsterMaterial(MonsterMaterial*& material) = 0;
};

class IMonsterScaleProvider {
public:
    virtual ~IMonsterScaleProvider() = default;
    /// Shows with the next view frame.
    virtual void SetMonsterScale(glm::vec3 scale) = 0;
    virtual glm::vec3 GetMonsterScale() const = 0;
};

class ITeamProvider {
public:
    virtual ~ITeamProvider() = default;
    virtual bool IsOnLocalTeam() const = 0;
};

/// How a camera frames it.
class ICameraBoundsProvider {
public:
    struct Info {
        glm::vec3 Offset{0};
        float Distance = 0;  // world units
    };

    virtual ~ICameraBoundsProvider() = default;
    /// `verticalFov` in degrees.
    virtual Info GetBoundsForVirtualCamera(float verticalFov) const = 0;
};

/// On a virtual camera: from which distance on creatures in front of it fade.
class IOverrideHideMonsterMaterial {
public:
    virtual ~IOverrideHideMonsterMaterial() = default;
    virtual bool TryGetStartFadeDistance(float& distance) const = 0;
};

/// A part of a creature's model that shows something of that creature. The model tells all of them whom they belong to.
class IMonsterModelPart {
public:
    virtual ~IMonsterModelPart() = default;
    virtual void SetEntityRef(SimKit::EntityRef entity) = 0;
};

/// Asks a creature's material for a colour, for as long as it is added to it.
class IMonsterMaterialHandler : public IWeightHandler {
public:
    /// `color` fills the creature by `fillAmount`, 0 to 1.
    virtual void GetMaterialSetup(MonsterMaterial& controller, float deltaTime, Engine::Color& color, float& fillAmount,
                                  float& alpha) = 0;
};

}  // namespace Ostrels

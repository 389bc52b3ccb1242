/*
 * Declares the root object of a creature's model and the camera bounds that it can refer to.
 * Status effects and skill cards find the model by searching up the hierarchy from their own
 * object, then ask it for a named place to stand at. Skeleton, material, scale, team and camera
 * framing are offered in the same way, through provider interfaces, so callers need not know the
 * concrete class. Facing is shared state: the flip flag also answers which team the creature is
 * on.
 */
#pragma once
#include <map>
#include <string>
#include <vector>

#include "client/battle/creatures/MonsterMaterial.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/stage/BoxCollider.h"
#include "framework/core/objects/MonoObject.h"
#include "simulation/kit/References.h"

namespace Ostrels {

/// How cameras frame a creature.
class MonsterCameraBounds : public MonoObject, public ICameraBoundsProvider {
    ENGINE_CLASS(MonsterCameraBounds, MonoObject) {
        FIELD(_cameraDistance);
        FIELD(_cameraOffset);
    }

public:
    static constexpr float REFERENCE_FOV = 60;  // degrees

    Info GetBoundsForVirtualCamera(float verticalFov) const override;
    static float CalculateBoundsHeight(float verticalFov, float distance);
    static float CalculateDistanceFromHeight(float verticalFov, float height);

private:
    // By plain perspective geometry, a camera 30 units away with a vertical angle of 60 degrees
    // sees 2 * 30 * tan(30°), about 34.6 units of height.
    float _cameraDistance = 30;  // with the reference field of view
    glm::vec3 _cameraOffset{0};
};

/// The root of every creature's model: its skeleton, shadow and named places, and which way it looks.
class MonsterModel : public MonoObject,
                     public IUpdate,
                     public ITransformReferenceProvider,
                     public ISkeletonAnimationProvider,
                     public IMonsterMaterialProvider,
                     public ICameraBoundsProvider,
                     public ITeamProvider,
                     public IMonsterScaleProvider {
    // Fields without Engine::Required, such as the collider, the material and the shadow pivot,
    // may be left unset, so code that uses them has to allow for null.
    ENGINE_CLASS(MonsterModel, MonoObject) {
        FIELD(_skeletonAnimation, Engine::Required);
        FIELD(_model, Engine::Required);
        FIELD(_collider);
        FIELD(_pivot, Engine::Required);
        FIELD(_flipPivot, Engine::Required);
        FIELD(_rotatePivot, Engine::Required);
        FIELD(_monsterMaterial);
        FIELD(_cameraBounds);
        FIELD(_shadowPivot);
        FIELD(_shadowBoneName);
        FIELD(_shadowDeltaFactor);
        FIELD(_referenceTransforms);
    }

public:
    static constexpr float INITIAL_SCALE_FACTOR = 1.2f;

    Engine::SkeletonAnimation* SkeletonAnimation() const { return _skeletonAnimation.Get(); }
    Engine::SceneObject* Model() const { return _model.Get(); }
    /// What draws the creature.
    Engine::WorldRenderer* Renderer() const { return _skeletonAnimation.Get(); }

    void OnSetEntity(SimKit::EntityRef entity);
    void SetScale(float scale);
    void SetFacing(bool invertFacing);
    bool IsFlipped() const;
    /// From its slot, in the world.
    void SetOffset(glm::vec3 offset) {
        // Only the slot's position counts, not its rotation or scale: a slot at (3, 0, 1) and an
        // offset of (0, 2, 0) give (3, 2, 1). Without a parent the offset itself becomes the world
        // position.
        const Engine::SceneObject* const slot = Owner().Parent();
        Owner().SetPosition((slot ? slot->Position() : glm::vec3(0)) + offset);
    }

    // Callers read the reference only after a true result; on false they leave their own object
    // where it is.
    bool TryGetTransformReference(std::string_view name, TransformReference& reference) override;
    bool TryGetSkeletonAnimation(Engine::SkeletonAnimation*& skeleton) override;
    bool TryGetMonsterMaterial(MonsterMaterial*& material) override;
    Info GetBoundsForVirtualCamera(float verticalFov) const override;
    // Team follows from facing: an unflipped creature counts as local, which is also the answer
    // before the flag is first changed.
    bool IsOnLocalTeam() const override { return !_flipX; }
    // Only stores the value; nothing in the scene is resized by this call.
    void SetMonsterScale(glm::vec3 scale) override { _modelScale = scale; }
    glm::vec3 GetMonsterScale() const override { return _modelScale; }

    std::string GetInitialContextId() override { return "animations"; }
    void InitialSetup() override;
    void MonoUpdate(float deltaTime) override;

private:
    void BuildBonesMap();
    void BuildReferencesMap();
    glm::vec3 ShadowBonePosition() const;

    Engine::Ref<Engine::SkeletonAnimation> _skeletonAnimation;
    Engine::Ref<Engine::SceneObject> _model, _pivot, _flipPivot, _rotatePivot;
    Engine::Ref<Engine::BoxCollider> _collider;
    Engine::Ref<MonsterMaterial> _monsterMaterial;
    Engine::Ref<MonsterCameraBounds> _cameraBounds;
    Engine::Ref<Engine::SceneObject> _shadowPivot;
    std::string _shadowBoneName = "shadow";
    float _shadowDeltaFactor = 0.1f;  // how much smaller for each unit that the creature rises
    std::vector<Engine::Ref<Engine::SceneObject>> _referenceTransforms;  // what lies below them has a name

    glm::vec3 _initialScale{0};  // zero until SetScale first needs it
    glm::vec3 _initialShadowBonePosition{0}, _initialShadowPivotPosition{0};
    float _currentScaleFactor = 1;
    glm::vec3 _modelScale{1};
    bool _flipX = false;
    bool _hasBonesMap = false, _hasReferencesMap = false;
    // The transparent comparator lets a string_view be looked up without building a std::string.
    std::map<std::string, size_t, std::less<>> _bonesMap;  // by place in the skeleton
    std::map<std::string, Engine::Ref<Engine::SceneObject>, std::less<>> _referenceTransformsMap;
};

}  // namespace Ostrels

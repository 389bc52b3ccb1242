// Effects that reach from one place to another.
#pragma once
#include <vector>

#include "engine/particles/ParticleEmitter.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

class IVFXTrajectory {
public:
    virtual ~IVFXTrajectory() = default;
    /// Points in the world.
    virtual void InitializeVFXTrajectory(glm::vec3 initialPoint, glm::vec3 endPoint) = 0;
};

/// Turns an effect that was authored along its x axis to the end point, and makes it as long as the way. The authored
/// values hold at their standard distance.
class VFXTrajectoryController : public MonoObject, public IVFXTrajectory {
    ENGINE_CLASS(VFXTrajectoryController, MonoObject) {
        FIELD(_editorInitialPosition);
        FIELD(_editorEndPosition);
        FIELD(end_of_line_vfx);
        FIELD(_velocitySetParticles);
        FIELD(_scaleSetTransforms);
        FIELD(_extraDistance);
    }

public:
    struct VelocitySetParticles {
        ENGINE_RECORD(VelocitySetParticles) {
            FIELD(StandardVelX);
            FIELD(StandardOrbitalVelX);
            FIELD(StandardDistance);
            FIELD(ParticleSystem);
        }

    public:
        float StandardVelX = 100;
        float StandardOrbitalVelX = 35;
        float StandardDistance = 58;
        Engine::Ref<Engine::ParticleEmitter> ParticleSystem;
    };
    struct ScaleSetTransforms {
        ENGINE_RECORD(ScaleSetTransforms) {
            FIELD(StandardSize);
            FIELD(StandardDistance);
            FIELD(Transform);
        }

    public:
        float StandardSize = 3;
        float StandardDistance = 58;
        Engine::Ref<Engine::SceneObject> Transform;
    };

    void InitializeVFXTrajectory(glm::vec3 initialPoint, glm::vec3 endPoint) override;
    /// Between the points that its author tries it out with.
    void InitializeEditor() { InitializeVFXTrajectory(_editorInitialPosition, _editorEndPosition); }

private:
    glm::vec3 _editorInitialPosition{0}, _editorEndPosition{0};
    Engine::Ref<Engine::SceneObject> end_of_line_vfx;  // stands at the end point
    std::vector<VelocitySetParticles> _velocitySetParticles;
    std::vector<ScaleSetTransforms> _scaleSetTransforms;
    float _extraDistance = 0;
    glm::vec3 _initialPoint{0}, _endPoint{0};
};

/// A beam on the ground plane: stretched along x, turned by its parent.
class VFXLaserController : public MonoObject {
    ENGINE_CLASS(VFXLaserController, MonoObject) {
        FIELD(standard_size_x);
        FIELD(standard_distance);
        FIELD(initial_point);
        FIELD(end_point);
    }

public:
    void Initialize();
    /// The same without moving it to the first point.
    void InitializeVFXLaser(glm::vec3 initialPoint, glm::vec3 endPoint);

private:
    float standard_size_x = 3;
    float standard_distance = 58;
    glm::vec3 initial_point{0}, end_point{0};
    glm::vec3 _initialPoint{0}, _endPoint{0};
};

/// The rotation that leads an effect's x axis from one place to the other.
glm::quat AimRotation(glm::vec3 from, glm::vec3 to);

}  // namespace Ostrels

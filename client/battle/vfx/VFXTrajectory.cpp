/*
 * Fits effects to the way between two points by scaling values that were authored for a standard
 * distance. The trajectory controller aims its object and adapts particle speeds and lengths,
 * while the laser stretches itself and leaves the turning to its parent. Sizes are set from the
 * standard values and not multiplied onto the present ones, so repeated calls do not add up.
 */
#include "client/battle/vfx/VFXTrajectory.h"

#include <cmath>

namespace Ostrels {

namespace {

/// Height does not count.
float Distance(glm::vec3 from, glm::vec3 to) {
    return std::hypot(to.z - from.z, to.x - from.x);
}

float ParentScale(const Engine::SceneObject& object) {
    return object.Parent() ? object.Parent()->LossyScale().x : 1;
}

}  // namespace

glm::quat AimRotation(glm::vec3 from, glm::vec3 to) {
    // LookRotation points z along the way; the inner turn of -90 degrees around y first brings the
    // effect's x axis onto z.
    return Engine::LookRotation(to - from) * Engine::EulerRotation({0, -90, 0});
}

void VFXTrajectoryController::InitializeVFXTrajectory(glm::vec3 initialPoint, glm::vec3 endPoint) {
    _initialPoint = initialPoint;
    _endPoint = endPoint;
    Owner().SetRotation(AimRotation(initialPoint, endPoint));
    Owner().SetPosition(initialPoint);
    if (end_of_line_vfx) end_of_line_vfx->SetPosition(endPoint);
    const float distance = Distance(initialPoint, endPoint) + _extraDistance;
    for (const VelocitySetParticles& set : _velocitySetParticles) {
        if (!set.ParticleSystem) continue;
        const float scale = ParentScale(set.ParticleSystem->Owner());
        // The parent's scale would stretch the motion again, so it is divided out. A speed of 100
        // at distance 58 becomes 50 at 29, and 25 under a parent of scale 2.
        set.ParticleSystem->SetVelocityOverLifetimeX(distance * set.StandardVelX / set.StandardDistance / scale);
        if (set.StandardOrbitalVelX != 0)
            set.ParticleSystem->SetOrbitalVelocityX(set.StandardOrbitalVelX / set.StandardDistance);
    }
    for (const ScaleSetTransforms& set : _scaleSetTransforms) {
        if (!set.Transform) continue;
        const glm::vec3 size = set.Transform->LocalScale();
        const float length = distance * set.StandardSize / set.StandardDistance / ParentScale(*set.Transform);
        set.Transform->SetLocalScale({length, size.y, size.z});
    }
}

void VFXLaserController::Initialize() {
    InitializeVFXLaser(initial_point, end_point);
    Owner().SetPosition(_initialPoint);
}

void VFXLaserController::InitializeVFXLaser(glm::vec3 initialPoint, glm::vec3 endPoint) {
    _initialPoint = initialPoint;
    _endPoint = endPoint;
    const glm::vec3 size = Owner().LocalScale();
    const float length = Distance(initialPoint, endPoint) * standard_size_x / standard_distance;
    Owner().SetLocalScale({length, size.y, size.z});
    float dx = endPoint.x - initialPoint.x;
    if (dx == 0) dx = 1e-5f;
    float angle = std::atan((initialPoint.z - endPoint.z) / dx) * 57.296f;
    // The arctangent covers only -90 to 90 degrees, so ways towards negative x need a half turn
    // more: from the origin to x -1, z 1 it gives 45, and the angle becomes 225.
    if (dx < 0) angle += 180;
    if (Owner().Parent()) Owner().Parent()->SetRotation(Engine::EulerRotation({0, angle, 0}));
}

}  // namespace Ostrels

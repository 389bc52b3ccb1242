#include "engine/world/VirtualCamera.h"

#include <cmath>
#include <numbers>

#include "engine/world/SceneCamera.h"
#include "engine/world/World.h"

namespace Engine {

glm::vec3 CameraNoise::Offset() const {
    // Two swings that never meet in the same way look irregular.
    const auto swing = [this](float speed, float start) {
        const float turn = 2 * std::numbers::pi_v<float> * (_phase * speed + start);
        return (std::sin(turn) + std::sin(turn * 2.37f)) / 2;
    };
    return AmplitudeGain * glm::vec3(swing(1, 0.13f), swing(1.19f, 0.41f), swing(0.83f, 0.77f));
}

VirtualCameraBase* CameraBrain::ActiveVirtualCamera() const {
    const World& world = GetWorld();
    if (_treeVersion != world.TreeVersion()) {
        _treeVersion = world.TreeVersion();
        _known.clear();
        for (const SceneObject* root : world.Roots()) {
            for (VirtualCameraBase* camera : root->GetAllInChildren<VirtualCameraBase>()) _known.emplace_back(camera);
        }
    }
    VirtualCameraBase* active = nullptr;
    for (const Ref<VirtualCameraBase>& camera : _known) {
        if (camera && camera->IsActiveAndEnabled() && (!active || camera->Priority >= active->Priority)) {
            active = camera.Get();
        }
    }
    return active;
}

void CameraBrain::ManualUpdate() {
    const VirtualCameraBase* const active = ActiveVirtualCamera();
    if (!active) return;
    const SceneObject& place = active->Owner();
    glm::vec3 position = place.Position();
    if (auto* const noise = active->Get<CameraNoise>(); noise && noise->IsEnabled()) {
        noise->Advance(GetWorld().Clock.DeltaTime());
        position += place.Rotation() * noise->Offset();
    }
    Owner().SetPosition(position);
    Owner().SetRotation(place.Rotation());
    if (auto* const camera = Get<SceneCamera>()) camera->SetFieldOfView(active->FieldOfView());
}

void CameraBrain::OnLateUpdate(float) {
    if (!UpdatesManually) ManualUpdate();
}

}  // namespace Engine

/*
 * Decides through priorities which virtual camera the battle shows, in two ways. Named cameras are
 * copied from the authored ones on activation, and the live copies stay in _lastCamerasMap so that
 * they can be reused, replaced or let go after a delay. Beside that, each late update ranks the
 * fixed cameras by the phase of the battle, unless a blocker is registered.
 */
#include "client/battle/cameras/BattleCameras.h"

#include "client/GameCore.h"
#include "client/battle/cameras/AdjustCameraToTargetBounds.h"
#include "client/battle/cameras/LeaningCamera.h"
#include "client/battle/view/BattleViewController.h"
#include "engine/world/World.h"
#include "framework/core/objects/ContextObjectUtils.h"

namespace Ostrels {

namespace {

// Serves both as the time that a replaced copy lives on and as the delay of a deactivation while
// the turn executes.
constexpr float BlendAwayTime = 2;  // seconds

CameraManager::CameraObject* FindMainCamera() {
    CameraManager::CameraObject* camera = nullptr;
    if (Core::CameraManager()) Core::CameraManager()->TryGetCameraObject("main", camera);
    return camera;
}

BattlePhase FindPhase() {
    BattleViewController* const view = GameCore::BattleViewController();
    return view ? view->State().CurrentState.Phase : BattlePhase::None;
}

void SetPriority(const Engine::Ref<Engine::VirtualCamera>& camera, int priority) {
    if (camera) camera->Priority = priority;
}

}  // namespace

void BattleCameras::OnModuleCreate() {
    // Of two authored cameras with the same name, the first one stays.
    for (const CameraInfo& camera : _cameras) _camerasMap.try_emplace(camera.Name, camera);
}

void BattleCameras::AddBlocker(Engine::Object& blocker, float removeDelay) {
    // Blockers are a set of addresses: adding one twice counts once, and the first delay to run
    // out removes it. With a delay of 0 or less it stays until RemoveBlocker.
    _blockers.insert(&blocker);
    if (removeDelay > 0)
        ContextObjectUtils::AddRoutine(
            this, removeDelay, [this, key = &blocker] { RemoveBlocker(*key); }, UpdateMode::Any);
}

bool BattleCameras::TryGetCamera(const std::string& name, CameraInfo& camera) const {
    const auto found = _camerasMap.find(name);
    // On a miss the caller's info is emptied, so nothing from an earlier question remains in it.
    camera = found == _camerasMap.end() ? CameraInfo() : found->second;
    if (found != _camerasMap.end()) camera.CameraObject = FindMainCamera();
    return found != _camerasMap.end() && camera.VirtualCamera;
}

bool BattleCameras::TryGetCameraInstance(const std::string& name, CameraInfo& camera) const {
    const auto found = _lastCamerasMap.find(name);
    camera = found == _lastCamerasMap.end() ? CameraInfo() : found->second;
    if (found != _lastCamerasMap.end()) camera.CameraObject = FindMainCamera();
    return found != _lastCamerasMap.end() && camera.VirtualCamera;
}

bool BattleCameras::ActivateCamera(const std::string& name, Engine::SceneObject* follow, CameraInfo& camera,
                                   int priority) {
    // Pending deactivations are killed too; otherwise one from an earlier DeactivateCamera would
    // later set a reused copy back to 0. An empty name does no more than this letting go.
    for (auto& [key, live] : _lastCamerasMap) {
        SetPriority(live.VirtualCamera, 0);
        live.DeactivateRef.Kill();
    }
    camera = {};
    if (name.empty()) return false;
    if (TryGetCameraInstance(name, camera)) {
        // A copy is reused only for the same target. For another one the old copy stays on its
        // target and a new one is made, so there are two cameras to blend between.
        if (camera.VirtualCamera->Follow() == follow) {
            camera.VirtualCamera->Priority = priority;
            return true;
        }
        // The picture still blends away from it.
        ContextObjectUtils::AddRoutine(
            this, BlendAwayTime,
            [old = camera.VirtualCamera] {
                if (old) old->Owner().Destroy();
            },
            UpdateMode::Any);
    }
    // Taken out before the authored camera is looked up, so that a failure below leaves no entry
    // for a copy that is about to be destroyed.
    _lastCamerasMap.erase(name);
    if (!TryGetCamera(name, camera)) return false;
    Engine::SceneObject* const copy = GetWorld().Instantiate(camera.VirtualCamera->Owner());
    camera.VirtualCamera = copy ? copy->Get<Engine::VirtualCamera>() : nullptr;
    if (!camera.VirtualCamera) return false;
    camera.VirtualCamera->SetFollow(follow);
    camera.VirtualCamera->Priority = priority;
    // Needs the follow target set above, and frames the copy at once instead of on its next
    // update.
    if (auto* const framing = copy->Get<AdjustCameraToTargetBounds>()) framing->Update();
    // LeanTo adds to the camera's present position, so it runs once per copy; the reuse above
    // leaves it out. With a share of 0.25, a target at x = 4 moves the camera by 1.
    if (auto* const leaning = copy->Get<LeaningCamera>(); leaning && follow) leaning->LeanTo(*follow);
    _lastCamerasMap[name] = camera;
    return true;
}

void BattleCameras::DeactivateCamera(const std::string& name, float delay) {
    if (FindPhase() == BattlePhase::Executing) delay = BlendAwayTime;
    const auto found = _lastCamerasMap.find(name);
    if (found == _lastCamerasMap.end()) return;
    const Engine::Ref<Engine::VirtualCamera> camera = found->second.VirtualCamera;
    if (delay <= 0) return SetPriority(camera, 0);
    // A second call replaces the first one's delay, so the latest request decides.
    found->second.DeactivateRef.Kill();
    found->second.DeactivateRef = ContextObjectUtils::AddRoutine(
        this, delay, [camera] { SetPriority(camera, 0); }, UpdateMode::EndOfFrameUpdate);
}

void BattleCameras::MonoLateUpdate(float) {
    if (!_blockers.empty()) return;
    // The ranking starts over on each update: the normal camera at 1 wins over the other two at 0,
    // and the phases below lift the battle camera above it with 2.
    SetPriority(_switchCamera, 0);
    SetPriority(_battleCamera, 0);
    SetPriority(_normalCamera, 1);
    switch (FindPhase()) {
        case BattlePhase::Stage:
        case BattlePhase::Executing:
        case BattlePhase::WaitingForPlayerSwitch:
        case BattlePhase::Switching:
            SetPriority(_battleCamera, 2);
            break;
        case BattlePhase::Waiting: {
            const CameraManager::CameraObject* const camera = FindMainCamera();
            Engine::CameraBrain* brain = nullptr;
            // Written on each update of this phase, so a blend set elsewhere does not last through
            // it.
            if (camera && camera->TryGetBrain(brain)) brain->DefaultBlend = _defaultBlendDefinition;
            break;
        }
        default:
            break;
    }
}

}  // namespace Ostrels

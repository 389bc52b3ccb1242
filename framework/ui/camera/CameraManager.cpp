/*
 * Keeps the scene's cameras in a list by name and shakes each by the weighted average of what its
 * handlers ask for. Each camera is wrapped in a CameraObject that joins the updates in its
 * constructor and leaves them in its destructor, so removing an entry also ends its updates.
 * Searches run in the order of adding, and the fallback is the camera that has been listed
 * longest.
 */
#include "framework/ui/camera/CameraManager.h"

#include <algorithm>

#include "framework/core/modules/Core.h"
#include "framework/core/objects/CameraExt.h"
#include "framework/core/objects/MonoObjects.h"
#include "framework/core/routines/Routines.h"

namespace Ostrels {

using Engine::SceneCamera;

CameraManager::CameraObject::CameraObject(SceneCamera* camera, std::string context)
    : _camera(camera), _brain(camera->Get<Engine::CameraBrain>()), _contextId(std::move(context)) {
    if (MonoObjects* const objects = Core::MonoObjects()) objects->AddObject(*this);
}

CameraManager::CameraObject::~CameraObject() {
    if (MonoObjects* const objects = Core::MonoObjects()) objects->RemoveObject(*this);
}

bool CameraManager::CameraObject::TryGetBrain(Engine::CameraBrain*& brain) const {
    brain = _brain.Get();
    return brain != nullptr;
}

bool CameraManager::CameraObject::TryGetNoise(Engine::CameraNoise*& noise) const {
    noise = _camera ? CameraExt::TryGetNoise(*_camera) : nullptr;
    return noise != nullptr;
}

void CameraManager::CameraObject::MonoUpdate(float) {
    // Read once before the loop, so all shares of this update have the same divisor even if a
    // handler leaves meanwhile.
    const int32_t total = _shakeHandlers.GetTotalWeight();
    float amplitudes = 0, frequencies = 0;
    // A handler may leave while it is asked.
    for (IShakeHandler* const handler : std::vector<IShakeHandler*>(_shakeHandlers.Handlers())) {
        // A total of 0 would mean a division by zero; both gains then stay 0.
        if (total == 0) break;
        // With weights 1 and 3 the parts are 0.25 and 0.75, so amplitudes of 4 and 2 blend to 2.5.
        const float part = static_cast<float>(handler->Weight()) / static_cast<float>(total);
        float amplitude = 0, frequency = 0;
        handler->ShakeCamera(amplitude, frequency);
        amplitudes += amplitude * part;
        frequencies += frequency * part;
    }
    Engine::CameraNoise* noise;
    if (!TryGetNoise(noise)) return;
    // Also written when no handler is left, since the zeros are what ends the shaking.
    noise->AmplitudeGain = amplitudes;
    noise->FrequencyGain = frequencies;
}

void CameraManager::AddCamera(const std::string& id, SceneCamera* camera, const std::string& context) {
    CameraObject* known;
    if (id.empty() || !camera || TryGetCameraObject(id, known)) return;
    // The object lives on the heap because its address is registered for updates and given out by
    // the lookups, while entries move when the vector grows.
    _cameras.push_back({id, std::make_unique<CameraObject>(camera, context)});
    // Raised after the entry is in the list, so that a listener can already find the camera by its
    // name.
    OnCameraAdded.Raise(id, *camera);
}

void CameraManager::RemoveCamera(const std::string& id, const SceneCamera* camera) {
    // A camera that went together with its subscriber reads as null on both sides.
    std::erase_if(_cameras, [&](const Entry& entry) { return entry.Id == id && entry.Object->Camera() == camera; });
}

bool CameraManager::TryGetCameraObject(const std::string& id, CameraObject*& camera, bool anyFallback) const {
    const auto found =
        std::find_if(_cameras.begin(), _cameras.end(), [&id](const Entry& entry) { return entry.Id == id; });
    camera = found == _cameras.end() ? nullptr : found->Object.get();
    return camera || (anyFallback && TryGetAnyCamera(camera));
}

bool CameraManager::TryGetAnyCamera(CameraObject*& camera) const {
    camera = _cameras.empty() ? nullptr : _cameras.front().Object.get();
    return camera != nullptr;
}

void CameraManager::Dispose() {
    if (CoreRoutine* const routines = Core::Routines()) routines->KillReferencesFromGroup(this);
}

}  // namespace Ostrels

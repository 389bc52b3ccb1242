#pragma once
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/world/VirtualCamera.h"
#include "framework/core/modules/MonoModule.h"
#include "framework/core/routines/Routines.h"
#include "framework/ui/camera/CameraManager.h"

namespace Ostrels {

/// The battle's cameras by name. Whoever wants one gets a live copy of it; in between, the phase of the battle decides.
class BattleCameras : public MonoModule, public ILateUpdate {
    ENGINE_CLASS(BattleCameras, MonoModule) {
        FIELD(_cameras);
        FIELD(_defaultBlendDefinition);
        FIELD(_normalCamera);
        FIELD(_switchCamera);
        FIELD(_battleCamera);
    }

public:
    struct CameraInfo {
        ENGINE_RECORD(CameraInfo) {
            FIELD(Name, Engine::Required);
            FIELD(VirtualCamera, Engine::Required);
        }

    public:
        std::string Name;
        Engine::Ref<Engine::VirtualCamera> VirtualCamera;
        /// The camera "main" at the time of the question; null when there is none.
        CameraManager::CameraObject* CameraObject = nullptr;
        RoutineRef DeactivateRef;
    };

    /// Keeps the phase of the battle from choosing a camera, for good or for some seconds.
    void AddBlocker(Engine::Object& blocker, float removeDelay);
    void RemoveBlocker(const Engine::Object& blocker) { _blockers.erase(&blocker); }

    /// The authored one.
    bool TryGetCamera(const std::string& name, CameraInfo& camera) const;
    /// The live copy.
    bool TryGetCameraInstance(const std::string& name, CameraInfo& camera) const;
    /// Shows a camera, and lets go of all others even when there is none of that name. `follow` may be null.
    bool ActivateCamera(const std::string& name, Engine::SceneObject* follow, CameraInfo& camera, int priority);
    /// After some seconds; while the turn plays, later than asked for, so that the picture rests.
    void DeactivateCamera(const std::string& name, float delay);

    void OnModuleCreate() override;
    int32_t GetPriority() override { return 1; }
    std::string GetInitialContextId() override { return "animations"; }
    void MonoLateUpdate(float deltaTime) override;

private:
    std::vector<CameraInfo> _cameras;  // authored switched off
    Engine::CameraBlend _defaultBlendDefinition;
    Engine::Ref<Engine::VirtualCamera> _normalCamera, _switchCamera, _battleCamera;
    std::unordered_set<const Engine::Object*> _blockers;
    std::map<std::string, CameraInfo> _camerasMap, _lastCamerasMap;
};

}  // namespace Ostrels

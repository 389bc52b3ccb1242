// What cameras of a scene carry.
#pragma once
#include <string>

#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"
#include "framework/core/objects/MonoObject.h"

namespace Ostrels {

/// Makes a camera known by its name.
class CameraSubscriber : public MonoObject {
    ENGINE_CLASS(CameraSubscriber, MonoObject) {
        FIELD(_cameraName);
        FIELD(_camera);
    }

public:
    void MonoAwake() override;
    void MonoDestroy() override;

private:
    std::string _cameraName;
    Engine::Ref<Engine::SceneCamera> _camera;
};

/// Moves a camera only after all that it may look at has moved.
class VirtualCameraUpdater : public MonoObject, public ILateUpdate {
    ENGINE_CLASS(VirtualCameraUpdater, MonoObject) { FIELD(_brain); }

public:
    void InitialSetup() override;
    void MonoLateUpdate(float deltaTime) override;

private:
    Engine::Ref<Engine::CameraBrain> _brain;
};

}  // namespace Ostrels

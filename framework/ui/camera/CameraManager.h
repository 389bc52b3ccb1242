#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/world/SceneCamera.h"
#include "engine/world/VirtualCamera.h"
#include "framework/core/modules/IModule.h"
#include "framework/core/objects/ContextObjects.h"
#include "framework/core/values/WeightHandlers.h"

namespace Ostrels {

/// The cameras of the scene by name; each blends the shaking that others ask of it.
class CameraManager : public IModule {
public:
    class CameraObject : public IUpdate {
    public:
        /// Asks a camera to shake for as long as it is added.
        class IShakeHandler : public IWeightHandler {
        public:
            virtual void ShakeCamera(float& amplitude, float& frequency) = 0;
        };

        CameraObject(Engine::SceneCamera* camera, std::string context);
        ~CameraObject() override;
        CameraObject(const CameraObject&) = delete;
        CameraObject& operator=(const CameraObject&) = delete;

        /// Null once it has been destroyed.
        Engine::SceneCamera* Camera() const { return _camera.Get(); }
        bool TryGetBrain(Engine::CameraBrain*& brain) const;
        /// Of the virtual camera that is active now.
        bool TryGetNoise(Engine::CameraNoise*& noise) const;

        void AddShakeHandler(IShakeHandler* handler) { _shakeHandlers.Add(handler); }
        void RemoveShakeHandler(IShakeHandler* handler) { _shakeHandlers.Remove(handler); }

        std::string GetInitialContextId() override { return _contextId; }
        /// Gives the active virtual camera the average of what the handlers ask for.
        void MonoUpdate(float deltaTime) override;

    private:
        Engine::Ref<Engine::SceneCamera> _camera;
        Engine::Ref<Engine::CameraBrain> _brain;
        std::string _contextId;
        WeightHandlers<IShakeHandler> _shakeHandlers;
    };

    Engine::Event<const std::string&, Engine::SceneCamera&> OnCameraAdded;

    /// The first camera of a name stays; an empty name is ignored.
    void AddCamera(const std::string& id, Engine::SceneCamera* camera, const std::string& context);
    /// Only when the name stands for that very camera.
    void RemoveCamera(const std::string& id, const Engine::SceneCamera* camera);
    bool TryGetCameraObject(const std::string& id, CameraObject*& camera, bool anyFallback = false) const;
    bool TryGetAnyCamera(CameraObject*& camera) const;

    void OnCreate() override {}
    void Dispose() override;

private:
    struct Entry {
        std::string Id;
        std::unique_ptr<CameraObject> Object;
    };
    std::vector<Entry> _cameras;
};

}  // namespace Ostrels

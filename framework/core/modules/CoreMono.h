/*
 * Declares the component that owns the core; before SetCore and after OnDestroy its update
 * callbacks have nothing to drive.
 */
#pragma once
#include <memory>

#include "engine/world/Component.h"
#include "framework/core/modules/Core.h"

namespace Ostrels {

/// The one place where the engine's frame enters the framework.
class CoreMono : public Engine::Component {
    ENGINE_CLASS(CoreMono, Component) {}

public:
    // Takes ownership. A core set earlier is freed by this assignment, without a call to its
    // Destroy from here.
    void SetCore(std::unique_ptr<Ostrels::Core> core) { _core = std::move(core); }

    void OnUpdate(float deltaTime) override;
    void OnFixedUpdate(float deltaTime) override;
    void OnLateUpdate(float deltaTime) override;
    void OnEndOfFrame(float deltaTime) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationFocus(bool focused) override;
    void OnDestroy() override;

private:
    std::unique_ptr<Ostrels::Core> _core;
};

}  // namespace Ostrels

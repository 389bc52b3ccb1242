/*
 * Forwards the engine's callbacks: the update steps go to the owned core without their delta,
 * while pause and focus go to the App, if there is one.
 */
#include "framework/core/modules/CoreMono.h"

#include "framework/services/App.h"

namespace Ostrels {

void CoreMono::OnUpdate(float) {
    if (_core) _core->Update();
}

void CoreMono::OnFixedUpdate(float) {
    if (_core) _core->FixedUpdate();
}

void CoreMono::OnLateUpdate(float) {
    if (_core) _core->LateUpdate();
}

void CoreMono::OnEndOfFrame(float) {
    if (_core) _core->EndOfFrameUpdate();
}

void CoreMono::OnApplicationPause(bool paused) {
    if (App* app = Core::App()) app->InvokeOnApplicationPause(paused);
}

void CoreMono::OnApplicationFocus(bool focused) {
    if (App* app = Core::App()) app->InvokeOnApplicationFocus(focused);
}

void CoreMono::OnDestroy() {
    if (_core) _core->Destroy();
    // After the reset, late update callbacks find _core null and do nothing.
    _core.reset();
}

}  // namespace Ostrels
